/*
 * Checks that requests made through Ask, and messages from the server, end in the right windows.
 * One test goes through the list of asks for those without an answer; the others feed messages in
 * and follow the windows that come up, one after another.
 */
#include "common/AtStart.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/state/tasks.h"
#include "protocol/Connection.h"
#include "shell/sceneChanges.h"
#include "shell/shell.h"
#include "tests/Stage.h"

namespace {

TEST(windowAnswers, everyWindowThatAMessageAsksForHasADoor) {
  Stage stage;
  openLogo();
  std::string unanswered;
// asks.def is a list of ASK(...) entries, so including it here writes one check for each name. The
// names without an answer are joined in the order of that list, each followed by a space; the
// expected text must keep the same order and its last space.
#define ASK(name, ...) \
  if (!client().answers(Ask::name)) unanswered += #name " ";
#include "model/asks.def"
  EXPECT_EQ(
      unanswered,
      "markUnlockedBuildings hideMenu cancelState showGainBtn showCaptiveBtn showHelpAllBtn hideHelpBtn "
      "voyagesOver openTaxMenu clearSignPoints addSignPoint removeSignPoint "
      "clearAllianceMarks addAllianceMark removeAllianceMark readAllianceMark jumpToPoint refreshRally ")
      << "only the city and the map may be missing";
  // Having an answer is not enough: four of the asks are made, and their windows must be found by
  // name.
  host().ask(Ask::openSingleActivityView, 0);
  stage.receive(MsgType::ACTIVITY_LIST);
  host().ask(Ask::openExpchageLayer);
  host().ask(Ask::familyCityMoveView);
  host().ask(Ask::GameStage, {});
  for (const char* window : {"promotionView", "expchageLayer", "familyCityMoveView", "GameStage"})
    EXPECT_TRUE(winMgr::getWindow(window)) << window;
}

/// Rewards, the next chapter, a function: each waits until the player has seen the last.
TEST(windowAnswers, aFinishedChapterLeadsOn) {
  Stage stage;
  AtStart::run();
  // A single message brings the rewards, chapter 4 and button 9. The chapter shows only after the
  // rewards are tapped away, and the button is not yet among the new ones at that moment.
  gameConn().receive(
      {MsgType::TASK_CAPHTER_GET_TITLE,
       parseJson(R"({"id": 3, "items": [[9001, 500]], "openChapter": {"id": 4}, "openButton": {"id": 9}})")});
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("ChapterRewardView"));
  EXPECT_FALSE(stage.shows("taskCaphterAni"));
  stage.tap("ChapterRewardView/text_tip");
  EXPECT_TRUE(stage.shows("taskCaphterAni"));
  EXPECT_FALSE(taskState().newBtnIDs.contains(9));
  stage.wait(5);
  EXPECT_TRUE(taskState().newBtnIDs.contains(9));
}

TEST(windowAnswers, aNewBookIsOfferedUntilItIsPutOn) {
  Stage stage;
  openLogo();
  // In these messages an item at place 1 is offered, and moving it to place 2 ends the offer.
  const auto book = [](MsgType type, int uid, int item, int place) {
    const Value one = Value::table({{"uid", uid}, {"defId", item}, {"locValue", place}, {"count", 1}});
    gameConn().receive({type, Value::table({{"iteminfo", one}})});
  };
  constexpr int ring = 2363, card = 421;
  book(MsgType::ROLE_BOOK_ITEM_ADD, 1, ring, 1);
  EXPECT_EQ(stage.text("nameTxt"), "Rare Ring");
  book(MsgType::ROLE_BOOK_ITEM_ADD, 2, card, 1);
  EXPECT_EQ(stage.text("titleTxt"), "New hero card");
  // The ring is put on while the card is still waiting, so the tip stays until the card has moved
  // as well.
  book(MsgType::ROLE_BOOK_ITEM_CHANGE, 1, ring, 2);
  EXPECT_TRUE(stage.shows("newBookItemTip"));
  book(MsgType::ROLE_BOOK_ITEM_CHANGE, 2, card, 2);
  EXPECT_FALSE(stage.shows("newBookItemTip"));

  book(MsgType::ROLE_BOOK_ITEM_ADD, 3, ring, 1);
  stage.tap("gotoBtn");
  EXPECT_TRUE(winMgr::getWindow("overlordView"));
  EXPECT_FALSE(stage.shows("newBookItemTip"));
}

}  // namespace
