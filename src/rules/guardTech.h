// What a level of a guard technology gives, as its ARMYTECH row says it.
#pragma once

#include <string>
#include <vector>

#include "protocol/Value.h"

struct GuardTechProperty {
  std::string label;
  Value row;  // of LORD_INFO
  double value;

  std::string text() const;
};
std::vector<GuardTechProperty> guardTechProperties(const Value& row);
/// "Night Watch Lv.3"
std::string guardTechName(const Value& row);
