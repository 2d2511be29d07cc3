/*
 * Turns three kinds of records, standing buildings, building sites and gathering spots, into one
 * Workplace form, and answers questions about their workers. The limits decide which counts are
 * allowed, and the time functions estimate how long running work takes with another count.
 * wholeTime() and endOf() look for the work on a plot in the same order, and secondsLeft() depends
 * on that to combine their results.
 */
#include "city/workers/workplaces.h"

#include <fmt/format.h>

#include "city/resMoudle.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/records/buildings.h"
#include "model/records/soldiers.h"
#include "model/state/buildings.h"
#include "model/state/soldiers.h"
#include "model/techMgr.h"

// With 5 present, 2 idle and a most of 10, 7 is allowed, 8 is notIdle and 11 is tooMany. Idle
// workers matter only when some are added, so a reduction passes even if `idle` is negative.
WorkerLimits::Refusal WorkerLimits::refusal(int64_t count, int64_t idle) const {
  if (count > most) return tooMany;
  if (count > present && count - present > idle) return notIdle;
  return count < least ? tooFew : none;
}

std::optional<int64_t> WorkerLimits::nearest(int64_t count, int64_t idle) const {
  // With least 2, most 10, 3 present and 4 idle, the highest is min(10, 3 + 4) = 7: a wish for 9
  // becomes 7 and one for 1 becomes 2. A negative `idle` counts as 0.
  const int64_t highest = std::min(most, present + std::max<int64_t>(idle, 0));
  // clamp() requires that its lower bound is not above the upper one.
  if (highest < least) return {};
  return std::clamp(count, least, highest);
}

std::string efficiency(int64_t workers, int64_t most) {
  // Whole-number division rounds down, so 2 of 3 gives "66%". A place without room reads "0%"
  // instead of dividing by zero.
  return fmt::format("{}%", most > 0 ? workers * 100 / most : 0);
}

// ---------------------------------------------------------------- places

/// Seconds that what goes on there takes in all with that many workers; 0 if nothing does.
static double wholeTime(const Workplace& place, double workers) {
  // Builders come first, because a building that is being upgraded shares its plot with its own
  // site.
  if (place.job == JOB_BUILDER) return getBuildTimeByWorkers(workers, place.def);
  if (const auto tech = techMgr::getResearchingTech(place.plot))
    return getTechTimeByWorkers(tech->getDef(), workers, place.def["type"].text());
  const auto training = soldierState().produceSoldierData[place.plot];
  if (!training || training->num <= 0) return 0;
  const auto unitTime = [&](const Value& soldier) { return secondsToTrain(soldier, place.def, workers, 0); };
  // A promotion takes as much longer as the better soldier does.
  const bool promotes = training->stype == 1;
  const double before = promotes ? unitTime(cfgStore().row(CfgType::CFG_SOLDIER, training->oid)) : 0;
  // If the better soldier takes 90 seconds and the old one 60, promoting 10 of them takes (90 -
  // 60) * 10 = 300 seconds. For plain training `before` is 0.
  return (unitTime(training->getDef()) - before) * double(training->num);
}

// Has to check sites, research and training in the same order as wholeTime(), or the time left
// would belong to other work than the whole time does.
static Deadline endOf(const Workplace& place) {
  if (place.job == JOB_BUILDER) {
    const auto job = buildingState().buildingDateLine[place.plot];
    return job ? job->countdown : Deadline();
  }
  if (const auto tech = techMgr::getResearchingTech(place.plot)) return tech->countdown;
  const auto training = soldierState().produceSoldierData[place.plot];
  return training ? training->countdown : Deadline();
}

std::optional<double> Workplace::secondsLeft(int64_t count) const {
  const double whole = wholeTime(*this, double(workers.present));
  // Also keeps the division below from a zero divisor.
  if (whole <= 0) return {};
  // What is done already stays done.
  return double(endOf(*this).left()) / 1000 * wholeTime(*this, double(count)) / whole;
}

static Workplace building(const buildingData& standing) {
  const Value& def = standing.getDef();
  return {getJobTypeOfBuilding(def["type"].text()),
          standing.index,
          def,
          {def["infarmer"].toInt(), def["inmaxfarmer"].toInt(), standing.worker}};
}

static Workplace site(const buildingDateLineData& job) {
  const Value& def = job.getDef();
  return {JOB_BUILDER, job.index, def, {def["farmer"].toInt(), def["maxfarmer"].toInt(), job.builder}};
}

/// It takes all of its workers or none.
static Workplace spot(const randResourceData& record) {
  const int64_t workers = record.getDef()["worker"].toInt();
  return {JOB_COLLECTER,
          record.place,
          record.getDef(),
          {workers, workers, record.work == RES_STATE_WORK ? workers : 0}};
}

std::vector<Workplace> workplaces() {
  std::vector<Workplace> all;
  // A plot found in both maps gives two entries, one for the workers of the building and one for
  // its builders.
  for (const auto& [plot, standing] : buildingState().building)
    if (Workplace place = building(*standing); place.job != JOB_NONE) all.push_back(std::move(place));
  for (const auto& [plot, job] : buildingState().buildingDateLine) all.push_back(site(*job));
  for (const auto& [plot, record] : user().cityRandResource)
    if (record->work != RES_STATE_EXHAUSTED) all.push_back(spot(*record));
  return all;
}

std::optional<Workplace> workplaceAt(int64_t plot) {
  // The site wins over the standing building. A default Workplace has JOB_NONE, so an empty plot
  // and a building without a job both end in no result.
  if (const auto job = buildingState().buildingDateLine[plot]) return site(*job);
  const auto standing = buildingState().building[plot];
  if (Workplace place = standing ? building(*standing) : Workplace(); place.job != JOB_NONE) return place;
  return {};
}

Value workersWanted(const Workplace& place, int64_t count) {
  // The plot alone cannot tell the workers of an upgraded building from its builders; "build"
  // makes the difference.
  return Value::table({{"bid", place.plot}, {"num", count}, {"build", place.job == JOB_BUILDER ? 1 : 0}});
}
