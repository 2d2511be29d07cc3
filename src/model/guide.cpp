#include "model/guide.h"

#include <algorithm>

#include "model/Ask.h"
#include "model/Host.h"
#include "model/UserDataModel.h"
#include "protocol/build.h"

namespace guideHelper {

int64_t getGuideIndex() { return user().guideIndex; }

void setGuideIndex(int64_t index) {
  constexpr int64_t nosave = 1;
  user().guideIndex = index;
  sendCommand(build::UPLOAD_GUIDE_INDEX(index, nosave));
}

void uploadGuideIndex(int64_t index) {
  if (index < 0) index = getGuideIndex();
  sendCommand(build::UPLOAD_GUIDE_INDEX(index, {}));
  host().ask(Ask::reportGuideStep, index);
}

bool isMainGuideDone() { return getGuideIndex() >= guide_End; }
bool isTaskGuideOff() { return getGuideIndex() <= guide_End; }
bool isMiniGameGuideOff() {
  return getGuideIndex() < guideMiniGameFirst || getGuideIndex() >= guideMiniGameFirst_End;
}
bool runs() { return user().guideNeed && getGuideIndex() != guide_End; }

bool isGuideTask(int64_t taskId) {
  constexpr int64_t report = 1009, books = 1013, runes = 1367, runeAltar = 1368;
  return std::ranges::count(std::initializer_list<int64_t>{report, books, runes, runeAltar}, taskId) > 0;
}

}  // namespace guideHelper
