// A line battle by its rules alone, without anything to see: the scene shows what is here, and tests play
// whole battles in a moment.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <random>
#include <vector>

#include "rules/lineBattle/AIMgr.h"
#include "rules/lineBattle/BuildingCtrl.h"
#include "rules/lineBattle/GuideMgr.h"
#include "rules/lineBattle/SkillCtrl.h"
#include "rules/lineBattle/TroopCtrl.h"

namespace LineGame {

/// Something to see or hear for a moment.
struct Event {
  enum Kind {
    captured,  // by the player
    fell,      // one of the player's soldiers
    fight,     // soldiers have met
    hit,       // an arrow has come down
    shot,      // a tower has sent arrows
    linked,    // a skill's way shows
    cast,      // `skill`: its type
  } kind;
  Vec2 at = {};
  int64_t skill = 0;
};

class GameMgr {
 public:
  struct Start {
    int64_t map_id = 0;
    int64_t skill_id = 0;     // 0: none
    int64_t centerLevel = 1;  // of the player's town
    int64_t difficulty = 0;   // from ai.victory_min to ai.victory_max
    uint32_t seed = 1;
  };
  /// Throws a std::runtime_error where the tables don't have what the map needs.
  GameMgr(std::shared_ptr<const Tables> tables, Start start);
  GameMgr(const GameMgr&) = delete;

  std::function<void(const Event&)> onEvent = [](const Event&) {};

  const Tables& tables() const { return *tables_; }
  const MapRow& getMap() const { return map_; }

  // ---- the course of the battle
  void startGame();
  /// One step. Only arrows that fly go on in any state.
  void update(double seconds);
  GAME_STATE getState() const { return state_; }
  void setState(GAME_STATE state) { state_ = state; }
  /// Seconds played, without pauses.
  double getGameTime() const { return time_; }
  void checkGameOver();

  // ---- buildings
  BuildingCtrl& addBuilding(int64_t position);
  const std::vector<std::unique_ptr<BuildingCtrl>>& getBuildings() const { return buildings_; }
  BuildingCtrl* getBuildingAt(Vec2 point) const;
  BuildingCtrl* getBuildingById(int64_t position) const;
  int64_t countBuildings(int64_t camp) const;
  /// What the camp has begun with, whoever holds it now.
  BuildingCtrl* getMainBuilding(int64_t camp) const;
  /// What picks its rows of soldiers and towers.
  int64_t getCampLevel(int64_t camp) const;

  // ---- roads
  /// A road may lead one way only.
  static bool isConnected(const BuildingCtrl& from, const BuildingCtrl& to);
  std::vector<BuildingCtrl*> getRoadNeighbours(const BuildingCtrl& building) const;
  using Test = std::function<bool(const BuildingCtrl&)>;
  struct Way {
    std::vector<BuildingCtrl*> stops;  // both ends too; none if there is no way
    double length = 0;                 // in tiles
  };
  /// The shortest one to a building that `ends` it, only through those that `passes`.
  Way findWay(BuildingCtrl& from, const Test& ends, const Test& passes) const;

  // ---- lines
  static bool canLink(const BuildingCtrl& source, const BuildingCtrl* target);
  /// False where no line can lead.
  bool makeLine(BuildingCtrl& source, BuildingCtrl* target, bool isSkillLine = false);
  /// Removes the player's lines that the stroke crosses, and says how many.
  int cutLines(Vec2 from, Vec2 to);

  // ---- soldiers and arrows
  TroopCtrl& createTroop(int64_t camp, int64_t count, const SoldierRow& soldier, Vec2 from, Vec2 to);
  const Troops& getTroops() const { return troops_; }
  void hurtUnit(int64_t id, int64_t damage);
  void shoot(BulletCtrl bullet) { bullets_.push_back(std::move(bullet)); }
  const std::vector<BulletCtrl>& getBullets() const { return bullets_; }
  /// From 1 to n.
  int64_t random(int64_t n) { return std::uniform_int_distribution<int64_t>(1, n)(random_); }

  SkillCtrl& getSkillCtrl() { return skill_; }
  /// The first lesson, on its map.
  GuideMgr* getGuideMgr() { return guide_ ? &*guide_ : nullptr; }
  const GuideMgr* getGuideMgr() const { return guide_ ? &*guide_ : nullptr; }

 private:
  void fight(double seconds);
  void hurt(TroopCtrl& troop, UnitCtrl& unit, int64_t damage);

  const std::shared_ptr<const Tables> tables_;
  const Start start_;
  const MapRow& map_;
  std::mt19937 random_;
  GAME_STATE state_ = GAME_STATE::DEFAULT;
  double time_ = 0;
  std::vector<std::unique_ptr<BuildingCtrl>> buildings_;
  Troops troops_;
  std::vector<BulletCtrl> bullets_;
  Contacts contacts_;
  AIMgr ai_;
  SkillCtrl skill_;
  std::optional<GuideMgr> guide_;
  int64_t lastLine_ = 0, lastUnit_ = 0;
};

/// As the crow flies.
double tilesBetween(const BuildingCtrl& a, const BuildingCtrl& b);

/// How well the player has done lately.
struct Record {
  int64_t wins = 0;  // one after the other
  int64_t difficulty = 0;
  bool operator==(const Record&) const = default;
};
Record recordAfter(Record before, bool won);

bool segmentsIntersect(Vec2 p1, Vec2 p2, Vec2 q1, Vec2 q2);

}  // namespace LineGame
