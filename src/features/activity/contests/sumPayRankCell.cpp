#include "activity/ActivityPanel.h"
#include "activity/contests/rankings.h"
#include "common/blocks/TabBar.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "model/text.h"
#include "tables/rankings.h"

namespace {

struct Ranking {
  int64_t activityId, ranks, prizes;  // a RankType and a PrizeType
  TextId ranksTitle, prizesTitle, least, own, amounts;
};
constexpr Ranking rankings[] = {
    {ACTIVITY_ID_PAY_RANK, RankType::PAY_RANK, PrizeType::PAY, "topBuyers"_text, "prizesOfTopBuyers"_text,
     "buyGemsToBeRanked"_text, "boughtSoFar"_text, "paidGems"_text},
    {ACTIVITY_ID_NET_PAY_RANK, RankType::NET_PAY_RANK, PrizeType::NET_PAY, "topBuyersOfAllServers"_text,
     "prizesOfServersTopBuyers"_text, "buyGemsToBeRanked"_text, "boughtSoFar"_text, "paidGems"_text},
    {ACTIVITY_ID_COST_RANK, RankType::COST_RANK, PrizeType::COST, "topSpenders"_text,
     "prizesOfTopSpenders"_text, "spendGemsToBeRanked"_text, "spentSoFar"_text, "gems"_text},
    {ACTIVITY_ID_NET_COST_RANK, RankType::NET_COST_RANK, PrizeType::NET_COST, "topSpendersOfAllServers"_text,
     "prizesOfServersTopSpenders"_text, "spendGemsToBeRanked"_text, "spentSoFar"_text, "gems"_text}};

/// Who has paid or spent most, here or on all servers.
class sumPayRankCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    isRead_ = true;
    widget<Button>("Button_RANK").setTitle(ranking_.ranksTitle);
    widget<Button>("Button_GIFT").setTitle(ranking_.prizesTitle);
    setText("amounts", ranking_.amounts);
    tabs_.select(0);
    askRanks(*this, "Button_RANK", ranks_, ranking_.ranks,
             [this](const Value&) { return content()["rank"].toInt(); });
  }
  void refresh() override;

  const Ranking& ranking_ = *std::ranges::find(rankings, activityId, &Ranking::activityId);
  RankList ranks_{*this};
  PrizeList prizes_{*this, "prizes", "prize"};
  TabBar tabs_{*this,
               {"Button_RANK", "Button_GIFT"},
               [this](int tab) {
                 widget("amounts").setVisible(tab == 0);
                 if (tab == 1) askPrizes(*this, "Button_GIFT", prizes_, ranking_.prizes);
               },
               {.pages = {"rankPage", "giftPage"}}};
};

void sumPayRankCell::refresh() {
  ranks_.showOwn(content()["rank"].toInt());  // which is told apart from the list
  setText("Text_least", formatText(ranking_.least, me::formatThousands(content()["min"].toNumber())));
  setText("Text_own", formatText(ranking_.own, me::formatThousands(content()["value"].toNumber())));
}

const Activities<sumPayRankCell> sumPayRank{ACTIVITY_ID_PAY_RANK, ACTIVITY_ID_NET_PAY_RANK,
                                            ACTIVITY_ID_COST_RANK, ACTIVITY_ID_NET_COST_RANK};

}  // namespace
