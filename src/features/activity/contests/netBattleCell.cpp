// The ways into wars between servers.
#include "activity/ActivityPanel.h"
#include "activity/blocks/RankList.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "kingdom/kingdom.h"
#include "rules/icons.h"

namespace {

void showSigned(View& panel, bool isSigned) {
  auto& button = panel.widget<Button>("Button_sign");
  me::setBtnEnabled(button, !isSigned);
  button.setTitle(isSigned ? "signedUpAlready"_text : "signUp"_text);
}

/// The war of servers, for which the player signs up here.
class netBattleCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_sign", [this] { signUp(); });
    widget("myRank").setVisible(false);  // lords have no place among servers
  }
  void refresh() override;
  void signUp();

  std::optional<Value> signedFor_;  // a war, by its end; the next one is open to him again
  RankList servers_{*this};
};

void netBattleCell::refresh() {
  showSigned(*this, content()["reged"].toBool() || signedFor_ == content()["endDate"]);
  std::vector<RankList::Entry> servers;
  for (const Value& server : content()["list"].items()) servers.push_back({.name = server["name"].toText()});
  servers_.show(std::move(servers), 0);
}

void netBattleCell::signUp() {
  constexpr int64_t grownUp = 15;
  if (getCenterLevel() < grownUp) return showTip("townCentreNeedsLevelFifteen"_text);
  request(claim(), own([this](const Value&) {
            signedFor_ = content()["endDate"];
            showTip("signUpDone"_text);
            refresh();
          }),
          {.fits = where("activityId", activityId), .button = widget("Button_sign")});
}

/// The capture of flags. The player joins in the list of such wars.
class netBattleDuoqiCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { onClick("Button_sign", openCrossBattle); }
  void refresh() override { showSigned(*this, content()["join"].toBool()); }
};

const Activities<netBattleCell> battle{ACTIVITY_ID_NET_BATTLE};
const Activities<netBattleDuoqiCell> flags{ACTIVITY_ID_NET_BATTLE_DUOQI};

}  // namespace
