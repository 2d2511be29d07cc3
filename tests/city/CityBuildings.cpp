/*
 * Plays server messages into an open city and checks what its buildings then show: their state,
 * their widgets, their pictures and their place on the screen. Every test first fills the city
 * through enterCity or enterRichCity, because buildings() reaches into the city that is open.
 * After that receive delivers a message as the server would, and the test looks up the building by
 * its plot and reads it. The tests about the world map put hideCity and showCity around a message,
 * so that it arrives while the city is out of sight.
 */
#include "city/CityBuildings.h"

#include "city/buildings/buildingObj.h"
#include "city/mapLayer.h"
#include "model/state/buildings.h"
#include "tests/city/CityStage.h"

namespace {

constexpr auto smallTown = R"([{"index": 4001, "defId": 10105}, {"index": 10001, "defId": 10201}])";

class Buildings : public CityTest {
 protected:
  CityBuildings& buildings() { return city().part<CityBuildings>(); }
  // A plot without a building reads as 0 here instead of ending the test run. Where it matters
  // that nothing stands there, the tests ask at() itself.
  int64_t stateAt(int64_t plot) {
    buildingObj* building = buildings().at(plot);
    return building ? building->getState() : 0;
  }
};

TEST_F(Buildings, everyBuildingStandsOnItsPlotOnce) {
  enterCity(smallTown);
  receive(MsgType::ROLE_DATELINE_DATA);  // builds the city again
  // Two plots were listed, so buildings left over from before the rebuilding would raise this
  // above 2.
  int count = 0;
  buildings().each([&](buildingObj& building) {
    count++;
    EXPECT_EQ(building.node().position(), buildings().getCroundworkById(building.getToftId())->position());
  });
  EXPECT_EQ(count, 2);
  // The search by type and the search by plot have to lead to the same object, also after the
  // rebuilding.
  EXPECT_EQ(buildings().ofType("center"), buildings().at(4001));
}

TEST_F(Buildings, aTakenCityShowsItUntilItIsFree) {
  enterCity(smallTown);
  // This reference is held over both messages, so the button has to stay the same node and only
  // change whether it is visible.
  const Node& button = buildings().at(4001)->widget("Button_help");
  receive(MsgType::FAMILY_CAPTIVE, R"({"uid": 7, "name": "Maren"})");
  EXPECT_TRUE(button.visible());
  receive(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS);
  EXPECT_FALSE(button.visible());
}

TEST_F(Buildings, anOrderedHouseIsBuiltGrowsAndMayBeCalledOff) {
  enterCity(smallTown);
  receive(MsgType::CITY_BUILDING_STRUCT,
          R"({"index": 10002, "defId": 10201, "countdown": 20000, "farmer": 1})");
  EXPECT_EQ(stateAt(10002), BUILD_STATE_STRUCT);
  receive(MsgType::CITY_BUILDING_STRUCT_FINISH, R"({"index": 10002, "defId": 10201, "addFarmer": 4})");
  EXPECT_EQ(stateAt(10002), BUILD_STATE_NORMAL);
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 10002, "defId": 10202, "countdown": 20000, "farmer": 1})");
  EXPECT_EQ(stateAt(10002), BUILD_STATE_UPLEVEL);
  // The same message has two outcomes. Plot 10002 held a finished house before the upgrade, so it
  // falls back to normal; plot 10003 further down was still being built, so its building goes away
  // altogether. The plot is called "bid" here and "index" in the orders.
  receive(MsgType::CITY_BUILDING_CANCEL, R"({"bid": 10002})");
  EXPECT_EQ(stateAt(10002), BUILD_STATE_NORMAL);
  receive(MsgType::CITY_BUILDING_STRUCT,
          R"({"index": 10003, "defId": 10201, "countdown": 20000, "farmer": 1})");
  receive(MsgType::CITY_BUILDING_CANCEL, R"({"bid": 10003})");
  EXPECT_FALSE(buildings().at(10003));
}

TEST_F(Buildings, freePlotsFitTheSizeOfTheBuilding) {
  enterCity(smallTown);
  // Takes the row of a building in the configuration and gives the plot where it could stand, or 0
  // if there is none. With 10001 taken, a second 10201 gets 10002.
  auto plotFor = [&](int defId) {
    return buildings().findFreeGwork(cfgStore().row(CfgType::BUILDING, defId));
  };
  EXPECT_EQ(plotFor(10201), 10002);  // any small one
  EXPECT_EQ(plotFor(11801), 4002);   // its own place
  EXPECT_EQ(plotFor(10101), 0);      // where the town centre stands
}

TEST_F(Buildings, allTowersEnterANewAgeTogether) {
  enterCity(R"([{"index": 4001, "defId": 10108}, {"index": 1001, "defId": 10708}])");
  // The cast to a reference throws if the widget is no Image, so a wrong kind of node cannot pass
  // unnoticed.
  const auto pictureOf = [](Node& node) { return dynamic_cast<Image&>(node).picture(); };
  // Kept as a copy, because the same widget is asked again after the centre has changed from 10108
  // to 10109.
  const std::string before = pictureOf(city().widget("tower_1"));
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10109})");
  EXPECT_NE(pictureOf(city().widget("tower_1")), before);
  // The building on plot 1001 got no message of its own. Its picture and that of tower_2 still
  // have to agree after the centre's upgrade.
  EXPECT_EQ(pictureOf(city().widget("tower_2")), pictureOf(buildings().at(1001)->icon()));
}

TEST_F(Buildings, whatEndedBehindTheWorldMapHasEndedHere) {
  enterCity(smallTown);
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 10001, "defId": 10202, "countdown": 20000, "farmer": 1})");
  // The end of the upgrade arrives between hideCity and showCity, so the building has to be right
  // on return without having been on show for the message.
  hideCity();
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 10001, "defId": 10202})");
  showCity();  // whether or not the server has more to tell
  EXPECT_EQ(stateAt(10001), BUILD_STATE_NORMAL);
  // The state is asked before and after this message: refreshing must not bring back an upgrade
  // that has ended.
  receive(MsgType::ROLE_BUILD_DATA_RERESH);
  EXPECT_EQ(stateAt(10001), BUILD_STATE_NORMAL);
}

TEST_F(Buildings, researchThatEndedBehindTheWorldMapLeavesTheCollegeFree) {
  enterCity(R"([{"index": 4001, "defId": 10105}, {"index": 4004, "defId": 11304}])");
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150102, "countdown": 600000, "index": 4004})");
  EXPECT_EQ(stateAt(4004), BUILD_STATE_STUDY);
  EXPECT_TRUE(buildings().at(4004)->widget("levelupLayer").visible());
  // The order of the two states matters. The first round hides and shows the city while the
  // research runs, and the college has to stay busy; the second round ends the research for good.
  for (int64_t state : {BUILD_STATE_STUDY, BUILD_STATE_NORMAL}) {  // it still runs; it has ended
    hideCity();
    // This message names the research but not plot 4004, so the college has to be set free without
    // being named.
    if (state == BUILD_STATE_NORMAL) receive(MsgType::CITY_TECH_FINISH, R"({"defId": 150102})");
    showCity();
    receive(MsgType::ROLE_BUILD_DATA_RERESH);
    EXPECT_EQ(stateAt(4004), state);
  }
}

TEST_F(Buildings, whatIsTouchedIsWhatIsSeen) {
  enterRichCity();
  city().widget("btnPanel").setVisible(false);  // which covers what lies at the edge
  buildings().each([this](buildingObj& building) {
    // Touches are given in places on the screen, so each building is brought to the middle before
    // it is probed.
    city().maplayer().centerOnNode(building.node());
    const Node& icon = building.icon();
    int seen = 0, touched = 0;
    // Lays a grid of 20 by 20 points over the icon, each in the middle of its cell. The remainder
    // gives the column and the whole division the row: i = 43 is column 3, row 2, which lies at
    // 3.5/20 of the width and 2.5/20 of the height.
    for (int i = 0; i < 400; i++) {
      const Vec2 at =
          icon.toScreen({icon.size().width * (i % 20 + 0.5) / 20, icon.size().height * (i / 20 + 0.5) / 20});
      // Points of the rectangle that the icon does not cover count neither as seen nor as touched.
      if (!icon.covers(at)) continue;
      seen++;
      engine().touches.began(0, at);
      touched += engine().touches.holds(icon);
      // Every touch uses finger 0, so it is called off before the next point begins one. Being
      // cancelled, it is not completed as a tap either.
      engine().touches.cancelAll();
    }
    // The comparison is strict, so an icon of which no point is seen fails too, as 0 is not
    // greater than 0. With 250 points seen, at least 151 have to reach the building.
    EXPECT_GT(touched, seen * 0.6) << building.type() << " " << building.getToftId();  // the rest is covered
  });
}

TEST_F(Buildings, whoSignsInAgainStaysWhereHeLooks) {
  enterRichCity();
  // The node is asked for its place both before and after the new sign-in, so the building has to
  // live through it.
  const Node& hospital = buildings().at(3005)->node();
  city().maplayer().centerOnNode(buildings().at(3005)->node());
  // Measured on the screen and not on the map, so a map that scrolled away would show as a
  // difference.
  const Vec2 place = hospital.toScreen({});
  stage.mendLink();
  stage.wait(1);
  EXPECT_EQ(hospital.toScreen({}), place);
}

TEST_F(Buildings, theTownCentreBurnsWithTheCity) {
  enterCity(smallTown);
  // Refers to the living list of children, so each size() below counts anew. The usual number is
  // taken first, because the icon may have children before any fire.
  const auto& effects = buildings().at(4001)->icon().children();
  const size_t usual = effects.size();
  receive(MsgType::MSG_CITY_FIRE, R"({"show": true})");
  EXPECT_EQ(effects.size(), usual + 1);
  receive(MsgType::MSG_CITY_FIRE, R"({"show": false})");
  EXPECT_EQ(effects.size(), usual);
}

TEST_F(Buildings, messagesOfPlotsThatNobodyKnowsChangeNothing) {
  enterCity(smallTown);
  // One content serves all these types, as they name the plot differently: upgrades say "index",
  // for example, and training says "buildIndex".
  for (MsgType type :
       {MsgType::CITY_BUILDING_UPLEVEL, MsgType::CITY_BUILDING_UPLEVEL_FINISH, MsgType::WONDER_CHANGE,
        MsgType::WONDER_CHANGE_FINISH, MsgType::CITY_P_SOLDIER, MsgType::CITY_P_SOLDIER_FINISH,
        MsgType::CITY_P_REVERT_SOLDIER, MsgType::CITY_TECH_UPLEVEL, MsgType::CITY_BUILDING_STRUCT_FINISH})
    receive(type, R"({"index": 9999, "buildIndex": 9999, "bid": 9999, "defId": 1})");
  // The messages must neither fail on the missing building nor create one.
  EXPECT_FALSE(buildings().at(9999));
}

TEST_F(Buildings, helpIsOfferedUntilThePlayerHasLeftTheAlliance) {
  enterRichCity();
  receive(MsgType::CITY_BUILDING_STRUCT,
          R"({"index": 10012, "defId": 10201, "countdown": 900000, "farmer": 1})");
  const Node& button = buildings().at(10012)->widget("Button_help");
  // Leaving was refused, so the player is still a member and the offer stays.
  receive(MsgType::FAMILY_MEMBER_ESC, R"({"isSuccess": false})");
  EXPECT_TRUE(button.visible());
  receive(MsgType::MSG_FAMILY_INIT_MEMBER_LIST, R"({"list": [{"uid": 2}, {"uid": 3}]})");
  receive(MsgType::FAMILY_BE_KICK, R"({"uid": 3})");  // somebody else
  EXPECT_TRUE(button.visible());
  const Node& atCentre = buildings().at(4001)->widget("Button_help");
  // A second work, on the centre, shows that leaving takes the button from every building that
  // offered it, not just from the newest.
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 4001, "defId": 10116, "countdown": 900000, "farmer": 4})");
  receive(MsgType::FAMILY_HELP_LIST, R"({"help": [], "behelp": []})");  // nobody else needs any
  EXPECT_TRUE(atCentre.visible());
  receive(MsgType::FAMILY_MEMBER_ESC, R"({"isSuccess": true})");
  EXPECT_FALSE(button.visible());
  EXPECT_FALSE(atCentre.visible());
}

TEST_F(Buildings, aGiftStandsBesideWhatElseCanBeTapped) {
  enterRichCity();
  receive(MsgType::PACKAGE_UPDATE, R"({"id": 7, "status": 2})");
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 3009, "defId": 11710, "countdown": 20000, "farmer": 1})");
  // Brings the market into view before the taps on its two buttons.
  city().maplayer().centerOnNode(buildings().at(3009)->node());
  stage.wait(1.5);
  stage.shot("market");
  stage.tap("building[3009]/gainBtn");
  EXPECT_TRUE(stage.hasSent(MsgType::GET_PACKAGE));
  // With only 20 seconds left, the help button asks for the free finish and not for the alliance's
  // help. It has to be reachable beside the gift.
  stage.tap("building[3009]/Button_help");
  EXPECT_TRUE(stage.hasSent(MsgType::CITY_QUICK_FREE));
}

TEST_F(Buildings, whatIsFinishedOffersNoMoreHelp) {
  enterRichCity();
  receive(MsgType::CITY_BUILDING_STRUCT,
          R"({"index": 10012, "defId": 10201, "countdown": 20000, "farmer": 1})");
  Node& button = buildings().at(10012)->widget("Button_help");
  stage.wait(1.5);
  // Without this check the last one would also pass for a button that had never appeared.
  EXPECT_TRUE(button.visible());
  receive(MsgType::CITY_BUILDING_STRUCT_FINISH, R"({"index": 10012, "defId": 10201, "farmer": 0})");
  EXPECT_FALSE(button.visible());
}

}  // namespace
