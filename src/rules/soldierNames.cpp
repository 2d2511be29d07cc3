#include "rules/soldierNames.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"

namespace {

using Names = std::pair<int64_t, TextId>[];
constexpr Names bigTypes = {{1, "tid90870"_text},
                            {2, "tid90871"_text},
                            {3, "tid90872"_text},
                            {4, "tid90873"_text},
                            {SOLDIER_TRAP, "tid91708"_text}};
constexpr Names smallTypes = {
    {11, "tid91709"_text}, {12, "tid91710"_text},   {13, "tid91711"_text},   {21, "tid91712"_text},
    {22, "tid91713"_text}, {23, "tid91714"_text},   {31, "tid91715"_text},   {32, "tid91716"_text},
    {33, "tid91717"_text}, {34, "tid91718"_text},   {41, "tid91719"_text},   {42, "tid91720"_text},
    {43, "tid91721"_text}, {9901, "tid91722"_text}, {9902, "tid91723"_text}, {9903, "tid91724"_text}};

std::string nameOf(int64_t type, const auto& names) {
  const auto known = std::ranges::find(names, type, [](const auto& name) { return name.first; });
  return known == std::end(names) ? "" : known->second;
}

}  // namespace

std::string soldierBigTypeNames(int64_t bigType) { return nameOf(bigType, bigTypes); }
std::string soldierSmallTypeNames(int64_t smallType) { return nameOf(smallType, smallTypes); }
