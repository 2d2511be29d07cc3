// The kingdom's court. A policy and an office are rows of their tables, as a `Value`.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "model/CfgStore.h"

/// Food, wood, stone and gold.
using Stock = std::array<int64_t, 4>;
template <class Holder>
Stock stockOf(const Holder& holder) {
  return {holder.food, holder.wood, holder.stone, holder.gold};
}
Stock stockOf(const Value& c);
/// Of the kingdom; nothing before the server has told.
Stock treasuryStock();

std::string officeName(const Value& id);
/// "1,2" as a table has it.
std::vector<int64_t> idsOf(const Value& list);
std::string policyIcon(const Value& policy);
