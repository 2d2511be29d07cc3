/*
 * Shows the present chapter with its tasks and lets the player claim each task, claim the chapter
 * or go to where a task is done. The status of the chapter and of each task decides which buttons
 * can be seen or used. showChapter() draws the head and fill() one row, both from taskState(), and
 * the claims are sent as requests without changing that state here.
 */
#include <fmt/format.h>

#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/tasks.h"
#include "task/task.h"
#include "task/taskRewards.h"

namespace {

/// The present chapter: its tasks, the way to each, and what they bring.
class taskCaphterLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showChapter();
  void fill(Row& cell, const Value& task);
  void claim(const Value& task, Node& button);
  void go(const Value& row);

  TableList<Value> tasks_{*this, "chapter_cells", "chapter_cell",
                          [this](Row& cell, const Value& task) { fill(cell, task); }};
};

void taskCaphterLayer::init() {
  closeOn({"close"});
  onClick("Button_Allget", [this] {
    // Checked again at the tap; a chapter that is still running or already claimed sends no
    // request.
    if (taskState().taskCaphterDataTitle["status"].toInt() != CHAPTER_READY) return;
    // The window closes when the answer arrives, not at the tap.
    request(build::TASK_CAPHTER_GET_TITLE(), own([this](const Value&) { close(); }),
            {.button = widget("Button_Allget")});
  });
  shows([this] {
    showChapter();
    tasks_.setRecords(taskState().taskCaphterData.toVector());
  });
}

void taskCaphterLayer::showChapter() {
  const Value& chapter = taskState().taskCaphterDataTitle;
  const Value& row = cfgStore().row(CfgType::CAPHTER_TITLE, chapter["id"]);
  widget<Image>("Image_jz_lm").setPicture(fmt::format("ui_zjrw_xtext_0{}.png", chapter["id"].toInt()));
  setText("Image_jz", formatPercent("chapterNumber"_text, chapter["id"]));
  setText("Image_jz_name", row["name"].toText());
  setText("Text_jz_desc", row["desc"].toText());
  RewardRow(*this, "list_bottom", {.scale = 0.63}).show(rewardPairs(row["reward"]));
  Node& button = widget("Button_Allget");
  const bool isReady = chapter["status"].toInt() == CHAPTER_READY;
  me::setBtnEnabled(button, isReady);
  if (isReady) {
    me::highlightNode(button);
  } else {
    // The same button is drawn again on each update, so a highlight from an earlier one has to be
    // taken off.
    button.stopActions();
    button.setColor({});
  }
  const Value& next = cfgStore().row(CfgType::CAPHTER_TITLE, chapter["nextId"]);
  // Once the chapter is claimed and a next one exists, a line with the centre level it needs takes
  // the button's place. After the last chapter there is no next row, so the button stays,
  // disabled, and the line is empty.
  const bool waits = chapter["status"].toInt() == CHAPTER_CLAIMED && next;
  button.setVisible(!waits);
  setText("next", waits ? formatText("nextAtTownCentre"_text, next["centerLevel"]) : "");
}

void taskCaphterLayer::fill(Row& cell, const Value& task) {
  const Value& row = cfgStore().row(CfgType::CAPHTER_TASK, task["id"]);
  cell.setText("Text_Cell_Name", row["gole"].toText());
  cell.setText("Text_Cell_Process", fmt::format("[{}/{}]", me::formatThousands(task["value"].toNumber()),
                                                me::formatThousands(task["maxValue"].toNumber())));
  showRewardLine(cell, "awards", rewardPairs(row["awards"]));
  const int64_t status = task["status"].toInt();
  // Each status value shows one of these three: the way to the task, the claim button or the mark
  // of completion.
  cell.widget("Button_Go").setVisible(status == CHAPTER_RUNS);
  cell.widget("Button_Get").setVisible(status == CHAPTER_READY);
  cell.widget("Image_complete").setVisible(status == CHAPTER_CLAIMED);
  // The row is captured by value, so the tap doesn't depend on the reference taken above.
  cell.onClick("Button_Go", [this, row] { go(row); });
  cell.onClick("Button_Get", [this, task, &cell] { claim(task, cell.widget("Button_Get")); });
}

void taskCaphterLayer::claim(const Value& task, Node& button) {
  request(build::TASK_CAPHTER_GET_TASK(task["id"]), {}, {.button = button});
}

void taskCaphterLayer::go(const Value& row) {
  // The window goes first, so that it doesn't cover the place the task leads to.
  close();
  goToTask(row);
}

}  // namespace

void openChapterTasks() { winMgr::openOnce<taskCaphterLayer>(); }
