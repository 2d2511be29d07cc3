#pragma once

#include "world/scene/WorldMapView.h"

/// Windows that messages bring up on the map alone.
class MapWindows final : public MapPart {
 public:
  using MapPart::MapPart;

 private:
  void init() override;
};
