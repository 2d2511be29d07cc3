#pragma once

#include "practice/Land.h"

/// He tries a level, at one of its three positions.
void fightLevel(Lord& lord, int64_t level, int64_t position, const Army& army);
