// The kinds of tasks, and how far chapters are.
#pragma once

#include <cstdint>

enum TaskType : int64_t { TASK_ONCE = 1, TASK_DAILY = 3, TASK_OF_WEEK = 4, TASK_OF_DAY = 5 };
/// The others belong to the pass of the holy land.
constexpr bool isInTaskList(int64_t type) { return type >= TASK_ONCE && type <= TASK_DAILY; }

/// Of a chapter, and of each task in it.
enum ChapterStatus : int64_t { CHAPTER_NONE, CHAPTER_RUNS, CHAPTER_READY, CHAPTER_CLAIMED };
