/*
 * Watches the figures that walk about the city: workers, builders and soldiers. walkers() picks
 * those of one class from the children of the building layer, so the tests see who is on the map
 * and not what the managers believe. CityWorkers lends workers from a pool and ties them to a plot
 * by workToftId, by which releaseFarmers() takes them back. CityCrowds brings the soldiers,
 * according to the server's numbers and to whether the city is shown. Walking takes time, so many
 * checks come after a wait.
 */
#include "city/CityBuildings.h"
#include "city/CityCrowds.h"
#include "city/CityWorkers.h"
#include "city/buildings/buildingObj.h"
#include "city/mapLayer.h"
#include "tests/city/CityStage.h"

namespace {

class Walkers : public CityTest {
 protected:
  CityWorkers& workers() { return city().part<CityWorkers>(); }

  // Keeps the order of the layer, where newcomers are last. The pointers are borrowed and may go
  // stale when a figure leaves.
  template <class T>
  std::vector<T*> walkers() {
    std::vector<T*> found;
    for (const auto& child : city().buildLayer().children())
      if (auto* walker = dynamic_cast<T*>(child.get())) found.push_back(walker);
    return found;
  }
  /// Their rows, in the order in which they came.
  std::vector<int64_t> soldiers() {
    std::vector<int64_t> ids;
    for (const soldierMoudle* soldier : walkers<soldierMoudle>())
      ids.push_back(soldier->getDef()["id"].toInt());
    return ids;
  }
};

// ---------------------------------------------------------------- workers

TEST_F(Walkers, thePoolGivesParkedWorkersFirstAndEndsAt51) {
  enterCity();
  farmerMoudle* first = workers().getIdleFarmer();
  first->workToftId = 10001;
  first->moveTo({100, 100});
  // Together with first this makes 51; the next request gets null.
  for (int i = 1; i < 51; i++) ASSERT_TRUE(workers().getIdleFarmer());
  EXPECT_FALSE(workers().getIdleFarmer());

  stage.wait(1);
  // Releasing has to break off the walk: the worker is hidden and back at his homePoint, not at
  // the target. As the other 50 are still out, he is the one handed out next, and then the pool is
  // empty again.
  workers().releaseFarmers(10001);  // in the middle of his way
  stage.wait(1);
  EXPECT_FALSE(first->visible());
  EXPECT_EQ(first->position(), first->homePoint);
  EXPECT_EQ(workers().getIdleFarmer(), first);
  EXPECT_TRUE(first->visible());
  EXPECT_FALSE(workers().getIdleFarmer());
}

TEST_F(Walkers, whereNothingIsFarmedNobodyPlants) {
  enterCity();
  EXPECT_TRUE(walkers<farmerMoudle>().empty());
}

TEST_F(Walkers, theCitysOwnWorkersCarryLoadsAndGoOnWorking) {
  enterRichCity();
  std::map<farmerMoudle*, Vec2> own;
  // Keeps the workers who have a job of their own, with the place where each one starts.
  for (farmerMoudle* farmer : walkers<farmerMoudle>())
    if (farmer->farmerJob < FARMER_JOB_FREE) own[farmer] = farmer->position();

  std::map<FarmerJob, int> works, carries;
  for (int second = 0; second < 300; second++) {
    stage.wait(1);
    for (const auto& [farmer, home] : own) {
      // Adds 1 for each second in which the worker is not just walking. Carrying is an action of
      // its own, so those seconds count in works too.
      works[farmer->farmerJob] += farmer->getActionName() != ACTION_MOVE;
      carries[farmer->farmerJob] += farmer->getActionName() == ACTION_CGOLD;
      if (farmer->getActionName() == ACTION_WOOD) {
        EXPECT_EQ(farmer->position(), home);  // back at his tree
      }
    }
  }
  for (FarmerJob job : {FARMER_JOB_FOOD, FARMER_JOB_STONE, FARMER_JOB_WOOD}) {
    EXPECT_GT(carries[job], 0) << job;
    // Because works includes the loads, they are added to the limit: with 40 seconds of carrying,
    // works must exceed 90, which leaves more than 50 of other work.
    EXPECT_GT(works[job], 50 + carries[job]) << job;
  }
}

TEST_F(Walkers, buildersComeWorkAndLeaveWithTheJob) {
  enterRichCity();
  buildingObj* house = city().part<CityBuildings>().ofType(BUILDING_TYPE_HOUSE);
  ASSERT_TRUE(house);
  const Node& floor = city().maplayer().widget("floor");
  // The marks of a way are laid on the floor, so one more child means that a way is marked.
  const size_t bare = floor.children().size();
  house->walkBuilders(7, ACTION_BUILD);
  EXPECT_EQ(floor.children().size(), bare + 1);  // their way is marked
  const auto builders = [&] {
    return std::ranges::count_if(walkers<farmerMoudle>(), [&](const farmerMoudle* farmer) {
      return farmer->workToftId == house->getToftId() && farmer->getActionName() == ACTION_BUILD;
    });
  };
  // The builders have only set out, and none is at work yet.
  EXPECT_EQ(builders(), 0);
  stage.wait(60);
  EXPECT_EQ(builders(), 3);
  EXPECT_EQ(floor.children().size(), bare);
  // The 3 who walked here must leave first, or they would be counted with the 5 that
  // placeBuilders() puts at work at once.
  workers().releaseFarmers(house->getToftId());
  house->placeBuilders(7, ACTION_BUILD);
  EXPECT_EQ(builders(), 5);

  const size_t all = walkers<farmerMoudle>().size();
  // The two calls bring 2 and 1 walkers, the sign being only the direction, and sendFarmerHome()
  // adds 1: 4 in all. They must vanish at the end of their way.
  house->walkFarmers(2);
  house->walkFarmers(-1);
  house->sendFarmerHome();
  EXPECT_EQ(walkers<farmerMoudle>().size(), all + 4);
  stage.wait(60);
  EXPECT_EQ(walkers<farmerMoudle>().size(), all);
}

TEST_F(Walkers, whoStandsFartherDownIsInFront) {
  enterRichCity();
  buildingObj* market = city().part<CityBuildings>().ofType(BUILDING_TYPE_MARKET);
  ASSERT_TRUE(market);
  market->placeBuilders(1, ACTION_BUILD);
  farmerMoudle* builder = walkers<farmerMoudle>().back();
  // The same point as behind gets below, yet the builder must be drawn over the market and the
  // idle worker under it. Being its builder makes the difference, not the position.
  builder->setPosition(market->getTopPoint());  // behind it, and still to be seen
  farmerMoudle *behind = workers().getIdleFarmer(), *front = workers().getIdleFarmer();
  behind->setPosition(market->getTopPoint());
  front->setPosition(market->getBottomPoint());
  stage.wait(1);
  // The place in the drawing order; whoever has the higher number is drawn later and so lies in
  // front.
  const auto place = [this](const Node& node) {
    return std::ranges::find(city().buildLayer().drawOrder(), &node) -
           city().buildLayer().drawOrder().begin();
  };
  EXPECT_LT(place(*behind), place(market->node()));
  EXPECT_LT(place(market->node()), place(*builder));
  EXPECT_LT(place(*builder), place(*front));
}

// ---------------------------------------------------------------- soldiers

TEST_F(Walkers, aFewSoldiersOfEachTypeGatherOneTypeAfterTheOther) {
  // Sent before the city is entered, so the first type is there at once. 50 soldiers give 2
  // figures and a single one gives 1; num 0 gives none, and neither does row 9901.
  receive(MsgType::CITY_P_SOLDIER_INIT, R"({"soldier": [{"defId": 101, "num": 50}, {"defId": 102, "num": 1},
      {"defId": 9901, "num": 80}, {"defId": 201, "num": 0}, {"defId": 203, "num": 50}]})");
  enterCity();
  EXPECT_EQ(soldiers(), (std::vector<int64_t>{101, 101}));
  stage.wait(20);
  EXPECT_EQ(soldiers(), (std::vector<int64_t>{101, 101, 102, 203, 203}));

  hideCity();
  EXPECT_TRUE(soldiers().empty());
  stage.wait(20);
  EXPECT_TRUE(soldiers().empty());

  showCity();
  // This sets the soldiers coming back, and hiding the city must also stop those who are still
  // due.
  receive(MsgType::ROLE_BUILD_DATA_RERESH);
  hideCity();  // before any has come back
  stage.wait(20);
  EXPECT_TRUE(soldiers().empty());
}

TEST_F(Walkers, theOldestSoldierOfAKindMakesRoom) {
  enterRichCity();
  stage.wait(20);  // the first of the kind are there
  const int64_t barrack = city().part<CityBuildings>().ofType(BUILDING_TYPE_BARRACK)->getToftId();
  for (int i = 0; i < 30; i++) city().part<CityCrowds>().addTrainedSoldier(barrack, 101);
  // Ids 101 to 199 count as one kind here. Of the 30 newcomers and those already there, 21 remain,
  // and the 104s are gone because they came first.
  EXPECT_EQ(std::ranges::count_if(soldiers(), [](int64_t id) { return id / 100 == 1; }), 21);
  EXPECT_EQ(std::ranges::count(soldiers(), 104), 0);
}

TEST_F(Walkers, guardsWalkTheirRound) {
  struct Case {
    std::string_view army;
    std::vector<int64_t> guards;
  };
  enterRichCity();
  // Clears the ordinary soldiers away, so that soldiers() lists nothing but guards.
  city().part<CityCrowds>().onHide();
  // Walk when the army is empty or, like 401, has no row that can stand guard.
  const std::vector<int64_t> fromBarracks = {204, 104, 304};
  // Types from 201 up come before those from 101 up. Two types give 4 guards; seven types give 6,
  // one of each, and 301 is left out. Each message must replace the guards of the one before.
  for (const Case& c : {Case{R"([[101, 5], [203, 5]])", {203, 101, 101, 101}},
                        {R"([[101, 1], [102, 1], [103, 1], [104, 1], [201, 1], [202, 1], [301, 1]])",
                         {202, 201, 104, 103, 102, 101}},
                        {"[[401, 9]]", fromBarracks},
                        {"[]", fromBarracks}}) {
    receive(MsgType::MSG_GUARD_STATUS_CHANGE, R"({"status": 1, "army": )" + std::string(c.army) + "}");
    EXPECT_EQ(soldiers(), c.guards) << c.army;
  }
  // Long enough to show that the guards neither stop nor vanish at the end of a round.
  stage.wait(100);
  for (const soldierMoudle* guard : walkers<soldierMoudle>()) {
    EXPECT_TRUE(guard->visible());
    EXPECT_EQ(guard->getActionName(), ACTION_MOVE);
  }
  receive(MsgType::MSG_GUARD_STATUS_CHANGE, R"({"status": 0, "army": []})");
  EXPECT_TRUE(soldiers().empty());
}

}  // namespace
