#pragma once

#include "common/Scene.h"

/// Tips and words across the screen that messages bring up, whichever scene the player sees.
class HudWords final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void tellOfItems();
  void showWords();
  void onTasks(const Value& list);
};
