#pragma once

#include "common/Scene.h"

class cityView;

/// The order in which the city is put together once the player's data have arrived.
struct BuildStep {
  enum : int {
    guards,
    crowds,
    planters,
    miners,
    woodcutters,
    buildings,
    spots,
    soldiers,
    buffs,
    hud = 100,
  };
};

/// A part that asks the city itself.
class CityPart : public ScenePart {
 public:
  CityPart(Node& node, SceneView& scene) : ScenePart(node, scene) {}

 protected:
  cityView& city() const;  // its other parts: city().part<CityWorkers>()
};
