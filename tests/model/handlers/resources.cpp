/*
 * Checks how messages about resources, properties, workers and stores change the user's record,
 * and which of them the player is told about. The process number in a message gives the cause of a
 * change and decides whether a tip appears, while the value is stored either way. Derived figures,
 * such as the march size or the time a resource spot has left, are worked out from the messages
 * together with config rows.
 */
#include "model/records/resources.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, gainsAreToldByTheirCause) {
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 2500, "process": "19"})");
  receive(MsgType::ROLE_FOOD_UPDATE, R"({"value": 3000, "process": 12})");
  receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 0, "process": 11})");
  // The tip gives the gain and not the new value: 2500 less the 1000 held before. Process 12
  // raises the food again without a tip.
  EXPECT_EQ(host.tips, Lines{"moreFood(1,500)"});
  EXPECT_EQ(user.food, 3000);
  EXPECT_FALSE(host.asked.contains(Ask::closePayView));
  receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 50, "process": 81})");
  EXPECT_TRUE(host.asked.contains(Ask::closePayView));
  EXPECT_EQ(user.diamond, 50);
}

TEST_F(ModelTest, aRewardNamesTheFirstResource) {
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"process": 106, "food": 0, "wood": 300, "gold": 7})");
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"process": 106})");
  receive(MsgType::ROLE_RESOURCE_UPDATE, R"({"process": 57, "food": 1, "wood": 2, "stone": 3, "gold": 4})");
  // Food is 0 and is passed over, so wood is the first with an amount, and gold is not mentioned.
  // A message without amounts tells nothing, and process 57 is stored in silence.
  EXPECT_EQ(host.tips, Lines{"woodIs(300)"});
  EXPECT_EQ(user.stone, 3);
}

TEST_F(ModelTest, marchesGrowWithTheLordsAndTheServersBonus) {
  receive(MsgType::ROLE_PROPERTY_UPDATE, R"({"list": [{"name": "BingliAdd", "value": 1000}],
                                             "temp": [{"name": "BingliAdd", "value": 100}]})");
  // The temporary 100 is kept apart and does not count towards the march.
  EXPECT_EQ(user.maxTroopsNum, 1000);
  EXPECT_EQ(user.propertyValue_temp["BingliAdd"].toInt(), 100);
  const std::string server = R"({"list": [{"name": "BingliAddPct", "value": 0.1}]})";
  receive(MsgType::ROLE_PROPERTY_UPDATE_SERVER, server);
  // The server's bonus is a share of the lord's base: 1000 * 0.1 = 100 on top.
  EXPECT_EQ(user.maxTroopsNum, 1100);
  EXPECT_EQ(user.propertyValue_Server["BingliAdd"].toInt(), 100);

  receive(MsgType::ROLE_PROPERTY_UPDATE,
          R"({"list": [{"name": "BingliAdd", "value": 1000}, {"name": "BingliAddPct", "value": 0.25}]})");
  // A new list from the role sets the size afresh as 1000 * 1.25, without the server's share until
  // that is sent again.
  EXPECT_EQ(user.maxTroopsNum, 1250);
  receive(MsgType::ROLE_PROPERTY_UPDATE_SERVER, server);
  EXPECT_EQ(user.maxTroopsNum, 1350);
  // The server's entry holds the whole bonus from both percentages, 1000 * (0.25 + 0.1) = 350, so
  // the march is 1350 and not 1250 + 350.
  EXPECT_EQ(user.propertyValue_Server["BingliAdd"].toInt(), 350);
  receive(MsgType::ROLE_PROPERTY_UPDATE_SERVER);
  EXPECT_EQ(user.maxTroopsNum, 1250);
  // An empty message takes the server's bonus back, and the lord's own 25 percent remains.
  EXPECT_FALSE(user.propertyValue_Server["BingliAdd"]);
}

TEST_F(ModelTest, resourceSpotsLastAsLongAsTheirYield) {
  rows("city_rand_resource", R"([{"id": 1, "out": 1000, "time": 3600}, {"id": 2}])");
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE,
          R"({"list": [{"defId": 1, "place": 4, "value": 250, "work": 2}, {"defId": 2, "place": 5}]})");
  wait(100);
  // The spot yields 1000 in 3600 s. With 250 already taken, 750 remain, which last 2700 s, and 100
  // of those have passed.
  EXPECT_EQ(user.cityRandResource[4]->leftTime.left(), 2'600'000);
  // Row 2 has neither yield nor time, so its timer stays at zero.
  EXPECT_EQ(user.cityRandResource[5]->leftTime.left(), 0);
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE, R"({"list": []})");
  EXPECT_TRUE(user.cityRandResource.empty());
}

TEST_F(ModelTest, fullStoresAreKnownByType) {
  // The message names plots, so the type is found by way of the building on the plot and its
  // config row. Both must be known first; plot 77 has no building and is skipped.
  rows("building", R"([{"id": 1, "type": "food"}, {"id": 2, "type": "stone"}])");
  receive(MsgType::CITY_BUILDING_INIT, R"({"list": [{"index": 10, "defId": 1}, {"index": 11, "defId": 2}]})");
  receive(MsgType::MSG_CITY_RESOURCE_CAPACITY_MAX, R"({"list": ["11", 77]})");
  EXPECT_TRUE(user.resource_full_building.contains("stone"));
  EXPECT_FALSE(user.resource_full_building.contains("food"));
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
  receive(MsgType::MSG_CITY_RESOURCE_CAPACITY_MAX, R"({"list": []})");
  EXPECT_TRUE(user.resource_full_building.empty());
}

TEST_F(ModelTest, cityUpdateCountsIdleWorkers) {
  receive(MsgType::CITY_UPDATE, R"({"farmer": 10, "workFarmer": 4, "maxWood": 9})");
  // The message has no idle count: it is 10 workers less the 4 at work.
  EXPECT_EQ(user.idlefarmer, 6);
  EXPECT_EQ(user.maxWood, 9);
}
