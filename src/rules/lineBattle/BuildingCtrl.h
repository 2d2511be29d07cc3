// A building of the battle, and the lines along which it sends its soldiers.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "rules/lineBattle/ArrowCtrl.h"
#include "rules/lineBattle/config.h"
#include "rules/lineBattle/tables.h"

namespace LineGame {

class BuildingCtrl;
class GameMgr;

/// A line that its source holds.
class DragLineCtrl {
 public:
  DragLineCtrl(int64_t id, BuildingCtrl& source, BuildingCtrl& target, bool isSkillLine)
      : id(id), source(source), target(target), isSkillLine(isSkillLine) {}

  const int64_t id;
  BuildingCtrl &source, &target;
  const bool isSkillLine;  // only shows the way of a skill's soldiers

  void queueSoldiers(const SoldierRow& soldier, int64_t count) { queue_.push_back({&soldier, count}); }
  void update(GameMgr& game, double seconds);
  /// How it looks; none while the line that comes towards it shows both.
  std::optional<DRAG_LINE_STYLE> style() const;

 private:
  struct Group {
    const SoldierRow* soldier;
    int64_t num;
  };
  std::deque<Group> queue_;
  double wait_ = 0;
};

class BuildingCtrl {
 public:
  BuildingCtrl(GameMgr& game, const PosRow& pos);

  GameMgr& game;
  const PosRow& pos;
  const BuildingRow& type;

  void update(double seconds);

  int64_t getCamp() const { return camp_; }
  bool isPlayers() const { return camp_ == CAMP_PLAYER; }
  Vec2 getPosition() const { return pointOf(pos.pos); }
  /// Where soldiers on their way to the other building, or from there, leave and arrive.
  Vec2 getExitPoint(const BuildingCtrl& other) const;

  // ---- the garrison, which makes the level
  int64_t getUnitCount() const { return units_; }
  int64_t getLevel() const { return row().level; }
  bool isMaxLevel() const { return &row() == &upgrades_.back(); }
  /// A building of the same side reinforces, any other one attacks. `strikeOnly`: arrows, which take no
  /// building. `soldier`: who came, to be passed on where there is no more room.
  void onUnitsArrive(const BuildingCtrl& from, const SoldierRow* soldier, int64_t amount,
                     bool strikeOnly = false);
  const SoldierRow& getSoldier() const;

  // ---- lines
  const std::vector<std::unique_ptr<DragLineCtrl>>& getLines() const { return lines_; }
  int64_t getLineLimit() const { return row().num; }
  int64_t countLines() const;  // those that send
  DragLineCtrl* getLineTo(const BuildingCtrl& target) const;
  bool hasLineTo(const BuildingCtrl& target) const { return getLineTo(target); }
  /// The oldest one gives way where there are too many.
  void addLine(std::unique_ptr<DragLineCtrl> line);
  void removeLine(const DragLineCtrl& line);

  /// Of a tower that somebody holds.
  const ArrowCtrl* getArrowCtrl() const { return arrows_ ? &*arrows_ : nullptr; }

 private:
  const UpgradeRow& row() const;
  int64_t addUnits(int64_t count);  // the rest that finds no room
  int64_t subUnits(int64_t count);  // how many it would have taken beyond the last one
  void capture(const BuildingCtrl& by, int64_t rest);
  void produce();
  void trimLines(int64_t most);

  const std::vector<UpgradeRow>& upgrades_;
  int64_t camp_, units_ = 0;
  double sinceTick_ = 0;
  std::map<const SoldierRow*, int64_t> overflow_;
  std::vector<std::unique_ptr<DragLineCtrl>> lines_;
  std::optional<ArrowCtrl> arrows_;
};

}  // namespace LineGame
