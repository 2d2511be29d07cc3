#pragma once

#include "world/scene/WorldMapView.h"

class flyAnimation;

/// Now and then a cloud drifts over the land, and a bird circles over the player's city.
class MapSky final : public MapPart {
 public:
  using MapPart::MapPart;

 private:
  void init() override { look(); }
  void onShow() override { look(); }
  void onHide() override;
  void look();
  void sendCloud();
  void sendBird();
  void flyOn(flyAnimation& bird, Tile from, Tile by);

  Timer timer_;
  Weak<Node> cloud_, bird_;
};
