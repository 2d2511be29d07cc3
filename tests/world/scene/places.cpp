// What stands on the map: it appears, changes, goes, and is forgotten once it is far away.
#include <fmt/format.h>

#include "lord/windows.h"
#include "model/PlayerData.h"
#include "tests/world/scene/MapStage.h"
#include "world/scene/MapCells.h"
#include "world/scene/MapRoads.h"
#include "world/scene/cells/mapCellBase.h"

namespace {

class Places : public MapTest {
 protected:
  // The map opens at home and its first requests are forgotten before a test starts.
  Places() { enterMap(home); }
  static constexpr Tile home{300, 320};

  /// The answer about the land, with these points and their owners.
  void view(std::string_view points, std::string_view owners = "[]", std::string_view more = "") {
    // The doubled braces are literal ones. The text in "more" is put in as it is, right after the
    // owners, so it has to begin with a comma.
    stage.receive(MsgType::WORLD_MAP_VIEW,
                  fmt::format(R"({{"plist": {}, "list": {}{}}})", points, owners, more));
    stage.wait(0.3);
  }
  static std::string place(std::string_view kind, int dx, int dy) {
    // Offsets are counted from home: place("city", 3, 1) is the city at (303, 321), named
    // city[3030321].
    return fmt::format("{}[{}]", kind, me::tileToFortId({home.x + dx, home.y + dy}));
  }
  MapCells& cells() { return map().part<MapCells>(); }
  int tintAt(Tile tile) { return map().ground().tints().number(tile); }
};

TEST_F(Places, eachKindShowsItsOwn) {
  // Both lots of plain land are the player's. The one at (302, 323) needs no node, but the one at
  // (303, 323) is being given up and has to show its time, so it gets one.
  view(
      R"([
    {"x": 300, "y": 320, "type": 100, "uid": 7, "state": 2},
    {"x": 303, "y": 320, "type": 110, "uid": 7, "state": 2, "strongHoldName": "Eagle Nest", "pstatus": 1,
     "time": 600},
    {"x": 297, "y": 320, "type": 101, "uid": 9, "state": 4, "px": 298, "py": 320},
    {"x": 302, "y": 323, "type": 0, "uid": 7, "state": 2},
    {"x": 303, "y": 323, "type": 0, "uid": 7, "state": 2, "pstatus": 1, "time": 600}])",
      R"([{"uid": 7, "name": "Aldric", "shorName": "OAK"}, {"uid": 9, "name": "Tovar", "familyName": "Oaks"}])");
  for (const auto& [kind, x, y] :
       {std::tuple{"city", 0, 0}, {"stronghold", 3, 0}, {"station", -3, 0}, {"land", 3, 3}})
    EXPECT_TRUE(stage.shows(place(kind, x, y))) << kind << " " << x;
  EXPECT_FALSE(cells().at({302, 323})) << "land alone is only tinted";
  EXPECT_NE(tintAt({302, 323}), 0);
  // The short name goes before the lord's name in brackets; where it is missing, as for Tovar, the
  // family name does. A stronghold shows its own name.
  EXPECT_EQ(stage.text(place("nameBg", 0, 0)), "[OAK]Aldric");
  EXPECT_EQ(stage.text(place("nameBg", 3, 0)), "Eagle Nest");
  EXPECT_EQ(stage.text(place("nameBg", -3, 0)), "[Oaks]Tovar");
  for (const char* left : {"stronghold", "land"})
    EXPECT_TRUE(stage.shows(place(left, 3, left[0] == 'l' ? 3 : 0) + "/Text_time")) << left << " is given up";
}

TEST_F(Places, theOwnCityBearsANewNameAtOnce) {
  change(user()).x = home.x, change(user()).y = home.y;
  view(R"([{"x": 300, "y": 320, "type": 100, "uid": 7, "state": 2}])", R"([{"uid": 7, "name": "Aldric"}])");
  openRename();
  stage.wait(0.5);
  stage.type("Node_1", "Anna");
  stage.tap("doBtn");
  stage.wait(0.5);
  // The answer doesn't repeat the new name, and no new view comes either. The label has to take it
  // from what was typed, though the owner list still says Aldric.
  stage.receive(MsgType::LORD_RENAME, R"({"name": true, "updateName": 0})");
  EXPECT_EQ(stage.text(place("nameBg", 0, 0)), "Anna");
}

TEST_F(Places, aCityTellsOfItsLordsTitleAndAnEventOfItsLevel) {
  view(R"([{"x": 300, "y": 320, "type": 100, "uid": 7, "state": 2, "title": 6, "adornment": 111},
           {"x": 302, "y": 321, "type": 0, "eventId": 3}])",
       R"([{"uid": 7, "name": "Aldric"}])");
  EXPECT_TRUE(stage.shows("Image_role_title"));
  EXPECT_EQ(stage.text("Text_Level"), "2");
  stage.shot("places");
}

TEST_F(Places, whatChangesIsShownAnewAndWhatGoesLeavesTheLandAsItWas) {
  const Tile post{350, 330};  // a road
  map().jumpTo({351, 330});
  // Read before anything stands there, as this is the number that has to come back in the end.
  const int road = map().ground().floor().number(post);
  ASSERT_GE(road, 41);
  // The same answer comes twice on purpose. If the second took 244 for the number of the bare
  // floor, the road could not be put back later.
  for (int twice = 0; twice < 2; twice++) {
    view(R"([{"x": 351, "y": 330, "type": 101, "uid": 9, "state": 4, "px": 350, "py": 330}])");
    EXPECT_EQ(map().ground().floor().number(post), 244);
  }
  // The station turns into a city on the same tile: the cell is replaced, and the post that lay
  // beside it gives the road back.
  stage.receive(MsgType::WORLD_POINT, R"({"x": 351, "y": 330, "type": 100, "uid": 9, "state": 1})");
  EXPECT_EQ(cells().at({351, 330})->node().name(), "city");
  EXPECT_EQ(map().ground().floor().number(post), road);
  // Cell, tint and data have to go together, or the tile would look empty and still be taken, or
  // the other way round.
  stage.receive(MsgType::MSG_WORLD_REMOVE, R"({"x": 351, "y": 330})");
  EXPECT_FALSE(cells().at({351, 330}));
  EXPECT_EQ(tintAt({351, 330}), 0);
  EXPECT_FALSE(getCellData({351, 330}));
}

TEST_F(Places, roadsAreLitWhileTheAllianceHoldsAFort) {
  const Tile between{300, 325};
  TileLayer& floor = map().ground().floor();
  const int dark = floor.number(between);
  // First held, then lost: the lit number is derived from the dark one, and losing the fort has to
  // bring back exactly the number from before.
  for (const auto& [holds, number] : {std::pair{1, tileGidToKind(dark)}, {0, dark}}) {
    stage.receive(MsgType::WORLD_FORTRESS_UPDATE,
                  fmt::format(R"({{"list": [{{"x": 300, "y": 300, "occ": {}}}]}})", holds));
    EXPECT_EQ(floor.number(between), number);
  }
  // This message has no occ; here "mine" alone lights the road.
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, R"({"x": 300, "y": 300, "name": "Oaks", "mine": 1})");
  EXPECT_EQ(floor.number(between), tileGidToKind(dark)) << "it has just conquered it";
}

TEST_F(Places, troopsThatStayAreShownUntilTheyLeave) {
  view(R"([{"x": 301, "y": 321, "type": 0, "uid": 7, "state": 2}])");
  // Own land by itself is no cell, so the cell that appears below is there for the troops.
  EXPECT_FALSE(cells().at({301, 321}));
  stage.receive(MsgType::WORLD_ARMY_DP,
                R"({"list": [{"id": 5, "uid": 7, "status": 44, "ox": 301, "oy": 321}]})");
  stage.wait(0.1);
  EXPECT_TRUE(cells().at({301, 321}));
  // The message has nothing but the id of the march. That ends the stay, and the cell goes with
  // it.
  stage.receive(MsgType::WORLD_BATTLE_INFO, R"({"id": 5})");
  stage.wait(0.1);
  EXPECT_FALSE(cells().at({301, 321}));
}

TEST_F(Places, farOnesAreForgottenAFewAtATime) {
  const auto row = [](int y) {
    std::string points = "[";
    // 25 cities side by side, from x = 285 to 309, each with its x as uid so that no two share an
    // owner.
    for (int x = 285; x < 310; x++)
      points += fmt::format(R"({}{{"x": {}, "y": {}, "type": 100, "uid": {}}})", x > 285 ? "," : "", x, y, x);
    return points + "]";
  };
  view(row(320));
  ASSERT_EQ(cells().count(), 25u);
  map().jumpTo({300, 620});
  stage.wait(0.5);
  // 25 cells are more than the 20 allowed, and they lie 300 tiles off where 20 is the distance.
  // All of them leave the count at once.
  view("[]", "[]", R"(, "max_cell_nums": 20, "distance": 20)");
  EXPECT_EQ(cells().count(), 0u);
  EXPECT_FALSE(getCellData({300, 320}));
  // The nodes take longer than the cells and the data, so they are looked for after another
  // second.
  stage.wait(1);
  EXPECT_FALSE(stage.find(place("city", 0, 0)));
}

TEST_F(Places, fortsStandEverywhereAndKeepWhatTheServerSays) {
  map().jumpTo({300, 300});
  // No message has named this fort: it stands there before the server says anything.
  EXPECT_TRUE(stage.shows(fmt::format("fort[{}]", me::tileToFortId({300, 300}))));
  stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE,
                R"({"x": 300, "y": 300, "type": 103, "name": "Oaks", "mine": 1, "start": 0})");
  // The map is closed and opened again without a new message, so the state must come from the
  // stored data and not from the view.
  hideWorldMap();
  openWorldMap({.targetPos = Tile{300, 300}});
  stage.wait(1);
  EXPECT_EQ(getCellData({300, 300})->getOccState(), OCC_STATE_ALLIED);
  map().jumpTo(THRONE_TILE);
  EXPECT_TRUE(stage.shows(fmt::format("throne[{}]", me::tileToFortId(THRONE_TILE))));
}

}  // namespace
