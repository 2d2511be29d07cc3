#pragma once

#include "common/View.h"
#include "minigame/scene/GameParams.h"

/// Says for some seconds who fights whom.
class GameStartLayer final : public View {
 public:
  using View::View;
  static void show(Node& parent, const GameParams& params, Owned<void()> then);

 private:
  void fill(Node& side, int64_t camp, int64_t country);
};
