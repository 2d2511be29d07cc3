// How the player is led to a place in the city.
#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "model/Ask.h"
#include "tests/city/CityStage.h"

namespace {

class Ways : public CityTest {
 protected:
  Ways() {
    // The last two digits of a defId are the level, so the barrack 10803 stands at level 3 and the
    // range 11004 at level 4. No wonder and no siege building is among the four, and the tests
    // count on that.
    enterCity(
        R"([{"index": 4001, "defId": 10105}, {"index": 3001, "defId": 10803}, {"index": 3003, "defId": 11004},
                  {"index": 4004, "defId": 11302}])");
  }
  Node* at(int64_t plot) { return &city().part<CityBuildings>().at(plot)->node(); }
  /// The scroll has ended, and what it led to has opened.
  bool opens(std::string_view window) {
    stage.wait(3);
    return stage.shows(window);
  }
};

TEST_F(Ways, toWhatABuildingNeedsNext) {
  // The same call ends in three places: the upgrade window for an idle barrack, the option menu
  // while its upgrade runs (9,000,000 ms, far longer than the test), and the shop for a type the
  // city lacks.
  openBuildingUpgrade("barrack");
  EXPECT_TRUE(opens("buildLevelUpLayer"));
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 3001, "defId": 10804, "countdown": 9000000, "farmer": 1})");
  openBuildingUpgrade("barrack");
  EXPECT_TRUE(opens("buildingOptMenuLayer"));
  openBuildingUpgrade("wonder");
  EXPECT_TRUE(opens("buildShopView"));
}

TEST_F(Ways, toOneOfSeveralTypes) {
  int there = 0;
  // Counts arrivals. The failed search for "siege" must not call it, which is why the final count
  // is 2 and not 3.
  const auto arrived = ownerless([&] { there++; });
  EXPECT_EQ(focusBuildingOfTypes({"barrack", "range"}, arrived), at(3003));  // the higher one
  stage.wait(3);
  EXPECT_EQ(there, 1);
  EXPECT_EQ(focusBuildingOfTypes({"siege"}, arrived), nullptr);
  EXPECT_EQ(stage.text("tip"), "You have no such building yet.");
  EXPECT_EQ(focusBuildingOfType("center", arrived), at(4001));
  stage.wait(3);
  EXPECT_EQ(there, 2);
}

TEST_F(Ways, toResearchAndToTaxes) {
  focusStudyBuilding();
  EXPECT_TRUE(opens("techView"));
  stage.tap("techView/close");
  stage.wait(1);
  host().ask(Ask::openTaxMenu);
  EXPECT_TRUE(opens("buildingOptMenuLayer/tax"));
  focusResourcePoint();
  EXPECT_EQ(stage.text("tip"), "There is nothing to collect right now.");
}

}  // namespace
