/*
 * Runs an event with two currencies: points open chests along a bar and count in rankings, luck
 * pays for exchanges. refresh rebuilds chests and exchanges from the activity's content whenever
 * it changes. The rankings are not part of that content, so showTab asks for them when one of
 * their tabs is chosen.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/ChestBar.h"
#include "activity/blocks/ExchangeList.h"
#include "activity/contests/rankings.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/descTips.h"
#include "common/blocks/giftDetailCell.h"
#include "common/request.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/text.h"

namespace {

/// Points open boxes and lead up the rankings; good luck buys gifts.
class NewYear final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  // Sent as the type of a claim, since boxes and gifts have ids of their own: it tells the server
  // which of the two lists an id belongs to.
  enum Claimed : int64_t { GOODLUCK = 1, INTEGR = 2 };
  enum Tab { exchange, ranking, total };
  void init() override {
    isRead_ = true;
    onClick("Button_RankGift",
            [this] { openContestPrizes(PrizeType::NEWYEAR_STAGE, content()["show"].toBool()); });
    explain(*this, "Intergr_num", "newYearRules"_text);
    tabs_.select(exchange);
    // Sets the pages' visibility from the start; the tab bar is given no pages here, so showTab
    // has to do it.
    showTab(exchange);
  }
  void refresh() override;
  void showTab(int tab);

  ExchangeList exchanges_{*this};
  RankList ranks_{*this};
  TabBar tabs_{
      *this, {"Button_DragonBox", "Button_Rank", "Button_AllRank"}, [this](int tab) { showTab(tab); }};
};

void NewYear::refresh() {
  const Value& c = content();
  const bool isOpen = c["open"].toInt() == 1;
  const int64_t luck = c["gd"].toInt(), points = c["sc"].toInt();
  showTimeLeft(until("countdown"), isOpen ? "endsIn"_text : "beginsIn"_text);
  widget("Image_Open").setVisible(isOpen);
  widget("Text_Close").setVisible(!isOpen);
  widget("Button_AllRank").setVisible(c["show"].toBool());
  setText("new_year_num", formatText("goodLuck"_text, me::formatThousands(luck)));
  setText("Intergr_num", formatText("pointsReached"_text, me::formatThousands(points)));
  setText("rewardx_num",
          c["exg"] ? formatText("exchangedSoFar"_text, me::formatThousands(c["exg"].toNumber())) : "");

  // With 250 points, goals of 100, 200 and 400 and the first box marked, the states are claimed,
  // ready and locked. The bar is then (2 + 50 / 200) / 3 = 0.75 full. Both vectors grow together,
  // so each goal keeps the index of its chest.
  std::vector<Chest> boxes;
  std::vector<double> goals;
  for (const Value& box : c["tr"].items()) {
    // The mark is tested before the points: a claimed box still has its goal reached and would
    // otherwise look ready again.
    const bool isClaimed = hasMark(c["gls"], box["id"].toInt());
    goals.push_back(box["need"][0].toNumber());
    boxes.push_back({me::formatThousands(goals.back()),
                     isClaimed                        ? ClaimState::claimed
                     : double(points) >= goals.back() ? ClaimState::ready
                                                      : ClaimState::locked,
                     contentsOf(box["id"].toInt()), claim(box["id"], INTEGR)});
  }
  ChestBar(*this).show(boxes, stepsReached(double(points), goals));

  std::vector<Exchange> exchanges;
  for (const Value& gift : c["er"].items()) {
    // A gift's price is the second number of its need, whereas a box above has its goal in the
    // first.
    const int64_t price = gift["need"][1].toInt(), most = gift["max"].toInt();
    // With a max of 5 and 3 taken, 2 are left; more taken than allowed gives 0, not a negative
    // number that would read as unlimited. A max of 0 means no limit and becomes -1. The claim
    // keeps its own copy of the id, since the content may have changed by the time of the tap.
    exchanges.push_back({.itemId = gift["id"].toInt(),
                         .price = {{"good_luck.png", price, luck}},
                         .left = most > 0 ? std::max<int64_t>(most - gift["cur"].toInt(), 0) : -1,
                         .take = own([this, id = gift["id"]] { request(claim(id, GOODLUCK)); }),
                         .isPossible = gift["status"].toInt() == 0 && luck >= price});
  }
  exchanges_.setRecords(std::move(exchanges));
}

// Both rankings share one page and one list, so each choice of a tab asks anew and replaces what
// the other has shown. The exchange page returns early, as refresh has filled it.
void NewYear::showTab(int tab) {
  widget("exchangePage").setVisible(tab == exchange);
  widget("rankPage").setVisible(tab != exchange);
  if (tab == exchange) return;
  // The player's own place is looked up by his uid in the list that arrives.
  askRanks(*this, tab == ranking ? "Button_Rank" : "Button_AllRank", ranks_,
           tab == ranking ? RankType::PROMITION_NEWYEAR : RankType::PROMITION_NEWYEARTOTAL,
           [](const Value& list) { return placeOf(user().uid, list); });
}

const Activities<NewYear> newYear{ACTIVITY_ID_NEW_YEAR, ACTIVITY_ID_NEW_YEAR_2};

}  // namespace
