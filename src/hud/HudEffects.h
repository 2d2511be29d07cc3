#pragma once

#include <deque>

#include "common/Scene.h"

/// What flies over the HUD: the rewards of a task that the player has finished, new fight power on its way
/// into the label, and how his battles have ended.
class HudEffects final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void onTaskComplete(int64_t task);
  void playPowerUp();
  void showNextMailTip();

  std::deque<Value> awards_;  // still to fly
  Timer rewardTimer_;
  std::deque<bool> mailTipQueue_;  // battles that were won or lost
};
