#pragma once

#include <cstdint>
#include <string>

#include "engine/map/Tile.h"
#include "model/Host.h"

/// What a message may set off in other parts of the game; asks.def has them all. Who answers, or whether
/// anybody does at the moment, is not the asker's concern.
///
///   host().ask(Ask::showFightPower, before, now);
///   client().answer(Ask::showFightPower, [](int64_t from, int64_t to) { ... });
namespace Ask {
#define ASK(name, ...) inline constexpr Question<__VA_ARGS__> name{};
#include "model/asks.def"
}  // namespace Ask
