// Buildings, the jobs on them, and their workers.
#include "model/records/buildings.h"
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/families.h"
#include "model/plotWork.h"
#include "model/records/soldiers.h"
#include "model/records/techs.h"
#include "model/techMgr.h"

namespace {

using U = State;

/// Jobs that have ended while nobody heard of it: the time is over, or what they were to bring stands there.
void forgetEndedJobs() {
  U& u = state();
  // The plots are gathered first and removed after the loop, because taking entries out of the
  // container while walking through it could upset the walk.
  std::vector<int64_t> ended;
  for (const auto& [plot, job] : u.buildingDateLine) {
    const auto standing = u.building[plot];
    // A job that is to bring defId 1203 is over as soon as 1203 stands on its plot, even with time
    // left on the countdown.
    if (job->countdown.left() == 0 || (standing && standing->defId == job->defId)) ended.push_back(plot);
  }
  for (const int64_t plot : ended) u.buildingDateLine.remove(plot);
}

void cityBuilt(const Value& c) {
  // Counting starts from nothing, since each entry below adds one; without this a second such
  // message would double the numbers.
  state().buildingTypeNum = {};
  for (const Value& entry : c["list"].items()) {
    auto built = std::make_shared<buildingData>(buildingData{entry});
    state().building.put(built->index, built);
    std::string_view type = built->getDef()["type"].text();
    addBuildingTypeNum(type);
    if (type == BUILDING_TYPE_CENTER) state().centerBuild = built;
  }
  // Has to wait until the buildings are in, as the jobs are compared with what stands on their
  // plots.
  forgetEndedJobs();
}

// Files the job under its plot. The caller says whether it is a conversion: begin and
// beginConversion know it from the message, jobsUnderWay from a newDefId that is not empty.
void startJob(const Value& entry, bool converts) {
  auto job = std::make_shared<buildingDateLineData>(buildingDateLineData{entry});
  job->converts = converts;
  state().buildingDateLine.put(job->index, job);
}

void begin(Value& c) {
  const auto standing = state().building[c["index"].toInt()];
  // A message without defId means the next level of what stands there: a building whose nextlvid
  // is 1204 gets a job for 1204. It must be filled in before startJob makes the job out of c.
  if (standing && !c.has("defId")) c.set("defId", standing->getDef()["nextlvid"]);
  startJob(c, false);
  mayAskForHelp(c["index"].toInt());
}
void beginConversion(const Value& c) {
  startJob(c, true);
  mayAskForHelp(c["index"].toInt());
}

void jobsUnderWay(const Value& c) {
  for (const Value& entry : c["list"].items()) startJob(entry, !entry["newDefId"].text().empty());
}

void finish(Value& c) {
  // The job is fetched before it is removed below, because a message without defId takes it from
  // there. It is written into c itself, where countNew, the next step for a new building, reads
  // it.
  const auto job = state().buildingDateLine[c["index"].toInt()];
  if (job && !c.has("defId")) c.set("defId", job->defId);
  auto built = std::make_shared<buildingData>(buildingData{c});
  built->data = 0;
  state().buildingDateLine.remove(built->index);
  mayAskForHelp(built->index);
  state().building.put(built->index, built);
  // The plot now holds a new record, so centerBuild has to be moved to it; otherwise it would go
  // on pointing at the old level.
  if (built->getDef()["type"].text() == BUILDING_TYPE_CENTER) state().centerBuild = built;
}

// Used for new buildings alone. An upgrade leaves the number of buildings of a type as it was.
void countNew(const Value& c) {
  addBuildingTypeNum(cfgStore().row(CfgType::BUILDING, c["defId"])["type"].text());
}

void reportCenter(const Value& c) {
  // Relies on finish having run before it, so that the level reported is the new one. Nothing is
  // reported when another building was finished or the promoteid is "0".
  auto center = state().centerBuild;
  if (center && center->index == c["index"].toInt() &&
      host().ask(Ask::getMetaData, "cn.kx.sdk.promoteid") != "0")
    host().ask(Ask::reportLevel, center->getDef()["level"].toInt());
}

void callOff(const Value& c) {
  const int64_t plot = c["bid"].toInt();
  mayAskForHelp(plot);
  // Each kind of work is kept in a list of its own, and the state of the plot tells which one to
  // clear. Whatever is not training, making, study or treatment counts as a building job.
  switch (workOn(plot).state) {
    case BUILD_STATE_TRAIN:
    case BUILD_STATE_MAKE:
      state().produceSoldierData.remove(plot);
      break;
    case BUILD_STATE_STUDY:
      techMgr::removeResearchAt(plot);
      break;
    case BUILD_STATE_TREAT:
      // The state does not tell which of the three pools holds the treatment, so the plot is
      // removed from each.
      for (auto* pool :
           {&state().revertingSoldiers, &state().revertingSoldiers_c, &state().revertingSoldiers_f})
        pool->remove(plot);
      break;
    default:
      state().buildingDateLine.remove(plot);
  }
  host().ask(Ask::cancelState, c["bid"].toInt());
}

/// Every job of a building takes longer or shorter with its new workers.
void workersMoved(const Value& c) {
  U& u = state();
  for (const Value& entry : c["list"].items()) {
    const int64_t plot = entry["index"].toInt(), workers = entry["farmer"].toInt();
    const Deadline countdown{entry["countdown"]};
    // A nonzero build means the workers belong to a building job. The entry ends here even if no
    // such job is known, and the worker count of the standing building is left alone.
    if (entry["build"].number() != 0) {
      if (auto job = u.buildingDateLine[plot]) {
        job->builder = workers;
        job->countdown = countdown;
      }
      continue;
    }
    auto standing = u.building[plot];
    if (!standing) continue;
    standing->worker = workers;
    if (auto training = u.produceSoldierData[plot]) {
      training->train(entry["pnum"].toInt(), entry["time"].toInt(), entry["countdown"].toNumber());
      continue;
    }
    // Techs are matched by their buildIndex, going through both lists, whereas the other jobs are
    // looked up by plot.
    for (auto* techs : {&u.techServerDatas, &u.techTypeDatas})
      for (const auto& tech : techs->all())
        if (tech->buildIndex == plot) tech->countdown = countdown;
    for (auto* jobs : {&u.revertingSoldiers, &u.revertingSoldiers_c, &u.revertingSoldiers_f})
      if (auto job = (*jobs)[plot]) {
        job->time = entry["time"].toInt();
        job->countdown = countdown;
      }
  }
}

void askedForHelp(const Value& c) {
  for (const Value& plot : c["list"].items()) hasAskedForHelp(plot.toInt());
}

}  // namespace

// A what of 0 counts every job on that type of building, whatever its state. With two jobs on the
// type and one of them in state what, the result is 1, against 2 for 0.
int countBuildingDateLine(std::string_view type, int64_t what) {
  int count = 0;
  for (const auto& [plot, job] : state().buildingDateLine)
    count += job->getDef()["type"].text() == type && (what == 0 || workOn(plot).state == what);
  return count;
}

// Adds without looking for doubles. That does no harm to mayAskForHelp, which erases all entries
// equal to the plot.
void hasAskedForHelp(int64_t plot) { state().familyHelpedBid.push_back(plot); }
void mayAskForHelp(int64_t plot) { std::erase(state().familyHelpedBid, plot); }

void addBuildingTypeNum(std::string_view type) {
  Value& counts = state().buildingTypeNum;
  counts.set(type, counts[type].toInt() + 1);
}

// Stops at the first building that has the type and also passes the test; with no building of the
// type the answer is false.
static bool hasBuilding(std::string_view type, auto wanted) {
  return std::ranges::any_of(state().building, [&](const auto& entry) {
    return entry.second->getDef()["type"].text() == type && wanted(*entry.second);
  });
}
bool hasBuildingLevel(std::string_view type, int64_t level) {
  return hasBuilding(type, [=](const buildingData& b) { return b.getDef()["level"].toInt() >= level; });
}
// True as soon as one building of the type is in another state: of two, one in that state and one
// not, it gives true. The parameter hides the function state() inside this body.
bool hasBuildingNotInState(std::string_view type, int64_t state) {
  return hasBuilding(type, [=](const buildingData& b) { return workOn(b.index).state != state; });
}

// The old jobs are dropped by beginAnew before jobsUnderWay fills the list, and finish comes ahead
// of the steps that read what it has stored.
Rules buildingRules() {
  return {
      {MsgType::CITY_BUILDING_INIT, cityBuilt, ask(Ask::markUnlockedBuildings)},
      {MsgType::CITY_BUILDING_DATE_LINE, beginAnew(&U::buildingDateLine), jobsUnderWay},
      {MsgType::CITY_BUILDING_STRUCT, begin},
      {MsgType::CITY_BUILDING_UPLEVEL, begin},
      {MsgType::WONDER_CHANGE, beginConversion, ask(Ask::markUnlockedBuildings)},
      {MsgType::CITY_BUILDING_STRUCT_FINISH, finish, countNew, ask(Ask::markUnlockedBuildings),
       ask(Ask::hideMenu)},
      {MsgType::CITY_BUILDING_UPLEVEL_FINISH, finish, reportCenter, ask(Ask::markUnlockedBuildings),
       ask(Ask::hideMenu)},
      {MsgType::WONDER_CHANGE_FINISH, finish, ask(Ask::hideMenu)},
      {MsgType::CITY_BUILDING_CANCEL, callOff},
      {MsgType::CITY_BUILDING_FARMERCHANGE, workersMoved},
      {MsgType::BULID_ID_LIST, askedForHelp},
      {MsgType::MSG_CITY_FIRE, copy({{"show", &U::showfire}})},
  };
}
