/*
 * Feeds task messages to the model and checks both the records they leave in user and the calls
 * recorded in host.asked. The steps of a test build on each other: the records left by one receive
 * are what the next one changes. Calls are recorded per Ask in the order made; one with several
 * arguments is kept as a list, one with a single argument as that argument itself, so "[[3,1]]"
 * and "[14]" are one call each. An answer set by host.answer must be in place before the message
 * whose handler asks for it.
 */
#include "model/records/tasks.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, tasksFollowTheirMessages) {
  rows("task_list", R"([{"id": 900, "sortid": 7}])");
  receive(MsgType::TASK_LIST,
          R"({"list": [{"id": 1, "defId": 900, "progress": 2}, {"id": 2, "progress": 3}]})");
  // Task 1 takes 7 from row 900. Task 2 names no defId, so it has no row and gets 99999.
  EXPECT_EQ(user.taskList[1]->sortIndex, 7);
  EXPECT_EQ(user.taskList[2]->sortIndex, 99999);

  host.answer(Ask::getNewTaskFlag, [](int64_t) { return 1; });
  // The id comes as a text here and must still find the record made from the number 1.
  receive(MsgType::TASK_UPDATE, R"({"list": [{"id": "1", "progress": 2, "quick": 30}]})");
  EXPECT_EQ(user.taskList[1]->quick.toInt(), 30);
  EXPECT_FALSE(host.asked.contains(Ask::setNewTaskFlag));

  host.answer(Ask::getNewTaskFlag, [](int64_t) { return 0; });
  receive(MsgType::TASK_UPDATE, R"({"list": [{"id": 3, "progress": 1}]})");
  // Task 3 was not in the list before; with the flag answered as 0, its id and a 1 are handed to
  // the host.
  EXPECT_EQ(toJson(host.asked[Ask::setNewTaskFlag]), "[[3,1]]");

  user.commendTaskId = 2;
  receive(MsgType::TASK_COMPLETE, R"({"id": 2})");
  EXPECT_FALSE(user.taskList[2]);
  EXPECT_EQ(user.commendTaskId, 0);
  receive(MsgType::TASK_DELETE, R"({"list": [3, 99]})");
  // 99 names no task and is passed over. Only task 1 is left, so looking up the removed task 2
  // above must not have made an entry.
  EXPECT_EQ(user.taskList.size(), 1u);
}

TEST_F(ModelTest, functionButtonsOpen) {
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [2, "10"]})");
  receive(MsgType::OPEN_FUNTION, R"({"id": 14})");
  EXPECT_EQ(user.newBtnIDs, (std::set<int64_t>{BTN_ID_PROMOTION, BTN_ID_PAY, BTN_ID_RELIC}));
  EXPECT_EQ(toJson(host.asked[Ask::onFunctionUnlocked]), "[14]");
  // The status message replaces the whole set, where OPEN_FUNTION only adds to it.
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": []})");
  EXPECT_TRUE(user.newBtnIDs.empty());
}

TEST_F(ModelTest, chapterTasksAreReplacedInTheirPlaces) {
  receive(MsgType::TASK_CAPHTER_DATA, R"({"list": [{"id": 1, "status": 1}, {"id": 2, "status": 1}]})");
  // Entry 9 is not in the chapter: it is neither added nor does its status 2 play the effect.
  receive(MsgType::TASK_CAPHTER_DATA_UPDATA, R"({"list": [{"id": 2, "status": 0}, {"id": 9, "status": 2}]})");
  EXPECT_FALSE(host.asked.contains(Ask::playWordEffect));
  receive(MsgType::TASK_CAPHTER_DATA_UPDATA, R"({"list": [{"id": 1, "status": 2}, {"id": 2, "status": 2}]})");
  EXPECT_EQ(toJson(user.taskCaphterData), R"([{"id":1,"status":2},{"id":2,"status":2}])");
  // Two tasks reach status 2 in one message, yet the effect plays once.
  EXPECT_EQ(host.asked[Ask::playWordEffect].size(), 1u);
}

TEST_F(ModelTest, aFinishedChapterShowsOneThingAfterTheOther) {
  receive(MsgType::TASK_CAPHTER_GET_TITLE, R"({"id": 3, "items": [[9001, 5]], "unlock": "77:1,78:2",
                                               "openChapter": {"id": 4}, "openButton": {"id": 14}})");
  // Rewards of "items" and "unlock" are joined into one list, in that order, behind the chapter's
  // id 3.
  EXPECT_EQ(
      toJson(host.asked[Ask::ChapterRewardView]),
      R"([[3,[{"defId":9001,"itemNum":5,"needColorLayer":true},)"
      R"({"defId":77,"itemNum":1,"needColorLayer":true},{"defId":78,"itemNum":2,"needColorLayer":true}]]])");
  EXPECT_FALSE(host.asked.contains(Ask::taskCaphterAni));
  // The next chapter and the new button wait in a queue while the rewards are shown; each
  // playNextMsg lets one of them out.
  model.playNextMsg();
  EXPECT_EQ(toJson(host.asked[Ask::taskCaphterAni]), "[4]");
  EXPECT_FALSE(host.asked.contains(Ask::onFunctionUnlocked));
  model.playNextMsg();
  EXPECT_EQ(toJson(host.asked[Ask::onFunctionUnlocked]), "[14]");

  // Without rewards no window closes that would play the rest.
  receive(MsgType::TASK_CAPHTER_GET_TITLE, R"({"id": 4, "items": [], "openButton": {"id": 10}})");
  EXPECT_EQ(host.asked[Ask::ChapterRewardView].size(), 1u);
  EXPECT_TRUE(user.newBtnIDs.contains(BTN_ID_PAY));
  receive(MsgType::TASK_CAPHTER_GET_TITLE, R"({"id": 5, "unlock": "77:1"})");
  // An "unlock" alone, without "items", is enough to open the window.
  EXPECT_EQ(host.asked[Ask::ChapterRewardView].size(), 2u);
}

TEST_F(ModelTest, aWorldTaskWithoutRewardIsAnsweredAllTheSame) {
  int heard = 0;
  model.addMsgListener(ownerless([&](const Message&) { ++heard; }));
  receive(MsgType::WORLD_TASK_GET, R"({"unlock": ""})");
  EXPECT_EQ(heard, 1);
  EXPECT_EQ(host.asked[Ask::showRewardPopup].size(), 0u);
  receive(MsgType::WORLD_TASK_GET, R"({"unlock": "77:1"})");
  // The popup's one argument is the list of rewards, so this size counts rewards and not
  // arguments.
  EXPECT_EQ(host.asked[Ask::showRewardPopup][0].size(), 1u);
}
