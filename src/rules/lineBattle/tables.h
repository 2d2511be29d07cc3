// The tables of the line battle: what stands on which map, and what buildings, soldiers and skills can do.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/map/Tile.h"
#include "protocol/Value.h"

namespace LineGame {

struct MapRow {
  int64_t id;
  std::string mapname;             // the land's file, without the number of its region
  std::vector<int64_t> pointlist;  // the positions of its buildings
  int64_t enemylv;                 // -1: as high as the player
  int64_t enemyciv;                // the culture that the others' buildings are of
};
struct PosRow {
  int64_t id;
  Tile pos;
  std::vector<int64_t> road;  // positions that lines from here can lead to
  int64_t type, belong, def;  // def: the garrison at the beginning
};
struct BuildingRow {
  int64_t type;
  std::vector<double> speed;  // seconds between two groups of soldiers, by level
  std::vector<int64_t> num;   // how many these are, by level
  int64_t update;             // what a building without lines gains instead
  int64_t maxsoldiernum, soldiertype;
  double soldieroffset;
  std::array<std::vector<std::string>, 6> model;  // pictures by culture and level
  Vec2 anchor;
  double scale;

  /// Towers shoot instead of sending soldiers.
  bool isTower() const { return type == 3; }
  bool isMain() const { return type == 1; }
};
struct UpgradeRow {
  int64_t level, hp;  // the garrison that makes it
  int64_t num;        // how many lines it can hold
};
/// Rows of a kind apply from a level of the town centre on.
struct SoldierRow {
  int64_t id, type, centerlevel;
  int64_t hp, atk, def;  // against soldiers, against buildings, and as a garrison
  double speed;
  int64_t model1;
};
struct TowerRow {
  int64_t centerlevel;
  double speed;
  int64_t num, damagesoilder, atk;
  double bulletspeed, trajectoryoffsety;
  std::array<double, 4> area;  // by level
};
struct SkillRow {
  int64_t id, skilltype, powermax;
  double chargetime, chargetimefixrate;
  int64_t num;
  std::string icon;
};

/// All of them. What does not fit together is told by a std::runtime_error before a battle begins.
struct Tables {
  /// The rows of each kind: {"MAP": [...], "POS": [...]}.
  explicit Tables(const Value& kinds);
  /// Those of the game.
  static Tables load();

  const MapRow& getMap(int64_t id) const;
  bool hasMap(int64_t id) const;
  const PosRow& getPos(int64_t id) const;
  const BuildingRow& getBuilding(int64_t type) const;
  const SoldierRow& getSoldier(int64_t type, int64_t centerLevel) const;
  const TowerRow& getTower(int64_t centerLevel) const;
  /// Null for a battle without a skill.
  const SkillRow* getSkill(int64_t id) const;

  std::vector<MapRow> maps;
  std::vector<PosRow> positions;
  std::vector<BuildingRow> buildings;
  std::vector<UpgradeRow> upgrades;
  std::vector<SoldierRow> soldiers;
  std::vector<TowerRow> towers;
  std::vector<SkillRow> skills;
};

}  // namespace LineGame
