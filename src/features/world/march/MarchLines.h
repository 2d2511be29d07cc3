#pragma once

#include <map>

#include "rules/march/marchWay.h"
#include "world/scene/WorldMapView.h"

class troopMartix;

/// The armies on the map and their ways. It mirrors the marches that the client knows; each is drawn where
/// the clock says, and only while the player looks there.
class MarchLines final : public MapPart {
 public:
  using MapPart::MapPart;

  /// Shows a way that may be taken, until another one or none takes its place.
  void plan(std::vector<Tile> way);
  /// Goes to the army and shows what can be done with it.
  void visit(std::shared_ptr<const worldTroopData> march);

 private:
  struct Line {
    std::shared_ptr<const worldTroopData> march;
    double shownAt = 0;  // by the engine's clock; some come a little later
    std::vector<Vec2> way = {};
    Weak<troopMartix> army = nullptr;
    int overdue = 0;  // seconds that it should have been there
    bool isShown() const { return engine().now() >= shownAt; }
  };
  class Ways;

  void init() override;
  void onFrame(double seconds) override;
  void onSecond() override;
  void onHide() override { clear(); }
  void onShow() override { follow(); }
  void onNewLand() override { clear(); }

  void follow();
  void clear();
  void setFlags();
  void place(Line& line);

  std::map<int64_t, Line> lines_;
  std::map<int64_t, Weak<Node>> flags_;  // by tile: somebody marches there
  std::vector<Vec2> plan_;
  Weak<Node> options_;  // of an army that stays
  std::shared_ptr<const worldTroopData> optionsOf_;
};
