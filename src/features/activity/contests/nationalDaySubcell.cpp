/*
 * Trades sets of collected festival items for goods. refresh() shows the pieces owned, works out
 * how many sets they make for each of the goods, and passes that number to the list and to the
 * chooser, whose count goes into the claim. The same numbers decide whether the red point stays.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/ExchangeList.h"
#include "activity/contests/GoodsExchangeView.h"
#include "common/blocks/RewardRow.h"
#include "common/request.h"
#include "model/itemQueries.h"

namespace {

/// What was collected during a festival is traded in sets.
class nationalDaySubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;

  ExchangeList exchanges_{*this};
};

void nationalDaySubcell::refresh() {
  const auto& festival = data<festivalExchangeData>();
  Value collected = Value::list();
  for (const auto& [id, count] : festival.needs) collected.push(Value::list({id, count}));
  RewardRow(*this, "collected", {.scale = 0.6}).show(collected);

  bool isAnyPossible = false;
  std::vector<Exchange> exchanges;
  for (const Value& entry : festival.items.items()) {
    const int64_t itemId = entry["id"].toInt();
    Exchange exchange{.itemId = itemId};
    // Starts at the highest value so that the first piece sets it. An entry that needs nothing
    // starts at 0 instead, or it would seem to be possible without end.
    int64_t most = entry["need"].size() > 0 ? INT64_MAX : 0;
    for (const Value& id : entry["need"].items()) {
      const auto owned = festival.needs.find(id.toInt());
      // The scarcest piece decides: with 3 of one and 1 of another there is one set. A piece not
      // in the festival's table counts as 0.
      most = std::min(most, owned == festival.needs.end() ? 0 : owned->second);
      exchange.price.push_back({.picture = itemIcon(id.toInt())});
    }
    exchange.enoughFor = most;
    exchange.isPossible = most > 0;
    isAnyPossible |= most > 0;
    exchange.take = own([this, itemId, most] {
      chooseExchanges(itemId, most, own([this, itemId](int64_t count) { request(claim(itemId, 0, count)); }));
    });
    exchanges.push_back(std::move(exchange));
  }
  exchanges_.setRecords(std::move(exchanges));
  keepRedPoint(isAnyPossible);
}

const Activities<nationalDaySubcell> nationalDay{ACTIVITY_ID_SPRING_FESTIVAL, ACTIVITY_ID_NATIONAL_DAY,
                                                 ACTIVITY_ID_MID_AUTUMN};

}  // namespace
