#pragma once

#include "city/CityPart.h"

/// Windows, tips and words that messages bring up in the city alone.
class CityWindows final : public CityPart {
 public:
  using CityPart::CityPart;

 private:
  void init() override;
  void openWindows();
  void checkEraChange();
  void showHelpHint(const Value& c);

  int64_t era_ = -1;  // that the player has seen
};
