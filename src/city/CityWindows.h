#pragma once

#include "city/CityPart.h"

/// Windows, tips and words that messages bring up while the player is in the city.
class CityWindows final : public CityPart {
 public:
  using CityPart::CityPart;

 private:
  void init() override;
  void openEvents();
  void openGifts();
  void tellOfItems();
  void showWords();
  void onTaskList(const Value& list);
  void checkEraChange(const Value& c);
  void showHelpHint(const Value& c);

  int64_t era_ = 0;
  bool tasksSeen_ = false;
};
