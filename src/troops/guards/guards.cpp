/*
 * Moves the guards' tutorial on by one step, but only from the step named: step 2 needs index 1303
 * and sets 1304 before nextTaskStep runs.
 */
#include "troops/guards/guards.h"

#include "engine/core/Engine.h"
#include "task/task.h"

void guardGuideFrom(int64_t step) {
  if (guideHelper::getGuideIndex() != guideHelper::guideGuard + step) return;
  guideHelper::setGuideIndex(guideHelper::guideGuard + step + 1);
  guideHelper::nextTaskStep();
}

void guardGuideAfter(int64_t step) {
  engine().timers.after(0, [step] { guardGuideFrom(step); });
}
