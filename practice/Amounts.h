// Goods and soldiers as prices, rewards and messages have them.
#pragma once

#include <cstdint>
#include <map>
#include <ranges>
#include <utility>
#include <vector>

#include "protocol/Value.h"

/// How many of what: {{WOOD, 500}, {104, 2}}.
using Amounts = std::vector<std::pair<int64_t, int64_t>>;

/// Soldiers by defId.
using Army = std::map<int64_t, int64_t>;

/// What a row of a table costs: its columns food, wood, stone and gold.
Amounts costOf(const Value& row, int64_t count = 1);
/// So many times all of it.
Amounts times(Amounts goods, int64_t count);
/// Puts it to what is there, each thing once.
void addTo(Amounts& all, const Amounts& more);
/// A list as messages have it, [[9001, 500], [104, 2]].
Amounts amountsFrom(const Value& list);
/// And back, as messages have it.
Value listOf(const Amounts& goods);
/// Ids, or whatever else a message can hold.
template <std::ranges::input_range All>
Value listOf(const All& all) {
  return Value::list(std::vector<Value>(all.begin(), all.end()));
}
/// The same as tables write it, "9001:500,104:2".
Amounts contentsOf(const Value& text, int64_t times = 1);
