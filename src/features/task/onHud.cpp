/*
 * Keeps the task widgets of the HUD in step with the task state and answers taps on them. A
 * refresh rewrites the hint count, the chapter's line and the advised task from taskState(), and
 * the advised task is shown only after the last chapter has been claimed. Taps read the state
 * again, then either send a claim request or hand a row to goToTask. A separate periodic check
 * points an idle new player at the chapter's line.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/notices/guideView.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/winMgr.h"
#include "engine/ui/Text.h"
#include "hud/Hud.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/state/tasks.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/tasks.h"
#include "task/task.h"

namespace {

/// How many tasks are done, the chapter's next one, and after the last chapter one that the player is advised
/// to do.
class TasksOnHud final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override;
  void onSecond() override { checkIdleGuideHint(); }
  void refresh();
  void updateTaskHint();
  void refreshChapterTask();
  void refreshCommendTask();
  void showTask(std::string_view label, const std::string& text, bool complete);
  /// A new lord who does nothing for a while is shown his chapter's task.
  void checkIdleGuideHint();

  int64_t hintedSince_ = 0;  // the touch after which he was
};

void TasksOnHud::init() {
  shows([this] { refresh(); });
  // The button carries only a task id in its tag, set by refreshCommendTask, and the task is
  // looked up at the tap. One that has left the list since then does nothing.
  scene().part<Hud>().bind("commend", [](Node& button) {
    const auto task = taskState().taskList[button.tag];
    if (!task) return;
    if (task->progress >= taskData::completeAble) return request(build::TASK_COMPLETE(task->id, {}));
    goToTask(task->getDef());
  });
}

void TasksOnHud::refresh() {
  updateTaskHint();
  refreshChapterTask();
  refreshCommendTask();
}

void TasksOnHud::updateTaskHint() {
  const auto complete = std::ranges::count_if(taskState().taskList, [](const auto& task) {
    return isInTaskList(task.second->getDef()["type"].toInt()) &&
           task.second->progress == taskData::completeAble;
  });
  widget("task_hint_bg").setVisible(complete > 0);
  setText("task_Hint_num", std::to_string(complete));
  // New lords are shown the button even without one.
  widget("ArmatureNode_task").setVisible(complete > 0 || getCenterLevel() < 3);
}

void TasksOnHud::showTask(std::string_view label, const std::string& text, bool complete) {
  constexpr int width = 25;
  auto& shown = widget<Text>(label);
  shown.setText(cutTextWidth(text, width));
  shown.setColor(complete ? Color{134, 221, 111} : Color{254, 239, 193});
}

// A claimed chapter with a next id is only a pause between two chapters, so both conditions are
// needed.
bool areChaptersOver() {
  const Value& chapter = taskState().taskCaphterDataTitle;
  return chapter["status"].toInt() == CHAPTER_CLAIMED && chapter["nextId"].toInt() == 0;
}

void TasksOnHud::refreshChapterTask() {
  const Value& chapter = taskState().taskCaphterDataTitle;
  if (!chapter) return;
  const int64_t status = chapter["status"].toInt();
  const bool shown = status != CHAPTER_NONE && !areChaptersOver();
  Node& button = widget("Image_taskCaphter_bg");
  button.setVisible(shown);
  widget("Image_TaskCaphter_process").setVisible(shown);
  // The chapter's button is hidden by now, so the task button takes its place.
  if (areChaptersOver()) widget("taskBtn").setPosition(button.position());

  const Value task = getCurChapterTask();
  // A claimed chapter is never complete here, whatever its tasks still say.
  const bool complete =
      status == CHAPTER_READY || (status != CHAPTER_CLAIMED && task["status"].toInt() == CHAPTER_READY);
  widget("Image_caphter_complete").setVisible(complete);
  if (status == CHAPTER_CLAIMED) {
    const Value& next = cfgStore().row(CfgType::CAPHTER_TITLE, chapter["nextId"].toInt());
    if (next)
      showTask("Text_taskCaphter_process", formatText("nextAtTownCentre"_text, next["centerLevel"]), false);
  } else if (status == CHAPTER_READY) {
    showTask("Text_taskCaphter_process", "claimYourReward"_text, true);
  } else if (task) {
    // A task at 3 of 5 reads as its goal followed by "[3/5]".
    showTask(
        "Text_taskCaphter_process",
        fmt::format("{} [{}/{}]", cfgStore().row(CfgType::CAPHTER_TASK, task["id"].toInt())["gole"].toText(),
                    task["value"].toInt(), task["maxValue"].toInt()),
        complete);
  }

  const auto claimable = std::ranges::count_if(taskState().taskCaphterData.items(), [](const Value& t) {
    return t["status"].toInt() == CHAPTER_READY;
  });
  // Once the chapter is claimed, tasks still marked ready no longer count. A ready chapter without
  // ready tasks shows the red point with an empty number.
  const int64_t count = status == CHAPTER_CLAIMED ? 0 : claimable;
  widgetBelow(button, "redpoint").setVisible(status == CHAPTER_READY || count > 0);
  widgetBelow(button, "ArmatureNode_taskCaphter").setVisible(status == CHAPTER_READY || count > 0);
  setText("caphter_Hint_num", count > 0 ? std::to_string(count) : "");
}

void TasksOnHud::refreshCommendTask() {
  auto task = pickCommendTask();
  // Advises the picked task only if the one advised so far is no longer in the list, so an
  // unfinished advice isn't replaced at each refresh.
  if (task && !taskState().taskList[taskState().commendTaskId]) adviseTask(task->id);
  // Another one is advised once it can be claimed.
  if (task && task->progress < taskData::completeAble) task = taskState().taskList[taskState().commendTaskId];
  Node& button = widget("commend");
  // It stays until it is claimed: the choice among several is by chance.
  const auto shown = taskState().taskList[button.tag];
  // The tag still holds the id from the previous refresh, so this must run before the tag is
  // overwritten below.
  if (shown && shown->progress >= taskData::completeAble) task = shown;
  button.setVisible(task && areChaptersOver());
  if (!task) return;
  button.tag = task->id;
  const bool complete = task->progress >= taskData::completeAble;
  showTask("taskTitle", Markup::plain(task->getDef()["gole"].toText()), complete);
  widget("taskCompleteFlag").setVisible(complete);
}

void TasksOnHud::checkIdleGuideHint() {
  constexpr int64_t idleMs = 6000, grownCity = 6;
  Node& task = widget("Image_TaskCaphter_process");
  const int64_t lastTouch = client().lastTouch;
  // One hint per touch: after a touch at 10000 ms, the hint can come from 16001 on, and then not
  // again until lastTouch changes. The visibility test relies on refreshChapterTask, which hides
  // this widget when there is no chapter to go on with.
  if (lastTouch == hintedSince_ || me::nowMs() - lastTouch <= idleMs || getCenterLevel() >= grownCity ||
      !task.visible() || winMgr::isAnyOpen())
    return;
  hintedSince_ = lastTouch;
  hintAt(task);
}

// ---------------------------------------------------------------- buttons

/// The chapter's reward, the reward of a task, the way to one, or to what opens the next chapter.
void goOnWithChapter() {
  const int64_t status = taskState().taskCaphterDataTitle["status"].toInt();
  if (status == CHAPTER_READY) return request(build::TASK_CAPHTER_GET_TITLE());
  // The next chapter waits for a higher town centre, so a row is made up with the one field that
  // goToTask reads.
  if (status == CHAPTER_CLAIMED) return goToTask(Value::table({{"comConType", "upBuilding:center"}}));
  const Value task = getCurChapterTask();
  // Claiming comes before the jump, or a finished task would send the player off to do it again.
  if (task["status"].toInt() == CHAPTER_READY) return request(build::TASK_CAPHTER_GET_TASK(task["id"]));
  if (task) goToTask(cfgStore().row(CfgType::CAPHTER_TASK, task["id"].toInt()));
}

constexpr HudButton buttons[] = {{"taskBtn", openTasks},
                                 {"taskCaphterBtn", openChapterTasks},
                                 {"Image_TaskCaphter_process", goOnWithChapter},
                                 {"serverTaskBtn", openWorldTasks, true}};

const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.scene().add<TasksOnHud>();
});

}  // namespace
