#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/ChestBar.h"
#include "activity/blocks/ExchangeList.h"
#include "activity/contests/rankings.h"
#include "common/blocks/RedPoint.h"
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
  enum Claimed : int64_t { GOODLUCK = 1, INTEGR = 2 };
  enum Tab { exchange, ranking, total };
  void init() override {
    removeRedPoint(activityId);
    onClick("Button_RankGift", [this] { openContestPrizes(3, data<newYearData>().show.toBool()); });
    explain(*this, "Intergr_num", "newYearRules"_text);
    tabs_.select(exchange);
  }
  void refresh() override;
  void showTab(int tab);

  ExchangeList exchanges_{*this};
  RankList ranks_{*this};
  TabBar tabs_{
      *this, {"Button_DragonBox", "Button_Rank", "Button_AllRank"}, [this](int tab) { showTab(tab); }};
};

void NewYear::refresh() {
  const auto& event = data<newYearData>();
  const bool isOpen = event.open.toInt() == 1;
  showTimeLeft(event.cd, isOpen ? "tid91229"_text : "tid91228"_text);
  widget("Image_Open").setVisible(isOpen);
  widget("Text_Close").setVisible(!isOpen);
  widget("Button_AllRank").setVisible(event.show.toBool());
  setText("new_year_num", formatText("goodLuck"_text, me::formatThousands(double(event.gd))));
  setText("Intergr_num", formatText("pointsReached"_text, me::formatThousands(double(event.sc))));

  setText("rewardx_num", event.exg ? formatText("exchangedSoFar"_text, event.exg) : "");

  std::vector<Chest> boxes;
  std::vector<double> goals;
  for (const auto& box : event.tr) {
    const bool isClaimed = event.gls.has(std::to_string(box.id));
    goals.push_back(double(box.num));
    boxes.push_back({me::formatThousands(goals.back()),
                     isClaimed             ? ClaimState::claimed
                     : event.sc >= box.num ? ClaimState::ready
                                           : ClaimState::locked,
                     contentsOf(box.id), claim(box.id, INTEGR)});
  }
  ChestBar(*this).show(boxes, stepsReached(double(event.sc), goals));

  std::vector<Exchange> exchanges;
  for (const auto& gift : event.er)
    exchanges.push_back({.itemId = gift.id,
                         .price = {{"good_luck.png", gift.num, event.gd}},
                         .left = std::max<int64_t>(gift.max - gift.cur, 0),
                         .take = own([this, id = gift.id] { request(claim(id, GOODLUCK)); }),
                         .isPossible = gift.status == 0 && event.gd >= gift.num});
  exchanges_.setRecords(std::move(exchanges));
  showTab(tabs_.selected());
}

void NewYear::showTab(int tab) {
  widget("exchangePage").setVisible(tab == exchange);
  widget("rankPage").setVisible(tab != exchange);
  if (tab == exchange) return;
  askRanks(*this, tab == ranking ? "Button_Rank" : "Button_AllRank", ranks_,
           tab == ranking ? RankType::PROMITION_NEWYEAR : RankType::PROMITION_NEWYEARTOTAL,
           [](const Value& list) { return placeOf(user().uid, list); });
}

const Activities<NewYear> panels{ACTIVITY_ID_NEW_YEAR, ACTIVITY_ID_NEW_YEAR_2};

}  // namespace
