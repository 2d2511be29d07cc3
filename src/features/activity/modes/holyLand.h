// What the season pass of the holy land sells.
#pragma once

#include <cstdint>

void openPassPurchase();
/// Levels from the present one on; `hasPass`: with the rewards of the pass.
void openLevelPurchase(int64_t season, int64_t level, bool hasPass);
