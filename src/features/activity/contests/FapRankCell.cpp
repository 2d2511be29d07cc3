/*
 * Serves two contests with one panel of three tabs: goals of power, the ranking and the prizes.
 * refresh fills the first two from the activity's content, whichever tab is open, while the prizes
 * are asked for when their tab is chosen. The two contests differ in their texts and in the type
 * of prizes.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "activity/contests/rankings.h"
#include "common/blocks/TabBar.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "rules/icons.h"
#include "tables/rankings.h"

namespace {

/// Whose power is greatest, with rewards for all who reach a certain one.
class FapRankCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { tabs_.select(0); }
  void refresh() override;

  RewardLadder targets_{*this};
  RankList ranks_{*this};
  PrizeList prizes_{*this, "prizes", "prize"};
  TabBar tabs_{*this,
               {"btn_target", "btn_fap", "btn_reward"},
               [this](int tab) {
                 // Decided at each choice of a tab, by the activity that this panel was opened
                 // for. The first two tabs need nothing here, since refresh has filled their
                 // pages.
                 const int64_t type =
                     activityId == ACTIVITY_ID_STRONGEST_LORD ? PrizeType::STRONGEST_LORD : PrizeType::POWER;
                 if (tab == 2) askPrizes(*this, "btn_reward", prizes_, type);
               },
               {.pages = {"targetPage", "rankPage", "giftPage"}}};
};

void FapRankCell::refresh() {
  std::vector<RewardStep> targets;
  // The defid is both the power to reach and the id to claim by: with defid 50000 and a grade of
  // 42000 the row shows 42000 of 50000. Whether it can be claimed follows from the server's
  // status, not from comparing these two.
  for (const Value& row : sortedBy("defid", content()["items"]))
    targets.push_back({.title = "power"_text,
                       .state = claimState(row["status"]),
                       .items = row["reward"],
                       .claim = claim(row["defid"]),
                       .have = user().grade,
                       .need = row["defid"].toInt()});
  targets_.show(std::move(targets), RewardLadder::claimableFirst);

  std::vector<RankList::Entry> lords;
  // Kept in the order sent, since RankList takes an entry's position as its place: the first one
  // here is shown as first.
  for (const Value& lord : content()["list"].items())
    lords.push_back({lord["name"].toText(), me::formatThousands(lord["value"].toNumber()),
                     getLvPrefix() + lord["level"].toText()});
  ranks_.show(std::move(lords), content()["curRank"].toInt());

  // The same fields, minFight and fightPower, are worded differently: as power or points reached
  // in one contest, as power gained in the other.
  const bool isLord = activityId == ACTIVITY_ID_STRONGEST_LORD;
  setText("Text_least", formatText(isLord ? "reachPowerToBeRanked"_text : "gainPowerToBeRanked"_text,
                                   me::formatThousands(content()["minFight"].toNumber())));
  setText("Text_own", formatText(isLord ? "yourPointsAre"_text : "gainedSoFar"_text,
                                 me::formatThousands(content()["fightPower"].toNumber())));
}

const Activities<FapRankCell> fapRank{ACTIVITY_ID_POWER_CONTEST, ACTIVITY_ID_STRONGEST_LORD};

}  // namespace
