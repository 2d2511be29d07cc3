/*
 * Lists the orders for parts and materials, with one button in each row that starts, hurries or
 * collects. show() turns the server's list into records, and fill() derives the title, colour and
 * command of the button from the status, along with either the product or the time and price.
 * Clicks don't change the records: they send a command that is answered with
 * MSG_SHIP_REFIT_FACTORY_ORDER, the message that also fills the window at the start.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/Shown.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/itemQueries.h"
#include "protocol/build.h"
#include "rules/ships.h"
#include "ship/windows.h"
#include "tables/goods.h"

namespace {

// The numbers are those in the answer: -1, 0 and 1. fill() treats anything but finished and
// running as idle.
enum Status : int64_t { idle = -1, finished, running };

struct PartOrder {
  // The fields are filled by position in show(). These three have the same type, so a changed
  // order here would mix them up without an error.
  int64_t id, status, gem;
  Value item;  // what it brings, [[id, count]]
  Deadline until;
};

/// Parts and materials that are made for the player.
class warshipRefitFactoryView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void show(const Value& orders);
  static void fill(Row& row, const PartOrder& order);

  TableList<PartOrder> orders_{*this, "list", "Image_order", fill};
};

void warshipRefitFactoryView::init() {
  closeOn({"close", "fixLayout"});
  shows(build::MSG_SHIP_REFIT_FACTORY_ORDER(), [this](const Value& c) { show(c["list"]); });
}

void warshipRefitFactoryView::show(const Value& orders) {
  std::vector<PartOrder> list;
  for (const Value& order : orders.items())
    list.push_back({order["id"].toInt(), order["status"].toInt(), order["gem"].toInt(), order["item"],
                    Deadline(order["time"])});
  orders_.setRecords(std::move(list));
  fitToRows(widget("bg"), orders_.table(), {900, 600}, 900);
}

void warshipRefitFactoryView::fill(Row& row, const PartOrder& order) {
  const Value& def = cfgStore().row(CfgType::SHIP_REFIT_SKILL_ORDER, order.id);
  const bool isFinished = order.status == finished, isRunning = order.status == running;
  row.setText("Text_type_title", def["name"].toText());
  row.widget("work").setVisible(!isFinished);
  row.widget("product").setVisible(isFinished);
  auto& button = row.widget<Button>("Button_Begin");
  button.setTitle(isFinished ? "collectVoyage"_text : isRunning ? "finishNow"_text : "begin"_text);
  const std::string_view look = isFinished ? "green" : isRunning ? "blue" : "gold";
  button.setPictures(fmt::format("button_{}.png", look), fmt::format("button_{}_pressed.png", look));
  if (isRunning && Shown::isRefilling()) button.lockClicks(1);  // who taps twice to begin doesn't pay
  // Chosen together with the title, so that a click sends what the button says even if the order
  // has run out since.
  const Message command = isFinished  ? build::MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE(order.id)
                          : isRunning ? build::MSG_SHIP_REFIT_FACTORY_ORDER_QUICK(order.id)
                                      : build::MSG_SHIP_REFIT_FACTORY_ORDER_START(order.id);
  row.onClick("Button_Begin",
              [command] { request(command, {}, {.answer = MsgType::MSG_SHIP_REFIT_FACTORY_ORDER}); });
  // A finished order ends here, because the part with time and price is hidden. Of its pairs only
  // the first is shown, as id and count.
  if (isFinished)
    return viewOn<ItemCell>(row.widget("product"))
        .setItem(order.item[0][0].toInt(), order.item[0][1].toInt());

  auto& time = row.widget<Text>("Text_time");
  auto& price = row.widget<Text>("Text_Cost");
  const Amount cost(def["needItem"]);
  // An idle order costs the item of its row in the table, a running one is finished with gems.
  row.widget<Image>("Image_Cost").setPicture(itemIcon(isRunning ? GEMS : cost.item));
  // Nothing runs yet, so the full price and time from the table are shown and no countdown is
  // started.
  if (!isRunning) {
    price.setText(me::formatThousands(cost.count));
    return time.setText(me::formatTimeLeft(def["needTime"].toNumber()));
  }
  countDown(time, order.until);
  // The time left is in milliseconds and is rounded up to whole seconds for the comparison below:
  // 90500 gives 91.
  const double begun = std::ceil(double(order.until.left()) / 1000);
  // As long as the seconds equal those at the start, the price is the one the server told. After
  // that it is worked out here, one gem for each 36 seconds begun: 73 seconds cost 3 gems, 72 cost
  // 2.
  countDown(price, order.until, {.text = [gem = order.gem, begun](double seconds) {
              constexpr double secondsPerGem = 36;
              return me::formatThousands(seconds == begun ? double(gem) : std::ceil(seconds / secondsPerGem));
            }});
}

}  // namespace

void openPartOrders() { winMgr::openOnce<warshipRefitFactoryView>(); }
