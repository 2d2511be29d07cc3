/*
 * Plays animation clips on nodes and compares the order of their callbacks with the time that has
 * passed. The fixture writes a small animation called guard to a temporary folder and logs events,
 * loop ends and ends as words in heard. The tests step the stage and compare that log, also with
 * missing data and with listeners that change or remove the node. The last test loads the game's
 * own animations instead.
 */
#include "engine/anim/AnimNode.h"

#include <fstream>

#include "tests/EngineStage.h"

struct AnimNodeTest : testing::Test {
  EngineStage stage;
  std::string heard;

  AnimNodeTest() {
    stage.engine.files.addSearchPath(stage.folder());
    std::filesystem::create_directory(stage.folder() / "anim");
    // The stream is a temporary, closed at the end of this statement, so the file is complete
    // before a test loads it.
    std::ofstream(stage.folder() / "anim/guard.xml") << R"(<anim size="80 120">
  <part name="body" picture="guard.png"><part name="arm" picture="arm.png"/></part>
  <clip name="strike" length="0.5"><move part="arm" rotation="0 90"/><event name="hit" at="0.2"/></clip>
  <clip name="walk" length="1" loop="yes"><event name="step" at="0"/></clip>
</anim>)";
  }
  AnimNode& make(std::string_view anim) {
    auto& node = stage.engine.scene().make<AnimNode>(anim);
    // event is captured by value, because the loop's string is gone when the listener runs.
    for (std::string event : {"hit", "step"}) node.onEvent(event, [this, event] { heard += event + " "; });
    node.onLoopEnd([this] { heard += "loop "; });
    node.onEnd([this] { heard += "end "; });
    return node;
  }
};

TEST_F(AnimNodeTest, eventsAndTheEndComeOnTime) {
  auto& guard = make("guard");
  guard.play();
  // 0.19 s and 0.21 s lie on either side of the hit at 0.2; the next wait passes the end at 0.5.
  stage.wait(0.19);
  EXPECT_EQ(heard, "");
  stage.wait(0.02);
  EXPECT_EQ(heard, "hit ");
  stage.wait(0.3);
  EXPECT_EQ(heard, "hit loop end ");
  EXPECT_FALSE(guard.playing());

  heard.clear();
  guard.setSpeed(2);
  // Clips count from 0, so 1 is walk. At double speed 1.1 s cover 2.2 s of the clip: two loop ends
  // and three steps.
  guard.play(1);
  EXPECT_EQ(guard.clip(), "walk");
  stage.wait(1.1);
  EXPECT_EQ(heard, "step loop step loop step ");
  heard.clear();
  guard.setVisible(false);
  stage.skip(60);  // a leap counts once
  EXPECT_EQ(heard, "loop step ");
  // false overrides the clip's own loop="yes", so it ends after one round.
  guard.play("walk", false);
  stage.wait(1);
  EXPECT_EQ(heard, "loop step step loop end ");
}

TEST_F(AnimNodeTest, whatIsMissingIsReportedOnceAndStillEndsOnTime) {
  for (auto [anim, clip] : {std::pair{"guard", "dance"}, {"nobody", "walk"}}) {
    for (int times = 0; times < 2; times++) {
      heard.clear();
      auto& node = make(anim);
      node.setPicture("body", "other.png");
      node.play(clip);
      // What is missing is replaced by one second of nothing. At its end every listened event is
      // called, so that a game waiting for "hit" goes on.
      stage.wait(0.9);
      EXPECT_EQ(heard, "");
      stage.wait(0.2);
      EXPECT_EQ(heard, "hit step loop end ");
      stage.engine.draw(1280, 720);
    }
    EXPECT_EQ(stage.takeProblems().size(), 1u) << anim;
  }
}

TEST_F(AnimNodeTest, listenersMayPlaySomethingElseOrRemoveIt) {
  auto& guard = make("guard");
  guard.onLoopEnd([&] {
    heard += "again ";
    guard.play("walk");
  });
  guard.play("strike");
  stage.wait(0.6);
  // No "end " here: playing another clip from the loop listener cancels the end of the first.
  EXPECT_EQ(heard, "hit again step ");
  auto& twin = static_cast<AnimNode&>(stage.engine.scene().add(guard.clone()));
  EXPECT_TRUE(twin.playing());
  twin.onLoopEnd([&] { twin.remove(); });
  twin.onEnd([this] { heard += "never "; });
  guard.remove();
  heard.clear();
  stage.wait(2);
  // The clone went on playing but took no listeners along, or a "step " would be logged. Removing
  // it in its loop listener also keeps onEnd from being called.
  EXPECT_EQ(heard, "");
}

TEST_F(AnimNodeTest, everyAnimationOfTheGameIsSound) {
  int clips = 0;
  for (const auto& file : std::filesystem::directory_iterator(std::filesystem::path(RESOURCE_DIR) / "anim")) {
    if (file.path().extension() != ".xml") continue;
    AnimNode node(file.path().stem().string());
    const auto anim = stage.engine.anims.get(file.path().stem().string());
    EXPECT_FALSE(anim->clips.empty()) << file.path();
    for (const auto& part : anim->parts)
      EXPECT_TRUE(!part.picture || stage.engine.pictures.has(part.picture->name)) << part.picture->name;
    clips += int(anim->clips.size());
  }
  EXPECT_GE(clips, 12);
}
