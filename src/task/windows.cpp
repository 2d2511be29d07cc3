#include "common/placeholder.h"
#include "task/task.h"

void openTasks() { openPlaceholder("TaskView", "tid08147"); }
void openChapterTasks() {
  openPlaceholder("taskCaphterLayer", "tid08148");
  guideHelper::finishMainGuide();  // its last steps lead through this window
}
void openWorldTasks() { openPlaceholder("serverTaskLayer", "tid08149"); }
void goToTask(const Value&) { openPlaceholder("taskJumpHelper", "tid08147"); }
