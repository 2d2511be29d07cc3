#include "activity/activity.h"

#include "common/placeholder.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"

void openActivityPopups() {
  constexpr std::string_view window = "activityPopupWindow";
  auto& waiting = user().limitTimeActivityPopupList;
  if (waiting.empty() || winMgr::getWindow(window)) return;
  waiting.erase(waiting.begin());
  openPlaceholder(window, "tid08330", openActivityPopups);
}
void openKingRoad() { openPlaceholder("KingRoadActivityView", "tid08133"); }
void openMaze() { openPlaceholder("mazeTreasureLayer", "tid08134"); }
void openSharing() { openPlaceholder("shareView", "tid08135"); }
void openHolyLand(const Value&) { openPlaceholder("holeLandLayer", "tid08200"); }
