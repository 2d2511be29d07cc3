#pragma once

#include "city/CityPart.h"

/// The marks that draw the player to the HUD's buttons, his tasks and buffs, and what the city shows by
/// itself: full stores, fires and the weather.
class HudIndicators final : public CityPart {
 public:
  using CityPart::CityPart;

  /// All of them anew, from the player's state.
  void refresh();
  /// Only the plain marks: after something was looked at.
  void refreshMarks();

 private:
  void init() override;
  void onShow() override { refresh(); }
  void onSecond() override { checkIdleGuideHint(); }
  void refreshRedPoints();
  void updateResFullTips();
  void callToAlliance();
  void refreshWarning();
  void updateTaskHint();
  void refreshChapterTask();
  void refreshCommendTask();
  /// The button of the function that opens next.
  void refreshUnlockEntry();
  void showTask(std::string_view label, const std::string& text, bool complete);
  /// A new lord who does nothing for a while is shown his chapter's task.
  void checkIdleGuideHint();
  void refreshBuffButtons();
  void refreshFires();
  void showSeasonEffect();

  int64_t hintedSince_ = 0;  // the touch after which he was
};
