// Which task the player is shown first.
#pragma once

#include <memory>

#include "model/records/tasks.h"

/// The task of the chapter to show: one to be claimed, else one that runs; nothing if there is none.
Value getCurChapterTask();
/// The task that the player is advised to do; null without a city or a task.
std::shared_ptr<const taskData> pickCommendTask();
