/*
 * Opens a placeholder for the task windows, and a popup for a chapter's rewards. Reward and title
 * both hand on playNext, so that the next queued message follows once they have ended.
 */
#include "common/blocks/rewards.h"
#include "common/placeholder.h"
#include "model/UserDataModel.h"
#include "task/task.h"

static void playNext() { userDataModel().playNextMsg(); }

void openTasks() { openPlaceholder("TaskView", "tid08147"); }
void openChapterTasks() {
  openPlaceholder("taskCaphterLayer", "tid08148");
  guideHelper::finishMainGuide();  // its last steps lead through this window
}
void openChapterReward(int64_t, const Value& rewards) { showRewardPopup(rewards, playNext); }
void openChapterTitle(int64_t) { openPlaceholder("taskCaphterAni", "tid08148", playNext); }
void openWorldTasks() { openPlaceholder("serverTaskLayer", "tid08149"); }
void goToTask(const Value&) { openPlaceholder("taskJumpHelper", "tid08147"); }
