/*
 * Puts a resource spot on the map through server messages and checks its buttons, its workers and
 * what a tap sends. update() sends a list with one spot at place 9001; the message holds the whole
 * list, so an empty one removes the spot. spot() and workers() then read the result from the city
 * itself.
 */
#include "city/ResourceSpots.h"
#include <fmt/format.h>

#include "city/CityWorkers.h"
#include "city/city.h"
#include "city/mapLayer.h"
#include "tests/city/CityStage.h"

namespace {

class Spots : public CityTest {
 protected:
  /// An orchard that needs 3 workers.
  void update(int work, int outValue = 0) {
    receive(MsgType::CITY_RAND_RESOURCE_UPDATE,
            fmt::format(R"({{"list": [{{"defId": 1, "place": 9001, "work": {}, "outValue": {}}}]}})", work,
                        outValue));
  }
  /// Null if there is none; else it can be tapped.
  resMoudle* spot() {
    // Looked up anew at each call, as an update may have removed the spot.
    const auto& spots = city().part<ResourceSpots>().resMoudles();
    if (!spots.contains(9001)) return nullptr;
    city().maplayer().centerOnNode(spots.at(9001)->node());
    return spots.at(9001);
  }
  int workers() {
    return int(std::ranges::count_if(city().buildLayer().children(), [](const auto& child) {
      const auto* farmer = dynamic_cast<farmerMoudle*>(child.get());
      // A spot's place is used as workToftId, just as a building's plot is.
      return farmer && farmer->workToftId == 9001;
    }));
  }
};

TEST_F(Spots, theButtonsFollowTheSpotsState) {
  struct Case {
    int work, outValue;
    bool sends, gains;
    int workers;
  };
  enterCity();
  // The order matters: the second working state must keep the 3 workers and not add 3 more, and an
  // exhausted spot keeps them while there is still something to gain.
  for (const Case& c : {Case{RES_STATE_IDEL, 0, true, false, 0},
                        {RES_STATE_WORK, 10, false, true, 3},
                        {RES_STATE_WORK, 20, false, true, 3},  // the same workers
                        {RES_STATE_EXHAUSTED, 20, false, true, 3}}) {
    update(c.work, c.outValue);
    ASSERT_TRUE(spot());
    EXPECT_EQ(spot()->optBtn.visible(), c.sends) << c.work;
    EXPECT_EQ(spot()->gainBtn.visible(), c.gains) << c.work;
    EXPECT_EQ(workers(), c.workers) << c.work;
  }
  // With outValue 0 there is nothing left to fetch, so the spot and its workers go.
  update(RES_STATE_EXHAUSTED);
  EXPECT_FALSE(spot());
  EXPECT_EQ(workers(), 0);
  update(RES_STATE_WORK, 5);
  receive(MsgType::CITY_RAND_RESOURCE_UPDATE, R"({"list": []})");
  EXPECT_FALSE(spot());
  EXPECT_EQ(workers(), 0);
}

TEST_F(Spots, workIsOrderedWhileEnoughWorkersAreIdle) {
  enterCity();
  update(RES_STATE_IDEL);
  ASSERT_TRUE(spot());
  // 8 of 10 at work leave 2 idle, too few for the orchard; 7 leave 3, just enough. The refusal has
  // to come first, or the request from the other case would already have been sent.
  for (int idle : {2, 3}) {
    receive(MsgType::CITY_UPDATE, fmt::format(R"({{"workFarmer": {}, "farmer": 10}})", 10 - idle));
    stage.tap("resMoudle/optBtn");
    EXPECT_EQ(hasSent(MsgType::CITY_RAND_RESOURCE), idle == 3) << idle;
    if (idle == 2) {
      EXPECT_EQ(stage.text("tip"), "This takes 3 idle workers. Call some back from other work.");
    }
  }
}

TEST_F(Spots, theHarvestComesBackAfterAMoment) {
  enterCity();
  update(RES_STATE_WORK, 10);
  ASSERT_TRUE(spot());
  stage.tap("resMoudle/gainBtn");
  EXPECT_TRUE(hasSent(MsgType::CITY_RAND_RESOURCE_GET));
  // The button goes with the tap itself and returns within 0.7 seconds, although no reply arrives
  // here.
  EXPECT_FALSE(spot()->gainBtn.visible());
  stage.wait(0.7);
  EXPECT_TRUE(spot()->gainBtn.visible());
}

TEST_F(Spots, theWayLeadsToTheHarvestToo) {
  enterCity();
  update(RES_STATE_WORK, 10);
  stage.wait(3);
  focusResourcePoint();
  stage.wait(3);
  // Does not use spot(), which would centre the map itself and make this check pass whatever
  // focusResourcePoint() did.
  EXPECT_TRUE(city().maplayer().isCentred(city().part<ResourceSpots>().resMoudles().at(9001)->node()));
}

}  // namespace
