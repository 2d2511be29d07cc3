#pragma once

#include "engine/map/Tile.h"
#include "shell/loadingLayer.h"

/// Into the world map of the cross server, which opens once that server has let the player in.
class loadBattleNetWorldMap final : public loadingLayer {
 public:
  loadBattleNetWorldMap(Node& node, Tile targetPos) : loadingLayer(node), targetPos_(targetPos) {}

 private:
  void init() override;
  void onEnter() override;
  void onExit() override;
  void queueTasks() override;
  void loadComplete() override;
  void askToEnter();

  Tile targetPos_;
  Weak<Node> question_;  // whether to go on waiting
};
