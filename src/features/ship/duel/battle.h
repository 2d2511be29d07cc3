#pragma once

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

/// Two ships fire at each other for a while; then the result is shown. `done` is called with it.
void playDuel(const Value& battle, Owned<void()> done);
