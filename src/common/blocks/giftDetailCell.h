#pragma once

#include "protocol/Value.h"

/// Lists what is in a chest or a pack, in a window of its own: [[9001, 500], [9008, 10]].
void showContents(const Value& items);
/// What a pack brings, in the same form: its contents by its row, or itself.
Value contentsOf(int64_t itemId);
