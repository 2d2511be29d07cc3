#pragma once

#include "common/blocks/RequirementList.h"

/// The other buildings that a BUILDING row asks for.
std::vector<Requirement> neededBuildings(const Value& row);
