#pragma once

#include "city/CityPart.h"

/// The buttons that come as functions open and activities run: in columns at the right, and in rows without
/// gaps.
class ActivityButtons final : public CityPart {
 public:
  using CityPart::CityPart;

  /// Which of them are there, and where.
  void layoutActBtns();

 private:
  void init() override;
  void onShow() override { layoutActBtns(); }
  void onSecond() override;
  void showTimesLeft();
  void showOffers();
  void lineUp();
};
