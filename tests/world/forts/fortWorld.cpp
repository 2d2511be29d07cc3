// The list of forts and the map of the whole land.
#include "model/PlayerData.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/state/forts.h"
#include "model/state/soldiers.h"
#include "tests/journey.h"
#include "tests/world/scene/MapStage.h"
#include "world/actions/actions.h"
#include "world/forts/OverviewMap.h"

namespace {

// Checks the overview of the land, from the arithmetic between tiles and points up to the window
// with its list, tabs and coordinate fields. OverviewScale is tried alone first, and the last test
// uses it again to find where to tap. The FortWorld fixture places the player's city, enters the
// map there and tells the forts, so open can show the window without asking. Tests that go through
// fortBtn follow the request and its answer instead. The last test builds its own stage, as it
// plays in another land.
TEST(OverviewScale, aPointLeadsBackToItsTile) {
  // Tiles run from 0 to 1200, hence 1201 to a side. On 960 points a tile is only about 0.8 points
  // wide, so a small error in rounding would already lead to a neighbour.
  const OverviewScale scale{{960, 480}, 1201};
  for (const Tile tile : {Tile{0, 0}, {1200, 0}, {0, 1200}, {1200, 1200}, {600, 600}, {37, 1004}}) {
    EXPECT_EQ(scale.tileAt(scale.pointOf(tile)), tile);
    EXPECT_TRUE(scale.covers(scale.pointOf(tile)));
  }
  EXPECT_EQ(scale.pointOf({0, 0}).x, 480);     // the top
  EXPECT_GT(scale.pointOf({1200, 0}).x, 950);  // the right corner
  // The land is a diamond inside the rectangle. This point is 380 of 480 off the middle across and
  // 140 of 240 up or down; the shares add up to about 1.38, and above 1 a point is outside.
  EXPECT_FALSE(scale.covers({100, 100}));
  // Points beyond the edge are drawn back to the nearest end of the land: 700 is above the height
  // of 480, which gives the top tile.
  EXPECT_EQ(scale.tileAt({480, 700}), (Tile{0, 0}));
}

class FortWorld : public MapTest {
 protected:
  FortWorld() {
    change(user()).name = "Sigrun";
    // The inner assignments set x and y of the user as well, so that both records of the city's
    // place agree.
    change(user()).majorCityCrood = {change(user()).x = 612, change(user()).y = 488};
    enterMap({612, 488});
    stage.receive(MsgType::WORLD_FORTRESS_INIT,
                  R"({"point": [[612, 487], [611, 488]], "mpoint": [[600, 480]]})");
    // Two forts are the player's own alliance's, one of them being given up, and the third belongs
    // to others.
    stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, R"({"list": [
      {"x": 600, "y": 500, "type": 1, "mine": 1, "name": "OAK", "defense": 80, "srcDefense": 100, "npc": 3, "srcNpc": 5},
      {"x": 600, "y": 450, "type": 1, "mine": 1, "name": "OAK", "giveup": 61000},
      {"x": 650, "y": 500, "type": 1, "mine": 0, "name": "WLF", "start": 1}]})");
  }
  void open() {
    openFortList();
    stage.wait(0.6);
  }
};

TEST_F(FortWorld, asksAgainWhenNothingWasTold) {
  stage.tap("fortBtn");
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORTRESS_INIT));
  // The request fails. That must neither open the window nor keep a later tap from opening it.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "SYSTEM_BUSY", "alertType": 2})");
  stage.wait(0.6);
  stage.tap("fortBtn");
  stage.wait(0.6);
  // What the fixture told does not count here: after the button the window waits for a new family
  // answer, and even an empty list will do.
  EXPECT_FALSE(stage.shows("fortWorld"));
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, R"({"list": []})");
  stage.wait(0.6);
  EXPECT_TRUE(stage.shows("fortWorld"));
}

TEST_F(FortWorld, anotherLandHasOthers) {
  stage.tap("fortBtn");
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, R"({"list": []})");
  stage.wait(0.6);
  stage.tap("fortWorld/close");
  change(user()).curSceneId = SCENE_CROSS_WORLD;
  openWorldMap({.targetPos = Tile{40, 41}});
  stage.wait(1.5);
  // Forgets the request made in the first land, or the check below would pass without a new one.
  stage.sent.clear();
  stage.tap("fortBtn");
  EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORTRESS_INIT));
}

TEST_F(FortWorld, leadsToForts) {
  open();
  EXPECT_EQ(stage.text("Image_10"), "612");
  stage.shot("fortWorld");
  stage.tap("fort_cell[0]");
  const std::string place = stage.text("fort_cell[0]/fort_cell_pos");
  // Choosing a row copies its place into both coordinate fields.
  EXPECT_EQ("(" + stage.text("Image_10") + "," + stage.text("Image_11") + ")", place);
  EXPECT_EQ(stage.text("fortress_alianceName"), "nobody");
  EXPECT_NE(stage.text("fortress_name").find("Outer ring"), std::string::npos);  // the weakest
  stage.tap("Button_press");
  stage.shot("fortWorld_legend");

  // Typed numbers are cut to the last tile, 1200, while 600 and 500 are taken as they are.
  stage.type("Image_10", "5000");
  EXPECT_EQ(stage.text("Image_10"), "1200");
  stage.type("Image_10", "600");
  stage.type("Image_11", "500");
  stage.tap("fort_Button_skip");
  EXPECT_FALSE(stage.shows("fortWorld"));
  EXPECT_EQ(map().ground().centre(), (Tile{600, 500}));
}

TEST_F(FortWorld, aTapOnTheMapChoosesAPlace) {
  open();
  stage.tap("fort_cell[0]");
  EXPECT_TRUE(stage.shows("fort_detail_bg"));
  // The tap lands in the middle of the map, which is tile (600, 600). No fort is there, so the
  // details of the row chosen before must go.
  stage.tap("Map_Node");
  EXPECT_EQ(stage.text("Image_10"), "600");
  EXPECT_EQ(stage.text("Image_11"), "600");
  EXPECT_FALSE(stage.shows("fort_detail_bg"));
}

TEST_F(FortWorld, listsOwnPlacesAndMarks) {
  change(soldierState()).soldierData.put(101, std::make_shared<soldierNumData>(101, 1500));
  change(soldierState())
      .soldierData.put(501, std::make_shared<soldierNumData>(501, 70));  // traps stay at home
  stage.receive(MsgType::WORLD_MARK_LIST,
                R"({"family": [{"x": 700, "y": 300, "name": "", "type": 1, "read": 0}]})");
  open();
  stage.tap("Button_tab_myself");
  EXPECT_EQ(stage.text("fort_cell[0]/fort_cell_name"), "Sigrun");
  // Only the 1,500 count; with the 70 traps it would read 1,570.
  EXPECT_EQ(stage.text("fort_cell[0]/army_num"), "1,500");
  EXPECT_TRUE(stage.shows("Button_tab_alliance/redpoint"));
  stage.tap("Button_tab_alliance");
  EXPECT_TRUE(stage.shows("fort_cell[0]/redpoint"));
  stage.tap("fort_cell[0]");
  // Opening an unread mark asks the server for it. The red points on the row and on the tab go
  // only when the answer says it has been read.
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_MARK_VIEW), R"({"x":700,"y":300,"opt":0})");
  EXPECT_EQ(stage.text("Image_10"), "612");  // stays
  stage.receive(MsgType::FAMILY_MARK_VIEW, R"({"x": 700, "y": 300, "read": 1})");
  EXPECT_FALSE(stage.shows("fort_cell[0]/redpoint"));
  EXPECT_FALSE(stage.shows("Button_tab_alliance/redpoint"));
  stage.shot("fortWorld_marks");
}

TEST(FortWorldAway, showsThronesAndBattles) {
  Stage stage;
  beAway(CROSS_ACT_FLAG);
  change(user()).majorCityCrood = {change(user()).x = 40, change(user()).y = 60};
  change(user()).throne_plot = parseJson(R"([{"x": 50, "y": 50, "name": "Riverland", "my": 1}])");
  change(fortState()).battleList = parseJson(R"([{"x": 30, "y": 70, "num": 2}])");
  initFortDatas();
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_INIT, R"({"list": [
    {"x": 25, "y": 50, "type": 1, "mine": 1, "name": "Oakheart", "icon": 2}, {"x": 75, "y": 50, "type": 1, "mine": 0, "name": "Wolfpack"}]})");
  openFortList();
  stage.wait(0.6);
  stage.shot("fortWorld_away");
  EXPECT_FALSE(stage.shows("Button_throne"));
  const Node& map = *stage.find("Map_Node");
  // This land has 101 tiles to a side. The scale is made from the node's real size, so the tap
  // hits the battle at (30, 70) whatever the layout.
  stage.tap(map.toScreen(OverviewScale{map.size(), 101}.pointOf({30, 70})));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("MessageBox/msg"), "Do you want to go to a battle for a fort?");
}

}  // namespace
