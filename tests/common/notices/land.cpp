// The land that the build makes: it fits together, and it is there at once.
#include "common/blocks/rulesView.h"
#include "common/gotoTile.h"
#include "engine/map/TiledMap.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "tests/journey.h"

TEST(land, roadsLeadFromFortToFort) {
  Stage stage;
  const auto map = TiledMap::load("maps/map.tmx");
  ASSERT_TRUE(map);
  EXPECT_EQ(map->columns(), 1201);
  const TileLayer& floor = *map->layer("floor");
  ASSERT_NE(map->layer("block"), nullptr);
  initFortDatas();
  // The forts form a grid of 23 by 23 with one place left out: 529 - 1 = 528.
  ASSERT_EQ(worldMapData().fortDatas.size(), 23u * 23 - 1);
  for (const auto& [id, fort] : worldMapData().fortDatas) {
    const Tile at = fort->getFortPoint();
    // The cells around a fort must have land that isn't water or mountain, or the fort would be
    // cut off there.
    for (const Tile tile : getNeighbourCells(at)) {
      const Value& land = getMapEventAt(tile);
      ASSERT_TRUE(land) << tile.x << " " << tile.y;
      EXPECT_NE(land["name"].text(), "Water");
      EXPECT_NE(land["name"].text(), "Mountain");
    }
    // Follows the road to the right up to the next fort: from x = 100 it checks 101 to 149. Forts
    // at 1150 or beyond are left out, as the map ends at column 1200.
    for (int64_t x = at.x + 1; at.x < 1150 && x < at.x + 50; x++) {
      ASSERT_NE(tileGidToKind(floor.number({x, at.y})), 0) << "a gap in the road at " << x << " " << at.y;
    }
  }
  EXPECT_EQ(getMapEventAt(THRONE_TILE)["landlv"].toInt(), 0);
}

TEST(land, theCrossServersMapsHaveTheirOwn) {
  Stage stage;
  change(user()).curSceneId = SCENE_CROSS_WORLD;
  for (const int64_t event : {CROSS_ACT_NETBATTLE, CROSS_ACT_FLAG}) {
    // The event has to be set before initFortDatas, which fills in the forts of the map that it
    // belongs to.
    beAway(event);
    initFortDatas();
    EXPECT_EQ(worldMapData().fortDatas.size(), 8u);
    EXPECT_TRUE(getMapEventAt({100, 100}));
  }
  for (const char* file : {"maps/netMap.tmx", "maps/flag.tmx"}) {
    const auto map = TiledMap::load(file);
    ASSERT_TRUE(map);
    for (const char* layer : {"floor", "floor1", "gaodi", "wujian", "hill", "tree", "block"})
      EXPECT_NE(map->layer(layer), nullptr) << layer;
  }
}

TEST(gotoTile, asksAndClosesTheWindowsOnTheWay) {
  Stage stage;
  std::string log;
  stage.client.answer(Ask::jumpToPoint, ownerless([&](Tile tile) { log += "to " + std::to_string(tile.x); }));
  // The waits let the box open before the tap and close after it.
  const auto answer = [&](const char* button) {
    stage.wait(0.5);
    stage.tap(std::string("MessageBox/") + button);
    stage.wait(0.5);
  };
  // The rules window is there to be closed: it must survive a cancelled jump and go with a
  // confirmed one.
  showRules("soldOut"_text);
  jumpToWorldPos({12, 34});
  answer("btn_cancel");
  EXPECT_EQ(log, "");
  EXPECT_TRUE(stage.shows("rulesView"));
  jumpToWorldPos({12, 34});
  answer("btn_ok");
  EXPECT_FALSE(stage.shows("rulesView"));
  EXPECT_EQ(log, "to 12");

  log.clear();
  // The last column is 1200. One step beyond is pulled back to it, but 1202 is refused with a
  // message, and the log keeps its old entry.
  jumpToWorldPos({1201, 0});
  answer("btn_ok");
  EXPECT_EQ(log, "to 1200");

  jumpToWorldPos({1202, 0});
  answer("btn_ok");
  EXPECT_EQ(stage.text("MessageBox/msg"), "This place lies beyond the map.");
  EXPECT_EQ(log, "to 1200");
}
