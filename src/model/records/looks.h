#pragma once

#include "model/time.h"

/// How the lord and the city look, titles, buffs and protection.
struct LooksState {
  // In use: ids of SKIN_STRENGTHEN rows; 0 or nothing for none.
  Value adornment, totem, armyAdornment, armySkin;
  bool showTotem = false;
  Value head, image;
  Value title;
  Deadline protectedTime;
  int64_t protectedType = 0;
};
