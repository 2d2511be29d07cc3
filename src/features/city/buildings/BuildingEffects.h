#pragma once

#include "common/View.h"
#include "common/effects/effectAni.h"

class buildingObj;

/// What plays on a building to give it life: sleep when nobody works there, fire, the shine of a buff.
class BuildingEffects final : public View {
 public:
  BuildingEffects(Node& node, const buildingObj& building) : View(node), building_(building) {}

  void updateBuffAni();
  void setFire(bool on);
  void playLevelUpAni();

  /// The building does something else from now on.
  void restartSleep();
  /// Once a second.
  void tickSleep();

 private:
  bool isSleepy() const;

  const buildingObj& building_;
  Weak<effectAni> buff_, fire_, sleep_;
  int64_t sleepDelay_ = 0, sleepPlay_ = 0;  // seconds until it sleeps, and until it wakes
};
