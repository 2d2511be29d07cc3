#pragma once

#include "practice/Lord.h"

/// Which one such an item holds: FOOD for "Food 1K"; 0: none.
int64_t resourceOf(int64_t defId);

/// What using so many of an item does. They have been paid for. `chosen`: of what it holds. Returns what the
/// client doesn't see by itself.
Amounts applyItems(Lord& lord, int64_t defId, int64_t count, int64_t chosen = 0);
