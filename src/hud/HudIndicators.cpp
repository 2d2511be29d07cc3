#include "hud/HudIndicators.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "common/notices/guideView.h"
#include "common/text/Markup.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "hud/ActivityButtons.h"
#include "hud/hudQueries.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/mail.h"
#include "rules/icons.h"

// ---------------------------------------------------------------- what the marks stand for

static bool doesAllianceCall() {
  if (user().barbarianBossTag == 1 || user().barbarianBossRewardTag == 1) return true;
  if (user().familyUid <= 0) return !user().familyRequestList.empty();
  return isRallyCalled() || user().allianceTechTag == 1;
}

static bool canMakeBook() {
  const auto books = bookRecipeNums();
  return std::ranges::any_of(user().bookHand, [&](int64_t menu) {
    const auto recipes = books.find(menu);
    return recipes != books.end() && std::ranges::any_of(recipes->second, [](const auto& recipe) {
             const auto [book, count] = recipe;
             return count > 0 && count < cfgStore().row(CfgType::ETC, book)["maxPile"].toInt();
           });
  });
}

/// The bag has a book for a place that is empty. Most kinds have one place, the last has five.
static bool canEquipBook() {
  constexpr int64_t kindOfFive = 10;
  auto isOfKind = [](int64_t kind) {
    return [kind](const auto& book) { return book.second->getDef()["useType"].toInt() == kind; };
  };
  for (const int64_t kind : {6, 7, 8, 5, 9, 10}) {
    const auto worn = std::ranges::count_if(user().bookEquip, isOfKind(kind));
    if (worn < (kind == kindOfFive ? 5 : 1) && std::ranges::any_of(user().bookPkg, isOfKind(kind)))
      return true;
  }
  return false;
}

struct Mark {
  std::string_view widget;
  bool (*shown)();
};
static constexpr Mark marks[] = {
    {"mail_red_hint", [] { return user().mailRedHintOn; }},
    {"guildBtn_hint", doesAllianceCall},
    {"arch_hint", canMakeBook},
    {"img_red_dot_equip", [] { return !user().Achievenment_Redpoint.empty() || canEquipBook(); }},
    {"wechat_redpoint", [] { return user().worldMsgUnread || user().familyMsgUnread; }},
};

// ---------------------------------------------------------------- when they are looked at

void HudIndicators::init() {
  RedPoint(*this, "relicBtn", [] { return isRuneFreeSearchReady() || hasFreeRuneSlot(); },
           {"BUILD_OVERVIEW_UPDATE"});

  using enum MsgType;
  onScene(ROLE_MAIL_NEW, [](const Value&) { user().mailRedHintOn = true; });
  onScene({ROLE_MAIL_NEW, BOOK_INIT, ROLE_BOOK_ITEM, ROLE_BOOK_ITEM_ADD, ROLE_BOOK_ITEM_CHANGE,
           ROLE_BOOK_ITEM_REMOVE, FAMLIY_CHAT_INFO, WORLD_CHAT_INFO, FAMILY_REQUEST_LIST, FAMILY_UPDATA_INFO,
           ALLIANCE_CONVERGE_HINT, WORLD_TEAM_CREATE, ALLIANCE_CONVERGE_RENIVE_HINT},
          [this] { refreshMarks(); });
  onScene({ROLE_BE_ATTACK_ALERT, ROLE_BE_ATTACK_ALERT_REMOVE}, [this] { refreshWarning(); });
  onScene({ROLE_BUFF_UPDATE}, [this] { refreshBuffButtons(); });
  onScene({TASK_LIST, TASK_UPDATE, TASK_COMPLETE}, [this] { updateTaskHint(); });
  onScene({TASK_CAPHTER_TITLE, TASK_CAPHTER_GET_TITLE, TASK_CAPHTER_DATA, TASK_CAPHTER_GET_TASK,
           TASK_CAPHTER_DATA_UPDATA},
          [this] { refreshChapterTask(), refreshCommendTask(); });

  onEvent("UI_RED_POINT", [this](const Value&) { refreshRedPoints(), refreshMarks(); });
  onEvent("warningsSeen", [this](const Value&) { widget("ArmatureNode_Jishi").setVisible(false); });
  onEvent("UI_COMMEND_TASK", [this](const Value&) { refreshCommendTask(); });
  for (const char* event : {"Achievenment_Redpoint", "Chatview_Redpoint"})
    onEvent(event, [this](const Value&) { refreshMarks(); });

  onBuild(hudStep, "refreshHudHints", [this] { refresh(); });
  // Items in a mail wait for the player, whenever it came.
  if (hasUnclaimedMailItems()) user().mailRedHintOn = true;
}

void HudIndicators::refresh() {
  refreshMarks();
  refreshRedPoints();
  refreshWarning();
  updateTaskHint();
  refreshChapterTask();
  refreshCommendTask();
  refreshBuffButtons();
}

void HudIndicators::refreshMarks() {
  for (const Mark& mark : marks) widget(mark.widget).setVisible(mark.shown());
}

void HudIndicators::refreshRedPoints() {
  for (const auto& [name, points] : user().UI_REDPOINT)
    if (Node* button = optional(name)) RedPoint::set(*button, hasRedPoint(name));
}

void HudIndicators::refreshWarning() {
  const auto count = int64_t(user().warningList.size());
  widget("Button_warning").setVisible(count > 0);
  if (count > user().warningListNum) widget("ArmatureNode_Jishi").setVisible(true);
  user().warningListNum = count;
  scene().part<ActivityButtons>().lineUp();
}

// ---------------------------------------------------------------- tasks

void HudIndicators::updateTaskHint() {
  const auto complete = std::ranges::count_if(user().taskList, [](const auto& task) {
    const int64_t type = task.second->getDef()["type"].toInt();
    return type >= 1 && type <= 3 && task.second->progress == taskData::completeAble;
  });
  widget("task_hint_bg").setVisible(complete > 0);
  setText("task_Hint_num", std::to_string(complete));
  // New lords are shown the button even without one.
  widget("ArmatureNode_task").setVisible(complete > 0 || getCenterLevel() < 3);
}

void HudIndicators::showTask(std::string_view label, const std::string& text, bool complete) {
  constexpr int width = 25;
  auto& shown = widget<Text>(label);
  shown.setText(truncateWithEllipsis(text, width));
  shown.setColor(complete ? Color{134, 221, 111} : Color{254, 239, 193});
}

enum ChapterStatus : int64_t { none = 0, rewardReady = 2, finished = 3 };

static bool areChaptersOver() {
  const Value& chapter = user().taskCaphterDataTitle;
  return chapter["status"].toInt() == finished && chapter["nextId"].toInt() == 0;
}

void HudIndicators::refreshChapterTask() {
  const Value& chapter = user().taskCaphterDataTitle;
  if (!chapter) return;
  const int64_t status = chapter["status"].toInt();
  const bool shown = status != none && !areChaptersOver();
  Node& button = widget("Image_taskCaphter_bg");
  button.setVisible(shown);
  widget("Image_TaskCaphter_process").setVisible(shown);
  if (areChaptersOver()) widget("taskBtn").setPosition(button.position());

  const Value task = getCurChapterTask();
  const bool complete = status == rewardReady || (status != finished && task["status"].toInt() == 2);
  widget("Image_caphter_complete").setVisible(complete);
  if (status == finished) {
    const Value& next = cfgStore().row(CfgType::CAPHTER_TITLE, chapter["nextId"].toInt());
    if (next) showTask("Text_taskCaphter_process", formatText("tid90117", next["centerLevel"]), false);
  } else if (status == rewardReady) {
    showTask("Text_taskCaphter_process", engine().texts.get("tid90116"), true);
  } else if (task) {
    showTask(
        "Text_taskCaphter_process",
        fmt::format("{} [{}/{}]", cfgStore().row(CfgType::CAPHTER_TASK, task["id"].toInt())["gole"].toText(),
                    task["value"].toInt(), task["maxValue"].toInt()),
        complete);
  }

  const auto claimable = std::ranges::count_if(user().taskCaphterData.items(),
                                               [](const Value& t) { return t["status"].toInt() == 2; });
  const int64_t count = status == finished ? 0 : claimable;
  widgetBelow(button, "redpoint").setVisible(status == rewardReady || count > 0);
  widgetBelow(button, "ArmatureNode_taskCaphter").setVisible(status == rewardReady || count > 0);
  setText("caphter_Hint_num", count > 0 ? std::to_string(count) : "");
}

void HudIndicators::refreshCommendTask() {
  auto task = pickCommendTask();
  int64_t& advised = user().commendTaskId;
  if (advised == 0 && task) advised = task->id;
  // Another one is advised once it can be claimed.
  if (task && task->progress < taskData::completeAble) task = user().taskList[advised];
  Node& button = widget("commend");
  button.setVisible(task && areChaptersOver());
  if (!task) return;
  button.tag = task->id;
  const bool complete = task->progress >= taskData::completeAble;
  showTask("taskTitle", Markup::plain(task->getDef()["gole"].toText()), complete);
  widget("taskCompleteFlag").setVisible(complete);
}

void HudIndicators::checkIdleGuideHint() {
  constexpr int64_t idleMs = 6000, grownCity = 6;
  Node& task = widget("Image_TaskCaphter_process");
  const int64_t lastTouch = user().last_touch_time_on_scene;
  if (lastTouch == hintedSince_ || me::nowMs() - lastTouch <= idleMs || getCenterLevel() >= grownCity ||
      !task.visible() || winMgr::isAnyOpen())
    return;
  hintedSince_ = lastTouch;
  hintAt(task);
}

// ---------------------------------------------------------------- buffs

void HudIndicators::refreshBuffButtons() {
  constexpr int64_t lastType = 5;
  std::map<int64_t, int64_t> running;  // a buff of each type
  for (const auto& [property, group] : user().Role_Buff)
    for (const auto& [key, buff] : *group) {
      const int64_t type = buff->getDef()["type"].toInt();
      if (buff->countDown.left() > 0 && type >= 1 && type <= lastType) running.emplace(type, buff->defId);
    }
  auto buff = running.begin();
  for (int i = 1; i <= 3; i++) {
    auto& button = widget<Button>(fmt::format("btn_buff_{}", i));
    const bool used = buff != running.end();
    button.setVisible(used || i == 1);
    button.setPictures(used ? "xingjunduilie_4.png" : "xingjunduilie_3.png");
    auto& icon = widgetBelow<Image>(button, "img_icon");
    icon.setVisible(used);
    widgetBelow(button, "img_more").setVisible(i == 3 && running.size() > 3);
    if (used) icon.setPicture(fmt::format("city_buff_type_{}.png", buff->first));
    button.onClick([id = used ? (buff++)->second : 0] { openBuffs(id); });
  }
  scene().part<ActivityButtons>().lineUp();
}
