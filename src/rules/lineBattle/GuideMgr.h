// The first lesson: to draw a line, to cut it, to strengthen a building and to attack.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>

#include "engine/core/geometry.h"
#include "engine/ui/TextId.h"

namespace LineGame {

class BuildingCtrl;
class DragLineCtrl;
class GameMgr;

class GuideMgr {
 public:
  enum STEP { DEFAULT, STEP1, STEP2, STEP3, STEP4, STEP5, STEP6, STEP7, STEP8, STEP9, STEP10 };

  explicit GuideMgr(GameMgr& game) : game_(game) {}
  /// The buildings that it needs. It brings them in one after the other.
  enum POSITION : int64_t { home = 1, second, neutral, enemy };
  void begin();

  STEP getStep() const { return step_; }
  void setStep(STEP step);

  // ---- what the player sees
  struct Path {
    Vec2 from, to;
    bool operator==(const Path&) const = default;
  };
  const std::optional<Path>& getFinger() const { return finger_; }  // slides along it
  TextId getText() const { return text_; }                          // none where he needs no help

  // ---- what the battle tells
  bool canSendSoldiers(const BuildingCtrl& building) const;
  bool isFinalStep() const { return step_ == STEP9; }
  void lineConfirmed(BuildingCtrl& source, BuildingCtrl& target);
  void lineRemoved(const DragLineCtrl& line);
  void reinforced(const BuildingCtrl& building);
  void captured(const BuildingCtrl& building, const BuildingCtrl& by);

 private:
  void show(int64_t from, int64_t to);

  GameMgr& game_;
  STEP step_ = DEFAULT;
  std::optional<Path> finger_;
  TextId text_;
};

}  // namespace LineGame
