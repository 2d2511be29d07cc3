// The list of what makes a lord strong, and of what he has done.
#pragma once

#include <string_view>
#include <vector>

#include "protocol/Value.h"

struct Statistic {
  int64_t group = 0;  // of which this is the title; 0: a row
  Value row = {};     // of LORD_INFO
  int number = 0;     // in its group, from 1
};
/// Group by group.
std::vector<Statistic> allStatistics();

/// Part of the value is a bonus for a time, or of the server.
struct StatisticValue {
  double own = 0, bonus = 0;
};
/// `counts`: the content of MSG_STATISTICS.
StatisticValue statisticOf(std::string_view key, const Value& counts);
