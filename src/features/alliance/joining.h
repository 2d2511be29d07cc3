#pragma once

#include "common/blocks/TableList.h"

struct familyData;

/// An alliance that the player may join.
void fillAlliance(Row& row, const familyData& alliance);
/// How long he still has to wait after he has left one: `time` seconds, on the text "left" of that row.
void showWait(View& window, std::string_view row, const Value& time);

/// The records of a map, in its order.
template <class Records>
auto recordsOf(const Records& records) {
  std::vector<std::shared_ptr<const typename Records::Record>> all;
  for (const auto& [id, record] : records) all.push_back(record);
  return all;
}
