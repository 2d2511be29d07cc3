#pragma once

#include <map>
#include <memory>

#include "common/effects/mAnimation.h"
#include "rules/lineBattle/GameMgr.h"

/// All soldiers on the roads, and all arrows above them. Soldiers who look alike and go the same way share
/// one figure, so that hundreds cost next to nothing.
class ArmyView final : public Node {
 public:
  explicit ArmyView(LineGame::GameMgr& game) : game_(game) {}

 private:
  void draw(Canvas& canvas) override;
  mAnimation& figure(const LineGame::TroopCtrl& troop);

  LineGame::GameMgr& game_;
  std::map<std::array<int64_t, 3>, mAnimation*> figures_;  // by soldier, camp and direction
};

class ArrowsView final : public Node {
 public:
  explicit ArrowsView(const LineGame::GameMgr& game) : game_(game) {}

 private:
  void draw(Canvas& canvas) override;

  const LineGame::GameMgr& game_;
};
