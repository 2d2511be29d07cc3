// What the next building needs besides resources.
#pragma once

#include "common/blocks/requirements.h"

/// The other buildings that a BUILDING row asks for.
std::vector<Requirement> neededBuildings(const Value& row);
