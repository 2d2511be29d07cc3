#pragma once

#include "world/scene/WorldMapView.h"

/// What a tap on the land does: as a rule the options of the tile open.
class MapTaps final : public MapPart {
 public:
  using MapPart::MapPart;

  /// Opens the options of the tile. A second time they close, unless `again` is set.
  void tapTile(Tile tile, bool again = false);

 private:
  void init() override;
  void onHide() override { close(); }
  void onTap(Tile tile);
  void close();

  std::optional<Tile> open_;
  Tile asked_;  // the server has been asked about it first
};
