#pragma once

#include <deque>

#include "common/View.h"

/// What flies over both HUDs, of the city and of the world map, while the player sees them: the rewards of a
/// task that he has finished, new fight power on its way into the label, and how his battles have ended.
class HudEffects final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void onTaskComplete(int64_t task);
  void playPowerUp();
  void showNextMailTip();

  std::deque<Value> awards_;  // still to fly
  Timer rewardTimer_;
  std::deque<bool> mailTipQueue_;  // battles that were won or lost
};
