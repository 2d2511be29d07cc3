/*
 * Hands task goals, strings of a kind, a colon and optional arguments, to goToTask and checks
 * where the player ends up: at an open window, at a button under the guide's hand, or in front of
 * a building. The fixture enters a rich city, and its go helper clears what the previous goal left
 * before it starts the next. Where a window depends on the server, the test checks the request,
 * plays the answer with receive and then lets the stage run. The same goal can lead elsewhere in
 * the city, on the map and in a new city, so the scene a test has reached matters.
 */
#include <fmt/format.h>

#include "city/ResourceSpots.h"
#include "city/resMoudle.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "model/state/buildings.h"
#include "protocol/codes.h"
#include "shell/sceneChanges.h"
#include "task/task.h"
#include "tests/city/CityStage.h"
#include "tests/newestTip.h"

namespace {

class Ways : public CityTest {
 protected:
  Ways() {
    answerSceneChanges();
    enterRichCity();
  }
  // Windows, the hint and the recorded messages of the previous goal go first, so that a later
  // shows, handIsAt or hasSent speaks of this goal alone. This is what lets a test run a whole
  // table of goals in one city.
  void go(const char* place) {
    winMgr::removeAllWindows();
    if (guideView* hint = guideView::current()) hint->close();
    sent.clear();
    goToTask(Value::table({{"comConType", place}}));
    stage.wait(2);
  }
  // Takes the origin of the finger in screen coordinates and asks whether the button covers that
  // point. Without a hand the result is false; with one, the button has to exist, as it is used
  // directly.
  bool handIsAt(std::string_view button) {
    const Node* hand = stage.find("guideView/finger");
    return hand && stage.find(button)->covers(hand->toScreen({}));
  }
  // Looks at the node's origin, not its whole area: x must lie strictly between 240 and 1040 and y
  // between 110 and 610. A node at (1040, 360) is already out of view.
  bool isInView(const Node& node) {
    const Vec2 at = node.toScreen(Vec2{});
    return std::abs(at.x - 640) < 400 && std::abs(at.y - 360) < 250;
  }
};

TEST_F(Ways, everyGoalLeadsToWhatHelps) {
  struct Case {
    const char *place, *shown;
    MsgType answer = MsgType::PING;  // the window waits for
    const char* content = "{}";
  };
  // The first entry names Case because the type of the list is deduced from it; the entries in
  // plain braces are then converted to it.
  for (const Case& c :
       {Case{"creBuilding:house|99", "buildShopView"},
        {"farmerAllot:", "allotLayer"},
        {"dailyTech:", "techView"},
        {"studyTech:college|1,150501|2,250201", "techView"},
        {"upTech:blacksmith|1,601", "techView"},
        {"upBuilding:college", "buildLevelUpLayer"},
        {"upBuildNum:college|20|1", "buildLevelUpLayer"},
        {"dailyBuilding:", "buildLevelUpLayer"},
        {"relicSearch:", "buildingOptMenuLayer"},
        {"relicComp:", "buildingOptMenuLayer"},
        {"taxation:", "buildingOptMenuLayer"},
        {"itemUse:301", "backpackView"},
        {"itemUse:104", "useToolsView"},
        {"readReport:", "mailview", MsgType::ROLE_MAIL_INFO, R"({"type": 3})"},
        {"integralWheel:", "promotionView", MsgType::ACTIVITY_LIST},
        {"joinUnions:", "allianceview", MsgType::FAMILY_INIT},
        {"unionHelp:", "allianceHelpView", MsgType::FAMILY_HELP_LIST},
        {"tradeArmy:any", "trainLayer", MsgType::CITY_P_SOLDIER_VIEW, R"({"bindex": 3001})"},
        {"soldierUpLevel:barrack|101", "trainLayer", MsgType::CITY_P_SOLDIER_VIEW, R"({"bindex": 3001})"},
        {"help:", "treatView", MsgType::CITY_P_REVERT_SOLDIER_VIEW,
         R"({"bid": 3005, "list": [{"defId": 101, "num": 9}]})"},
        {"compose:", "archLayer", MsgType::BOOK_INIT}}) {
    go(c.place);
    // PING stands for "no answer needed" here. For other types the request is checked first, since
    // go has emptied the list of sent messages, and the window gets half a second after the
    // answer.
    if (c.answer != MsgType::PING) {
      EXPECT_TRUE(hasSent(c.answer)) << c.place;
      receive(c.answer, c.content);
      stage.wait(0.5);
    }
    EXPECT_TRUE(stage.shows(c.shown)) << c.place;
  }
  for (const char* place : {"battleByRoad:", "buildStation:", "capLand:", "detect:", "dig:", "event:",
                            "pillage:", "pvpCenterVic:", "pvpDefVic:", "pvpKillNum:"}) {
    go(place);
    EXPECT_TRUE(handIsAt("battleBtn")) << place;
  }
  // An unknown kind opens nothing. As go has closed the windows before, one that is open now would
  // come from this goal.
  go("nowhere:in particular");
  EXPECT_FALSE(winMgr::isAnyOpen());
}

TEST_F(Ways, theCityTurnsToWhatCanBeGathered) {
  const auto& spots = city().part<ResourceSpots>().resMoudles();
  const auto idle = std::ranges::find_if(spots, [](auto& entry) { return entry.second->optBtn.visible(); });
  // Stops the test if no spot shows its button, because the iterator is dereferenced below.
  ASSERT_NE(idle, spots.end());
  go("collect:");
  EXPECT_TRUE(isInView(idle->second->node()));
  go("gather:");
  // Without an id the goal names no resource, so one of these three in view is enough. With an id,
  // as below, it has to be a certain building.
  EXPECT_TRUE(std::ranges::any_of(std::array{"food", "lumber", "stone"},
                                  [&](auto type) { return isInView(*findBuildingModule(type)); }));
  for (const auto& [goal, type] : {std::pair{"gather:9001", "food"}, {"gather:9002", "lumber"}}) {
    go(goal);
    EXPECT_TRUE(isInView(*findBuildingModule(type))) << goal;
  }
}

TEST_F(Ways, whatIsBeingBuiltIsNotOfferedAgain) {
  const int64_t houses = buildingState().buildingTypeNum[BUILDING_TYPE_HOUSE].toInt();
  // Asks for one house more than the city counts: with 4 houses it is "creBuilding:house|5". The
  // same text is used twice, so the building message between the two calls is what makes the
  // difference.
  const std::string oneMore = "creBuilding:house|" + std::to_string(houses + 1);
  go(oneMore.c_str());
  EXPECT_TRUE(stage.shows("buildShopView"));
  receive(MsgType::CITY_BUILDING_STRUCT,
          R"({"index": 10016, "defId": 10201, "countdown": 90000, "farmer": 1})");
  go(oneMore.c_str());
  EXPECT_FALSE(stage.shows("buildShopView"));
}

TEST_F(Ways, someLeadOverTheMap) {
  // In the city capLand: and event: just put the hand on battleBtn, as the first test shows. Here
  // they follow explore:, when the player is already on the map.
  for (const auto& [place, page] :
       {std::pair{"explore:", 1}, {"relicFight:", 2}, {"capLand:", 3}, {"event:", 9}}) {
    go(place);
    // The change to the map takes time, so this asks every half second, up to 10 seconds, and goes
    // on as soon as the request is out.
    for (int i = 0; i < 20 && !hasSent(MsgType::MSG_RUNE_FIND_GUARD_INIT); ++i) stage.wait(0.5);
    receive(MsgType::MSG_RUNE_FIND_GUARD_INIT, R"({"types": [1, 8], "runeLv": 6})");
    stage.wait(0.5);
    EXPECT_TRUE(stage.shows("find_rune_boos")) << place;
    stage.shot(place);
  }
  // The checks below need the map: in the city gather: turns to a building, and the other two
  // point at battleBtn.
  EXPECT_EQ(user().curSceneId, SCENE_WORLD);
  go("gather:");
  EXPECT_TRUE(handIsAt("homeBtn"));
  go("battleByRoad:");
  EXPECT_TRUE(handIsAt("fortBtn"));
  go("pvpDefVic:");
  EXPECT_FALSE(stage.shows("guideView"));  // nothing there helps
  EXPECT_EQ(newestTip(stage), "Your city has to be attacked first. Soldiers who are at home defend it.");
}

TEST_F(Ways, onTheMapSomeLeadToOwnLandOrToTheNearestRival) {
  go("explore:");
  for (int i = 0; i < 20 && !hasSent(MsgType::MSG_RUNE_FIND_GUARD_INIT); ++i) stage.wait(0.5);
  const Tile home = user().majorCityCrood;
  // Doubled braces are literal ones for fmt. Two tiles belong to the player, at 2 and 1 steps from
  // home, and the nearer one carries an eventId; the third, 6 steps away, has another uid.
  const std::string around = fmt::format(
      R"({{"plist": [{{"x": {}, "y": {}, "type": 0, "uid": {}, "state": 2}},
                     {{"x": {}, "y": {}, "type": 0, "uid": {}, "state": 2, "eventId": 1}},
                     {{"x": {}, "y": {}, "type": 100, "uid": 7, "state": 1}}]}})",
      home.x + 2, home.y, user().uid, home.x + 1, home.y, user().uid, home.x + 6, home.y);
  for (const auto& [place, button, caption] : {std::tuple{"dig:", "Button_Eexplore", "Dig"},
                                               {"buildStation:", "Button_Fort", "Build"},
                                               {"pvpCenterVic:", "Button_Spy", "Scout"}}) {
    receive(MsgType::WORLD_MAP_VIEW, around);
    go(place);
    receive(MsgType::WORLD_MAP_VIEW, around);
    stage.wait(1);
    EXPECT_EQ(stage.text(fmt::format("mapOptMenuLayer/{}/caption", button)), caption) << place;
  }
}

TEST_F(CityTest, soldiersArePromotedOnceTheirBuildingKnowsTwoKinds) {
  enterCity(R"([{"index": 4001, "defId": 10105}, {"index": 3001, "defId": 10803}])");
  // In the rich city a soldierUpLevel goal ends in trainLayer. With these two buildings it has to
  // end at the upgrade window instead.
  goToTask(Value::table({{"comConType", "soldierUpLevel:any"}}));
  stage.wait(1);
  EXPECT_TRUE(stage.shows("buildLevelUpLayer"));
}

TEST_F(Ways, aStudyIsPointedAtInTheTreeOfOnesCulture) {
  go("studyTech:college|1,150501|2,250201");
  EXPECT_TRUE(handIsAt("tech_505"));
}

TEST_F(CityTest, inANewCityGoalsLeadToWhatComesFirst) {
  enterCity();
  for (const auto& [goal, window] : {std::pair{"relicSearch:", "runeSearch"},  // needs none
                                     {"relicFight:", "buildShopView"},
                                     {"dailyTech:", "buildShopView"},
                                     {"tradeArmy:any", "buildShopView"},
                                     {"gather:9002", "buildShopView"},
                                     {"itemUse:101", "backpackView"}}) {  // nothing is under way
    // Several goals in a row expect buildShopView, so a window left open by one would satisfy the
    // check of the next.
    winMgr::removeAllWindows();
    goToTask(Value::table({{"comConType", goal}}));
    receive(MsgType::RUNE_SEARCH_LEFT_LIST);
    stage.wait(1);
    EXPECT_TRUE(stage.shows(window)) << goal;
  }
}

}  // namespace
