/*
 * Turns property lists from the tables into rows with values, and values into text for display.
 */
#include "model/properties.h"

#include "model/CfgStore.h"
#include "model/text.h"

// With isPercent set, 0.25 is shown as 25%.
std::string propertyText(const Value& row, double value) {
  return row["isPercent"].toInt() == 1 ? me::formatNumber(value * 100) + "%" : me::formatThousands(value);
}

std::vector<PropertyValue> parseProperties(std::string_view text) {
  std::vector<PropertyValue> properties;
  const Value pairs = parsePairs(text);
  // Pairs whose id has no LORD_INFO row are dropped.
  for (const Value& pair : pairs.items())
    if (const Value& row = cfgStore().row(CfgType::LORD_INFO, pair[0]))
      properties.push_back({row, pair[1].toNumber()});
  return properties;
}
