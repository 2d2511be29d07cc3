// Figures that walk, birds, and effects that end by themselves.
#include "common/effects/effectAni.h"
#include "common/effects/flyAnimation.h"
#include "tests/Stage.h"

TEST(mAnimation, looksInEightDirections) {
  const auto at = [](double degrees) {  // 0 is straight to the left, more is higher
    // Zero degrees must point left, so the angle is turned round from 180: 0 gives the target (50,
    // 100) and 90 gives about (100, 150). A larger y is higher.
    const double angle = (180 - degrees) * 3.14159265358979 / 180;
    return mAnimation::calcDirection({100, 100}, {100 + 50 * std::cos(angle), 100 + 50 * std::sin(angle)});
  };
  // The sectors aren't equally wide. Left still holds at 15.5 degrees and has given way to up-left
  // at 16, so it spans about 31 degrees, while up-left still holds at 75.5. With even sectors of
  // 45 degrees the row for 16.5 would already fail.
  for (auto [degrees, direction] : {std::pair{0.0, DIR_LEFT},
                                    {15.5, DIR_LEFT},
                                    {16.5, DIR_UP_LEFT},
                                    {-16.5, DIR_DOWN_LEFT},
                                    {75.5, DIR_UP_LEFT},
                                    {90.0, DIR_UP},
                                    {-90.0, DIR_DOWN},
                                    {106.5, DIR_UP_RIGHT},
                                    {-106.5, DIR_DOWN_RIGHT},
                                    {15.0, DIR_LEFT},
                                    {16.0, DIR_UP_LEFT},
                                    {-16.0, DIR_DOWN_LEFT},
                                    {166.5, DIR_RIGHT},
                                    {180.0, DIR_RIGHT}})
    EXPECT_EQ(at(degrees), direction) << degrees;
  // Two equal points have no direction between them; the answer 0 lies below DIR_DOWN, the first
  // real one.
  EXPECT_EQ(mAnimation::calcDirection({1, 1}, {1, 1}), 0);
}

TEST(mAnimation, playsTheClipOfItsDirection) {
  Stage stage;
  auto& figure = stage.engine.scene().make<mAnimation>("nongminAni");
  EXPECT_EQ(figure.clip(), "move1");
  // Five clips serve eight directions: index 0 belongs to DIR_DOWN, index 4 to DIR_UP, and the
  // last three go back through clips 4, 3 and 2. The order follows the numbers of the DIR_
  // constants.
  const std::string_view clips[] = {"mining1", "mining2", "mining3", "mining4",
                                    "mining5", "mining4", "mining3", "mining2"};
  for (int direction = DIR_DOWN; direction <= DIR_DOWN_RIGHT; direction++) {
    figure.playAction(ACTION_MINING, direction);
    EXPECT_EQ(figure.clip(), clips[direction - 1]);
  }
  figure.faceTo(figure.position() + Vec2{0, 10});
  EXPECT_EQ(figure.clip(), "mining5");
  // Its own position gives the figure no direction, so it keeps the last one, DIR_UP, and
  // hideWhenFacingUp below depends on that.
  figure.faceTo(figure.position());
  EXPECT_EQ(figure.getDirection(), DIR_UP);
  figure.hideWhenFacingUp();
  EXPECT_FALSE(figure.visible());
}

TEST(mAnimation, everyFigureHasAllItsClips) {
  Stage stage;
  for (const char* name : {"nongminAni", "bing_1201", "bing_soldier_2_6"}) {
    auto& figure = stage.engine.scene().make<mAnimation>(name);
    // The directions stop at DIR_UP because the three after it reuse clips 2 to 4.
    for (auto action : {ACTION_IDLE, ACTION_MOVE, ACTION_BUILD, ACTION_COLLECT, ACTION_MINING, ACTION_PLANT,
                        ACTION_WOOD, ACTION_CGOLD})
      for (int direction = DIR_DOWN; direction <= DIR_UP; direction++) figure.playAction(action, direction);
  }
  for (const char* name : {"lord", "yang_3634"}) {  // riders and sheep don't work
    auto& figure = stage.engine.scene().make<mAnimation>(name);
    for (auto action : {ACTION_IDLE, ACTION_MOVE})
      for (int direction = DIR_DOWN; direction <= DIR_UP; direction++) figure.playAction(action, direction);
  }
}

TEST(mAnimation, walksItsWay) {
  Stage stage;
  auto& figure = stage.engine.scene().make<mAnimation>("nongminAni");
  figure.setPosition({0, 0});
  figure.moveTo({100, 0});
  // The pace is about 50 units a second, so the 100 units take two seconds and the second wait
  // leaves a little to spare.
  stage.wait(1);
  EXPECT_NEAR(figure.position().x, 50, 2);
  EXPECT_EQ(figure.clip(), "move3");
  stage.wait(1.1);
  EXPECT_EQ(figure.position(), (Vec2{100, 0}));
  EXPECT_EQ(figure.clip(), "idle3");

  int done = 0;
  // If an empty path called back, done would gain 100 and the checks of 0 and 1 below would fail.
  figure.moveByPath({}, [&] { done += 100; });
  // The way back, from (50, 50) over (100, 50) to (100, 0), is 100 units or about two seconds, so
  // done is still 0 after 2.5 seconds and 1 after 4.2.
  figure.moveThereAndBack(
      {{100, 50}, {50, 50}}, {{100, 50}, {100, 0}}, [&] { done++; }, ACTION_CGOLD);
  stage.wait(1.5);
  EXPECT_EQ(figure.clip(), "cgold3");
  stage.wait(1);
  EXPECT_EQ(figure.clip(), "move3");
  EXPECT_EQ(done, 0);
  stage.wait(1.7);
  EXPECT_EQ(done, 1);
  EXPECT_EQ(figure.position(), (Vec2{100, 0}));
  // From (100, 0) the corners are 10, 100 and 100 away; of two that are equally far the first in
  // the list wins.
  EXPECT_EQ(figure.farthestCorner(std::vector<Vec2>{{90, 0}, {0, 0}, {200, 0}}), (Vec2{0, 0}));
}

TEST(flyAnimation, itsShadowFliesAlong) {
  Stage stage;
  auto& bird = stage.engine.scene().make<flyAnimation>("ying_fx");
  bird.setPosition({0, 0});
  bool there = false;
  bird.moveTo(
      {176, 0}, [&] { there = true; }, "dh");
  // The shadow is the bird's first child. Both at() and the cast to a reference throw when that
  // changes, so the test can't go on with a wrong node.
  const auto& shadow = dynamic_cast<mAnimation&>(*bird.children().at(0));
  EXPECT_EQ(shadow.clip(), "dh3");
  EXPECT_EQ(shadow.getDirection(), DIR_RIGHT);
  stage.wait(1.9);
  EXPECT_FALSE(there);
  stage.wait(0.2);
  EXPECT_TRUE(there);
}

TEST(effectAni, aWordTellsWhenItBeginsAndWhenItIsGone) {
  Stage stage;
  std::string log;
  Weak<effectAni> word;
  // One callback serves both moments and asks the weak pointer which it is. A call from inside
  // wordEffect would find word still empty and log "gone ", so the first call has to come after
  // the return.
  word = &wordEffect("EFFECT_WORD_DEFEAT", 50,
                     ownerless([&] { log += word && word->parent() ? "begins " : "gone "; }));
  EXPECT_EQ(word->position(), (Vec2{640, me::screenSize().height / 2 + 50}));
  stage.wait(1);
  EXPECT_EQ(log, "begins ");
  stage.wait(1.1);
  EXPECT_EQ(log, "begins gone ");
  EXPECT_FALSE(word);

  wordEffect("EFFECT_WORD_NOTHING");
  EXPECT_GE(stage.takeProblems().size(), 1u);
}

TEST(effectAni, someEndByThemselvesAndOthersStay) {
  Stage stage;
  const auto lives = [&](std::string_view anim, auto play) {
    // The weak pointer doesn't keep the effect alive, so after the wait it tells whether the
    // effect has removed itself.
    Weak<effectAni> effect = &stage.engine.scene().make<effectAni>(anim);
    play(*effect);
    stage.wait(4);
    return bool(effect);
  };
  using E = effectAni;
  EXPECT_FALSE(lives("ui_battle_defeat", [](E& e) { e.playDefeat(); }));
  EXPECT_FALSE(lives("scene_buildStation", [](E& e) { e.playBuildStation(); }));
  EXPECT_FALSE(lives("scene_build_work_3_05", [](E& e) { e.playBuildWork(true); }));
  EXPECT_TRUE(lives("scene_build_work_3_05", [](E& e) { e.playBuildWork(); }));
  EXPECT_TRUE(lives("scene_uild_sleep", [](E& e) { e.playSleepAni(); }));
  EXPECT_TRUE(lives("scene_city_season_2-3", [](E& e) { e.playSeason2(), e.playSeason2Alt(); }));
  EXPECT_TRUE(lives("scene_city_season_3_3", [](E& e) { e.playSeason3(); }));
}

TEST(effectAni, aFishLivesInItsPlaceOfThePond) {
  Stage stage;
  Node& pond = stage.engine.scene().make<Node>();
  Node& place = pond.make<Node>();
  // The place is found by its name, whose number is the last argument of placeFish; the fish then
  // becomes its child.
  place.setName("fish_4");
  auto& fish = effectAni::placeFish(std::make_unique<effectAni>(), pond, 2, 4);
  EXPECT_EQ(fish.parent(), &place);
  fish.tickLife(3);
  EXPECT_EQ(fish.getLife(), -1);
  fish.tickLife(3);
  EXPECT_EQ(fish.getLife(), 0);
}
