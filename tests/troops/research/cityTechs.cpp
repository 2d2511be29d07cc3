/*
 * Checks the academy's technology tree: starting a study, its countdown, its end, and what a
 * missing resource or technology forbids. The fixture loads an account and opens the tree;
 * choose() opens a technology's window, and messages from the test move the study on. A level
 * counts as reached when the finish arrives, not when the study starts.
 */
#include <fmt/format.h>

#include "practice/day.h"
#include "tests/Stage.h"
#include "troops/troops.h"

namespace {

// The building's id; it returns as bid in requests and as index in the server's answers.
constexpr int64_t academy = 4004;

/// The academy of a grown city: Masonry has level 6, Quarrying 3, Coinage can begin.
class CityTechsTest : public testing::Test {
 protected:
  // The requests of the opening are dropped at the end, so that lastSent shows what a test caused.
  CityTechsTest() {
    for (const Message& message : richAccount()) gameConn().receive(message);
    openResearch(academy);
    stage.wait(0.5);
    stage.sent.clear();
  }
  void choose(const char* tech) {
    stage.tap(std::string("techView/") + tech + "/Button_Center");
    stage.wait(0.5);
  }
  bool canTap(const char* button) { return stage.find(std::string("techDetailView/") + button)->enabled(); }

  Stage stage;
};

TEST_F(CityTechsTest, aLevelIsStudiedFinishedAndUnlocksTheNext) {
  EXPECT_EQ(stage.text("tech_505/Text_Level"), "3/10");
  choose("tech_505");
  stage.shot("techDetailView");
  stage.tap("techDetailView/Button_study");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_TECH_UPLEVEL), R"({"tid":505,"lv":4,"bid":4004,"quick":0})");
  EXPECT_FALSE(stage.shows("techDetailView"));

  // 150504 is technology 505 at level 4, and 600000 ms are ten minutes. The level shown stays 3
  // until CITY_TECH_FINISH names the same id.
  stage.receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150504, "countdown": 600000, "index": 4004})");
  EXPECT_EQ(stage.text("tech_505/Text_Time"), "0:10:00");
  EXPECT_EQ(stage.text("tech_505/Text_Level"), "3/10");
  stage.shot("techView");
  choose("tech_505");
  EXPECT_EQ(stage.text("techingView/Text_Time"), "0:10:00");
  stage.shot("techingView");

  stage.receive(MsgType::CITY_TECH_FINISH, R"({"defId": 150504})");
  EXPECT_FALSE(stage.shows("techingView"));
  EXPECT_FALSE(stage.shows("tech_505/Text_Time"));
  EXPECT_EQ(stage.text("tech_505/Text_Level"), "4/10");

  // The check at the head of each round shows that one or two of the three levels do not open
  // tech_509.
  for (const char* finished : {"150601", "150602", "150603"}) {  // what tech_509 needs
    EXPECT_FALSE(stage.shows("tech_509/open"));
    stage.receive(MsgType::CITY_TECH_UPLEVEL,
                  fmt::format(R"({{"techDefId": {}, "countdown": 600000, "index": 4004}})", finished));
    stage.receive(MsgType::CITY_TECH_FINISH, fmt::format(R"({{"defId": {}}})", finished));
  }
  EXPECT_TRUE(stage.shows("tech_509/open"));
}

TEST_F(CityTechsTest, whatIsMissingStopsWhatItMust) {
  struct Case {
    const char *what, *tech;
    int wood;
    bool study, now;
  };
  // Too little wood stops the ordinary study but not Button_now; a missing technology stops both.
  for (const auto& [what, tech, wood, study, now] : {Case{"nothing", "tech_505", 1'000'000, true, true},
                                                     {"wood", "tech_505", 5, false, true},
                                                     {"a technology", "tech_509", 1'000'000, false, false}}) {
    stage.receive(MsgType::ROLE_WOOD_UPDATE, "{\"value\": " + std::to_string(wood) + "}");
    choose(tech);
    EXPECT_EQ(canTap("Button_study"), study) << what;
    EXPECT_EQ(canTap("Button_now"), now) << what;
    stage.shot(std::string("missing ") + what);
    stage.tap("techDetailView/close");
  }
}

TEST_F(CityTechsTest, theHighestLevelHasNoNext) {
  // 150110 is technology 501 at level 10 of 10, so there is a present effect but no study to
  // offer.
  stage.receive(MsgType::CITY_TECH_INIT, R"({"old": [150110], "teching": []})");
  EXPECT_EQ(stage.text("tech_501/Text_Level"), "10/10");
  choose("tech_501");
  EXPECT_EQ(stage.text("techDetailView/Text_CurPer"), "Now: +20%");
  EXPECT_FALSE(stage.shows("techDetailView/Button_study"));
}

TEST_F(CityTechsTest, aTaskPointsAtItsTechnology) {
  // The second argument names the technology to point at. One that the academy does not have
  // brings up no node for it.
  openResearch(academy, 540);
  stage.wait(1);
  EXPECT_TRUE(stage.shows("guideView/pointer"));
  openResearch(academy, 601);  // of the smithy
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("tech_601"));
}

}  // namespace
