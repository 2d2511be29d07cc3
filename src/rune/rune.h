// Runes.
#pragma once

#include <cstdint>

// Entry points to the rune screens; without an argument the tab is 1.
void openRuneAltar(int64_t tab = 1);
void openRuneSearch();
