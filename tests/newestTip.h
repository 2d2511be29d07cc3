#pragma once

#include "tests/Stage.h"

/// What the player was told last, of tips that may still hang above each other.
inline std::string newestTip(Stage& stage) {
  std::string text;
  for (auto& node : stage.engine.overlay().children())
    if (node->name() == "tip") text = node->children().front()->shownText();
  return text;
}
