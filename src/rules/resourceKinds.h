#pragma once

#include <algorithm>
#include <string_view>

#include "model/PlayerData.h"

/// A resource that fills the stores, and the items that hold it.
struct ResourceKind {
  std::string_view kind, nameId;
  int64_t item, useType, safeUseType;  // the last one fills the vaults, which are safe from raiders
  int64_t ResourceState::*stock, ResourceState::*safe, ResourceState::*limit;
};
inline constexpr ResourceKind resourceKinds[] = {
    {"food", "tid90608", 9001, 109, 143, &PlayerData::food, &PlayerData::protectFood, &PlayerData::maxFood},
    {"wood", "tid90609", 9002, 110, 144, &PlayerData::wood, &PlayerData::protectWood, &PlayerData::maxWood},
    {"stone", "tid90610", 9003, 111, 145, &PlayerData::stone, &PlayerData::protectStone,
     &PlayerData::maxStone},
    {"gold", "tid90611", 9004, 108, 142, &PlayerData::gold, &PlayerData::protectGold, &PlayerData::maxGold}};

/// Null if items of that use hold none.
inline const ResourceKind* resourceOfUseType(int64_t useType) {
  const auto* known = std::ranges::find_if(resourceKinds, [&](const ResourceKind& one) {
    return one.useType == useType || one.safeUseType == useType;
  });
  return known == std::end(resourceKinds) ? nullptr : known;
}
