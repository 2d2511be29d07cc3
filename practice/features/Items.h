#pragma once

#include "practice/Lord.h"

/// What using so many of an item does. They have been paid for. `chosen`: of what it holds. Returns what the
/// client doesn't see by itself.
Amounts applyItems(Lord& lord, int64_t defId, int64_t count, int64_t chosen = 0);
