/*
 * Drives the activities window through a simulated stage: a test opens it, feeds it server answers
 * as JSON, then checks what is shown and which requests went out. The list has to come first, as
 * it fills the cells; a detail answer then brings up the panel of one activity. Tests that look
 * for a repeated request clear stage.sent beforehand, since an equal request from the opening
 * could otherwise satisfy the check.
 */
#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "model/state/ranks.h"
#include "tests/Stage.h"

namespace {

class ActivitiesWindow : public testing::Test {
 protected:
  void open(int64_t group = 1, int64_t id = 0) {
    openActivities(group, id);
    // Three entries carry gp 1 and the last carries gp 2, so a window opened for group 1 has cells
    // 0 to 2 for 3, 88 and 39, and 45 gets none.
    stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [{"id": 3, "gp": 1}, {"id": 88, "gp": 1, "zk": "60%"},
                                                       {"id": 39, "gp": 1}, {"id": 45, "gp": 2}]})");
    stage.wait(0.5);
  }
  void detail(const std::string& json) { stage.receive(MsgType::ACTIVITY_INIT_VIEW, json); }

  Stage stage;
};

TEST_F(ActivitiesWindow, listsItsGroupAndShowsWhatIsOpened) {
  // Key 88 belongs to the second entry of the list, so cell 1 must carry the red point and cell 0
  // must not.
  change(rankState()).UI_REDPOINT["payBtn"]["88"] = 1;
  open(1, 3);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":3})");
  EXPECT_FALSE(stage.shows("table_cell[3]"));
  EXPECT_TRUE(stage.shows("table_cell[1]/redpoint"));
  EXPECT_FALSE(stage.shows("table_cell[0]/redpoint"));

  detail(R"({"activityId": 3, "list": [{"defId": 1, "status": 1, "items": [[9008, 5]]}]})");
  EXPECT_TRUE(stage.shows("signinSubcell"));
  stage.tap("table_cell[2]");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":39})");
  EXPECT_TRUE(stage.shows("signinSubcell"));  // until the answer is there
  detail(R"({"activityId": 39, "list": []})");
  EXPECT_FALSE(stage.shows("signinSubcell"));
  EXPECT_TRUE(stage.shows("sumPayCell"));

  stage.sent.clear();
  // Cell 2 is the one on show by now, and its data is fresh, so a second tap must send nothing.
  stage.tap("table_cell[2]");
  EXPECT_TRUE(stage.sent.empty());
  detail(R"({"activityId": 2})");  // has no panel
  EXPECT_FALSE(stage.shows("sumPayCell"));
  detail("{}");
  closeActivities();
  EXPECT_FALSE(stage.shows("promotionView"));
}

TEST_F(ActivitiesWindow, asksAnewForWhatIsOld) {
  open(1, 3);
  stage.sent.clear();
  stage.mendLink();  // before anything was shown
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":3})");
  detail(R"({"activityId": 3, "list": []})");
  stage.sent.clear();
  stage.mendLink();  // an answer was perhaps lost
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":3})");
  stage.sent.clear();
  // The red point makes the data of 3 stale, so tapping the cell that is already selected has to
  // ask for it again.
  stage.receive(MsgType::MSG_RED_POINT_UPDATE, R"({"3": 1})");  // another day has begun
  stage.tap("table_cell[0]");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":3})");
}

TEST_F(ActivitiesWindow, asksForNoOtherOneWhileThePlayerWaits) {
  open(1, 3);
  detail(R"({"activityId": 3, "list": []})");
  // The tap comes 59.5 seconds after the list and the check at 61.5, so a full minute passes while
  // the answer for 39 is outstanding.
  stage.wait(59);
  stage.tap("table_cell[2]");
  stage.sent.clear();
  stage.wait(2);
  EXPECT_FALSE(stage.hasSent(MsgType::ACTIVITY_LIST)) << "its answer would come last";
}

TEST_F(ActivitiesWindow, whatIsOverGivesWayToTheFirst) {
  open(1, 3);
  detail(R"({"activityId": 3, "list": []})");
  // The new list lacks 3, which is on show, so its first entry, 88, is asked for instead.
  stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [{"id": 88, "gp": 1}, {"id": 39, "gp": 1}]})");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":88})");
}

TEST_F(ActivitiesWindow, theFirstOneComesIntoView) {
  std::string list;
  // The ids skip 4 and 8, which leaves twelve: 14 sits in cell 11 and 1 in cell 0, at opposite
  // ends of the table.
  for (int id : {1, 2, 3, 5, 6, 7, 9, 10, 11, 12, 13, 14})
    list += (list.empty() ? "" : ",") + std::string(R"({"gp": 1, "id": )") + std::to_string(id) + "}";
  openActivities(1, 14);
  stage.receive(MsgType::ACTIVITY_LIST, R"({"list": [)" + list + "]}");
  detail(R"({"activityId": 14})");
  EXPECT_TRUE(stage.shows("table_cell[11]/ImageView_cell_select"));
  detail(R"({"activityId": 1})");  // to which a button leads
  stage.wait(0.1);
  EXPECT_TRUE(stage.shows("table_cell[0]/ImageView_cell_select"));
}

/// Goes on while others are shown. Its layout is as good as any.
class chestBar final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;
  // A kept panel is hidden, not destroyed, when another activity is shown.
  bool isKept() const override { return true; }

 private:
  void refresh() override {}
};
// Ties id 990 to chestBar; being at namespace scope, it is constructed before the tests run.
const Activities<chestBar> wheel{990};

TEST_F(ActivitiesWindow, aWheelGoesOnWhileOthersAreShown) {
  open();
  detail(R"({"activityId": 990})");
  // A weak reference doesn't keep the node alive, so finding it set and visible later proves that
  // the same node came back and no new one was built.
  Weak<Node> kept = stage.find("chestBar");
  detail(R"({"activityId": 39})");
  EXPECT_FALSE(stage.shows("chestBar"));
  detail(R"({"activityId": 990})");
  EXPECT_FALSE(stage.shows("sumPayCell"));
  EXPECT_TRUE(kept && kept->visible());

  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":990})");
  detail(R"({"activityId": 990})");
  EXPECT_TRUE(kept && kept->visible());
}

}  // namespace
