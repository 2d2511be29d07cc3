/*
 * Joins the table of warships with the ships that the player owns, sorts them by use and shows one
 * on a row. `own` is null for a type he hasn't built, and the status, picture and sorting all
 * depend on that.
 */
#include "common/army/fleet.h"

#include <algorithm>

#include "common/View.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/state/runes.h"
#include "rules/icons.h"

bool FleetShip::isReady() const { return own && own->status == shipData::ready; }
bool FleetShip::canSail() const { return isReady() || (own && own->status == shipData::onGuard); }

TextId FleetShip::statusText() const {
  if (!own) return "notBuilt"_text;
  switch (own->status) {
    case shipData::withArmy:
      return "withArmy"_text;
    case shipData::onGuard:
      return "guardsHarbour"_text;
    case shipData::atSea:
      return "atSea"_text;
  }
  // Any status not named above counts as ready in the text, though `isReady` asks for exactly
  // `shipData::ready`.
  return "ready"_text;
}

std::string FleetShip::picture() const { return warshipPicture((own ? own->baseShipCfg : row)["icon"]); }

std::vector<FleetShip> fleet() {
  std::vector<FleetShip> ships;
  // The table may have several rows of a type; the first one stands for it.
  for (const Value& row : cfgStore()[CfgType::SHIP_DATA].items())
    if (std::ranges::find(ships, row["type"].toInt(), &FleetShip::type) == ships.end())
      ships.push_back({row, runeState().warshipData[row["type"].toInt()]});
  // The sort is stable, so table order holds within each group: unbuilt A, A's neighbour B at sea
  // and C ready come out as C, B, A.
  std::ranges::stable_sort(ships, {}, [](const FleetShip& ship) {
    return ship.canSail() ? 0 : ship.own ? 1 : 2;
  });
  return ships;
}

void showShip(View& row, const FleetShip& ship, bool isChosen) {
  const bool owned = bool(ship.own);
  row.widget("img_select").setVisible(isChosen);
  row.widget<Image>("img_ship").setPicture(ship.picture());
  row.widget("img_ship").setGrey(!owned);
  row.widget("img_lock").setVisible(!owned);
  row.widget("img_lv").setVisible(owned);
  // Stays full for a ship that isn't owned; for an owned one the real share is set below.
  row.widget<Bar>("bar_ammo").setPercent(100);
  if (!owned) return;
  row.setText("text_lv", ship.own->baseShipCfg["lv"].toText());
  row.widget<Bar>("bar_ammo")
      .setFraction(double(ship.own->nowFire), ship.own->baseShipCfg["endure"].toNumber());
}
