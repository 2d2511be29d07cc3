/*
 * Plays server messages into an entered city and checks what then flies, rises, counts down or is
 * announced. The tests read the results from the scene itself: children of the city's node, of
 * single buildings or of the whole screen, found by text, picture or type. Much depends on time,
 * so a test sends a message, lets the stage run for a measured while and looks again. Several
 * tests send two messages close together to see whether their effects queue up, merge or replace
 * each other.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/HarvestEffects.h"
#include "city/ResourceSpots.h"
#include "city/buildings/buildingObj.h"
#include "city/mapLayer.h"
#include "common/effects/effectAni.h"
#include "engine/ui/Image.h"
#include "model/itemQueries.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"
#include "tests/city/CityStage.h"

namespace {

using Names = std::vector<std::string>;

class Effects : public CityTest {
 protected:
  /// Gains that rise from a node, "+480".
  static Names gainsOver(const Node& node) {
    // Looks at direct children alone, so a gain over a building is not counted again when the
    // city's node is asked.
    Names gains;
    for (const auto& child : node.children())
      if (child->shownText().starts_with('+')) gains.push_back(child->shownText());
    return gains;
  }
  /// Pictures that fly over the HUD or wait for their turn.
  int flying(std::string_view picture) {
    return int(std::ranges::count_if(city().node().children(), [&](const auto& child) {
      const auto* image = dynamic_cast<const Image*>(child.get());
      return image && image->picture() == picture;
    }));
  }
  /// What the rewards say that rise from the middle of the screen.
  Names rewards() {
    Names counts;
    // The count may lie anywhere below a child of the scene, while visibility is asked of that
    // child; a hidden reward that is still in the tree is left out.
    for (const auto& child : stage.engine.scene().children())
      if (Node* count = child->find("rewards_num"); count && child->visible())
        counts.push_back(count->shownText());
    return counts;
  }
};

// ---------------------------------------------------------------- harvests

TEST_F(Effects, whatWasHarvestedFliesToTheHud) {
  enterCity(R"([{"index": 20001, "defId": 10302}, {"index": 2001, "defId": 10503}])");
  auto& buildings = city().part<CityBuildings>();
  const Node &farm = buildings.at(20001)->node(), &quarry = buildings.at(2001)->node();
  // The last entry has neither kind nor data, and its index is not among the buildings entered
  // above. It must neither disturb the other two nor add a picture.
  receive(MsgType::CITY_GET_RESOURCE, R"({"list": [
      {"index": 20001, "kind": 1, "data": 1480}, {"index": 2001, "kind": 3, "data": 20}, {"index": 4}]})");
  EXPECT_EQ(gainsOver(farm), Names{"+1,480"});
  EXPECT_EQ(gainsOver(quarry), Names{"+20"});
  // Ten pictures fly for 1480 as well as for 20, so their number does not tell the amount.
  EXPECT_EQ(flying("gongyong_tubiao_liangshi.png"), 10);
  EXPECT_EQ(flying("gongyong_tubiao_shitou.png"), 10);
  receive(MsgType::CITY_GET_RESOURCE, R"({"list": [
      {"index": 20001, "kind": 1, "data": 100}, {"index": 2001, "kind": 3, "data": 20}]})");
  // The amounts of both kinds are summed over the city's own node: 100 + 20 = 120.
  EXPECT_EQ(gainsOver(city().node()), Names{"+120"});  // together
  stage.wait(3);
  EXPECT_EQ(gainsOver(farm), Names());
  EXPECT_EQ(flying("gongyong_tubiao_liangshi.png"), 0);
}

TEST_F(Effects, aSpotsGainIsWhatItsStockHasGrown) {
  enterCity("[]", R"({"gold": 1000})");
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE,
          R"({"list": [{"place": 9001, "defId": 2, "work": 2, "outValue": 250}]})");
  resMoudle& mine = *city().part<ResourceSpots>().resMoudles().at(9001);
  // The pictures start before the server has told the new stock, so the amount has to be worked
  // out from a later update.
  city().part<HarvestEffects>().flySpotIcons(mine);
  EXPECT_EQ(flying("gongyong_tubiao_jingbi.png"), 10);
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 5000})");
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 900})");  // something was bought meanwhile
  EXPECT_EQ(gainsOver(city().node()), Names());
  // The stock was 1000, fell to 900 through the purchase and is now 1150, so the gain is 1150 -
  // 900 = 250. Measured from the old 1000 it would come out as 150. The food that rose in between
  // does not count for a gold spot.
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"food": 5000, "gold": 1150})");
  EXPECT_EQ(gainsOver(city().node()), (Names{"+250", "+250"}));  // over the spot and in all
  // The gain was already told with the step to 1150; these further 50 must not bring up a third
  // text.
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 1200})");
  EXPECT_EQ(gainsOver(city().node()).size(), 2u);

  city().part<HarvestEffects>().flySpotIcons(mine);  // too soon: there was nothing
  // A request for a gain that found no growth must lapse. After ten seconds the jump to 9000 is no
  // longer credited to the spot.
  stage.wait(10);
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 9000})");  // taxes
  EXPECT_EQ(gainsOver(city().node()), Names());
}

TEST_F(Effects, whatTheCaravanHasBroughtFliesIntoTheBagOnceItIsTaken) {
  enterCity(R"([{"index": 3009, "defId": 11503}])");
  Node& gift = city().part<CityBuildings>().at(3009)->widget("gainBtn");
  // A package still on its way shows nothing, whatever its award list holds.
  receive(MsgType::PACKAGE_UPDATE, R"({"id": 1, "status": 0, "award": [[9001, 5]]})");
  EXPECT_EQ(flying("item_food.png"), 0);
  receive(MsgType::PACKAGE_UPDATE, R"({"id": 1, "status": 2, "award": [[102, 5], [102, 7]]})");
  EXPECT_TRUE(gift.visible());
  // The next package with status 0 is the sign that the waiting one was taken: the button goes,
  // and each award row sends its own picture, two here although both rows name item 102.
  receive(MsgType::PACKAGE_UPDATE, R"({"id": 2, "status": 0, "award": []})");
  EXPECT_FALSE(gift.visible());
  const std::string picture = itemIcon(102);
  EXPECT_EQ(flying(picture), 2);
  stage.wait(1.5);
  EXPECT_EQ(flying(picture), 1);  // the second one is half a second behind
  stage.wait(0.6);
  EXPECT_EQ(flying(picture), 0);
}

// ---------------------------------------------------------------- the HUD

TEST_F(Effects, rewardsOfATaskRiseOneAfterTheOtherTheLastFirst) {
  enterCity();
  receive(MsgType::TASK_LIST, R"({"list": [{"id": 1, "defId": 1001, "progress": 3}]})");
  // Each row holds the amount at position 1. The rewards are told from the end of the list, so
  // awards[1] comes before awards[0].
  const Value awards = taskState().taskList[1]->getDef()["awardProps"];
  ASSERT_EQ(awards.size(), 2u);
  receive(MsgType::TASK_COMPLETE, R"({"id": 1})");
  EXPECT_EQ(rewards(), Names{"×" + awards[1][1].toText()});
  stage.wait(0.6);
  // The newest reward is the last child; looking at back() leaves open whether the first one is
  // still rising.
  EXPECT_EQ(rewards().back(), "×" + awards[0][1].toText());
  stage.wait(1);
  EXPECT_EQ(rewards(), Names());
}

TEST_F(Effects, aFinishedTaskIsAnnouncedOnce) {
  enterCity();
  const auto announced = [this] {
    return std::ranges::count_if(stage.engine.scene().children(), [](const auto& child) {
      return dynamic_cast<const effectAni*>(child.get()) != nullptr;
    });
  };
  // The first list describes how things stood at entry, so a task finished in it is no news. The
  // two updates further down arrive in the same moment and share one announcement.
  receive(MsgType::TASK_LIST, R"({"list": [{"id": 1, "defId": 1001, "progress": 3}]})");
  stage.wait(0.7);
  EXPECT_EQ(announced(), 0);  // that was before
  receive(MsgType::TASK_UPDATE, R"({"list": [{"id": 2, "defId": 1002, "progress": 3}]})");
  receive(MsgType::TASK_UPDATE, R"({"list": [{"id": 3, "defId": 1003, "progress": 3}]})");
  stage.wait(0.7);
  EXPECT_EQ(announced(), 1);
}

TEST_F(Effects, battleResultsWaitForEachOther) {
  enterCity();
  receive(MsgType::ROLE_NOTICE, R"({"id": 99})");
  receive(MsgType::ROLE_NOTICE, R"({"id": 98})");
  // The looks fall at 1, 4 and 7.2 seconds: the first result is up, then the second has replaced
  // it, then the tips are gone. Both notices came at once, so the second had to wait.
  stage.wait(1);
  EXPECT_EQ(stage.text("mailTipsIcon_txt"), "Victory");
  stage.wait(3);
  EXPECT_EQ(stage.text("mailTipsIcon_txt"), "Defeat");
  stage.wait(3.2);
  EXPECT_FALSE(stage.shows("mailTips"));
}

TEST_F(Effects, newFightPowerFliesIntoItsLabel) {
  enterCity("[]", R"({"fightPower": 400})");
  // Power starts at 400. A fall to 300 leaves the label at scale 1.0, while the rise to 500 has it
  // enlarged to 1.2 at 2.7 seconds, when the look is taken.
  for (auto [power, scale] : {std::pair{300, 1.0}, {500, 1.2}}) {
    receive(MsgType::ROLE_FIGHT_UPDATE, fmt::format(R"({{"v": {}, "notShow": false}})", power));
    stage.wait(2.7);
    EXPECT_EQ(stage.find("grade")->scaleX(), scale) << power;
  }
}

TEST_F(Effects, protectionCountsDownAndTheServerSaysWhatFollows) {
  enterCity("[]", R"({"protectedType": -1, "protectedTime": 0})");
  EXPECT_FALSE(stage.shows("icon_protected"));
  receive(MsgType::ROLE_PROTECTED_INFO, R"({"ptype": 1, "time": 3})");
  EXPECT_TRUE(stage.shows("icon_protected"));
  // The time is given in seconds: after 1.1 of the 3 the label stands at 2 and nothing was asked;
  // after 3.1 the countdown has run out and the client asks the server what follows.
  stage.wait(1.1);
  EXPECT_EQ(stage.text("Text_protected_time"), "0:00:02");
  EXPECT_FALSE(hasSent(MsgType::ROLE_PROTECTED_INFO));
  stage.wait(2);
  EXPECT_TRUE(hasSent(MsgType::ROLE_PROTECTED_INFO));

  // Whoever ends it himself is not asked for it again.
  sent.clear();
  receive(MsgType::ROLE_PROTECTED_INFO, R"({"ptype": 1, "time": 3})");
  receive(MsgType::ROLE_PROTECTED_INFO, R"({"ptype": -1, "time": 0})");
  // Longer than the 3 seconds first announced, so a countdown left running by the early end would
  // show itself by asking.
  stage.wait(4);
  EXPECT_FALSE(stage.shows("icon_protected"));
  EXPECT_FALSE(hasSent(MsgType::ROLE_PROTECTED_INFO));
}

TEST_F(Effects, theDiscountShopAndTheThroneTellTheirTime) {
  enterCity();
  // The button needs both function 11 and a running time for entry 18; entry 23 alone does not
  // bring it. Each status list replaces the one before, so [3] closes function 11 again.
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [11]})");
  receive(MsgType::ELEVEN_SHOP_CD, R"({"list": [{"id": 23, "time": 1}]})");
  EXPECT_FALSE(stage.shows("elevenBtn"));
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [3]})");
  receive(MsgType::ELEVEN_SHOP_CD, R"({"list": [{"id": 18, "time": 7200000}, {"id": 23, "time": 1}]})");
  EXPECT_FALSE(stage.shows("elevenBtn"));  // not open to this player yet
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [11]})");
  // 7200000 milliseconds are two hours, and the time was kept while the function was still closed.
  EXPECT_EQ(stage.text("Text_leftTime"), "2:00:00");
  receive(MsgType::TASK_BUTTON_STATUS, R"({"buttonId": [3, 11]})");
  EXPECT_TRUE(stage.shows("elevenBtn"));

  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 1, "time": 2000})");
  EXPECT_EQ(stage.text("Cross_throne"), "0:00:02");
  stage.wait(2.1);
  EXPECT_EQ(stage.text("Cross_throne"), "Ended");
  receive(MsgType::CROSS_SEVER_STATUS, R"({"st": 0})");
  EXPECT_FALSE(stage.shows("Cross_throne"));
}

TEST_F(Effects, aNewAgeIsCelebratedBeforeItsBannerHangs) {
  enterCity(R"([{"index": 4001, "defId": 10124}])");
  EXPECT_EQ(stage.text("age_times"), "Castle age");
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10125})");
  EXPECT_TRUE(stage.find("Layer_Times_Ani"));
  stage.wait(3);
  EXPECT_EQ(stage.text("age_times"), "Imperial age");
  stage.wait(1);
  EXPECT_FALSE(stage.find("Layer_Times_Ani"));
}

TEST_F(Effects, aNewAgeAndALordsNewLevelAreToldOneAfterTheOther) {
  enterCity(R"([{"index": 4001, "defId": 10124}])");
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 12, "exp": 5})");
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10125})");
  stage.wait(2);
  // The window of the new level came first, so the new age waits until it has been closed with
  // okBtn. Below, the roles are swapped: level 13 arrives during the celebration and waits for its
  // end.
  EXPECT_FALSE(stage.find("Layer_Times_Ani"));
  stage.tap("Layer_RoleUpgrade/okBtn");
  stage.wait(0.5);
  EXPECT_TRUE(stage.find("Layer_Times_Ani"));
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 13, "exp": 5})");
  EXPECT_FALSE(stage.find("Layer_RoleUpgrade"));
  stage.wait(5);
  EXPECT_TRUE(stage.find("Layer_RoleUpgrade"));
}

TEST_F(Effects, aNewAgeThatCameBehindTheWorldMapIsCelebratedAtHome) {
  enterCity(R"([{"index": 4001, "defId": 10124}])");
  hideCity();
  // Nothing can be shown while the city is hidden, so the event has to be kept until showCity.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 4001, "defId": 10125})");
  showCity();
  stage.wait(1);
  EXPECT_TRUE(stage.find("Layer_Times_Ani"));
}

// ---------------------------------------------------------------- ships

TEST_F(Effects, shipsLieAtTheirBerthsUnlessTheySail) {
  enterCity();
  // An expedition finds its ship through sd, which matches the ship's type: number 8 belongs to
  // berth 2 and is over after 1000 ms, number 9 to berth 3 and lasts a minute.
  receive(MsgType::MSG_SHIP_EXPEDITION_INIT,
          R"({"list": [{"id": 8, "sd": 2, "st": 1, "tm": 1000}, {"id": 9, "sd": 3, "st": 1, "tm": 60000}]})");
  receive(MsgType::MSG_WARSHIP_INIT, R"({"list": [{"defId": 101, "type": 1, "staus": 3},
      {"defId": 201, "type": 2, "staus": 4}, {"defId": 301, "type": 3, "staus": 4}]})");
  // Gives null when the berth holds no ship.
  const auto berth = [this](int type) {
    return city().maplayer().widget(fmt::format("warship_{}", type)).find("Button_cell");
  };
  EXPECT_TRUE(berth(1));
  EXPECT_FALSE(berth(2));
  stage.wait(2.1);  // it comes home
  ASSERT_TRUE(berth(2));
  EXPECT_FALSE(berth(3));

  Node& reward = *berth(2)->parent()->find("Button_reward");
  EXPECT_FALSE(berth(1)->parent()->find("Button_reward")->visible());
  // The tap goes to a point on the screen, so the map must first be moved until the button lies in
  // view.
  city().maplayer().centerOnNode(reward);
  stage.tap(reward.toScreen({reward.size().width / 2, reward.size().height / 2}));
  ASSERT_TRUE(hasSent(MsgType::NSG_SHIP_EXPEDITION_REWARD));
  // The request must carry the expedition's id, 8, and not the type or defId of the ship.
  EXPECT_EQ(sent.back().c["id"].toInt(), 8);
}

TEST_F(Effects, theShipOfAnEventComesAndGoesWithIt) {
  enterCity();
  // Announced twice, since a repeated list must not put a second ship beside the first.
  for (int times = 0; times < 2; times++)
    receive(MsgType::ACTIVITY_BUTTON_SHOW, R"({"list": [{"id": 18, "countdown": 60}]})");
  EXPECT_EQ(stage.find("activityShipNode")->children().size(), 1u);
  receive(MsgType::ACTIVITY_BUTTON_SHOW, R"({"list": []})");
  EXPECT_FALSE(stage.find("activityShip"));
}

}  // namespace
