// The skill that the player takes into a battle. It gathers power, and is spent on one building.
#pragma once

#include <cstdint>
#include <list>
#include <string_view>
#include <vector>

#include "engine/ui/TextId.h"

namespace LineGame {

class BuildingCtrl;
class GameMgr;
struct SkillRow;
struct SoldierRow;

class SkillCtrl {
 public:
  /// `row` may be null: a battle without a skill. `teaches`: a lesson is to come.
  SkillCtrl(GameMgr& game, const SkillRow* row, bool teaches)
      : game_(game), row_(row), guide_(teaches ? Guide::waits : Guide::off) {}

  const SkillRow* getCfg() const { return row_; }
  int64_t getPower() const { return power_; }
  int64_t getPowerMax() const;
  /// How often it has gathered some, even if it was full.
  int64_t getCharges() const { return charges_; }
  void addPower(int64_t power);
  void update(double seconds);

  // ---- aiming, while the battle stands still. These say why not, by a text's id; nothing if all is well.
  TextId beginAim();
  /// Takes it to a building, or to nothing.
  TextId endAim(BuildingCtrl* target);
  std::vector<BuildingCtrl*> getSkillTargets() const;

  /// On one map the first line to a certain building begins a lesson, which ends with a cast on it.
  bool isSkillGuide() const { return guide_ != Guide::off; }
  bool isSkillGuideShown() const { return guide_ == Guide::aims; }
  void startSkillGuide(const BuildingCtrl& target);

 private:
  struct Cast {
    const SoldierRow& soldier;
    int64_t left, arriving;  // how many have still to set out, and to arrive
    std::vector<BuildingCtrl*> way;
  };
  std::vector<BuildingCtrl*> findSkillRoute(const BuildingCtrl& target) const;
  TextId cast(BuildingCtrl& target);
  void fireVolley(BuildingCtrl& target, int64_t arrows);
  void march(Cast& cast, size_t from);
  void refreshSkillLines();
  double chargePeriod() const;
  bool isMainHeld() const;

  GameMgr& game_;
  const SkillRow* row_;
  enum class Guide { off, waits, aims } guide_;
  int64_t power_ = 0, charges_ = 0;
  double charged_ = 0, untilSend_ = 0;
  std::list<Cast> casts_;
};

}  // namespace LineGame
