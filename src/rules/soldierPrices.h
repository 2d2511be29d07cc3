// What soldiers cost to be trained, promoted and healed.
#pragma once

#include <string_view>

#include "model/PlayerData.h"
#include "model/economy.h"

struct TroopResource {
  std::string_view kind;  // also the column of a CFG_SOLDIER row
  double PriceRequest::*price;
  int64_t PlayerData::*owned;
};
inline constexpr TroopResource troopResources[] = {{"food", &PriceRequest::food, &PlayerData::food},
                                                   {"wood", &PriceRequest::wood, &PlayerData::wood},
                                                   {"stone", &PriceRequest::stone, &PlayerData::stone},
                                                   {"gold", &PriceRequest::gold, &PlayerData::gold}};

/// How many of them the player can pay for, but at least one.
double maxAffordable(const PriceRequest& one);
