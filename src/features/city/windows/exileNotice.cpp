/*
 * Tells the player that the city has moved and, once he confirms, goes to the loading screen. The
 * popup is registered at program start as the answer to a client request.
 */
#include "city/city.h"
#include "city/cityView.h"
#include "common/AtStart.h"
#include "common/Client.h"
#include "common/me.h"
#include "model/Ask.h"
#include "shell/shell.h"

namespace {

/// The city stands at another place; it is loaded again from there.
class exileNotice final : public View {
 public:
  using View::View;

 private:
  void init() override {
    onClick("btn1", [this] {
      close();
      // Clouds first cover a city that is on view; with none to cover, loading starts directly.
      const bool seen = mainCity() && !mainCity()->isHidden();
      seen ? mainCity()->closeClouds(openLoading) : openLoading();
    });
  }
};

}  // namespace

void openExileNotice() { me::showPopup(makeView<exileNotice>(), "msgBox").node().setZ(me::TOP_ZORDER); }

static const AtStart answers([] { client().answer(Ask::exileNotice, openExileNotice); });
