#pragma once

#include "practice/Lord.h"

/// As RUNE_BACKPACK tells it; nothing for one that he hasn't got.
Value runeOf(Lord& lord, int64_t id);
/// A new one for him. `kind`: a "rune_data" row.
void addRune(Lord& lord, int64_t kind, int64_t stars);
