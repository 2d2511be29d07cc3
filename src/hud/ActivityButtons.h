#pragma once

#include "common/Scene.h"

/// The buttons that come as functions open and activities run: in columns at the right, and in rows without
/// gaps.
class ActivityButtons final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void onSecond() override;
  /// Which of them are there, and where.
  void refresh();
  void fillColumns();
  void showTimesLeft();
  void showOffers();
  /// Closes the gaps of the rows.
  void lineUp();
};

/// How much time is left, short enough for a button: whole days go without their seconds.
std::string timeOnButton(double seconds);
