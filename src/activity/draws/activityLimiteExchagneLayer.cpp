/*
 * Lets the player swap items for others up to a limit. Each exchange is a row with its prices, its
 * targets and what is left of it, and the row's button opens a window to choose how often. That
 * window hands the count to a callback of the panel, which sends the claim. As the button depends
 * on what the player owns, the rows are also filled again when his backpack changes.
 */
#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "model/itemQueries.h"
#include "model/text.h"

namespace {

// A limit of 5 with 2 already done leaves 3.
int64_t exchangesLeft(const Value& row) { return row["limit"].toInt() - row["num"].toInt(); }

/// How often the player exchanges.
class activityExchagneChooseLayer final : public View {
 public:
  using View::View;
  void setData(const Value& row, Callback<void(int64_t count)> exchange);

 private:
  AmountPicker amount_{*this,
                       {.slider = "Slider_worker",
                        .field = "Node_EditBox",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down}};
};

void activityExchagneChooseLayer::setData(const Value& row, Callback<void(int64_t)> exchange) {
  closeOn({"btn_cancel", "close", "fixLayout"});
  // An [id, count] pair. Of several targets only the first is shown here, while the row in the
  // panel has them all.
  const Value& first = row["target"][0];
  viewOn<ItemCell>(widget("item"), ItemCell::Widgets{.name = "txt_name"})
      .setItem(first[0].toInt(), first[1].toInt());
  // fill enables the button only while something is left, so the range holds at least 1.
  amount_.setRange(1, exchangesLeft(row));
  amount_.set(1);
  setText("max_label", fmt::format("/{}", exchangesLeft(row)));
  onClick("btn_ok", [this, exchange] {
    // Read before the window closes, since the picker belongs to it.
    exchange(amount_.count());
    close();
  });
}

/// Some items for others, while it lasts.
class activityLimiteExchagneLayer final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    // The exchanges themselves stay the same, so reloading the rows is enough to compare the
    // prices with the backpack again.
    onMessage({MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE,
               MsgType::ROLE_BACKPACK_ITEM_REMOVE},
              [this] { rows_.reload(); });
  }
  void refresh() override {
    const auto list = content()["list"].items();
    rows_.setRecords({list.begin(), list.end()});
  }
  void fill(Row& row, const Value& exchange);
  void choose(const Value& exchange);

  TableList<Value> rows_{*this, "layout_table", "template_cell",
                         [this](Row& row, const Value& exchange) { fill(row, exchange); }};
};

void activityLimiteExchagneLayer::fill(Row& row, const Value& exchange) {
  bool isEnough = true;
  const auto add = [&](const Value& item, std::string_view sign, bool isPrice) {
    Node& node = row.widget("items").inner().add(cloneOf("template_goods"));
    const int64_t id = item[0].toInt(), count = item[1].toInt();
    auto& cell = viewOn<ItemCell>(node, ItemCell::Widgets{.tip = "Button_bg"});
    cell.setItem(id, count);
    cell.setText("sign", std::string(sign));
    // Only prices are held against the backpack. With 8 of 10 the number is coloured, and this one
    // item is enough to disable the button.
    if (!isPrice || getItemCount(id) >= count) return;
    cell.widget("label_num").setColor(Color::hex("ff6a5a"));
    isEnough = false;
  };
  const auto price = exchange["source"].items();
  // The last price is followed by "=", those before it by "+", so a row reads like a + b = c.
  // Comparing addresses finds the last one even if two prices are alike.
  for (const Value& item : price) add(item, &item == &price.back() ? "=" : "+", true);
  for (const Value& item : exchange["target"].items()) add(item, "", false);

  const int64_t left = exchangesLeft(exchange);
  row.setText("Text_last_num", fmt::format("{}/{}", left, exchange["limit"].toInt()));
  // Has to come after both loops, as add settles isEnough on the way.
  me::setBtnEnabled(row.widget("btn_get"), isEnough && left > 0);
  row.onClick("btn_get", [this, exchange] { choose(exchange); });
}

void activityLimiteExchagneLayer::choose(const Value& exchange) {
  winMgr::openOnce<activityExchagneChooseLayer>([&](activityExchagneChooseLayer& window) {
    // The id is copied into the callback, which runs only once the player has confirmed.
    window.setData(exchange, own([this, id = exchange["defId"]](int64_t count) {
                     request(claim(id, 0, count), {}, {.button = node()});
                   }));
  });
}

const Activities<activityLimiteExchagneLayer> panels{ACTIVITY_ID_LIMITED_TIME_EXCHANGE};

}  // namespace
