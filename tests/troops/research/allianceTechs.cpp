/*
 * Leads the alliance's technology window through giving, study, speeding up and recommending, with
 * the test standing in for the server. The fixture opens the tree, and choose() then opens one
 * technology's own window. What a tap sends and what a later message changes on screen are checked
 * in turn, so the order of messages within a test matters. Rank, waiting time and the clock decide
 * what a tap may do.
 */
#include <fmt/format.h>

#include "alliance/alliance.h"
#include "model/state/alliance.h"
#include "model/time.h"
#include "practice/day.h"
#include "tests/Stage.h"

namespace {

/// The player is a vice chief. The first technology has level 4, the third is being given for.
class AllianceTechsTest : public testing::Test {
 protected:
  // The account must be loaded before the window opens on it. Clearing stage.sent comes last, so
  // that hasSent and lastSent speak of the test's own taps and not of the opening.
  AllianceTechsTest() {
    for (const Message& message : richAccount()) gameConn().receive(message);
    openAllianceTechs();
    stage.receive(MsgType::FAMILY_TECH_UPDATING, R"({"list": [], "markTechId": 5301})");
    stage.wait(0.5);
    stage.sent.clear();
  }
  // Opens techDetailView_Alliance, or techingView_Alliance if the technology is being studied.
  void choose(const char* tech) {
    stage.tap(std::string("allianceTechView/") + tech + "/Button_Center");
    stage.wait(0.5);
  }

  Stage stage;
};

TEST_F(AllianceTechsTest, giftsLeadToAStudyAndItsEnd) {
  EXPECT_TRUE(stage.shows("tech_53/Image_recomendTag"));
  EXPECT_TRUE(stage.shows("tech_53/Node_Progress"));
  choose("tech_53");
  EXPECT_EQ(stage.text("Text_totalProcess"), "400/2,000");
  stage.shot("alliance gifts");
  stage.tap("Button_given_1");
  const Value gift = parseJson(stage.lastSent(MsgType::FAMILY_TECH_GIVEN));
  EXPECT_EQ(gift["techId"].toInt(), 53);
  EXPECT_GT(gift["num"].toInt(), 0);
  // 2000 points reach the goal of 2,000 seen above, and the study can begin. The id 5301 is
  // technology 53 at level 1, while requests name it as 53.
  stage.receive(MsgType::UPDATE_FAMILY_TECH, R"({"id": 5301, "active": 0, "point": 2000})");
  stage.receive(MsgType::FAMILY_TECH_GIVEN, R"({"countDown": 60000, "gongxian": 9240})");
  stage.receive(MsgType::FAMILY_TECH_GIVEN_BET, R"({"bet": 3, "point": 300})");
  EXPECT_EQ(stage.text("Text_FarmerNum"), "9,240");
  stage.shot("alliance gifts complete");
  stage.tap("Button_study");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_TECH_UPDATING), R"({"techId":53,"quick":0})");

  // The request and the news of running studies share one message type. 900000 ms are the 15
  // minutes shown.
  stage.receive(MsgType::FAMILY_TECH_UPDATING, R"({"list": [{"id": 5301, "countdown": 900000}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("tech_53/Text_Time"), "0:15:00");
  choose("tech_53");
  stage.tap("btn_speedUp");  // none is left
  EXPECT_FALSE(stage.hasSent(MsgType::ALLIANCE_TECH_SPEED_UP));
  // Until this message brings a number of speed-ups, the button sends nothing.
  stage.receive(MsgType::ALLIANCE_TECH_SPEED_UP_TIMES_LEFT, R"({"cTimes": 3})");
  stage.shot("alliance study");
  stage.tap("btn_speedUp");
  EXPECT_TRUE(stage.hasSent(MsgType::ALLIANCE_TECH_SPEED_UP));
  stage.receive(MsgType::FAMILY_FINISH_UPDATING, R"({"id": 5301, "point": 0})");
  EXPECT_FALSE(stage.shows("techingView_Alliance"));
  EXPECT_EQ(stage.text("tech_53/Text_Level"), "1/10");
  stage.shot("alliance tree");
}

TEST_F(AllianceTechsTest, whatIsStudiedIsAskedForAnewAfterABrokenLink) {
  stage.mendLink(fmt::format(R"({{"opt": -1, "familyUid": {}}})", allianceState().familyUid));
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_TECH));
}

TEST_F(AllianceTechsTest, theResourceChangesEachQuarterOfAnHour) {
  // The next full hour, so that all four moments below lie ahead and the skips stay positive.
  const int64_t hour = me::nowMs() / 3'600'000 + 1;
  // The minutes stand on both sides of two quarter borders: 14 still gives 9001, 15 already 9003.
  // The skip aims one second past the minute to be clear of the border itself.
  for (const auto& [minute, item] : {std::pair{14, 9001}, {15, 9003}, {44, 9002}, {45, 9004}}) {
    stage.skip(double(hour * 3'600'000 + minute * 60'000 + 1000 - me::nowMs()) / 1000);
    choose("tech_53");
    stage.tap("Button_given_1");
    EXPECT_EQ(parseJson(stage.lastSent(MsgType::FAMILY_TECH_GIVEN))["resourceId"].toInt(), item) << minute;
    // A countDown of 0 leaves no wait behind, which would otherwise stop the next round's gift.
    stage.receive(MsgType::FAMILY_TECH_GIVEN, R"({"countDown": 0, "gongxian": 1})");
    stage.tap("techDetailView_Alliance/close");
  }
}

TEST_F(AllianceTechsTest, afterMuchGivingTheWaitIsClearedFirst) {
  choose("tech_53");
  // 14400000 ms are four hours. The tap now asks first, and a gift goes out only after the server
  // has confirmed that the wait is cleared.
  stage.receive(MsgType::FAMILY_TECH_GIVEN, R"({"countDown": 14400000, "gongxian": 1})");
  stage.tap("Button_given_1");
  EXPECT_FALSE(stage.hasSent(MsgType::FAMILY_TECH_GIVEN));
  stage.wait(0.5);
  stage.tap("msgBox/btn_ok");
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_TECH_CLEAR_TIME));
  stage.receive(MsgType::FAMILY_TECH_CLEAR_TIME);
  stage.wait(0.5);
  stage.tap("Button_given_1");
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_TECH_GIVEN));
}

TEST_F(AllianceTechsTest, whatAnotherLeaderStartsIsSeenToRun) {
  choose("tech_53");
  stage.receive(MsgType::FAMILY_TECH_UPDATING, R"({"list": [{"id": 5301, "countdown": 900000}]})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("techDetailView_Alliance"));
  EXPECT_TRUE(stage.shows("techingView_Alliance"));
}

TEST_F(AllianceTechsTest, whoIsSentAwaySeesThemNoLonger) {
  choose("tech_53");
  stage.receive(MsgType::FAMILY_BE_KICK, R"({"uid": 9, "shorName": "OWL"})");
  EXPECT_FALSE(stage.shows("techDetailView_Alliance"));
  EXPECT_FALSE(stage.shows("allianceTechView"));
}

TEST_F(AllianceTechsTest, onlyLeadersRecommendAndStart) {
  choose("tech_53");
  // Technology 53 is marked from the start, so the tap takes the mark away, which is sent as
  // techid 0.
  stage.tap("techDetailView_Alliance/Image_recomendTag");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ALLIANCE_TECH_TAG), R"({"techid":0})");
  stage.receive(MsgType::MSG_ALLIANCE_TECH_TAG, R"({"techid": 0})");
  EXPECT_FALSE(stage.shows("tech_53/Image_recomendTag"));
  stage.tap("techDetailView_Alliance/close");

  choose("tech_51");  // its mark names the level in force, and outlasts it
  stage.tap("techDetailView_Alliance/Image_recomendTag");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ALLIANCE_TECH_TAG), R"({"techid":5104})");
  stage.receive(MsgType::MSG_ALLIANCE_TECH_TAG, R"({"techid": 5104})");
  // The level rises to 5 while the mark still says 5104. It is shown all the same, and the next
  // tap removes it, so a mark is matched by technology and not by level.
  stage.receive(MsgType::FAMILY_FINISH_UPDATING, R"({"id": 5105, "point": 0})");
  EXPECT_TRUE(stage.shows("techDetailView_Alliance/Image_tag"));
  stage.tap("techDetailView_Alliance/Image_recomendTag");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_ALLIANCE_TECH_TAG), R"({"techid":0})");
  stage.tap("techDetailView_Alliance/close");

  // Without this the tag requests sent above would satisfy the last hasSent.
  stage.sent.clear();
  // At degree 4 the study button stays disabled although the points are complete.
  stage.receive(MsgType::FAMILY_MEMBER, R"({"degree": 4})");
  stage.receive(MsgType::UPDATE_FAMILY_TECH, R"({"id": 5301, "active": 0, "point": 2000})");
  choose("tech_53");
  EXPECT_FALSE(stage.find("Button_study")->enabled());
  stage.tap("techDetailView_Alliance/Image_recomendTag");
  EXPECT_FALSE(stage.hasSent(MsgType::MSG_ALLIANCE_TECH_TAG));
}

TEST_F(AllianceTechsTest, aLockedOneSaysWhatIsNeeded) {
  choose("tech_57");
  EXPECT_TRUE(stage.shows("Node_NoOpen/requirement[0]"));
  stage.shot("alliance locked");
}

}  // namespace
