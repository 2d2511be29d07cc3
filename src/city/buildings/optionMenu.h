// The menu of what the player can do with a building or a resource spot, around it.
#pragma once

#include <string_view>

#include "engine/core/lifetime.h"
#include "model/records/resources.h"

/// `onChoice` hears "info", "gather" or "mining".
void openSpotMenu(const randResourceData& spot, Callback<void(std::string_view option)> onChoice);
