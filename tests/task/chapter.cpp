/*
 * Tests three task windows, each with a fixture that opens it and feeds it a first list: the tasks
 * of a chapter, the ordinary and daily tasks, and the world tasks with their stages and the growth
 * of the town. A claim is followed from the tap to the request and from the fed answer to the
 * redrawn window. Other tests let time pass or repeat a list, to see that countdowns end, that
 * claims are not sent twice and that a reader keeps his place. The world task window also asks for
 * news by itself, so tests clear the sent messages before they look for a new request.
 */
#include <fmt/format.h>

#include "common/AtStart.h"
#include "common/winMgr.h"
#include "engine/ui/ScrollView.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/state/ranks.h"
#include "model/state/tasks.h"
#include "shell/shell.h"
#include "task/task.h"
#include "tests/Stage.h"

namespace {

// Shows a chapter with one task in each state: status 2 can be claimed, 1 is under way and 3 is
// done. The chapter has a status of its own, where 1 keeps the button for its reward off and 2
// switches it on.
class Chapter : public testing::Test {
 protected:
  Chapter() {
    AtStart::run();
    // Keeps the tutorial from covering the window and catching the taps. The test about the
    // tutorial sets the index back to 17.
    change(taskState()).guideIndex = 99;
    stage.receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 1, "status": 1, "nextId": 2})");
    stage.receive(MsgType::TASK_CAPHTER_DATA,
                  R"({"list": [{"id": 11, "status": 2, "value": 1, "maxValue": 1},
                               {"id": 12, "status": 1, "value": 12345, "maxValue": 20000},
                               {"id": 13, "status": 3, "value": 1, "maxValue": 1}]})");
    openChapterTasks();
    stage.wait(0.5);
  }
  // Looks inside the chapter window only, so that a widget of the same name elsewhere can't
  // satisfy a check.
  bool shows(const char* widget) { return stage.shows(std::string("taskCaphterLayer/") + widget); }

  Stage stage;
};

TEST_F(Chapter, theHudHasRoomForEveryTaskWithItsProgress) {
  constexpr int room = 25;
  // Checks the configured texts and not a window. Each task is written with its progress complete,
  // for example with [20/20] for a goal of 20, and must come back uncut; a new task with too long
  // a text fails here.
  for (const Value& task : cfgStore()[CfgType::CAPHTER_TASK].items()) {
    const std::string line = fmt::format("{0} [{1}/{1}]", task["gole"].toText(), task["num"].toInt());
    EXPECT_EQ(cutTextWidth(line, room), line);
  }
}

TEST_F(Chapter, itsTasksAndThenItsRewardAreClaimed) {
  EXPECT_EQ(stage.text("chapter_cell[1]/Text_Cell_Process"), "[12,345/20,000]");
  EXPECT_TRUE(shows("chapter_cell[1]/Button_Go"));
  EXPECT_TRUE(shows("chapter_cell[2]/Image_complete"));
  stage.shot("chapter");
  stage.tap("chapter_cell[0]/Button_Get");
  EXPECT_EQ(stage.lastSent(MsgType::TASK_CAPHTER_GET_TASK), R"({"id":11})");
  // The update lists task 11 alone. The tap has only sent the request; it is this message that
  // turns the cell into a completed one.
  stage.receive(MsgType::TASK_CAPHTER_DATA_UPDATA,
                R"({"list": [{"id": 11, "status": 3, "value": 1, "maxValue": 1}]})");
  EXPECT_TRUE(shows("chapter_cell[0]/Image_complete"));
  EXPECT_FALSE(stage.find("Button_Allget")->enabled());

  stage.receive(MsgType::TASK_CAPHTER_TITLE, R"({"id": 1, "status": 2, "nextId": 2})");
  stage.tap("Button_Allget");
  EXPECT_TRUE(stage.hasSent(MsgType::TASK_CAPHTER_GET_TITLE));
  // The same answer hands out the reward and opens chapter 2. The name of the new chapter is
  // already in place behind the reward window, while its title animation waits until that window
  // has been closed.
  stage.receive(
      MsgType::TASK_CAPHTER_GET_TITLE,
      R"({"id": 1, "items": [[9008, 50], [104, 1]], "unlock": "1303:1", "openChapter": {"id": 2}})");
  EXPECT_FALSE(shows("Button_Allget"));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("text_chapter_name"), "First Walls");
  stage.shot("chapter reward");
  stage.tap("ChapterRewardView/text_tip");
  EXPECT_FALSE(stage.shows("ChapterRewardView"));
  stage.wait(1.5);
  EXPECT_TRUE(stage.shows("taskCaphterAni"));
  stage.shot("chapter title");
  stage.wait(3);
  EXPECT_FALSE(stage.shows("taskCaphterAni"));
}

TEST_F(Chapter, whatElseIsHeardLetsNobodyClaimTwice) {
  stage.tap("chapter_cell[0]/Button_Get");
  // Food has nothing to do with the claim, but news of it could redraw the cell and bring a fresh
  // button. The claim is still unanswered, so both taps together may send just one request.
  stage.receive(MsgType::ROLE_FOOD_UPDATE, R"({"food": 5})");
  stage.wait(0.5);
  stage.tap("chapter_cell[0]/Button_Get");
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::TASK_CAPHTER_GET_TASK, &Message::t), 1);
}

TEST_F(Chapter, aRefusedClaimCanBeTriedAgain) {
  stage.tap("chapter_cell[0]/Button_Get");
  // The counterpart of the test above: a refusal is an answer too and has to release the button.
  // The sent messages are cleared so that the first claim can't pass for the second.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "TASK_NOT_FINISH"})");
  stage.wait(0.5);
  stage.sent.clear();
  stage.tap("chapter_cell[0]/Button_Get");
  EXPECT_TRUE(stage.hasSent(MsgType::TASK_CAPHTER_GET_TASK));
}

TEST_F(Chapter, theTutorialLeadsFromTheRewardToTheNextTask) {
  startLessons();
  change(user()).scenePopupsReady = true;
  change(taskState()).guideIndex = 17;
  stage.wait(1);
  EXPECT_TRUE(stage.shows("guideView"));
  stage.tap("chapter_cell[0]/Button_Get");
  stage.wait(1);
  // One tap carries the index from 17 to 20 before the server has answered. The guide stays on the
  // screen, and the answer fed next gives it the following task to point at.
  EXPECT_EQ(taskState().guideIndex, 20);
  EXPECT_TRUE(stage.shows("guideView"));
  stage.receive(MsgType::TASK_CAPHTER_DATA_UPDATA,
                R"({"list": [{"id": 11, "status": 3, "value": 1, "maxValue": 1}]})");
  stage.wait(0.5);
  stage.tap("chapter_cell[1]/Button_Go");
  EXPECT_FALSE(stage.shows("taskCaphterLayer"));
}

class Tasks : public testing::Test {
 protected:
  Tasks() {
    change(taskState()).guideIndex = 99;
    // Progress 3 marks what can be claimed and 2 what is under way. The last two numbers of an
    // item are the count so far and the goal, as in 20 of 20 militia. Task 4 is the daily one and
    // appears under the other tab.
    stage.receive(MsgType::TASK_LIST, R"({"list": [
      {"id": 1, "defId": 1001, "progress": 2, "item": [[1, 1, 2]], "quick": 30},
      {"id": 2, "defId": 1003, "progress": 3, "item": [[1, 20, 20]]},
      {"id": 3, "defId": 1002, "progress": 2, "item": [[1, 1, 2]]},
      {"id": 4, "defId": 1101, "progress": 3, "item": [[1, 2, 2]]}]})");
    openTasks();
    stage.wait(0.5);
  }
  Stage stage;
};

TEST_F(Tasks, whatCanBeClaimedComesFirst) {
  EXPECT_EQ(stage.text("task_Title_label"), "Train 20 militia");
  EXPECT_EQ(stage.text("task_cell[1]/task_cell_conent"), "Town centre level 2");
  stage.shot("tasks");
  stage.tap("Button_get_goods");
  // The field is called taskDefId but carries the id of the task, 2, and not its defId, 1003.
  EXPECT_EQ(parseJson(stage.lastSent(MsgType::TASK_COMPLETE))["taskDefId"].toInt(), 2);
  stage.receive(MsgType::TASK_COMPLETE, R"({"id": 2})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("task_Title_label"), "Town centre level 2");
  EXPECT_TRUE(stage.shows("Button_immediately_complete"));
  stage.tap("task_cell[1]");
  EXPECT_EQ(stage.text("task_Title_label"), "Raise a farm to level 2");
  stage.tap("Button_tab_daily");
  EXPECT_EQ(stage.text("task_Title_label"), "Finish 2 buildings");
  // This was the only daily task. With nothing left to select, the panel with the details has to
  // disappear instead of keeping the old text.
  stage.receive(MsgType::TASK_COMPLETE, R"({"id": 4})");
  EXPECT_FALSE(stage.shows("Node_left"));
}

// Opens the window, which asks for the list of type 1, and answers with an empty one. The tests
// then deliver lists of their own as if the server had sent news.
class WorldTasks : public testing::Test {
 protected:
  WorldTasks() {
    openWorldTasks();
    stage.receive(MsgType::WORLD_TASK_NAME_LIST,
                  R"({"list": [{"defId": 1, "type": 1}, {"defId": 2, "type": 2}]})");
    stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 1, "list": []})");
    stage.wait(0.5);
  }
  Stage stage;
};

TEST_F(WorldTasks, oneRunsOutAndOneIsClaimed) {
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TASK_LIST), R"({"type":1})");
  // The three goals stand for the three values of process: 2 is reached and, with status 1, can be
  // claimed; 1 is running with 3000 ms left; 0 has not begun.
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 1, "list": [
    {"id": 1, "icon": 1, "status": 1, "process": 2, "time": 5, "max": 20, "value": 20, "stype": 1, "reward": "9008:50,104:1"},
    {"id": 2, "icon": 2, "status": 0, "process": 1, "time": 3000, "max": 20000, "value": 5, "stype": 1, "reward": "9008:50"},
    {"id": 3, "icon": 3, "status": 0, "process": 0, "time": 0, "max": 20, "value": 0}]})");
  stage.wait(0.1);
  stage.shot("world tasks");
  EXPECT_EQ(rankState().UI_REDPOINT.at("serverTaskBtn").at("world_task_1"), 1);
  stage.tap("item_cell[0]/Button_get");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TASK_GET), R"({"id":1})");
  stage.receive(MsgType::WORLD_TASK_GET, R"({"items": [[9008, 50]]})");
  EXPECT_EQ(rankState().UI_REDPOINT.at("serverTaskBtn").at("world_task_1"), 0);
  // The request made on opening is still in the list. Once it is gone, a new one within 3.5
  // seconds can come only from the window itself, after the 3 seconds of the second goal.
  stage.sent.clear();
  stage.wait(3.5);
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_TASK_LIST));  // the second one is over: how did it end?
}

TEST_F(WorldTasks, oneMayBringNothingAtOnce) {
  stage.receive(MsgType::WORLD_TASK_LIST,
                R"({"type": 1, "list": [{"id": 1, "icon": 1, "status": 1, "process": 2}]})");
  stage.tap("item_cell[0]/Button_get");
  stage.receive(MsgType::WORLD_TASK_GET, R"({"items": []})");  // it comes by mail
  stage.wait(0.3);
  EXPECT_TRUE(stage.text("item_cell[0]/Button_get").starts_with("Claimed"));
}

TEST_F(WorldTasks, theNextRewardComesIntoView) {
  std::string list;
  // Builds nine goals of which ids 1 and 8 can be claimed. Id 8 sits in cell 7, below the visible
  // part, so it comes into view only if the claim of the first one scrolls the list. Doubled
  // braces are how fmt writes a literal brace.
  for (int id = 1; id < 10; ++id)
    list += fmt::format(R"({}{{"id": {}, "icon": 1, "status": {}, "process": 2}})", id > 1 ? "," : "", id,
                        id == 1 || id == 8 ? 1 : 0);
  stage.receive(MsgType::WORLD_TASK_LIST, fmt::format(R"({{"type": 1, "list": [{}]}})", list));
  EXPECT_FALSE(stage.shows("item_cell[7]"));
  stage.tap("item_cell[0]/Button_get");
  stage.receive(MsgType::WORLD_TASK_GET, R"({"items": [[9008, 50]]})");
  EXPECT_TRUE(stage.shows("item_cell[7]"));
}

TEST_F(WorldTasks, aStageIsClaimedWhereThePlayerLooks) {
  stage.tap("btn_stages");
  // Sends the same four stages each time and changes only the status of the first, so what the
  // window does on the second call is due to the claim.
  const auto tell = [this](int status) {
    stage.receive(MsgType::WORLD_TASK_LIST, fmt::format(R"({{"type": 1, "list": [
      {{"id": 1, "icon": 1, "status": {}, "process": 2, "reward": "9008:50", "nameList": "Isolde,Tovar,Konstantin,Maximiliana"}},
      {{"id": 2, "icon": 2, "status": 0, "process": 3, "reward": "9008:50"}},
      {{"id": 3, "icon": 3, "status": 0, "process": 1, "time": -1, "reward": "9008:50"}},
      {{"id": 5, "icon": 3, "status": 0, "process": 0}}]}})",
                                                        status));
    stage.wait(0.5);
  };
  tell(1);
  EXPECT_TRUE(stage.shows("tianxiadashiView/Image_right_arr"));
  // The view opens at the third stage, the one with process 1, so two steps to the left lead to
  // the first. There the left arrow goes, which is also how the end of the test tells that the
  // refreshed list has not moved the player away.
  for (int page = 2; page > 0; --page) {
    stage.tap("tianxiadashiView/Image_Left_arr");
    stage.wait(0.5);
  }
  EXPECT_FALSE(stage.shows("tianxiadashiView/Image_Left_arr"));
  EXPECT_TRUE(stage.text("single_panel/Text_names").ends_with("..."));  // all would be too small to read
  stage.shot("stages");
  stage.tap("tianxiadashiView/single_panel/Button_get");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_TASK_GET), R"({"id":1})");
  stage.receive(MsgType::WORLD_TASK_GET, R"({"items": []})");
  tell(2);
  EXPECT_FALSE(stage.shows("tianxiadashiView/Image_Left_arr"));
}

TEST_F(WorldTasks, allWhoHaveReachedAGoalAreNamed) {
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 1, "list": [{"id": 1, "icon": 1, "process": 2}]})");
  stage.tap("item_cell[0]/gift");  // beside the rewards
  stage.receive(MsgType::WORLD_TASK_NAME_VIEW, R"({"id": 1, "process": 2, "time": 1699990000, "nameList":
    "Konstantin,Maximiliana,Wolfgang,Sigrundottir,Alexandra,Theodora,Bartholomew,Evangeline,Ferdinand,Isabella"})");
  stage.wait(0.6);
  const auto& blocks = stage.find("serverTaskCell/list")->inner().children();
  EXPECT_GT(blocks[2]->size().height, blocks[0]->size().height);  // over several lines
  stage.shot("serverTaskCell");
}

TEST_F(WorldTasks, anEndlessGoalKeepsNoClockOfAnother) {
  const auto tell = [this](int time) {
    stage.receive(MsgType::WORLD_TASK_LIST,
                  fmt::format(R"({{"type": 1, "list": [{{"id": 1, "process": 1, "time": {}}}]}})", time));
  };
  tell(60'000);
  EXPECT_EQ(stage.text("item_cell[0]/Text_time"), "0:01:00");
  // A time of -1 means without end. The two seconds give the countdown from 60000 ms the chance to
  // tick on and write over the text.
  tell(-1);
  stage.wait(2);
  EXPECT_EQ(stage.text("item_cell[0]/Text_time"), engine().texts.get("forever"_text));
  stage.sent.clear();
  // Time 0 on a running goal would look like one that has just ended. The window must not answer
  // it with a request, or it would ask again and again until the server has decided.
  tell(0);  // the server is late to say how it ended
  stage.wait(1);
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_TASK_LIST));
}

TEST_F(WorldTasks, theTownGrowsStepByStep) {
  stage.tap("table_cell[1]");
  // Here the statuses 2, 1 and 0 are taken, ready and not yet reached. A step is named after its
  // id, so step_3 is the one that can be opened.
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 2, "list": [
    {"id": 2, "status": 2, "icon": "item_chest_green", "reward": [[9008, 10]]},
    {"id": 3, "status": 1, "icon": "item_chest_green", "reward": [[9008, 10]]},
    {"id": 4, "status": 0, "icon": "item_chest_green", "reward": [[9008, 10]]}]})");
  stage.wait(0.7);
  EXPECT_TRUE(stage.text("text_center_lv").starts_with("Town centre level "));
  stage.shot("growth");
  stage.tap("step_3/panel");
  EXPECT_EQ(stage.lastSent(MsgType::GROW_WAY_GET), R"({"id":3})");
  stage.receive(MsgType::GROW_WAY_GET);
  EXPECT_FALSE(stage.shows("step_3/open"));
  stage.wait(1);
  // An empty list brings no further request by itself; the window asks again when a building is
  // finished.
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 2, "list": []})");
  stage.sent.clear();
  stage.wait(1);
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_TASK_LIST));
  stage.receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH);  // the town centre may have reached the next one
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_TASK_LIST));
}

TEST_F(WorldTasks, whoReadsOnStaysThereWhenNewsComes) {
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 1, "list": [{"id": 1, "icon": 1, "process": 2}]})");
  // Feeds a list, scrolls to its end, lets a minute pass and feeds it again, then tells whether
  // the end is still in view. The reference to the list is taken once and used after the second
  // feed, so a refresh has to refill the list and not replace it.
  const auto staysAtTheEnd = [this](const char* name, const std::function<void()>& tell) {
    tell();
    stage.wait(0.5);
    auto& list = dynamic_cast<ScrollView&>(*stage.find(name));
    list.scrollToPercent(100);
    stage.wait(61);  // it asks again
    tell();
    stage.wait(0.5);
    return list.atEnd();
  };
  stage.tap("item_cell[0]/icon");
  EXPECT_TRUE(staysAtTheEnd("serverTaskCell/list", [this] {
    stage.receive(MsgType::WORLD_TASK_NAME_VIEW, R"({"id": 1, "process": 2, "time": 1699990000,
      "reward": "9008:50", "unlock": "9008:50", "nameList": "Tovar", "list": [{"rank": 1}, {"rank": 2}, {"rank": 3}]})");
  }));
  auto& goal = dynamic_cast<ScrollView&>(*stage.find("serverTaskCell/list"));
  // The height of the content's upper edge. Rows added at the bottom change both the offset and
  // the size, so neither alone tells whether the text has moved: -200 + 500 and -250 + 550 both
  // give 300.
  const auto top = [&goal] { return goal.offset().y + goal.inner().size().height; };
  goal.scrollToPercent(0);
  const double before = top();
  stage.receive(MsgType::WORLD_TASK_NAME_VIEW, R"({"id": 1, "process": 2, "time": 1699990000,
      "reward": "9008:50", "unlock": "9008:50", "nameList": "Tovar", "list": [{"rank": 1}, {"rank": 2}, {"rank": 3}, {"rank": 4}]})");
  EXPECT_EQ(top(), before) << "others have got a place";
  stage.tap("serverTaskCell/close");
  stage.wait(0.5);
  stage.tap("btn_stages");
  EXPECT_TRUE(staysAtTheEnd("tianxiadashiView/road", [this] {
    Value list = Value::list();
    // Only ids 1 and 2 count as begun; the rest of the road is still ahead and without a clock.
    for (int id = 1; id <= 16; ++id) list.push(Value::table({{"id", id}, {"process", id < 3}, {"time", -1}}));
    stage.receive(MsgType::WORLD_TASK_LIST, toJson(Value::table({{"type", 1}, {"list", list}})));
  }));
}

}  // namespace
