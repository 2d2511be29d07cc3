#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "activity/blocks/RewardLadder.h"
#include "city/city.h"
#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/countdown.h"
#include "common/blocks/rulesView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "engine/ui/Button.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/activities.h"
#include "model/records/tasks.h"
#include "model/state/activities.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rune/rune.h"
#include "shell/shell.h"
#include "task/task.h"
#include "troops/troops.h"
#include "world/world.h"

namespace {

/// A KING_ROAD row's `type`: what the player has to do.
enum RoadTask : int64_t {
  LOG_IN = 1,
  RAISE_CENTRE,
  TAKE_LAND,
  USE_MAP,
  RAISE_BARRACKS,
  GATHER,
  BEAT_GUARDIANS,
  RAISE_SMITHY,
  GATHER_FOOD,
  BEAT_MONSTERS,
  SEARCH_RUNES,
  HELP_ALLIES,
  TRAIN_ELITE,
  USE_ALTAR,
  DIG
};

/// Where it is done.
void goToRoadTask(int64_t type) {
  const auto go = [](const char* place) { goToTask(Value::table({{"comConType", place}})); };
  const auto isOpen = [](int64_t button, TextId locked) {
    const bool open = taskState().newBtnIDs.contains(button);
    if (!open) showTip(locked);
    return open;
  };
  switch (type) {
    case RAISE_CENTRE:
      return go("upBuilding:center");
    case RAISE_BARRACKS:
      return go("upBuilding:barrack");
    case RAISE_SMITHY:
      return go("upBuilding:blacksmith");
    case SEARCH_RUNES:
    case USE_ALTAR:
      if (user().curSceneId != SCENE_CITY) return go("relicSearch");
      if (!findBuildingModule(BUILDING_TYPE_ALTAR)) return openBuildShop(BUILDING_TYPE_ALTAR);
      if (isOpen(BTN_ID_RELIC, "runesOpenLater"_text)) openRuneSearch();
      return;
    case HELP_ALLIES:
      return go("unionHelp");
    case TRAIN_ELITE:
      return go("tradeArmy:wonder");
    case DIG:
      if (isOpen(BTN_ID_ARCH, "archaeologyNotOpenYet"_text)) go("compose");
      return;
    case BEAT_GUARDIANS:
      if (isOpen(BTN_ID_BATTLE, "wayToWorldNotOpenYet"_text)) openWorldSearch(SEARCH_GUARDIANS);
      return;
    case GATHER_FOOD:
      if (isOpen(BTN_ID_BATTLE, "wayToWorldNotOpenYet"_text)) openWorldSearch(SEARCH_FOOD);
      return;
    case TAKE_LAND:
    case USE_MAP:
    case GATHER:
    case BEAT_MONSTERS:
      if (isOpen(BTN_ID_BATTLE, "wayToWorldNotOpenYet"_text) && user().curSceneId == SCENE_CITY)
        openWorldLoading();
  }
}

/// Tasks for a lord's first days, by day and kind, and a gift at the end of the road.
class KingRoadActivityView final : public View {
 public:
  using View::View;

 private:
  struct Task {  // a KING_ROAD row, and what the server tells of it; nothing of days ahead
    Value row, state;
    bool isReady() const { return state["status"].toInt() == 1; }
  };
  struct Tab {
    int64_t id;
    std::string name;
    bool isLocked, hasNews;
  };

  void init() override;
  void refresh();
  int64_t done() const;
  void showGift();
  void showDays();
  void showTypes();
  void showTasks();
  /// One for each number in that column.
  std::vector<Tab> tabsBy(const char* column, int64_t day) const;
  static void fill(Row& row, const Tab& tab);
  void chooseDay(const Tab& tab);
  void showDay(int64_t day);
  void chooseType(const Tab& tab);
  static Value idOf(const Tab& tab) { return tab.id; }

  std::vector<Task> tasks_;
  bool hasClaims_ = true;  // as far as the red point tells
  int64_t day_ = 0, type_ = 0;
  TableList<Tab> days_{*this,
                       "listView_day",
                       "layout_item_day",
                       fill,
                       {.tap = [this](Row&, const Tab& tab) { chooseDay(tab); }, .key = idOf}};
  TableList<Tab> types_{*this,
                        "listView_type",
                        "layout_item_type",
                        fill,
                        {.tap = [this](Row&, const Tab& tab) { chooseType(tab); }, .key = idOf}};
  RewardLadder ladder_{*this};
};

const Value& road() {
  static const Value none;
  const auto known = activityState().getActivity<sentActivityData>(ACTIVITY_ID_KING_ROAD);
  return known ? known->content : none;
}

void KingRoadActivityView::init() {
  closeOn({"btn_close", "fixLayout"});
  onClick("btn_rule", [] { showRules("rulesOfDailyTasks"_text); });
  shows(build::ACTIVITY_INIT_VIEW(ACTIVITY_ID_KING_ROAD), {},
        {.fits = where("activityId", ACTIVITY_ID_KING_ROAD)});
  shows([this] { refresh(); });
}

void KingRoadActivityView::refresh() {
  const Value& c = road();
  std::map<int64_t, Value> states;
  for (const Value& state : c["list"].items()) states[state["id"].toInt()] = state;
  tasks_.clear();
  for (const Value& row : cfgStore()[CfgType::KING_ROAD].items())
    tasks_.push_back({row, states[row["id"].toInt()]});
  std::ranges::stable_sort(tasks_, {}, [](const Task& task) { return task.row["id"].toInt(); });
  const bool hadClaims = std::exchange(hasClaims_, std::ranges::any_of(tasks_, &Task::isReady));
  if (hadClaims && !hasClaims_ && hasNews(ACTIVITY_ID_KING_ROAD)) removeRedPoint(ACTIVITY_ID_KING_ROAD);

  setText("text_date",
          me::formatDate(c["openDate"].toNumber()) + "-" + me::formatDate(c["endDate"].toNumber()));
  countDown(
      widget<Text>("Text_time_countdown"), Deadline::at(c["endDate"].toNumber()),
      {.text =
           [](double seconds) { return formatPercent("timeLeftIs"_text, me::formatActTimeLeft(seconds)); },
       .onEnd = own([this] { setText("Text_time_countdown", ""); })});
  HaveNeedBar(*this, {.text = "text_pro", .bar = "loadingBar"}).show(done(), c["max"].toInt());
  showGift();
  showDays();
}

/// The answer to a claim need not tell the new count.
int64_t KingRoadActivityView::done() const {
  const auto isClaimed = [](const Task& task) {
    return claimState(task.state["status"]) == ClaimState::claimed;
  };
  return std::max<int64_t>(road()["count"].toInt(), std::ranges::count_if(tasks_, isClaimed));
}

/// It waits for its time.
void KingRoadActivityView::showGift() {
  const Value& c = road();
  const auto known = activityState().getActivity<sentActivityData>(ACTIVITY_ID_KING_ROAD);
  const Deadline wait = known ? known->until("canAwardTime", 1) : Deadline();
  const int64_t state = c["status"].toInt();
  const bool isClaimed = state != 0 && state != 1, isReady = state == 1 || (state == 0 && wait.left() <= 0);
  const Value items = c["items"];
  widget("gift").setVisible(!isClaimed);
  widget("light").setVisible(isReady && items.size() > 0);
  setText("text_time2", isReady ? "claimIt"_text : "opensIn"_text);
  stopCountdown(widget<Text>("text_time1"));
  setText("text_time1", "");
  if (!isClaimed && !isReady)
    countDown(widget<Text>("text_time1"), wait,
              {.text = me::formatActTimeLeft, .onEnd = own([this] { showGift(); })});
  onClick("btn_box", [=, count = done(), most = c["max"].toInt()] {
    if (!items.size()) return showTip("chestIsEmpty"_text);
    openActivityAward(items, {.activity = ACTIVITY_ID_KING_ROAD, .count = count, .most = most, .wait = wait});
  });
}

// ---------------------------------------------------------------- tabs

std::vector<KingRoadActivityView::Tab> KingRoadActivityView::tabsBy(const char* column, int64_t day) const {
  std::vector<Tab> tabs;
  for (const Task& task : tasks_) {
    if (day && task.row["day"].toInt() != day) continue;
    const int64_t id = task.row[column].toInt();
    auto tab = std::ranges::find(tabs, id, &Tab::id);
    if (tab == tabs.end()) tab = tabs.insert(tab, {id, task.row["typeDesc"].toText(), false, false});
    tab->hasNews |= task.isReady();
  }
  std::ranges::sort(tabs, {}, &Tab::id);
  return tabs;
}

void KingRoadActivityView::fill(Row& row, const Tab& tab) {
  auto& button = row.self<Button>();
  button.setTitle(tab.name);
  button.setBright(!row.selected);
  row.widget("img_lock").setVisible(tab.isLocked);
  row.widget("img_redDot").setVisible(tab.hasNews);
}

void KingRoadActivityView::showDays() {
  std::vector<Tab> tabs = tabsBy("day", 0);
  for (Tab& tab : tabs) {
    tab.name = formatPercent("dayOfDraws"_text, tab.id);
    tab.isLocked = tab.id > road()["day"].toInt();
  }
  if (!day_ && !tabs.empty()) day_ = tabs.front().id;
  days_.setRecords(std::move(tabs));
  days_.select(day_);
  showTypes();
}

void KingRoadActivityView::chooseDay(const Tab& tab) {
  const int64_t day = tab.id;
  if (!tab.isLocked) return showDay(day);
  const auto refuse = [day] { showTip(formatPercent("opensOnDay"_text, day)); };
  constexpr double length = 86'400'000;
  if (me::nowMs() < road()["openDate"].toNumber() + double(day - 1) * length) return refuse();
  // It has begun while the player looks.
  request(build::ACTIVITY_INIT_VIEW(ACTIVITY_ID_KING_ROAD),
          own([=, this](const Value& c) { c["day"].toInt() < day ? refuse() : showDay(day); }),
          {.fits = where("activityId", ACTIVITY_ID_KING_ROAD)});
}

void KingRoadActivityView::showDay(int64_t day) {
  day_ = day;
  type_ = 0;
  showDays();
}

void KingRoadActivityView::showTypes() {
  std::vector<Tab> tabs = tabsBy("type", day_);
  if (std::ranges::count(tabs, type_, &Tab::id) == 0) type_ = tabs.empty() ? 0 : tabs.front().id;
  types_.setRecords(std::move(tabs));
  types_.select(type_);
  showTasks();
}

void KingRoadActivityView::chooseType(const Tab& tab) {
  type_ = tab.id;
  showTypes();
}

void KingRoadActivityView::showTasks() {
  std::vector<RewardStep> steps;
  for (const Task& task : tasks_) {
    const Value& row = task.row;
    if (!task.state || row["day"].toInt() != day_ || row["type"].toInt() != type_) continue;
    RewardStep step{.title = Markup::plain(row["desc"].toText()),
                    .state = claimState(task.state["status"]),
                    .items = parsePairs(row["awards"].text()),
                    .claim = build::ACTIVITY_UPDATE_DETAIL(ACTIVITY_ID_KING_ROAD, row["id"], 0, 0),
                    .have = task.state["cur"].toInt(),
                    .need = row["num"].toInt()};
    if (type_ != LOG_IN)  // that comes by itself
      step.go = own([this, type = type_] {
        close();
        goToRoadTask(type);
      });
    steps.push_back(std::move(step));
  }
  ladder_.show(std::move(steps), RewardLadder::claimableFirst);
}

}  // namespace

void openKingRoad() { winMgr::openOnce<KingRoadActivityView>(); }
