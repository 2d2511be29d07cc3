// The warships that can go along with an army.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "model/records/runes.h"

class View;

/// A type of warship, and the player's own if he has one.
struct FleetShip {
  Value row;  // SHIP_DATA
  std::shared_ptr<const shipData> own;

  int64_t type() const { return row["type"].toInt(); }
  bool canSail() const;
  bool isReady() const;  // and is needed nowhere else
  std::string picture() const;
  TextId statusText() const;
};
/// Those that can sail come first, then the others of the player.
std::vector<FleetShip> fleet();

/// A ship on the row "layout_item_ship" of the layout "fleetShip".
void showShip(View& row, const FleetShip& ship, bool isChosen);
