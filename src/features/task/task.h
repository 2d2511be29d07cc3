// Tasks, and the tutorial that leads a new player.
#pragma once

#include "protocol/Value.h"

class Node;

void openTasks();
void openChapterTasks();
void openWorldTasks();
/// What a finished chapter brings, then its follower; each goes on with what waits for its end.
/// `rewards` as showRewardPopup takes them.
void openChapterReward(int64_t chapter, const Value& rewards);
void openChapterTitle(int64_t chapter);
/// Brings the player to where a task is done. `row`: of TASK_LIST or CAPHTER_TASK.
void goToTask(const Value& row);

/// Teaches the player, from now on and as long as the scene runs, what src/features/task/lessons/lessons.cpp
/// says.
void startLessons();
