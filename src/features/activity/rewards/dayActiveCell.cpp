/*
 * Shows a tab for each of seven days and the tasks of the selected day as a reward ladder. A
 * refresh sets the locks and badges of all days, settles which day is selected and fills the
 * ladder, which is also filled again when a tab is chosen. Status and progress come from the
 * activity's content, title and kind from the DAY_ACTIVE table, and the kind decides where a task
 * leads.
 */
#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "common/blocks/TabBar.h"
#include "common/notices/feedback.h"
#include "model/CfgStore.h"
#include "task/task.h"
#include "world/world.h"

namespace {

// The statuses that matter here; any other value is sorted to the end together with tooLate.
enum Status : int64_t { toDo = 0, done = 1, tooLate = 3 };

/// Where a kind of task is done: as tasks name it, or a page of the search for targets.
struct Place {
  int64_t type;
  std::string_view way;
  // Anything but 0 opens the world search and goes before `way`.
  int64_t search = 0;
};
// Looked up by type and not by position, so the numbers may have gaps. A task whose type is not
// listed gets no way to go.
constexpr Place places[] = {{1, "gather:"},
                            {2, "joinUnions:"},
                            {3, "tradeArmy:any"},
                            {4, "", SEARCH_EVENTS},
                            {5, "detect:"},
                            {6, "capLand:"},
                            {7, "compose:"},
                            {8, "", SEARCH_GOLD},
                            {9, "", SEARCH_BARBARIANS},
                            {10, "", SEARCH_GUARDIANS},
                            {12, "relicSearch:"},
                            {13, "pillage:"},
                            {14, "help:"},
                            {16, "upBuilding:wonder"},
                            {17, "creBuilding:monk"},
                            {20, "creBuilding:hall"},
                            {21, "upBuilding:center"}};

/// Tasks for seven days.
class dayActiveCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { isRead_ = true; }
  void refresh() override;
  void showDay(int day);
  const Value& dayOf(int day) const { return content()["list"][day]; }

  // Counted from 0, as of the last refresh; -1 before the first one.
  int today_ = -1;
  RewardLadder tasks_{*this};
  TabBar days_{*this,
               {"day1", "day2", "day3", "day4", "day5", "day6", "day7"},
               [this](int day) { showDay(day); },
               {.allow = [this](int day) { return dayOf(day)["unlock"].toBool(); }}};
};

/// Who looks at today's tasks goes on to the next day's.
void dayActiveCell::refresh() {
  for (int day = 0; day < 7; ++day) {
    widgetBelow(widget(fmt::format("day{}", day + 1)), "lock").setVisible(!dayOf(day)["unlock"].toBool());
    days_.setBadge(day, std::ranges::any_of(dayOf(day)["list"].items(), [](const Value& task) {
                     return task["status"].toInt() == done;
                   }));
  }
  // The content counts days from 1 and the tabs count from 0: day 3 gives 2, while 0 gives 0 and 9
  // gives 6.
  const int today = int(std::clamp<int64_t>(content()["day"].toInt(), 1, 7)) - 1;
  // exchange stores the new day and returns the old one, so the tab is compared with the day
  // before the change. When today_ goes from 2 to 3, tab 2 moves on to tab 3, but a player on tab
  // 5 stays there.
  if (std::exchange(today_, today) == days_.selected()) days_.select(today);
  showDay(days_.selected());
}

void dayActiveCell::showDay(int day) {
  std::vector<RewardStep> steps;
  std::vector<Value> tasks = dayOf(day)["list"].toVector();
  // Finished tasks come first, then open ones, then the rest. The sort is stable, so each group
  // keeps its order: statuses 0, 3, 1, 0 become 1, 0, 0, 3.
  std::ranges::stable_sort(tasks, {}, [](const Value& task) {
    const int64_t status = task["status"].toInt();
    return status == done ? 0 : status == toDo ? 1 : 2;
  });
  for (const Value& task : tasks) {
    const Value& row = cfgStore().row(CfgType::DAY_ACTIVE, task["id"]);
    RewardStep step{.title = row["desc"].toText(),
                    .state = claimState(task["status"]),
                    .items = task["item"],
                    .claim = claim(task["id"]),
                    .have = task["times"].toInt(),
                    .need = task["target"].toInt()};
    // Points into a constant array that lasts as long as the program, so the lambda below may keep
    // it.
    const auto place = std::ranges::find(places, row["type"].toInt(), &Place::type);
    // Comes before the look at the kind, so that a missed task explains itself instead of leading
    // somewhere.
    if (task["status"].toInt() == tooLate)
      step.go = [] { showTip("cantBeDoneAnyMore"_text); };
    else if (place != std::end(places))
      step.go = [place] {
        // The lambda holds no `this`, so what follows doesn't depend on the panel that is being
        // closed.
        closeActivities();
        if (place->search) return openWorldSearch(place->search);
        goToTask(Value::table({{"comConType", place->way}}));
      };
    steps.push_back(std::move(step));
  }
  tasks_.show(std::move(steps), RewardLadder::asGiven);
}

const Activities<dayActiveCell> dayActive{ACTIVITY_ID_DAY_ACTIVE};

}  // namespace
