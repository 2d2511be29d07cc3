#pragma once

#include "common/Scene.h"

/// The marks that draw the player to the HUD's buttons, his tasks and buffs.
class HudIndicators final : public ScenePart {
 public:
  using ScenePart::ScenePart;

  /// Only the plain marks: after something was looked at.
  void refreshMarks();

 private:
  void init() override;
  void onShow() override { refresh(); }
  void onSecond() override { checkIdleGuideHint(); }
  /// All of them anew, from the player's state.
  void refresh();
  void refreshRedPoints();
  void refreshWarning();
  void updateTaskHint();
  void refreshChapterTask();
  void refreshCommendTask();
  void showTask(std::string_view label, const std::string& text, bool complete);
  /// A new lord who does nothing for a while is shown his chapter's task.
  void checkIdleGuideHint();
  void refreshBuffButtons();

  int64_t hintedSince_ = 0;  // the touch after which he was
};
