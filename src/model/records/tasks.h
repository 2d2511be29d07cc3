#pragma once

#include "protocol/Value.h"

/// Tasks, chapters and function buttons.
struct TaskState {
  int64_t unlock_func_id = 0;
};
