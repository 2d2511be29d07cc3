// A restless player, a talkative server and scenes that change under both.
#include <random>

#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "tests/city/CityStage.h"

namespace {

// Each round builds a fresh city with one layout emptied, enters it, taps along two rows and asks
// that at least one problem was reported. Getting to the end of the round shows that the empty
// layout did not bring the client down.
TEST(faultyLayouts, aCityOpensAllTheSame) {
  // A gtest fixture leaves TestBody pure, so the empty override is what lets a City be made by
  // hand inside the loop.
  struct City : CityTest {
    using CityTest::enterRichCity, CityTest::stage;
    void TestBody() override {}
  };
  for (auto file : {"city/cityView.xml", "common/hudShared.xml", "city/mapLayer.xml", "city/building.xml"}) {
    SCOPED_TRACE(file);
    City city;
    city.stage.emptyLayout(file);
    city.enterRichCity();
    for (double x = 40; x < 1280; x += 200) city.stage.tap({x, 60}), city.stage.tap({x, 660});
    city.stage.wait(2);
    EXPECT_FALSE(city.stage.takeProblems().empty());
  }
}

TEST_F(CityTest, nothingBreaksHoweverThePlayerTapsAndTheServerTalks) {
  enterRichCity();
  std::vector<Message> said;
  for (DayStep& step : dayOfPlay()) {
    if (step.cross || step.name == "somebody signs in elsewhere") continue;  // which end the visit
    for (Message& message : step.messages)
      if (message.t != MsgType::ACTIVITY_CROSS_APPLY_AUTH) said.push_back(std::move(message));
  }

  // The fixed seed and the plain remainder give the same sequence in each run, so a failure can be
  // repeated.
  std::mt19937 random(7);
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  const auto anywhere = [&] { return Vec2{double(upTo(1280)), double(upTo(720))}; };
  Touches& touches = engine().touches;
  for (int step = 0; step < 10'000; step++) {
    // Four of the twelve numbers have a case of their own; the other eight fall to default, so
    // about two steps in three are a tap.
    switch (upTo(12)) {
      case 0: {
        const Vec2 from = anywhere(), to = anywhere();
        touches.began(0, from);
        for (double part : {0.2, 0.5, 0.8, 1.0}) {
          touches.moved(0, from + (to - from) * part);
          stage.wait(1.0 / 60);
        }
        touches.ended(0, to);
        break;
      }
      case 1:
        gameConn().receive(said[size_t(upTo(int(said.size())))]);
        break;
      case 2:
        // Two separate rolls: leaving is rare and coming back frequent, so the city is soon shown
        // again.
        if (upTo(20) == 0) hideCity();
        if (upTo(2) == 0) showCity();
        break;
      case 3:
        stage.skip(upTo(30));
        break;
      default:
        stage.tap(anywhere());
    }
    stage.wait(1.0 / 60);
    winMgr::removeWindowByName("selectLanguage");  // another language ends the visit
  }

  showCity();
  stage.skip(60);  // whatever was awaited has been given up
  stage.wait(2);
  winMgr::removeAllWindows();
  stage.takeProblems();
  for (const char* tip : {"itemDetailTip/Button_5", "itemContentsTip/Button_5"})
    if (stage.shows(tip)) stage.tap(tip);
  stage.wait(0.5);
  stage.tap("bagBtn");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("backpackView"));
}

}  // namespace
