// What the options of a tile tell about it, to its left. Each panel is made for one tile.
#pragma once

#include <memory>
#include <string>

#include "engine/core/Node.h"
#include "engine/map/Tile.h"

/// Who holds the tile, what it yields and who guards it; of a monster or an event, what there is to win.
std::unique_ptr<Node> makeTileInfo(Tile tile);

/// Who fights for the throne, or reigns. The server has told of it before.
std::unique_ptr<Node> makeThroneInfo();
/// The best players on the cross server.
std::unique_ptr<Node> makeCrossScores();
/// How the trial of a fort stands. `onRest` is called once the player may try again.
std::unique_ptr<Node> makeFortTrial(Callback<void()> onRest);

/// The line over the tile.
struct TileTitle {
  std::string banner = {}, name = {}, level = {};
  double defence = 1;  // what is left of it
  std::string defenceText = "100%";
};
TileTitle tileTitle(Tile tile);
