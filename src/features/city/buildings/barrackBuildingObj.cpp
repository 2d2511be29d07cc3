#include "city/buildings/barrackBuildingObj.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/winMgr.h"
#include "model/records/soldiers.h"
#include "model/text.h"

void barrackBuildingObj::startTrain(int64_t) {
  winMgr::removeWindowByName("trainLayer");  // which has led to it
  startWork(type() == BUILDING_TYPE_DOOR ? BUILD_STATE_MAKE : BUILD_STATE_TRAIN, [this] { showTraining(); });
}

/// The bar follows one soldier after the other.
void barrackBuildingObj::showTraining() {
  const auto training = user().produceSoldierData[getToftId()];
  if (!training || training->num <= 0) return stopWork();
  const Value& soldier = training->getDef();
  const int64_t bigType = soldier["bigType"].toInt();
  const bool isTrap = bigType < 1 || bigType > 4;
  const double whole = std::max(1.0, double(training->time));
  const double later = training->stype == 1 ? 0 : whole * double(training->num - 1);
  workBar().setIcon(fmt::format("icon_b{}.png", isTrap ? 5 : bigType));
  workBar().show(fmt::format("{} x{}", soldier["name"].toText(), me::formatThousands(double(training->num))),
                 100 - (double(training->countdown.left()) - later) * 100 / whole);
}

void barrackBuildingObj::onUnitTrained() {
  const auto training = user().produceSoldierData[getToftId()];
  if (!training) return;
  constexpr std::string_view sounds[] = {
      soundFiles::MUSIC_EFFECT_CITY_INFANTRY, soundFiles::MUSIC_EFFECT_CITY_SOWAR,
      soundFiles::MUSIC_EFFECT_CITY_SAPPER, soundFiles::MUSIC_EFFECT_CITY_V_SOLDIER};
  const auto sound = size_t(training->getDef()["bigType"].toInt() - 1);
  if (sound < std::size(sounds)) client().sounds.playEffect(sounds[sound]);
  showTraining();
}
