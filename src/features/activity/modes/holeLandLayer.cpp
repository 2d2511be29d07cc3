/*
 * Shows the season pass with its reward track, boxes and tasks, and sends the claims for them. The
 * opening answer is copied into pass_, from which head, boxes and track are drawn; later answers
 * go through take, which merges the changed fields and draws those parts again. A claim therefore
 * changes nothing on screen until its answer has arrived. Tasks come from the shared task state
 * instead, and use pass_ only for the bonus on points and their colour.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "activity/modes/holyLand.h"
#include "common/MessageBox.h"
#include "common/blocks/ClaimButton.h"
#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/giftDetailCell.h"
#include "common/blocks/rulesView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "task/task.h"

namespace {

// These values are sent in the claim request, so their numbers are part of the protocol; high is
// 2.
enum Kind : int64_t { normal = 1, high };  // rewards for everybody, and those of the pass
// Counted from 1 as the box request sends them, while boxState counts from 0: dailyGift is 3, and
// its state is boxState[2].
enum Box : int64_t { freeBox = 1, passBox, dailyGift };
constexpr int64_t mostLevels = 100;
constexpr int levelsInView = 5;

/// The season pass of the holy land: a reward for every level, more of them for those who have bought the
/// pass, and tasks that bring points.
class holeLandLayer final : public View {
 public:
  using View::View;

 private:
  // One column of the track. Both entries belong to the same level and carry the row id at 0 and
  // the claim state at 1.
  struct Level {
    Value normal, high;  // [HOLELAND row, state]
  };
  void init() override;
  void initWithData(const Value& pass);
  void take(const Value& c);

  void showHead();
  void showBoxes();
  void openBox(Box box);
  void showTrack(bool fromStart);
  int firstInView() const;
  void showMilestone();
  void showReward(Node& cell, Kind kind, const Value& entry, size_t part);
  void showTasks();
  void fillTask(Row& row, const taskData& task);

  bool hasPass() const { return pass_["buy"].toInt() != 0; }
  int64_t level() const { return pass_["level"].toInt(); }

  Value pass_;  // the content of MSG_HOLELAND_INFO, with what has changed since
  Deadline end_;
  // A column shows one item of the free track and two of the pass track. The mask lies over levels
  // not yet reached, which are those with state 0 in the free track.
  TableList<Level> track_{*this, "Panel_Table", "Image_cell", [this](Row& row, const Level& level) {
                            row.setText("Text_cell_level",
                                        cfgStore().row(CfgType::HOLELAND, level.normal[0])["level"].toText());
                            row.widget("Image_mash").setVisible(level.normal[1].toInt() == 0);
                            showReward(row.widget("normalitem"), normal, level.normal, 0);
                            showReward(row.widget("vpitem1"), high, level.high, 0);
                            showReward(row.widget("vpitem2"), high, level.high, 1);
                          }};
  // The shared pointers keep a task alive as long as the list holds it, even if the task state has
  // replaced it meanwhile.
  TableList<std::shared_ptr<const taskData>> tasks_{
      *this,
      "Panel_Task_Table",
      "task_cell",
      [this](Row& row, const std::shared_ptr<const taskData>& task) { fillTask(row, *task); },
      {.empty = "allTasksAreDone"_text}};
  TabBar pages_{*this, {"Button_gift", "Button_fight"}, [](int) {}, {.pages = {"Panel_gift", "Panel_task"}}};
  TabBar taskKinds_{*this, {"Image_day", "Image_week"}, [this](int) { showTasks(); }};
};

void holeLandLayer::init() {
  closeOn({"Button_close", "fixLayout"});
  onClick("Button_tips", [] { showRules("passRules"_text); });
  onClick("Button_task_tip", [] { showRules("passTaskRules"_text); });
  onClick("Button_unlock", openPassPurchase);
  // The level window gets the values of this moment, so they are read on the tap and not when the
  // handler is set.
  onClick("Button_buyLevel", [this] {
    if (level() >= mostLevels) return showTip("highestLevelReached"_text);
    openLevelPurchase(pass_["season"].toInt(), level(), hasPass());
  });
  // True claims everything that is ready, so kind and row id stay empty; showReward sends false
  // with both of them filled in.
  onClick("Button_qkGet", [this] {
    request(build::MSG_HILELAND_GETGIFT(true, {}, {}), {}, {.button = widget("Button_qkGet")});
  });
  for (const auto& [image, box] :
       {std::pair{"Image_g1", freeBox}, {"Image_g2", passBox}, {"Image_gift_day", dailyGift}})
    onClick(image, [this, box = box] { openBox(box); });
  // The milestone depends on how far the track is scrolled, so it has to be found again as the
  // track moves.
  track_.table().onScroll(own([this] { showMilestone(); }));
  pages_.select(0);
  taskKinds_.select(1);

  using enum MsgType;
  onMessage({MSG_HILELAND_GETGIFT, MSG_HOLELAND_BOX}, [this](const Value& c) { take(c); });
  onMessage(MSG_HILELAND_BUYLEVEL, [this](const Value& c) {
    // The answer is merged first, because the text below reads the new level out of pass_. Only
    // after the box is confirmed does the track jump to what has become claimable.
    take(c);
    showOkBox(formatText("passReachedLevel"_text, level()), own([this](bool) {
                pages_.select(0);
                showTrack(true);
              }));
  });
  shows(build::MSG_HOLELAND_INFO(), [this](const Value& pass) { initWithData(pass); });
  shows([this] { showTasks(); });
}

void holeLandLayer::initWithData(const Value& pass) {
  // A copy, since take writes into pass_ later on.
  pass_ = pass.copy();
  end_ = Deadline::seconds(pass["leftTime"]);
  setText("Text_page", formatPercent("holyLandPassSeason"_text, pass["season"].toInt()));
  countDown(widget<Text>("Text_EndTime"), end_,
            {.text = [](double seconds) { return "timeLeft"_text + " " + me::formatActTimeLeft(seconds); }});
  showHead();
  showBoxes();
  // Comes after pass_ is filled, because the opening position is found from the claim states in
  // it.
  showTrack(true);
}

/// What an answer tells anew.
void holeLandLayer::take(const Value& c) {
  // Only these fields are taken over from an answer. Season, leftTime, the daily scroll counts and
  // addition keep what the opening answer said.
  pass_.take(c, {"normal", "high", "level", "score", "boxState", "clickAll", "buy"});
  showHead();
  showBoxes();
  // An answer asks for no new position, so claiming a reward far along the track does not send the
  // player back to the first open one.
  showTrack(false);
}

void holeLandLayer::showHead() {
  setText("Text_level", std::to_string(level()));
  HaveNeedBar(*this, {.text = "Text_exp", .bar = "LoadingBar"})
      .show(pass_["score"].toInt(), pass_["maxScore"].toInt());
  setText("Text_day_limit",
          fmt::format("{}/{}", pass_["dailyScroll"].toInt(), pass_["dailyMaxScroll"].toInt()));
  for (const char* part : {"Image_vip_lock", "Button_unlock"}) widget(part).setVisible(!hasPass());
  me::setBtnEnabled(widget("Button_qkGet"), pass_["clickAll"].toBool());
}

// ---------------------------------------------------------------- boxes

void holeLandLayer::showBoxes() {
  const Value& states = pass_["boxState"];
  // State 1 means that the box can be claimed now.
  const auto isReady = [&](Box box) { return states[box - 1].toInt() == 1; };
  RedPoint::set(widget("Image_g1"), isReady(freeBox));
  RedPoint::set(widget("Image_g2"), isReady(passBox));
  RedPoint::set(widget("Image_gift_day"), isReady(dailyGift));
  widget("Image_gift_day").setGrey(!isReady(dailyGift));
}

void holeLandLayer::openBox(Box box) {
  // Without the pass, its box can only be looked into: the contents are asked for and shown, and
  // nothing is claimed.
  if (box == passBox && !hasPass())
    return request(build::MSG_HOLELAND_BOXINFO(), [](const Value& c) { showContents(c["reward"]); });
  // The pass box is requested whatever its state, while the other two send nothing unless they are
  // ready.
  if (box == passBox || pass_["boxState"][box - 1].toInt() == 1) request(build::MSG_HOLELAND_BOX(box));
}

// ---------------------------------------------------------------- the track

/// Where the player has something to claim, else the last level that he has reached. Those at the beginning
/// are seen together.
int holeLandLayer::firstInView() const {
  constexpr int64_t ahead = 0, ready = 1;
  // Gives the index of the first entry with this state, or the size of the list if there is none.
  const auto find = [this](const char* row, int64_t state) {
    const auto entries = pass_[row].items();
    const auto at = std::ranges::find(entries, state, [](const Value& entry) { return entry[1].toInt(); });
    return int(at - entries.begin());
  };
  // The pass track counts only for those who own it; otherwise a reward they cannot claim could
  // decide the position. With the first ready entries at 9 (normal) and 7 (high), the result is 7
  // with the pass and 9 without.
  const int all = int(pass_["normal"].size()),
            first = std::min(find("normal", ready), hasPass() ? find("high", ready) : all);
  // With nothing ready, the entry before the first one still ahead is the last level reached. If
  // 12 of 100 are claimed, the first one ahead is at index 12, so 11 is wanted. If all are
  // claimed, the search ends at 100 and gives 99; if none is reached, it gives -1, which the next
  // line turns into 0.
  const int wanted = first < all ? first : find("normal", ahead) - 1;
  return wanted < levelsInView ? 0 : wanted;
}

void holeLandLayer::showTrack(bool fromStart) {
  std::vector<Level> levels;
  // Both lists are paired by index, so they must name the levels in the same order.
  for (size_t i = 0; i < pass_["normal"].size(); ++i)
    levels.push_back({pass_["normal"][i], pass_["high"][i]});
  track_.setRecords(std::move(levels), fromStart ? std::optional(firstInView()) : std::nullopt);
  showMilestone();
}

/// Every tenth level has more to give: the next one beyond those in view.
void holeLandLayer::showMilestone() {
  const auto& levels = track_.records();
  if (levels.empty()) return;
  constexpr int step = 10;
  // The width of a column is taken from the first row if the table has built it, else assumed to
  // be 150. The lower bound of 1 keeps the division below from dividing by zero.
  const double pitch = std::max(1.0, track_.table().row(0) ? track_.table().row(0)->size().width : 150);
  // The offset grows negative as the track moves on. At -1050 with columns of 150, 7 have gone by
  // and 5 are in view, so seen is 12 and the next milestone 20. A seen of exactly 10 also gives
  // 20, and near the end the clamp holds the result at 100.
  const int seen = int(-track_.table().offset().x / pitch) + levelsInView;
  const int next = std::clamp((seen / step + 1) * step, step, int(mostLevels));
  // Looked up by the level in the config row and not by index; if the track has no such level, the
  // whole milestone is hidden.
  const auto level = std::ranges::find(levels, next, [](const Level& one) {
    return cfgStore().row(CfgType::HOLELAND, one.normal[0])["level"].toInt();
  });
  widget("milestone").setVisible(level != levels.end());
  if (level == levels.end()) return;
  setText("Text_next_level", "level"_text + " " + std::to_string(next));
  showReward(widget("next_1"), normal, level->normal, 0);
  showReward(widget("next_2"), high, level->high, 0);
  showReward(widget("next_3"), high, level->high, 1);
}

void holeLandLayer::showReward(Node& node, Kind kind, const Value& entry, size_t part) {
  const Value& row = cfgStore().row(CfgType::HOLELAND, entry[0]);
  // The part picks one item out of the reward text of the row. A row with fewer items gives an
  // empty value here, which clears the cell below.
  const Value item = parsePairs(row[kind == normal ? "reward1" : "reward2"].text())[part];
  const int64_t state = entry[1].toInt(), id = entry[0].toInt();
  constexpr int64_t ready = 1, claimed = 2;
  // The same node is filled again and again, for instance as the milestone follows the scrolling,
  // so a cell already on it is reused instead of stacking a second one.
  auto* known = viewAt<ItemCell>(&node);
  auto& cell = known ? *known : viewOn<ItemCell>(node, ItemCell::Widgets{.tip = "Button_bg"});
  item ? cell.setItem(item[0].toInt(), item[1].toInt()) : cell.clear();
  cell.widget("Image_lock").setVisible(kind == high && !hasPass());
  cell.widget("Text_complete").setVisible(state == claimed);
  cell.widget("light").setVisible(state == ready);
  if (state == ready)
    cell.onClick("Button_bg", own([kind, id, button = Weak<Node>(node)] {
                   // The node is held weakly, because it may be gone by the time of the tap.
                   request(build::MSG_HILELAND_GETGIFT(false, kind, id), {}, {.button = button});
                 }));
}

// ---------------------------------------------------------------- tasks

void holeLandLayer::showTasks() {
  const int64_t type = taskKinds_.selected() == 0 ? TASK_OF_DAY : TASK_OF_WEEK;
  std::vector<std::shared_ptr<const taskData>> tasks;
  // Empty entries are skipped, so fillTask can rely on a real task.
  for (const auto& [id, task] : taskState().taskList)
    if (task && task->getDef()["type"].toInt() == type) tasks.push_back(task);
  // Tasks that can be claimed move to the top. The partition is stable, so both groups keep the
  // order of the task list.
  std::ranges::stable_partition(tasks,
                                [](const auto& task) { return task->progress == taskData::completeAble; });
  tasks_.setRecords(std::move(tasks));
}

void holeLandLayer::fillTask(Row& row, const taskData& task) {
  const Value& def = task.getDef();
  const std::string awards = def["awards"].toText();
  const auto parts = me::splitStr(awards, '|');
  // The points are the second part of the awards, times the bonus of the pass, which counts as 1
  // if absent. With 15 points and a bonus of 1.5 this gives 22.5, shown as +22 since the cast cuts
  // the fraction. Awards without a second part give +0.
  const double points = parts.size() > 1 ? Value(parts[1]).toNumber() * pass_["addition"].toNumber(1) : 0;
  const std::string name = def["name"].toText(), goal = Markup::plain(def["gole"].toText());
  row.setText("Text_task_name", name);
  // A goal that only says the name again is left blank.
  row.setText("goal", goal == name ? "" : goal);
  row.setText("Text_task_item_num", fmt::format("+{}", int64_t(points)));
  constexpr int64_t grandPass = 2;
  row.widget("Text_task_item_num")
      .setColor(Color::hex(pass_["buy"].toInt() == grandPass ? "51ef38" : "efb238"));
  row.setText("Text_task_cell_process",
              fmt::format("{}/{}", task.item[0][1].toInt(), task.item[0][2].toInt()));
  row.widget<Image>("Image_item_icon").setPicture(fmt::format("taskIcon{}.png", def["typeIcon"].toInt()));
  // Anything neither completed nor ready to claim counts as locked, and its button then leads to
  // the place of the task instead of claiming.
  const auto state = task.progress == taskData::completed      ? ClaimState::claimed
                     : task.progress == taskData::completeAble ? ClaimState::ready
                                                               : ClaimState::locked;
  ClaimButton(row).show(state, build::TASK_COMPLETE(task.id, {}));
  if (state == ClaimState::locked)
    ClaimButton(row).leadTo("go"_text, own([this, def] {
                              close();
                              goToTask(def);
                            }));
}

}  // namespace

void openHolyLand() { winMgr::openOnce<holeLandLayer>(); }
