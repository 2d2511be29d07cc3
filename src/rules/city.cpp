/*
 * Looks up jobs in a fixed table and checks the player's tax record and technologies, without
 * changing either.
 */
#include "rules/city.h"

#include "model/PlayerData.h"
#include "model/records/techs.h"
#include "model/state/techs.h"

#include <algorithm>

WorkerJob getJobTypeOfBuilding(std::string_view type) {
  constexpr std::pair<std::string_view, WorkerJob> jobs[] = {
      {"food", JOB_FARMER},    {"lumber", JOB_TIMBERJACK}, {"stone", JOB_HEWER},    {"barrack", JOB_MILITARY},
      {"range", JOB_MILITARY}, {"horse", JOB_MILITARY},    {"siege", JOB_MILITARY}, {"wonder", JOB_MILITARY},
      {"door", JOB_MILITARY},  {"blacksmith", JOB_TECH},   {"castle", JOB_TECH},    {"college", JOB_TECH}};
  // Compares whole names, so an empty or unlisted type ends at JOB_NONE.
  const auto job = std::ranges::find(jobs, type, &std::pair<std::string_view, WorkerJob>::first);
  return job == std::end(jobs) ? JOB_NONE : job->second;
}

bool isTaxLeft() {
  const Value& tax = user().taxInfo;
  // Free and paid rounds share one maximum: 3 free and 2 paid out of 5 leave none.
  return tax["newFreeCount"].toInt() + tax["newPayCount"].toInt() < tax["maxCount"].toInt();
}

bool hasStudiedTech22() {
  constexpr int64_t first = 22001, last = 22005;
  return std::ranges::any_of(techState().techServerDatas, [](const auto& entry) {
    const int64_t techid = entry.second->getDef()["techid"].toInt(), status = entry.second->lockStatus;
    // Both ends of the range count; one still being studied does not.
    return techid >= first && techid <= last && status != TECH_TECHING && status != TECH_UNUSED;
  });
}
