/*
 * Follows the player through the building shop: from a card to the order and its answer, to the
 * reason for a refusal, to the marks on what is new and to the page of gems. The level of the town
 * centre decides what is offered, so tests raise it by a message and look again. What has been
 * seen is remembered when the shop closes, which is why one test opens it several times in a fixed
 * order.
 */
#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "common/winMgr.h"
#include "tests/city/CityStage.h"

namespace {

class BuildShopTest : public CityTest {
 protected:
  // A type such as "house" or "gems" tells the shop what to open at. The wait lets it appear
  // before anything is read or tapped.
  void open(std::string_view type = "") {
    openBuildShop(type);
    stage.wait(0.5);
  }
};

TEST_F(BuildShopTest, aHouseIsOrderedForAFreePlot) {
  enterCity(R"([{"index": 4001, "defId": 10103}, {"index": 10001, "defId": 10201}])",
            R"({"country": 1, "food": 1000, "wood": 1000})");
  receive(MsgType::CITY_UPDATE, R"({"workFarmer": 0, "farmer": 10})");
  open();
  EXPECT_EQ(stage.text("buildShopView/building[0]/num"), "1/7");
  stage.tap("buildShopView/building[0]/needBtn");
  stage.wait(0.5);
  stage.tap("buildLevelUpLayer/optBtn_lvup");
  ASSERT_TRUE(hasSent(MsgType::CITY_BUILDING_STRUCT));
  // Refers into the list of sent messages, so the plot is copied out of it before another message
  // can change that list.
  const Value& c = sent.back().c;
  EXPECT_EQ(c["shopId"].toInt(), 1);
  EXPECT_EQ(c["farmer"].toInt(), 4);
  EXPECT_EQ(c["quick"].toInt(), 0);
  const int64_t plot = c["index"].toInt();
  // Small plots are numbered from 10001, and the whole division keeps the front: 10002 / 1000 is
  // 10. The order may name any of them but the one that is taken.
  EXPECT_EQ(plot / 1000, 10);
  EXPECT_NE(plot, 10001);

  // The answer is put together here because the plot is known only from the order. It closes both
  // the upgrade screen and the shop behind it.
  gameConn().receive({MsgType::CITY_BUILDING_STRUCT,
                      Value::table({{"index", plot}, {"defId", 10201}, {"farmer", 4}, {"countdown", 8000}})});
  EXPECT_FALSE(stage.shows("buildLevelUpLayer"));
  EXPECT_FALSE(stage.shows("buildShopView"));
  EXPECT_EQ(city().part<CityBuildings>().at(plot)->getState(), BUILD_STATE_STRUCT);
  open();
  // A house counts from the moment its building starts, not only when it is finished.
  EXPECT_EQ(stage.text("buildShopView/building[0]/num"), "2/7");
}

TEST_F(BuildShopTest, whatCannotBeBuiltSaysWhy) {
  enterCity(R"([{"index": 4001, "defId": 10101}, {"index": 3001, "defId": 10801}])", R"({"country": 1})");
  struct Case {
    const char *type, *card, *reason;
  };
  // One barrack is all that a centre at 10101 allows, and one stands already. The second card
  // fails for another reason, the level of the centre, and both are refused before the next screen
  // opens.
  for (auto [type, card, reason] :
       {Case{"barrack", "building[0]", "You have as many of these as the town centre allows."},
        {"horse", "building[1]", "Another building has to grow first."}}) {
    open(type);
    stage.tap(std::string("buildShopView/") + card + "/needBtn");
    EXPECT_EQ(stage.text("tip"), reason);
    EXPECT_FALSE(stage.shows("buildLevelUpLayer"));
    // Lets the tip go away, so that the next round cannot read the old one.
    stage.wait(4);
  }
  EXPECT_EQ(stage.text("buildShopView/building[1]/openBuild"), "Needs: Town Centre, level 3");
  // The shop is still open from the last round, and its card has to lose the condition without
  // being opened again.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10103})");
  EXPECT_FALSE(stage.shows("buildShopView/building[1]/openBuild"));
}

TEST_F(BuildShopTest, newsLeaveTheHandWhereItPoints) {
  enterCity(R"([{"index": 4001, "defId": 10103}])", R"({"country": 1})");
  open("house");
  EXPECT_TRUE(stage.shows("guideView/pointer"));
  // Food changes what the cards can offer while the shop is open. The pointer has to survive that
  // update.
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 5000})");
  stage.wait(0.1);
  EXPECT_TRUE(stage.shows("guideView/pointer"));
}

TEST_F(BuildShopTest, whatHasBeenUnlockedIsMarkedUntilItIsSeen) {
  enterCity(R"([{"index": 4001, "defId": 10101}])", R"({"country": 1})");
  const auto marked = [this](const char* tab) {
    return stage.shows(std::string("buildShopView/") + tab + "/redpoint");
  };
  EXPECT_TRUE(stage.shows("newBuilding_red_hint"));
  // The page of gems shows no buildings, so the tabs keep their marks. The plain opening below
  // does show bs_RES and takes its mark away.
  open("gems");
  EXPECT_TRUE(marked("bs_RES"));
  stage.tap("buildShopView/close");
  open();
  EXPECT_FALSE(marked("bs_RES"));
  EXPECT_TRUE(marked("bs_MTY"));
  EXPECT_FALSE(marked("bs_ITA"));  // begins with a higher town centre
  stage.tap("buildShopView/bs_MTY");
  EXPECT_FALSE(marked("bs_MTY"));
  // Looking at a tab clears the mark on the tab, while the card that is new stays marked on the
  // page.
  EXPECT_TRUE(stage.shows("buildShopView/building[0]/Image_new"));
  EXPECT_FALSE(stage.shows("buildShopView/building[1]/Image_new"));
  stage.tap("buildShopView/close");
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10102})");
  open();
  EXPECT_TRUE(marked("bs_ITA"));
}

TEST_F(BuildShopTest, gemsAreSoldOnAPageOfTheirOwn) {
  enterCity();
  receive(MsgType::RECHARGE, R"({"list": [{"id": 1, "type": 1, "icon": 1, "kxgold": 60, "rmb": "0.99"},
                                          {"id": 2, "type": 1, "icon": 2, "kxgold": 300, "kxgive": 30, "rmb": "4.99"},
                                          {"id": 3, "type": 2, "icon": 3, "kxgold": 980, "rmb": "14.99", "limit": 2,
                                           "limitgivegold": 980},
                                          {"id": 9, "type": 3}]})");
  // The pack of type 3 gets no card, so four entries give pack[0] to pack[2].
  open("gems");
  EXPECT_EQ(stage.text("buildShopView/pack[0]"), "60 0.99");
  EXPECT_EQ(stage.text("buildShopView/pack[1]/give"), "+30 paid gems");
  EXPECT_EQ(stage.text("buildShopView/pack[2]/give"), "+980 paid gems, 2 left");
  EXPECT_FALSE(stage.shows("buildShopView/pack[3]"));
  // Names only the pack with id 3. It still has to be found as pack[2], so the message changes
  // that one and leaves the others in the list.
  receive(MsgType::RECHARGE, R"({"list": [{"id": 3, "type": 2, "limit": 1, "limitgivegold": 980}]})");
  EXPECT_EQ(stage.text("buildShopView/pack[2]/give"), "+980 paid gems, 1 left");
}

}  // namespace
