/*
 * Tests the lord's page with its three parts, equipment, heroes and artifacts, and the windows
 * they open. The fixture sets up the lord and his belongings before the page exists, and open()
 * then delivers the statistics that place his heroes. A tap only sends a request; the page changes
 * when the test feeds the matching answer. Artifacts have a fixture of their own, which builds on
 * the first and opens their page directly.
 */
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/state/looks.h"
#include "tests/Stage.h"

namespace {

struct PageTest : testing::Test {
  Stage stage;
  PageTest() {
    PlayerData& u = change(user());
    u.name = "Aldric";
    u.lv = 31;
    u.exp = 3400;
    u.grade = 482'000;
    u.vip = 5;
    change(looksState()).head = change(looksState()).image = 2;
    u.lansize = 36;
    u.maxPower = 100;
    u.currentPower = 84;
    // The value is the whole and temp a part of it, which the details show apart: 0.25 less 0.05
    // gives "20%" and "+ 5%". LandNumAdd is the 48 of "36/48", next to the lansize above.
    stage.receive(MsgType::ROLE_PROPERTY_UPDATE, R"({"list": [{"name": "BuildTime", "value": 0.25},
        {"name": "Speed", "value": 0.1}, {"name": "LandNumAdd", "value": 48}], "temp": [{"name": "BuildTime", "value": 0.05}]})");
    // A locValue of 1 lies in the bag and 2 is worn: 2363 waits for place 1, 2375 already fills
    // place 2. 421 and 422 are heroes, whose places come from the plans instead.
    stage.receive(MsgType::ROLE_BOOK_ITEM,
                  R"({"list": [{"uid": 1, "defId": 2363, "count": 1, "locValue": 1, "level": 2},
        {"uid": 2, "defId": 2375, "count": 1, "locValue": 2, "level": 1}, {"uid": 3, "defId": 421, "count": 1, "locValue": 1},
        {"uid": 4, "defId": 422, "count": 1, "locValue": 1, "level": 3}]})");
  }
  void open() {
    openLord();
    stage.wait(0.5);
    // Plan 1 is in force with hero uid 3 at its first place. That leaves uid 4 as the one who can
    // still be set, and place 2 free for him.
    stage.receive(MsgType::MSG_STATISTICS, R"({"heroPlan": 1, "heros": [3, 0, 0, 0, 0], "winNum": 318})");
  }
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.5);
  }
};

TEST_F(PageTest, tellsWhoTheLordIsAndWhatHeHasDone) {
  // The deadline is in milliseconds, five minutes from now. Seconds are rounded up: half a second
  // after opening, 299.5 still reads 05:00, and two seconds later 297.5 reads 04:58.
  change(user()).recover = Deadline(300'000);
  open();
  EXPECT_EQ(stage.text("text_user_name"), "Lv.31 Aldric");
  EXPECT_EQ(stage.text("Text_CoquerNum"), "36/48");
  EXPECT_EQ(stage.text("text_user_title"), "None");
  EXPECT_EQ(stage.text("recoverTime"), "05:00");
  stage.wait(2);
  EXPECT_EQ(stage.text("recoverTime"), "04:58");
  // 100 is the maxPower of the fixture, so nothing is left to recover and the clock gives way to
  // dashes.
  stage.receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 100})");
  EXPECT_EQ(stage.text("recoverTime"), "--:--");
  stage.receive(MsgType::UPDATE_ROLE_TITLE, R"({"title": 2})");
  EXPECT_EQ(stage.text("text_user_title"), "Viscount");
  stage.shot("overlordView");

  tap("btn_detail");
  stage.shot("overlordView details");
  EXPECT_EQ(stage.text("img_item[1]/Text_itemName"), "Building speed");
  EXPECT_EQ(stage.text("img_item[1]/Text_itemNum"), "20%");
  EXPECT_EQ(stage.text("img_item[1]/Text_itemNum_server"), "+ 5%");
}

TEST_F(PageTest, whatLiesInTheBagIsPutOn) {
  open();
  EXPECT_TRUE(stage.shows("node_equip/img_1/img_add"));
  EXPECT_TRUE(stage.shows("btn_equip/redpoint"));
  EXPECT_FALSE(stage.shows("node_equip/img_3/img_add"));  // nothing fits there
  tap("node_equip/img_1");
  stage.shot("EquipSelectView");
  EXPECT_EQ(stage.text("layout_item[0]/text_desc"), "Training speed +5%");
  tap("layout_item[0]/btn_operate");
  // The index is the place that was tapped, the uid the item in the list.
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_EQUIP), R"({"uid":1,"index":1})");
  // Putting on is confirmed as a change of the item: its locValue goes from 1 to 2. As nothing
  // else in the bag fits a free place, both the plus sign and the red point must vanish.
  stage.receive(
      MsgType::ROLE_BOOK_ITEM_CHANGE,
      R"({"processValue": 53, "iteminfo": {"uid": 1, "defId": 2363, "count": 1, "locValue": 2, "level": 2}})");
  EXPECT_FALSE(stage.shows("node_equip/img_1/img_add"));
  EXPECT_FALSE(stage.shows("btn_equip/redpoint"));

  tap("node_equip/img_2");
  stage.shot("EquipSelectView worn");
  tap("panel_shield/btn_operate");
  EXPECT_EQ(stage.lastSent(MsgType::BOOK_UN_EQUIP), R"({"uid":2})");
}

TEST_F(PageTest, heroesStandInPlansOfWhichOneIsInForce) {
  open();
  tap("btn_hero");
  EXPECT_TRUE(stage.shows("btn_hero/redpoint"));
  tap("node_hero/img_2");
  tap("layout_item[0]/btn_operate");
  // The first in the list is uid 4, since uid 3 already stands in this plan.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_CHANGE_ARCH_HERO_EQUIP_PLAN), R"({"plan":1,"index":2,"uid":4})");
  stage.receive(MsgType::MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, R"({"plan": 1, "index": 2, "uid": 4})");
  EXPECT_FALSE(stage.shows("btn_hero/redpoint"));

  tap("btn_select");
  stage.shot("overlordView plans");
  tap("node_plan/node_4");  // VIP 10
  // The lord has VIP 5, so the tap sends nothing, and lastSent gives an empty string for a type
  // that was never sent.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ARCH_HERO_EQUIP_PLAN), "");
  tap("node_plan/node_3");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ARCH_HERO_EQUIP_PLAN), R"({"plan":3})");
  // Plan 3 comes back with five empty places. It is only being looked at; plan 1 stays in force
  // until btn_active is tapped and answered.
  stage.receive(MsgType::MSG_ARCH_HERO_EQUIP_PLAN, R"({"data": [0, 0, 0, 0, 0]})");
  tap("btn_select");  // the list closes
  EXPECT_FALSE(stage.shows("node_plan"));
  tap("btn_active");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN), R"({"plan":3})");
  stage.receive(MsgType::MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, R"({"plan": 3})");
  // The button is offered only for a plan that is not in force, so it goes once plan 3 is.
  EXPECT_FALSE(stage.shows("btn_active"));
  EXPECT_EQ(stage.text("text_title_btn"), "Plan 3");
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_STATISTICS));
}

TEST_F(PageTest, newEquipmentLeadsToItsPage) {
  openLordPage(2);
  stage.wait(0.5);
  // Page 2 is the heroes; the page opens there without a tap on btn_hero.
  EXPECT_TRUE(stage.shows("node_hero"));
}

// ---------------------------------------------------------------- artifacts

struct ArtifactTest : PageTest {
  // The constructor of PageTest has run before this one, so the lord and his equipment are already
  // set. The page is opened last, when the artifacts are known.
  ArtifactTest() {
    change(user()).curSceneId = 1;
    stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 2802, "count": 900}]})");
    change(user()).gold = 1'000'000;
    // The first one is not his.
    stage.receive(MsgType::MSG_SHENQI_LIST, R"({"list": [{"id": 2, "strengthen": 2009, "breakId": 21},
                                                         {"id": 4, "strengthen": 4001, "breakId": 41}]})");
    openLordPage(3);
    stage.wait(0.5);
  }
};

TEST_F(ArtifactTest, theOneThatIsShownOpens) {
  // The page starts at the first artifact, whether he owns it or not, so there is nothing to the
  // left.
  EXPECT_FALSE(stage.shows("node_shenqi/Image_Left_arr"));
  tap("btn_shenqi_chakan");
  EXPECT_FALSE(stage.shows("shenqiView"));  // not found yet
  tap("node_shenqi/Image_Right_arr");
  stage.shot("overlordView artifacts");
  tap("btn_shenqi_chakan");
  // The strengthen value holds the id in its thousands and the level in the rest: 2009 is artifact
  // 2 at level 9, 4001 artifact 4 at level 1.
  EXPECT_EQ(stage.text("shenqiView/Text_shenqi_name"), "Frost Axe Lv.9");
  // Unlike the page, the window passes through owned artifacts only: 1 is not his, so 2 has no
  // left neighbour, and the right arrow leads past 3 straight to 4.
  EXPECT_FALSE(stage.shows("shenqiView/Image_Left_arr"));
  tap("shenqiView/Image_Right_arr");
  EXPECT_EQ(stage.text("shenqiView/Text_shenqi_name"), "Moon Bow Lv.1");
  EXPECT_FALSE(stage.shows("shenqiView/Image_Right_arr"));
  // The new list lacks artifact 4, which is open at this moment. The window has to close instead
  // of showing something he has lost.
  stage.receive(MsgType::MSG_SHENQI_LIST, R"({"list": [{"id": 2, "strengthen": 2009, "breakId": 21}]})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("shenqiView"));  // it is his no more
}

TEST_F(ArtifactTest, itGetsStrongerUpToTheLimitOfItsStage) {
  tap("node_shenqi/Image_Right_arr");
  tap("btn_shenqi_chakan");
  stage.shot("shenqiView");
  EXPECT_EQ(stage.text("nlist_right/property[0]/num"), "4.5%");
  EXPECT_EQ(stage.text("nlist_right/property[0]/num_add"), "+0.5%");
  tap("optBtn_lvup");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHENQI_STRENGTHEN), R"({"id":2})");
  // The answer calls the value "strength", the list calls it "strengthen". 2010 means level 10,
  // where this stage ends, so the window turns from raising the level to breaking through, up to
  // level 20 and with a second property that is new.
  stage.receive(MsgType::MSG_SHENQI_STRENGTHEN, R"({"id": 2, "strength": 2010})");
  EXPECT_EQ(stage.text("shenqiView/Text_shenqi_name"), "Frost Axe Lv.10");
  EXPECT_EQ(stage.text("nlist_1/desc"), "Up to level 20");
  EXPECT_EQ(stage.text("nlist_right/property[1]/num_add"), "new");

  tap("optBtn_imme");
  stage.shot("shenqi_breakthrough");
  EXPECT_FALSE(stage.find("breakthroughBtn")->enabled());
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 2, "defId": 2803, "count": 60}})");
  EXPECT_FALSE(stage.find("breakthroughBtn")->enabled());  // the town centre is too low
}

}  // namespace
