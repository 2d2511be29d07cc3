// Goals of the whole world.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

class ScrollView;
class View;

/// `process` of a goal.
enum WorldTaskPhase : int64_t { NOT_OPEN = 0, RUNNING = 1, REACHED = 2, ENDED = 3 };

/// All about one of them. `task`: an entry of WORLD_TASK_LIST.
void openWorldTask(const Value& task);

/// The road from level to level of the town centre. `steps`: the list of WORLD_TASK_LIST of kind 2.
void showGrowWay(View& window, ScrollView& road, const Value& steps);
