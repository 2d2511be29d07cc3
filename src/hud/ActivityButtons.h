#pragma once

#include "common/Scene.h"

/// The buttons that come as functions open and activities run: in columns at the right, and in rows without
/// gaps.
class ActivityButtons final : public ScenePart {
 public:
  using ScenePart::ScenePart;

  /// Which of them are there, and where.
  void layoutActBtns();
  /// Closes the gaps of the rows, after a button in one has come or gone.
  void lineUp();

 private:
  void init() override;
  void onShow() override { layoutActBtns(); }
  void onSecond() override;
  void showTimesLeft();
  void showOffers();

  bool isNew_ = false;  // the tutorial runs, as they were laid out
};

/// How much time is left, short enough for a button: whole days go without their seconds.
std::string timeOnButton(double seconds);
