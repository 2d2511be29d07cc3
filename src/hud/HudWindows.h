#pragma once

#include "common/Scene.h"

/// Windows, tips and words that messages bring up, whichever scene the player sees.
class HudWindows final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void openEvents();
  void openGifts();
  void tellOfItems();
  void showWords();
  void onTaskList(const Value& list);

  bool tasksSeen_ = false;
};
