/*
 * Opens placeholder windows for the menus of buildings and spots. Both go by one window name,
 * which closeBuildingMenu uses to remove them.
 */
#include "city/buildings/optionMenu.h"

#include "common/placeholder.h"
#include "common/winMgr.h"

void openBuildingMenu(buildingObj&, std::string_view) { openPlaceholder("buildingOptMenuLayer", "tid93320"); }
void closeBuildingMenu() { winMgr::removeWindowByName("buildingOptMenuLayer"); }
void openSpotMenu(resMoudle&, Callback<void(std::string_view)>) {
  openPlaceholder("buildingOptMenuLayer", "tid08181");
}
