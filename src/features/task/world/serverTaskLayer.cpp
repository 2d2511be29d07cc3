#include <fmt/format.h>

#include "common/blocks/RedPoint.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "model/state/ranks.h"
#include "model/state/tasks.h"
#include "protocol/build.h"
#include "task/task.h"
#include "task/world/WorldTaskCard.h"
#include "task/world/worldTasks.h"

namespace {

constexpr int64_t growthKind = 2;

/// Goals of the whole world by kind. One kind is the growth of the player's own town.
class serverTaskLayer final : public View {
 public:
  using View::View;
  void showKinds();

 private:
  void init() override;
  void choose(int64_t kind);
  void ask() { askFor(*this, build::WORLD_TASK_LIST(kind_)); }
  void showList(const Value& c);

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
        row.widget("redpoint").setVisible(hasRedPoint("serverTaskBtn", key));
      },
      {.tap =
           [this](Row&, const Value& kind) {
             if (kind["type"].toInt() != kind_) choose(kind["type"].toInt());
           },
       .key = [](const Value& kind) { return Value(kind["type"].toInt()); }}};
  TableList<Value> tasks_{*this, "worldTasks", "item_cell", [this](Row& row, const Value& task) {
                            viewOn<WorldTaskCard>(row.node()).show(task, kind_, own([this] {
                                                                     markWorldTasks(kind_, list_);
                                                                     tasks_.reload();
                                                                   }));
                          }};
};

void serverTaskLayer::init() {
  closeOn({"close"});
  onClick("btn_stages", openWorldStages);
  onRedPoints(*this, [this] { kinds_.reload(); });
  onMessage(MsgType::WORLD_TASK_LIST, [this](const Value& c) { showList(c); });
  onMessage(MsgType::GROW_WAY_GET, [this] { ask(); });
}

void serverTaskLayer::showKinds() {
  const Value& kinds = taskState().serverTaskList["list"];
  kinds_.setRecords(kinds.toVector());
  widget("noGoals").setVisible(kinds.size() == 0);
  kinds_.keepSelected();
  if (kinds.size() > 0) choose(kinds_.selection()["type"].toInt());
}

void serverTaskLayer::choose(int64_t kind) {
  kind_ = kind;
  kinds_.select(kind);
  tasks_.setRecords({});
  for (const char* name : {"growth", "noGoals"}) widget(name).setVisible(false);
  widget("btn_stages").setVisible(kind == stagesKind);
  setText("text_center_lv", "");
  setText("img_title", kind == growthKind ? "pathOfGrowth"_text : "worldTasks"_text);
  ask();
}

void serverTaskLayer::showList(const Value& c) {
  if (c["type"].toInt() != kind_) return;  // the player has gone on to another one
  list_ = c["list"];
  noteWhenTheyEnd(list_);
  markWorldTasks(kind_, list_);
  widget("growth").setVisible(kind_ == growthKind);
  if (kind_ == growthKind) return showGrowWay(*this, widget<ScrollView>("growth"), list_);
  // The first one to be claimed comes into view, or else the last one that runs.
  const auto tasks = list_.items();
  widget("noGoals").setVisible(tasks.empty());
  int shown = 0;
  for (int index = 0; const Value& task : tasks) {
    if (task["process"].toInt() == RUNNING) shown = index;
    ++index;
  }
  const auto ready =
      std::ranges::find(tasks, CLAIMABLE, [](const Value& task) { return task["status"].toInt(); });
  if (ready != tasks.end()) shown = int(ready - tasks.begin());
  tasks_.setRecords(list_.toVector(), shown);
}

}  // namespace

void openWorldTasks() {
  openOnReply<serverTaskLayer>(build::WORLD_TASK_NAME_LIST(),
                               [](serverTaskLayer& window, const Value&) { window.showKinds(); });
}
