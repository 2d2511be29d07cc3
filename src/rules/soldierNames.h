// What players call the kinds of soldiers, by columns of CFG_SOLDIER. Empty for a kind without a name.
#pragma once

#include <cstdint>
#include <string>

inline constexpr int64_t SOLDIER_TRAP = 99;  // a `bigType`

std::string soldierBigTypeNames(int64_t bigType);      // "Infantry"
std::string soldierSmallTypeNames(int64_t smallType);  // "Spearmen"
