#pragma once

#include <optional>
#include <string>

#include "engine/map/Tile.h"
#include "model/ById.h"
#include "model/records/Record.h"
#include "model/time.h"

struct soldierNumData;

/// Alliances hold forts at home, camps named by the id of a text elsewhere.
std::string holderName(const Value& told);

/// How a fort is until its `dtime`.
enum FortCondition : int64_t { FORT_AT_PEACE = 2, FORT_ATTACKED = 3, FORT_REPAIRED = 4 };

/// A fort of the map.
struct fortData {
  explicit fortData(int64_t id) : id(id) {}

  int64_t id;  // x * 10000 + y
  struct Family {
    std::string name;
    int64_t mine;  // 1: the player's
    std::string camp;
  };
  std::optional<Family> famdata;    // who holds it
  int64_t occ = -1;                 // 1: the player's alliance holds it; -1: not known
  std::optional<int64_t> occValue;  // what it counts of what an alliance may hold; nothing until that is told
  int64_t oType = 0;                // a FortCondition
  Deadline dtime;
  int64_t start = 0;                    // 1: its trial runs
  int64_t defense = 1, srcDefense = 1;  // now and in full
  Value npc, srcNpc;                    // guards, now and in full; "-" where there are none
  int64_t focc = 0;
  Deadline giveup;  // until it is left
  int64_t heroId = 0, heroDefId = 0;
  double dis = 0;  // from the player's city, in tiles

  const Value& getDef() const;
  Tile getFortPoint() const;
  /// Of the squares of 50 x 50 tiles, the one in which it stands.
  Tile getRegionCell() const;
  /// Takes over what a message tells of it.
  void update(const Value& entry);
};

/// A fort as the fort map shows it.
struct fortWorldItem : Record {
  int64_t x = c["x"].toInt(), y = c["y"].toInt(), id = x * 10000 + y;
  std::string name = holderName(c["name"]);
  int64_t mine = c["mine"].toInt(-1);  // 1: the player's, 0: another one's, -1: nobody's
  int64_t vType = c["type"].toInt();
  int64_t start = c["start"].toInt();
  int64_t defense = c["defense"].toInt(), srcDefense = c["srcDefense"].toInt();
  Value npc = c["npc"], srcNpc = c["srcNpc"];
  int64_t focc = c["focc"].toInt();
  Value duoqiIcon = c["icon"];
  Deadline giveup{c["giveup"]};
};

/// A stronghold of the player.
struct bastionData : Record {
  enum State : int64_t { stands = 1, beingBuilt, grows };

  int64_t id = c["strongHoldId"].toInt(), state = c["state"].toInt();
  std::string name = c["strongHoldName"].toText();
  Tile point{c["x"].toInt(), c["y"].toInt()};
  int64_t strongHoldLv = c["strongHoldLv"].toInt();
  Value army = c["army"];  // list of [soldier id, count]
  int64_t defense = c["defense"].toInt();
  Deadline strongHoldtime{c["strongHoldtime"]};

  const Value& getDef() const;
  int64_t getBastionSoldierNum() const;
  ById<soldierNumData> getArmyMap() const;
};

/// The road between two forts.
struct lineSegmentData {
  int64_t id = 0;     // their segmentKey()
  int64_t state = 0;  // 1: lit, as the player's alliance holds one of them
};

/// Whether the player has soldiers at all, in the city or in a stronghold.
bool hasSoldiers();

/// Forts of the map that the player is on, by id.
const Value& getFortCfgRows();
/// Fills `fortDatas` and `fortDesc` for that map.
void initFortDatas();
/// Lays the roads between the forts and sorts these by their distance from the city.
void buildFortRoads();
