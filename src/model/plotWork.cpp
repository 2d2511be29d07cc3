#include "model/plotWork.h"

#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/records/soldiers.h"
#include "model/techMgr.h"

PlotWork workOn(int64_t plot) {
  PlayerData& u = user();
  const auto standing = u.building[plot];
  if (const auto job = u.buildingDateLine[plot]) {
    constexpr int64_t usual = 300;
    if (!u.propertyValue.has("FreeTime")) u.propertyValue.set("FreeTime", usual);
    return {job->state, job->countdown, getBuildTimeByWorkers(double(job->builder), job->getDef()),
            u.propertyValue["FreeTime"].toNumber()};
  }
  if (const auto tech = techMgr::getResearchingTech(plot))
    return {BUILD_STATE_STUDY, tech->countdown,
            standing ? getTechTimeByWorkers(tech->getDef(), double(standing->worker),
                                            standing->getDef()["type"].toText())
                     : 0};
  if (const auto training = u.produceSoldierData[plot]; training && training->countdown.left() > 0) {
    const bool makesTraps = standing && standing->getDef()["type"].text() == BUILDING_TYPE_DOOR;
    return {makesTraps ? BUILD_STATE_MAKE : BUILD_STATE_TRAIN, training->countdown};
  }
  for (const auto* pool : {&u.revertingSoldiers, &u.revertingSoldiers_c, &u.revertingSoldiers_f})
    if (const auto healing = (*pool)[plot])
      return {BUILD_STATE_TREAT, healing->countdown, double(healing->time) / 1000};
  return {};
}
