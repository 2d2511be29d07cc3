#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

class Node;

/// Shows that a function has opened: its sign appears in the middle of the HUD and moves to its button, if it
/// has one, which can be used from then on. Nothing else takes touches meanwhile.
void playUnlockAnim(int64_t buttonId, Node& hud, Node* button, Callback<void()> onDone = {});
