/*
 * Shows the selected ship with its places for parts, and leads on to choosing, inspecting, storing
 * or ordering them. Which ship it is isn't kept here but in runeState().curSelectShipType: the
 * arrows change it through selectShip(), and refreshShip() reads it each time. The places come
 * from itemState().shipRefixData under the id of the ship's row, are sorted by number and then
 * drawn by fill() as locked, free or used.
 */
#include <algorithm>

#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/state/items.h"
#include "model/state/runes.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"
#include "ship/cells.h"
#include "ship/refit/refitPartsInfo.h"
#include "ship/windows.h"

namespace {

/// The parts that refit the player's ships, each in its place.
class warShipRefitView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refreshShip();
  void fill(Row& row, const PartPlace& place);

  TableList<PartPlace> places_{*this, "list", "Image_Skill",
                               [this](Row& row, const PartPlace& place) { fill(row, place); }};
};

/// The next ship of the player's in that direction, which may be the same one.
int64_t neighbour(int64_t type, int64_t by) {
  const int64_t types = shipTypes();
  // Takes at most one full round. The last step is back at the start, so a player with a single
  // ship gets that one again, and one with none gets the type he came with.
  for (int64_t tried = 0; tried < types; ++tried) {
    // Types count from 1, so the step is made from 0 and shifted back. Of 5 types, going back from
    // 1 gives (0 - 1 + 5) % 5 + 1 = 5; adding types keeps the left side of % from being negative.
    type = (type - 1 + by + types) % types + 1;
    if (runeState().warshipData[type]) break;
  }
  return type;
}

void warShipRefitView::init() {
  closeOn({"close", "fixLayout"});
  for (const auto& [name, by] : {std::pair{"btn_prev", -1}, {"btn_next", 1}}) {
    onClick(name, [by] { selectShip(neighbour(runeState().curSelectShipType, by)); });
  }
  onClick("Button_Store", openShipParts);
  onClick("Button_Factory", openPartOrders);
  // The selected type may be one of which the player has no ship; then the next one he has is
  // selected before anything is drawn.
  if (!runeState().warshipData[runeState().curSelectShipType])
    selectShip(neighbour(runeState().curSelectShipType, 1));
  shows(build::MSG_SHIP_REFIT());
  shows([this] { refreshShip(); });
}

void warShipRefitView::refreshShip() {
  const int64_t type = runeState().curSelectShipType;
  for (const char* name : {"btn_prev", "btn_next"})
    widget(name).setVisible(runeState().warshipData.size() > 1);
  // Without a ship the rest is left as it is, but the arrows have already been set.
  const Ship ship = runeState().warshipData[type];
  if (!ship) return;
  showShip(*this, type);
  setText("title", ship->baseShipCfg["name"].toText());
  std::vector<PartPlace> places;
  // Keyed by the id of the ship's row, not by its type.
  const Value& told = itemState().shipRefixData[ship->baseShipCfg["id"].toText()];
  // The key of each field is the number of the place. If it can't be read as a number, the place
  // counts on from those before it: after two places it becomes 3.
  for (const auto& [number, part] : told.fields())
    places.push_back({.ship = ship->baseShipCfg["id"],
                      .number = Value(number).toInt(int64_t(places.size()) + 1),
                      .part = part["id"].toInt(),
                      .defId = part["defid"].toInt()});
  // Sorted as numbers, since as texts 10 would come before 2.
  std::ranges::sort(places, {}, &PartPlace::number);
  places_.setRecords(std::move(places));
}

void warShipRefitView::fill(Row& row, const PartPlace& place) {
  // The sign of part carries the state: below 0 locked, 0 free, above 0 the id of a part. The
  // three cases exclude each other, and each widget is set in all of them, so nothing remains from
  // an earlier fill of the row.
  const bool isLocked = place.part < 0;
  const bool isUsed = place.part > 0;
  for (const char* part : {"Image_icon", "Text_Name", "Text_desc", "Button_Info"})
    row.widget(part).setVisible(isUsed);
  row.widget("Text_NotRefit").setVisible(!isUsed);
  row.widget("Button_Refit").setVisible(!isUsed && !isLocked);
  row.widget("Image_lock").setVisible(isLocked);
  // The same text serves both states without a part. A locked place names the one before it: place
  // 3 says that it opens once place 2 is filled.
  row.setText("Text_NotRefit",
              isLocked ? formatText("opensOncePlaceFilled"_text, place.number - 1) : "roomForPart"_text);
  // Both clicks keep a copy of the place, so they don't depend on the record after the list is set
  // again.
  row.onClick("Button_Refit", [place] { chooseShipPart(place.ship, place.number); });
  row.onClick("Button_Info", [place] { openPartInfo(place); });
  if (!isUsed) return;
  const Value& def = cfgStore().row(CfgType::SHIP_REFIX_SKILL, place.defId);
  row.widget<Image>("Image_icon").setPicture(refitSkillIcon(place.defId));
  row.setText("Text_Name", def["name"].toText());
  row.setText("Text_desc", def["desc"].toText());
}

}  // namespace

void openRefit() { winMgr::openOnce<warShipRefitView>(); }
