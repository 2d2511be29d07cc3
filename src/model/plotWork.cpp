/*
 * Finds out what a plot is busy with by looking through separate records of building, research,
 * training and healing, and empties a building's output when it is collected. Nothing is stored
 * about the work itself: workOn derives it at each call, and the first record found in that order
 * decides.
 */
#include "model/plotWork.h"

#include "model/PlayerData.h"
#include "model/State.h"
#include "model/economy.h"
#include "model/records/soldiers.h"
#include "model/techMgr.h"

PlotWork workOn(int64_t plot) {
  const auto standing = buildingState().building[plot];
  if (const auto job = buildingState().buildingDateLine[plot]) {
    // A job on an empty plot is a new building; on a standing one, `converts` tells a change from
    // an upgrade.
    const BuildingStateKey what = !standing       ? BUILD_STATE_STRUCT
                                  : job->converts ? BUILD_STATE_CHANGE
                                                  : BUILD_STATE_UPLEVEL;
    return {what, job->countdown, getBuildTimeByWorkers(double(job->builder), job->getDef()),
            user().propertyValue["FreeTime"].toNumber()};
  }
  if (const auto tech = techMgr::getResearchingTech(plot))
    return {BUILD_STATE_STUDY, tech->countdown,
            standing ? getTechTimeByWorkers(tech->getDef(), double(standing->worker),
                                            standing->getDef()["type"].toText())
                     : 0};
  // A record with no soldiers left doesn't count as training, so the search goes on to healing.
  if (const auto training = soldierState().produceSoldierData[plot]; training && training->num > 0) {
    const bool makesTraps = standing && standing->getDef()["type"].text() == BUILDING_TYPE_DOOR;
    return {makesTraps ? BUILD_STATE_MAKE : BUILD_STATE_TRAIN, training->countdown};
  }
  // The time is in milliseconds, while `whole` is in seconds.
  for (const auto* pool : {&soldierState().revertingSoldiers, &soldierState().revertingSoldiers_c,
                           &soldierState().revertingSoldiers_f})
    if (const auto healing = (*pool)[plot])
      return {BUILD_STATE_TREAT, healing->countdown, double(healing->time) / 1000};
  return {};
}

// Does nothing on an empty plot, as the type is read from the building.
void collect(int64_t plot) {
  const auto producing = state().building[plot];
  if (!producing) return;
  producing->data = 0;
  emptyStores(producing->getDef()["type"].text());
}
