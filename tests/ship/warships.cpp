/*
 * Walks through the warship windows: breakthrough and upgrade, building, ammunition, skills and
 * technologies. The tests start from the ships and goods that the shared fixture provides and
 * change them with server messages, often to a value just below or just at a limit. A tap is then
 * judged by the request it sends or by the tip that refuses it. Since sent messages pile up, a
 * test that expects silence has to clear them if an earlier step sent the same type.
 */
#include "tests/ship/ShipTest.h"

namespace {

TEST_F(ShipTest, aShipBreaksThroughAndRises) {
  openWarships(1);
  stage.wait(0.5);
  stage.shot("warshipView");
  EXPECT_FALSE(stage.shows("btn_upgrade"));
  tap("btn_tupo");
  stage.shot("warship_breakthrough");
  EXPECT_EQ(stage.text("nextLv"), "10");
  // The resource updates arrive while the breakthrough window is open: 10 wood switches the button
  // off and 90000 switches it on again, so the window has to follow them without being reopened.
  receive(MsgType::ROLE_WOOD_UPDATE, R"({"value": 10})");
  EXPECT_FALSE(stage.find("breakthroughBtn")->enabled());
  receive(MsgType::ROLE_WOOD_UPDATE, R"({"value": 90000})");
  tap("breakthroughBtn");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_OVERFULL), R"({"type":1})");
  receive(MsgType::MSG_WARSHIP_UPDATE,
          R"({"type": 1, "defId": 105, "staus": 3, "exp": 400, "endure": 100, "overfull": 5})");
  receive(MsgType::MSG_SHIP_OVERFULL, R"({"type": 1})");
  EXPECT_FALSE(stage.shows("warship_breakthrough"));
  // Kept after the breakthrough but before the preview is switched on. The upgrade answer below
  // carries no new ship data, so the label must return to exactly this value; a preview left on
  // would show the next level's.
  const std::string now = stage.text("text_att_val");
  tap("next_values");
  EXPECT_NE(stage.text("text_att_val"), now);
  tap("btn_upgrade");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_WARSHIP_UPGRADE), R"({"type":1})");
  receive(MsgType::MSG_WARSHIP_UPGRADE, R"({"skillId": 1401})");
  EXPECT_EQ(stage.text("text_att_val"), now) << "and not what a level after that would bring";

  receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 3006, "defId": 12105}]})");
  stage.wait(3);
  // The successful upgrade from before is still in the list and would make the check for silence
  // fail.
  stage.sent.clear();
  tap("btn_upgrade");
  EXPECT_EQ(tip(), "The harbour has to be better than the ship. Improve it first.");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_WARSHIP_UPGRADE));
}

TEST_F(ShipTest, atTheTopThereIsNothingToUpgrade) {
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 1, "defId": 120, "staus": 1, "exp": 5, "overfull": 15})");
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 2, "defId": 208, "staus": 3})");
  openWarships(1);
  stage.wait(0.5);
  EXPECT_FALSE(stage.find("btn_upgrade")->enabled());
  EXPECT_EQ(stage.text("text_exp_progress"), "The highest level is reached.");
  EXPECT_FALSE(stage.find("btn_ship_status")->enabled()) << "in repair";
  EXPECT_FALSE(stage.shows("next_values"));
  tap("btn_breakthrough");
  EXPECT_EQ(tip(), "This ship has broken through all its caps.");
}

TEST_F(ShipTest, onlyExperienceOfTheShipShopIsUsedAtOnce) {
  openWarships(2);
  stage.wait(0.5);
  // Each of the first two purchases matches in one respect only: the right goods from shop 1, then
  // other goods from shop 12. The third matches in both and is used at once, for ship type 2,
  // whose window is open.
  receive(MsgType::SHOP_BUY, R"({"shopId": 1, "defId": 1211, "amount": 2})");
  receive(MsgType::SHOP_BUY, R"({"shopId": 12, "defId": 104, "amount": 2})");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_SHIP_EXP_BUY));
  receive(MsgType::SHOP_BUY, R"({"shopId": 12, "defId": 1211, "amount": 2})");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_EXP_BUY), R"({"type":2,"defId":1211,"num":2})");
}

TEST_F(ShipTest, aNewShipTakesTimberAndResources) {
  openWarships(2);
  stage.wait(0.5);
  tap("btn_next");
  stage.shot("warshipView 2");
  EXPECT_EQ(stage.text("text_debris_num"), "23/24");
  tap("btn_build_ship");
  EXPECT_EQ(tip(), "You have too little timber for this ship.");
  // One more piece turns 23/24 into exactly enough. The two shortages look different to the
  // player: missing timber leaves the button on and gives a tip, while 35999 food, one below the
  // price, switches it off.
  receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 2, "defId": 3113, "count": 24}})");
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 35999})");
  EXPECT_FALSE(stage.find("btn_build_ship")->enabled());
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 36000})");
  tap("btn_build_ship");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_WARSHIP_BUILD), R"({"type":3})");
  receive(MsgType::MSG_WARSHIP_UPDATE, R"({"type": 3, "defId": 301, "staus": 3})");
  EXPECT_FALSE(stage.shows("warshipView"));
}

TEST_F(ShipTest, ammunitionIsRefilledForWhatTheServerAsks) {
  openWarships(1);
  stage.wait(0.5);
  tap("btn_select");
  EXPECT_EQ(tip(), "The ammunition is full already.");
  tap("btn_next");
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 10})");
  tap("btn_select");
  EXPECT_EQ(tip(), "You have too few resources.");
  // Changes the means of payment. With 10 food the first way fails for resources and the other for
  // timber; after the food has arrived, a second press leads back to paying with resources.
  tap("btn_reset");
  tap("btn_select");
  EXPECT_EQ(tip(), "You have too little timber.");
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 90000})");
  tap("btn_reset");
  tap("btn_select");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_BL), R"({"type":2})");
  // Refilling takes two requests. The first asks for the price; its answer brings the amount, and
  // confirming the box sends addEndure back as num, here 90.
  receive(MsgType::MSG_SHIP_BL, R"({"type": 2, "needNum": 2400, "sourceId": "9001", "addEndure": 90})");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_WARSHIP_FILL_FIRE), R"({"type":2,"num":90,"resource":true})");
  receive(MsgType::MSG_WARSHIP_FILL_FIRE, R"({"ship_revert_value": 90})");
  EXPECT_EQ(tip(), "Ammunition refilled: 90");
}

TEST_F(ShipTest, skillsWaitForManualsAndForTheShip) {
  openWarships(1);
  stage.wait(0.5);
  tap("ShipSkillCell[1]");
  stage.shot("shipSkillView");
  EXPECT_EQ(stage.text("skillCell[1]/text_progress"), "3/5");
  EXPECT_FALSE(stage.shows("skillCell[2]/btn_upgrade")) << "not learned yet";
  tap("skillCell[1]/btn_upgrade");
  EXPECT_TRUE(stage.shows("runeGetWayView"));
  tap("runeGetWayView/close");
  receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 4, "defId": 3122, "count": 5}})");
  tap("skillCell[1]/btn_upgrade");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_SKILL_UPGRADE), R"({"type":1,"skillId":1201})");
  receive(MsgType::MSG_SHIP_SKILL_UPGRADE);
  // With 99 manuals for the first skill the shortage is ruled out, so the refusal can come only
  // from the level of the ship.
  receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 3, "defId": 3121, "count": 99}})");
  stage.wait(3);
  tap("skillCell[0]/btn_upgrade");
  EXPECT_EQ(tip(), "Broadside can't be better than the ship.");
}

TEST_F(ShipTest, technologiesLearnFromBlueprints) {
  openWarships(1);
  stage.wait(0.5);
  tap("btn_fleet");
  stage.shot("warship_tech");
  EXPECT_TRUE(stage.shows("Panel_warship_cell[0]/Image_up"));
  tap("Panel_warship_cell[0]/Button_cell_up");
  stage.shot("Warship_tech_up");
  EXPECT_TRUE(stage.shows("Panel_cell[1]/Button_gain"));
  tap("Panel_cell[0]/Button_formation");
  tap("BackpackUse/maxBtn");
  tap("BackpackUse/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHIP_TECH_UP), R"({"type":1,"order":1,"itemType":3131,"itemNum":4})");
  // The gain is not the exp field of the answer: that says 100, while the tip has to say 200 and
  // the title has moved on to level 1.
  receive(MsgType::MSG_SHIP_TECH_UP, R"({"defId": 10101, "type": 1, "exp": 100})");
  EXPECT_EQ(tip(), "Experience gained: 200");
  EXPECT_EQ(stage.text("Warship_tech_up/title"), "Hull Lv.1");
}

TEST_F(ShipTest, aShipToBeWonIsShown) {
  showWarship(4);
  stage.wait(0.5);
  stage.shot("WarShipShowView");
  EXPECT_EQ(stage.text("text_name"), "Man-of-War");
}

}  // namespace
