// The windows of archaeology, which lead into each other.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

/// Where a find can be dug up.
void openSites(int64_t find);
/// Tools and all that the lord wears.
void openOutfit();
/// What diggers learn from their finds.
void openManual();
/// Finds are given for a tech of the manual, a BOOK_TECH_MENU row.
void openTechLevel(int64_t menu);
