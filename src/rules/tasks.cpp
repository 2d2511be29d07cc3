/*
 * Chooses the chapter task and the advised task from the player's task state, without changing it.
 */
#include "rules/tasks.h"

#include <algorithm>
#include <random>

#include "engine/core/Engine.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/state/tasks.h"

Value getCurChapterTask() {
  // The status is the outer loop, so a ready chapter wins even if a running one stands before it.
  for (const ChapterStatus status : {CHAPTER_READY, CHAPTER_RUNS})
    for (const Value& task : taskState().taskCaphterData.items())
      if (task["status"].toInt() == status) return task;
  return {};
}

std::shared_ptr<const taskData> pickCommendTask() {
  const auto centre = buildingState().centerBuild;
  if (!centre) return nullptr;
  std::vector<std::shared_ptr<const taskData>> complete, others;
  for (const auto& [id, task] : taskState().taskList) {
    if (isInTaskList(task->getDef()["type"].toInt()))
      (task->progress >= taskData::completeAble ? complete : others).push_back(task);
  }
  // One completed task is enough to push all unfinished ones out of the choice.
  const auto& tasks = complete.empty() ? others : complete;
  if (tasks.empty()) return nullptr;
  // From level 10 the choice is random, so two calls may differ; below it the highest `sortid`
  // wins. The check for an empty list must come first, or `size() - 1` would wrap around.
  if (centre->getDef()["level"].toInt() >= 10) {
    std::uniform_int_distribution<size_t> any(0, tasks.size() - 1);
    return tasks[any(engine().random)];
  }
  return *std::ranges::max_element(tasks, {},
                                   [](const auto& task) { return task->getDef()["sortid"].toInt(); });
}
