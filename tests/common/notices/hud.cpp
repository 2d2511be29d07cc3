// What the HUDs ask, and what they show by themselves.
#include <fstream>

#include "common/fillScroll.h"
#include "common/floaters.h"
#include "common/functionUnlock.h"
#include "common/hongBaoRain.h"
#include "common/hudQueries.h"
#include "engine/ui/ScrollView.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

TEST(hudQueries, theChaptersTaskToShow) {
  Stage stage;
  EXPECT_FALSE(getCurChapterTask());
  user().taskCaphterData =
      parseJson(R"([{"id": 1, "status": 3}, {"id": 2, "status": 1}, {"id": 3, "status": 2}])");
  // Status 2 goes before status 1 even when it stands later in the list, so task 3 beats task 2.
  // Without a 2 the task with status 1 is taken, and status 3 is passed over.
  EXPECT_EQ(getCurChapterTask()["id"].toInt(), 3);
  user().taskCaphterData = parseJson(R"([{"id": 1, "status": 3}, {"id": 2, "status": 1}])");
  EXPECT_EQ(getCurChapterTask()["id"].toInt(), 2);
}

TEST(hudQueries, aFreeRuneDraw) {
  Stage stage;
  EXPECT_FALSE(isRuneFreeSearchReady());
  // A draw is free while freeNum is below free and freeTime is 0: 1 of 2 passes, 2 of 2 doesn't,
  // and neither does 1 of 2 with a freeTime of 9.
  for (auto [search, ready] : {std::pair{R"({"free": 2, "freeNum": 1, "freeTime": 0})", true},
                               {R"({"free": 2, "freeNum": 2, "freeTime": 0})", false},
                               {R"({"free": 2, "freeNum": 1, "freeTime": 9})", false}}) {
    user().runeNormalSearch = std::make_shared<runeSearchData>(runeSearchData{parseJson(search)});
    EXPECT_EQ(isRuneFreeSearchReady(), ready) << search;
  }
}

TEST(hudQueries, bindingIsOfferedOnceForEachOfItsLevels) {
  Stage stage;
  user().curSceneId = SCENE_CITY;
  EXPECT_FALSE(showGoogleBindBtn());
  std::filesystem::create_directories(stage.folder() / "config");
  std::ofstream(stage.folder() / "config/building.json")
      << R"([{"id": 4, "level": 4}, {"id": 7, "level": 7}])";
  // The small table written above is found through this search path, so it has to be added before
  // the rows 4 and 7 are looked up.
  stage.engine.files.addSearchPath(stage.folder(), true);
  for (auto [row, shown] : {std::pair{4, false}, {7, true}}) {
    user().centerBuild = std::make_shared<buildingData>(buildingData{Value::table({{"defId", row}})});
    EXPECT_EQ(showGoogleBindBtn(), shown);
  }
  // The stored mark ends in 5, yet it stops the offer for a building of level 7: the mark belongs
  // to a step of levels and not to the exact level.
  stage.client.store.set("google_bind_mainui_btn_0_5", "1");
  EXPECT_FALSE(showGoogleBindBtn());
}

TEST(playUnlockAnim, leadsToTheButton) {
  Stage stage;
  Node& hud = stage.engine.scene();
  Node& button = hud.make<Node>();
  button.setVisible(false);
  button.setPosition({1200, 60});
  bool done = false;
  playUnlockAnim(BTN_ID_ARCH, hud, &button, [&] { done = true; });
  // The button stays hidden while the icon is on its way. By 2.2 seconds the icon's layer is gone,
  // the button shows and the callback has run.
  stage.wait(1.6);
  EXPECT_TRUE(stage.shows("functionUnlock/icon"));
  EXPECT_FALSE(button.visible());
  stage.wait(0.6);
  EXPECT_TRUE(done && button.visible());
  EXPECT_FALSE(stage.shows("functionUnlock"));
}

TEST(hongBaoRain, fallsUntilItIsOver) {
  Stage stage;
  Node& panel = stage.engine.scene().make<Node>();
  Node& sky = panel.make<Node>();
  sky.setName("Panel_anim");
  showHongBaoRain(panel, true);
  stage.wait(2.2);
  EXPECT_EQ(sky.children().size(), 5u);
  // Ten seconds of rain leave at most 12 children, so packets that have fallen are removed while
  // new ones come.
  stage.wait(8);
  EXPECT_LE(sky.children().size(), 12u);
  // Stopping doesn't clear the sky at once: packets still fall after one second, and by 5.1
  // seconds they are gone and the panel is hidden.
  showHongBaoRain(panel, false, true);
  stage.wait(1);
  EXPECT_FALSE(sky.children().empty());
  stage.wait(4.1);
  EXPECT_TRUE(sky.children().empty());
  EXPECT_FALSE(panel.visible());
}

TEST(fillScroll, longTextsScrollAndShortOnesStandAtTheTop) {
  Stage stage;
  auto& view = stage.engine.scene().make<ScrollView>();
  view.setSize({300, 100});
  std::string text = "line";
  fillScrollText(view, text);
  // The inner node is never lower than the view, 100 here, and the text's top edge lies at that
  // height, since y grows upwards.
  EXPECT_EQ(view.inner().size().height, 100);
  EXPECT_EQ(view.inner().children()[0]->box().top(), 100);
  for (int i = 0; i < 20; i++) text += "\nline";
  fillScrollRichText(view, text);
  EXPECT_GT(view.inner().size().height, 300);
  // Filling the view again replaces the old text instead of adding a second child.
  EXPECT_EQ(view.inner().children().size(), 1u);
}

TEST(floaters, thePowerRollsAndComesToRest) {
  Stage stage;
  showFightPower(1200, 1500);
  stage.wait(1.2);
  // The difference, 1500 - 1200, is there while the total is still rolling; the total rests by 2
  // seconds and has left by 3.2.
  EXPECT_EQ(stage.text("text_add"), "+300");
  EXPECT_NE(stage.text("text_fap"), "1,500");
  stage.wait(0.8);
  EXPECT_EQ(stage.text("text_fap"), "1,500");
  stage.wait(1.2);
  EXPECT_FALSE(stage.shows("text_fap"));
}
