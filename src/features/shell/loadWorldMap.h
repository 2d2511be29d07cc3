#pragma once

#include "shell/loadingLayer.h"
#include "world/world.h"

/// From the city into the world map. The first time after a sign-in there is something to load.
class loadWorldMap final : public loadingLayer {
 public:
  loadWorldMap(Node& node, WorldOpening how) : loadingLayer(node), how_(std::move(how)) {}

 private:
  void init() override;
  void onEnter() override;
  void queueTasks() override;
  void loadComplete() override;
  void showMap();

  WorldOpening how_;
};

/// The animations of a world map.
void addMapArmatures(loadingLayer& layer);
