#pragma once

#include "world/scene/WorldMapView.h"

/// What only the map's HUD has: the way home, the compass and the small map.
class MapHud final : public MapPart {
 public:
  using MapPart::MapPart;

 private:
  void init() override;
  void onMove(Vec2 by) override;
  void goHome();
};
