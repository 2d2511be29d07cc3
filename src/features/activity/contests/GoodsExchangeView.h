#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

/// The player says how often he wants to exchange something for an item.
void chooseExchanges(int64_t itemId, int64_t most, Owned<void(int64_t count)> chosen);
