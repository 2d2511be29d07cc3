/*
 * Flattens the LORD_INFO table into one list of group titles and numbered rows, and splits a
 * lord's value into his own part and the bonus.
 */
#include "rules/statistics.h"

#include <algorithm>
#include <map>

#include "model/CfgStore.h"
#include "model/PlayerData.h"

std::vector<Statistic> allStatistics() {
  std::map<int64_t, std::vector<Value>> groups;
  for (const Value& row : cfgStore()[CfgType::LORD_INFO].items()) {
    // The group is made before the row is tested, so a group whose rows are all hidden still gets
    // its title.
    auto& group = groups[row["typeId"].toInt()];
    if (row["show"].toInt() == 1) group.push_back(row);
  }
  std::vector<Statistic> all;
  for (auto& [id, rows] : groups) {
    all.push_back({.group = id});
    std::ranges::sort(rows, {}, [](const Value& row) { return row["id"].toInt(); });
    for (int number = 1; const Value& row : rows) all.push_back({.row = row, .number = number++});
  }
  return all;
}

StatisticValue statisticOf(std::string_view key, const Value& counts) {
  const PlayerData& u = user();
  if (!u.propertyValue.has(key)) return {.own = counts[key].toNumber()};
  const double forNow = u.propertyValue_temp[key].toNumber();
  const double all = key == "BingliAdd" ? double(u.maxTroopsNum) : u.propertyValue[key].toNumber();
  // The temporary part moves from own to bonus: with 100 in all, 20 of them temporary and 5 from
  // the server, own is 80 and bonus 25.
  return {.own = all - forNow, .bonus = u.propertyValue_Server[key].toNumber() + forNow};
}
