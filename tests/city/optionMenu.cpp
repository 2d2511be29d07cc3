/*
 * Opens the menu of buttons that belongs to a building or a resource spot, and checks which
 * buttons it has, where they lie and what they do. The tests find it in one window,
 * buildingOptMenuLayer, which another building's menu takes over. menuOf() closes it, opens it for
 * a plot and lists the button names, so that each list shows the state after the latest messages.
 * Other tests keep the menu open and watch it follow taps and messages.
 */
#include "city/buildings/optionMenu.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/ResourceSpots.h"
#include "city/buildings/buildingObj.h"
#include "city/mapLayer.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "tests/city/CityStage.h"

namespace {

class OptionMenuTest : public CityTest {
 protected:
  buildingObj& building(int64_t plot) { return *city().part<CityBuildings>().at(plot); }
  /// Opens the menu anew and lists its buttons from left to right.
  std::string menuOf(int64_t plot, std::string_view guideButton = "") {
    // Makes sure that the buttons listed come from a menu built for the present state.
    closeBuildingMenu();
    building(plot).showOptMenu(guideButton);
    stage.wait(0.3);
    std::string options;
    for (const auto& button : winMgr::getWindow("buildingOptMenuLayer")->find("menus")->children())
      options += (options.empty() ? "" : ",") + button->name();
    return options;
  }
  // Looks in the menu that is open now, so the option has to be among its buttons.
  static bool isRinged(const char* option) {
    return winMgr::getWindow("buildingOptMenuLayer")->find(option)->find("buttonAni")->visible();
  }
};

constexpr int64_t centre = 4001, barrack = 3001, house = 10001, farm = 20001, tower = 1001, market = 3009,
                  workshop = 4003, altar = 3007;

TEST_F(OptionMenuTest, whatABuildingDoesDecidesWhatItOffers) {
  // The last two digits of defId are the level: 10110 is the centre at level 10, 10230 the house
  // at 30.
  enterCity(
      R"([{"index": 4001, "defId": 10110}, {"index": 3001, "defId": 10803}, {"index": 10001, "defId": 10230},
                {"index": 20001, "defId": 10302}, {"index": 1001, "defId": 10703}, {"index": 3009, "defId": 11503},
                {"index": 4003, "defId": 11103}, {"index": 3007, "defId": 12003}])");
  // Without this id the centre has no tax button. The guided menu two lines below brings it in,
  // and it is still there in the list after that.
  change(taskState()).newBtnIDs.erase(BTN_ID_TAX);
  EXPECT_EQ(menuOf(centre), "info,upgrade,guard,cloth");
  EXPECT_EQ(menuOf(centre, BTN_UPGRADE), "info,upgrade,tax,guard,cloth");  // the tutorial explains taxes
  EXPECT_TRUE(isRinged("upgrade"));
  EXPECT_EQ(menuOf(house), "info");  // at its highest level
  EXPECT_EQ(menuOf(barrack), "info,upgrade,train,inbuilding");

  // Takes seconds and sends milliseconds.
  const auto upgrade = [this](int64_t plot, int64_t defId, int seconds) {
    receive(MsgType::CITY_BUILDING_UPLEVEL,
            fmt::format(R"({{"index": {}, "defId": {}, "countdown": {}}})", plot, defId, seconds * 1000));
  };
  upgrade(centre, 10111, 3600);
  upgrade(market, 11504, 3600);
  // 100 seconds are short enough to be free, so the altar gets no faster button, unlike the two
  // upgrades that take an hour.
  upgrade(altar, 12004, 100);
  EXPECT_EQ(menuOf(centre), "info,tax,faster,guard,cloth,inbuilding");
  // The upgrade leads to 10111, but the name keeps the level that stands until it is finished.
  // This reads the centre's menu, so it must come before the next menuOf().
  EXPECT_EQ(stage.text("buildingOptMenuLayer/buildName"), "Town Centre Lv.10");
  EXPECT_EQ(menuOf(market), "info,horse,shop,faster,inbuilding");
  EXPECT_EQ(menuOf(altar), "info,altar,trait,inbuilding");  // can be finished for free

  // The same message starts work at both plots, yet the button is train2 at the workshop and train
  // at the barrack. The barrack loses upgrade and gains faster while it works.
  for (const int64_t plot : {workshop, barrack})
    receive(MsgType::CITY_P_SOLDIER,
            fmt::format(R"({{"buildIndex": {}, "defId": 101, "num": 50, "time": 10000}})", plot));
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150102, "countdown": 600000, "index": 1001})");
  EXPECT_EQ(menuOf(workshop), "info,faster,train2,inbuilding");
  EXPECT_EQ(menuOf(barrack), "info,faster,train,inbuilding");
  EXPECT_EQ(menuOf(tower), "info,faster,log,war,study");
  // Calls the handler as the button would, without a tap.
  building(tower).handleOpt(BTN_STUDY);
  EXPECT_TRUE(stage.shows("convergeView"));  // its flags
}

TEST_F(OptionMenuTest, allButtonsAreOnTheScreenAndApartWhereverTheBuildingIs) {
  enterRichCity();
  const Rect screen{{}, me::screenSize()};
  city().part<CityBuildings>().each([&](buildingObj& one) {
    // Buildings near the map's edge cannot reach the middle, as the map stops there, so their
    // menus open close to the edge of the screen.
    city().maplayer().centerOnNode(one.node());
    menuOf(one.getToftId());
    const auto& buttons = winMgr::getWindow("buildingOptMenuLayer")->find("menus")->children();
    double before = 0;
    for (const auto& button : buttons) {
      const Size size = button->size();
      const Vec2 low = button->toScreen({0, 0}), high = button->toScreen({size.width, size.height});
      // Two opposite corners inside the screen mean that the whole button is inside.
      EXPECT_TRUE(screen.contains(low) && screen.contains(high)) << one.getToftId() << " " << button->name();
      EXPECT_GE(low.x, before) << one.getToftId() << " " << button->name();
      // Neighbours may overlap by a tenth of the width: after a button 100 wide at 200, the next
      // may start at 290. This counts on the buttons being in order from left to right.
      before = low.x + size.width * 0.9;
    }
  });
}

TEST_F(OptionMenuTest, theBuildingShinesWhileItsMenuIsOpen) {
  enterCity(R"([{"index": 4001, "defId": 10103}, {"index": 3001, "defId": 10803}])");
  stage.tap("mainCity/building[4001]/icon");
  stage.wait(0.5);
  Node* menu = winMgr::getWindow("buildingOptMenuLayer");
  ASSERT_TRUE(menu);
  EXPECT_TRUE(building(centre).icon().acting());
  stage.tap("mainCity/building[4001]/icon");
  stage.wait(0.5);
  // Tapping the same building again keeps the very same window instead of building a new one.
  EXPECT_EQ(winMgr::getWindow("buildingOptMenuLayer"), menu);

  openBuildingMenu(building(barrack));
  EXPECT_FALSE(building(centre).icon().acting());
  // The shine changes the colour, so stopping it has to put the plain colour back, at whatever
  // point it was broken off.
  EXPECT_EQ(building(centre).icon().color(), Color{});
  // Hiding the menu by request must end the shine as well as close the window.
  host().ask(Ask::hideMenu);
  EXPECT_FALSE(building(barrack).icon().acting());
  EXPECT_FALSE(winMgr::getWindow("buildingOptMenuLayer"));
}

TEST_F(OptionMenuTest, ofTwoBuildingsTheOneTappedLastOpensIts) {
  enterCity(
      R"([{"index": 4001, "defId": 10103}, {"index": 4002, "defId": 11803}, {"index": 3001, "defId": 10803}])");
  city().maplayer().centerOnNode(building(4002).node());
  city().widget("btnPanel").setVisible(false);  // which covers what lies at the edge
  stage.tap("mainCity/building[4001]/icon");
  // There is no wait between the taps, so the second comes before the first has had time to open
  // its menu. Only the castle's may appear, and the centre must not go on shining.
  stage.tap("mainCity/building[4002]/icon");
  stage.wait(1);
  EXPECT_EQ(stage.text("buildingOptMenuLayer/buildName"), "Castle Lv.3");
  EXPECT_FALSE(building(centre).icon().acting());
}

TEST_F(OptionMenuTest, theCaravanSaysWhereItIs) {
  enterCity(R"([{"index": 3009, "defId": 11503}])");
  // Reads the label from the open menu, so the menu must survive each message and the tap on the
  // closed caravan.
  const auto shown = [this] {
    return dynamic_cast<Button*>(stage.find("buildingOptMenuLayer/horse"))->title();
  };
  const auto caravan = [&](const char* content) {
    receive(MsgType::PACKAGE_UPDATE, content);
    return shown();
  };
  menuOf(market);
  EXPECT_EQ(caravan(R"({"id": 7, "status": 0})"), "");
  // times is what is left in milliseconds: 90000 is 1:30. The label then counts down without
  // further messages.
  EXPECT_EQ(caravan(R"({"id": 7, "status": 1, "times": 90000})"), "0:01:30");
  stage.skip(30);
  EXPECT_EQ(shown(), "0:01:00");
  EXPECT_EQ(caravan(R"({"id": 7, "status": 3})"), "Closed");
  // A tap with status 3 only gives a tip. It takes status 2 for the same button to send
  // GET_PACKAGE.
  stage.tap("buildingOptMenuLayer/horse");
  EXPECT_EQ(stage.text("tip"), "The caravan has not arrived yet.");
  EXPECT_EQ(caravan(R"({"id": 7, "status": 2})"), "Arrived");
  stage.tap("buildingOptMenuLayer/horse");
  EXPECT_TRUE(hasSent(MsgType::GET_PACKAGE));
}

TEST_F(OptionMenuTest, aSpotIsWorkedFromItsMenu) {
  enterCity();
  // Leaves all 10 workers idle, more than the 3 that the orchard needs.
  receive(MsgType::CITY_UPDATE, R"({"workFarmer": 0, "farmer": 10})");
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE, R"({"list": [{"defId": 1, "place": 9001, "work": 1}]})");
  // Used only to bring the spot into the middle. The empty list below takes this spot away, so the
  // reference must not be used after that.
  resMoudle& spot = *city().part<ResourceSpots>().resMoudles().at(9001);
  city().maplayer().centerOnNode(spot.node());
  stage.tap("resMoudle/icon");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("buildingOptMenuLayer/buildName"), "Orchard");
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE, R"({"list": []})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("buildingOptMenuLayer")) << "the spot has vanished";
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE, R"({"list": [{"defId": 1, "place": 9001, "work": 1}]})");
  stage.tap("resMoudle/icon");
  stage.wait(0.5);
  // Ordering the work closes the menu as well, without waiting for a reply.
  stage.tap("buildingOptMenuLayer/gather");
  EXPECT_TRUE(hasSent(MsgType::CITY_RAND_RESOURCE));
  EXPECT_FALSE(stage.shows("buildingOptMenuLayer"));
}

}  // namespace
