#pragma once

#include <map>
#include <optional>
#include <vector>

#include "common/View.h"
#include "engine/map/Tile.h"

struct fortData;

/// A land of so many tiles along each side, drawn as a diamond that fills the size.
struct OverviewScale {
  Size size;
  int64_t tiles;

  Vec2 pointOf(Tile tile) const;
  bool covers(Vec2 point) const;
  /// Of a point beside the land, the nearest tile.
  Tile tileAt(Vec2 point) const;
};

/// Of a ring of forts around the throne, from 1; empty if there is none.
std::string ringName(int64_t ring);

/// The whole land that the player is on, with forts, marks and cities, on the layout "overviewMap".
class OverviewMap final : public View {
 public:
  using View::View;

  /// The player has tapped on a tile.
  Callback<void(Tile)> onPick;
  /// Marks the place that he looks at.
  void choose(Tile tile);
  /// Makes a mark of the alliance larger than the others; without one they are all alike.
  void pointOut(std::optional<Tile> mark);

 private:
  void init() override;
  /// All that changes while it is open.
  void refresh();
  void addLands();
  void addForts();
  void addFort(const fortData& fort);
  void addAllianceMarks();
  void addCrossMarks();
  void showLegend();
  void touched(const TouchEvent& touch);

  class Image& add(const char* picture, Tile tile, int64_t z, double size);
  class Text& addName(const std::string& text, Tile tile, Vec2 offset, Color color);

  Node& map_ = widget("Map_Node");
  OverviewScale scale_;
  std::vector<Weak<Node>> signs_;    // since it was filled
  std::map<int64_t, Image*> marks_;  // of the alliance, by tileToFortId
  std::optional<Tile> found_;        // a mark that is larger than the others
  bool small_ = false;               // the cross server's lands are, so that there is room for names
};
