/*
 * Decides what a tap on the HUD does. A table pairs widgets with the functions they open and,
 * where needed, a command to send first; init binds its rows, then the activity buttons by id,
 * then the buttons that need more than a row can say. Taps set up through bind share the same
 * preparation, while explain serves icons that only show a text. The red packets are driven both
 * by taps and by two requests heard from the client, and keep their state in user().
 */
#include "city/HudButtons.h"

#include <fmt/format.h>

#include "activity/activity.h"
#include "alliance/alliance.h"
#include "arch/arch.h"
#include "arena/arena.h"
#include "city/ActivityButtons.h"
#include "city/HudIndicators.h"
#include "city/city.h"
#include "city/cityView.h"
#include "common/Client.h"
#include "common/HudEffects.h"
#include "common/blocks/descTips.h"
#include "common/effects/hongBaoRain.h"
#include "common/hudQueries.h"
#include "common/icons.h"
#include "common/notices/feedback.h"
#include "common/notices/inforBar.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "mail/mail.h"
#include "model/constants.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rune/rune.h"
#include "shell/shell.h"
#include "task/task.h"
#include "world/world.h"

namespace {

/// What a tap opens, with what the server has answered if it was asked before.
class Opening {
 public:
  constexpr Opening(void (*open)()) : plain_(open) {}
  constexpr Opening(void (*open)(const Value& answer)) : filled_(open) {}
  // The unary plus turns a lambda without captures into a function pointer, whose parameters then
  // pick one of the constructors above. A lambda with captures does not compile here.
  template <class F>
  constexpr Opening(F open) : Opening(+open) {}
  void operator()(const Value& answer) const { plain_ ? plain_() : filled_(answer); }

 private:
  // Each constructor sets one of the two and leaves the other null, and the call goes by that.
  void (*plain_)() = nullptr;
  void (*filled_)(const Value&) = nullptr;
};

/// A button that opens a window.
struct HudButton {
  std::string_view widget;
  Opening open;
  // A function and not a finished message, so the command is built at the tap and the table can be
  // constexpr. Null opens the window at once, with an empty answer.
  Message (*ask)() = nullptr;  // a command to send first; the button rests until the answer
};

void recharge() { openActivities(99); }

/// The answer opens the window, whoever has asked for it.
void awaitAnswer() {}

void openRanks() {
  constexpr int64_t needed = 10, lords = 1;
  // At level 9 the player gets a tip, at 10 the rankings.
  if (getCenterLevel() < needed) return showTip(engine().texts.get("tid90112"));
  request(build::WORLD_RANK_LIST(lords), [](const Value&) { openRankings(lords); });
}

/// Who rests in the city; small cities have nothing to show.
void openCamp() {
  constexpr int64_t needed = 6;
  // Only the request is made here; in the city, the handler for CITY_ARMY_INFO in CityWindows
  // opens the window.
  if (getCenterLevel() >= needed) request(build::CITY_ARMY_INFO());
}

void openBooks() {
  static constexpr int64_t firstMenu = 1;
  request(build::BOOK_INIT(firstMenu), [](const Value&) { openArchaeology(firstMenu); });
}

void openChapter() {
  constexpr int64_t pointedAt = 16;
  // The tutorial waits at step 16 for this tap and moves on to 17; at other steps its index stays
  // as it is.
  if (guideHelper::getGuideIndex() == pointedAt) guideHelper::setGuideIndex(pointedAt + 1);
  openChapterTasks();
}

/// The chapter's reward, the reward of a task, or the way to one.
void goOnWithChapter() {
  constexpr int64_t rewardReady = 2;
  // One tap does one thing, in this order: the chapter's reward, the reward of the current task,
  // the way to that task. Without a current task nothing happens.
  if (user().taskCaphterDataTitle["status"].toInt() == rewardReady)
    return request(build::TASK_CAPHTER_GET_TITLE());
  const Value task = getCurChapterTask();
  if (task["status"].toInt() == rewardReady) return request(build::TASK_CAPHTER_GET_TASK(task["id"]));
  if (task) goToTask(cfgStore().row(CfgType::CAPHTER_TASK, task["id"].toInt()));
}

// Rows with awaitAnswer only send their command. The window then comes from a message handler: in
// CityWindows, CITY_ARMY_INFO leads to openArmy and MSG_GIFT_LIST_UPDATE to openPushedGifts.
constexpr HudButton buttons[] = {
    // ---- the lord and what he owns
    {"uname", openLord},
    {"userInfoBtn", openLord},
    {"Image_vip_g", openVipView},
    {"icon_farmer", openAllotment},
    {"allotBtn_land", openLands},
    {"allotBtn_food", [] { openResources("food"); }},
    {"allotBtn_wood", [] { openResources("wood"); }},
    {"allotBtn_stone", [] { openResources("stone"); }},
    {"allotBtn_gold", [] { openResources("gold"); }},
    {"allotBtn_paygem", recharge},
    {"rechargeBtn", recharge},
    {"allotBtn_gem", openGemExchange},
    {"rechargeBtn_0", openGemExchange},

    // ---- the city
    {"bagBtn", openBackpack},
    {"taskBtn", openTasks},
    {"guildBtn", openAlliance},
    {"Button_Troop", awaitAnswer, build::CITY_ARMY_INFO},
    {"Image_army", awaitAnswer, build::CITY_ARMY_INFO},
    {"soldierInfoBtn1", openCamp},
    {"soldierInfoBtn2", openCamp},
    {"soldierInfoBtn3", openCamp},
    {"soldierInfoBtn4", openCamp},
    {"soldierInfoBtn5", openAllotment},
    {"Button_warning", openWarnings},
    {"Button_Arch", openBooks},
    {"Button_relic", [] { openRuneAltar(); }},
    {"Button_relic_search", openRuneSearch},
    {"Button_heroSkill", openHeroSkills, build::WORLD_FORT_HERO_SKILL_LIST},
    {"unlockPrompt", openUnlockPreview},
    {"btn_mini_game", awaitAnswer, build::MINI_GAME_STAGE_INIT},
    {"taskCaphterBtn", openChapter},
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
    {"Cross_throne", openCrossBattle, build::CROSS_SEVER_PROMOTION_LIST},
    {"btn_limitGift", awaitAnswer, build::MSG_GIFT_LIST_UPDATE},
    {"btn_limitTimeGift", awaitAnswer, [] { return build::MSG_TIME_GIFT_LIST_UPDATE({}); }},
    {"elevenBtn",
     [](const Value& c) {
       // Stored first, because openDiscountShop is given no data and the answer would otherwise be
       // lost.
       user().elevenShopInfos = std::make_shared<elevenShopData>(elevenShopData{c});
       openDiscountShop();
     },
     [] { return build::SHOP_INIT(SHOP_ELEVEN); }},
    {"act_btn_king", openKingRoad},
    {"act_btn_maze", openMaze},
    {"act_btn_citymove", openAllianceCityMove},
    {"act_btn_101", awaitAnswer, build::MSG_HOLELAND_INFO},
};

}  // namespace

void HudButtons::init() {
  // The handlers keep references to the rows, which is possible because the table lasts as long as
  // the program.
  for (const HudButton& what : buttons)
    bind(what.widget, [&what](Node& button) {
      if (!what.ask) return what.open({});
      request(what.ask(), [&what](const Value& answer) { what.open(answer); }, {.button = button});
    });
  // The id is part of the widget's name: 65 belongs to "act_btn_65" and opens the arena. The
  // mystical ship opens in group 99, the others in group 1.
  for (const int id : activityBtnIds)
    bind(fmt::format("act_btn_{}", id), [id](Node&) {
      constexpr int arena = 65;
      if (id == arena) return openArena();
      openActivities(id == ACTIVITY_ID_MYSTICAL_SHIP ? 99 : 1, id);
    });
  bind("buildBtn", [this](Node&) {
    openBuildShop();
    // The flag is cleared before refreshMarks, so that the marks are drawn from the new state.
    client().settings.setNewBuildingPageFlag(0, 0);
    city().part<HudIndicators>().refreshMarks();
  });
  bind("mailBtn", [this](Node&) {
    openMail();
    user().mailRedHintOn = false;
    city().part<HudIndicators>().refreshMarks();
  });
  bind("battleBtn", [this](Node&) { goToWorld(); });
  bind("relicBtn", [this](Node&) { openRuneMenu(); });
  bind("commend", [](Node& button) {
    // The button's tag is the key of the task it stands for. The task may be gone by the time of
    // the tap.
    const auto task = user().taskList[button.tag];
    if (!task) return;
    // A task that is ready is handed in; an unfinished one leads the player to where it is done.
    if (task->progress >= taskData::completeAble) return request(build::TASK_COMPLETE(task->id, {}));
    goToTask(task->getDef());
  });

  explain("icon_mergeCountdown", [] { return "tid90111"; });
  explain("icon_protected", [] {
    constexpr std::string_view kinds[] = {"tid90114", "tid90113", "tid90115"};
    // Clamped to the three texts: 0 or less gives "tid90114", 1 gives "tid90113", 2 or more gives
    // "tid90115". The ids do not ascend, so the order of the array matters.
    return kinds[std::clamp<int64_t>(user().protectedType, 0, 2)];
  });
  initRedPackets();
  viewOn<inforBar>(node());
  viewOn<HudEffects>(node());
  showChatTicker(widget("Node_chat"));
}

/// Whatever a button does, the options over a building close, and the light that drew the player to it goes
/// out.
void HudButtons::bind(std::string_view name, Callback<void(Node&)> tap) {
  // The widget is looked up when the tap is bound, and the handler keeps a reference to it, so the
  // node must outlast the handler.
  onClick(name, [tap, &button = widget(name)] {
    host().ask(Ask::hideMenu);
    if (Node* light = button.find("ArmatureNode_Panel")) light->setVisible(false);
    // Last, since the tap may bring up a window or leave the city, and the menu and the light
    // should be gone by then.
    tap(button);
  });
}

// textId is called at each tap, so the text follows the state of that moment. Unlike bind, this
// leaves the options over a building open.
void HudButtons::explain(std::string_view icon, Callback<std::string_view()> textId) {
  onClick(icon, [textId, &tapped = widget(icon)] {
    showDescTips(tapped, engine().texts.get(std::string(textId())));
  });
}

void HudButtons::goToWorld() {
  // The way is open on the main server or with a cross connection that stands. Otherwise a tap
  // asks for authorisation and the player stays in the city; while the connection is being made, a
  // tap does nothing.
  if (user().Cross_Sever_Status == SERVER_MAIN || crossConn.isConnected())
    city().closeClouds([] { openWorldLoading(); });
  else if (!crossConn.isConnecting())
    gameConn.send(build::ACTIVITY_CROSS_APPLY_AUTH(user().cross_id));
}

/// Runes are made in one place and found in another.
void HudButtons::openRuneMenu() {
  Node& menu = widget("panel_relic_second_btn");
  menu.setVisible(true);
  // Both red points are worked out at each opening, as this menu is where they are set.
  widget("search_redpoint").setVisible(isRuneFreeSearchReady());
  widget("relic_redpoint").setVisible(hasFreeRuneSlot());
  menu.onTouchOutside([&menu] { menu.setVisible(false); });
}

// ---------------------------------------------------------------- red packets

void HudButtons::initRedPackets() {
  Node& panel = widget("Panel_HongBao");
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
    showHongBaoRain(panel, false);
    recharge();
  });
  client().hear(
      Ask::openHongBao,
      [this, &panel](const Value& rains) {
        widget("Image_hongbao_bg").setVisible(false);
        widget("hongbao_red_hint").setVisible(true);
        // The value says whether the rain starts at once; if not, only the hint on the button
        // invites the player.
        if (rains.toBool()) showHongBaoRain(panel, true);
        // The row of buttons is laid out again here and after closing, since a red packet can
        // change which of them are there.
        city().part<ActivityButtons>().layoutActBtns();
      },
      life());
  client().hear(
      Ask::closeHongBao,
      [this, &panel](const Value&) {
        const PlayerData& u = user();
        // A sender without a union is shown by name alone, otherwise a text joins union and name.
        setText("Text_hongBao_name", u.hongBao_union.empty()
                                         ? u.hongBao_name
                                         : formatText("tid90120", u.hongBao_union, u.hongBao_name));
        setText("Text_Hongbao_Zhuanshi", std::to_string(u.hongBao_nums));
        // Shown only after the name and the amount are filled in, so the panel does not appear
        // with the result of an earlier rain.
        widget("Image_hongbao_bg").setVisible(true);
        showHongBaoRain(panel, false, true);
        city().part<ActivityButtons>().layoutActBtns();
      },
      life());
}
