#pragma once

#include "common/Scene.h"

/// What the HUD says of the player.
class HudValues final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void refresh();
  void onSecond() override;
  void refreshVip();
};
