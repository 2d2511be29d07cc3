/*
 * Turns server messages into windows, tips and words across the screen. init registers all the
 * handlers once; after that each message is handled by itself, mostly by checking an id or status
 * and opening what belongs to it. Several of these handlers are the second half of a tap on the
 * HUD, where the button merely sends the command and the window opens here. The one thing
 * remembered between messages is whether a task list has come before.
 */
#include "hud/HudWindows.h"

#include "activity/activity.h"
#include "city/city.h"
#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/effects.h"
#include "model/formatText.h"
#include "model/guide.h"
#include "model/records/items.h"
#include "model/records/tasks.h"
#include "rank/rank.h"
#include "task/task.h"
#include "troops/troops.h"

void HudWindows::init() {
  openEvents();
  openGifts();
  tellOfItems();
  showWords();
}

// ---------------------------------------------------------------- windows

/// Advertisements wait for the clouds, and for the end of the tutorial.
static void showLimitTimePopups() {
  // Both the message and cityReady lead here, so a message that comes too early opens nothing and
  // cityReady tries again. Nothing is queued, so a try made during the tutorial is lost.
  if (user().scenePopupsReady && !guideHelper::runs()) openActivityPopups();
}

void HudWindows::openEvents() {
  onScene({MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN}, showLimitTimePopups);
  onEvent("cityReady", [](const Value&) { showLimitTimePopups(); });
  onScene({MsgType::MSG_ACHIEVENMENT_INIT}, openAchievements);
  // The army and hero skill buttons do nothing with the answer themselves; these handlers open
  // their windows.
  onScene({MsgType::CITY_ARMY_INFO}, openArmy);
  onScene({MsgType::WORLD_FORT_HERO_SKILL_LIST}, openHeroSkills);
  onScene(MsgType::WORLD_RANK_LIST, [](const Value& c) {
    // Rankings of these types are left to others, so their answers must not open the general
    // window as well. Type 1, which the rank button asks for, is not among them and opens it.
    static const std::set<int64_t> shownElsewhere{8, 9, 12, 14, 15, 16, 17, 18, 19, 21, 22, 1110};
    if (const int64_t type = c["typeId"].toInt(); !shownElsewhere.contains(type)) openRankings(type);
  });
  onScene(MsgType::SHOP_INIT, [](const Value& c) {
    // Other shops answer with the same message, so the id decides.
    if (c["shopId"].toInt() != SHOP_ELEVEN) return;
    openDiscountShop();
  });
  onScene({MsgType::CROSS_THRONE_OCCUPY}, [] { openThroneResult(false); });
  onScene({MsgType::CROSS_THRONE_END}, [] { openThroneResult(true); });
  onScene(MsgType::FAMILY_NOT_INFOR_HINT, [](const Value& c) {
    constexpr int64_t allianceGone = 562;
    // Matters just while the alliance window is open; with it closed the notice is ignored.
    if (c["alertId"].toInt() != allianceGone || !winMgr::getWindow("allianceview")) return;
    // The callback ignores its argument, so the event is posted whatever the player's answer is.
    client().showConfirm(
        engine().texts.get("tid90122"), [](bool) { client().events.post("allianceview"); }, false);
  });
}

void HudWindows::openGifts() {
  onScene(MsgType::MSG_GIFT_PUSH, [](const Value& c) {
    constexpr int64_t morePower = 2;
    // Any status but 1 is ignored. After that type 2 opens the power upgrade, and every other type
    // falls to the hint about the wounded.
    if (c["status"].toInt() != 1) return;
    c["type"].toInt() == morePower ? openPowerUpgrade(c) : openWoundedHint(c);
  });
  onScene(MsgType::MSG_GIFT_LIST_UPDATE, [](const Value& c) { openPushedGifts(c["list"]); });
  onScene(MsgType::MSG_TIME_GIFT_LIST_UPDATE,
          [](const Value& c) { openTimeGifts(c["list"], c["id"].toInt()); });
}

// ---------------------------------------------------------------- tips

void HudWindows::tellOfItems() {
  // processValue tells why the stack changed. The listed values show a reward, 83 shows a tip, and
  // any other change passes silently.
  onScene({MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE}, [](const Value& c) {
    static const std::set<int64_t> rewards{112, 258, 263, 264, 268};
    constexpr int64_t found = 83;
    const int64_t process = c["processValue"].toInt(), defId = c["iteminfo"]["defId"].toInt();
    const auto stack = user().pkg[c["iteminfo"]["uid"].toInt()];  // there may be others of the same item
    // The message names the stack, but the amount is read from the player's backpack. A stack that
    // is not found there counts as a gain of 0.
    const int64_t gained = stack ? stack->incremental : 0;
    if (rewards.contains(process))
      showRewards({Value::list({Value::list({defId, gained})})});
    else if (process == found && defId)
      showTip(formatText("tid90121", cfgStore().row(CfgType::ETC, defId)["name"].toText(), gained));
  });
  onScene(MsgType::MSG_HURT_SOLIDER_CURE_TIP,
          [](const Value& c) { showTip(formatText("tid90118", c["nm"].toText())); });
}

// ---------------------------------------------------------------- words across the screen

void HudWindows::showWords() {
  // All three messages share one handler, which reads the tasks from "list".
  onScene({MsgType::TASK_LIST, MsgType::TASK_UPDATE, MsgType::TASK_COMPLETE},
          [this](const Value& c) { onTaskList(c["list"]); });
  onScene(MsgType::ROLE_NOTICE, [](const Value& c) {
    static const std::map<int64_t, std::string_view> words{{102, "EFFECT_WORD_RESIST_OK"},
                                                           {103, "EFFECT_WORD_RESIST_FAILURE"},
                                                           {198, "EFFECT_WORD_DEFEAT"},
                                                           {199, "EFFECT_WORD_VICTORY"}};
    // Notices with an id outside the table show no word here.
    if (const auto word = words.find(c["id"].toInt()); word != words.end()) wordEffect(word->second);
  });
}

void HudWindows::onTaskList(const Value& list) {
  // The first list only tells what the player has done before.
  if (!std::exchange(tasksSeen_, true)) return;
  // Stops at the first task that can be completed, so a list with three of them still brings up a
  // single word.
  for (const Value& task : list.items())
    if (task["progress"].toInt() == taskData::completeAble) {
      after(0.6, [] { wordEffect("EFFECT_WORD_TASK", 100); });
      return;
    }
}
