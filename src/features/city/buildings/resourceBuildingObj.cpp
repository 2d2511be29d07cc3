/*
 * Runs the harvest cycle of a food, lumber or stone building: a wait, a bobbing button, a tap that
 * orders the harvest, then a new wait. refresh() picks where the cycle is entered, from the job
 * and the amount on record. wait_ holds the running wait; showGainBtn() replaces it, and its end
 * calls startBob(). What differs between the three lies in the table behind kind().
 */
#include "city/buildings/resourceBuildingObj.h"

#include "city/CityWorkers.h"
#include "city/HarvestEffects.h"
#include "city/cityView.h"
#include "common/Client.h"
#include "model/Journey.h"
#include "model/itemQueries.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "rules/storedResources.h"

struct resourceBuildingObj::Kind {
  std::string_view type;
  ResourceKind resource;
  std::string_view picture, sound;
  bool staysUntilReply;  // the button
  std::set<int64_t> CityWorkers::*plots;
};

const resourceBuildingObj::Kind& resourceBuildingObj::kind() const {
  static constexpr Kind kinds[] = {
      {BUILDING_TYPE_FOOD, RES_FOOD, "gongyong_tubiao_liangshi.png", soundFiles::MUSIC_EFFECT_FOOD_HARVEST,
       false, &CityWorkers::foodBuildingToftId},
      {BUILDING_TYPE_LUMBER, RES_WOOD, "gongyong_tubiao_mucai.png", soundFiles::MUSIC_EFFECT_WOOD_HARVEST,
       true, &CityWorkers::woodBuildingToftId},
      {BUILDING_TYPE_STONE, RES_STONE, "gongyong_tubiao_shitou.png", soundFiles::MUSIC_EFFECT_STONE_HAVREST,
       false, &CityWorkers::stoneBuildingToftId},
  };
  const Kind* found = std::ranges::find(kinds, type(), &Kind::type);
  // A type that is not in the table is treated as food.
  return found == std::end(kinds) ? kinds[0] : *found;
}

void resourceBuildingObj::init() {
  buildingObj::init();
  widget<Image>("gain_img").setPicture(kind().picture);
  onClick("gainBtn", [this] { harvest(); });
}

void resourceBuildingObj::refresh() {
  buildingObj::refresh();
  (city().part<CityWorkers>().*kind().plots).insert(getToftId());
  if (job()) stopBob();  // also where the order went out before the output was known
  const auto standing = record();
  if (!job() && standing && standing->data.toNumber() > 0)
    startBob();
  else
    showGainBtn();
}

void resourceBuildingObj::showGainBtn() {
  hideGainBtn();
  // Up to level 2 the wait takes 60 seconds, from level 3 on 30.
  const double seconds = getDef()["level"].toInt() <= 2 ? 60 : 30;
  if (!job()) wait_ = after(seconds, [this] { startBob(); });
}

void resourceBuildingObj::hideGainBtn() { engine().timers.stop(std::exchange(wait_, {})); }

void resourceBuildingObj::harvest() {
  // For food and stone the button goes at once and the wait begins anew; lumber keeps its button
  // until collectResource() does the same.
  if (!kind().staysUntilReply) {
    stopBob();
    showGainBtn();  // the server may refuse
  }
  city().part<HarvestEffects>().pulseResIcon(kind().resource);
  client().sounds.playEffect(kind().sound);
  sendCommand(build::CITY_GET_RESOURCE(getToftId()));
  collect(getToftId());
}

void resourceBuildingObj::collectResource(Callback<void()> done) {
  stopBob();
  showGainBtn();
  done();
}

void resourceBuildingObj::collectBeforeUpgrade() {
  const auto standing = record();
  if (!standing || standing->data.toNumber() <= 0) return;
  // The index is the distance from RES_FOOD, so storedResources has to keep the order of the
  // resource constants, food first.
  const StoredResource& store = storedResources[kind().resource - RES_FOOD];
  if (getItemCount(store.id) >= user().*store.limit) return;  // no room: it stays where it is
  // harvest() leaves lumber's button alone, so it is the stopBob() in here that ends it.
  playHarvestEffect();
  harvest();
}

void resourceBuildingObj::setFullCircleVisible(bool on) {
  Node* ring = gainBtn().find("full");
  if (ring && !on) ring->remove();
  if (ring || !on) return;
  auto& made = gainBtn().make<AnimNode>("circle_ani");
  made.setName("full");
  made.setScale(0.84);
  made.setPins({.offset = {0, 8}});
  made.play();
}

void resourceBuildingObj::playHarvestEffect() {
  stopBob();
  auto& effect = widget("gain").make<AnimNode>("collection_" + type());
  effect.setPins({});
  effect.onEnd([&effect] { effect.remove(); });
  effect.play();
}
