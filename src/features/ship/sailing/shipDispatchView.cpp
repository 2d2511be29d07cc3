/*
 * Lets the player pick which idle ship sails on a voyage. openDispatch passes the voyage's id to
 * the window, which looks up the voyage's row once and rebuilds its list from runeState() in the
 * callback given to shows. Both the rows and the order of the list depend on that row, so it is
 * set before the callback is registered. A tap on a ship sends it, and the window closes without
 * waiting for the answer.
 */
#include "ship/sailing/shipDispatchView.h"

#include "common/blocks/TableList.h"
#include "common/blocks/itemTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"

namespace {

/// The ships that can sail, those with the best chances first.
class shipDispatchView final : public View {
 public:
  using View::View;
  void setTask(int64_t voyage) {
    voyage_ = cfgStore().row(CfgType::SHIP_EXPEDITION, voyage);
    shows([this] { refresh(); });
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void refresh();
  void fill(Row& row, const Ship& ship) const;
  void send(const Ship& ship);

  Value voyage_;  // SHIP_EXPEDITION row
  TableList<Ship> ships_{*this,
                         "list_ship",
                         "panel_item",
                         [this](Row& row, const Ship& ship) { fill(row, ship); },
                         {.tap = [this](Row&, const Ship& ship) { send(ship); }}};
};

void shipDispatchView::refresh() {
  std::vector<Ship> ships;
  for (const auto& [type, ship] : runeState().warshipData)
    if (ship->status == shipData::ready) ships.push_back(ship);
  // The sort is stable, so ships with equal chances keep their order from warshipData and don't
  // swap places between refreshes.
  std::ranges::stable_sort(ships, std::greater(),
                           [this](const Ship& ship) { return extraRewardChance(*ship, voyage_); });
  ships_.setRecords(std::move(ships));
  fitToRows(widget("bg"), ships_.table(), {900, 600}, 900);
}

void shipDispatchView::fill(Row& row, const Ship& ship) const {
  constexpr Color favoured{154, 236, 81};
  // With an ammo need of 500, a ship with nowFire 500 counts as loaded and one with 499 gets a red
  // number; send draws the line at the same place.
  const bool isFavoured = ship->type == voyage_["type"].toInt(),
             isLoaded = ship->nowFire >= voyage_["ammo"].toInt();
  row.widget<Image>("image_ship_icon").setPicture(warshipPicture(ship->type));
  row.setText("text_ship_name", ship->baseShipCfg["name"].toText());
  row.setText("text_ship_fight", me::formatThousands(shipPower(*ship)));
  row.setText("text_left_gun", me::formatThousands(ship->nowFire));
  row.widget("text_left_gun").setColor(isLoaded ? COLOR_WHITE : COLOR_RED);
  // The cast cuts a fraction off, so 37.9 would read 37, while the sort compares the uncut
  // chances.
  row.setText("text_expend_reward", formatText("chance"_text, int64_t(extraRewardChance(*ship, voyage_))));
  row.widget("text_expend_reward").setColor(isFavoured ? favoured : COLOR_WHITE);
  row.widget("image_icon").setVisible(isFavoured);
  const Amount extra(voyage_["extreward"]);
  row.widget<Image>("image_item").setPicture(itemIcon(extra.item));
  row.onClick("image_item", [extra] { showItemTip(extra.item, extra.count); });
  row.setText("text_item_num", "×" + me::formatThousands(extra.count));
}

void shipDispatchView::send(const Ship& ship) {
  // refresh filters by status alone, so ships short of ammunition are listed too. They are refused
  // here, and the window stays open for another choice.
  if (ship->nowFire < voyage_["ammo"].toInt()) return showTip("shipHasTooLittleAmmunition"_text);
  request(build::MSG_SHIP_EXPEDITION(voyage_["id"], ship->type));
  close();
}

}  // namespace

void openDispatch(int64_t voyage) {
  winMgr::openOnce<shipDispatchView>([voyage](shipDispatchView& window) { window.setTask(voyage); });
}
