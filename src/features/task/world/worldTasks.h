// Goals of the whole world.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

class ScrollView;
class View;

/// `process` of a goal.
enum WorldTaskPhase : int64_t { NOT_OPEN = 0, RUNNING = 1, REACHED = 2, ENDED = 3 };
/// `status` of its reward, and of that for a step of growth.
enum WorldTaskStatus : int64_t { NOT_YET = 0, CLAIMABLE = 1, CLAIMED = 2 };

/// All about one of them. `task`: an entry of WORLD_TASK_LIST.
void openWorldTask(const Value& task);

inline constexpr int64_t stagesKind = 1;
/// Those of the first kind as a road of stages.
void openWorldStages();

/// The names of those who have reached it.
std::string heroesOfGoal(const Value& task);
/// `tasks`: the list of WORLD_TASK_LIST. Each remembers when its time is up.
void noteWhenTheyEnd(const Value& tasks);
/// The red point of a kind, also at the HUD's button: something can be claimed.
void markWorldTasks(int64_t kind, const Value& tasks);

/// The road from level to level of the town centre. `steps`: the list of WORLD_TASK_LIST of kind 2, which
/// knows of a reward that was claimed before `claimed` is called.
void showGrowWay(View& window, ScrollView& road, const Value& steps, Callback<void()> claimed);
