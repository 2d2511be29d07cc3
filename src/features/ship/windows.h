// The windows about ships, for each other.
#pragma once

#include "ship/ship.h"

/// All windows that show one type of ship show this one from now on, if there is such a type.
void selectShip(int64_t type);

// ---- a ship of the player's
void openShipBreakthrough(int64_t type);
/// With the skill of that `order` marked.
void openShipSkills(int64_t type, int64_t order);
void openShipTechs(int64_t type);

// ---- refitting
void openRefit();
/// Parts for a place of a ship: the id of its SHIP_DATA row, and the place's number.
void chooseShipPart(const Value& shipId, int64_t place);
void openShipParts();
void openPartOrders();
/// `part`: its id.
void openPartBreaking(int64_t part, int64_t defId);
void openPartBreakingOfMany();

// ---- duels
/// Who attacks and who defends.
void openDuelists();
