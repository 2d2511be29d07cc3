#pragma once

#include "world/scene/WorldMapView.h"

/// The player drags the land under his city until that stands where it may, and moves it there.
class CityMove final : public MapPart {
 public:
  using MapPart::MapPart;

  void open(Tile tile);
  bool isOpen() const { return bool(view_); }

 private:
  void init() override;
  void onMove(Vec2 by) override;
  void onRest() override;
  void onHide() override { close(); }
  void place(Tile tile);
  void confirm();
  void close();
  std::string_view groundAt(Tile tile) const;

  Weak<View> view_;
  Weak<Node> footprint_;
  Tile tile_;
};
