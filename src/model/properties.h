// The lord's properties as players read them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "protocol/Value.h"

/// "25%" or "1,500". `row`: of LORD_INFO.
std::string propertyText(const Value& row, double value);

struct PropertyValue {
  Value row;  // of LORD_INFO
  double value;
};
/// What "BuildTime:0.05,LandNumAdd:2" grants, without what nobody knows.
std::vector<PropertyValue> parseProperties(std::string_view text);
