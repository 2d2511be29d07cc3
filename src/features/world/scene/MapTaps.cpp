#include "world/scene/MapTaps.h"

#include "common/Client.h"
#include "common/sound/soundFiles.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/tileButtons.h"
#include "world/actions/tileMenu.h"
#include "world/scene/CityMove.h"

void MapTaps::init() {
  map().ground().onTap = own([this](Tile tile) { onTap(tile); });
  onScene({MsgType::WORLD_THRONE_CREATE}, [this] {
    // The server tells of it after every sign-in as well.
    if (std::exchange(throneAsked_, false) || tileMenuPlace() == THRONE_TILE) openTileMenu(THRONE_TILE);
  });
  // It also tells how a battle there ended, wherever the player looks by then.
  onScene({MsgType::WORLD_FORT_HERO_RANK}, [this] {
    if (std::exchange(trialAsked_, false) || tileMenuPlace() == trial_) openTileMenu(trial_);
  });
  // The fort whose options are open has been taken, or its trial has begun or ended.
  onScene({MsgType::WORLD_FORTRESS_FAMILY_UPDATE, MsgType::WORLD_FORT_HERO_OPEN}, [this](const Value& c) {
    if (const auto open = tileMenuPlace(); open && originOf(*open) == me::tileOf(c)) tap(*open);
  });
}

/// What stands there makes itself heard.
static void playTileSound(const mapCellData& cell) {
  using namespace soundFiles;
  std::string_view sound;
  if (cell.hasBoss()) switch (cfgStore().row(CfgType::BOSS_DATA, cell.bossId)["type"].toInt()) {
      case BOSS_RAIDERS:
        sound = MUSIC_EFFECT_BOSS_JUNTUAN;
        break;
      case BOSS_PACK:
        sound = MUSIC_EFFECT_BOSS_JULONGJUNTUAN;
        break;
      case BOSS_OF_RUNES:
        sound = MUSIC_EFFECT_BOSS_YIJI;
        break;
      case BOSS_BEAST:
      case BOSS_FOR_RALLIES:
        sound = MUSIC_EFFECT_BOSS_KONGLONG;
        break;
    }
  else if (const int64_t type = cell.hasEvent() ? cell.getEventDef()["type"].toInt() : 0;
           type >= 1 && type <= EVENT_BANDITS)
    sound = type == EVENT_BANDITS ? MUSIC_EFFECT_EVENT_MANZU : MUSIC_EFFECT_EVENT_SHANGDUI;
  if (!sound.empty()) client().sounds.playEffect(sound);
}

void MapTaps::onTap(Tile tile) {
  if (map().part<CityMove>().isOpen()) return;
  map().setCursor(tile);
  if (!user().scenePopupsReady) return closeTileMenu();
  if (tileMenuPlace() == tile) return closeTileMenu();
  tap(tile);
  if (const auto cell = getCellData(tile)) playTileSound(*cell);
}

void MapTaps::tap(Tile tile) {
  trialAsked_ = throneAsked_ = false;  // a late answer about another place opens nothing
  const auto cell = getCellData(tile);
  const auto fort = cell ? cell->getFortData() : nullptr;
  const bool isThrone = cell && (cell->pointType == POINT_THRONE || cell->pointType == POINT_THRONE_PART);
  if (fort && fort->famdata && fort->famdata->mine == 1 && fort->start == 1) {
    // Its trial runs, and the options tell how it stands.
    closeTileMenu();
    trial_ = tile;
    trialAsked_ = true;
    const Tile place = fort->getFortPoint();
    sendCommand(build::WORLD_FORT_HERO_RANK(place.x, place.y));
  } else if (isThrone && user().curSceneId == SCENE_WORLD) {
    closeTileMenu();
    throneAsked_ = true;
    sendCommand(build::WORLD_THRONE_CREATE());
  } else {
    openTileMenu(tile);
  }
}
