/*
 * Shows a chain of packs in which the number already bought decides which one is on sale.
 * refresh() lists the offer ids, and fillPackCell() finds the contents of each in the payment
 * state. Of the two activities that share the panel, one also has an end, after which its packs
 * cannot be bought.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/offers.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "model/formatText.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "tables/goods.h"

namespace {

/// Packs of which each opens the next.
class activityVIP final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  void fillPackCell(Row& cell, int64_t offerId);
  // For ACTIVITY_ID_VIP this is false whatever its time says.
  bool isOver() const {
    return activityId == ACTIVITY_ID_WARSHIP_VIP && data<vipPackData>().time.left() <= 0;
  }

  GridList<int64_t> packs_{*this,
                           "Node_tab",
                           "a_v_cell",
                           [this](Row& cell, int64_t offerId) { fillPackCell(cell, offerId); },
                           {.empty = "nothingHereYet"_text}};
};

void activityVIP::refresh() {
  const auto& packs = data<vipPackData>();
  // Two figures with a comma between them: "1200,80" gives 1200 for the gems and 80% for the
  // discount. A missing figure leaves its text empty.
  const auto figures = me::splitStr(packs.cd, ',');
  setText("up_diamond", figures.empty() ? "" : me::formatThousands(Value(figures[0]).toNumber()));
  setText("up_discount", figures.size() < 2 ? "" : std::string(figures[1]) + "%");
  std::vector<int64_t> offers;
  for (const Value& offer : packs.list.items()) offers.push_back(offer.toInt());
  packs_.setRecords(std::move(offers));
  // The cells are reloaded at the end, because isOver() has changed and the open offer must be
  // turned off.
  if (activityId == ACTIVITY_ID_WARSHIP_VIP)
    showTimeLeft(packs.time, "timeLeftIs"_text, [this] { packs_.reload(); });
}

void activityVIP::fillPackCell(Row& cell, int64_t offerId) {
  // The count is compared with the cell's index, which starts at 0. With 2 bought, cells 0 and 1
  // show a_v_buying, cell 2 can be bought, and the later ones have a button that is off.
  const int64_t bought = int64_t(data<vipPackData>().gls.size());
  const auto offer = paymentState().recharge[offerId];
  Value items = Value::list();
  // An offer the payment state does not know leaves the row empty; otherwise the gems come before
  // the other items.
  if (offer) {
    items.push(Value::list({PAID_GEMS, offer->kxgold}));
    for (const Value& item : offer->items.items()) items.push(item);
  }
  RewardRow(cell, "Panel_Icon", {.scale = 0.62}).show(items);
  cell.setText("a_v_name", formatText("pack"_text, cell.index + 1));
  showOffer(cell, "a_v_Button_buy", offerId, cell.index == bought && !isOver());
  cell.widget("a_v_Button_buy").setVisible(cell.index >= bought);
  cell.widget("a_v_buying").setVisible(cell.index < bought);
}

const Activities<activityVIP> vip{ACTIVITY_ID_VIP, ACTIVITY_ID_WARSHIP_VIP};

}  // namespace
