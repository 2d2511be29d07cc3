/*
 * Splits the packed text of a row into properties, each with its label, its LORD_INFO row and its
 * number; text() formats them later from these.
 */
#include "rules/guardTech.h"

#include <fmt/format.h>

#include <algorithm>

#include "model/CfgStore.h"
#include "model/properties.h"
#include "model/text.h"
#include "rules/icons.h"

std::string GuardTechProperty::text() const { return propertyText(row, value); }

/// "AtkBigType1Plus:0.05;DefBigType1Plus:0.05", with the labels in the same order.
std::vector<GuardTechProperty> guardTechProperties(const Value& row) {
  std::string glass = row["glass"].toText();
  const std::string desc = row["desc"].toText();
  // Items may be parted by either sign: "a:1|b:2;c:3" gives three.
  std::ranges::replace(glass, '|', ';');
  const auto labels = me::splitStr(desc, '|');
  std::vector<GuardTechProperty> properties;
  for (std::string_view item : me::splitStr(glass, ';')) {
    const auto parts = me::splitStr(item, ':');
    if (parts.size() < 2) continue;
    // Counts the properties kept, so an item without a value is skipped and uses up no label.
    // Properties beyond the last label get an empty one.
    const size_t at = properties.size();
    properties.push_back({at < labels.size() ? std::string(labels[at]) : "",
                          cfgStore().row(CfgType::LORD_INFO, parts[0]), Value(parts[1]).toNumber()});
  }
  return properties;
}

std::string guardTechName(const Value& row) {
  return fmt::format("{} {}{}", row["name"].toText(), getLvPrefix(), row["level"].toInt());
}
