/*
 * Answers the HUD's questions from the player's state and the config rows, and changes neither.
 * The functions are independent of each other and work out their answer anew at each call, so
 * nothing here has to be kept up to date.
 */
#include "common/hudQueries.h"

#include "common/me.h"
#include "model/UserDataModel.h"

Value getCurChapterTask() {
  // One pass per status, so a task with status 2 wins even if one with status 1 stands before it.
  for (const int64_t status : {2, 1})
    for (const Value& task : user().taskCaphterData.items())
      if (task["status"].toInt() == status) return task;
  return {};
}

std::shared_ptr<taskData> pickCommendTask() {
  const auto centre = user().centerBuild;
  if (!centre) return nullptr;
  std::vector<std::shared_ptr<taskData>> complete, others;
  for (const auto& [id, task] : user().taskList) {
    const int64_t type = task->getDef()["type"].toInt();
    if (type >= 1 && type <= 3)
      (task->progress >= taskData::completeAble ? complete : others).push_back(task);
  }
  // Tasks that can be completed push out the others altogether.
  const auto& tasks = complete.empty() ? others : complete;
  if (tasks.empty()) return nullptr;
  // randomInt counts from 1, hence the minus one: three tasks give 0 to 2. Below level 10 the
  // highest sortid decides.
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

bool isRuneFreeSearchReady() {
  const auto& search = user().runeNormalSearch;
  return search && search->freeTime.left() == 0 &&
         search->free != search->freeNum;
}

bool hasFreeRuneSlot() {
  constexpr size_t slots = 4;
  constexpr int64_t material = 99;
  const auto worn = user().runeEquiped.find(user().runeEquipIndex);
  // A plan without an entry counts as one whose slots are all empty.
  return (worn == user().runeEquiped.end() || worn->second.size() < slots) &&
         std::ranges::any_of(user().runeBackpack, [](const auto& entry) {
           return entry.second->getDef()["type"].toInt() != material;
         });
}

bool hasNewItemOfUseType130() {
  return std::ranges::any_of(user().pkg, [](const auto& entry) {
    return entry.second->redPoint && entry.second->getDef()["useType"].toInt() == 130;
  });
}

Value getLanguageRow(int64_t id) {
  if (id != 0) return cfgStore().row(CfgType::LANGUAGE, id);
  // Built by hand, so callers can read the same kind of fields as from a row.
  return Value::table({{"id", 0}, {"logo", "0"}, {"sorting", 0}, {"languageList", host().text("tid94072")}});
}
