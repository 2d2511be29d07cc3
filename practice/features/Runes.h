#pragma once

#include "practice/Lord.h"

/// As RUNE_BACKPACK tells it; nothing for one that he hasn't got.
Value runeOf(Lord& lord, int64_t id);
/// What it does where it is worn.
void grantRune(Lord& lord, int64_t id, Bonuses& grant);
/// New ones for him, out of items: he sees them. `kind`: a "rune_data" row.
void unpackRunes(Lord& lord, int64_t kind, int64_t stars, int64_t count);
