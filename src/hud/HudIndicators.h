#pragma once

#include "common/Scene.h"

/// The red points at the HUD's buttons, and the alarm while somebody marches against the player.
class HudIndicators final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void onSecond() override;
  void showRedPoints();
  void showAlarm();
};
