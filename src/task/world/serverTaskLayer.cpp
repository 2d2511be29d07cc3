/*
 * Shows the world's goals by kind and lets the player claim their rewards. The kinds have to
 * arrive first; showKinds then chooses the first of them. choose empties the table and asks the
 * server, whose answer showList keeps in list_. From there the goals go to showGrowWay if the kind
 * is growth, else through fill into the rows. Claims change a status in that list, on which the
 * red points rest too.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "model/PlayerData.h"
#include "model/text.h"
#include "model/time.h"
#include "protocol/build.h"
#include "task/task.h"
#include "task/taskRewards.h"
#include "task/world/worldTasks.h"

namespace {

constexpr int64_t growthKind = 2;

/// Goals of the whole world by kind. One kind is the growth of the player's own town.
class serverTaskLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showKinds();
  void choose(int64_t kind);
  void ask() const { sendCommand(build::WORLD_TASK_LIST(kind_)); }
  void showList(const Value& c);
  void markKind();
  void fill(Row& row, const Value& task);
  void claim(Value task, Node& button);

  int64_t kind_ = 0;
  Value list_;
  TableList<Value> kinds_{
      *this,
      "kinds",
      "table_cell",
      [](Row& row, const Value& kind) {
        row.setText("nameTxt", cfgStore().row(CfgType::WORLD_TASK_NAME, kind["defId"])["name"].toText());
        row.widget("img_select").setVisible(row.selected);
        const std::string key = fmt::format("world_task_{}", kind["type"].toInt());
        row.widget("redpoint").setVisible(user().UI_REDPOINT["serverTaskBtn"][key] == 1);
      },
      {.tap =
           [this](Row&, const Value& kind) {
             // A tap on the chosen kind is ignored; choose would empty the table and ask again.
             if (kind["type"].toInt() != kind_) choose(kind["type"].toInt());
           },
       .key = [](const Value& kind) { return Value(kind["type"].toInt()); }}};
  TableList<Value> tasks_{*this, "worldTasks", "item_cell",
                          [this](Row& row, const Value& task) { fill(row, task); }};
};

void serverTaskLayer::init() {
  closeOn({"close"});
  for (const char* event : {"serverTaskLayer", "serverTaskLayerclose"})
    onEvent(event, [this](const Value&) { close(); });
  onEvent("UI_RED_POINT", [this](const Value&) { kinds_.reload(); });
  onMessage(MsgType::WORLD_TASK_NAME_LIST, [this] { showKinds(); });
  onMessage(MsgType::WORLD_TASK_LIST, [this](const Value& c) { showList(c); });
  onMessage(MsgType::GROW_WAY_GET, [this] { ask(); });
}

void serverTaskLayer::showKinds() {
  const auto kinds = user().serverTaskList["list"].items();
  kinds_.setRecords({kinds.begin(), kinds.end()});
  if (!kinds.empty()) choose(kinds[0]["type"].toInt());
}

void serverTaskLayer::choose(int64_t kind) {
  kind_ = kind;
  kinds_.select(kind);
  // The former kind's rows go at once, as the answer takes a while; showList then fills the table
  // or shows the road.
  tasks_.setRecords({});
  widget("growth").setVisible(false);
  setText("img_title", engine().texts.get(kind == growthKind ? "tid91950" : "tid91951"));
  ask();
}

void serverTaskLayer::showList(const Value& c) {
  if (c["type"].toInt() != kind_) return;  // the player has gone on to another one
  list_ = c["list"];
  // `time` is what was left, in milliseconds, when the answer came. A fixed end keeps refilled
  // rows from starting over: 60'000 received at 1'000'000 ends at 1'060'000, even for a row filled
  // 20 seconds later.
  for (Value task : list_.items()) task.set("endsAt", double(me::nowMs()) + task["time"].toNumber());
  markKind();
  widget("growth").setVisible(kind_ == growthKind);
  if (kind_ == growthKind) return showGrowWay(*this, widget<ScrollView>("growth"), list_);
  const auto tasks = list_.items();
  const auto first = [&](const char* field, int64_t value) {
    return int(std::ranges::find(tasks, value, [&](const Value& task) { return task[field].toInt(); }) -
               tasks.begin());
  };
  constexpr int64_t claimable = 1;
  // A goal to claim goes before a running one: with statuses 0, 2, 1 row 2 is shown. If neither is
  // found, `first` gives the size of the list and row 0 is taken.
  int shown = first("status", claimable);
  if (shown == int(tasks.size())) shown = first("process", RUNNING);
  tasks_.setRecords({tasks.begin(), tasks.end()}, shown == int(tasks.size()) ? 0 : shown);
}

/// Its red point, also at the HUD's button.
void serverTaskLayer::markKind() {
  // Goes by list_ and kind_ as they stand, so showList and claim change the list before they call
  // this.
  const bool isReady =
      std::ranges::any_of(list_.items(), [](const Value& task) { return task["status"].toInt() == 1; });
  user().UI_REDPOINT["serverTaskBtn"][fmt::format("world_task_{}", kind_)] = isReady;
  client().events.post("UI_RED_POINT");
}

void serverTaskLayer::fill(Row& row, const Value& task) {
  const Value& goal = cfgStore().row(CfgType::WORLD_TASK, task["id"]);
  const int64_t phase = task["process"].toInt(), status = task["status"].toInt();
  row.setText("nameTxt", goal["name"].toText());
  row.setText("Text_target", goal["desc"].toText());
  auto& icon = row.widget<Image>("icon");
  icon.setPicture("world_task_" + task["icon"].toText() + ".png");
  icon.setGrey(phase == NOT_OPEN);
  row.setText("Text_limit", formatText("tid91954", task["level"]));

  const double most = task["max"].toNumber();
  // The maximum picks the style of both numbers: at 20'000 a value of 500 goes through
  // formatShortNumber too, while exactly 10'000 still gets thousands.
  const auto written =
      most > 10'000 ? me::formatShortNumber : [](double n) { return me::formatThousands(n); };
  row.setText("Text_process", formatText("tid91955", written(task["value"].toNumber()), written(most)));
  row.widget("Text_process").setVisible(task["stype"].toInt() == 1);

  row.widget("Image_time_bg").setVisible(phase == RUNNING);
  row.widget("Image_complete").setVisible(phase == REACHED);
  row.widget("Image_end").setVisible(phase == ENDED);
  auto& time = row.widget<Text>("Text_time");
  // At the end of the countdown the server is asked for the list anew. A negative `time` gets the
  // fixed text even while the goal runs.
  if (phase == RUNNING && task["time"].toInt() >= 0)
    countDown(time, Deadline::at(task["endsAt"].toNumber()), {.onEnd = own([this] { ask(); })});
  else
    time.setText(engine().texts.get("tid90103"));

  // A copy, so that pushing the pairs of `unlock` leaves what rewardPairs returned as it was.
  Value gifts = rewardPairs(task["reward"]).copy();
  const Value more = rewardPairs(task["unlock"]);
  for (const Value& pair : more.items()) gifts.push(pair);
  RewardRow(row, "gift", {.scale = 0.55}).show(gifts);

  auto& button = row.widget<Button>("Button_get");
  constexpr const char* titles[] = {"tid91953", "tid91265", "tid90085"};
  const bool isReady = status == 1 && phase != NOT_OPEN;
  // Clamping keeps the index inside `titles`: a status of 5 is read as 2, -1 as 0. A goal not yet
  // open has its own title whatever its status.
  button.setTitle(
      engine().texts.get(phase == NOT_OPEN ? "tid91952" : titles[std::clamp<int64_t>(status, 0, 2)]));
  me::setBtnEnabled(button, isReady);
  button.onClick([this, task, &button] { claim(task, button); });
  row.node().setTouchable(true);
  row.node().onClick([task] { openWorldTask(task); });
}

void serverTaskLayer::claim(Value task, Node& button) {
  request(build::WORLD_TASK_GET(task["id"]), own([this, task](const Value&) mutable {
            // Must come before the two calls below: markKind looks for goals still at 1, and
            // reload runs fill again, which now takes the last title and disables the button.
            task.set("status", 2);
            markKind();
            tasks_.reload();
          }),
          {.button = button});
}

}  // namespace

void openWorldTasks() { winMgr::openOnce<serverTaskLayer>(); }
