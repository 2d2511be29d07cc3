#include "common/placeholder.h"
#include "task/task.h"

void openTasks() { openPlaceholder("TaskView", "tid08147"); }
void openChapterTasks() { openPlaceholder("taskCaphterLayer", "tid08148"); }
void openWorldTasks() { openPlaceholder("serverTaskLayer", "tid08149"); }
void goToTask(const Value&) { openPlaceholder("taskJumpHelper", "tid08147"); }
