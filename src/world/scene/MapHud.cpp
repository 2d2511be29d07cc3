/*
 * Shows the middle tile's coordinates as the map moves, and leads home: the clouds close first,
 * then the city loads.
 */
#include "world/scene/MapHud.h"

#include <fmt/format.h>

#include "hud/HudButtons.h"
#include "shell/shell.h"

void MapHud::init() {
  auto& hud = scene().part<HudButtons>();
  hud.bind("homeBtn", [this](Node&) { goHome(); });
}

void MapHud::onMove(Vec2) {
  const Tile at = map().ground().centre();
  setText("coord", fmt::format("({},{})", at.x, at.y));
}

void MapHud::goHome() {
  map().closeClouds([] { openCityLoading(); });
}
