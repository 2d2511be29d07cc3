/*
 * Keeps the tutorial switched off: the index stays at guide_End, 99, whatever is set or uploaded.
 * So the main guide counts as done, runs() is false, and 99 < 1001 makes the mini game guide off
 * too.
 */
#include "common/Client.h"
#include "task/task.h"

namespace guideHelper {

int64_t getGuideIndex() { return guide_End; }
void setGuideIndex(int64_t) {}
void uploadGuideIndex(int64_t) {}
void nextStepByOpt(bool, Node*) {}
void nextTaskStep(Node*) {}
void resumeGuide() {}
void endGuide() {}
bool isMainGuideDone() { return getGuideIndex() >= guide_End; }
bool isTaskGuideOff() { return getGuideIndex() <= guide_End; }
bool isMiniGameGuideOff() {
  return getGuideIndex() < guideMiniGameFirst || getGuideIndex() >= guideMiniGameFirst_End;
}
bool runs() { return getGuideIndex() != guide_End; }
void showWaitMask() {}
void removeWaitLayer() {}
void pointAt(Node&, bool) {}
void showMiniGameSecondGuide(Node&) {}
void pointAt(Node&, bool) {}
void closeGuide() {}

}  // namespace guideHelper
