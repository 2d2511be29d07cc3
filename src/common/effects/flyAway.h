#pragma once

#include "common/me.h"
#include "engine/core/Action.h"

/// How a thing flies off.
struct Flight {
  Action way;
  double wait = 0;  // seconds until it appears
  int64_t z = me::Z_POPUP;
};

/// Puts a thing into `parent` that appears at `from`, goes its way and is gone.
///
///   flyAway(engine().scene(), std::make_unique<Image>("item_5.png"), from, {Action::moveTo(0.5, to)});
void flyAway(Node& parent, std::unique_ptr<Node> thing, Vec2 from, Flight flight);
