#pragma once

#include "common/effects/mAnimation.h"
#include "model/CfgStore.h"

/// A soldier on the city's ground.
class soldierMoudle final : public mAnimation {
 public:
  explicit soldierMoudle(const Value& def) : mAnimation("bing_" + def["icon"].toText()), def_(def) {}

  const Value& getDef() const { return def_; }
  /// From now on he strolls about the place whenever he has stood idle for a while.
  void startStroll(Vec2 place);
  void standIdle();

 private:
  const Value def_;  // a CFG_SOLDIER row
};
