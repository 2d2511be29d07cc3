#pragma once

#include <string>

#include "protocol/Value.h"

/// The picture of an item by its id, as a number or text; items that nobody knows share one.
std::string itemIcon(const Value& id);
