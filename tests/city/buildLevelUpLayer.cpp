/*
 * Works the upgrade screen in a town that lacks nothing: the constructor enters a city with a
 * centre, a gate and a farm, a million of each of four resources and 20 idle workers. A test takes
 * away or adds what it is about by messages, then calls open and reads or taps the widgets, whose
 * full names come from in(). The orders given are found in sent. As open empties that list, what
 * is found there afterwards comes from what the test did with the screen.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/screens.h"
#include "model/records/looks.h"
#include "model/state/buildings.h"
#include "model/state/looks.h"
#include "tests/city/CityStage.h"

namespace {

class BuildLevelUpTest : public CityTest {
 protected:
  // Entering the city here works because the base class, and with it stage, is complete before
  // this body runs. The workers are set after entering, when the player's data have arrived.
  BuildLevelUpTest() {
    enterCity(
        R"([{"index": 4001, "defId": 10109}, {"index": 5001, "defId": 10609}, {"index": 20001, "defId": 10304}])",
        R"({"food": 1000000, "wood": 1000000, "stone": 1000000, "gold": 1000000, "gem": 5000})");
    workers(20);
  }
  // The message carries the total and those at work, not the idle ones: workers(3) sends 13
  // farmers, 10 of them working. The doubled braces are how fmt writes a single one.
  void workers(int idle) {
    receive(MsgType::CITY_UPDATE, fmt::format(R"({{"workFarmer": 10, "farmer": {}}})", 10 + idle));
  }
  void open(int64_t plot) {
    openBuildLevelUp(plot);
    stage.wait(0.5);
    // Has to come after the opening, so that messages sent by the opening itself are not taken for
    // orders.
    sent.clear();
  }
  static std::string in(const char* widget) { return std::string("buildLevelUpLayer/") + widget; }
  bool canTap(const char* button) { return stage.find(in(button))->enabled(); }
  void tap(const char* button) {
    stage.tap(in(button));
    stage.wait(0.5);
  }
};

constexpr int64_t centre = 4001, farm = 20001;

TEST_F(BuildLevelUpTest, moreWorkersBuildFaster) {
  workers(3);  // of the 8 for whom there is room
  open(farm);
  EXPECT_EQ(stage.text(in("Text_EditBox")), "3");
  const std::string time = stage.text(in("ntime"));
  stage.slide(in("Slider_farmer"), 25);
  EXPECT_EQ(stage.text(in("Text_EditBox")), "2");
  // Both times are compared as text. That puts them in the right order as long as their hours have
  // equally many digits.
  EXPECT_GT(stage.text(in("ntime")), time);
  stage.slide(in("Slider_farmer"), 100);
  EXPECT_EQ(stage.text(in("Text_EditBox")), "3");
  EXPECT_EQ(stage.text(in("ntime")), time);
  EXPECT_TRUE(canTap("optBtn_lvup"));
  tap("optBtn_lvup");
  ASSERT_TRUE(hasSent(MsgType::CITY_BUILDING_UPLEVEL));
  EXPECT_EQ(sent.back().c["farmer"].toInt(), 3);
  // The ordinary button sends 0 here, the instant one 1, as gemsFinishItAtOnce shows.
  EXPECT_EQ(sent.back().c["quick"].toInt(), 0);
}

TEST_F(BuildLevelUpTest, anOrderWhoseAnswerWasLostIsNotOfferedAgain) {
  open(farm);
  stage.mendLink();
  EXPECT_TRUE(stage.shows("buildLevelUpLayer"));  // it was not given
  // The list tells that the farm is already on its way from 10304 to 10305, so the order had
  // arrived. At the next repair of the link the screen has nothing left to offer and closes.
  receive(MsgType::CITY_BUILDING_DATE_LINE,
          R"({"list": [{"index": 20001, "defId": 10305, "countdown": 90000, "farmer": 1}]})");
  stage.mendLink();
  EXPECT_FALSE(stage.shows("buildLevelUpLayer"));
}

TEST_F(BuildLevelUpTest, whatIsMissingStopsWhatItMust) {
  struct Case {
    const char* what;
    int idle, food;
    int64_t plot;
    bool normal, instant;
  };
  // Too few workers stop both buttons, while missing food stops only the ordinary one. In the last
  // case neither is stopped: a centre at 10109 can grow with the gate at 10609. The next test
  // raises the centre to 10110, and there the same gate holds it back.
  for (auto [what, idle, food, plot, normal, instant] :
       {Case{"nothing", 20, 1000000, farm, true, true},
        {"workers", 1, 1000000, farm, false, false},
        {"food", 20, 5, farm, false, true},
        {"a higher gate", 20, 1000000, centre, true, true}}) {
    // The city is kept from case to case, so workers and food are both set anew before each
    // opening.
    workers(idle);
    receive(MsgType::ROLE_FOOD_UPDATE, fmt::format(R"({{"value": {}}})", food));
    open(plot);
    EXPECT_EQ(canTap("optBtn_lvup"), normal) << what;
    EXPECT_EQ(canTap("optBtn_imme"), instant) << what;
  }
}

TEST_F(BuildLevelUpTest, whatStoodInTheWayMayBeFinishedMeanwhile) {
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10110})");
  open(centre);
  EXPECT_FALSE(canTap("optBtn_lvup"));
  // The screen stays open during this message and has to switch its button on by itself.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 5001, "defId": 10610})");
  EXPECT_TRUE(canTap("optBtn_lvup"));
}

TEST_F(BuildLevelUpTest, aBuffBuildsForNothing) {
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 0})");
  receive(MsgType::ROLE_BUFF_UPDATE, R"({"list": [{"id": 7, "countDown": 90000}]})");
  open(farm);
  EXPECT_EQ(stage.text(in("ndiamond")), "Free");
  EXPECT_EQ(stage.text(in("ntime")), "0:00:00");
  // A free upgrade is sent by this one tap; there is no price to agree to.
  tap("optBtn_imme");
  EXPECT_TRUE(hasSent(MsgType::CITY_BUILDING_UPLEVEL));
  open(centre);  // it is for smaller buildings
  EXPECT_FALSE(canTap("optBtn_lvup"));
}

TEST_F(BuildLevelUpTest, nothingIsFreeOnceTheBuffHasEnded) {
  receive(MsgType::ROLE_BUFF_UPDATE, R"({"list": [{"id": 7, "countDown": 90000}]})");
  open(farm);
  EXPECT_EQ(stage.text(in("ntime")), "0:00:00");
  // The buff lasts 90,000 ms, so 91 seconds take it past its end. No message tells the open screen
  // about it.
  stage.skip(91);
  stage.wait(1);
  EXPECT_NE(stage.text(in("ntime")), "0:00:00");
}

TEST_F(BuildLevelUpTest, gemsFinishItAtOnce) {
  open(centre);
  // If this were free, no question would follow and btn_ok would not be there to tap.
  ASSERT_NE(stage.text(in("ndiamond")), "Free");
  tap("optBtn_imme");
  EXPECT_FALSE(hasSent(MsgType::CITY_BUILDING_UPLEVEL));
  stage.tap("btn_ok");  // agrees to the price
  stage.wait(0.5);
  ASSERT_TRUE(hasSent(MsgType::CITY_BUILDING_UPLEVEL));
  EXPECT_EQ(sent.back().c["quick"].toInt(), 1);
}

TEST_F(BuildLevelUpTest, aNewLordIsWarnedBeforeHisShieldFalls) {
  change(looksState()).protectedType = PROTECT_TYPE_0;
  change(looksState()).protectedTime = Deadline(1e6);
  // Cancelling comes first, because after btn_ok the order has been given. The comparison below
  // turns one side into a std::string, so it compares the text and not two pointers.
  for (const char* answer : {"btn_cancel", "btn_ok"}) {
    open(centre);
    tap("optBtn_lvup");
    stage.tap(std::string("msgBox/") + answer);
    stage.wait(0.5);
    EXPECT_EQ(hasSent(MsgType::CITY_BUILDING_UPLEVEL), answer == std::string("btn_ok"));
  }
  EXPECT_FALSE(hasSent(MsgType::ROLE_CANCEL_PROTECTED));  // the server may refuse
  // The shield is given up only when the server confirms the upgrade.
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 4001, "countdown": 60000})");
  EXPECT_TRUE(hasSent(MsgType::ROLE_CANCEL_PROTECTED));
}

TEST_F(BuildLevelUpTest, aFarmIsHarvestedBeforeItIsRaisedIfThereIsRoom) {
  for (const bool isRoom : {false, true}) {
    // The player holds 1,000,000 food. A limit of 1,000,001 leaves room for one, and that is
    // enough for all 300 to be collected; with a limit of 1,000,000 they stay on the farm, yet the
    // upgrade is still ordered.
    receive(MsgType::CITY_UPDATE, fmt::format(R"({{"maxFood": {}}})", isRoom ? 1'000'001 : 1'000'000));
    open(farm);
    receive(MsgType::CITY_RESOURCE_INFO, R"({"bindex": 20001, "data": 300})");
    tap("optBtn_lvup");
    EXPECT_EQ(hasSent(MsgType::CITY_GET_RESOURCE), isRoom);
    EXPECT_TRUE(hasSent(MsgType::CITY_BUILDING_UPLEVEL));
    EXPECT_EQ(buildingState().building[farm]->data.toInt(), isRoom ? 0 : 300);
    receive(MsgType::ERROR_ALERT);  // refused: the player may try again
  }
}

}  // namespace
