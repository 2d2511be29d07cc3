#pragma once

#include <map>
#include <set>

#include "world/scene/WorldMapView.h"

/// Lights the roads between the forts of the alliance, and where stations stand. The floor itself keeps its
/// tiles, so that whatever goes leaves the road as it was.
class MapRoads final : public MapPart {
 public:
  using MapPart::MapPart;

  /// `post`: the tile of the road beside the station.
  void joinStation(Tile station, Tile post);
  void leaveStation(Tile station);

 private:
  struct Piece {
    Tile post;
    int number;
  };
  void init() override;
  void onNewLand() override;
  void onShow() override { light(); }
  void light();
  void lay(Tile tile);

  // By tileToFortId, which says the same on every land.
  std::map<int64_t, Piece> stations_;
  std::set<int64_t> lit_;
};
