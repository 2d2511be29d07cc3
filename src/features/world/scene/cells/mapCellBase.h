#pragma once

#include <map>

#include "common/View.h"
#include "model/records/map.h"
#include "model/time.h"
#include "world/scene/WorldMapView.h"

class Image;
struct mapCellData;
struct overLordData;

/// Something that stands on the map, from the server's record of its tile: land that carries a boss, an
/// event, soldiers or archaeologists. Cities, forts and the like are kinds of it. Its node is as large as the
/// land that it covers.
class mapCellBase : public View {
 public:
  mapCellBase(Node& node, WorldMapView& map, Tile tile);

  Tile tile() const { return tile_; }
  /// Everything anew.
  void refresh();
  /// Only troops, bosses and events, which change most.
  void refreshContent();
  /// Takes with it what lies elsewhere on the map.
  virtual void leave();
  /// Hidden, together with its name.
  void hide();

 protected:
  void init() override { refresh(); }
  /// What a kind has besides.
  virtual void refreshKind(const mapCellData&) {}

  WorldMapView& map() const { return map_; }
  Vec2 centre() const { return {node().size().width / 2, node().size().height / 2}; }

  // ---- parts, each there once
  enum Part {
    main,
    warFree,
    event,
    boss,
    eventLevel,
    defence,
    garrison,
    occupier,
    diggers,
    shield,
    flames,
    party,
    totem,
    bar,
    leaving,
    score,
    skinFlag,
    more
  };
  /// Made anew only if its look has changed. An empty look takes it away.
  Node* show(Part part, const std::string& look, Callback<std::unique_ptr<Node>()> make, Vec2 offset = {},
             int64_t z = 0);
  Node* show(Part part, const std::string& picture, Vec2 offset = {}, int64_t z = 0);
  /// The picture of a building, which stands on the land that the cell covers.
  void showMain(const std::string& picture);
  /// A small bar that says how long something takes.
  struct Lasting {
    Deadline until;
    double seconds;       // that all of it takes
    bool drains = false;  // else it fills up
    std::string icon = {};
  };
  void showBar(Part part, const Lasting& lasting, Vec2 offset = {}, Callback<void()> onEnd = {});
  void showShield(bool on, double scale = 1);

  // ---- its name, above everything that stands on the land
  struct Plate {
    std::string name;
    int64_t banner = 0;                  // FAMILY_BANNER_LIST row
    const overLordData* lord = nullptr;  // whose captivity and protection it tells
    bool tellsProtection = true;
  };
  void showPlate(const Plate& plate);
  void hidePlate();

 private:
  void showTroops(const mapCellData& cell);
  void showDiggers(const mapCellData& cell);
  void showDefence(const mapCellData& cell);
  void refreshLandState(const mapCellData& cell);

  WorldMapView& map_;
  const Tile tile_;
  struct Shown {
    std::string look;
    Node* node = nullptr;
  };
  std::map<Part, Shown> parts_;
  Weak<Node> plate_;
};

/// A cell for what stands there now, on the layer where it belongs.
mapCellBase& makeMapCell(WorldMapView& map, const mapCellData& cell);
/// Whether the cell is of the kind that the record asks for.
bool fits(const mapCellBase& shown, const mapCellData& cell);
/// Whether there is anything to show: most land is only land.
bool isWorthACell(const mapCellData& cell);
