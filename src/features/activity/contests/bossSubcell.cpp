/*
 * Shows a monster event in three tabs: the player's point rewards, the ranking of alliances and
 * their prizes. The activity's own content fills the first tab through refresh(), while ask() gets
 * the other two from the server when their tab is chosen. Until the event opens, refresh() shows a
 * preview and a countdown and stops there.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "activity/contests/rankings.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/countdown.h"
#include "model/formatText.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "tables/rankings.h"

namespace {

/// A monster that alliances fight for points: rewards for the player's own, and prizes for the best
/// alliances.
class bossSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  // The order must match the buttons and pages of tabs_, because the tab's index is compared with
  // these.
  enum Tab { targets, ranks, prizes };
  void init() override {
    isRead_ = true;
    tabs_.select(targets);
  }
  void refresh() override;
  void ask(int tab);

  RewardLadder ladder_{*this};
  RankList ranks_{*this};
  PrizeList prizes_{*this, "prizes", "prize"};
  // Declared after ranks_ and prizes_, which its callback fills, so they are built before it and
  // destroyed after it.
  TabBar tabs_{*this,
               {"Button_PRank", "Button_FRank", "Button_GIFT"},
               [this](int tab) { ask(tab); },
               {.pages = {"targetPage", "rankPage", "giftPage"}}};
};

// The first tab asks for nothing, as refresh() has filled it already. The player's place in the
// ranking is looked up by the alliance's id, since alliances are ranked here and not lords.
void bossSubcell::ask(int tab) {
  if (tab == ranks)
    askRanks(*this, "Button_FRank", ranks_, RankType::BOSS_ACT_FAMILY_RANK,
             [](const Value& list) { return placeOf(allianceState().familyUid, list); });
  if (tab == prizes) askPrizes(*this, "Button_GIFT", prizes_, PrizeType::BOSS);
}

void bossSubcell::refresh() {
  const Value& c = content();
  const int64_t state = c["open"].toInt();  // 0 to come, 1 and 2 under way
  const bool isOpen = state > 0;
  widget("Image_Not_Open").setVisible(!isOpen);
  widget("Image_Opening").setVisible(isOpen);
  widget("Text_time_refresh").setVisible(isOpen);
  showTimeLeft(until("countDown", state == 1 ? 1 : 1000), isOpen ? "timeLeftIs"_text : "beginsIn"_text);
  if (!isOpen) return showPreview(*this, "ScrollView_items", c["items"]);

  auto& back = widget<Text>("Text_time_refresh");
  const Deadline comesBack = until("refreshCountDown");
  // Narrows what was set above: even in an open event the line is seen only while there is time
  // left until the monster returns. When that runs out, the countdown hides it without waiting for
  // a refresh.
  back.setVisible(comesBack.left() > 0);
  countDown(
      back, comesBack,
      {.text = [](double seconds) { return formatPercent("comesBackIn"_text, me::formatTimeLeft(seconds)); },
       .onEnd = own([&back] { back.setVisible(false); })});

  // Every row is measured against the same total, c["value"]. With 300 points, rows that need 100
  // and 500 both have 300 as their progress. The need also names the row in its claim, so it must
  // be sent as the server gave it.
  std::vector<RewardStep> steps;
  for (const Value& row : c["single"].items())
    steps.push_back({.title = "points"_text,
                     .state = claimState(row["status"]),
                     .items = row["reward"],
                     .claim = claim(row["need"]),
                     .have = c["value"].toInt(),
                     .need = row["need"].toInt()});
  ladder_.show(std::move(steps), RewardLadder::asGiven);
}

const Activities<bossSubcell> boss{ACTIVITY_ID_BOSS, ACTIVITY_ID_BOSS_2};

}  // namespace
