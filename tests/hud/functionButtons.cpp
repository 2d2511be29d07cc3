/*
 * Checks how the buttons of the HUD appear, move and vanish as functions open, as activities run
 * out and as account binding is offered. Messages go into the model, and the tests then look at
 * the visibility, place and opacity of plain nodes that stand in for the real buttons. HudStage
 * builds such a HUD under the name by which a scene's buttons are found, so the scene and the name
 * have to fit each other. Unlocking takes time: a sign travels to the button first, and the tests
 * wait for it before they look at the outcome.
 */
#include "hud/functionButtons.h"

#include <filesystem>
#include <fstream>

#include "common/gotoTile.h"
#include "engine/ui/Text.h"
#include "hud/accountBinding.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/records/buildings.h"
#include "model/records/runes.h"
#include "model/records/tasks.h"
#include "model/records/techs.h"
#include "model/state/buildings.h"
#include "model/state/runes.h"
#include "model/state/tasks.h"
#include "model/state/techs.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

TEST(accountBinding, bindingIsOfferedOnceForEachOfItsLevels) {
  Stage stage;
  stage.client.phone.targetPlatform = Platform::android;
  change(user()).curSceneId = SCENE_CITY;
  // No main building is known yet, so there is no level that could call for an offer.
  EXPECT_FALSE(showGoogleBindBtn());
  std::filesystem::create_directories(stage.folder() / "config");
  // The stream is a temporary that closes at the end of this statement, so the file is complete
  // before its folder is searched.
  std::ofstream(stage.folder() / "config/building.json")
      << R"([{"id": 4, "level": 4}, {"id": 7, "level": 7}])";
  stage.engine.files.addSearchPath(stage.folder(), true);
  // The main building points first to the row of level 4 and then to that of level 7. Just the
  // second is a level at which binding is offered.
  for (auto [row, shown] : {std::pair{4, false}, {7, true}}) {
    change(buildingState()).centerBuild =
        std::make_shared<buildingData>(buildingData{Value::table({{"defId", row}})});
    EXPECT_EQ(showGoogleBindBtn(), shown);
  }
  stage.client.phone.targetPlatform = Platform::iphone;  // it has nothing to bind to
  EXPECT_FALSE(showGoogleBindBtn());
  // Back on a platform with an offer, so that the refusal below can come from nothing but the
  // stored mark.
  stage.client.phone.targetPlatform = Platform::android;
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
  // At 1.6 seconds the sign is still flying, and at 2.2, after the second wait, it has arrived.
  stage.wait(1.6);
  EXPECT_TRUE(stage.shows("functionUnlock/icon"));
  EXPECT_FALSE(button.visible());
  button.setVisible(true);  // messages fill the HUD anew
  // Being visible isn't enough to be seen: the animation holds the opacity at 0, so a message that
  // shows the button early can't spoil the arrival.
  EXPECT_EQ(button.opacity(), 0) << "its sign is still on the way";
  stage.wait(0.6);
  EXPECT_TRUE(done && button.visible());
  // The opacity has to be given back at the end, or the button would count as visible and yet not
  // be seen.
  EXPECT_EQ(button.opacity(), 255);
  EXPECT_FALSE(stage.shows("functionUnlock"));
}

namespace {

/// A scene with some of the buttons of a HUD.
struct HudStage : Stage {
  // The hidden buttons stand 100 apart, beginning at 100, so that one which takes another's place
  // can be told by its position: Button_Arch is at 200 and relicBtn at 300.
  HudStage(const char* name, int64_t scene) {
    answerWithFunctionButtons();
    change(user()).curSceneId = scene;
    hud.setName(name);
    for (const char* button : {"battleBtn", "Button_Arch", "relicBtn", "taskBtn", "elevenBtn"}) {
      Node& made = hud.make<Node>();
      made.setName(button);
      made.setPosition({100.0 * double(hud.children().size()), 60});
      made.setVisible(false);
    }
  }
  // Hides the receive of Stage and hands the message straight to the model.
  void receive(MsgType type, std::string_view content) {
    client.model.dispatchMsg({type, parseJson(content)}, SERVER_MAIN);
  }
  bool showsButton(const char* name) { return hud.find(name)->visible(); }

  // Made before the constructor's body runs, which names it and fills it.
  Node& hud = engine.scene().make<Node>();
};

}  // namespace

TEST(functionButtons, thoseOfOpenFunctionsCanBeUsed) {
  HudStage stage("mainCity", SCENE_CITY);
  EXPECT_FALSE(canEnterWorldMap());
  stage.receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [3, 7, 11, 14, 13]})");
  EXPECT_TRUE(canEnterWorldMap());
  EXPECT_TRUE(stage.showsButton("battleBtn") && stage.showsButton("relicBtn"));
  EXPECT_FALSE(stage.showsButton("elevenBtn") || stage.showsButton("taskBtn"));
  // Button_Arch belongs to function 4, which isn't in the list. It stays hidden, and relicBtn
  // moves into its place to leave no gap.
  EXPECT_EQ(stage.hud.find("relicBtn")->position(), stage.hud.find("Button_Arch")->position());

  // Entering the world depends on the open functions and not on a HUD, while the search for a
  // button finds nothing and has to answer null.
  change(user()).curSceneId = SCENE_WORLD;  // whose HUD is not there
  EXPECT_TRUE(canEnterWorldMap());
  EXPECT_EQ(getFunctionButton(BTN_ID_ARCH), nullptr);
}

TEST(functionButtons, aNewFunctionTakesItsPlace) {
  for (const int64_t scene : {SCENE_CITY, SCENE_WORLD}) {
    HudStage stage(scene == SCENE_CITY ? "mainCity" : "pWorldMap", scene);
    int taxes = 0;
    stage.client.answer(Ask::openTaxMenu, ownerless([&] { taxes++; }));
    // With relicBtn in the place that Button_Arch needs, the new button has to push it 120 to the
    // left.
    stage.hud.find("relicBtn")->setVisible(true);
    stage.receive(MsgType::OPEN_FUNTION, R"({"id": 4})");
    stage.wait(2.2);
    EXPECT_TRUE(stage.showsButton("Button_Arch"));
    EXPECT_EQ(stage.hud.find("relicBtn")->position().x, stage.hud.find("Button_Arch")->position().x - 120);

    // The same function is announced twice, but the tax menu may open just once, and in the world
    // not at all.
    for (int twice = 0; twice < 2; twice++) {
      stage.receive(MsgType::OPEN_FUNTION, R"({"id": 7})");
      stage.wait(2);
    }
    EXPECT_EQ(taxes, scene == SCENE_CITY ? 1 : 0);
  }
}

TEST(functionButtons, anActivityShowsItsTimeUntilItEnds) {
  Stage stage;
  Node& button = stage.engine.scene().make<Node>();
  auto& text = button.make<Text>("");
  text.setName("Text_btn_Name");
  int ended = 0;
  client().model.dispatchMsg(
      {MsgType::ACTIVITY_BUTTON_SHOW, parseJson(R"({"list": [{"id": 77, "countdown": 3}, {"id": 90}]})")},
      SERVER_MAIN);
  // Activity 1 isn't in the list, so its button hides. 90 has no countdown and simply shows. 77
  // comes last because the button is shared and its countdown must be the one that goes on.
  for (auto [activity, shown] : {std::pair{1, false}, {90, true}, {77, true}}) {
    activityButtonCountdown(button, activity, [&] { ended++; });
    EXPECT_EQ(button.visible(), shown) << activity;
  }
  const std::string first = text.text();
  stage.wait(1.5);
  EXPECT_NE(text.text(), first);
  // Now 3.5 seconds have passed, more than the countdown of 3. The end is told once, though the
  // button was set up three times.
  stage.wait(2);
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(button.visible());
}
