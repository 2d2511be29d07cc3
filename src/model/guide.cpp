/*
 * Keeps the step of the tutorial in the state and reports it to the server, with a flag when it is
 * not to be saved.
 */
#include "model/guide.h"

#include "model/Ask.h"
#include "model/Host.h"
#include "model/State.h"
#include "model/UserDataModel.h"
#include "protocol/build.h"

namespace guideHelper {

int64_t getGuideIndex() { return state().guideIndex; }

// The index stays, so the step is not lost.
void restGuide() { state().guideNeed = false; }

void setGuideIndex(int64_t index) {
  constexpr int64_t nosave = 1;
  state().guideIndex = index;
  sendCommand(build::UPLOAD_GUIDE_INDEX(index, nosave));
}

// Does not change the index in the state; setGuideIndex does.
void uploadGuideIndex(int64_t index) {
  if (index < 0) index = getGuideIndex();
  sendCommand(build::UPLOAD_GUIDE_INDEX(index, {}));
  host().ask(Ask::reportGuideStep, index);
}

bool runs() { return state().guideNeed && getGuideIndex() != guide_End; }

bool isNewLord() {
  constexpr int64_t lastStep = 23;
  return getGuideIndex() <= lastStep;
}

}  // namespace guideHelper
