#pragma once

#include "common/Scene.h"

/// What the HUD says of the player.
class HudValues final : public ScenePart {
 public:
  using ScenePart::ScenePart;

  void refreshHud();
  /// The same moments for what only one of the scenes shows.
  Owned<void()> refreshMore;

 private:
  void init() override;
  void onShow() override { refreshHud(); }
  void onSecond() override;
  void refreshVip();
};
