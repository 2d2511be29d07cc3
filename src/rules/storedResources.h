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
    {resources[0], 109, 143, &PlayerData::protectFood, &PlayerData::maxFood},
    {resources[1], 110, 144, &PlayerData::protectWood, &PlayerData::maxWood},
    {resources[2], 111, 145, &PlayerData::protectStone, &PlayerData::maxStone},
    {resources[3], 108, 142, &PlayerData::protectGold, &PlayerData::maxGold}};

/// Null if items of that use hold none.
inline const StoredResource* resourceOfUseType(int64_t useType) {
  const auto* known = std::ranges::find_if(storedResources, [&](const StoredResource& one) {
    return one.useType == useType || one.safeUseType == useType;
  });
  return known == std::end(storedResources) ? nullptr : known;
}
