#pragma once

#include <cstdint>

/// Ways to get what a part is improved with: a resource, or a material for ships.
void getPartMaterial(int64_t item, int64_t count);
