/*
 * Plays the server for the windows of honour techs and titles: it feeds their lists in, taps
 * through them, and reads the texts shown and the requests sent. A window is opened first and gets
 * its list afterwards, so filling a window that is already open is tested too. The answer to a
 * request comes from the test itself, and what depends on it can be checked only after that
 * receive. After a mended link both tests expect the list to be asked for again.
 */
#include "lord/lord.h"
#include "lord/windows.h"
#include "tests/Stage.h"

namespace {

struct HonourTest : testing::Test {
  Stage stage;
  // The pause gives a window that the tap opens time to appear before the next lookup.
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.5);
  }
};

TEST_F(HonourTest, techsAreRaisedAndReset) {
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 959, "count": 40}]})");
  openHonourTechs();
  // 1201 is sent before 1101 on purpose, to show that the order on screen does not follow the
  // message. The honour of 90 stays below the 100 of the second rank, which is therefore locked at
  // first.
  stage.receive(MsgType::MSG_CITY_HONOUR_TECH,
                R"({"totalHonour": 90, "cu": 40, "silver": 0, "gold": 0, "rankList": [
      {"rankNeed": 0, "techList": [{"defId": 1201, "lv": 0, "maxLv": 1}, {"defId": 1101, "lv": 1, "maxLv": 8}]},
      {"rankNeed": 100, "techList": [{"defId": 2101, "lv": 0, "maxLv": 8}]}]})");
  stage.wait(0.5);
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 1, "defId": 959, "count": 42}})");
  EXPECT_EQ(stage.text("num1/Text_Num"), "42");  // his guards have brought some
  stage.shot("hornorLayer");
  EXPECT_EQ(stage.text("hornorLayer/Text_Title_Name"),
            "Infantry attack");  // by its place, not as it was sent
  tap("hornorItem[1]/item_bg1");
  EXPECT_FALSE(stage.find("Button_Level")->enabled());  // takes more honour
  tap("hornorItem[0]/item_bg2");
  EXPECT_TRUE(stage.find("Button_Level")->enabled());  // has a single level, which is not learnt yet
  tap("hornorItem[0]/item_bg1");
  tap("hornorLayer/Button_Level");
  stage.shot("hornorLevelUp");
  tap("Button_Level2");  // no silver
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL));
  tap("Button_Level1");
  // The techId is the defId without its last two digits: 1101 gives 11. Those two digits go with
  // the level, as the answer below shows with 1102 for level 2.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL), R"({"techId":11,"itemId":"959"})");
  // The honour rises from 90 to 105 and so passes the 100 that the second rank needs; the check of
  // its lock below rests on this.
  stage.receive(MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL,
                R"({"beforeDefId": 1101, "defId": 1102, "lv": 2, "totalHonour": 105, "cu": 8})");
  EXPECT_EQ(stage.text("hornorLevelUp/item_bg2/Text_Item_num"), "3/8");
  tap("hornorLevelUp/close");
  EXPECT_FALSE(stage.shows("hornorItem[1]/item_bg1/lock"));  // the next rank has opened

  tap("Button_Reset");
  stage.shot("resetHornorLayer");
  EXPECT_EQ(stage.text("Text_Need_num"), "20,000");
  EXPECT_EQ(stage.text("Button_959/label_num"), "18");
  // Without clearing, requests from earlier in the test could satisfy the checks that follow. The
  // same is done again before the link is mended.
  stage.sent.clear();
  tap("btn_ok");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_CITY_HONOUR_TECH_RESET));
  stage.receive(MsgType::MSG_CITY_HONOUR_TECH_RESET);
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_CITY_HONOUR_TECH));  // what is left
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_CITY_HONOUR_TECH));
}

TEST_F(HonourTest, aTitleIsWornForAsLongAsItLasts) {
  openTitles();
  stage.receive(MsgType::MSG_TITLE_LIST);
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_TITLE_LIST));
  // Durations are in milliseconds, and 0 means without end: title 2 shows "Forever", title 7 has
  // 90 seconds.
  stage.receive(MsgType::MSG_TITLE_LIST,
                R"({"list": [{"id": 2, "duration": 0}, {"id": 7, "duration": 90000}]})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.find("Button_Show")->enabled());
  tap("roleTitleLayer/img_item[1]");
  stage.shot("roleTitleLayer");
  EXPECT_EQ(stage.text("Text_Time"), "Forever");
  EXPECT_EQ(stage.text("Text_effect1"), "Building speed +4%");
  tap("Button_Show");
  EXPECT_EQ(stage.lastSent(MsgType::UPDATE_ROLE_TITLE), R"({"title":2})");
  stage.receive(MsgType::UPDATE_ROLE_TITLE, R"({"title": 2})");
  EXPECT_TRUE(stage.shows("img_item[1]/img_equiped"));
  EXPECT_TRUE(stage.shows("img_item[1]/img_select")) << "it stays chosen";

  tap("Button_Get");
  stage.wait(9);
  tap("roleTitleLayer/img_item[1]");
  const std::string left = stage.text("Text_Time");
  // Both strings have the same width, so comparing them as text compares the times. The waits
  // since the list came add up to 11.5 seconds, which leaves less than 81 of the 90; counted from
  // the choice, about 89 would remain. "Forever" would fail as well, since letters sort after
  // digits.
  EXPECT_LT(left, "0:01:21");  // since it was told, not since it was chosen
}

}  // namespace
