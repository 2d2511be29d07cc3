#pragma once

#include "world/actions/tileMenu.h"
#include "world/scene/WorldMapView.h"

/// What a tap on the land does: as a rule the options of the tile open.
class MapTaps final : public MapPart {
 public:
  using MapPart::MapPart;

  /// As if the player had tapped there: the options of the tile open, after a question to the server where
  /// something goes on.
  void tap(Tile tile);

 private:
  void init() override;
  void onHide() override {
    closeTileMenu();
    trialAsked_ = throneAsked_ = false;
  }
  void onTap(Tile tile);

  Tile trial_;                                     // the last fort whose trial the player has looked at
  bool trialAsked_ = false, throneAsked_ = false;  // the server, about what was tapped
};
