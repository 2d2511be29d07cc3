#pragma once

#include <algorithm>

#include "model/PlayerData.h"
#include "tables/goods.h"

/// How the player keeps a resource, and the items that hold it.
struct StoredResource : Resource {
  int64_t useType, safeUseType;  // the second fills the vaults, which are safe from raiders
  int64_t ResourceState::*safe, ResourceState::*limit;
};
inline constexpr StoredResource storedResources[] = {
    {resources[0], USE_FOOD, USE_SEALED_FOOD, &PlayerData::protectFood, &PlayerData::maxFood},
    {resources[1], USE_WOOD, USE_SEALED_WOOD, &PlayerData::protectWood, &PlayerData::maxWood},
    {resources[2], USE_STONE, USE_SEALED_STONE, &PlayerData::protectStone, &PlayerData::maxStone},
    {resources[3], USE_GOLD, USE_SEALED_GOLD, &PlayerData::protectGold, &PlayerData::maxGold}};

/// Null if items of that use hold none.
inline const StoredResource* resourceOfUseType(int64_t useType) {
  const auto* known = std::ranges::find_if(storedResources, [&](const StoredResource& one) {
    return one.useType == useType || one.safeUseType == useType;
  });
  return known == std::end(storedResources) ? nullptr : known;
}
