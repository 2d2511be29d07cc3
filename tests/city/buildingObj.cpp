/*
 * Checks how one building shows its work and what it lets the player do: the badge, the countdown
 * and its bar, the button for help, taxes and the options of its menu. A test enters a city, puts
 * a building to work with a message and moves the time on with stage.skip to the moments at which
 * something changes. Time alone never finishes an upgrade here; that takes a message. The building
 * found before a message is read again after it, so it has to remain the same object.
 */
#include "city/buildings/buildingObj.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingFactory.h"
#include "city/buildings/optionMenu.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/records/tasks.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/tasks.h"
#include "tests/city/CityStage.h"

namespace {

class BuildingTest : public CityTest {
 protected:
  /// The building on the plot, as the city shows it.
  buildingObj& at(int64_t plot) { return *city().part<CityBuildings>().at(plot); }
  // Puts the building to work with one builder. The defId is the level it is to reach, and the
  // seconds become milliseconds for the message. It empties sent, so a test then finds only what
  // followed.
  buildingObj& upgrade(int64_t plot, int64_t defId, int seconds) {
    receive(MsgType::CITY_BUILDING_UPLEVEL,
            fmt::format(R"({{"index": {}, "defId": {}, "farmer": 1, "countdown": {}}})", plot, defId,
                        seconds * 1000));
    sent.clear();
    return at(plot);
  }
  // Taps the middle of the widget as a place on the screen, so whatever lies on top there gets the
  // tap.
  void tap(Node& widget) { stage.tap(widget.toScreen({widget.size().width / 2, widget.size().height / 2})); }
  std::string textIn(buildingObj& building, std::string_view name) {
    return building.widget<Text>(name).text();
  }
  static bool shows(buildingObj& building, std::string_view name) { return building.widget(name).visible(); }
};

constexpr int64_t centre = 4001, barrack = 3001, gate = 5001;
constexpr std::string_view city9 = R"([{"index": 4001, "defId": 10109}, {"index": 3001, "defId": 10810},
                                       {"index": 5001, "defId": 10605}])";

TEST_F(BuildingTest, theFirstDigitOfAPlotIsItsSize) {
  enterCity();
  // The number of digits plays no part: 20001 and 200001 both give 2. Plot 8001 departs from the
  // rule, as its size is 2 as well.
  for (auto [plot, size] : {std::pair{1001, 1}, {3005, 3}, {8001, 2}, {10001, 1}, {20001, 2}, {200001, 2}})
    EXPECT_EQ(createBuilding(city(), plot)->plotSize(), size) << plot;
}

TEST_F(BuildingTest, theBadgeShowsTheLevelThatStands) {
  enterCity(city9);
  EXPECT_EQ(textIn(at(barrack), "level"), "10");
  // The upgrade aims at 10811, yet the badge stays at 10 until the work is finished.
  EXPECT_EQ(textIn(upgrade(barrack, 10811, 100), "level"), "10");
  EXPECT_EQ(textIn(at(centre), "level"), "9");
}

TEST_F(BuildingTest, anUpgradeCountsDownAndWaitsForTheServer) {
  enterCity(city9);
  buildingObj& building = upgrade(barrack, 10811, 400);
  EXPECT_EQ(textIn(building, "time"), "0:06:40");
  EXPECT_FALSE(building.freeBtnState());
  // Of the 400 seconds the last 300 are free, so 100 are left to be paid for.
  const double paid = 100;
  // The rate depends on the length and is multiplied by it. The tiny amount is taken off before
  // rounding up, so that a product such as 5.0000000001 costs 5 gems and not 6.
  EXPECT_EQ(building.getQuickGemPrice(), std::ceil(getGemPrice(PRICE_BUILD_TIME, paid) * paid - 1e-6));

  // Exactly the free time is left now, and that is already enough: the limit itself counts as
  // free.
  stage.skip(100);
  EXPECT_EQ(user().propertyValue["FreeTime"].toInt(), 300);
  EXPECT_TRUE(building.freeBtnState());
  EXPECT_EQ(building.getQuickGemPrice(), 0);

  // Goes 100 seconds past the end. The time stops at zero and the bar at full, but the building
  // goes on upgrading until the server reports the end.
  stage.skip(400);
  EXPECT_EQ(textIn(building, "time"), "0:00:00");
  EXPECT_EQ(building.widget<Bar>("timebar").fraction(), 1);
  EXPECT_EQ(building.getState(), BUILD_STATE_UPLEVEL);

  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 3001, "defId": 10811})");
  EXPECT_EQ(building.getState(), BUILD_STATE_NORMAL);
  EXPECT_FALSE(shows(building, "levelupLayer"));
  EXPECT_FALSE(building.freeBtnState());
  EXPECT_EQ(textIn(building, "level"), "11");
}

TEST_F(BuildingTest, moreBuildersMoveTheBarAtOnce) {
  enterCity(city9);
  buildingObj& building = upgrade(barrack, 10811, 400);
  // Kept from before, because with six builders the whole work gets shorter. The bar measures the
  // time left against this length, so both have to change together.
  const double whole = building.getMaxTime();
  receive(MsgType::CITY_BUILDING_FARMERCHANGE,
          R"({"list": [{"index": 3001, "build": 1, "farmer": 6, "countdown": 200000}]})");
  EXPECT_LT(building.getMaxTime(), whole);
  EXPECT_EQ(textIn(building, "time"), "0:03:20");
}

TEST_F(BuildingTest, aHouseGrowsWhileItIsBuilt) {
  enterCity(city9);
  receive(MsgType::CITY_BUILDING_STRUCT, R"({"index": 3002, "defId": 10901, "farmer": 1, "countdown": 1})");
  const double whole = at(3002).getMaxTime();
  ASSERT_GT(whole, 0);
  // The picture changes somewhere between 0.29 and 0.31 of the work and again by 0.7. After that
  // it stays the same up to the end.
  for (auto [share, picture] : {std::pair{0.0, "bBase3_1.png"},
                                {0.29, "bBase3_1.png"},
                                {0.31, "bBase3_2.png"},
                                {0.7, "bBase3_3.png"},
                                {0.95, "bBase3_3.png"}}) {
    // Sets the time left straight in the state. With a whole of 100 seconds and a share of 0.31,
    // 69,000 ms remain. As no message tells the building, showWork has to be called to draw it.
    change(buildingState()).buildingDateLine[3002]->countdown = Deadline((1 - share) * whole * 1000);
    at(3002).showWork();
    EXPECT_EQ(static_cast<Image&>(at(3002).icon()).picture(), picture) << share;
    EXPECT_NEAR(at(3002).widget<Bar>("timebar").fraction(), share, 0.01);
  }
  // There is no level to show before the house stands.
  EXPECT_FALSE(shows(at(3002), "Image_Level_bg"));

  receive(MsgType::CITY_BUILDING_STRUCT_FINISH, R"({"index": 3002, "defId": 10901})");
  EXPECT_TRUE(shows(at(3002), "Image_Level_bg"));
}

TEST_F(BuildingTest, aCancelledUpgradeLeavesTheBuildingAsItWas) {
  enterCity(city9);
  buildingObj& building = upgrade(barrack, 10811, 400);
  receive(MsgType::CITY_BUILDING_CANCEL, R"({"bid": 3001})");
  EXPECT_EQ(building.getState(), BUILD_STATE_NORMAL);
  EXPECT_FALSE(shows(building, "levelupLayer"));
  EXPECT_EQ(textIn(building, "level"), "10");
}

TEST_F(BuildingTest, oneButtonServesWhatIsMostUrgent) {
  enterCity(city9);
  // Makes the player a member of an alliance, without which there is nobody to ask for help.
  change(allianceState()).familyUid = 7;
  // One second more than the free 300, so the button first asks the alliance. It hides once asked,
  // and comes back a second later for the free finish.
  buildingObj& building = upgrade(barrack, 10811, 301);
  tap(building.widget("Button_help"));
  EXPECT_TRUE(hasSent(MsgType::FAMILY_HELP));
  EXPECT_FALSE(shows(building, "Button_help"));

  stage.skip(1);
  tap(building.widget("Button_help"));
  EXPECT_TRUE(hasSent(MsgType::CITY_QUICK_FREE));
  receive(MsgType::ERROR_ALERT);  // refused: the player may try again
  // Without this the check below would be met by the first order.
  sent.clear();
  tap(building.widget("Button_help"));
  EXPECT_TRUE(hasSent(MsgType::CITY_QUICK_FREE));
}

TEST_F(BuildingTest, taxesWaitUntilNothingElseIsToBeDone) {
  enterCity(city9);
  // The tax button has to be unlocked before the taxes of the message count for anything.
  change(taskState()).newBtnIDs.insert(BTN_ID_TAX);
  receive(MsgType::CITY_TAX_INFO, R"({"maxCount": 3, "newFreeCount": 1, "newPayCount": 1})");
  at(centre).updateTaxBtn();
  EXPECT_TRUE(shows(at(centre), "btn_tax"));
  EXPECT_FALSE(at(centre).widget<Button>("btn_tax").picture().empty());
  // Another button takes the place of the taxes, and they return when it goes. Two of three
  // collections are used, so there is still one to offer.
  at(centre).showCaptiveBtn();
  EXPECT_FALSE(shows(at(centre), "btn_tax"));
  at(centre).hideCaptiveBtn();
  EXPECT_TRUE(shows(at(centre), "btn_tax"));
  at(barrack).updateTaxBtn();
  EXPECT_FALSE(shows(at(barrack), "btn_tax"));
}

TEST_F(BuildingTest, optionsAreSentOrRefused) {
  enterCity(city9);
  struct Case {
    int64_t plot;
    std::string_view option;
    MsgType command;
    bool goes;
  };
  // Each case names an option, the message it would send and whether this city lets it go. The
  // unknown option is tried against the message that the case before it really sent, so it also
  // shows that sent was emptied in between.
  for (auto [plot, option, command, goes] :
       {Case{barrack, BTN_TRAIN, MsgType::CITY_P_SOLDIER_VIEW, true},
        Case{gate, BTN_BUILD2, MsgType::CITY_P_SOLDIER_VIEW, false},
        Case{centre, BTN_EXPEDITION, MsgType::CROSS_SEVER_PROMOTION_LIST, false},
        Case{centre, BTN_HORSE, MsgType::GET_PACKAGE, false},
        Case{centre, BTN_SAILING, MsgType::MSG_SHIP_EXPEDITION_INIT, false},
        Case{centre, BTN_BOATPVP, MsgType::MSG_SHIP_REFIT_ENTER_PVP, false},
        Case{centre, BTN_TAX, MsgType::CITY_TAX_INFO, true},
        Case{centre, "unknown", MsgType::CITY_TAX_INFO, false}}) {
    sent.clear();
    at(plot).handleOpt(option);
    EXPECT_EQ(hasSent(command), goes) << option;
  }
  // The same option went through in the first case; while the barrack is being upgraded it is
  // refused.
  upgrade(barrack, 10811, 400).handleOpt(BTN_TRAIN);
  EXPECT_FALSE(hasSent(MsgType::CITY_P_SOLDIER_VIEW));
}

}  // namespace
