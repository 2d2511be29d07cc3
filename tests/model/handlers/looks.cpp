/*
 * Checks city skins, army skins, totems and buffs. The tables say which looks exist and the server
 * says which of them the player has, so a list message joins the two and gives a state even to
 * looks it does not mention. Buffs are grouped first by property and then by type, with one kept
 * for each pair.
 */
#include "model/records/looks.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, everyLookIsKnownWithWhatThePlayerHasOfIt) {
  rows("city_skin",
       R"([{"id": 0, "type": 1}, {"id": 1, "type": 1}, {"id": 2, "type": 1}, {"id": 7, "type": 3}])");
  rows("skin_strengthen", R"([{"id": 100, "typeid": 0, "lv": 1}, {"id": 101, "typeid": "1", "lv": 1},
                              {"id": 102, "typeid": 1, "lv": 2}])");
  // Skin 0 is worn but not in the list: it still counts as owned for good, with its first
  // strengthening, 100. The army skin 99 has no row in the table.
  receive(
      MsgType::MSG_ADORNMENT_LIST,
      R"({"showTotem": true, "curr": "0", "list": [{"id": 1, "status": 0, "duration": 60, "strengthen": 102}],
              "armyAdornment": [{"id": 7, "status": 1, "duration": -1, "strengthen": 5}, {"id": 99, "status": 1}]})");
  EXPECT_TRUE(user.showTotem);
  ASSERT_EQ(user.citySkinDatas.size(), 3u);
  auto standard = user.citySkinDatas[0], skin = user.citySkinDatas[1], other = user.citySkinDatas[2];
  EXPECT_EQ(standard->status, 1);
  EXPECT_EQ(standard->strengthen, 100);
  EXPECT_TRUE(standard->permanent);
  wait(10);
  // The duration is in seconds, so 60 leaves 50,000 milliseconds after ten. A duration of -1 lasts
  // for ever.
  EXPECT_EQ(skin->duration.left(), 50'000);
  // The defId is the row of level 1, while strengthen is the row the player has reached.
  EXPECT_EQ(skin->defId, 101);
  EXPECT_EQ(skin->strengthen, 102);
  EXPECT_EQ(other->status, -1);
  // Skin 2 has no strengthening rows, and nothing the server sent names it.
  EXPECT_EQ(other->defId, 0);
  EXPECT_TRUE(user.citySkinArmyDatas[7]->permanent);

  receive(MsgType::MSG_ADORNMENT_UPDATE, R"({"curr": 101})");
  // An update without a list starts afresh from the tables: the standard skin is owned but not
  // worn, and skin 1 is lost along with its second level.
  EXPECT_EQ(user.citySkinDatas[0]->status, 0);
  EXPECT_EQ(user.citySkinDatas[1]->status, -1);
  EXPECT_EQ(user.citySkinDatas[1]->strengthen, 101);
}

TEST_F(ModelTest, puttingOnACitySkinOrTotemIsCelebrated) {
  receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": "0", "totem": 0, "armySkin": 12})");
  // An army skin alone is no cause for the effect, and neither are zeros for skin and totem.
  EXPECT_FALSE(host.asked.contains(Ask::playWordEffect));
  EXPECT_EQ(user.armySkin.toInt(), 12);
  receive(MsgType::MSG_ADORNMENT_EQUIPT, R"({"id": "0", "totem": 3})");
  EXPECT_TRUE(host.asked.contains(Ask::playWordEffect));
}

TEST_F(ModelTest, buffsStandByPropertyAndType) {
  rows("city_buff", R"([{"id": 1, "stype": "BingliAddPct", "type": 1, "effectType": 1},
      {"id": 2, "stype": "BingliAddPct", "type": 1, "effectType": 1}, {"id": 3, "stype": "Speed", "type": 2}])");
  // Buffs 1 and 2 share property and type, so the one that lasts longer, 60 seconds, stays in that
  // place. Both still count among the two in buff_list_building_up. Buff 99 has no row and is
  // passed over.
  receive(MsgType::ROLE_BUFF_UPDATE,
          R"({"list": [{"id": 1, "countDown": 5000}, {"id": "2", "countDown": 60000},
                                                  {"id": 3, "countDown": 1}, {"id": 99, "countDown": 1}]})");
  EXPECT_EQ(user.Role_Buff.size(), 2u);
  ASSERT_TRUE(user.Role_Buff["BingliAddPct"]);
  EXPECT_EQ(user.Role_Buff["BingliAddPct"]->size(), 1u);
  EXPECT_EQ((*user.Role_Buff["BingliAddPct"])[1]->countDown.left(), 60'000);
  EXPECT_EQ(user.buff_list_building_up.size(), 2u);
  // No list means no buffs: both collections must be emptied, not left as they were.
  receive(MsgType::ROLE_BUFF_UPDATE);
  EXPECT_TRUE(user.Role_Buff.empty() && user.buff_list_building_up.empty());
}

TEST_F(ModelTest, usingABuffItemNamesIt) {
  rows("etc", R"([{"id": 5, "name": "War drum"}, {"id": 6}])");
  // Item 6 has no name and item 7 has no row, so neither gives a tip.
  for (auto content : {R"({"id": "5"})", R"({"id": 6})", R"({"id": 7})"})
    receive(MsgType::USE_CITY_BUFF_ITEM, content);
  EXPECT_EQ(host.tips, Lines{"takesEffect(War drum)"});
}
