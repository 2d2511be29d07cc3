/*
 * Turns the numeric kinds of soldiers into display names. Two constant tables pair a number with a
 * caption, one for broad types and one for narrow ones, and both public functions run the same
 * linear search over their own table.
 */
#include "rules/soldierNames.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"

namespace {

using Names = std::pair<int64_t, TextId>[];
constexpr Names bigTypes = {{1, "infantry"_text},
                            {2, "cavalry"_text},
                            {3, "archers"_text},
                            {4, "siegeEngines"_text},
                            {SOLDIER_TRAP, "traps"_text}};
constexpr Names smallTypes = {
    {11, "footSoldiers"_text}, {12, "shockInfantry"_text}, {13, "heavyInfantry"_text},
    {21, "lightCavalry"_text}, {22, "shockCavalry"_text},  {23, "heavyCavalry"_text},
    {31, "skirmishers"_text},  {32, "bowmen"_text},        {33, "longbows"_text},
    {34, "crossbows"_text},    {41, "wallBreakers"_text},  {42, "stoneThrowers"_text},
    {43, "heavyEngines"_text}, {9901, "spikes"_text},      {9902, "logs"_text},
    {9903, "oil"_text}};

// The projection compares just the number of each pair; the caption is read after a match. A type
// without a pair gives an empty string: 13 finds "heavyInfantry", 14 finds nothing.
std::string nameOf(int64_t type, const auto& names) {
  const auto known = std::ranges::find(names, type, [](const auto& name) { return name.first; });
  return known == std::end(names) ? "" : known->second;
}

}  // namespace

std::string soldierBigTypeNames(int64_t bigType) { return nameOf(bigType, bigTypes); }
std::string soldierSmallTypeNames(int64_t smallType) { return nameOf(smallType, smallTypes); }
