// A line battle under the player's finger.
#include "common/network.h"
#include "common/userSettings.h"
#include "minigame/scene/GameParams.h"
#include "model/Ask.h"
#include "tests/Stage.h"

using LineGame::GAME_EXIT_CODE;

namespace {

class BattleScreen : public testing::Test {
 protected:
  /// Three buildings in a row: the player's, nobody's, the enemy's.
  BattleScreen() {
    // The two maps are alike but for their ids. The second is there so that changing maps has
    // somewhere to go.
    stage.rows("linegame/map", R"([{"id": 1, "mapname": "land_2", "pointlist": "1|2|3", "enemylv": -1},
                                   {"id": 2, "mapname": "land_2", "pointlist": "1|2|3", "enemylv": -1}])");
    stage.rows("linegame/pos",
               R"([{"id": 1, "pos": "10,13", "road": "2|3", "type": 1, "belong": 1, "def": 20},
                                   {"id": 2, "pos": "13,13", "road": "1|3", "type": 2, "belong": 4, "def": 2},
                                   {"id": 3, "pos": "16,13", "road": "2", "type": 1, "belong": 2, "def": 1}])");
  }
  // Starts a battle and waits until the opening is over: the settings button is hidden at first
  // and its appearance shows that play has begun.
  void begin() {
    enterGame({.map_id = 1,
               .map_name = "Ford",
               .skill_id = 101,
               .country_camps = {1, 2},
               .callback = ownerless([this](const GameResult& r) { results.push_back(r.exit_code); })});
    EXPECT_FALSE(stage.shows("btn_setting"));
    stage.wait(3.5);
    EXPECT_TRUE(stage.shows("btn_setting"));
  }
  // Declared before the stage and so destroyed after it. The callback writes here, and may still
  // do so while the stage is being torn down.
  std::vector<GAME_EXIT_CODE> results;
  Stage stage{{}, 720};
};

TEST_F(BattleScreen, linesAreDrawnCutAndTappedAway) {
  begin();
  const auto lines = [&] {
    // Lines are told from the other nodes on the map by their depth of -1.
    return std::ranges::count_if(stage.find("map_layer")->children(),
                                 [](const auto& node) { return node->z() == -1; });
  };
  // This drag ends where no building stands, so no line may come of it. The next one, by (186,
  // -93), ends on building 2.
  stage.drag("building_1", {50, 200});
  EXPECT_EQ(lines(), 0);
  stage.drag("building_1", {186, -93});
  stage.wait(0.1);
  EXPECT_EQ(lines(), 1);
  stage.shot("battleLine");
  stage.drag("building_2", {-186, 93});  // from nobody's building back to the player's
  stage.wait(0.1);
  EXPECT_EQ(lines(), 1);
  // The centre of building 1 is (55, 50), and half the way to building 2 adds about (93, -46),
  // which is the middle of the line. A tap 60 beside it must not cut the line; a tap on it must.
  const Vec2 middle = stage.find("building_1")->toScreen({55 + 93, 50 - 46});
  stage.tap(middle + Vec2{0, 60});
  stage.wait(0.1);
  EXPECT_EQ(lines(), 1);
  stage.tap(middle);
  stage.wait(0.1);
  EXPECT_EQ(lines(), 0);

  Touches& touches = engine().touches;
  const Node& building = *stage.find("building_1");
  // Three fingers are on the screen, and the line belongs to the one that started on a building.
  // Finger 0 ends at (55 + 186, 50 - 93) = (241, -43), the centre of building 2; neither the
  // resting thumb nor the lifted finger 1 may break off its drag.
  touches.began(2, building.toScreen({55, 250}));  // a thumb rests on the field
  touches.began(0, building.toScreen({55, 50}));
  touches.began(1, building.toScreen({55, 250}));  // a second finger leaves the line alone
  touches.ended(1, building.toScreen({55, 250}));
  touches.moved(0, building.toScreen({241, -43}));
  touches.ended(0, building.toScreen({241, -43}));
  stage.wait(0.1);
  EXPECT_EQ(lines(), 1);
}

TEST_F(BattleScreen, victoryAndDefeatAreReportedOnce) {
  begin();
  // Building 2 is taken first, with its garrison of only 2. After that both buildings send to the
  // enemy's, and building 1 reaches it directly because its road leads to 3 as well.
  stage.drag("building_1", {186, -93});
  stage.wait(6);
  stage.drag("building_2", {186, -93});
  stage.drag("building_1", {372, -186});
  stage.wait(45);
  // Comparing the whole vector also shows that the victory was not reported a second time during
  // the long wait.
  EXPECT_EQ(results, std::vector{GAME_EXIT_CODE::VICTORY});
  EXPECT_TRUE(stage.shows("GameLayer"));  // whoever opened it closes it
  EXPECT_EQ(getUserSettings().getPlayerInt("MINI_GAME_VICTORY_TIMES"), 1);
  exitGame();
  EXPECT_FALSE(stage.shows("GameLayer"));
}

TEST_F(BattleScreen, aPauseLeavesEverythingAsItIs) {
  begin();
  const std::string before = stage.text("building_1/text_num");
  stage.tap("btn_setting");
  stage.wait(10);
  EXPECT_EQ(stage.text("building_1/text_num"), before);
  // This battle was begun with a callback for its result and offers no other map. The battle
  // further down that gets nothing but a map id does.
  EXPECT_FALSE(stage.find("btn_change_map"));
  stage.shot("battlePause");
  stage.tap("btn_resume");
  stage.wait(3);
  EXPECT_NE(stage.text("building_1/text_num"), before);
  stage.tap("btn_setting");
  stage.tap("btn_reset");  // the same from the beginning
  // One second after the reset the opening is still running, so the garrison must be exactly the
  // 20 it starts with.
  stage.wait(1);
  EXPECT_EQ(stage.text("building_1/text_num"), "20");
  stage.wait(3);
  stage.tap("btn_setting");
  stage.tap("btn_quit");
  EXPECT_EQ(results, std::vector{GAME_EXIT_CODE::CANCEL});
}

TEST_F(BattleScreen, restsBelowWhateverCoversIt) {
  begin();
  const auto garrison = [&] { return stage.text("building_1/text_num"); };
  const std::string before = garrison();
  // Three covers are tried in turn: the notice of a broken link, the notice of reconnecting and a
  // popup. Ten seconds are plenty to see the garrison change if the battle went on, as the last
  // step needs only three.
  gameConn().report(NET_EVT_INTERRUPTED);
  stage.wait(10);
  EXPECT_EQ(garrison(), before);
  me::hideNetInterrupt();
  gameConn().report(NET_EVT_RECONNECTING);
  stage.wait(10);
  EXPECT_EQ(garrison(), before);
  stage.client.reconnecting = nullptr;
  stage.client.ask(Ask::Layer_RoleUpgrade, 4, 5);  // an army has come home
  stage.wait(10);
  EXPECT_EQ(garrison(), before);
  stage.tap("okBtn");
  Touches& touches = engine().touches;  // a line that is being drawn stops nobody
  // The finger is not lifted again, so the line is still being drawn while the battle is expected
  // to run.
  touches.began(0, stage.find("building_1")->toScreen({55, 50}));
  stage.wait(3);
  EXPECT_NE(garrison(), before);
}

TEST_F(BattleScreen, theSkillIsAimedFromItsButton) {
  begin();
  // The skill has no power yet, so this early tap must leave the battle undisturbed.
  stage.tap("btn_skill");
  EXPECT_TRUE(stage.shows("GameLayer"));
  stage.wait(30);
  EXPECT_FALSE(stage.shows("guardAni"));  // it has shone as the skill was full for the first time
  const Vec2 from = stage.find("btn_skill")->toScreen({54, 54}),
             to = stage.find("building_2")->toScreen({55, 50});
  stage.engine.touches.began(0, from);
  stage.engine.touches.moved(0, to);
  stage.wait(0.1);
  stage.shot("battleSkill");
  stage.engine.touches.ended(0, to);
  // Only the part up to the slash is compared: the power is spent, whatever its maximum is.
  EXPECT_EQ(stage.text("text_power").substr(0, 2), "0/");
}

TEST_F(BattleScreen, withoutACampaignThereIsAlwaysANextMap) {
  enterGame({.map_id = 2});
  stage.wait(3.5);
  stage.tap("btn_setting");
  stage.tap("btn_change_map");  // from the last one to the first
  stage.wait(1);
  EXPECT_EQ(stage.text("text_map_name"), "Map 1");
  // A map that does not exist is reported as a problem, and the battle on the screen stays in
  // place of an empty one.
  enterGame({.map_id = 77});
  EXPECT_EQ(stage.takeProblems(), std::vector<std::string>{"unknown cfg map for id `77`"});
  EXPECT_EQ(stage.text("text_map_name"), "Map 1");
}

}  // namespace
