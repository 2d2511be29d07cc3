// Tasks, chapters and function buttons.
#include "model/records/tasks.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/effects.h"
#include "model/families.h"
#include "model/text.h"

namespace {

using U = State;

// An entry goes into taskList under its own id, so a task already held is replaced and a new one
// is added.
void tasksChanged(const Value& c) {
  for (const Value& entry : c["list"].items()) {
    auto task = std::make_shared<taskData>(taskData{entry});
    state().taskList.put(task->id, task);

    // The flag is set only while it reads 0, so a task that comes again keeps the value it has.
    if (host().ask(Ask::getNewTaskFlag, task->id) == 0) host().ask(Ask::setNewTaskFlag, task->id, 1);
  }
}

/// Its rewards are shown when it is gone already.
void taskCompleted(Value& c) {
  // The definition id has to be copied into the message before the removal, since afterwards the
  // task can't be looked up. With an unknown id the message stays as it came.
  const int64_t id = c["id"].toInt();
  if (const auto task = state().taskList[id]) c.set("defId", task->defId);
  state().taskList.remove(id);
  // The advice must not go on pointing to a task that has left the list; 0 means none.
  if (state().commendTaskId == id) state().commendTaskId = 0;
}

// The list replaces the whole set, so a button that openFunction added earlier stays only if the
// list names it too.
void buttons(const Value& c) {
  state().newBtnIDs.clear();
  for (const Value& id : c["buttonId"].items()) state().newBtnIDs.insert(id.toInt());
  host().ask(Ask::refreshUnlockedButtons);
}

void functionOpened(const Value& c) {
  host().ask(Ask::onFunctionUnlocked, c["id"].toInt());
  openFunction(c["id"].toInt());
}

void chapterTasksChanged(const Value& c) {
  bool isDone = false;
  // Several finished tasks in one message still play the effect just once, and a task that
  // replaceById doesn't accept counts for nothing.
  for (const Value& task : c["list"].items())
    if (replaceById(state().taskCaphterData, task)) isDone |= task["status"].toInt() == CHAPTER_READY;
  if (isDone) playWordEffect("EFFECT_WORD_TASK", 100);
}

/// The rewards, the next chapter and the function that it opens are shown one after the other.
void chapterFinished(const Value& c) {
  auto& queue = userDataModel().msgControlQueue;
  const Value rewards = rewardList({c["items"], parsePairs(c["unlock"].text())});
  // Worked out before anything is queued, because the pushes below would make the queue look busy.
  // Without rewards and with an empty queue, playNextMsg starts the chain here; with rewards or
  // messages already waiting, the new entries are only queued.
  const bool hasRewards = rewards.size() > 0, isNext = !hasRewards && queue.empty();
  if (hasRewards) host().ask(Ask::ChapterRewardView, c["id"].toInt(), rewards);
  if (const Value& chapter = c["openChapter"]) queue.push_back({MsgType::TASK_CAPHTER_OPEN, chapter});
  if (const Value& button = c["openButton"]) queue.push_back({MsgType::OPEN_FUNTION, button});
  if (isNext) userDataModel().playNextMsg();
}

}  // namespace

void openFunction(int64_t button) { state().newBtnIDs.insert(button); }

void adviseTask(int64_t id) { state().commendTaskId = id; }

Rules taskRules() {
  // TASK_CAPHTER_OPEN and OPEN_FUNTION are also the types that chapterFinished queues, so what it
  // queues must carry the `id` that these rules read.
  return {
      {MsgType::TASK_LIST, refill(&U::taskList, "list", "id")},
      {MsgType::TASK_UPDATE, tasksChanged},
      {MsgType::TASK_COMPLETE, taskCompleted},
      {MsgType::TASK_DELETE, remove(&U::taskList, "list")},
      {MsgType::TASK_BUTTON_STATUS, buttons},
      {MsgType::OPEN_FUNTION, functionOpened},
      {MsgType::MSG_UNLOCK_FUNC, copy({{"id", &U::unlock_func_id}})},
      {MsgType::TASK_CAPHTER_TITLE, keep(&U::taskCaphterDataTitle)},
      {MsgType::TASK_CAPHTER_DATA, copy({{"list", &U::taskCaphterData}})},
      {MsgType::TASK_CAPHTER_DATA_UPDATA, chapterTasksChanged},
      {MsgType::TASK_CAPHTER_GET_TITLE, chapterFinished},
      {MsgType::TASK_CAPHTER_OPEN, [](const Value& c) { host().ask(Ask::taskCaphterAni, c["id"].toInt()); }},
      {MsgType::WORLD_TASK_GET,
       [](const Value& c) {
         showRewards({c["items"], parsePairs(c["unlock"].text())});
       }},
      {MsgType::GROW_WAY_GET, [](const Value& c) { showRewards({c["reward"]}); }},
      {MsgType::WORLD_TASK_COMPLETE, [](const Value&) { playWordEffect("EFFECT_WORD_WORLD", 50); }},
      {MsgType::WORLD_TASK_NAME_LIST, keep(&U::serverTaskList)},
  };
}
