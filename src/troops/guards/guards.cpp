#include "troops/guards/guards.h"

#include "model/text.h"

std::string propertyText(const Value& row, double value) {
  return row["isPercent"].toInt() == 1 ? me::formatNumber(value * 100) + "%" : me::formatThousands(value);
}
