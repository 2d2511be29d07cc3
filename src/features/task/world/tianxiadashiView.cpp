/*
 * Shows the goals of one kind as a strip of stages above a set of pages, one card to a page. The
 * records, the stages and the pages share one index, so they are rebuilt together in showDetail.
 * Turning a page, an arrow and a tap on a stage all end in selectPage, which sets the arrows, the
 * colours and the strip's position. A claim on a card updates the red point and runs showDetail
 * again with the stored records.
 */
#include "common/Shown.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "engine/ui/PageView.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "protocol/build.h"
#include "task/world/WorldTaskCard.h"
#include "task/world/worldTasks.h"

namespace {

/// The goals of the world as a road of stages, with a page for each.
class tianxiadashiView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showDetail(const Value& tasks);
  void selectPage(int page);

  Value tasks_;
  std::vector<View*> stages_;
  PageView& pages_ = widget<PageView>("itemPv");
};

void tianxiadashiView::init() {
  closeOn({"close"});
  pages_.onTurn([this](int page) { selectPage(page); });
  for (const auto& [arrow, by] : {std::pair{"Image_Left_arr", -1}, {"Image_right_arr", 1}})
    onClick(arrow, [this, by = by] {
      // The page is read back after the turn instead of being computed, so the selection follows
      // what the pages really did.
      pages_.turnTo(pages_.page() + by);
      selectPage(pages_.page());
    });
  shows(build::WORLD_TASK_LIST(stagesKind), [this](const Value& c) { showDetail(c["list"]); },
        {.fits = where("type", stagesKind)});
}

void tianxiadashiView::showDetail(const Value& tasks) {
  tasks_ = tasks;
  noteWhenTheyEnd(tasks_);
  auto& road = widget<ListView>("road");
  // Taken before stages_ is emptied below; later it tells the first filling from a refill, in
  // which the player's page is kept.
  const bool isNew = stages_.empty();
  int present = pages_.page();  // where the player is, he stays
  const Vec2 seen = road.offset();
  road.removeChildren();
  stages_.clear();
  bool isRunning = false;
  for (int index = 0; const Value& task : tasks_.items()) {
    const int64_t phase = task["process"].toInt();
    auto& stage = viewOn<View>(road.add(cloneOf("stage")));
    stage.setText("name", cfgStore().row(CfgType::WORLD_TASK, task["id"])["name"].toText());
    stage.widget("Image_bar").setVisible(phase != NOT_OPEN);
    stage.widget<Image>("Image_UnLock").setPicture(phase == NOT_OPEN ? "guard_8.png" : "guard_8_1.png");
    stage.node().setTouchable(true);
    stage.node().onClick(own([this, index] {
      pages_.turnTo(index);
      selectPage(index);
    }));
    stages_.push_back(&stage);
    // Picks the last running goal, or the last open one if none runs. The phases 2, 1, 2, 0 lead
    // to index 1, because after a running goal only another running one counts; 3, 2, 0 also lead
    // to 1.
    if (isNew && phase != NOT_OPEN && (phase == RUNNING || !isRunning)) present = index;
    isRunning |= phase == RUNNING;
    ++index;
  }
  // A page reads its record from tasks_ when it is made, so tasks_ must already hold the list that
  // gave the number of pages.
  pages_.setPages(int(tasks_.size()), own([this](Node& page, int index) {
                    Node& card = page.add(cloneOf("single_panel"));
                    viewOn<WorldTaskCard>(card).show(tasks_[size_t(index)], own([this] {
                                                       markWorldTasks(stagesKind, tasks_);
                                                       showDetail(tasks_);
                                                     }));
                  }));
  pages_.turnTo(present, 0);
  selectPage(present);
  // Has to follow selectPage, whose own scrolling to the chosen stage it replaces.
  if (Shown::isRefilling()) road.scrollTo(seen);
}

void tianxiadashiView::selectPage(int page) {
  // Without any stages both arrows are hidden, the loop does nothing, and the check at the end
  // keeps page 0 from reaching into the empty list.
  const int count = int(stages_.size());
  widget("Image_Left_arr").setVisible(page > 0);
  widget("Image_right_arr").setVisible(page < count - 1);
  for (int index = 0; index < count; ++index) {
    constexpr Color chosen{247, 184, 102}, reached{174, 148, 115}, closed{144, 144, 144};
    // The chosen stage has its colour even when its goal is still closed.
    const bool isOpen = tasks_[size_t(index)]["process"].toInt() != NOT_OPEN;
    stages_[size_t(index)]->widget("name").setColor(index == page ? chosen : isOpen ? reached : closed);
  }
  if (page < count) widget<ListView>("road").scrollToNode(stages_[size_t(page)]->node(), 0.2);
}

}  // namespace

void openWorldStages() { winMgr::openOnce<tianxiadashiView>(); }
