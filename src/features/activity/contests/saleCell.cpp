#include "activity/ActivityPanel.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/me.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

/// How far the sale of a lot is, in the order of the list.
enum LotState { closed, ended, running, notOpen };

LotState stateOf(const Value& lot) {
  const double now = double(me::nowMs());
  return lot["state"].toInt() == 1            ? closed
         : now >= lot["endTime"].toNumber()   ? ended
         : now >= lot["startTime"].toNumber() ? running
                                              : notOpen;
}

/// The auction of all servers.
class saleCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { explain(*this, "Button_info", "rulesOfAuction"_text); }
  void refresh() override;
  void fill(Row& row, const Value& lot);
  void showTime(Row& row, const Value& lot, LotState state);

  TableList<Value> lots_{*this,
                         "Image_table",
                         "Panel_item",
                         [this](Row& row, const Value& lot) { fill(row, lot); },
                         {.empty = "nothingHereYet"_text}};
};

void saleCell::refresh() {
  std::vector<Value> lots = user().crossSaleList.toVector();
  std::ranges::stable_sort(lots, {}, [](const Value& lot) {
    return std::tuple(stateOf(lot), lot["level"].toInt(), lot["shunxu"].toInt());
  });
  lots_.setRecords(std::move(lots));
}

void saleCell::fill(Row& row, const Value& lot) {
  constexpr Color green{103, 220, 80}, red{255, 107, 92};
  const LotState state = stateOf(lot);
  const int64_t itemId = lot["id"].toInt(), holder = lot["uid"].toInt(), price = lot["price"].toInt();
  const bool isOwn = holder > 0 && holder == user().uid;
  const std::string itemName = cfgStore().row(CfgType::ETC, itemId)["name"].toText(),
                    name = isOwn ? user().name : lot["name"].toText();  // his is hidden from others alone
  viewOn<ItemCell>(row.widget("item"), ItemCell::Widgets{.count = "", .tip = "Button_bg"}).setItem(itemId, 1);
  row.setText("Text_name", itemName);
  row.setText("Text_price", me::formatThousands(price));
  showTime(row, lot, state);

  const bool isUnsold = state == ended && holder == 0 && name.empty();
  row.widget("Text_pname").setColor(isUnsold ? red : green);
  row.setText("Text_pname", state == closed || state == notOpen ? ""
                            : isUnsold                          ? "notSold"_text
                            : state == running && isOwn         ? "yoursSoFar"_text
                            : state == running && holder == 0   ? "noneYet"_text
                            : name.empty()                      ? "secretBidder"_text
                                                                : name);
  Node& button = row.onClick("Button_get", [=, lot = lot["index"]] { openBid(itemName, price, lot); });
  button.setVisible(state == running || state == ended);
  me::setBtnEnabled(button, state == running && !isOwn);
}

void saleCell::showTime(Row& row, const Value& lot, LotState state) {
  constexpr Color green{103, 220, 80}, red{255, 107, 92}, amber{243, 190, 76};
  auto& time = row.widget<Text>("Text_time");
  time.setColor(state == running ? green : state == ended ? red : amber);
  if (state == closed || state == ended) return time.setText(state == closed ? "closed"_text : "ended"_text);
  const auto change = row.own([this] { refresh(); });  // it opens, or is over
  const Deadline end = Deadline::at(lot[state == running ? "endTime" : "startTime"].toNumber());
  const std::string start = me::formatDateTime(lot["startTime"].toNumber());
  countDown(time, end,
            {.text =
                 [state, start](double seconds) {
                   return state == running ? formatText("endsIn"_text, me::formatTimeLeft(seconds))
                                           : formatText("opensAt"_text, start);
                 },
             .onEnd = change});
}

const Activities<saleCell> sale{ACTIVITY_ID_CROSS_AUCTION};

}  // namespace
