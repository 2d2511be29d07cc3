// Soldiers, training, hospital and guards.
#include <algorithm>

#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/families.h"
#include "model/records/Record.h"
#include "model/records/buildings.h"
#include "model/records/soldiers.h"

// The fields are read from the record's content, as `entry` has been moved from. The time left for
// the soldier in hand is the full time less what has passed: 60000 less 20000 gives 40000.
trainData::trainData(Value entry)
    : defData(std::move(entry)),
      buildIndex(c["buildIndex"].toInt()),
      stype(c["type"].toInt()),
      oid(c["oid"].toInt()) {
  train(c["num"].toInt(), c["time"].toInt(), c["time"].toNumber() - c["ptime"].toNumber());
}

// Needs stype to be set already, as it decides how the countdown is reckoned.
void trainData::train(int64_t count, int64_t ms, double left) {
  num = count;
  time = ms;
  // For stype 1 the whole job takes one run. Otherwise the soldiers come one after another: 5 of
  // them at 60000 each, with 40000 left for the first, give 40000 + 4 * 60000 = 280000. With no
  // soldiers there is no wait.
  countdown = Deadline(count <= 0 ? 0 : stype == 1 ? left : left + double(ms) * double(count - 1));
}

/// The counts of a list of {id, num}; of soldiers that it names twice, the sum.
static ById<soldierNumData> counts(const Value& list, bool wounded = false) {
  ById<soldierNumData> soldiers;
  for (const Value& entry : list.items()) {
    const int64_t id = entry["id"].toInt(), num = entry["num"].toInt();
    // Adding to the known entry, since a second put would replace the first count instead of
    // raising it.
    if (auto known = soldiers[id]) {
      known->num += num;
      continue;
    }
    soldiers.put(id, std::make_shared<soldierNumData>(id, num));
    soldiers[id]->idisable = wounded;
  }
  return soldiers;
}

soldierOutData::soldierOutData(Value entry)
    : Record(std::move(entry)), army(counts(c["army"])), disable(counts(c["disable"], true)) {}

trainViewData::trainViewData(Value content) : Record(std::move(content)) {
  for (const Value& entry : c["list"].items()) {
    const int64_t id = entry["defid"].toInt();
    list.put(id, std::make_shared<soldierNumData>(id, entry["num"].toInt()));
  }
}

// Here the army is a list of [id, number] pairs. If an id comes twice the later number stands,
// unlike in counts, which adds them up.
armyTeam::armyTeam(Value entry) : Record(std::move(entry)) {
  for (const Value& pair : c["army"].items()) army[pair[0].toInt()] = pair[1].toInt();
}

// The groups hold the same records as the state and not copies, so a change to one of them shows
// in both.
std::map<int64_t, ById<soldierNumData>> getSoldiersByBigType() {
  std::map<int64_t, ById<soldierNumData>> types;
  for (const auto& [id, soldiers] : state().soldierData)
    types[soldiers->getDef()["bigType"].toInt()].put(id, soldiers);
  return types;
}

namespace {

using U = State;

void soldiersAtHome(const Value& list) {
  for (const Value& entry : list.items()) {
    const int64_t id = entry["defId"].toInt(), num = entry["num"].toInt();
    // The number is the new total and not a difference, so 0 or less takes the kind out of the
    // state. Kinds that the list does not name stay as they are.
    if (num <= 0) {
      state().soldierData.remove(id);
      continue;
    }
    auto soldiers = std::make_shared<soldierNumData>(id, num);
    soldiers->oid = entry["oid"].toInt();
    state().soldierData.put(id, soldiers);
  }
}

/// The next soldier is in hand, or the job is over.
void trainingGoesOn(const Value& c) {
  auto& jobs = state().produceSoldierData;
  const int64_t plot = c["buildIndex"].toInt();
  // The former job, if there is one, supplies the named fields that the message about the next
  // soldier may lack.
  jobs.put(plot, std::make_shared<trainData>(completed(c, jobs[plot], {"defId", "time", "type", "oid"})));
}
void trainingDone(const Value& c) {
  // While soldiers are still to come the menu stays open.
  if (c["num"].toInt() > 0) return;
  host().ask(Ask::hideMenu);
}

void unitTimes(const Value& c) {
  for (Value entry : c["list"].items())
    entry.set("num", entry["num"].toNumber() * 1000);  // sent as milliseconds
}

void soldiersGained(const Value& c) {
  for (const Value& entry : c["list"].items())
    host().showTip(host().text(
        "soldierGained"_text,
        {cfgStore().row(CfgType::CFG_SOLDIER, entry["defId"])["name"].toText(), entry["num"].toText()}));
}

/// The wounded by the `type` of their healing; all but 0 and 2 stands for the second.
struct Ward {
  // Ties a list in the hospital message to the two places in the state that belong to it, so one
  // piece of code serves all three wards.
  std::string_view list;
  ById<woundedSoldierData> SoldierState::*wounded;
  ById<treatJobData> SoldierState::*jobs;
};
// The position is the type that wardOf looks up, so the order must not change.
constexpr Ward wards[] = {{"list", &U::desableSoldiers, &U::revertingSoldiers},
                          {"listc", &U::desableSoldiers_c, &U::revertingSoldiers_c},
                          {"capture", &U::desableSoldiers_f, &U::revertingSoldiers_f}};

const Ward& wardOf(const Value& c) {
  const int64_t type = c["type"].toInt();
  // Any type but 0 and 2 falls back to 1, which keeps the index inside the table.
  return wards[type == 0 || type == 2 ? type : 1];
}

void hospital(const Value& c) {
  for (const Ward& ward : wards) {
    auto& wounded = state().*ward.wounded;
    // Null when this hospital has no healing going on in the ward; both uses below allow for it.
    auto job = (state().*ward.jobs)[c["bid"].toInt()];
    // Each message tells all the wounded, so a ward whose list is missing ends up empty.
    wounded.clear();
    for (const Value& entry : c[ward.list].items()) {
      const int64_t id = entry["defId"].toInt(), num = entry["num"].toInt();
      // While a job runs, the number wounded is also given as its total; without one that is 0.
      wounded.put(id, std::make_shared<woundedSoldierData>(id, num, job ? num : 0));
      // The running job keeps its own count of each kind and must follow the new number.
      if (auto healing = job ? job->army[id] : nullptr) healing->num = num;
    }
  }
}

void heal(const Value& c) {
  const Ward& ward = wardOf(c);
  auto job = std::make_shared<treatJobData>(treatJobData{c});
  // Marks the job with the current sign-in, by which forgetEndedHealing later knows that it is
  // still going on.
  job->signIns = state().signIns;
  for (const Value& pair : c["army"].items()) {
    const int64_t id = pair[0].toInt(), total = pair[1].toInt();
    // A kind not known among the wounded is taken to have as many as are being healed.
    auto wounded = (state().*ward.wounded)[id];
    job->army.put(id, std::make_shared<woundedSoldierData>(id, wounded ? wounded->num : total, total));
  }
  (state().*ward.jobs).put(job->bid, job);
}

void healed(const Value& c) {
  (state().*wardOf(c).jobs).remove(c["bid"].toInt());
  // Comes after the removal, so the job that ended no longer counts.
  mayAskForHelp(c["bid"].toInt());
}

void armies(const Value& c) {
  U& u = state();
  // The guards stay as they were if the message does not name them, while the armies outside are
  // rebuilt each time, first from "armys" and then from "shs".
  if (c.has("guardArmy")) u.guardSoldier = counts(c["guardArmy"]);
  u.soldierOut.clear();
  for (auto key : {"armys", "shs"})
    for (const Value& entry : c[key].items()) u.soldierOut.push_back(std::make_shared<soldierOutData>(entry));
}

void guards(const Value& c) {
  // A message without an army changes nothing, but one with an empty army removes all guards.
  if (!c.has("army")) return;
  state().guardSoldier.clear();
  for (const Value& pair : c["army"].items())
    state().guardSoldier.put(pair[0].toInt(),
                             std::make_shared<soldierNumData>(pair[0].toInt(), pair[1].toInt()));
}

void lineUp(Value& c) {
  if (!c.has("army")) return;
  std::vector<Value> sorted = c["army"].toVector();
  // Pairs of equal rank keep the order in which they were sent.
  std::ranges::stable_sort(sorted, {}, [](const Value& pair) { return guardOrder(pair[0].toInt()); });
  // Put back into the message, so that both steps that store it afterwards get the sorted army.
  c.set("army", Value::list(std::move(sorted)));
}

void guardsButton(const Value&) { host().ask(Ask::showGainBtn, PLOT_GUARDS); }

}  // namespace

// Counterpart to the mark set in heal: after a new sign-in the server tells the running jobs
// again, and a job that still has an older number has ended meanwhile.
void forgetEndedHealing() {
  for (const Ward& ward : wards)
    for (const auto& job : (state().*ward.jobs).all())
      if (job->signIns != state().signIns) (state().*ward.jobs).remove(job->bid);
}

SoldierState::SoldierState() : cityArmyInfo(std::make_shared<CityArmyInfo>()) {}

// Smaller pairs come first. Type 2 leads, followed by 1, 3 and 4, and an unknown type goes last
// with 100. Within a type the higher id wins: of 103 and 105, both type 2, the keys are {1, -103}
// and {1, -105}, so 105 stands in front.
std::pair<int64_t, int64_t> guardOrder(int64_t soldier) {
  constexpr int64_t last = 100, ofType[] = {last, 2, 1, 3, 4};
  const int64_t type = cfgStore().row(CfgType::CFG_SOLDIER, soldier)["bigType"].toInt();
  return {type > 0 && type <= 4 ? ofType[type] : last, -soldier};
}

// Where a message has several steps, the earlier ones prepare it for the later: unitTimes converts
// before put stores, and lineUp sorts before keep and update. MSG_GUARD_STATUS_CHANGE asks for the
// button last, when the new status is in the state.
Rules soldierRules() {
  return {
      {MsgType::CITY_SOLDIER_UPDATE, [](const Value& c) { soldiersAtHome(c["list"]); }},
      {MsgType::CITY_P_SOLDIER_INIT,
       [](const Value& c) {
         // The init list is complete, so kinds that it does not name must vanish; soldiersAtHome
         // alone would leave them.
         state().soldierData.clear();
         soldiersAtHome(c["soldier"]);
       },
       refill(&U::produceSoldierData, "prod", "buildIndex")},
      {MsgType::CITY_P_SOLDIER_VIEW, unitTimes, put(&U::produceSoldierLockData, "bindex")},
      {MsgType::CITY_P_SOLDIER, put(&U::produceSoldierData, "buildIndex")},
      {MsgType::CITY_P_SOLDIER_FINISH, trainingGoesOn, trainingDone},
      {MsgType::MSG_SOLDIER_ADDS, soldiersGained},

      {MsgType::CITY_P_REVERT_SOLDIER_VIEW, hospital, copy({{"treatNumAdd", &U::treatNumAdd}})},
      {MsgType::CITY_P_REVERT_SOLDIER, heal, [](const Value& c) { mayAskForHelp(c["bid"].toInt()); }},
      {MsgType::CITY_P_REVERT_SOLDIER_LINE, heal},
      {MsgType::CITY_P_REVERT_SOLDIER_FINISH, healed, ask(Ask::hideMenu)},
      {MsgType::CROSS_TREAT_QUICK, keep(&U::crossQuickTreat)},
      {MsgType::MSG_WOUNDED_SOLDIER_EXIST, copy({{"dis", &U::wounded_soldier_exist}}),
       keep(&U::wounded_soldier)},

      {MsgType::CITY_ARMY_INFO, keep(&U::cityArmyInfo), armies},
      {MsgType::ARMY_QUEUENUM_UPDATE, copy({{"n", &U::armyQueueNum}})},
      {MsgType::MSG_ARMY_TEAM_INFO, refill(&U::armyTeamData, "list", "id"), set(&U::haveArmyTeams, true)},
      {MsgType::MSG_SAVE_ARMY_TEAM, put(&U::armyTeamData, "id")},

      {MsgType::MSG_GUARD_ARMY_INIT, take(&U::guards), guards},
      {MsgType::MSG_GUARD_STATUS_CHANGE, lineUp, keep(&U::guard_patrol_info),
       update({{"status", &U::guard_patrol_status}, {"army", &U::guard_patrol_army}}), guardsButton},
      {MsgType::MSG_GUARD_RESIST_STATUS, copy({{"status", &U::guard_resist_status}}), guardsButton},
  };
}
