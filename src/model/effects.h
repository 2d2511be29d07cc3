// What messages of many families show: what was received, and words across the screen.
#pragma once

#include <initializer_list>
#include <string_view>

#include "protocol/Value.h"

/// Items as the reward pop-ups take them, from lists of [item id, count].
Value rewardList(std::initializer_list<Value> lists);
/// Pops them up, if there are any.
void showRewards(std::initializer_list<Value> lists);

/// A picture of a word ("EFFECT_WORD_TASK"), so many points above the middle of the screen.
void playWordEffect(std::string_view word, int height);
