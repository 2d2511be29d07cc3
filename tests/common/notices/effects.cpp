// What screens show by themselves.
#include <fstream>

#include "common/blocks/fillScroll.h"
#include "common/effects/effectAni.h"
#include "common/effects/floaters.h"
#include "common/effects/hongBaoRain.h"
#include "common/effects/lordLevelUp.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

TEST(lordLevelUp, comparesWhatTheLevelsGrant) {
  Stage stage;
  change(user()).lv = 3;
  // Both messages arrive before the window opens. It then counts from level 3, where the player
  // stood, to 5, and the numbers with a plus are gains over both steps.
  for (auto level : {R"({"level": 4})", R"({"level": 5})"})  // one window tells both
    client().model.dispatchMsg({MsgType::ROLE_EXP_UPDATE, parseJson(level)}, SERVER_MAIN);
  EXPECT_FALSE(stage.shows("okBtn"));
  stage.wait(1.6);
  for (auto [widget, text] : {std::pair{"lvTxt1", "3"},
                              {"text_new_lv", "5"},
                              {"landNums2", "+15"},
                              {"soliderNums1", "+300"},
                              {"soliderNums5", "+1,200"}})
    EXPECT_EQ(stage.text(widget), text) << widget;
  stage.tap("okBtn");
  EXPECT_FALSE(stage.shows("Layer_RoleUpgrade"));
}

TEST(lordLevelUp, tellsTogetherWhatHadToWaitForItsTurn) {
  Stage stage;
  showLordLevelUp(4, 5);
  // The later step was told first. The window takes the lowest start and the highest end, 3 and 5.
  showLordLevelUp(3, 4);  // turns come in any order
  stage.wait(1.6);
  EXPECT_EQ(stage.text("lvTxt1"), "3");
  EXPECT_EQ(stage.text("text_new_lv"), "5");
}

TEST(hongBaoRain, fallsUntilItIsOver) {
  Stage stage;
  Node& panel = stage.engine.scene().make<Node>();
  Node& sky = panel.make<Node>();
  // The rain falls in the child of this name, so the panel needs one.
  sky.setName("Panel_anim");
  showHongBaoRain(panel, true);
  stage.wait(2.2);
  EXPECT_EQ(sky.children().size(), 5u);
  stage.wait(8);
  // Eight seconds more would bring far more than twelve if those that have fallen were not taken
  // away.
  EXPECT_LE(sky.children().size(), 12u);
  // Ends the rain without clearing the sky: what is on its way still falls, and the panel hides
  // once the last is gone.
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
  // A text shorter than the view leaves the inner part as high as the view, 100, and its upper
  // edge lies at the top.
  EXPECT_EQ(view.inner().size().height, 100);
  EXPECT_EQ(view.inner().children()[0]->box().top(), 100);
  for (int i = 0; i < 20; i++) text += "\nline";
  fillScrollRichText(view, text);
  EXPECT_GT(view.inner().size().height, 300);
  // Filling again replaces the first text, so one child is left.
  EXPECT_EQ(view.inner().children().size(), 1u);
}

TEST(floaters, gainsOfOneMomentStandBelowEachOther) {
  Stage stage;
  for (const char* find : {"Shard x1", "Coin x2", "Vase x1"}) floatText(find);
  std::vector<double> heights;
  for (const auto& node : stage.engine.scene().children())
    if (!node->shownText().empty()) heights.push_back(node->position().y);
  ASSERT_EQ(heights.size(), 3u);
  // Heights grow upwards, so each text lies at least 26 points below the one before and they do
  // not cover each other.
  for (size_t i = 1; i < 3; i++) EXPECT_LE(heights[i], heights[i - 1] - 26) << i;
}

TEST(floaters, powersOfAllSizesRoll) {
  // The step from INT64_MIN to INT64_MAX does not fit into 64 bits. The end value has to be shown
  // right all the same, also when it is negative or zero.
  for (const int64_t to : {INT64_MAX, int64_t(-1200), int64_t(0)}) {
    Stage stage;
    showFightPower(INT64_MIN, to);
    stage.wait(2);
    EXPECT_EQ(stage.text("text_fap"), me::formatThousands(double(to)));
  }
}

TEST(floaters, aWordWaitsUntilThePowerIsGone) {
  Stage stage;
  showFightPower(1200, 1500);
  // Told while the power is still on the screen, so it has to wait. After 2 seconds the power
  // stands there alone, after 3.5 it has gone and the word is up.
  announceWord("EFFECT_WORD_TASK");
  stage.wait(2);
  EXPECT_TRUE(stage.shows("text_fap"));
  const auto isWordShown = [&] {
    return dynamic_cast<effectAni*>(stage.find("EFFECT_WORD_TASK")) != nullptr;
  };
  EXPECT_FALSE(isWordShown());
  stage.wait(1.5);
  EXPECT_FALSE(stage.shows("text_fap"));
  EXPECT_TRUE(isWordShown());
}

TEST(floaters, overAWindowTheyAreTips) {
  Stage stage;
  // With a window open, both kinds become tips on the overlay and do not roll in the scene.
  winMgr::addWindow(std::make_unique<Node>(), "window");
  showFightPower(1200, 1500);
  EXPECT_EQ(stage.text("tip"), "Power +300");
  for (int i = 0; i < 2; i++) announceWord("EFFECT_WORD_TASK");  // told twice of one deed
  int tips = 0;
  for (const auto& node : stage.engine.overlay().children()) tips += node->name() == "tip";
  // One for the power and one for the word, since the same word told twice in a row gives a single
  // tip.
  EXPECT_EQ(tips, 2);
}

TEST(floaters, thePowerRollsAndComesToRest) {
  Stage stage;
  showFightPower(1200, 1500);
  // Still rolling: the gain is already there in full, but the total has not reached 1,500. It does
  // so by 2 seconds, and by 3.2 it is gone.
  stage.wait(1.2);
  EXPECT_EQ(stage.text("text_add"), "+300");
  EXPECT_NE(stage.text("text_fap"), "1,500");
  stage.wait(0.8);
  EXPECT_EQ(stage.text("text_fap"), "1,500");
  stage.wait(1.2);
  EXPECT_FALSE(stage.shows("text_fap"));
}
