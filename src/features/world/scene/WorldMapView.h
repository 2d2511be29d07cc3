#pragma once

#include "common/Scene.h"
#include "world/scene/MapGround.h"
#include "world/world.h"

class MapPart;

/// The shared land around the player's city, or that of the cross server, under its HUD. It lives from the
/// first visit to the end of the run, and hides while the player is in his city.
///
/// What happens on it is the business of its parts (MapPart below).
class WorldMapView final : public SceneView {
 public:
  explicit WorldMapView(Node& node);

  /// The land and the layers on it.
  MapGround& ground() const { return *ground_; }

  void open(WorldOpening how);
  /// Comes back from behind something that covered it.
  void showScene();
  void closeClouds(Owned<void()> onClosed = {}) override;

  // ---- moving about
  /// Shows the tile, marks it with the cursor and asks the server what is around it. Refuses places outside
  /// of the land.
  bool jumpTo(Tile tile, Arrival arrival = Arrival::look);
  void setCursor(Tile tile);

 private:
  friend class MapPart;
  void init() override;
  void onEnter() override;
  void ready() override;
  void heard(const Message& message) override;
  /// Whether another land than before is shown.
  bool showLand();
  void lookAnew();

  MapGround* ground_ = nullptr;
  std::vector<MapPart*> mapParts_;
  Node* cursor_ = nullptr;
  bool built_ = false;
  Callback<void()> landKnown_, cloudsOpened_;
};

/// One concern of the map: its places, marches, marks, the values of its HUD. WorldMapView::init adds it. In
/// `init` it says what it hears, and it hangs what it shows on a layer of the land:
///
///   class marchLines final : public MapPart {
///    public:
///     using MapPart::MapPart;
///    private:
///     void init() override {
///       onScene(MsgType::WORLD_ARMY_DP, [this](const Value& c) { show(c["list"]); });
///     }
///     void onFrame(double seconds) override { ... }  // only while the map is shown
///     void onSecond() override { ... }
///     void onHide() override { lines_.clear(); }     // also as the player goes to another land
///   };
///   auto& flag = map().ground().layer(MapLayer::troops).make<Image>("flag.png");
///   flag.setPosition(map().ground().pointOf(tile));
class MapPart : public ScenePart {
 public:
  MapPart(Node& node, SceneView& scene) : ScenePart(node, scene) { map().mapParts_.push_back(this); }

  /// Each frame while the map is shown.
  virtual void onFrame(double seconds) {}
  /// The player has moved the land, or a jump has.
  virtual void onMove(Vec2 by) {}
  /// A drag has ended, or the way along with a march.
  virtual void onRest() {}
  /// The player goes to the land of another server: nothing that stands on this one counts.
  virtual void onLeaveLand() { onHide(); }
  virtual void onNewLand() {}

 protected:
  WorldMapView& map() const { return static_cast<WorldMapView&>(scene()); }
};

/// Null before the first visit.
WorldMapView* worldMap();
