#pragma once

#include "common/View.h"

class GameLayer;

/// Opens when a battle is paused or lost. It also offers another map where nobody waits for the result.
class GameMenu final : public View {
 public:
  GameMenu(Node& node, GameLayer& battle) : View(node), battle_(battle) {}

 private:
  void init() override;
  void changeMap();

  GameLayer& battle_;
};
