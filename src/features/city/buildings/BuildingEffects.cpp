/*
 * Starts and stops the effects on a building's picture. Buff, fire and sleep are held through weak
 * pointers, by which playOn and stopPlaying tell whether one is there; the level-up effect removes
 * itself when it ends. Sleep is a cycle driven by tickSleep: sleepDelay_ counts down while the
 * building is awake, sleepPlay_ while it sleeps.
 */
#include "city/buildings/BuildingEffects.h"

#include "city/buildings/buildingObj.h"
#include "common/me.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "model/state/soldiers.h"
#include "model/text.h"

/// Adds the effect in the middle of the picture, unless it plays already.
static effectAni& playOn(const buildingObj& building, Weak<effectAni>& effect, std::string_view name) {
  if (!effect) {
    effect = &building.icon().make<effectAni>(name);
    effect->setPosition({building.icon().size().width / 2, building.icon().size().height / 2});
    effect->play();
  }
  return *effect;
}
static void stopPlaying(Weak<effectAni>& effect) {
  // The pointer is not reset here. It has to become empty through the removal, or playOn would not
  // make a new effect.
  if (effect) effect->remove();
}

// ---------------------------------------------------------------- buffs, fire, levels

static bool hasBuff(std::string_view buildingType) {
  for (const auto& [property, buffs] : looksState().Role_Buff)
    for (const auto& [type, buff] : *buffs) {
      const std::string buildings = buff->getDef()["building"].toText();
      // The column is split at commas and compared entry by entry, so a type that is only part of
      // a longer name does not match.
      if (buff->countDown.left() > 0 && std::ranges::count(me::splitStr(buildings, ','), buildingType))
        return true;
    }
  return false;
}

void BuildingEffects::updateBuffAni() {
  if (hasBuff(building_.type()))
    playOn(building_, buff_, "keji_jiesuo").setScale(building_.pictureScale());
  else
    stopPlaying(buff_);
}

void BuildingEffects::setFire(bool on) {
  // For a building other than the centre even setFire(true) ends in stopPlaying.
  if (on && building_.type() == BUILDING_TYPE_CENTER)
    playOn(building_, fire_, "gongji_huo_zhucheng");
  else
    stopPlaying(fire_);
}

void BuildingEffects::playLevelUpAni() {
  auto& effect = building_.icon().make<effectAni>("levelup");
  constexpr double height = 0.67;  // its ring lies on the ground then
  const Size size = building_.icon().size();
  // Both offsets come from the width: on a picture 300 wide the effect sits at 150, 201, however
  // high the picture is.
  effect.setPosition({size.width / 2, size.width * height});
  effect.setScale(building_.pictureScale());
  effect.play("", false);
  effect.onEnd([&effect] { effect.remove(); });
}

// ---------------------------------------------------------------- sleep

bool BuildingEffects::isSleepy() const {
  constexpr std::string_view types[] = {BUILDING_TYPE_BARRACK, BUILDING_TYPE_RANGE,  BUILDING_TYPE_HORSE,
                                        BUILDING_TYPE_SIEGE,   BUILDING_TYPE_CASTLE, BUILDING_TYPE_BLACKSMITH,
                                        BUILDING_TYPE_COLLEGE, BUILDING_TYPE_WONDER};
  const std::string type = building_.type();
  // The listed types can sleep whenever they are idle. The abbey does so only while none of the
  // three soldier lists is empty, and other types never do.
  if (type != BUILDING_TYPE_ABBEY) return std::ranges::count(types, type);
  const SoldierState& u = soldierState();
  return !u.desableSoldiers.empty() && !u.desableSoldiers_c.empty() && !u.desableSoldiers_f.empty();
}

void BuildingEffects::restartSleep() {
  stopPlaying(sleep_);
  // The random delay makes it unlikely that buildings restarted together fall asleep in the same
  // second.
  sleepDelay_ = me::randomInt(10);
}

void BuildingEffects::tickSleep() {
  constexpr int64_t shortest = 5, usual = 10;
  auto someSeconds = [] {
    const int64_t seconds = me::randomInt(20);
    // Draws below 5 become 10, so that no phase is too short: 3 gives 10, while 7 stays 7.
    return seconds < shortest ? usual : seconds;
  };
  if (building_.getState() != BUILD_STATE_NORMAL || !isSleepy()) return stopPlaying(sleep_);
  if (sleep_) {
    // With sleepPlay_ at 7 the effect goes at the seventh tick after it began, and a new delay is
    // drawn.
    if (--sleepPlay_ > 0) return;
    stopPlaying(sleep_);
    sleepDelay_ = someSeconds();
  } else if (--sleepDelay_ <= 0) {
    sleepPlay_ = someSeconds();
    effectAni& effect = playOn(building_, sleep_, "scene_uild_sleep");
    // playOn has put the effect in the middle; this moves it aside.
    effect.setPosition({building_.icon().size().width * 0.4, building_.icon().size().height * 0.6});
    effect.playSleepAni();
  }
}
