// The world map as all lords of a server share it: whose each tile is, what stands there, and who guards it.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "engine/map/Tile.h"
#include "practice/Battle.h"
#include "practice/World.h"

struct ByPlace {
  bool operator()(Tile a, Tile b) const { return std::pair(a.x, a.y) < std::pair(b.x, b.y); }
};
inline Tile tileOf(const Value& c, const char* x = "x", const char* y = "y") {
  return {c[x].toInt(), c[y].toInt()};
}
double distance(Tile a, Tile b);
/// 0: in none.
int64_t allianceOf(const Lord& lord);
bool areAllies(const Lord& a, const Lord& b);
/// The lord himself, or an ally of his.
bool isOnSideOf(const Lord& lord, const Lord* one);
std::vector<Lord*> sideOf(const Lord& lord);
/// Whether his alliance holds that fort.
bool isHeldBy(const Lord& lord, Tile fort);
/// An AllianceRank; 0 in none.
int64_t rankOf(const Lord& lord);

/// What a lord has built on his land.
struct Stronghold {
  enum State : int64_t { stands = 1, beingBuilt, grows };
  int64_t id = 0, level = 0;
  State state = stands;
  std::string name = {};
  Army soldiers = {};
  int64_t until = 0, job = 0;  // of what goes on; one that was called off has an older number
  void keep(Memory& memory) {
    memory("id", id)("level", level)("state", state)("name", name)("soldiers", soldiers);
  }
};

struct City {
  Lord* lord = nullptr;
  Tile tile;  // the lowest of the four that it covers
  enum Shield : int64_t { resting = -2, none, ofNewcomers, truce, raised };
  Shield shield = ofNewcomers;
  int64_t shieldUntil = 0;
  int64_t damage = 0, damagedAt = 0;            // to the walls, which mend by themselves
  static constexpr int64_t mending = 6 * hour;  // all of them
  int64_t captor = 0, ransom = 0;               // the alliance that holds it, and what has been paid
  static constexpr int64_t ransomPrice = 20'000;

  static constexpr int64_t shielded = 9 * hour;
  bool isProtected() const { return shield > none && shieldUntil > serverNow(); }
  /// One that he has raised rests afterwards for as long as it has been up.
  Shield shieldNow() const;
  int64_t shieldLeft() const;
  int64_t walls() const;
  int64_t wallsLeft() const;
  bool burns() const { return wallsLeft() < walls(); }
  void keep(Memory& memory) {
    memory("lord", lord)("tile", tile)("shield", shield)("shieldUntil", shieldUntil)("damage", damage);
    memory("damagedAt", damagedAt)("captor", captor)("ransom", ransom);
  }

 private:
  bool hasRunOut() const { return shield == raised && shieldUntil <= serverNow(); }
};

/// A monster or a find. They come by themselves, go after some hours and come again elsewhere.
struct Guest {
  int64_t monster = 0, find = 0;  // rows of BOSS_DATA and MAP_RAND_EVENT_DATA; neither: nothing is there
  int64_t left = 0;               // of its health or its goods
  int64_t until = 0;
  explicit operator bool() const { return monster || find; }
  /// The id of its text.
  std::string name() const;
  static constexpr int64_t healthOfOne = 20;  // of its soldiers
  /// How fast an army gathers them.
  int64_t goodsPerSecond() const;
  /// Bandits, who have to be beaten first.
  bool isGuarded() const;
  /// As strong as its health.
  Army army() const;
  void keep(Memory& memory) { memory("monster", monster)("find", find)("left", left)("until", until); }
};

struct Fort {
  int64_t alliance = 0;
  std::string shortName = {};
  int64_t leftAt = 0;  // they give it up: when it is nobody's
  void keep(Memory& memory) { memory("alliance", alliance)("shortName", shortName); }
};

class Land {
 public:
  explicit Land(World& world);
  void keep(Memory& memory);

  // ---- the ground
  /// The tile's row of MAP_EVENT_DATA; nothing outside of the map.
  static const Value& ground(Tile tile);
  /// Whether anything can stand there: no water, mountain or road.
  static bool isDry(Tile tile) { return ground(tile)["isTaken"].toBool(); }

  // ---- whose it is
  struct Place {
    Lord* owner = nullptr;
    int64_t leftAt = 0;  // its owner gives it up: when it is nobody's
    std::optional<Stronghold> hold = {};
    void keep(Memory& memory) { memory("owner", owner)("hold", hold); }
  };
  using Places = std::map<Tile, Place, ByPlace>;
  const Places& owned() const { return places_; }
  /// Land of a lord; null for what is nobody's.
  Place* at(Tile tile);
  /// Null: nobody's from now on. A stronghold that stood there is gone, and its soldiers are home.
  void give(Tile tile, Lord* owner);
  int64_t lastHold = 0;
  int64_t sizeOf(const Lord& lord) const;
  /// Whether he or an ally has land beside it.
  bool isNear(const Lord& lord, Tile tile) const;

  // ---- cities
  std::map<int64_t, City> cities;  // by lord
  /// The tiles that a city covers.
  static std::array<Tile, 4> partsOf(Tile city);
  /// Whose city covers that tile; null if there is none.
  Lord* cityOn(Tile tile) const;
  /// Whether a city has room there, and so many tiles from the others. `mover`: who leaves his place for it.
  bool isSite(Tile tile, const Lord* mover = nullptr, int64_t apart = 3) const;
  Tile siteNear(Tile tile, int64_t apart = 4) const;
  /// The first time: a new lord gets a city beside land that is easy to take, and nobody may attack him.
  void arrive(Lord& lord);
  void settle(Lord& lord, Tile tile);
  /// His city burns until its walls are mended.
  void tellFire(const Lord& lord) const;
  bool isCaptive(const Lord& lord) const { return cities.at(lord.uid).captor; }
  bool isCaptiveOf(const Lord& lord, const Lord& captor) const {
    return isCaptive(lord) && cities.at(lord.uid).captor == allianceOf(captor);
  }
  /// By that alliance; 0: he is free.
  void capture(const Lord& lord, int64_t alliance);
  /// Who holds his city, or that it is free.
  void tellCaptor(const Lord& lord) const;

  // ---- what comes and goes
  Guest guestAt(Tile tile) const;
  void put(Tile tile, Guest guest);
  /// Nobody's land, with nothing on it.
  bool isFree(Tile tile) const;
  Tile freeNear(Tile city) const;

  // ---- forts
  static const Value& fortRow(Tile tile);
  static bool isFort(Tile tile) { return bool(fortRow(tile)); }
  static Tile fortTile(const Value& row) { return {row["id"].toInt() / 10'000, row["id"].toInt() % 10'000}; }
  std::map<Tile, Fort, ByPlace> forts;  // that alliances hold
  /// For the alliance of that lord; null: nobody's from now on.
  void take(Tile fort, const Lord* lord);
  Value fort(Tile tile, const Lord& viewer) const;
  void changedFort(Tile tile) const;
  /// What all that an alliance holds counts, of the most that it may.
  int64_t fortsWorth(int64_t alliance) const;
  bool hasRoomFor(Tile fort, int64_t alliance) const;

  // ---- what lords see
  /// WORLD_POINT of the tile as he sees it; nothing where only land is that is nobody's.
  Value told(Tile tile, const Lord& viewer) const;
  /// The same where that is all there is.
  static Value bare(Tile tile);
  /// What the map says of a lord.
  Value card(const Lord& lord) const;
  /// What its lord knows of a stronghold.
  Value stronghold(Tile tile) const;
  /// Something is different there: tells all who look.
  void changed(Tile tile);
  /// So is the stronghold, which its lord knows in full.
  void changedHold(Tile tile);
  std::map<const Lord*, Tile> eyes;                      // where lords look
  std::map<const Lord*, std::set<Tile, ByPlace>> known;  // where their maps show something
  bool isSeen(Tile tile, const Lord& by) const;
  /// To all who see the tile.
  void tellOf(Tile tile, MsgType type, const Value& content) const;

 private:
  void harvest();

  World& world_;
  Places places_;
  std::map<Tile, Lord*, ByPlace> built_;   // whose city covers it
  std::map<Tile, Guest, ByPlace> guests_;  // that somebody has wounded, emptied or called
};
