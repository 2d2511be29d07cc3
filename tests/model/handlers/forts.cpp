/*
 * Builds forts from small tables and then plays the server's messages about holders, trials, roads
 * and strongholds. A fort's state lives in the map records, the player's own records and, once it
 * is in view, the map cells, so the tests check that one message reaches each place it should. The
 * fixture fills the tables first, because initFortDatas builds the forts from them. Roads are
 * compared only after buildFortRoads has run on the latest state.
 */
#include "model/records/forts.h"
#include "model/mapGeometry.h"
#include "model/records/cross.h"
#include "model/records/map.h"
#include "protocol/codes.h"
#include "tests/journey.h"
#include "tests/model/ModelTest.h"

class FortTest : public ModelTest {
 protected:
  FortTest() {
    rows("fortdata", R"([
      {"id": 500050, "herotype": 3, "capNpc": "1:5,2:5", "ext": "Speed:0.1,Carry:0.2", "desc": "1:March speed:10%|2:Load:20%"},
      {"id": 1000050, "ext": "Speed:0.2", "desc": "1:Other:20%"}, {"id": 500100}])");
    rows("netbattle_fortdata", R"([{"id": 200020}])");
    rows("hero", R"([{"id": 30, "level": 2, "herotype": 3}, {"id": 31, "level": 1, "herotype": 3}])");
    initFortDatas();
    fort = world.fortDatas[500050];
  }
  WorldMapData& world = mapRecords();
  std::shared_ptr<fortData> fort;

  // The segment must already exist, since its entry is dereferenced as it is.
  int64_t road(Tile a, Tile b) { return world.lineSegmentDatas[me::segmentKey(a, b)]->state; }
};

TEST_F(FortTest, theTablesOfTheMapMakeTheForts) {
  // The id holds the tile: 500050 is 50 * 10000 + 50, and likewise 1000050 is (100, 50).
  EXPECT_EQ(fort->getFortPoint(), (Tile{50, 50}));
  // Heroes 30 and 31 both have herotype 3; the one of level 1 is taken, not the first row.
  EXPECT_EQ(fort->heroDefId, 31);
  EXPECT_EQ(fort->npc.toText() + world.fortDatas[500100]->npc.toText(), "2-");
  // The names in ext pair with the parts of desc by position, and the amount gives way to a plus
  // sign. The second fort's "Other" for Speed does not replace the first text.
  EXPECT_EQ(world.fortDesc["Speed"].text + world.fortDesc["Carry"].text, "March speed:+Load:+");
  // Away from home the same call reads netbattle_fortdata, and the home forts must be gone
  // afterwards.
  beAway();
  initFortDatas();
  EXPECT_TRUE(world.fortDatas[200020]);
  EXPECT_FALSE(world.fortDatas[500050]);
}

TEST_F(FortTest, roadsOfHeldFortsAreLit) {
  // The fort at (100, 50) is 4 tiles from here, which puts it first in sortFortDatas with dis 4.
  user.majorCityCrood = {100, 54};
  // No fort stands at (3, 3), so that entry has to be passed over.
  receive(MsgType::FAMILY_FORT_LIST,
          R"({"list": [{"x": 50, "y": 50, "mine": 1, "occValue": 7}, {"x": 3, "y": 3, "mine": 1}]})");
  receive(MsgType::WORLD_FORTRESS_INIT,
          R"({"point": [[1, 2]], "post": [{"x": 100, "y": 50}, {"x": 100, "y": 100}]})");
  buildFortRoads();
  EXPECT_EQ(road({50, 50}, {100, 50}), 1);
  EXPECT_EQ(road({50, 0}, {50, 50}), 1);
  // The fort at (50, 100) is not held, so its road stays dark although (100, 100) is in the post
  // list.
  EXPECT_EQ(road({50, 100}, {100, 100}), 0);
  EXPECT_EQ(road({100, 100}, {100, 50}), 1);
  EXPECT_EQ(world.sortFortDatas[0]->id, 1000050);
  EXPECT_EQ(world.sortFortDatas[0]->dis, 4);

  receive(MsgType::WORLD_FORTRESS_UPDATE, R"({"drillCount": 2, "list": [{"x": 50, "y": 50, "occ": 0}]})");
  buildFortRoads();
  EXPECT_EQ(road({50, 50}, {100, 50}), 0);
  // Building again starts the sorted list afresh: three forts, not six.
  EXPECT_EQ(world.sortFortDatas.size(), 3u);
}

TEST_F(FortTest, itsTrialBegins) {
  receive(MsgType::WORLD_FORT_HERO_OPEN, R"({"x": 50, "y": 50, "st": 1})");
  EXPECT_EQ(fort->start, 1);
  receive(MsgType::WORLD_FORT_HERO_OPEN, R"({"x": 3, "y": 3, "st": 1})");
  // A missing st means 0, so this ends the trial begun above; the message for (3, 3) in between
  // touches no fort.
  receive(MsgType::WORLD_FORT_HERO_OPEN, R"({"x": 50, "y": 50})");
  EXPECT_EQ(fort->start, 0);
}

TEST_F(FortTest, aFortChangesHands) {
  receive(MsgType::WORLD_FORTRESS_FAMILY_INIT,
          R"({"list": [{"x": 50, "y": 50, "name": "Owls", "icon": 4}]})");
  auto item = user.fortWorldData[500050];
  // The message says nothing about mine, and -1 keeps that apart from a plain 0.
  EXPECT_EQ(item->mine, -1);
  receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
          R"({"x": 50, "y": 50, "name": "Bears", "mine": 1, "giveup": 8000, "countDown": 5000})");
  EXPECT_EQ(item->name, "Bears");
  // The update brings no icon, so the 4 from the first message stays.
  EXPECT_EQ(item->duoqiIcon.toInt(), 4);
  EXPECT_EQ(fort->occ, 1);
  EXPECT_EQ(fort->giveup.left(), 8000);
  // The fort is not in view, and an update must not make a cell for it.
  EXPECT_FALSE(getCellData({50, 50}));
  receive(MsgType::FAMILY_FORT_LIST, R"({"list": []})");
  EXPECT_EQ(fort->occ, 0) << "his new alliance holds none";

  // On the map it is given up, and then nobody's.
  receive(MsgType::WORLD_MAP_VIEW,
          R"({"flist": [{"x": 50, "y": 50, "name": "Bears", "mine": 1, "state": 4}]})");
  receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
          R"({"x": 50, "y": 50, "name": "Bears", "mine": 1, "state": 4, "giveup": 8000})");
  EXPECT_EQ(getCellData({50, 50})->giveup.left(), 8000);
  receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, R"({"x": 50, "y": 50})");
  // A neighbouring tile answers for the same fort, so it too shows that nobody holds it now.
  EXPECT_EQ(getCellData({49, 49})->getOccState(), OCC_STATE_NONE);
  forgetCells();

  fort->famdata = {"Bears"};  // and he has missed that they lost it
  // An entry without a name means no holder, and that must clear what an earlier message left
  // behind.
  receive(MsgType::WORLD_MAP_VIEW, R"({"flist": [{"x": 50, "y": 50}]})");
  EXPECT_FALSE(fort->famdata);

  user.curSceneId = SCENE_CROSS_WORLD;
  receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, R"({"x": 50, "y": 50})");
  EXPECT_FALSE(fort->famdata);
  EXPECT_EQ(getCellData({49, 49})->getFortData(), fort);
}

TEST_F(FortTest, strongholdsComeAndGo) {
  rows("bastion_data", R"([{"id": 3, "num": 100}])");
  receive(MsgType::WORLD_STRONG_HOLD_LIST, R"({"list": [{"strongHoldId": 1}, {"strongHoldId": 2}]})");
  // The level 3 picks the bastion_data row with id 3. The soldiers add up to 5 + 6 = 11, with the
  // count sent as text included, and the type with 0 soldiers gets no entry in the army map.
  receive(MsgType::WORLD_STRONG_HOLD_UPDATE,
          R"({"strongHoldId": 2, "strongHoldLv": 3, "army": [[11, 5], [12, "6"], [13, 0]]})");
  EXPECT_EQ(world.bastionData[2]->getBastionSoldierNum(), 11);
  EXPECT_EQ(world.bastionData[2]->getArmyMap().size(), 2u);
  EXPECT_TRUE(hasSoldiers());
  EXPECT_EQ(world.bastionData[2]->getDef()["num"].toInt(), 100);
  receive(MsgType::WORLD_STRONG_HOLD_REMOVE, R"({"strongHoldId": 1})");
  EXPECT_EQ(world.bastionData.size(), 1u);
  // A list replaces all strongholds, so an empty one removes number 2 and its soldiers as well.
  receive(MsgType::WORLD_STRONG_HOLD_LIST, R"({"list": []})");
  EXPECT_TRUE(world.bastionData.empty());
  EXPECT_FALSE(hasSoldiers());
}

TEST_F(ModelTest, aStrongholdKeepsItsNewName) {
  receive(MsgType::WORLD_STRONG_HOLD_UPDATE, R"({"strongHoldId": 7, "strongHoldName": "Old"})");
  renameStronghold(7, "Hawk");
  // Stronghold 8 is not known, and the call must leave the name of 7 alone.
  renameStronghold(8, "nobody's");
  EXPECT_EQ(worldMapData().bastionData[7]->name, "Hawk");
}
