/*
 * Lists limited exchanges, in which the player gives some items for others. `refresh` hands the
 * told list to the table, and `fill` builds a row from one exchange. While it adds the price
 * items, it also works out how many exchanges he can afford, and that number then governs the
 * button and the chooser.
 */
#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "activity/contests/GoodsExchangeView.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "model/itemQueries.h"
#include "model/text.h"

namespace {

/// Some items for others, while it lasts.
class activityLimiteExchagneLayer final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override { rows_.setRecords(content()["list"].toVector()); }
  void fill(Row& row, const Value& exchange);

  TableList<Value> rows_{*this,
                         "layout_table",
                         "template_cell",
                         [this](Row& row, const Value& exchange) { fill(row, exchange); },
                         {.empty = "nothingHereYet"_text}};
};

void activityLimiteExchagneLayer::fill(Row& row, const Value& exchange) {
  const int64_t left = exchange["limit"].toInt() - exchange["num"].toInt();
  int64_t most = left;  // that he can pay for
  // An item is a pair of id and count. Price items lower `most` as they are added, so the loop
  // over the price has to run before `most` is used below.
  const auto add = [&](const Value& item, std::string_view sign, bool isPrice) {
    Node& node = row.widget("items").inner().add(cloneOf("template_goods"));
    const int64_t id = item[0].toInt(), count = item[1].toInt();
    auto& cell = viewOn<ItemCell>(node, ItemCell::Widgets{.tip = "Button_bg"});
    cell.setItem(id, count);
    cell.setText("sign", std::string(sign));
    if (!isPrice) return;
    // The scarcest price item decides. With 6 left, 25 owned and a price of 10, `most` becomes 2.
    // A count of 0 is taken as 1, so nothing is divided by zero.
    most = std::min(most, getItemCount(id) / std::max<int64_t>(count, 1));
    if (getItemCount(id) < count) cell.widget("label_num").setColor(Color::hex("ff6a5a"));
  };
  const auto price = exchange["source"].items();
  // The last price item is known by its address, so the loop must go by reference. Two price items
  // get "+" and then "=".
  for (const Value& item : price) add(item, &item == &price.back() ? "=" : "+", true);
  for (const Value& item : exchange["target"].items()) add(item, "", false);

  row.setText("Text_last_num", fmt::format("{}/{}", me::formatThousands(left),
                                           me::formatThousands(exchange["limit"].toNumber())));
  me::setBtnEnabled(row.widget("btn_get"), most > 0);
  // The chooser is given the first target item, even if the exchange yields several.
  row.onClick("btn_get", own([this, most, item = exchange["target"][0][0].toInt(), id = exchange["defId"]] {
                chooseExchanges(item, most, own([this, id](int64_t count) {
                                  request(claim(id, 0, count), {}, {.button = node()});
                                }));
              }));
}

const Activities<activityLimiteExchagneLayer> limitedExchange{ACTIVITY_ID_LIMITED_TIME_EXCHANGE};

}  // namespace
