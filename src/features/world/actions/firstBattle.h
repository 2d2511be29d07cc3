// The staged first battle of the tutorial.
#pragma once

#include "common/effects/mAnimation.h"

/// A soldier who runs at his foe, fights, and may fall.
class soldierBattleMoudle final : public mAnimation {
 public:
  enum State { ready, charge, fight, dead };

  /// `falls`: how probable it is that he falls in a tick of fighting, in percent.
  soldierBattleMoudle(std::string_view armature, int falls);

  void setTarget(soldierBattleMoudle& foe) { target_ = foe; }
  State state() const { return state_; }
  /// Five times a second.
  void updateBattle();
  /// The battle is over.
  void rest();

 private:
  void moveToTarget();

  Weak<soldierBattleMoudle> target_;
  State state_ = ready;
  int falls_;
};
