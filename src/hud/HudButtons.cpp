/*
 * Connects the HUD's widgets to the windows they open and the commands they send. A table covers
 * the plain buttons; those with a condition or a state of their own are bound one by one in init.
 * Both ways end in the bind that takes a function, which tidies up the HUD before the tap is
 * carried out. Where a table entry names a command, that is sent first, and the window opens
 * either from the entry itself or from whoever listens for the answer. The red packet panel is
 * also driven by two messages from the client, and shares its state through user().
 */
#include "hud/HudButtons.h"

#include <fmt/format.h>

#include "activity/activity.h"
#include "alliance/alliance.h"
#include "arch/arch.h"
#include "arena/arena.h"
#include "city/city.h"
#include "common/Client.h"
#include "common/effects/hongBaoRain.h"
#include "common/notices/feedback.h"
#include "common/notices/inforBar.h"
#include "common/request.h"
#include "hero/hero.h"
#include "hud/ActivityButtons.h"
#include "hud/HudIndicators.h"
#include "hud/hudQueries.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "mail/mail.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/activities.h"
#include "model/records/items.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/icons.h"
#include "rune/rune.h"
#include "shell/shell.h"
#include "task/task.h"
#include "world/world.h"

namespace {

void recharge() { openActivities(99); }

// Below centre level 10 the tap ends in a tip and nothing is sent. From level 10 on it sends the
// request and opens nothing itself: HudWindows listens for WORLD_RANK_LIST and opens the rankings
// from there.
void openRanks() {
  constexpr int64_t needed = 10, lords = 1;
  if (getCenterLevel() < needed) return showTip(engine().texts.get("tid90112"));
  request(build::WORLD_RANK_LIST(lords));
}

/// The chapter's reward, the reward of a task, or the way to one.
void goOnWithChapter() {
  constexpr int64_t rewardReady = 2;
  // The chapter's own reward goes first: while its status is 2, the tasks below are not looked at.
  if (user().taskCaphterDataTitle["status"].toInt() == rewardReady)
    return request(build::TASK_CAPHTER_GET_TITLE());
  const Value task = getCurChapterTask();
  if (task["status"].toInt() == rewardReady) return request(build::TASK_CAPHTER_GET_TASK(task["id"]));
  // Without a current task this test fails and the tap does nothing.
  if (task) goToTask(cfgStore().row(CfgType::CAPHTER_TASK, task["id"].toInt()));
}

// Lives at namespace scope because bind keeps references to the entries. An entry holds plain
// function pointers, so a call that needs arguments is wrapped in a lambda without captures, as
// with openResources("food") or SHOP_INIT(SHOP_ELEVEN). Entries with awaitAnswer need a listener
// for the message elsewhere: for Image_army, HudWindows opens the army on CITY_ARMY_INFO.
constexpr HudButton buttons[] = {
    // ---- the lord and what he owns
    {"uname", openLord},
    {"userInfoBtn", openLord},
    {"Image_vip_g", openVipView},
    {"allotBtn_land", [] { openLands(); }},
    {"allotBtn_food", [] { openResources("food"); }},
    {"allotBtn_wood", [] { openResources("wood"); }},
    {"allotBtn_stone", [] { openResources("stone"); }},
    {"allotBtn_gold", [] { openResources("gold"); }},
    {"allotBtn_paygem", recharge},
    {"rechargeBtn", recharge},
    {"allotBtn_gem", openGemExchange},
    {"rechargeBtn_0", openGemExchange},

    // ---- places and people
    {"bagBtn", openBackpack},
    {"taskBtn", openTasks},
    {"guildBtn", openAlliance},
    {"Image_army", awaitAnswer, build::CITY_ARMY_INFO},
    {"Button_warning", openWarnings},
    {"Button_Arch", openArchaeology},
    {"Button_relic", [] { openRuneAltar(); }},
    {"Button_relic_search", openRuneSearch},
    {"Button_heroSkill", awaitAnswer, build::WORLD_FORT_HERO_SKILL_LIST},
    {"unlockPrompt", openUnlockPreview},
    {"btn_mini_game", awaitAnswer, build::MINI_GAME_STAGE_INIT},
    {"taskCaphterBtn", openChapterTasks},
    {"Image_TaskCaphter_process", goOnWithChapter},
    {"chat_area", openChat},
    {"Button_weChat", openChat},

    // ---- functions, activities and offers
    {"promotionBtn", [] { openActivities(1); }},
    {"Button_Shop", [] { openActivities(2); }},
    {"btn_activity_group3", [] { openActivities(3); }},
    {"payBtn", [] { openActivities(99); }},
    {"act_btn_firstpay", [] { openActivities(99, ACTIVITY_ID_FIRST_BUY); }},
    {"rank_Btn", openRanks},
    {"popularize_Btn", openSharing, build::POPULARIZE_ONFO_DATA},
    {"serverTaskBtn", openWorldTasks, build::WORLD_TASK_NAME_LIST},
    {"btn_google_bind", openAccountBinding},
    {"Cross_throne", openCrossBattle},
    {"btn_limitGift", awaitAnswer, build::MSG_GIFT_LIST_UPDATE},
    {"btn_limitTimeGift", awaitAnswer, [] { return build::MSG_TIME_GIFT_LIST_UPDATE({}); }},
    {"elevenBtn", awaitAnswer, [] { return build::SHOP_INIT(SHOP_ELEVEN); }},
    {"act_btn_king", openKingRoad},
    {"act_btn_maze", openMaze},
    {"act_btn_citymove", openAllianceCityMove},
    {"act_btn_101", awaitAnswer, build::MSG_HOLELAND_INFO},
};

}  // namespace

void HudButtons::init() {
  bind(buttons);
  // The widget's name is made from the id, so id 65 belongs to "act_btn_65". That one leads to the
  // arena; the others open the activities in group 1, or in group 99 for
  // ACTIVITY_ID_MYSTICAL_SHIP, with the id as the page to show.
  for (const int id : activityBtnIds)
    bind(fmt::format("act_btn_{}", id), [id](Node&) {
      constexpr int arena = 65;
      if (id == arena) return openArena();
      openActivities(id == ACTIVITY_ID_MYSTICAL_SHIP ? 99 : 1, id);
    });
  bind("mailBtn", [this](Node&) {
    openMail();
    // The flag is cleared with the tap itself, without waiting for the server.
    user().mailRedHintOn = false;
    scene().part<HudIndicators>().refreshMarks();
  });
  bind("relicBtn", [this](Node&) { openRuneMenu(); });
  bind("commend", [](Node& button) {
    // The button's tag is the key of the task it currently stands for, so the task is looked up at
    // the tap and not while binding. If there is none under that key, the tap does nothing.
    const auto task = user().taskList[button.tag];
    if (!task) return;
    // From completeAble upwards the tap asks the server to complete the task; below that it takes
    // the player to where the task is done.
    if (task->progress >= taskData::completeAble) return request(build::TASK_COMPLETE(task->id, {}));
    goToTask(task->getDef());
  });

  initRedPackets();
  viewOn<inforBar>(node());
  showChatTicker(widget("Node_chat"));
}

void HudButtons::bind(std::span<const HudButton> buttons) {
  for (const HudButton& what : buttons)
    bind(what.widget, [&what](Node& button) {
      // Without a command the window opens at once and gets an empty answer, as with bagBtn.
      if (!what.ask) return what.open({});
      // The inner lambda refers to the table's entry itself and not to the outer lambda, so the
      // answer may come long after the tap has returned.
      request(what.ask(), [&what](const Value& answer) { what.open(answer); }, {.button = button});
    });
}

/// Whatever a button does, the options over a building close, and the light that drew the player to it goes
/// out.
void HudButtons::bind(std::string_view name, Callback<void(Node&)> tap) {
  // The widget is looked up once, while binding, and the reference is kept for later taps. It
  // therefore has to be in the layout before bind is called and must last as long as the handler.
  onClick(name, [this, tap, &button = widget(name)] {
    host().ask(Ask::hideMenu);
    if (Node* light = button.find("ArmatureNode_Panel")) light->setVisible(false);
    tap(button);
  });
}

/// Runes are made in one place and found in another.
void HudButtons::openRuneMenu() {
  // Both red points are worked out afresh at each opening, since a free search or a free slot may
  // have come or gone since the last one.
  Node& menu = widget("panel_relic_second_btn");
  menu.setVisible(true);
  widget("search_redpoint").setVisible(isRuneFreeSearchReady());
  widget("relic_redpoint").setVisible(hasFreeRuneSlot());
  menu.onTouchOutside([&menu] { menu.setVisible(false); });
}

// ---------------------------------------------------------------- red packets

void HudButtons::initRedPackets() {
  Node& panel = widget("Panel_HongBao");
  // This button sits on the HUD and goes through bind, so the building's options close too. The
  // two buttons below use onClick directly and leave those options alone.
  bind("hongbao_btn", [this, &panel](Node&) {
    user().hongBao_State = 1;
    widget("hongbao_red_hint").setVisible(false);
    showHongBaoRain(panel, true);
  });
  onClick("Button_close", [&panel] {
    user().hongBao_State = 0;
    showHongBaoRain(panel, false);
  });
  onClick("Button_send", [&panel] {
    // The rain is ended before the recharge page opens. Unlike Button_close, this leaves
    // hongBao_State as it was.
    showHongBaoRain(panel, false);
    recharge();
  });
  // The red hint appears in any case, while the rain starts by itself when the message carries a
  // true value. Otherwise the player starts it with hongbao_btn. The handler holds this and the
  // panel, so life() is passed to bind the subscription to this part.
  client().hear(
      Ask::openHongBao,
      [this, &panel](const Value& rains) {
        widget("Image_hongbao_bg").setVisible(false);
        widget("hongbao_red_hint").setVisible(true);
        if (rains.toBool()) showHongBaoRain(panel, true);
        scene().part<ActivityButtons>().layoutActBtns();
      },
      life());
  client().hear(
      Ask::closeHongBao,
      [this, &panel](const Value&) {
        const PlayerData& u = user();
        // A winner without an alliance is shown by name alone; otherwise the text takes the
        // alliance first and the name second.
        setText("Text_hongBao_name", u.hongBao_union.empty()
                                         ? u.hongBao_name
                                         : formatText("tid90120", u.hongBao_union, u.hongBao_name));
        setText("Text_Hongbao_Zhuanshi", std::to_string(u.hongBao_nums));
        widget("Image_hongbao_bg").setVisible(true);
        // Ends the rain with a third argument that the closing by hand does not pass. The result
        // picture, hidden again by the next openHongBao, is made visible just before.
        showHongBaoRain(panel, false, true);
        scene().part<ActivityButtons>().layoutActBtns();
      },
      life());
}
