/*
 * Lists tasks that pay in exchange points and opens the shop where these are spent. refresh()
 * turns the tasks into steps of a ladder, each with its claim and a way to where it is done; go()
 * finds that way from the type in the config table. The open flag decides whether tasks are
 * listed, and whether the shop button opens the shop or shows a tip.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/RewardLadder.h"
#include "common/notices/feedback.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/tasks.h"
#include "model/state/alliance.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "rune/rune.h"
#include "shell/shell.h"
#include "tables/goods.h"
#include "task/task.h"

namespace {

/// Tasks that bring EXCHANGE_POINTS for a shop of their own.
class limitExchangeCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  // Read from the content at each call, so the shop button goes by the state at the time of the
  // press.
  bool isOpen() const { return content()["open"].toInt() == 1; }

  RewardLadder tasks_{*this};
};

/// To where a task is done. `type`: of its LIMIT_EXCHANGE row.
void go(int64_t type) {
  // Counted on from 1, so healing is 3, joining 7 and wheel 9. These are compared with the type in
  // the table; a new name in the middle would shift those after it.
  enum { raids = 1, training, healing, onMap, onMap2, onMap3, joining, runes, wheel };
  const auto lead = [](const char* place) { goToTask(Value::table({{"comConType", place}})); };
  const auto tell = [](TextId why) { showTip(why); };
  // Done for every type, even where a tip is all that follows.
  closeActivities();
  // Training and healing lead into the city, so from the world map the city is loaded first. This
  // returns before the switch: no lead to the task follows.
  if ((type == training || type == healing) && user().curSceneId == SCENE_WORLD) return openCityLoading();
  // A type not listed here, such as 0 from a missing row, ends with the activities closed and
  // nothing else.
  switch (type) {
    case raids:
    case onMap:
    case onMap2:
    case onMap3:
      return lead("pillage:");
    case training:
      return lead("tradeArmy:any");
    case healing:
      return lead("help:");
    case joining:
      return allianceState().familyUid > 0 ? lead("joinUnions:") : tell("needAllianceFor"_text);
    case runes:
      return taskState().newBtnIDs.contains(BTN_ID_RELIC) ? openRuneSearch()
                                                          : tell("runeAltarNotOpenYet"_text);
    case wheel:
      return lead("integralWheel:");
  }
}

void limitExchangeCell::init() {
  isRead_ = true;
  onClick("Button_Shop",
          [this] { isOpen() ? openScoreShop(SHOP_LIMIT_EXCHANGE) : showTip("notTimeForIt"_text); });
}

void limitExchangeCell::refresh() {
  showTimeLeft(until("countDown"), isOpen() ? "endsIn"_text : "beginsIn"_text);
  widget("Panel_NoOpen").setVisible(!isOpen());
  // Stays empty while the event is closed, and is shown all the same, which clears the tasks of an
  // earlier refresh. The type is looked up now and kept by value in the step, so a later press
  // needs neither the task nor the table.
  std::vector<RewardStep> steps;
  if (isOpen())
    for (const Value& task : content()["list"].items())
      steps.push_back(
          {.title = formatTidPercentS(task["desc"].toText()),
           .state = claimState(task["status"]),
           .items = Value::list({Value::list({EXCHANGE_POINTS, task["awardNum"]})}),
           .claim = claim(task["id"]),
           .have = task["times"].toInt(),
           .need = task["target"].toInt(),
           .go = [type = cfgStore().row(CfgType::LIMIT_EXCHANGE, task["id"])["type"].toInt()] { go(type); }});
  tasks_.show(std::move(steps), RewardLadder::claimableFirst);
}

const Activities<limitExchangeCell> limitExchange{ACTIVITY_ID_LIMIT_EXCHANGE};

}  // namespace
