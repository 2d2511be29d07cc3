#pragma once

#include <set>
#include <unordered_map>

#include "model/records/map.h"
#include "world/scene/WorldMapView.h"

class mapCellBase;
struct mapCellData;

/// What stands on the land: it is asked for wherever the player looks, appears as the server tells of it, and
/// is forgotten once it is far away.
class MapCells final : public MapPart {
 public:
  using MapPart::MapPart;

  /// Asks what is around the middle of the screen. Of several places in a row only the last one counts.
  void requestArea(Arrival arrival = Arrival::look);

  /// Brings what is shown on the tile in line with the state.
  void update(Tile tile);
  /// The next answer tells of everything there is; of what has gone the server says nothing.
  void forgetAll();
  /// Null where nothing is shown.
  mapCellBase* at(Tile tile) const;
  size_t count() const { return cells_.size(); }

 private:
  void init() override;
  void onMove(Vec2 by) override;
  void onRest() override;
  void onShow() override { troopsChanged_ = true; }
  void onFrame(double seconds) override;
  void onSecond() override;
  void onHide() override { forgetAll(); }
  void onLeaveLand() override { hideAll(); }  // the state knows of the next one already
  void onNewLand() override;

  void ask(Arrival arrival);
  Job draw(Value answer);
  void updateAround(const mapCellData& cell);
  void onPoint(const Value& c, bool alsoForts);
  void remove(Tile tile);
  /// Forts stand everywhere, told of or not, and so does the throne.
  void showLandmarks();
  void soundNearForts() const;
  void fadeNames() const;
  void showBorder();

  void forgetFar(const Value& answer);
  void hideAll();
  void tint(Tile tile, int64_t occState);
  void release(mapCellBase& cell);
  void startRelease();

  // By tileToFortId, which says the same on every land.
  std::unordered_map<int64_t, mapCellBase*> cells_;
  std::set<int64_t> tinted_;
  std::set<int64_t> garrisons_;  // where troops stay
  bool troopsChanged_ = false;
  std::vector<Weak<Node>> releaseList_;  // hidden, still to be destroyed
  Timer request_, release_;
  Tile landmarksAt_{-1000, -1000};  // where those in view were last looked for
};
