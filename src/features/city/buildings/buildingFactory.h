#pragma once

#include <cstdint>

#include "city/buildings/buildingObj.h"

/// The object for the building on that plot, of the kind that its type asks for. It does not stand anywhere
/// yet.
Made<buildingObj> createBuilding(cityView& city, int64_t plot);
