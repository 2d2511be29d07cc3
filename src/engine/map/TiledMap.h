#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Node.h"
#include "engine/draw/Pictures.h"
#include "engine/map/Ground.h"
#include "engine/map/Tile.h"

/// One sheet of tile numbers of a map, as a child of it with a z, opacity and visibility of its own.
class TileLayer : public Node {
 public:
  /// What is shown there; 0 is nothing.
  int number(Tile tile) const;
  void setNumber(Tile tile, int number);
  /// Back to what the map was made with.
  void reset(Tile tile);

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new TileLayer(*this)); }
  TileLayer(const TileLayer&) = default;
  void draw(Canvas& canvas) override;

 private:
  friend class TiledMap;
  explicit TileLayer(std::vector<uint16_t> numbers);
  const class TiledMap& map() const;
  void drawGround(Canvas& canvas) const;

  std::shared_ptr<const std::vector<uint16_t>> numbers_;  // row by row; empty: all 0
  std::unordered_map<uint32_t, uint16_t> changed_;        // few against the millions of tiles
};

/// An isometric map of any size, of which only what is in view costs anything. Its points begin at the lower
/// left corner of the box around it. What stands on it are nodes, placed by `pointOf` and ordered by
/// `depthOf`.
class TiledMap : public Node {
 public:
  explicit TiledMap(int columns, int rows, Size tileSize = {248, 124});
  /// Reads a map of the common .tmx format, with plain lists of numbers; nothing if it is missing or broken.
  static std::unique_ptr<TiledMap> load(const std::string& file);

  int columns() const { return columns_; }
  int rows() const { return rows_; }
  Size tileSize() const { return tile_; }
  bool has(Tile tile) const { return tile.x >= 0 && tile.y >= 0 && tile.x < columns_ && tile.y < rows_; }
  /// The middle of the tile.
  Vec2 pointOf(Tile tile) const;
  /// The tile under a point, which may lie outside the map.
  Tile tileAt(Vec2 point) const;
  /// The tile in the middle of the screen.
  Tile centerTile() const { return tileAt(fromScreen(screenCentre())); }
  /// A z for what stands there: what is nearer covers what is behind it.
  static int64_t depthOf(Tile tile) { return tile.x + tile.y; }

  /// What a number looks like. A picture higher than the tile rises above it.
  void setPicture(int number, std::string_view picture);
  /// What it lies on: layers that were made with numbers show the ground of these, whatever has changed
  /// since.
  void setGround(int number, int kind);
  void addCover(Ground::Cover cover) { ground_.add(std::move(cover)); }
  /// `numbers` row by row; none: an empty layer.
  TileLayer& addLayer(std::string name, int64_t z = 0, std::vector<uint16_t> numbers = {});
  TileLayer* layer(std::string_view name) const { return dynamic_cast<TileLayer*>(find(name)); }

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new TiledMap(*this)); }
  TiledMap(const TiledMap&) = default;

 private:
  friend class TileLayer;
  struct Look {
    PicturePtr picture;
    Rect part{0, 0, 1, 1};  // of a sheet of tiles, in fractions
    Vec2 offset;
    uint8_t ground = 0;
  };
  void setLook(int number, Look look);
  /// Calls `f` for the tiles in view from back to front, and for those whose pictures reach into it from so
  /// far away.
  template <class F>
  void eachInView(const Canvas& canvas, Size reach, F f) const;
  static Vec2 screenCentre();

  int columns_, rows_;
  Size tile_;
  std::vector<Look> looks_;  // by number
  Size reach_;               // of the largest picture
  Ground ground_;
};
