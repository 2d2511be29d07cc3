#include "common/placeholder.h"

#include "common/winMgr.h"

namespace {

class placeholder final : public View {
 public:
  using View::View;

 private:
  void init() override {
    onClick("fixLayout", [this] { close(); });
    onClick("btn_close", [this] { close(); });
  }
};

}  // namespace

void openPlaceholder(std::string_view className, std::string_view titleId) {
  if (winMgr::getWindow(className)) return;
  auto window = makeView<placeholder>("placeholder");
  window->setText("title", engine().texts.get(std::string(titleId)));
  me::playPopupAnim(winMgr::addWindow(window.release(), className), "bg");
}
