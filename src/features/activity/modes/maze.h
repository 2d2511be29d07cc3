// The windows around a floor of the treasure maze.
#pragma once

#include "protocol/Value.h"

/// The way from a floor on, or back to the one below: `wanted`.
void openFloorChoice(int64_t wanted, int64_t floor);
/// Boxes for floors that were reached, {l, s, item}. The list itself learns which are taken.
void openFloorBoxes(const Value& boxes);
/// The player has won a part of the pool. `win`: the content of MAZE_PLAYER_WIN_MSG.
void openPoolWin(const Value& win);
