// Goods for medals, and for the points of an event.
#include "activity/ActivityPanel.h"
#include "activity/blocks/ExchangeList.h"
#include "activity/contests/GoodsExchangeView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"

namespace {

/// Rows as the server tells them. Their first price is in what the event brings.
void showWares(ExchangeList& list, const Value& rows, int64_t points, Callback<void(const Value& row)> take) {
  std::vector<Exchange> exchanges;
  for (const Value& row : rows.items()) {
    // The callback keeps its own copy of the row, because it is called long after this loop. A row
    // without a limit gets -1, which stands for no limit.
    Exchange exchange{.itemId = cfgStore().row(CfgType::DRAGON_BOAT, row["defId"])["itemId"].toInt(),
                      .left = row["limit"].toInt(-1),
                      .take = [take, row] { take(row); }};
    for (const Value& pair : row["price"].items()) exchange.price.push_back(costOf(pair));
    // The event's points replace the number owned in the first price alone; further prices keep
    // what costOf() gave them. A row without a price has no first entry to change.
    if (!exchange.price.empty()) exchange.price[0].owned = points;
    exchanges.push_back(std::move(exchange));
  }
  list.setRecords(std::move(exchanges));
}

// Goods for medals, traded with one press and without asking for a number. The medals in the
// content serve both as the text on top and as what the player owns in the first price.
class medalSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_rank", [] { openRankings(RankType::PROMITION_MEDAL); });
  }
  void refresh() override;

  ExchangeList exchanges_{*this};
};

void medalSubcell::refresh() {
  const Value& medals = content()["wuXunNm"];
  setText("Text_MedelNum", formatText("medals"_text, me::formatThousands(medals.toNumber())));
  showWares(exchanges_, content()["list"], medals.toInt(), [](const Value& row) {
    // The reply to wait for is the update of the activity's details, not a message of the
    // exchange's own.
    request(build::ACTIVITY_MEDAL_EXCHANGE(row["defId"]), {}, {.answer = MsgType::ACTIVITY_UPDATE_DETAIL});
  });
}

// Goods for the points of an event. Unlike with medals, the player is asked how many he wants
// before the claim is sent.
class redeemExchangeCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  void redeem(const Value& row);

  ExchangeList exchanges_{*this};
};

void redeemExchangeCell::refresh() {
  const Value& points = content()["moonScore"];
  setText("Text_MedelNum", formatText("yoursAre"_text, me::formatThousands(points.toNumber())));
  showWares(exchanges_, content()["list"], points.toInt(), own([this](const Value& row) { redeem(row); }));
}

// Works out the highest number the player can take and lets him choose up to it. The points are
// read again at the press, as they may have changed since the list was built.
void redeemExchangeCell::redeem(const Value& row) {
  const int64_t limit = row["limit"].toInt(-1);
  // With 25 points and a price of 10 this gives 2. A price of 0 or none counts as 1, so that
  // nothing is divided by zero.
  int64_t most = content()["moonScore"].toInt() / std::max<int64_t>(row["price"][0][1].toInt(), 1);
  // Tested before the limit is applied, so this tip speaks of missing points and not of a used-up
  // limit.
  if (most <= 0) return showTip("notEnoughMoonCoins"_text);
  // A limit of 1 cuts the 2 from above to 1; a negative one leaves it.
  if (limit >= 0) most = std::min(most, limit);
  // The row is copied into the callback, since the content may be replaced while the player is
  // still choosing.
  chooseExchanges(cfgStore().row(CfgType::DRAGON_BOAT, row["defId"])["itemId"].toInt(), most,
                  own([this, row](int64_t count) { request(claim(row["defId"], 0, count)); }));
}

const Activities<medalSubcell> medals{ACTIVITY_ID_MEDAL};
const Activities<redeemExchangeCell> points{ACTIVITY_ID_REDEEM_EXCHANGE};

}  // namespace
