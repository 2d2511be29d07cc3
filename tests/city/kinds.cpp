/*
 * Puts single city buildings through server messages and passing time, then checks what their
 * widgets show and which requests go out. A test calls stand() to rebuild one building from the
 * player's state, so edits made with change() must come before it if the building reads them when
 * it is put up. Then receive() delivers messages and stage.skip() moves the clock, while offers(),
 * info() and share() read the labels and the button. Requests to the server gather in sent. Times
 * in the messages are milliseconds, while the stage counts seconds.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/mapLayer.h"
#include "engine/ui/Bar.h"
#include "model/PlayerData.h"
#include "model/state/buildings.h"
#include "model/state/soldiers.h"
#include "tests/city/CityStage.h"

namespace {

class KindsTest : public CityTest {
 protected:
  KindsTest() {
    // index is the plot and defId the row for the building's kind and level. A plot that a test
    // hands to stand() must be listed here, or there is no building to dereference. The college
    // starts with 2 farmers, which the research test later raises to 10.
    enterCity(R"([
        {"index": 3001, "defId": 10803, "farmer": 1}, {"index": 5001, "defId": 10603},
        {"index": 20001, "defId": 10302}, {"index": 200001, "defId": 10403}, {"index": 2001, "defId": 10503},
        {"index": 4004, "defId": 11304, "farmer": 2}, {"index": 1001, "defId": 10703},
        {"index": 3005, "defId": 11403}, {"index": 3009, "defId": 11503}, {"index": 3008, "defId": 11703}])");
  }
  /// The building, put up anew from the player's state, in the middle of the screen.
  buildingObj& stand(int64_t plot) {
    // The old building has to go first: the message then puts up the one that is missing, reading
    // the state as it is now. A reference taken before this call belongs to the old building.
    auto& buildings = city().part<CityBuildings>();
    buildings.removeBuilding(plot);
    receive(MsgType::ROLE_DATELINE_DATA);
    buildingObj& building = *buildings.at(plot);
    // Taps go by screen coordinates, so the building must lie on the screen before tapGain() can
    // hit its button.
    city().maplayer().centerOnNode(building.node());
    stage.wait(0.2);
    return building;
  }
  void tapGain(buildingObj& building) {
    // Taps the place where the button is without asking whether it is shown; a test that cares
    // about that checks offers() itself.
    Node& button = building.widget("gainBtn");
    stage.tap(button.toScreen({button.size().width / 2, button.size().height / 2}));
  }
  static bool offers(buildingObj& building) { return building.widget("gainBtn").visible(); }
  // What this label says depends on the kind: "Militia x1,200" at the barrack, but the time left,
  // such as "0:01:15", at the abbey.
  static std::string info(buildingObj& building) { return building.widget<Text>("fInfo").text(); }
  static std::string share(buildingObj& building) { return building.widget<Text>("fInfo_num").text(); }
};

// A plot is a group times 1000 plus a number within it, so 3001 is number 1 of group 3. The
// barrack, abbey, monk and market share that group although they are different buildings.
constexpr int64_t barrack = 3001, gate = 5001, farm = 20001, lumberCamp = 200001, quarry = 2001,
                  college = 4004, tower = 1001, abbey = 3005, market = 3009, monk = 3008;

// ---------------------------------------------------------------- harvest

TEST_F(KindsTest, aSmallFarmNeedsAMinuteAndALargeOneHalf) {
  buildingObj &small = stand(farm), &large = stand(quarry);
  // 29 seconds fall short of the half minute and 31 pass it. The 0.2 seconds that stand() waits
  // fit into the margin.
  stage.skip(29);
  EXPECT_FALSE(offers(large));
  stage.skip(2);
  EXPECT_TRUE(offers(large));
  // Without the new start, small would already have 31 seconds behind it, and 58 more would take
  // it past its minute.
  small.showGainBtn();  // begins anew
  stage.skip(58);
  EXPECT_FALSE(offers(small));
  stage.skip(3);
  EXPECT_TRUE(offers(small));
}

TEST_F(KindsTest, whatWasMadeBeforeWaitsAtOnce) {
  // Has to be set before stand(), as the offer must be there at once, with no time skipped.
  change(buildingState()).building[farm]->data = 500;
  buildingObj& building = stand(farm);
  EXPECT_TRUE(offers(building));
  receive(MsgType::CITY_GET_RESOURCE, R"({"list": [{"index": 20001, "kind": 1, "data": 500}]})");
  EXPECT_FALSE(offers(building));
}

TEST_F(KindsTest, aTapHarvestsAndEmptiesTheStore) {
  struct Case {
    int64_t plot;
    const char* type;
    // True where the tap alone leaves the button up; it then goes with collectResource().
    bool staysUntilReply;
  };
  for (auto [plot, type, stays] :
       {Case{farm, "food", false}, {lumberCamp, "lumber", true}, {quarry, "stone", false}}) {
    buildingObj& building = stand(plot);
    stage.skip(61);
    // Marks the store as full, so that the check after the tap can tell that harvesting takes the
    // mark away again.
    change(user()).resource_full_building.insert(type);
    tapGain(building);
    ASSERT_TRUE(hasSent(MsgType::CITY_GET_RESOURCE)) << type;
    EXPECT_EQ(sent.back().c["index"].toInt(), plot);
    EXPECT_FALSE(user().resource_full_building.contains(type));
    EXPECT_EQ(offers(building), stays) << type;

    bool done = false;
    // The callback must have run by the time the call returns, as no frame passes before done is
    // checked.
    building.collectResource([&] { done = true; });
    EXPECT_TRUE(done);
    EXPECT_FALSE(offers(building));
    // Collecting starts the wait anew, and 61 seconds are enough for the small kinds as well as
    // the large.
    stage.skip(61);
    EXPECT_TRUE(offers(building));
    building.node().remove();
    // Otherwise the request of this plot would still be in the list when the next plot is checked.
    sent.clear();
  }
}

TEST_F(KindsTest, nothingIsOfferedDuringAnUpgrade) {
  buildingObj& building = stand(quarry);
  // 900000 ms are 15 minutes, so the upgrade is still running after the 61 seconds skipped below.
  receive(MsgType::CITY_BUILDING_UPLEVEL, R"({"index": 2001, "defId": 10504, "countdown": 900000})");
  // Collecting with an empty callback must be accepted, and must not start the wait for the button
  // while the upgrade runs.
  building.collectResource({});
  stage.skip(61);
  EXPECT_FALSE(offers(building));
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 2001, "defId": 10504})");
  // The quarry is of the large kind, so half a minute after the upgrade is enough.
  stage.skip(31);
  EXPECT_TRUE(offers(building));
}

// ---------------------------------------------------------------- soldiers

TEST_F(KindsTest, theBarShowsOneSoldierAfterTheOther) {
  buildingObj& building = stand(barrack);
  // ptime is the part of time already spent on the present soldier: 5000 of 20000 is 25%, and 10
  // seconds later 15000 of 20000 is 75%.
  receive(MsgType::CITY_P_SOLDIER,
          R"({"buildIndex": 3001, "defId": 101, "num": 1200, "time": 20000, "ptime": 5000})");
  EXPECT_EQ(building.getState(), BUILD_STATE_TRAIN);
  EXPECT_EQ(info(building), "Militia x1,200");
  EXPECT_EQ(share(building), "25%");
  stage.skip(10);
  EXPECT_EQ(share(building), "75%");
  // 35 of 20 seconds would make 175%, but the share stops at 100% and the count stays until a
  // message reports the soldier.
  stage.skip(20);  // the server is late
  EXPECT_EQ(share(building), "100%");

  receive(MsgType::CITY_P_SOLDIER_FINISH,
          R"({"buildIndex": 3001, "defId": 101, "num": 1199, "time": 20000, "ptime": 0})");
  EXPECT_EQ(info(building), "Militia x1,199");
  EXPECT_EQ(share(building), "0%");

  // num 0 ends the job even though the message still carries a time.
  receive(MsgType::CITY_P_SOLDIER_FINISH, R"({"buildIndex": 3001, "defId": 101, "num": 0, "time": 20000})");
  EXPECT_EQ(building.getState(), BUILD_STATE_NORMAL);
  EXPECT_FALSE(building.widget("produceLayer").visible());
}

TEST_F(KindsTest, aPromotionIsOneJobForAll) {
  buildingObj& building = stand(barrack);
  // The share comes from the times alone, whatever num is: 50000 of 200000 is 25%.
  receive(MsgType::CITY_P_SOLDIER,
          R"({"buildIndex": 3001, "defId": 102, "num": 50, "time": 200000, "ptime": 50000, "type": 1})");
  EXPECT_EQ(share(building), "25%");
}

TEST_F(KindsTest, theGateMakesTraps) {
  buildingObj& building = stand(gate);
  receive(MsgType::CITY_P_SOLDIER, R"({"buildIndex": 5001, "defId": 501, "num": 3, "time": 1000})");
  EXPECT_EQ(building.getState(), BUILD_STATE_MAKE);
  EXPECT_EQ(building.widget<Image>("fIcon").picture(), "icon_b5.png");
  // No message tells the building that its job is gone. It has to notice the missing entry by
  // itself, within little more than a second.
  change(soldierState()).produceSoldierData.remove(gate);  // called off
  stage.skip(1.1);
  EXPECT_EQ(building.getState(), BUILD_STATE_NORMAL);
}

// ---------------------------------------------------------------- research

TEST_F(KindsTest, moreWorkersShortenResearch) {
  buildingObj& building = stand(college);
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150102, "countdown": 600000, "index": 4004})");
  EXPECT_EQ(building.getState(), BUILD_STATE_STUDY);
  EXPECT_EQ(building.widget<Text>("time").text(), "0:10:00");

  // Kept from before the change, because both the whole time and the time left must shrink when
  // the farmers go from 2 to 10.
  const double whole = building.getMaxTime();
  receive(MsgType::CITY_BUILDING_FARMERCHANGE,
          R"({"list": [{"index": 4004, "build": 0, "farmer": 10, "countdown": 300000}]})");
  EXPECT_LT(building.getMaxTime(), whole);
  EXPECT_EQ(building.widget<Text>("time").text(), "0:05:00");

  // The second round shows that a bar hidden by a finish comes back for the next research. The
  // finish message names the technology but no plot.
  for (int again = 0; again < 2; again++) {
    receive(MsgType::CITY_TECH_FINISH, R"({"defId": 150102})");
    EXPECT_EQ(building.getState(), BUILD_STATE_NORMAL);
    EXPECT_FALSE(building.widget("levelupLayer").visible());
    receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150102, "countdown": 300000, "index": 4004})");
    EXPECT_TRUE(building.widget("levelupLayer").visible());
  }
}

TEST_F(KindsTest, theWatchtowerCallsToWarWhileItResearches) {
  buildingObj& building = stand(tower);
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 150102, "countdown": 600000, "index": 1001})");
  // The call to war and the research bar have to be visible together; neither may push the other
  // away.
  building.showGainBtn();
  EXPECT_TRUE(building.widget("levelupLayer").visible());
  tapGain(building);
  EXPECT_TRUE(stage.shows("convergeView"));
  building.hideGainBtn();
  EXPECT_FALSE(offers(building));
}

// ---------------------------------------------------------------- the wounded

TEST_F(KindsTest, theAbbeyHealsFromThreePools) {
  buildingObj& building = stand(abbey);
  for (int type : {0, 1, 2, 5}) {
    // 100000 less 25000 leaves 75 seconds, shown as "0:01:15", and the spent quarter gives 25%.
    // Each type is finished before the next starts, so the building is at rest in between.
    receive(MsgType::CITY_P_REVERT_SOLDIER,
            fmt::format(R"({{"bid": 3005, "type": {}, "time": 100000, "ptime": 25000}})", type));
    EXPECT_EQ(building.getState(), BUILD_STATE_TREAT);
    EXPECT_EQ(info(building), "0:01:15") << type;
    EXPECT_EQ(share(building), "25%");
    EXPECT_EQ(building.timeLeft(), 75);
    receive(MsgType::CITY_P_REVERT_SOLDIER_FINISH, fmt::format(R"({{"bid": 3005, "type": {}}})", type));
    EXPECT_EQ(building.getState(), BUILD_STATE_NORMAL);
    EXPECT_EQ(building.timeLeft(), 0);
  }
}

TEST_F(KindsTest, theWoundedCallUntilTheyAreHealed) {
  buildingObj& building = stand(abbey);
  // The call for help is one extra child of the icon, so counting the children shows whether it is
  // there, and whether it is there twice.
  const size_t before = building.icon().children().size();
  receive(MsgType::MSG_WOUNDED_SOLDIER_EXIST, R"({"dis": true, "abbey": true})");
  // Asking again must not add a second sign on top of the first.
  building.updateWoundedAni();
  building.updateWoundedAni();
  EXPECT_EQ(building.icon().children().size(), before + 1);
  // The sign goes as soon as healing starts, not when it ends.
  receive(MsgType::CITY_P_REVERT_SOLDIER, R"({"bid": 3005, "time": 100000})");
  EXPECT_EQ(building.icon().children().size(), before);
}

// ---------------------------------------------------------------- gifts and rewards

TEST_F(KindsTest, theMarketOffersWhatTheCaravanBrings) {
  buildingObj& building = stand(market);
  EXPECT_FALSE(offers(building));
  receive(MsgType::PACKAGE_UPDATE, R"({"id": 7, "status": 1})");
  // showGainBtn() decides for itself whether there is something to offer: status 1 leaves the
  // button hidden, status 2 brings it up. The id from the message goes back in the request.
  building.showGainBtn();
  EXPECT_FALSE(offers(building));
  receive(MsgType::PACKAGE_UPDATE, R"({"id": 7, "status": 2})");
  building.showGainBtn();
  tapGain(building);
  ASSERT_TRUE(hasSent(MsgType::GET_PACKAGE));
  EXPECT_EQ(sent.back().c["packageId"].toInt(), 7);
}

TEST_F(KindsTest, theGuardsCallForTheirRewardFirst) {
  buildingObj& building = stand(monk);
  // Both calls are open at once, and the tap has to follow the patrol's: the reply opens
  // defSoldierPatrol and not promotionView.
  change(soldierState()).guard_patrol_status = 2;
  change(soldierState()).guard_resist_status = 1;
  building.showGainBtn();
  tapGain(building);
  EXPECT_TRUE(hasSent(MsgType::MSG_GUARD_PATROL_INIT));
  receive(MsgType::MSG_GUARD_PATROL_INIT);
  EXPECT_TRUE(stage.shows("defSoldierPatrol"));
  EXPECT_FALSE(stage.shows("promotionView"));
  change(soldierState()).guard_patrol_status = change(soldierState()).guard_resist_status = 0;
  building.showGainBtn();
  EXPECT_FALSE(offers(building));
}

}  // namespace
