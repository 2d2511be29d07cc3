#pragma once

#include <string_view>

#include "protocol/Value.h"

class View;

/// What tables and messages write as "9001:500,104:1", or with "|", as [item, count] pairs.
Value rewardPairs(const Value& text);
/// Small, in one line: picture and count.
void showRewardLine(View& window, std::string_view list, const Value& pairs);
