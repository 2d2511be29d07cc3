/*
 * Feeds world map messages to the model and checks the records and queries that come out of them.
 * WORLD_MAP_VIEW brings cells, lords and forts in bulk, WORLD_POINT rewrites a single cell, and
 * the army messages put troops on cells that are already there. Results are read through
 * getCellData and the shared world records, so what a test expects depends on the messages before
 * it. The argument of wait is in seconds, while left() answers in milliseconds.
 */
#include "model/records/map.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "protocol/codes.h"
#include "tests/model/ModelTest.h"

class MapTest : public ModelTest {
 protected:
  // The records the handlers write to, so a test can seed them before a message, count them after
  // it or change them by hand.
  WorldMapData& world = mapRecords();
};

TEST_F(MapTest, aViewTellsOfCellsTheirLordsAndBosses) {
  receive(MsgType::WORLD_MAP_VIEW, R"({"max_line": 30,
    "list": [{"uid": 7, "name": "Ada", "protectedType": 2, "buffs": [{"id": 3, "tm": 60}]}],
    "plist": [{"x": 10, "y": 20, "type": 100, "uid": 7, "state": 2, "strongHoldId": 5},
              {"x": 30, "y": 20, "type": 100, "origin": 1, "name": "Village", "state": 1},
              {"x": 11, "y": 20, "type": 0, "eventId": 8, "bossId": 4, "bossTime": 5000, "bossHp": 90, "bossUn": "tid5", "language": 1},
              {"x": 12, "y": 20, "type": 0, "bossId": 4},
              {"x": 13, "y": 20, "type": 0, "eventId": 8, "etime": 9000, "time": 50, "pstatus": 2}]})");
  EXPECT_EQ(user.maxMarchLines, 30);
  auto city = getCellData({10, 20});
  ASSERT_TRUE(city && city->getOverLordData());
  EXPECT_EQ(city->getOverLordData()->name, "Ada");
  EXPECT_TRUE(city->getOverLordData()->isProtected());
  // A buff's tm comes in seconds: 60 less the 10 waited leaves 50'000 ms.
  wait(10);
  ASSERT_EQ(city->buffs.size(), 1u);
  EXPECT_EQ(city->buffs[0]->tm.left(), 50'000);
  // A point with origin 1 names its lord itself, without an entry in the list of lords.
  EXPECT_EQ(getCellData({30, 20})->getOverLordData()->name, "Village");

  EXPECT_EQ(getCellData({11, 20})->getBossData()->bossUn, R"(resolved tid5)");
  // A bossId alone makes no boss; this cell lacks the eventId that the one at 11 has.
  EXPECT_FALSE(getCellData({12, 20})->hasBoss());
  receive(MsgType::MAP_BOSS_REMOVE, R"({"x": 11, "y": 20})");
  EXPECT_FALSE(getCellData({11, 20})->hasBoss());
  EXPECT_TRUE(getCellData({11, 20})->hasEvent());

  // The 50 in time are seconds and began with the view. Ten have passed by now, so the cell is
  // still free of war, and the 41 waited next carry it past the end.
  auto land = getCellData({13, 20});
  EXPECT_TRUE(land->hasEvent() && land->isWarFree() && !land->isGivingUp());
  wait(41);
  EXPECT_FALSE(land->isWarFree());
  EXPECT_FALSE(getCellData({14, 20}));
}

TEST_F(MapTest, whatIsLargerThanATileOwnsTheCellsAround) {
  // The fort's record has to be there before the view, since the part of the fort is later read
  // through it.
  world.fortDatas.put(50, std::make_shared<fortData>(50));
  receive(MsgType::WORLD_MAP_VIEW, R"({
    "plist": [{"x": 600, "y": 600, "type": 106, "state": 1, "familyName": "Owls"}, {"x": 70, "y": 70, "type": 115, "uid": 7}],
    "mini": [[200, 150, 4], [300, 150, 3]],
    "flist": [{"x": 0, "y": 50, "uid": 9, "name": "Owls", "mine": 1, "giveup": 5000, "countDown": 9000, "type": 3,
               "capture": {"capCountDown": 20, "capTime": 60, "addScore": 5}}]})");
  // The throne covers 7 by 7 cells and the city 3 by 3. The fort at x 0 also covers 3 by 3, but
  // the column at x -1 is off the map, which leaves 6. The two mini entries add one cell between
  // them, so the sum is 49 + 9 + 1 + 6 = 65.
  const int throne = 1 + 48, city = 1 + 8, distantFort = 1, fortAtTheEdge = 1 + 5;
  EXPECT_EQ(world.mapCellDatas.size(), size_t(throne + city + distantFort + fortAtTheEdge));

  auto part = getCellData({603, 597});
  EXPECT_EQ(part->pointType, POINT_THRONE_PART);
  EXPECT_EQ(part->getThroneData()->familyName, "Owls");
  EXPECT_EQ(getCellData({69, 71})->ownerId, 7);

  part = getCellData({1, 51});
  EXPECT_EQ(part->pointType, POINT_FORT_PART);
  EXPECT_EQ(part->getOccState(), OCC_STATE_ALLIED);
  EXPECT_EQ(part->getFortData()->dtime.left(), 9000);
  EXPECT_EQ(part->giveup.left(), 5000);
  // The capture counts in seconds, unlike giveup and countDown beside it, which are in
  // milliseconds.
  EXPECT_EQ(getCellData({0, 50})->capture->capCountDown.left(), 20'000);
  // A part keeps no occupation state of its own: it is worked out from the fort's record on each
  // call, so dropping famdata shows at once.
  world.fortDatas[50]->famdata.reset();
  EXPECT_EQ(part->getOccState(), OCC_STATE_NONE);
}

TEST_F(MapTest, aPointReplacesItsCellAndUpdatesLordsThatAreKnown) {
  user.uid = 7;
  receive(MsgType::WORLD_MAP_VIEW,
          R"({"list": [{"uid": 7, "name": "Ada", "camp": "Red", "protectedTime": 9000}],
                                       "plist": [{"x": 5, "y": 6, "type": 110, "uid": 7, "strongHoldName": "Keep"}]})");
  wait(1);
  // The new point gives a name but no camp and no protection. Bea replaces Ada, Red stays, and the
  // timer runs on from 9000 to 8000 instead of starting anew.
  receive(MsgType::WORLD_POINT, R"({"x": 5, "y": 6, "type": 0, "uid": 7, "name": "Bea"})");
  EXPECT_EQ(getCellData({5, 6})->oldStronghold, 1);
  auto lord = getMyOverLordData();
  EXPECT_EQ(lord->name + " " + lord->camp, "Bea Red");
  EXPECT_EQ(lord->protectedTime.left(), 8000);

  receive(MsgType::WORLD_POINT, R"({"x": 8, "y": 9, "type": 100, "uid": 7})");
  EXPECT_EQ(user.majorCityCrood, (Tile{8, 9}));
  receive(MsgType::WORLD_POINT, R"({"x": 1, "y": 1, "type": 100, "uid": 12, "name": "Cy"})");
  // A point updates a lord who is already known but does not add a stranger to the records.
  EXPECT_FALSE(world.overLordDatas[12]);
  receive(MsgType::WORLD_POINT, R"({"x": 2, "y": 2, "type": 100, "uid": 0, "origin": 1, "name": "Village"})");
  EXPECT_EQ(getCellData({2, 2})->getOverLordData()->name, "Village");
}

TEST_F(MapTest, troopsStayOnTheirTiles) {
  user.curSceneId = SCENE_WORLD;
  receive(MsgType::WORLD_MAP_VIEW, R"({"plist": [{"x": 5, "y": 6, "type": 0}]})");
  auto cell = getCellData({5, 6});
  // Army 1 stands on its ox and oy, while army 3 started at 9, 6 and has 5, 6 as its target.
  // Status may be text or a number.
  receive(MsgType::WORLD_ARMY_DP, R"({"list": [
    {"id": 1, "ox": 5, "oy": 6, "status": "45", "cTotalData": 100, "cData": 20, "cSpeed": 2},
    {"id": 2, "ox": 5, "oy": 6, "status": 122}, {"id": 3, "ox": 9, "oy": 6, "x": 5, "y": 6, "status": 48, "countdown": 3000}]})");
  ASSERT_TRUE(cell->getEventTroop() && cell->getStationTroop());
  EXPECT_FALSE(cell->getArchTroop());
  EXPECT_EQ(cell->getStationTroop()->throneTarget, THRONE_TILE);
  EXPECT_EQ(cell->getEventTroop()->getLeftData(), 80);
  wait(10);
  // What is left is the total less what was gathered: 100 - 20 = 80, and ten seconds at speed 2
  // take another 20.
  EXPECT_EQ(cell->getEventTroop()->getLeftData(), 60);
  EXPECT_EQ(world.troopData[3]->countdown.left(), 0);
  receive(MsgType::WORLD_BATTLE_INFO, R"({"id": 1})");
  // The cell was fetched before the armies came, yet it shows them arrive and leave.
  EXPECT_FALSE(cell->getEventTroop());
}
