#pragma once

#include "protocol/Value.h"

/// A place for a part on a ship.
struct PartPlace {
  Value ship;  // id of its SHIP_DATA row
  int64_t number = 0;
  int64_t part = 0;   // its id; 0: empty, -1: locked
  int64_t defId = 0;  // SHIP_REFIX_SKILL row
};

/// What the part gives, and what its next level takes.
void openPartInfo(const PartPlace& place);
