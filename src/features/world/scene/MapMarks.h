#pragma once

#include <map>

#include "world/scene/WorldMapView.h"

/// Signs over places: those that the player has marked, his alliance and the king, and what a search has
/// found.
class MapMarks final : public MapPart {
 public:
  using MapPart::MapPart;

  struct Mark {
    Tile tile;
    std::string name;
    int64_t type = 0;  // of the alliance's: 0 to 3
    bool read = true;
    int64_t number = 0;  // later ones have a higher one
  };
  using Marks = std::map<int64_t, Mark>;  // by tileToFortId
  /// The player's own, and those of his alliance.
  const Marks& ownMarks() const { return own_; }
  const Marks& ofAlliance() const { return alliance_; }
  static std::vector<Mark> newestFirst(const Marks& marks);
  bool hasUnread() const;

  /// Whether there are signs of what a search has found.
  bool showsFound() const { return showsFound_; }
  void endSearch();

 private:
  void init() override;
  void onHide() override { endSearch(); }
  void onLeaveLand() override;
  void onNewLand() override { drawAll(); }
  void showFound(const Value& c);
  void drawAll();
  bool isDue_ = false;  // it happens in this frame
  void draw(std::string_view kind, Tile tile, const std::string& picture, Vec2 offset = {}, double scale = 1);
  void removeSigns(std::string_view kind);

  Marks own_, alliance_;
  int64_t made_ = 0;
  bool showsFound_ = false;
};
