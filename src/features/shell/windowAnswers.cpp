// Windows that messages open, and whose they are.
#include "activity/activity.h"
#include "alliance/alliance.h"
#include "city/city.h"
#include "common/Client.h"
#include "hud/functionButtons.h"
#include "items/items.h"
#include "lord/lord.h"
#include "minigame/minigame.h"
#include "model/Ask.h"
#include "shell/shell.h"
#include "task/task.h"
#include "troops/troops.h"

// Connects messages with the windows they open. To add a window that merely opens, a row in the
// table is enough; one whose result the asker needs has to use answer, as the last line does.
void answerWithWindows() {
  answerWithFunctionButtons();
  answerWithPayments();
  struct Door {
    Ask what;
    // A plain function pointer, so the lambdas can't capture anything. Functions that take a Value
    // stand in the table as they are; the others are wrapped to pick their arguments out of it.
    void (*open)(const Value& with);
  };
  static constexpr Door doors[] = {
      {Ask::openSingleActivityView, [](const Value& id) { openOffers(id.toInt()); }},
      {Ask::openExpchageLayer, [](const Value&) { openGemExchange(); }},
      {Ask::ChapterRewardView, [](const Value& c) { openChapterReward(c["id"].toInt(), c["rewards"]); }},
      {Ask::taskCaphterAni, [](const Value& chapter) { openChapterTitle(chapter.toInt()); }},
      {Ask::familyCityMoveView, [](const Value&) { openAllianceCityMove(); }},
      {Ask::familyCityMoveSuccess, openAllianceCityMoved},
      {Ask::familyCityMoveTips, openAllianceCityMoveTips},
      {Ask::holeLandLayer, openHolyLand},
      {Ask::GameStage, openCampaign},
      {Ask::updateStage, updateCampaign},
      {Ask::exileNotice, [](const Value&) { openExileNotice(); }},
      {Ask::newBookItemTip, [](const Value& uid) { showNewBookItem(uid.toInt()); }},
      {Ask::closeNewBookItemTip, [](const Value& uid) { hideNewBookItem(uid.toInt()); }},
  };
  for (const Door& door : doors) client().hear(door.what, door.open);
  // Not in the table, because what openSoldierInfo returns goes back to the asker.
  client().answer(Ask::soldierInfoLayer, [](const Value& card) { return Value(openSoldierInfo(card)); });
}
