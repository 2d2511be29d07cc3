/*
 * Shows the kinds of world goals next to the goals of the chosen one. The answer with the kinds
 * leads to choose, which asks for the goals of a kind, and their answer leads to showList, which
 * stores kind and list and fills the window from them. A claim changes a record within list_ and
 * runs showList again with the stored values, without asking for the list. Growth is drawn as a
 * road by showGrowWay, and the other kinds fill a table of cards.
 */
#include <fmt/format.h>

#include "common/blocks/RedPoint.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "model/state/ranks.h"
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

 private:
  void init() override;
  void showKinds(const Value& kinds);
  void choose(int64_t kind);
  void showList(int64_t kind, const Value& list);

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
             // A tap on the kind already shown would only ask for the same list again.
             if (kind["type"].toInt() != kind_) choose(kind["type"].toInt());
           },
       .key = [](const Value& kind) { return Value(kind["type"].toInt()); }}};
  TableList<Value> tasks_{
      *this, "worldTasks", "item_cell", [this](Row& row, const Value& task) {
        viewOn<WorldTaskCard>(row.node()).show(task, own([this] { showList(kind_, list_); }));
      }};
};

void serverTaskLayer::init() {
  closeOn({"close"});
  onClick("btn_stages", openWorldStages);
  shows(build::WORLD_TASK_NAME_LIST(), [this](const Value& c) { showKinds(c["list"]); });
  shows([this] {  // what was claimed, and red points
    kinds_.reload();
    tasks_.reload();
  });
}

void serverTaskLayer::showKinds(const Value& kinds) {
  // The records have to be there before a selection can be kept among them, and only with at least
  // one kind is there a selection to read.
  kinds_.setRecords(kinds.toVector());
  widget("noGoals").setVisible(kinds.size() == 0);
  kinds_.keepSelected();
  if (kinds.size() > 0) choose(kinds_.selection()["type"].toInt());
}

void serverTaskLayer::choose(int64_t kind) {
  // kind_ is not changed here but with the answer, so until then the goals on the screen and the
  // stored kind still belong together.
  shows(build::WORLD_TASK_LIST(kind), [this, kind](const Value& c) { showList(kind, c["list"]); },
        {.fits = where("type", kind)});
}

void serverTaskLayer::showList(int64_t kind, const Value& list) {
  kind_ = kind;
  list_ = list;
  kinds_.select(kind);
  // Comes before any card is drawn, since the cards count down to endsAt.
  noteWhenTheyEnd(list);
  // Runs after each claim too, which puts the red point out when nothing is left.
  markWorldTasks(kind, list);
  const bool isGrowth = kind == growthKind;
  widget("btn_stages").setVisible(kind == stagesKind);
  widget("growth").setVisible(isGrowth);
  widget("worldTasks").setVisible(!isGrowth);
  widget("noGoals").setVisible(!isGrowth && list.size() == 0);
  setText("img_title", isGrowth ? "pathOfGrowth"_text : "worldTasks"_text);
  // Only the road of growth writes this text, so it is emptied for the other kinds.
  setText("text_center_lv", "");
  if (isGrowth)
    return showGrowWay(*this, widget<ScrollView>("growth"), list, own([this] { showList(kind_, list_); }));
  // The first one to be claimed comes into view, or else the last one that runs.
  const auto tasks = list.items();
  // With the phases 2, 1, 1, 0 and nothing to claim, the table opens at index 2, the last running
  // goal. If entry 0 is claimable, it opens at 0, and so it does when nothing runs.
  int shown = 0;
  for (int index = 0; const Value& task : tasks) {
    if (task["process"].toInt() == RUNNING) shown = index;
    ++index;
  }
  const auto ready =
      std::ranges::find(tasks, CLAIMABLE, [](const Value& task) { return task["status"].toInt(); });
  if (ready != tasks.end()) shown = int(ready - tasks.begin());
  tasks_.setRecords(list.toVector(), shown);
}

}  // namespace

void openWorldTasks() { winMgr::openOnce<serverTaskLayer>(); }
