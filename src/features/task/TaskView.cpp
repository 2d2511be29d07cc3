/*
 * Lists the player's tasks under two tabs and shows the chosen one in detail. refresh() ties it
 * together: it picks the tab's tasks from taskState(), sorts them, keeps or replaces the selection
 * and hands it to showTask(). The buttons act on that same selection. Claiming and paying to
 * finish both end in complete(), which sends the request and leaves the records alone.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/fillScroll.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/userSettings.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "task/task.h"

namespace {

using Task = std::shared_ptr<const taskData>;

/// The player's own tasks: those that lead through the game, and those of the day.
class TaskView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void fillRow(Row& cell, const Task& task);
  void showTask(const Task& task);
  void complete(const taskData& task, const Value& gems);

  TabBar tabs_{*this, {"Button_tab_target", "Button_tab_daily"}, [this](int) {
                 // With the selection cleared first, refresh() finds no chosen row and opens the
                 // new tab at its first task.
                 tasks_.select({});
                 refresh();
               }};
  TableList<Task> tasks_{*this,
                         "tasks",
                         "task_cell",
                         [this](Row& cell, const Task& task) { fillRow(cell, task); },
                         {.tap =
                              [this](Row&, const Task& task) {
                                tasks_.select(task->id);
                                showTask(task);
                              },
                          .key = [](const Task& task) { return Value(task->id); }}};
};

constexpr int64_t targetTask = 1, dailyTask = 3;
int64_t typeOf(const taskData& task) { return task.getDef()["type"].toInt(); }

void TaskView::init() {
  closeOn({"Button_cancel"});
  onClick("Button_GoTo_task", [this] {
    // Copied before close(), as the selection belongs to the window that is going away.
    const Value row = tasks_.selection()->getDef();
    close();
    goToTask(row);
  });
  onClick("Button_get_goods", [this] { complete(*tasks_.selection(), {}); });
  onClick("Button_immediately_complete", [this] {
    // The lambda shares ownership of the task, so the record is still there once the player agrees
    // to pay, even if the list has changed by then.
    const Task task = tasks_.selection();
    spendGems(task->quick.toInt(), own([this, task] { complete(*task, task->quick); }));
  });
  tabs_.select(0);
  shows([this] { refresh(); });
}

void TaskView::refresh() {
  const int64_t type = tabs_.selected() == 0 ? targetTask : dailyTask;
  std::vector<Task> tasks;
  bool isDailyReady = false;
  // Goes over the whole list and not just this tab's tasks, because the badge of the daily tab
  // must be right while the other tab is open.
  for (const auto& [id, task] : taskState().taskList) {
    if (typeOf(*task) == type) tasks.push_back(task);
    isDailyReady |= typeOf(*task) == dailyTask && task->progress == taskData::completeAble;
  }
  tabs_.setBadge(1, isDailyReady);
  // False sorts before true, so completable tasks come first; the minus sign puts the higher
  // sortid first within each group. A completable task with sortid 3 and two others with 9 and 5
  // get (false, -3), (true, -9) and (true, -5), in that order. Equal keys keep the order of
  // taskList.
  const auto order = [](const Task& task) {
    return std::pair(task->progress != taskData::completeAble, -task->getDef()["sortid"].toInt());
  };
  std::ranges::stable_sort(tasks, {}, order);

  // What takes the place of a task that is gone is chosen next.
  const size_t before = size_t(std::max(tasks_.selected(), 0));
  tasks_.setRecords(std::move(tasks));
  const auto& shown = tasks_.records();
  // If the last of five rows, index 4, is gone, min(4, 3) chooses the new last one. The test for
  // an empty list has to come first, since size() - 1 would wrap around at 0.
  if (tasks_.selected() < 0 && !shown.empty()) tasks_.select(shown[std::min(before, shown.size() - 1)]->id);
  showTask(tasks_.selection());
}

void TaskView::fillRow(Row& cell, const Task& task) {
  const Value& row = task->getDef();
  const bool isReady = task->progress == taskData::completeAble;
  constexpr int64_t isNew = 1;
  cell.widget("task_cell_bg_pitch").setVisible(cell.selected);
  cell.widget("task_cell_bg_normal").setVisible(!cell.selected);
  cell.widget("Image_new")
      .setVisible(!isReady && !cell.selected && client().settings.getNewTaskFlag(row["id"].toInt()) == isNew);
  cell.widget("task_cell_complete").setVisible(isReady);
  cell.widget<Image>("icon").setPicture(fmt::format("taskIcon{}.png", row["typeIcon"].toInt()));
  cell.setText("task_cell_conent", row["name"].toText());
  cell.widget("task_cell_conent").setColor(cell.selected ? Color{253, 224, 153} : Color{213, 190, 150});
  const bool isMain = row["comConType"].text() == "upBuilding:center";
  cell.setText("taskTypeTxt", isMain ? "mainTask"_text : typeOf(*task) == dailyTask ? "daily"_text : "");
}

/// "3/10", with names where several things are wanted.
std::string progressOf(const taskData& task) {
  std::string text;
  // A goal holds an id, the present amount and the wanted one. Two goals give "A: 3/10  B: 0/5";
  // no goals give an empty text.
  for (const Value& goal : task.item.items()) {
    if (!text.empty()) text += "  ";
    if (task.item.size() > 1) text += cfgStore().row(CfgType::ETC, goal[0])["name"].toText() + ": ";
    text += fmt::format("{}/{}", me::formatThousands(goal[1].toNumber()),
                        me::formatThousands(goal[2].toNumber()));
  }
  return text;
}

void TaskView::showTask(const Task& task) {
  widget("Node_left").setVisible(bool(task));
  widget("noTask").setVisible(!task);
  // All that follows reads through the pointer, so an empty selection must stop here.
  if (!task) return;
  constexpr int64_t seen = 2;
  const Value& row = task->getDef();
  const bool isReady = task->progress == taskData::completeAble;
  // Being shown counts as being seen: fillRow() marks a task as new for flag 1 alone.
  client().settings.setNewTaskFlag(row["id"].toInt(), seen);
  setText("task_Title_label", row["name"].toText());
  setText("In_tilte_label_Node", Markup::plain(row["gole"].text()));
  setText("task_num", progressOf(*task));
  widget("task_num").setColor(isReady ? Color{134, 207, 134} : Color{255, 104, 92});
  fillScrollText(widget<ScrollView>("task_infor_concent_scroll"), Markup::plain(row["desc"].text()), 20,
                 {201, 191, 168});
  RewardRow(*this, "Node_Goods", {.scale = 0.75}).show(row["awardProps"]);

  constexpr int64_t doneNowhere = 489;
  widget("Button_GoTo_task").setVisible(!isReady && task->id != doneNowhere);
  widget("Button_get_goods").setVisible(isReady);
  widget("Button_immediately_complete").setVisible(task->quick.toInt() > 0);
  setText("ndiamond", me::formatThousands(task->quick.toNumber()));
}

void TaskView::complete(const taskData& task, const Value& gems) {
  // A plain claim passes empty gems, which also decides which of the two buttons goes with the
  // request.
  request(build::TASK_COMPLETE(task.id, gems), {},
          {.button = widget(gems ? "Button_immediately_complete" : "Button_get_goods")});
}

}  // namespace

void openTasks() { winMgr::openOnce<TaskView>(); }
