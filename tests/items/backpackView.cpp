/*
 * Drives the backpack through the messages that fill it and the taps of a player, and checks what
 * is shown and which request goes out. BagTest holds a small table of items, one for each way of
 * using them, and own puts some of them in the bag. A use takes two steps: the tap sends a
 * request, and the server's answer changes the bag and brings up the reward. The window works out
 * the reward itself from the item table, so several tests compare it with the effects written
 * there.
 */
#include <fmt/format.h>

#include "items/items.h"
#include "model/PlayerData.h"
#include "tests/Stage.h"

namespace {

struct BagTest : testing::Test {
  Stage stage;
  BagTest() {
    // Effects are pairs of item and count, joined by commas: 1:5,4:1 is five of item 1 and one of
    // item 4. In item 3 a bar separates the choices of one culture from those of the next.
    stage.rows("etc", R"([
        {"id": 1, "name": "Rock", "packType": 4, "isUse": 0},
        {"id": 2, "name": "Chest", "packType": 3, "isUse": 1, "useType": 100, "useEffect": "1:5,4:1"},
        {"id": 3, "name": "Choice", "packType": 3, "isUse": 1, "useType": 139, "useEffect": "1:5|1:2,4:3"},
        {"id": 4, "name": "Key", "packType": 4, "isUse": 1, "useType": 148},
        {"id": 5, "name": "Drum", "packType": 2, "isUse": 1, "useType": 122, "useEffect": 1},
        {"id": 6, "name": "Sword", "packType": 4, "isUse": 1, "useType": 1, "isBreak": 1, "breakEffect": "1:2,4:5"}])");
    // The second culture, so item 3 offers what stands after the bar: 1:2 and 4:3.
    change(user()).countryId = 2;
  }
  // Replaces the whole bag. The uid is ten times the defId, so that a request which mixes them up
  // is noticed: item 4 has uid 40.
  void own(std::initializer_list<std::pair<int, int>> items) {
    std::string list;
    for (const auto& [id, count] : items)
      list += fmt::format(R"({}{{"uid": {}, "defId": {}, "count": {}}})", list.empty() ? "" : ",", 10 * id,
                          id, count);
    stage.receive(MsgType::ROLE_BACKPACK_ITEM, fmt::format(R"({{"list": [{}]}})", list));
  }
  void open() {
    openBackpack();
    stage.wait(0.5);
  }
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.5);
  }
};

// The bag is told as Rock, Chest, Sword, but Rock has isUse 0 and moves to the end, slot[2]. The
// Chest comes first and is chosen without a tap.
TEST_F(BagTest, whatCanBeUsedComesFirst) {
  own({{1, 3}, {2, 1}, {6, 2}});
  open();
  EXPECT_EQ(stage.text("article_name"), "Chest");
  tap("slot[2]");
  EXPECT_EQ(stage.text("article_name"), "Rock");
  EXPECT_FALSE(stage.shows("Button_user"));
  tap("slot[5]");  // a free place
  EXPECT_EQ(stage.text("article_name"), "Rock");
  tap("Button_box");
  EXPECT_EQ(stage.text("article_name"), "Chest");
  // No item is of this kind, so the details must go and not keep showing the Chest.
  tap("Button_res");
  EXPECT_FALSE(stage.shows("article_name"));
}

TEST_F(BagTest, theNextItemTakesThePlaceOfOneThatIsGone) {
  own({{2, 1}, {3, 1}, {4, 1}});
  open();
  tap("slot[2]");
  // The Key was in the last slot and nothing follows it, so the choice falls back to the Choice
  // before it.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 40})");
  EXPECT_EQ(stage.text("article_name"), "Choice");
  tap("slot[0]");
  // Here the first of two goes, and the one behind it moves up and is chosen.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 20})");
  EXPECT_EQ(stage.text("article_name"), "Choice");
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 30})");
  EXPECT_FALSE(stage.shows("article_name"));
  // The bag was empty, so the new item has to be chosen by itself.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 10, "defId": 1, "count": 3}})");
  EXPECT_EQ(stage.text("article_name"), "Rock");
}

TEST_F(BagTest, eachKindIsUsedInItsWay) {
  own({{2, 7}, {3, 4}, {4, 9}, {5, 2}});
  open();
  tap("slot[0]");
  tap("Button_user");
  stage.type("Node_EditBox", "3");
  stage.shot("BackpackUse");
  tap("BackpackUse/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_BACKPACK_USE), R"({"itemUid":20,"amount":3,"constId":0})");
  // Three of seven are gone. The message tells just the new count, 4, and the reward comes from
  // the effect: 3 times 5 Rock.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 20, "defId": 2, "count": 4}})");
  stage.wait(1);
  EXPECT_EQ(stage.text("rewardItem[0]"), "15 Rock") << "what three chests hold";
  while (stage.shows("rewardPopupLayer")) tap("rewardPopupLayer");

  tap("slot[1]");  // one of what the player's culture may choose
  tap("Button_user");
  // The second choice is 4:3, so the request names item 4 as constId, and the maximum is the whole
  // stack of 4.
  tap("cell[1]");
  tap("maxBtn");
  stage.shot("BackpackUse_Choose");
  tap("BackpackUse_Choose/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_BACKPACK_USE), R"({"itemUid":30,"amount":4,"constId":4})");

  tap("slot[2]");
  stage.sent.clear();
  // Tapped without the wait of the fixture's tap, so that the next one falls before any answer.
  stage.tap("Button_user");
  tap("Button_user");  // a quick second tap uses no other one
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_BACKPACK_USE), R"({"itemUid":40,"amount":1,"constId":0})");
  EXPECT_EQ(stage.sent.size(), 1u);
  tap("slot[3]");
  tap("Button_user");
  // A buff has a message of its own, which names the item by its defId 5 and not by its uid 50.
  EXPECT_EQ(stage.lastSent(MsgType::USE_CITY_BUFF_ITEM), R"({"id":5})");
}

TEST_F(BagTest, aRefusalLeavesTheItemWhole) {
  own({{6, 5}});
  open();
  tap("Button_Break");
  // Raises the amount from 1 to 2, the number that each request below must carry.
  tap("btn_add");
  stage.shot("BackpackBreak");
  for (int tries = 0; tries < 2; ++tries) {  // the button works again after a refusal
    // Without this, the request of the first round would still satisfy the check in the second.
    stage.sent.clear();
    tap("btn_takeoff");
    tap("MessageBox/btn_ok");
    EXPECT_EQ(stage.lastSent(MsgType::ROLE_BACKPACK_ITEM_BREAK), R"({"itemUid":60,"amount":2})");
    stage.receive(MsgType::ERROR_ALERT, R"({"alert": "ITEM_NOT_ENOUGH", "alertType": 2})");
    stage.wait(0.5);
  }
  own({{6, 3}});  // as told after a broken link
  // The open window follows the new count. The chosen amount of 2 still fits into 3 and is kept,
  // so the reward below is 2 times 2 Rock.
  EXPECT_EQ(stage.text("BackpackBreak/img_circle/label_num"), "3");
  tap("btn_takeoff");
  tap("MessageBox/btn_ok");
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_BREAK);
  stage.wait(1.5);
  EXPECT_FALSE(stage.shows("BackpackBreak"));
  EXPECT_EQ(stage.text("rewardItem"), "4 Rock");
}

TEST_F(BagTest, aChestThatStaysInTheBagBringsNothing) {
  own({{2, 1}});
  open();
  tap("Button_user");
  // The refusal has to end the wait for the chest. Otherwise the Rock that arrives next for
  // another reason would pass for its contents.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "CANT_USE_ETC", "alertType": 2})");
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 10, "defId": 1, "count": 3}})");
  stage.wait(1);
  EXPECT_FALSE(stage.shows("rewardPopupLayer"));
}

TEST_F(BagTest, threeHundredItemsAreAtHand) {
  std::string list;
  for (int i = 0; i < 300; ++i)
    list +=
        fmt::format(R"({}{{"uid": {}, "defId": {}, "count": {}}})", i ? "," : "", 1000 + i, 1 + i % 6, 1 + i);
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, fmt::format(R"({{"list": [{}]}})", list));
  open();
  stage.shot("backpackView");
  stage.drag("items", {0, 4000});
  stage.wait(1);
  // After the long drag the first slot is out of view, but some slot must be in it.
  EXPECT_FALSE(stage.shows("slot[0]"));
  EXPECT_TRUE(stage.shows("slot"));
}

}  // namespace
