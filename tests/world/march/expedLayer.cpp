// The player chooses who marches.
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "world/march/march.h"

// Checks the window in which an army is put together, up to the order that leaves it. The fixture
// is a stage itself and tells of soldiers, stamina, ships and one saved team before a window is
// open. The march helper then opens the expedition with the soldiers known at that moment, and
// messages received later must reach the open window. What the tests compare is the count of
// chosen troops and the WORLD_ARMY_DP message, which goes out only if nothing stands in the way.
class ExpeditionTest : public testing::Test, public Stage {
 protected:
  // There are 1,700 soldiers at home, more than the 1,000 the window picks at first, so the limit
  // is at work from the start.
  ExpeditionTest() {
    receive(
        MsgType::CITY_P_SOLDIER_INIT,
        R"({"soldier": [{"defId": 101, "num": 800}, {"defId": 203, "num": 500}, {"defId": 302, "num": 400}]})");
    receive(MsgType::ROLE_PROPERTY_UPDATE, R"({"list": [{"name": "BingliAdd", "value": 1000}]})");
    receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 50})");
    receive(
        MsgType::MSG_WARSHIP_INIT,
        R"({"list": [{"defId": 203, "type": 2, "staus": 3, "endure": 80}, {"defId": 105, "type": 1, "staus": 4}]})");
    receive(MsgType::MSG_ARMY_TEAM_INFO,
            R"({"list": [{"id": 1, "ship": 2, "maxArmyType": 2, "army": [[203, 300], [302, 900]]}]})");
  }
  /// To a tile ten tiles away.
  void march(int64_t status, Value path = {}) {
    // Six tiles one way and eight the other make a distance of ten.
    openExpedition({.status = status,
                    .ori = {100, 100},
                    .tag = {106, 108},
                    .soldiers = soldierState().soldierData,
                    .path = std::move(path)});
    wait(0.5);
  }
  std::string sentArmy() { return toJson(parseJson(lastSent(MsgType::WORLD_ARMY_DP))["army"]); }
};

TEST_F(ExpeditionTest, everyTouchShowsWhatComesOfIt) {
  march(TROOP_STATE_ATTACK, parseJson(R"({"npcValue": [[101, 100]], "npc": 100})"));
  shot("expedition");
  EXPECT_EQ(text("Text_TroopsNum"), "1,000/");
  const std::string load = text("Text_Weight");
  tap("btn_select_army");
  // This part of the army is 300 of the 1,000, and the load must change along with it.
  tap("node_1");
  EXPECT_EQ(text("Text_TroopsNum"), "300/");
  EXPECT_NE(text("Text_Weight"), load);

  tap("Image_Rec");
  shot("fillModes");
  tap("item_41");
  EXPECT_EQ(text("Text_TroopsNum"), "0/");
  EXPECT_EQ(text("Text_MarchTime"), "0:00:00");
  // With nobody chosen the button must send nothing.
  tap("Button_Battle");
  EXPECT_FALSE(hasSent(MsgType::WORLD_ARMY_DP));

  tap("expedItem[0]/Button_Add");
  EXPECT_EQ(text("Text_TroopsNum"), "1/");
  // The slider is pulled to its end but stops at 300, so the part chosen above still holds after
  // the troops were cleared.
  slide("expedItem[0]/Slider_Soldier", 100);
  EXPECT_EQ(text("Text_TroopsNum"), "300/");  // as far as the chosen part of the army
  tap("Button_Battle");
  EXPECT_TRUE(hasSent(MsgType::WORLD_ARMY_DP));
  EXPECT_FALSE(shows("expedLayer"));
}

TEST_F(ExpeditionTest, whoComesHomeMeanwhileMayGoAsWell) {
  receive(MsgType::CITY_P_SOLDIER_INIT, R"({"soldier": [{"defId": 101, "num": 3}]})");
  march(TROOP_STATE_ATTACK);
  EXPECT_EQ(text("Text_TroopsNum"), "3/");
  // The player has touched nothing yet, so the choice made for him grows from 3 to 81.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 81}]})");
  EXPECT_EQ(text("Text_TroopsNum"), "81/");
  slide("expedItem[0]/Slider_Soldier", 0);
  tap("expedItem[0]/Button_Add");
  // More soldiers of one kind and a new kind arrive. The list gets its second row, but the single
  // soldier picked by hand stays the whole choice.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 90}, {"defId": 203, "num": 5}]})");
  EXPECT_EQ(text("Text_TroopsNum"), "1/") << "the player has chosen himself";
  EXPECT_EQ(text("expedItem[0]/Text_Num"), "1");
  EXPECT_TRUE(shows("expedItem[1]"));
  // A choice can't exceed who is at home: with none left, the one picked goes too.
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 0}]})");
  EXPECT_EQ(text("Text_TroopsNum"), "0/");
}

TEST_F(ExpeditionTest, aSavedTeamSailsWithItsShip) {
  march(TROOP_STATE_STATION);
  tap("btn_team_2");  // not saved yet
  // A team that was never saved leaves the first choice as it is.
  EXPECT_EQ(text("Text_TroopsNum"), "1,000/");
  tap("btn_team_1");
  shot("team");
  EXPECT_TRUE(shows("Panel_warship_cell[0]/warshipchoose"));
  tap("Button_Battle");
  // The ship comes from the saved team, which names ship 2; the test never taps one itself.
  EXPECT_EQ(parseJson(lastSent(MsgType::WORLD_ARMY_DP))["shipType"].toInt(), 2);
}

TEST_F(ExpeditionTest, aTiredLordRestsFirst) {
  // Lowers the 50 of the fixture to 3, too little for this march.
  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 3})");
  // The boss has to stand on the very tile that march aims at.
  receive(MsgType::WORLD_POINT,
          R"({"x": 106, "y": 108, "type": 0, "bossId": 1, "bossTime": 100000, "bossHp": 5})");
  march(TROOP_STATE_ATTACK_BOSS);
  tap("Button_Battle");
  // Instead of an army, the tap leads to the shop, whose goods are told next.
  EXPECT_FALSE(hasSent(MsgType::WORLD_ARMY_DP));
  receive(
      MsgType::SHOP_INIT,
      R"({"shopId": 3, "list": [{"id": 1, "itemDefId": 313, "itemtype": 120, "sellType": 1, "price": 50}]})");
  wait(0.5);
  shot("stamina");
  EXPECT_TRUE(shows("a_shop_cell_bg[0]/Button_buy"));
  tap("vipShopView/close");
  // The expedition is still open below the shop, so the same button works as soon as there is
  // enough.
  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 53})");
  tap("Button_Battle");
  EXPECT_TRUE(hasSent(MsgType::WORLD_ARMY_DP));
}

TEST_F(ExpeditionTest, questionsComeBeforeTheBattle) {
  const Value strong = parseJson(R"({"npcValue": [[101, 5000]], "npc": 5000, "notice": 1})");
  march(TROOP_STATE_ATTACK, strong);
  tap("Button_Battle");
  wait(0.4);
  // Saying no keeps the expedition open, so the player can change the army and try again.
  tap("onceADayBox/btn_cancel");
  wait(0.4);
  EXPECT_TRUE(shows("expedLayer"));
  tap("Button_Battle");
  wait(0.4);
  tap("onceADayBox/checkBox");  // it is not asked again today
  tap("onceADayBox/btn_ok");
  EXPECT_TRUE(hasSent(MsgType::WORLD_ARMY_DP)) << "one question is enough";

  // Forgets the first order, which would otherwise satisfy the last check.
  sent.clear();
  wait(0.5);
  march(TROOP_STATE_ATTACK, strong);
  // The tick made before does not let this march pass without a box, so it is confirmed once more.
  tap("Button_Battle");
  wait(0.4);
  tap("onceADayBox/btn_ok");
  EXPECT_TRUE(hasSent(MsgType::WORLD_ARMY_DP));
}

TEST_F(ExpeditionTest, aCompanionIsAskedAnewForEachMarch) {
  receive(MsgType::ROLE_BOOK_ITEM, R"({"list": [{"uid": 1, "defId": 702, "count": 2, "locValue": 1}]})");
  // Sends the army and reads which companion went along, 0 for none. Sending ends the expedition,
  // so each call needs a march before it.
  const auto companion = [this] {
    tap("Button_Battle");
    wait(0.5);
    return parseJson(lastSent(MsgType::WORLD_ARMY_DP))["petDefId"].toInt();
  };
  march(TROOP_STATE_STATION);
  tap("petBtn");
  wait(0.5);
  tap("petView/pet[0]/petBtn");
  tap(Vec2{640, me::screenSize().height - 20});  // anywhere else
  wait(0.5);
  EXPECT_EQ(companion(), 702);
  march(TROOP_STATE_STATION);
  EXPECT_TRUE(shows("petIcon"));
  // The companion can still be chosen, but the 702 of the first march must not carry over.
  EXPECT_EQ(companion(), 0);
}

TEST_F(ExpeditionTest, archaeologistsTakeWhoCanCarryIt) {
  march(TROOP_STATE_ARCH);
  shot("archaeology");
  tap("Button_Battle");
  // A time is sent although the player has not chosen one.
  EXPECT_EQ(parseJson(lastSent(MsgType::WORLD_ARMY_DP))["archtime"].toInt(), 1);
}

TEST_F(ExpeditionTest, strongholdsTakeNoMoreThanTheyHold) {
  const auto hold = std::make_shared<bastionData>(bastionData{parseJson(
      R"({"strongHoldId": 1, "strongHoldLv": 1, "strongHoldName": "Crow Nest", "x": 106, "y": 108, "army": [[101, 900]]})")});
  openExpedition({.status = TROOP_STATE_MOBILIZE,
                  .ori = {100, 100},
                  .tag = {106, 108},
                  .soldiers = soldierState().soldierData,
                  .to = hold});
  wait(0.5);
  shot("stronghold");
  // The 900 already there leave room for 100, and the window picks just these: 900 + 100.
  EXPECT_EQ(text("side_2/army"), "1,000/1,000");
  EXPECT_FALSE(shows("warship"));
  // Pulling the slider to its end must not add anyone beyond that.
  slide("expedItem[0]/Slider_Soldier", 100);
  EXPECT_EQ(text("side_2/army"), "1,000/1,000");
  tap("close");
  wait(0.5);

  // The way home turns start and goal round and takes the soldiers from the stronghold instead of
  // the city.
  openExpedition({.status = TROOP_STATE_MOBILIZE_BACK,
                  .ori = {106, 108},
                  .tag = {100, 100},
                  .soldiers = hold->getArmyMap(),
                  .from = hold});
  wait(0.5);
  shot("wayHome");
  EXPECT_TRUE(shows("warship"));
  // The 900 are chosen to leave from the start, so none would stay behind.
  EXPECT_EQ(text("side_1/army"), "0/1,000");
}
