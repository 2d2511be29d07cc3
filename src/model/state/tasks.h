#pragma once

#include <set>

#include "model/ById.h"
#include "protocol/Value.h"

struct taskData;

/// Tasks, chapters and function buttons.
struct TaskState {
  ById<taskData> taskList;
  int64_t commendTaskId = 0;  // what the player is advised to do next

  Value taskCaphterDataTitle;  // the chapter: id, status (a ChapterStatus), nextId (0: the last)
  Value taskCaphterData;       // list of its tasks: id, status (the same), value, maxValue
  Value serverTaskList;        // tasks of the whole server; its `list` has the tabs

  int64_t guideIndex = 99;  // how far the tutorial has come, see model/guide.h
  bool guideNeed = true;    // false: it could not go on, and rests until the next start

  std::set<int64_t> newBtnIDs;  // functions that are open, each a ButtonId
  int64_t unlock_func_id = 0;
};
const TaskState& taskState();

/// The player may use it from now on; a ButtonId.
void openFunction(int64_t button);
void adviseTask(int64_t id);
