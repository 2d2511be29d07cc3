#pragma once

#include <cstdint>

/// The shop to which an ITEM_FROM row leads; 0: none.
int64_t shopOf(int64_t way);
