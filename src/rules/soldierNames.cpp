#include "rules/soldierNames.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"

namespace {

using Names = std::pair<int64_t, const char*>[];
constexpr Names bigTypes = {
    {1, "tid90870"}, {2, "tid90871"}, {3, "tid90872"}, {4, "tid90873"}, {SOLDIER_TRAP, "tid91708"}};
constexpr Names smallTypes = {{11, "tid91709"}, {12, "tid91710"},   {13, "tid91711"},   {21, "tid91712"},
                              {22, "tid91713"}, {23, "tid91714"},   {31, "tid91715"},   {32, "tid91716"},
                              {33, "tid91717"}, {34, "tid91718"},   {41, "tid91719"},   {42, "tid91720"},
                              {43, "tid91721"}, {9901, "tid91722"}, {9902, "tid91723"}, {9903, "tid91724"}};

std::string nameOf(int64_t type, const auto& names) {
  const auto known = std::ranges::find(names, type, [](const auto& name) { return name.first; });
  return known == std::end(names) ? "" : engine().texts.get(known->second);
}

}  // namespace

std::string soldierBigTypeNames(int64_t bigType) { return nameOf(bigType, bigTypes); }
std::string soldierSmallTypeNames(int64_t smallType) { return nameOf(smallType, smallTypes); }
