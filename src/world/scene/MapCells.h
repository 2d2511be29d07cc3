#pragma once

#include "world/scene/WorldMapView.h"

/// What stands on the land: it is asked for wherever the player looks, and shown as the server tells of it.
class MapCells final : public MapPart {
 public:
  using MapPart::MapPart;

  /// Asks what is around the middle of the screen. Of several places in a row only the last one counts.
  void requestArea(WorldMapView::Then then = WorldMapView::Then::look);

 private:
  void init() override;
  void ask(WorldMapView::Then then);

  Timer request_;
};
