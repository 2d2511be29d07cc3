/*
 * Tests the windows of buffs and of skins against a bag that the fixture fills before each test.
 * Items, looks and running times arrive as server messages, taps produce requests, and these are
 * compared as exact JSON text. The test then feeds the server's answer and checks what the open
 * window makes of it. Clocks are moved by waiting or skipping on the stage, so the expected times
 * follow from the sum of the waits.
 */
#include "model/records/looks.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/state/alliance.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

struct LooksTest : testing::Test {
  Stage stage;
  LooksTest() {
    change(user()).curSceneId = SCENE_CITY;
    // The tests lean on these numbers: 331 is the buff that is used first, the twenty of 2801 are
    // the "20/20" of the star, and 2813 brings the red point to the skins.
    stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 331, "count": 2},
        {"uid": 2, "defId": 2801, "count": 20}, {"uid": 3, "defId": 2813, "count": 1, "redPoint": true}]})");
  }
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.5);
  }
};

TEST_F(LooksTest, aBuffIsUsedOrBoughtAndCountsDown) {
  change(user()).diamond = 1000;
  openBuffs();
  stage.wait(0.5);
  // No buff is running yet, so the request goes out without a question.
  tap("Image_Node[0]/Button_use");
  EXPECT_EQ(stage.lastSent(MsgType::USE_CITY_BUFF_ITEM), R"({"id":331})");
  stage.receive(MsgType::USE_CITY_BUFF_ITEM, R"({"id": 331})");
  // The countDown is in milliseconds: 3600000 is an hour, and a second later 0:59:59 is left.
  stage.receive(MsgType::ROLE_BUFF_UPDATE, R"({"list": [{"id": 1, "countDown": 3600000}]})");
  stage.wait(1);
  stage.shot("roleBuffLayer");
  EXPECT_EQ(stage.text("stateCell[0]/time"), "0:59:59");

  // Another one asks twice: it replaces the first, and it costs.
  stage.sent.clear();
  tap("Image_Node[1]/Button_use");
  tap("MessageBox/btn_ok");
  EXPECT_FALSE(stage.hasSent(MsgType::USE_CITY_BUFF_ITEM));
  tap("MessageBox/btn_ok");
  // 341 is not in the bag, so this is the one that is bought with the diamonds set above.
  EXPECT_EQ(stage.lastSent(MsgType::USE_CITY_BUFF_ITEM), R"({"id":341})");
  stage.receive(MsgType::USE_CITY_BUFF_ITEM, R"({"id": 341})");

  // The answer for 341 came without a new ROLE_BUFF_UPDATE, so the hour of the first message is
  // still the one that runs out here.
  stage.skip(3600);
  stage.wait(1);
  EXPECT_FALSE(stage.shows("stateCell[0]/time"));
}

TEST_F(LooksTest, buffsOfTheKingdomAndTheAllianceLeadThere) {
  // Being in an alliance is set before the window opens; the jump to the policies below depends on
  // the lord having one.
  change(allianceState()).familyUid = 5;
  openBuffs(17);  // of the alliance
  stage.wait(0.5);
  stage.shot("roleBuffLayer alliance");
  EXPECT_EQ(stage.text("Image_Node[0]/Text_title"), "Harvest Law");
  tap("Image_Node[0]/Button_jump");
  EXPECT_TRUE(stage.hasSent(MsgType::ALLIANCE_POLICY_LIST));
  stage.receive(MsgType::ALLIANCE_POLICY_LIST);
  // The policies are closed by name so that the next taps reach the window of buffs again.
  winMgr::removeWindowByName("alliancePolicy");
  tap("Button_policy");
  tap("Image_Node[0]/Button_jump");  // the map is still closed
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_THRONE_CREATE));
  openTaxBuffs();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("stateCell[0]/name"), "Master Builder");
}

// ---------------------------------------------------------------- skins

constexpr const char* ownLooks =
    R"({"curr": 0, "list": [{"id": 1, "status": 0, "duration": -1, "strengthen": 110},
    {"id": 2, "status": 0, "duration": 60, "strengthen": 120}], "totem": [{"id": 11, "status": 1, "duration": -1,
    "strengthen": 211}], "armyAdornment": [{"id": 21, "status": 0, "duration": -1, "strengthen": 310}]})";

TEST_F(LooksTest, aSkinIsWornAndRaisedAStar) {
  openCitySkins();
  stage.receive(MsgType::MSG_ADORNMENT_LIST, ownLooks);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("Button_Skin"));  // the plain look is worn
  EXPECT_FALSE(stage.shows("Button_LevelStar"));
  tap("skinItem[2]");
  // Here the duration counts seconds, unlike the milliseconds of the buffs: 60, less half a second
  // after the list and half a second in tap, shows 59. A duration of -1, as look 1 has, means for
  // good, and only such a look offers the star.
  EXPECT_EQ(stage.text("Text_Times"), "0:00:59");
  EXPECT_FALSE(stage.shows("Button_LevelStar"));  // only for a time
  tap("skinItem[1]");
  stage.shot("citySkinLayer");
  tap("Button_Skin");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ADORNMENT_EQUIPT), R"({"id":1})");
  // The answer names the look by its strengthen value, 110 in ownLooks, while the request named it
  // by its id, 1. Whoever reads this message must not take the two for the same number.
  stage.receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": 110})");

  tap("Button_LevelStar");
  stage.shot("skinLevelStarLayer");
  EXPECT_EQ(stage.text("border_0/Text_Pro"), "Building speed +4%");
  EXPECT_EQ(stage.text("needitems/requirement[0]/desc"), "20/20");
  EXPECT_FALSE(stage.shows("needitems/requirement[0]/optBtn"));
  EXPECT_TRUE(stage.shows("needitems/requirement[1]/optBtn"));  // gold is lacking
  tap("Button_LevelUp");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SKIN_LEVEL_STAR), R"({"id":1})");
  // The answer alone closes the window of stars; the player taps nothing in between.
  stage.receive(MsgType::MSG_SKIN_LEVEL_STAR, R"({"id": 1})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("skinLevelStarLayer"));
  // The list was asked for earlier, so the old requests must go before a new one can prove
  // anything.
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_ADORNMENT_LIST));
}

TEST_F(LooksTest, itemsInTheBagBringSkins) {
  openCitySkins();
  stage.receive(MsgType::MSG_ADORNMENT_LIST, ownLooks);
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("cbox1/redpoint"));
  // Places 1 and 2 hold the two looks from ownLooks; the one at 3 is not among them, and the
  // window offers the item from the bag for it.
  tap("skinItem[3]");
  stage.shot("citySkinLayer with an item");
  tap("ScrollView_conent/item[0]");
  // The uid is that of item 2813, the one with the red point. The mark on the tab goes out at
  // once, without waiting for an answer from the server.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_BAG_ITEM_REDDOT_UPDATE), R"({"uid":3})");
  EXPECT_FALSE(stage.shows("cbox1/redpoint"));
  EXPECT_TRUE(stage.shows("BackpackUse"));
  // The window of the item has to go before the tabs can be tapped.
  winMgr::removeWindowByName("BackpackUse");

  tap("cbox2");
  stage.shot("citySkinLayer totems");
  tap("showTotem");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHOW_TOTEM), R"({"show":1})");
  // The request says "show", the answer "showTotem"; the two keys differ.
  stage.receive(MsgType::MSG_SHOW_TOTEM, R"({"showTotem": 1})");
  tap("cbox3");
  stage.shot("citySkinLayer companions");
  tap("cbox4");
  stage.shot("citySkinLayer riders");
}

}  // namespace
