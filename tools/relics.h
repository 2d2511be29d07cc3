// What can be dug up, and with what: for the tables of items and those of the land.
#pragma once

/// Earthenware, metal and writings, from 1; each common (1), rare (2) or famous (3).
constexpr int findKinds = 3, rarities = 3;
constexpr int findId(int kind, int rarity) { return 430 + (kind - 1) * rarities + rarity; }

/// Four tools to dig with (kinds 1 to 4), then what the lord wears (5 to 9).
constexpr int toolKinds = 4;
constexpr int gearId(int kind, int quality) { return 2300 + kind * 10 + quality; }
