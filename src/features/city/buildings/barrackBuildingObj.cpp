/*
 * Adds to the base class's display a progress bar for training soldiers or making traps.
 */
#include "city/buildings/barrackBuildingObj.h"

#include <fmt/format.h>

#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"

/// The bar follows one soldier after the other.
void barrackBuildingObj::showWork() {
  buildingObj::showWork();
  const int64_t state = getState();
  if (state != BUILD_STATE_TRAIN && state != BUILD_STATE_MAKE) return;
  const auto training = soldierState().produceSoldierData[getToftId()];
  const Value& soldier = training->getDef();
  const int64_t bigType = soldier["bigType"].toInt();
  // Big types 1 to 4 have icons of their own; all others share number 5.
  const bool isTrap = bigType < 1 || bigType > 4;
  // At least 1, since it is the divisor below.
  const double whole = std::max(1.0, double(training->time));
  // The time that belongs to the soldiers after the present one. With 5 soldiers of 60 each and
  // 270 left, `later` is 240, so 30 of 60 remain and the bar stands at 50. For stype 1 the time
  // counts as a single run.
  const double later = training->stype == 1 ? 0 : whole * double(training->num - 1);
  workBar().setIcon(fmt::format("icon_b{}.png", isTrap ? 5 : bigType));
  workBar().show(fmt::format("{} x{}", soldier["name"].toText(), me::formatThousands(training->num)),
                 100 - (double(training->countdown.left()) - later) * 100 / whole);
}
