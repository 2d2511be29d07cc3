#pragma once

#include "protocol/Value.h"

/// Runes, warships and expeditions.
struct RuneState {
  int64_t Rune_Create_info_level = 1;
  int64_t runeEquipIndex = 0;  // the active plan
  int64_t rune_handbook_new = 0;
  int64_t curSelectShipType = 1;
};
