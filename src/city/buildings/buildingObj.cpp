/*
 * Keeps the plot number and state of a building and finds the row that defines it. Job and record
 * are looked up by plot in the player's state at each call and not kept here, so an answer follows
 * that state without a refresh. The plot is fixed at construction, while setState replaces the
 * state.
 */
#include "city/buildings/buildingObj.h"

#include "city/buildings/buildingFactory.h"

buildingObj::buildingObj(Node& node, cityView& city, int64_t plot) : View(node), city_(city), plot_(plot) {}

const Value& buildingObj::getDef() const {
  // Returned by reference for a plot with neither job nor building, so it has to outlive the call.
  static const Value none;
  // The job comes before the record: during an upgrade or conversion this gives the row of what is
  // being built, not of what stands there.
  if (auto running = job()) return running->getDef();
  if (auto standing = record()) return standing->getDef();
  return none;
}

void buildingObj::init() {}
// Stores the state without redrawing; getState, and with it findBuildingModule, sees the new one
// at once.
void buildingObj::setState(int64_t state, bool) { state_ = state; }
void buildingObj::initBuildForData() {}
void buildingObj::refreshForData() {}
void buildingObj::buildComplete() {}
void buildingObj::upgradeComplete() {}
void buildingObj::changeComplete() {}
void buildingObj::startUpgradeTimer() {}
void buildingObj::startChangeTimer() {}
void buildingObj::resyncTimer() {}
void buildingObj::cancelState() {}
void buildingObj::updateIcon() {}
void buildingObj::updateSkin() {}
void buildingObj::updateBuffAni() {}
void buildingObj::tickSleep() {}
Node& buildingObj::icon() const { return node(); }
void buildingObj::showOptMenu(std::string_view) {}
void buildingObj::handleOpt(std::string_view) {}
void buildingObj::showHelpAllBtn() {}
void buildingObj::hideHelpBtn() {}
void buildingObj::showExpeditionBtn() {}
void buildingObj::hideExpeditionBtn() {}
void buildingObj::showCaptiveBtn() {}
void buildingObj::hideCaptiveBtn() {}
void buildingObj::updateTaxBtn() {}
void buildingObj::openTrainView() {}
void buildingObj::openTreatView() {}
void buildingObj::openReliveView(const Value&) {}
void buildingObj::openLevelUp() {}
void buildingObj::stopWork() {}
double buildingObj::timeLeft() const { return 0; }
double buildingObj::getFreeTime() const { return 0; }
int64_t buildingObj::getQuickGemPrice() const { return 0; }

Made<buildingObj> createBuilding(cityView& city, int64_t plot) {
  return Made<buildingObj>(engine().layouts.load("zb.csb"), city, plot);
}
