// Where the player goes, nothing lies over it.
#include "common/gotoTile.h"
#include "common/winMgr.h"
#include "items/items.h"
#include "lord/lord.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "protocol/codes.h"
#include "shell/sceneChanges.h"
#include "tests/city/CityStage.h"
#include "tests/journey.h"
#include "world/world.h"

TEST_F(CityTest, nothingIsSearchedForOnAStrangeMap) {
  enterRichCity();
  // The scene is set before the search is opened, because the refusal depends on it.
  change(user()).curSceneId = SCENE_CROSS_WORLD;
  beAway();
  // Whatever was sent on entering the city is forgotten, so that the check sees only what the
  // search sends.
  sent.clear();
  openWorldSearch(SEARCH_BARBARIANS);
  EXPECT_FALSE(hasSent(MsgType::MSG_RUNE_FIND_GUARD_INIT));
  EXPECT_EQ(stage.text("tip"), "This can't be done during the cross-server battle.");
}

TEST_F(CityTest, whatLiesOverAPlaceClosesOnTheWayThere) {
  enterRichCity();
  // Makes sure that something is open. Without that, the checks that nothing is left open would
  // pass even if no window had ever appeared.
  const auto openSome = [this] {
    openLord();
    openBackpack();
    stage.wait(0.5);
    EXPECT_TRUE(winMgr::isAnyOpen());
  };
  openSome();
  focusBuildingOfType(BUILDING_TYPE_CENTER);
  EXPECT_FALSE(winMgr::isAnyOpen());

  change(user()).curSceneId = SCENE_WORLD;
  openWorldMap();
  stage.wait(1.5);
  openSome();
  gotoTile({300, 320});
  EXPECT_FALSE(winMgr::isAnyOpen());
  openSome();
  openWorldSearch(1);
  EXPECT_FALSE(winMgr::isAnyOpen()) << "what is found has to be seen";

  // Has to come before the ask below, which needs someone to answer it.
  answerSceneChanges();
  openSome();
  host().ask(Ask::loadBattleNetWorldMap);  // to the land of another server
  EXPECT_FALSE(winMgr::isAnyOpen());
  stage.takeProblems();
}
