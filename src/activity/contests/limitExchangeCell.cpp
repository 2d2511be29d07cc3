/*
 * Shows tasks that bring points, with a button to the shop where they count. refresh builds the
 * steps anew from the activity's content, and each step carries its own claim and its own way to
 * where the task is done. That way follows from the type in the LIMIT_EXCHANGE table, not from the
 * server's message.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/RewardLadder.h"
#include "common/blocks/RedPoint.h"
#include "common/notices/feedback.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/records/tasks.h"
#include "protocol/codes.h"
#include "rune/rune.h"
#include "shell/shell.h"
#include "task/task.h"

namespace {

/// Tasks that bring points for a shop of their own.
class limitExchangeCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  bool isOpen() const { return content()["open"].toInt() == 1; }

  RewardLadder tasks_{*this};
};

/// To where a kind of task is done.
void go(int64_t type) {
  const auto lead = [](const char* place) { goToTask(Value::table({{"comConType", place}})); };
  const auto tell = [](const char* why) { showTip(engine().texts.get(why)); };
  // Closed before anything else, so the panel is gone even if all that follows is a tip.
  closeActivities();
  constexpr int64_t training = 2, healing = 3;
  // From the world these two only start loading the city. The player is not led on to the place
  // itself.
  if ((type == training || type == healing) && user().curSceneId == SCENE_WORLD) return openCityLoading();
  // A type without a case does nothing more than close the activities.
  switch (type) {
    case 1:
    case 4:
    case 5:
    case 6:
      return lead("pillage:");
    case training:
      return lead("tradeArmy:any");
    case healing:
      return lead("help:");
    case 7:
      return user().familyUid > 0 ? lead("joinUnions:") : tell("tid91325");
    case 8:
      return user().newBtnIDs.contains(BTN_ID_RELIC) ? openRuneSearch() : tell("tid91326");
    case 9:
      return lead("integralWheel:");
  }
}

void limitExchangeCell::init() {
  removeRedPoint(activityId);
  onClick("Button_Shop", [this] {
    isOpen() ? openScoreShop(SHOP_LIMIT_EXCHANGE) : showTip(engine().texts.get("tid90380"));
  });
}

void limitExchangeCell::refresh() {
  // The item that a task's awardNum is shown as: with 50 the step lists [9018, 50].
  constexpr int64_t points = 9018;
  showTimeLeft(until("countDown"), isOpen() ? "tid91229" : "tid91228");
  widget("Panel_NoOpen").setVisible(!isOpen());
  // Stays empty while the activity is not open, and is shown all the same, which clears the tasks
  // of an earlier refresh.
  std::vector<RewardStep> steps;
  if (isOpen())
    for (const Value& task : content()["list"].items())
      steps.push_back(
          {.title = formatTidPercentS(task["desc"].toText()),
           .state = claimState(task["status"]),
           .items = Value::list({Value::list({points, task["awardNum"]})}),
           .claim = claim(task["id"]),
           .have = task["times"].toInt(),
           .need = task["target"].toInt(),
           .go = [type = cfgStore().row(CfgType::LIMIT_EXCHANGE, task["id"])["type"].toInt()] { go(type); }});
  tasks_.show(std::move(steps), RewardLadder::claimableFirst);
}

const Activities<limitExchangeCell> panels{ACTIVITY_ID_LIMIT_EXCHANGE};

}  // namespace
