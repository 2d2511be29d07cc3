// Runes, warships and expeditions.
#include <cmath>

#include "engine/core/Engine.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/economy.h"
#include "model/families.h"
#include "model/records/Record.h"
#include "model/records/runes.h"
#include "tables/process.h"

namespace {

using U = State;

// ---- runes

void wornRunes(const Value& c) {
  U& u = state();
  // Cleared before the list is looked at: a message without a list leaves no worn runes, but keeps
  // the chosen plan and the red points.
  u.runeEquiped.clear();
  const Value& plans = c["list"];
  if (!plans) return;
  u.runeEquipedRedpoint.clear();
  u.runeEquipIndex = c["plan"].toInt();
  // Plans are numbered from 1 by their place in the list, and the red points use the same numbers.
  int64_t number = 0;
  for (const Value& plan : plans.items()) {
    // A plan without runes still gets its empty entry.
    auto& worn = u.runeEquiped[++number];
    for (const Value& entry : plan["list"].items()) {
      auto rune = std::make_shared<runeData>(runeData{entry});
      rune->plan = number;
      worn.put(rune->index, rune);
    }
    if (plan["red"].toBool()) u.runeEquipedRedpoint.insert(number);
  }
}

void runesChanged(const Value& c) {
  const bool isDraw = c["process"].toInt() == PROCESS_ITEM;
  for (Value entry : c["list"].items()) {
    // Looked up before the put below, since afterwards the id would always be known and no rune
    // would count as new.
    const auto known = state().runeBackpack[entry["id"].toInt()];
    // The former rune is passed along so that the named fields can be completed when an update
    // brings only some of them.
    auto rune = std::make_shared<runeData>(
        runeData{completed(entry, known, {"defId", "glv", "aptPro", "apt", "star", "fight"})});
    rune->isnew = !known;
    state().runeBackpack.put(rune->id, rune);
    // The drawing animation gets this same list, so each entry must carry its cfgId before the
    // request at the end.
    if (isDraw) entry.set("cfgId", entry["defId"]);
  }
  if (isDraw) host().ask(Ask::playCardDrawAnim, c["list"]);
}

void runePool(const Value& c) {
  constexpr int64_t normal = 1;
  // Searches with another id are ignored and leave the stored one alone.
  if (c["id"].toInt() != normal) return;
  read(state().runeNormalSearch, c);
}

// ---- warships

void putTech(const Value& row, int64_t exp) {
  // Kept by type and then by order, so a higher level takes the place of the lower one in the same
  // slot. Without a configuration row nothing is stored.
  if (row)
    state().Warship_Tech[row["type"].toInt()].put(
        row["order"].toInt(), std::make_shared<warshipTechData>(warshipTechData{row, exp}));
}

void techLevel(const Value& entry) {
  putTech(cfgStore().row(CfgType::SHIP_TECH, entry["defId"]), entry["exp"].toInt());
}

// Lays the ground: each technology at level 0 with no experience, so those that the server does
// not name are there too.
void initWarshipTech() {
  state().Warship_Tech.clear();
  for (const Value& row : cfgStore()[CfgType::SHIP_TECH].items())
    if (row["level"].toInt() == 0) putTech(row, 0);
}

void ships(const Value& c) {
  // Must come before the loop, which puts the levels reached over the level 0 entries; the other
  // way round they would be lost.
  initWarshipTech();
  for (const Value& ship : c["list"].items())
    for (const Value& tech : ship["tech"].items()) techLevel(tech);
}

void shipChanged(const Value& c) {
  auto& ships = state().warshipData;
  // Only the ship of the latest message can be new, so the mark is taken from all the others
  // first.
  for (const auto& ship : ships.all()) ship->isNew = false;
  // Read before the new ship is put, for the new mark and for completing the fields that are not
  // sent.
  const auto known = ships[c["type"].toInt()];
  auto ship = std::make_shared<shipData>(
      completed(c, known, {"defId", "skills", "exp", "endure", "staus", "overfull"}));
  ship->isNew = !known;
  ships.put(ship->type, ship);
}

// ---- expeditions

void sail(double, bool) {
  bool isOver = false;
  for (const auto& task : writable(state().shipSailData)->taskData.all()) {
    // Voyages already finished are skipped, so each is announced once and not at every tick.
    if (task->taskStatus != shipTaskData::sailing) continue;
    if (task->leftTime.left() > 0) continue;
    // The former status is kept beside the new one, so the change from sailing to finished can be
    // seen.
    task->taskStatusOld = std::exchange(task->taskStatus, shipTaskData::finished);
    isOver = true;
  }
  // Asked once for a tick, however many voyages ended in it.
  if (isOver) host().ask(Ask::voyagesOver);
}

void expeditions(const Value&) {
  // The message can come again, for example after signing in anew; without the stop a second timer
  // would run beside the first.
  engine().timers.stopNamed("shipSailTimer");
  engine().timers.every(1, -1, userDataModel().own(sail), "shipSailTimer");
}

void expeditionChanged(const Value& c) {
  auto& tasks = writable(state().shipSailData)->taskData;
  auto task = std::make_shared<shipTaskData>(shipTaskData{c});
  // For a known voyage, the ship and the time left are carried over when `sd` or `tm` is missing,
  // and its last status is remembered. An unknown one is stored as it came.
  if (auto before = tasks[task->taskId]) {
    task->taskStatusOld = before->taskStatus;
    if (!c.has("sd")) task->shipId = before->shipId;
    if (!c.has("tm")) task->leftTime = before->leftTime;
  }
  tasks.put(task->taskId, task);
}

}  // namespace

// Starts with an empty record, because the expedition steps write through it without asking
// whether it is there.
RuneState::RuneState() : shipSailData(std::make_shared<ShipSailData>()) {}

// Reads the skills from the record's content, as `entry` has been moved from by then. They are
// placed by the order in their configuration row; a skill without a row is left out.
shipData::shipData(Value entry) : defData(std::move(entry)) {
  for (const Value& skill : c["skills"].items())
    if (const Value& row = cfgStore().row(CfgType::SHIP_SKILL, skill["defId"]))
      skills[row["order"].toInt()] = row;
}

// Part of a second is dropped before the price is worked out: 90500 milliseconds left count as 90
// seconds.
int64_t shipTaskData::tprice() const {
  const int64_t seconds = leftTime.left() / 1000;
  return gemsToReturn(getGemPrice(PRICE_BUILD_TIME, double(seconds)), seconds);
}

void chooseShip(int64_t type) { state().curSelectShipType = type; }
void seeRune(int64_t id) {
  if (const auto rune = state().runeBackpack[id]) rune->isnew = false;
}
// True only if the plan had a point, so a second call for the same plan gives false.
bool seeRunePlan(int64_t plan) { return state().runeEquipedRedpoint.erase(plan) > 0; }

// An unknown type gets an empty entry. The reference points into the state and must not be held
// over a MSG_WARSHIP_INIT, which clears the table.
const ById<warshipTechData>& shipTechs(int64_t type) { return state().Warship_Tech[type]; }

// In both init messages the old content is dealt with first: the backpack is emptied before the
// merge, and the technologies are reset before the levels are put in.
Rules runeRules() {
  return {
      {MsgType::RUNE_INFO, wornRunes},
      {MsgType::RUNE_BACKPACK, beginAnew(&U::runeBackpack), merge(&U::runeBackpack, "list", "id")},
      {MsgType::RUNE_UPDATE, runesChanged},
      {MsgType::RUNE_REMOVE, remove(&U::runeBackpack, "ids")},
      {MsgType::RUNE_SEARCH_RIGHT_INIT, runePool},
      {MsgType::RUNE_CASE_ACTIVE, copy({{"plan", &U::runeEquipIndex}})},
      {MsgType::RUNE_HANDBOOK_NEW, set(&U::rune_handbook_new, 1)},
      {MsgType::RUNE_HANDBOOK_ACTIVE, set(&U::rune_handbook_new, 0)},
      {MsgType::MSG_RUNE_FIND_GUARD_INIT,
       [](const Value& c) {
         state().Rune_Create_info = {c["free"], c["gem"]};
       }},
      {MsgType::MSG_RUNE_UPDATE_GUARD_LEVEL, copy({{"lv", &U::Rune_Create_info_level}})},

      {MsgType::MSG_WARSHIP_INIT, ships, copy({{"resource", &U::restoreResType}}),
       merge(&U::warshipData, "list", "type")},
      {MsgType::MSG_WARSHIP_UPDATE, shipChanged},
      {MsgType::MSG_SHIP_TECH_UP, techLevel},

      {MsgType::MSG_SHIP_EXPEDITION_INIT, keep(&U::shipSailData), expeditions},
      {MsgType::MSG_SHIP_EXPEDITION_UPDATE, expeditionChanged},
      {MsgType::NSG_SHIP_EXPEDITION_REWARD,
       [](const Value& c) { writable(state().shipSailData)->taskData.remove(c["id"].toInt()); }},
      {MsgType::MSG_SHIP_EXPEDITION,
       [](const Value& c) { writable(state().shipSailData)->taskTm = c["tm"].toInt(); }},
  };
}
