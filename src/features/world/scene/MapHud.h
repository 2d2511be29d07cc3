#pragma once

#include "world/scene/WorldMapView.h"

/// What only the map's HUD has: the way home, the compass, the small map and what the cross server adds.
class MapHud final : public MapPart {
 public:
  using MapPart::MapPart;

 private:
  void init() override;
  void onHide() override;
  void onNewLand() override { fortsKeepUntil_ = 0; }
  void onMove(Vec2 by) override;
  void onSecond() override;
  void refresh();
  void bindVoice();
  void updateCompass();
  void drawMinimap(const Value& marks);
  void refreshQuickTreat();

  Node& minimap_ = widget("Panel_miniMap");
  double fortsKeepUntil_ = 0;  // what the server has told of them
  Tile shown_{-1, -1};         // where the coordinates were last written
};
