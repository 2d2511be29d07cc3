/*
 * Tests the war over the mines from signing up to digging: the panel with its three groups, the
 * map with its pages and armies, and the window of a single mine. panel(), page() and army() write
 * the server's messages, so a test names only the fields it cares about. The windows keep their
 * own clocks for countdowns, protection and marches, and ask the server again when a phase has
 * ended or news arrives. Several tests therefore let time pass without any message and check what
 * changed by itself.
 */
#include "activity/modes/mineWar.h"

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "model/PlayerData.h"
#include "tests/activity/ActivityTest.h"

class mineWar : public ActivityTest {
 protected:
  // second is put inside the entry of group 2, after its last member, and so has to begin with a
  // comma. Group 1 has maxLv 0 and can be joined, group 2 takes levels 10 to 19 and cannot, and
  // group 3 lacks most members.
  void panel(int status, const char* second = "") {
    const std::string first =
        std::string(R"({"id": 1, "level": 20, "maxLv": 0, "levelAchieve": 1, "size": 5, "max": 10001})");
    show(
        57,
        R"("countdown": 90, "score": 1200, "status": )" + std::to_string(status) + ", \"list\": [" + first +
            R"(, {"id": 2, "level": 10, "maxLv": 19, "levelAchieve": 0, "size": 5, "max": 500, "fightPower": 12345)" +
            second + R"(}, {"id": 3, "level": 1, "maxLv": 9}])");
  }
  void page(const std::string& mines, int pages = 3) {
    stage.receive(MsgType::ACTIVITY_DIGORE_SHOW, R"({"id": 2, "pageSize": )" + std::to_string(pages) +
                                                     R"(, "updateTime": 60, "list": [)" + mines + "]}");
  }
  void army(const std::string& fields) {
    stage.receive(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE, "{\"alive\": 900, \"total\": 1000, " + fields + "}");
  }
};

TEST_F(mineWar, onePutsHisNameDown) {
  panel(1);
  stage.shot("digoreActivity");
  // This countdown is in seconds, 90 being a minute and a half; the lotteries count theirs in
  // milliseconds.
  EXPECT_EQ(stage.text("Text_time_countdown"), "Signing up ends in 0:01:30");
  EXPECT_EQ(stage.text("cate1/luyongTxt"), "No limit");
  stage.tap("cate2/joinBtn");
  // The refusal is decided from levelAchieve 0, and the two borders in the text are level and
  // maxLv.
  EXPECT_EQ(stage.text("tip"), "Who may sign up here: Cities of level 10 to 19");
  stage.tap("cate1/joinBtn");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_JOIN), R"({"id":1,"reg":true})");
  // Being signed up and being admitted are separate: inReg without inFight gives "Not admitted",
  // and the button now withdraws after a question.
  stage.receive(MsgType::ACTIVITY_DIGORE_JOIN, R"({"id": 1, "size": 6, "inReg": true, "inFight": false})");
  EXPECT_EQ(stage.text("cate1/statusTxt"), "Not admitted");
  EXPECT_EQ(stage.text("cate1/baomingTxt"), "Signed up: 6");
  stage.tap("cate1/joinBtn");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_JOIN), R"({"id":1,"reg":false})");
  stage.wait(0.5);
  stage.sent.clear();
  // The window asks for the activity again after such a purchase, and the score comes with that
  // answer.
  stage.receive(MsgType::SHOP_BUY_AMOUNT, R"({"shopId": 17, "score": 700})");
  stage.wait(1);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIST), R"({"gp":1,"id":57})");
  stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 57, "score": 700})");
  EXPECT_EQ(stage.text("scoreTxt"), "700");
  stage.tap("awardBtn");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_LIMIT_REWARDS), R"({"type":17})");
}

TEST_F(mineWar, aPhaseThatIsOverIsAskedForUntilTheNextOneBegins) {
  show(57, R"("status": 1, "countdown": 0, "list": [])");
  // Each round checks a span of half a second: the question must come between 0.1 and 0.6 seconds,
  // then between 1.6 and 2.1, then between 3.6 and 4.1. The answer still reports the old phase
  // with no time left, which has to lengthen the pause and not start it afresh.
  for (const double patience : {0.6, 2.1, 4.1}) {  // ever less often
    stage.sent.clear();
    stage.wait(patience - 0.5);
    EXPECT_FALSE(stage.hasSent(MsgType::ACTIVITY_INIT_VIEW));
    stage.wait(0.5);
    EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_INIT_VIEW), R"({"id":57})");
    stage.receive(MsgType::ACTIVITY_INIT_VIEW, R"({"activityId": 57, "status": 1, "countdown": 0})");
  }
}

TEST_F(mineWar, whoIsSignedUpGoesToTheMines) {
  // Only group 2 has both inReg and inFight, so only its button leads to the map.
  panel(2, R"(, "inReg": true, "inFight": true)");
  stage.tap("cate1/joinBtn");
  EXPECT_EQ(stage.text("tip"), "You are not signed up here.");
  stage.tap("cate2/joinBtn");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("promotionView"));
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_SHOW), R"({"id":2,"page":1})");
}

TEST_F(mineWar, minesAndArmies) {
  openMines(2);
  // The index of a mine is not its number on the page: index 7 is shown as mine 3, and ore2 stays
  // hidden because nothing was sent for it.
  page(
      R"({"index": 0, "id": 1, "server": "S1", "player": 3, "mine": 1, "num": 5000, "lastUpdate": 2, "protectTime": 3},
          {"index": 7, "id": 2, "num": 99999999})");
  stage.wait(0.5);
  stage.shot("digoreView");
  EXPECT_EQ(stage.text("ore1/oreProgress"), "75%");
  // The huge num must end at 0% and not below it.
  EXPECT_EQ(stage.text("ore3/oreProgress"), "0%");
  EXPECT_FALSE(stage.shows("ore2"));
  EXPECT_TRUE(stage.shows("ore1/protectImg"));
  // Protection lasts three seconds and has to end without another message.
  stage.wait(3);
  EXPECT_FALSE(stage.shows("ore1/protectImg"));

  army(R"("id": 4, "page": 1, "index": 7, "status": 2000, "countdown": 4)");
  army(R"("id": 5, "page": 3, "index": 11, "status": 2002, "countdown": 400)");
  army(R"("id": 6, "page": 3, "index": 11, "status": 2002, "countdown": 400)");  // there is no place for it
  stage.wait(1);
  stage.shot("digoreView armies");
  EXPECT_EQ(stage.text("army1/posTxt"), "Page 1, mine 3");
  // Of the armies sent, only the one with status 2000 walks on the map.
  EXPECT_EQ(stage.find("walks")->children().size(), 1u);
  // With the second before, this passes the countdown of 4, so the march ends on the client's own
  // clock.
  stage.wait(3.5);
  EXPECT_TRUE(stage.find("walks")->children().empty());
  EXPECT_EQ(stage.text("army1/troopline_time"), "Idle");

  // An army with status 2002 is called back after a question; one with status 2001, as further
  // down, offers to hurry through its own window.
  stage.tap("army2/Button_Farter");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_ARMY_CALLBACK), R"({"id":5})");
  stage.wait(0.5);
  army(R"("id": 4, "page": 1, "index": 7, "status": 2001, "countdown": 40)");
  stage.tap("army1/Button_Farter");
  stage.wait(0.5);
  stage.tap("armyCallBackView/Button_use");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK), R"({"id":4})");
  stage.receive(MsgType::ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK, R"({"id": 4})");
  EXPECT_TRUE(stage.find("walks")->children().empty());
  stage.wait(0.5);
  stage.tap("army2");
  // The clouds cover the change of page, and the request for page 3 is seen only after they have
  // been given time.
  stage.wait(0.3);
  stage.shot("digoreView clouds");
  stage.wait(1);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_SHOW), R"({"id":2,"page":3})");
  // Page 3 is being looked at when only two are left, so the map must not hold on to the old
  // mines.
  page("", 2);  // there are fewer pages now
  EXPECT_FALSE(stage.shows("ore1"));
}

TEST_F(mineWar, afterABrokenLinkTheMapIsAskedForAnew) {
  openMines(2);
  page(R"({"index": 0, "id": 1})");
  army(R"("id": 5, "page": 1, "index": 0, "status": 2002, "countdown": 400)");
  stage.sent.clear();
  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_SHOW), R"({"id":2,"page":1})");
  stage.receive(MsgType::ACTIVITY_DIGORE_ARMY_LIST,
                R"({"list": [{"id": 7, "status": 2002, "countdown": 9}]})");
  EXPECT_EQ(stage.text("army1/troopline_time"), "0:00:09");  // the other one has come home meanwhile
}

TEST_F(mineWar, newsOfTheMinesLeaveThePagesWhereTheyAre) {
  openMines(2);
  page("", 20);
  stage.wait(0.5);
  // The pointer is used again after the second answer, so the box of pages must be kept and not
  // built anew.
  auto* pages = dynamic_cast<ScrollView*>(stage.find("pageBox"));
  pages->scrollToPercent(100);
  const double last = pages->offset().x;
  page("", 20);
  // With the same number of pages the position must not move at all, hence the exact comparison.
  EXPECT_EQ(pages->offset().x, last);
}

TEST_F(mineWar, theMapStaysOpenAfterTheWar) {
  openMines(2);
  page(R"({"index": 0, "id": 1})");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("digoreView"));
  stage.wait(30);
  // An alert that the activity is closed may show a tip but must not close the map.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "ACTIVITY_NO_OPEN", "alertType": 2})");
  EXPECT_TRUE(stage.shows("digoreView"));
  EXPECT_TRUE(stage.shows("tip"));
}

TEST_F(mineWar, aMineAndItsDiggers) {
  // Makes the player the first digger in the list, who is the captain and may hand the mine over.
  change(user()).uid = 8;
  const std::string diggers =
      R"([{"roleUid": 8, "server": "S1", "name": "Me", "soliderNum": 1000, "list": [{"n": 101, "v": 600}, {"n": 301, "v": 400}]},
          {"roleUid": 9, "server": "S1", "famliy": "ABC", "name": "Bram", "soliderNum": 500, "evil": 5}])";
  openMine(2, 7);
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_DETAIL), R"({"id":2,"index":7,"page":0})");
  // Answers the request for mine 7. The status decides what the button does: with 1 the player may
  // join, with 2 attack, with 3 call back the army named by armyId.
  const auto mine = [&](int status, const std::string& fields) {
    stage.receive(MsgType::ACTIVITY_DIGORE_DETAIL,
                  R"({"id": 2, "page": 2, "index": 7, "defId": 1, "num": 5000, "armyId": 4, "status": )" +
                      std::to_string(status) + ", " + fields + "}");
    stage.wait(0.5);
  };
  mine(1, R"("size": 5, "list": )" + diggers);
  stage.tap("cell[0]");
  stage.shot("digoreDetail");
  EXPECT_EQ(stage.text("cell[0]/nameTxt"), "S1 Me (captain)");
  EXPECT_TRUE(stage.shows("cell[0]/armyCell"));
  stage.tap("optBtn");
  // size 5 makes the mine full although only two diggers are listed.
  EXPECT_EQ(stage.text("tip"), "This mine is full.");
  stage.tap("cell[1]/turnoverCaptain");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_TURNOVER_CAPTAIN),
            R"({"id":2,"index":7,"leaderIndex":1})");
  stage.receive(MsgType::ACTIVITY_DIGORE_TURNOVER_CAPTAIN, R"({"leaderIndex": 1})");
  // The new captain moves to the top, and since the player is no longer captain, he may not hand
  // the mine over again.
  EXPECT_EQ(stage.text("cell[0]/nameTxt"), "S1 [ABC]Bram (captain)");
  EXPECT_FALSE(stage.shows("cell[1]/turnoverCaptain"));
  stage.sent.clear();
  // News about the region must make the open mine ask for its details again.
  page("");
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::ACTIVITY_DIGORE_DETAIL)) << "others hand it over as well";

  mine(2, R"("size": 2, "protectTime": 5, "list": )" + diggers);
  stage.tap("cell[0]");
  // The armies of others cannot be unfolded, not even with the player's own entry in the list.
  EXPECT_FALSE(stage.shows("cell[0]/armyCell"));
  // Kept across the wait below, so the end of the protection has to change this very button and
  // not replace it.
  const auto* attack = dynamic_cast<Button*>(stage.find("optBtn"));
  EXPECT_FALSE(attack->bright());
  stage.wait(6);  // who waits for the end of its protection sees it
  EXPECT_TRUE(attack->bright());
  mine(3, R"("size": 2, "list": )" + diggers);
  stage.tap("optBtn");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_DIGORE_ARMY_CALLBACK), R"({"id":4})");
  EXPECT_FALSE(stage.shows("digoreDetail"));

  openMine(2, 7);
  mine(1, R"("size": 0)");
  // An empty place in a mine is itself a way to send an army.
  stage.tap("digoreDetail/cell1[0]");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("expedLayer"));
}
