// Gains that rise from where they were made and fade.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/geometry.h"
#include "protocol/Value.h"

class Node;

/// In the middle of the screen; several at once below each other.
void floatText(const std::string& text);

/// On the map: what was won at a place of `parent`, a list of [item id, count], or the score.
void floatItemGains(Node& parent, Vec2 at, const Value& items);
void floatScoreGain(Node& parent, Vec2 at, int64_t score);

/// The player's fight power has grown: the numbers roll and come to rest.
void showFightPower(int64_t from, int64_t to);
