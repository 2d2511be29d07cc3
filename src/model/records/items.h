#pragma once

#include "protocol/Value.h"

/// Backpacks, shops and books.
struct ItemState {
  int64_t zhaohuanItemNums = 0;  // items that summon a boss
  int64_t bookHandId = 0;
};
