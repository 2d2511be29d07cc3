/*
 * Builds the login view from its layout and runs it as the engine's scene, giving up its own hold
 * on the view with release().
 */
#include "login/login.h"

#include "common/View.h"

namespace {

class loginView final : public View {
 public:
  using View::View;
};

}  // namespace

void openLogin() { engine().runScene(makeView<loginView>("xaaa.csb").release()); }
