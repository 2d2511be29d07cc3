/*
 * Checks the window in which one wonder is exchanged for another, from choosing it to the order
 * sent and the server's answer. The fixture opens the window with ample resources and three idle
 * workers, and the tests then change one condition at a time by message. They look at which
 * buttons stay usable, what the order contains and how the number of workers is kept within its
 * limits.
 */
#include "city/screens.h"
#include "common/winMgr.h"
#include "engine/ui/TextField.h"
#include "tests/city/CityStage.h"

namespace {

class WonderTest : public CityTest {
 protected:
  static constexpr int64_t plot = 8001, wonder = 11905, colossus = 12205;

  WonderTest() {
    enterCity(R"([{"index": 4001, "defId": 10130}, {"index": 8001, "defId": 11905}])");
    receive(MsgType::ROLE_RESOURCE_UPDATE,
            R"({"food": 9000000, "wood": 9000000, "stone": 9000000, "gold": 9000000})");
    // 20 workers less 17 at work leaves 3 idle, the upper limit for the number of workers in these
    // tests.
    receive(MsgType::CITY_UPDATE, R"({"farmer": 20, "workFarmer": 17})");
    openWonderChange(plot);
    stage.wait(0.5);
  }
  bool canTap(std::string_view button) {
    return stage.find(button)->enabled() && !stage.find(button)->grey();
  }
};

TEST_F(WonderTest, anotherWonderOfTheSameLevelTakesThePlace) {
  stage.tap("wonderItem[3]");  // its own stays as it is
  stage.tap("wonderItem[1]");
  EXPECT_EQ(stage.text("farmer_num"), "3");
  stage.tap("btn_change");
  ASSERT_TRUE(hasSent(MsgType::WONDER_CHANGE));
  // The whole order is compared, so an extra field would fail too. 12305 ends in 05 like the 11905
  // it replaces: the level stays the same.
  EXPECT_EQ(sent.back().c, parseJson(R"({"farmer": 3, "quick": 0, "index": 8001, "defid": 12305})"));

  receive(MsgType::WONDER_CHANGE, R"({"index": 8001, "defId": 12305, "farmer": 3, "countdown": 5000})");
  EXPECT_FALSE(winMgr::getWindow("wonderChangeView"));
}

TEST_F(WonderTest, resourcesCanBeReplacedByGems) {
  // With empty stores the normal change is barred, but the immediate one stays open and is marked
  // by "quick": 1.
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"food": 0, "wood": 0, "stone": 0, "gold": 0})");
  EXPECT_FALSE(canTap("btn_change"));
  EXPECT_TRUE(canTap("btn_imme"));
  stage.tap("btn_imme");
  EXPECT_EQ(sent.back().c["quick"].toInt(), 1);
}

TEST_F(WonderTest, aBuildingThatIsTooSmallCanBeRaisedFirst) {
  // The centre drops from level 30 to 9 while the window is open. Gems do not make up for that, so
  // the immediate change is barred as well.
  receive(MsgType::CITY_BUILDING_INIT,
          R"({"list": [{"index": 4001, "defId": 10109}, {"index": 8001, "defId": 11905}]})");
  stage.tap("wonderItem[1]");
  EXPECT_FALSE(canTap("btn_imme"));
  stage.tap("nlist_1/optBtn");
  stage.wait(3);
  EXPECT_FALSE(winMgr::getWindow("wonderChangeView"));
  EXPECT_TRUE(winMgr::getWindow("buildLevelUpLayer"));
}

TEST_F(WonderTest, workersAreTypedOrPulled) {
  stage.type("farmer_num", "2");
  EXPECT_EQ(stage.text("farmer_num"), "2");
  // 12 is cut to the 3 idle workers, while the slider's lower end gives 2, the least this change
  // takes.
  stage.type("farmer_num", "12");
  EXPECT_EQ(stage.text("farmer_num"), "3");
  stage.slide("Slider_farmer", 0);
  EXPECT_EQ(stage.text("farmer_num"), "2");
  EXPECT_TRUE(canTap("btn_change"));
}

TEST_F(WonderTest, newsLeaveAloneWhatIsBeingTyped) {
  stage.tap("farmer_num");
  auto& field = *engine().focus;
  field.type("2");
  // The window follows resource messages, but a refresh must not overwrite the half-typed number.
  // Enter then takes it over.
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 5000000})");
  EXPECT_EQ(field.text(), "2");
  field.press(Key::enter);
  EXPECT_EQ(stage.text("farmer_num"), "2");
}

TEST_F(WonderTest, withoutEnoughWorkersNothingBegins) {
  receive(MsgType::CITY_UPDATE, R"({"farmer": 20, "workFarmer": 20})");
  sent.clear();
  stage.tap("btn_change");
  EXPECT_FALSE(hasSent(MsgType::WONDER_CHANGE));
}

}  // namespace
