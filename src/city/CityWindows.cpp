/*
 * Ties server messages to windows, tips and words on the screen. init registers the handlers in
 * four groups, and from then on each message runs its own handler, mostly without regard to the
 * others. Two fields last between messages: era_ holds the age last known, and tasksSeen_ tells
 * whether a task message has come before.
 */
#include "city/CityWindows.h"

#include "activity/activity.h"
#include "alliance/alliance.h"
#include "city/CityBuildings.h"
#include "city/HudValues.h"
#include "city/buildings/buildingObj.h"
#include "city/city.h"
#include "city/cityView.h"
#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/icons.h"
#include "common/notices/feedback.h"
#include "common/text/formatText.h"
#include "common/winMgr.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "model/effects.h"
#include "rank/rank.h"
#include "task/task.h"
#include "troops/troops.h"
#include "world/world.h"

void CityWindows::init() {
  openEvents();
  openGifts();
  tellOfItems();
  showWords();
  // Taken anew with each build of the city, so that checkEraChange compares with the age the
  // player already has and not with the initial 0.
  onBuild(BuildStep::hud, "era", [this] { era_ = getEra(); });
}

// ---------------------------------------------------------------- windows

/// Advertisements wait for the clouds, and for the end of the tutorial.
static void showLimitTimePopups() {
  // Two triggers lead here, the message and "cityReady", because either may come before the other
  // condition is met.
  if (user().scenePopupsReady && !guideHelper::runs()) openActivityPopups();
}

void CityWindows::openEvents() {
  onCity({MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN}, showLimitTimePopups);
  onEvent("cityReady", [](const Value&) { showLimitTimePopups(); });
  onCity({MsgType::MSG_ACHIEVENMENT_INIT}, openAchievements);
  onCity({MsgType::MSG_ADORNMENT_LIST}, openCitySkins);
  onCity({MsgType::CITY_ARMY_INFO}, openArmy);
  onCity(MsgType::CITY_UP_SOLDIER_INIT, openSoldierUpgrade);
  onCity({MsgType::WORLD_FORT_HERO_IDENTIFY_LIST}, openFortIdentify);
  onCity({MsgType::CHECK_MONTH}, openMonthCards);
  onCity(MsgType::CITY_TAX_INFO, [](const Value& c) {
    // With "init" set the message does not open the window.
    if (!c["init"].toBool()) openTaxes(c);
  });
  onCity({MsgType::CROSS_THRONE_OCCUPY}, [] { openThroneResult(false); });
  onCity({MsgType::CROSS_THRONE_END}, [] { openThroneResult(true); });

  onCity(MsgType::FAMILY_REQUEST_LIST, [](const Value& c) {
    const Node& scene = engine().scene();
    // A node with one of these names anywhere in the scene is taken as a sign of an open window.
    // The invitation is then dropped, not kept for later.
    const bool busy = guideHelper::runs() || scene.find("close") || scene.find("Button_cancel");
    if (c["type"].toInt() != 0 && !busy) openAllianceInvitation(c);
  });
  onCity(MsgType::FAMILY_NOT_INFOR_HINT, [](const Value& c) {
    constexpr int64_t allianceGone = 562;
    // Matters only to a player who has the alliance window open.
    if (c["alertId"].toInt() != allianceGone || !winMgr::getWindow("allianceview")) return;
    // The callback ignores the answer, so the window goes either way.
    client().showConfirm(
        engine().texts.get("tid90122"), [](bool) { winMgr::removeWindowByName("allianceview"); }, false);
  });
}

void CityWindows::openGifts() {
  onCity(MsgType::MSG_GIFT_PUSH, [](const Value& c) {
    constexpr int64_t morePower = 2;
    if (c["status"].toInt() != 1) return;
    c["type"].toInt() == morePower ? openPowerUpgrade(c) : openWoundedHint(c);
  });
  onCity(MsgType::MSG_GIFT_LIST_UPDATE, [](const Value& c) { openPushedGifts(c["list"]); });
  onCity(MsgType::MSG_TIME_GIFT_LIST_UPDATE, [](const Value& c) {
    // An empty list opens nothing.
    if (c["list"].size() > 0) openTimeGifts(c["list"], c["id"].toInt());
  });
  onCity({MsgType::ELEVEN_SHOP}, openDiscountShop);
}

// ---------------------------------------------------------------- tips

void CityWindows::tellOfItems() {
  onCity({MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE}, [this](const Value& c) {
    // "processValue" says where the item came from: the listed sources bring up the rewards
    // window, the found one a tip, and the rest pass in silence.
    static const std::set<int64_t> rewards{112, 258, 263, 264, 268};
    constexpr int64_t found = 83;
    const int64_t process = c["processValue"].toInt(), defId = c["iteminfo"]["defId"].toInt();
    // The amount is not read from the message but from the backpack, which must therefore have
    // taken in the change before this handler runs. It stays 0 if no item has that defId.
    int64_t gained = 0;
    for (const auto& [uid, item] : user().pkg)
      if (item->defId == defId) gained = item->incremental;
    if (rewards.contains(process))
      showRewards({Value::list({Value::list({defId, gained})})});
    else if (process == found && defId)
      showTip(formatText("tid90121", cfgStore().row(CfgType::ETC, defId)["name"].toText(), gained));
  });
  onCity(MsgType::MSG_HURT_SOLIDER_CURE_TIP,
         [](const Value& c) { showTip(formatText("tid90118", c["nm"].toText())); });
  onCity(MsgType::FAMILY_HELP_HINT, [this](const Value& c) { showHelpHint(c); });
}

/// Who has helped, and with what.
void CityWindows::showHelpHint(const Value& c) {
  static constexpr std::string_view kinds[] = {"tid90123", "tid90124", "tid90125", "tid90126"};
  // Without a "ptype" the kind is -1, which matches nothing below; the tip still appears, with
  // both parts empty.
  const int64_t kind = c["ptype"].toInt(-1);
  std::string what, where;
  if (kind >= 0 && kind < std::ssize(kinds)) what = engine().texts.get(std::string(kinds[kind]));
  // Kinds 1 and 2 name the building on plot "bid", kind 3 has a fixed text, and kind 0 names no
  // place.
  if (kind == 1 || kind == 2) {
    if (const buildingObj* building = city().part<CityBuildings>().at(c["bid"].toInt()))
      where = building->getDef()["name"].toText();
  } else if (kind == 3) {
    where = engine().texts.get("tid90127");
  }
  showTip(formatText("tid90128", c["name"].toText(), what, where));
}

// ---------------------------------------------------------------- words across the screen

void CityWindows::showWords() {
  onCity({MsgType::TASK_LIST, MsgType::TASK_UPDATE, MsgType::TASK_COMPLETE},
         [this](const Value& c) { onTaskList(c["list"]); });
  onCity(MsgType::CITY_BUILDING_UPLEVEL_FINISH, [this](const Value& c) { checkEraChange(c); });
  onCity(MsgType::ROLE_NOTICE, [](const Value& c) {
    static const std::map<int64_t, std::string_view> words{{102, "EFFECT_WORD_RESIST_OK"},
                                                           {103, "EFFECT_WORD_RESIST_FAILURE"},
                                                           {198, "EFFECT_WORD_DEFEAT"},
                                                           {199, "EFFECT_WORD_VICTORY"}};
    // Notices with other ids show no word.
    if (const auto word = words.find(c["id"].toInt()); word != words.end()) wordEffect(word->second);
  });
}

void CityWindows::onTaskList(const Value& list) {
  // The first list only tells what the player has done before.
  if (!std::exchange(tasksSeen_, true)) return;
  for (const Value& task : list.items())
    if (task["progress"].toInt() == taskData::completeAble) {
      // One word is enough however many tasks are ready, hence the return after the first.
      after(0.6, [] { wordEffect("EFFECT_WORD_TASK", 100); });
      return;
    }
}

/// With the town centre the whole city may enter another age.
void CityWindows::checkEraChange(const Value& c) {
  const auto building = user().building[c["index"].toInt()];
  // Most upgrades end here: another type of building, or a centre that stays within its age.
  if (!building || building->getDef()["type"].text() != BUILDING_TYPE_CENTER || getEra() == era_) return;
  // Set before anything is shown, so that a further message in the same age finds no change.
  era_ = getEra();
  // Handed to openNewEra, which decides when the HUD and the flag take on the new age. The
  // building icons below change without waiting for it.
  const auto hangBanner = own([this] {
    auto& hud = city().part<HudValues>();
    hud.refreshHud();
    hud.setTroopFlag(era_);
  });
  openNewEra(era_, hangBanner);
  // The age concerns the look of every building, not only of the centre that was upgraded.
  city().part<CityBuildings>().each([](buildingObj& one) { one.updateIcon(); });
}
