/*
 * Answers the HUD's questions by reading user() and the table rows anew at each call, with nothing
 * cached. Most answers are simple yes or no conditions, and missing records count as no. The offer
 * to bind the account is the one with a memory: hideGoogleBindBtn stores a key for the level
 * reached, and showGoogleBindBtn stays false while that key has a value.
 */
#include "hud/hudQueries.h"

#include <set>

#include "common/Client.h"
#include "common/me.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/records/items.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/records/techs.h"
#include "model/text.h"
#include "protocol/codes.h"

// The status is the outer loop, so a later task with status 2 wins over an earlier one with status
// 1. Within a status the first task is taken.
Value getCurChapterTask() {
  for (const int64_t status : {2, 1})
    for (const Value& task : user().taskCaphterData.items())
      if (task["status"].toInt() == status) return task;
  return {};
}

// Only types 1 to 3 are considered, and completed tasks push out all others. Below level 10 of the
// centre the highest `sortid` wins. From level 10 on the choice is random, so two calls in a row
// may return different tasks.
std::shared_ptr<taskData> pickCommendTask() {
  const auto centre = user().centerBuild;
  if (!centre) return nullptr;
  std::vector<std::shared_ptr<taskData>> complete, others;
  for (const auto& [id, task] : user().taskList) {
    const int64_t type = task->getDef()["type"].toInt();
    if (type >= 1 && type <= 3)
      (task->progress >= taskData::completeAble ? complete : others).push_back(task);
  }
  const auto& tasks = complete.empty() ? others : complete;
  if (tasks.empty()) return nullptr;
  // The draw counts from 1, hence the - 1 for the index. The list can't be empty here.
  if (centre->getDef()["level"].toInt() >= 10) return tasks[size_t(me::randomInt(int64_t(tasks.size()))) - 1];
  return *std::ranges::max_element(tasks, {},
                                   [](const auto& task) { return task->getDef()["sortid"].toInt(); });
}

int64_t countArmySoldiers() {
  constexpr int64_t traps = 99;
  int64_t count = 0;
  for (const auto& [id, soldier] : user().soldierData)
    if (soldier->getDef()["bigType"].toInt() != traps) count += soldier->num;
  return count;
}

// A technology counts when its `techid` lies within 22001 to 22005, both included, and its status
// is neither TECH_TECHING nor TECH_UNUSED.
bool hasStudiedTech22() {
  constexpr int64_t first = 22001, last = 22005;
  return std::ranges::any_of(user().techServerDatas, [](const auto& entry) {
    const int64_t techid = entry.second->getDef()["techid"].toInt(), status = entry.second->lockStatus;
    return techid >= first && techid <= last && status != TECH_TECHING && status != TECH_UNUSED;
  });
}

bool isRallyCalled() {
  const convergeHint& rallies = user().allianceConvergeHint;
  // Without an alliance the hint is disregarded, whatever counts it holds.
  return user().familyUid > 0 && rallies.attack + rallies.defener > 0;
}

// The type must match a name in full; an unlisted one gives JOB_NONE. JOB_COLLECTER and
// JOB_BUILDER are not given to any building here.
WorkerJob getJobTypeOfBuilding(std::string_view type) {
  constexpr std::pair<std::string_view, WorkerJob> jobs[] = {
      {"food", JOB_FARMER},    {"lumber", JOB_TIMBERJACK}, {"stone", JOB_HEWER},    {"barrack", JOB_MILITARY},
      {"range", JOB_MILITARY}, {"horse", JOB_MILITARY},    {"siege", JOB_MILITARY}, {"wonder", JOB_MILITARY},
      {"door", JOB_MILITARY},  {"blacksmith", JOB_TECH},   {"castle", JOB_TECH},    {"college", JOB_TECH}};
  const auto job = std::ranges::find(jobs, type, &std::pair<std::string_view, WorkerJob>::first);
  return job == std::end(jobs) ? JOB_NONE : job->second;
}

bool isRuneFreeSearchReady() {
  const auto& search = user().runeNormalSearch;
  return search && search->freeTime.left() == 0 && search->free != search->freeNum;
}

bool hasFreeRuneSlot() {
  constexpr size_t slots = 4;
  constexpr int64_t material = 99;
  const auto worn = user().runeEquiped.find(user().runeEquipIndex);
  // A plan without an entry has all its slots empty. With three runes worn, one more in the
  // backpack is enough; materials there don't count.
  return (worn == user().runeEquiped.end() || worn->second.size() < slots) &&
         std::ranges::any_of(user().runeBackpack, [](const auto& entry) {
           return entry.second->getDef()["type"].toInt() != material;
         });
}

bool isTaxLeft() {
  const Value& tax = user().taxInfo;
  return tax["newFreeCount"].toInt() + tax["newPayCount"].toInt() < tax["maxCount"].toInt();
}

bool hasNewItemOfUseType130() {
  return std::ranges::any_of(user().pkg, [](const auto& entry) {
    return entry.second->redPoint && entry.second->getDef()["useType"].toInt() == 130;
  });
}

// Gathers the item ids that the CITY_SKIN rows list, then looks for one of them in the backpack
// with a red point. Ids are compared as text, since the rows hold them as a comma-separated list.
bool skinsHaveRedPoint(const ById<skinData>& skins) {
  std::set<std::string> items;
  for (const auto& [id, skin] : skins)
    for (std::string_view item :
         me::splitStr(cfgStore().row(CfgType::CITY_SKIN, skin->id)["item"].text(), ','))
      items.emplace(item);
  return std::ranges::any_of(user().pkg, [&](const auto& entry) {
    return entry.second->redPoint && items.contains(std::to_string(entry.second->defId));
  });
}

/// Where it is kept that the player has seen the latest offer; empty before the first one.
static std::string bindingOfferKey() {
  const int64_t level = user().centerBuild ? user().centerBuild->getDef()["level"].toInt() : 0;
  // The highest threshold reached becomes part of the key. With thresholds "5,10", levels 5 to 9
  // share a key ending in _5, and level 10 starts a new one, so the offer comes back once.
  int64_t reached = 0;
  for (std::string_view threshold : me::splitStr(cfgStore().row(CfgType::CFG_CONST, 75)["data"].text(), ','))
    if (const int64_t needed = Value(threshold).toInt(); needed <= level) reached = std::max(reached, needed);
  return reached ? "google_bind_mainui_btn_" + std::to_string(user().uid) + "_" + std::to_string(reached)
                 : "";
}

bool showGoogleBindBtn() {
  const int64_t scene = user().curSceneId;
  if (user().bindingReward || (scene != SCENE_CITY && scene != SCENE_WORLD)) return false;
  const std::string key = bindingOfferKey();
  return !key.empty() && client().store.text(key).empty();
}

void hideGoogleBindBtn() {
  const std::string key = bindingOfferKey();
  if (key.empty()) return;
  client().store.set(key, "1");
  client().store.flush();
  // Posted after the key is stored, so that a listener asking showGoogleBindBtn gets false.
  client().events.post("bindingOffered", {});
}

Value getLanguageRow(int64_t id) {
  if (id != 0) return cfgStore().row(CfgType::LANGUAGE, id);
  // Id 0 is not looked up in the table; this row is made up with fields of its own, its name taken
  // from the texts.
  return Value::table(
      {{"id", 0}, {"logo", "0"}, {"sorting", 0}, {"languageList", host().text("tid94072"_text)}});
}
