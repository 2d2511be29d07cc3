#pragma once

#include <array>

#include "engine/core/Node.h"
#include "engine/core/Timers.h"
#include "engine/map/TiledMap.h"

/// What lies on the land, lowest first.
/// `ground`: the cursor and borders; `bigCells`: forts and the throne; `labels`: names and marks.
enum class MapLayer { ground, cells, bigCells, paths, troops, labels };

/// The land that the player drags, and the layers on it. All of them move along and share their points:
///
///   ground.layer(MapLayer::troops).make<Image>("flag.png").setPosition(ground.pointOf(tile));
class MapGround final : public Node {
 public:
  MapGround();

  /// A land of the common map format. The one before stays in the memory, so that the way back is short.
  void showLand(const std::string& file);
  const std::string& file() const { return file_; }
  TiledMap& land() const { return *land_; }
  /// What is written on the floor, and the tint of what somebody holds.
  TileLayer& floor() const { return *floor_; }
  TileLayer& tints() const { return *tints_; }
  Node& layer(MapLayer layer) const { return *layers_[size_t(layer)]; }

  // ---- places
  /// The middle of a tile, in the points of the layers.
  Vec2 pointOf(Tile tile) const { return land_->pointOf(tile); }
  Tile tileAt(Vec2 screenPoint) const { return land_->tileAt(land_->fromScreen(screenPoint)); }
  Tile centre() const { return land_->centerTile(); }
  /// What the player sees, in the points of the layers.
  Rect view() const;

  // ---- moving
  void centreOn(Tile tile);
  /// Moves there in so many seconds.
  void travelTo(Tile tile, double seconds);
  void stopTravel();

  Callback<void(Vec2 by)> onMove;   // after each move, whoever has caused it
  Callback<void(Tile tile)> onTap;  // also where something stands that takes no taps itself
  Callback<void()> onRest;          // a drag has ended

 private:
  bool scrollsAlong(bool horizontal) const override;
  void dragBegan() override;
  void dragMoved(Vec2 by) override;
  void dragEnded(Vec2 velocity) override;
  void touched(const TouchEvent& event) override;
  void sizeChanged() override;
  bool moveBy(Vec2 by);
  void moveTo(Vec2 position);

  Node* moving_ = nullptr;  // the land and the layers
  TiledMap* land_ = nullptr;
  TileLayer *floor_ = nullptr, *tints_ = nullptr;
  std::string file_, spareFile_;
  std::unique_ptr<Node> spare_;
  std::array<Node*, 6> layers_{};
  Vec2 dragged_;             // since the finger came down
  bool hasDragged_ = false;  // so far that it is no tap any more, even if it comes back
  Timer travel_;
};
