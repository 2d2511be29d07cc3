/*
 * Checks a planned march from the choice of soldiers to the message that is sent. The fixture puts
 * small tables and one player into the model; a test sends a tile if it needs one, and plan()
 * builds an order, lets fill() pick the army and returns the plan. Time, load, stamina, forecast
 * and questions are then read from that plan. Tile, bonuses and soldiers therefore have to be in
 * place before plan() is called, and a plan that is changed afterwards needs fill() again before
 * its army follows.
 */
#include "rules/march/MarchPlan.h"

#include "model/mapGeometry.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "model/records/resources.h"
#include "model/records/soldiers.h"
#include "protocol/codes.h"
#include "tests/journey.h"
#include "tests/model/ModelTest.h"

class MarchPlanTest : public ModelTest {
 protected:
  MarchPlanTest() {
    rows("cfg_soldier", R"([{"id": 101, "bigType": 1, "speed": 8, "carry": 10, "fight": 4, "traintime": 10},
                            {"id": 201, "bigType": 2, "speed": 16, "carry": 5, "fight": 5, "traintime": 20}])");
    // The small whole numbers differ from row to row, so a stamina of 5, 6, 7, 8 or 9 shows which
    // constant was taken.
    rows("cfg_const", R"([{"id": 17, "data": "0.01"}, {"id": 20, "data": "5"}, {"id": 21, "data": "40"},
        {"id": 34, "data": "6"}, {"id": 36, "data": "7"}, {"id": 44, "data": "8"}, {"id": 62, "data": "1:50"},
        {"id": 72, "data": "9"}, {"id": 77, "data": "1.5,1"}])");
    // Bosses 2 and 3 share a type and differ by icon alone, which is enough to change the stamina
    // from 8 to 9.
    rows("boss_data", R"([{"id": 1, "type": 1, "icon": "83"}, {"id": 2, "type": 2, "icon": "84"},
                          {"id": 3, "type": 2, "icon": "86"}, {"id": 4, "type": 4, "icon": "1"}])");
    rows("map_rand_event_data", R"([{"id": 1, "type": 1}, {"id": 5, "type": 5}])");
    rows("bastion_data", R"([{"id": 1, "num": 1000, "speed": 50}])");
    // The range from 0 to 20 takes in the ten tiles of plan(), so one dig lasts 600 seconds.
    rows("book_speed", R"([{"id": 1, "dist1": 0, "dist2": 20, "time": 600}])");
    // Twice as many soldiers are at home as may march, so this limit and not the stock decides the
    // size of a full army.
    user.maxTroopsNum = 1000;
    user.currentPower = 100;
    home(101, 2000);
  }
  // Replaces the count of a kind: after home(101, 3) three are at home, not 2003.
  void home(int64_t id, int64_t num) { user.soldierData.put(id, std::make_shared<soldierNumData>(id, num)); }
  // The target's tile bears on speed, army size and stamina, so it must be sent before plan() is
  // called.
  void cell(std::string_view json) { receive(MsgType::WORLD_POINT, json); }
  /// To a tile ten tiles away.
  MarchPlan plan(int64_t status, MarchOrder order = {}) {
    order.status = status;
    order.ori = {100, 100};
    // 6 across and 8 down make a distance of 10.
    order.tag = {106, 108};
    order.soldiers = user.soldierData;
    MarchPlan plan(order);
    plan.fill();
    return plan;
  }
};

TEST_F(MarchPlanTest, timeFollowsTheSlowestAndEveryBonus) {
  EXPECT_EQ(plan(TROOP_STATE_STATION).seconds(), 60);  // 10 * 240 / (8 * 5)
  // This kind is twice as fast, yet the time stays at 60, because the army keeps the pace of its
  // slowest.
  home(201, 1);
  EXPECT_EQ(plan(TROOP_STATE_STATION).seconds(), 60);
  // Without soldiers there is no slowest speed to divide by, and the time is 0.
  MarchPlan nobody = plan(TROOP_STATE_STATION);
  nobody.army.clear();
  EXPECT_EQ(nobody.seconds(), 0);

  // Bonuses that apply are added to 1 and then divide the time: 60 / 1.5 is 40, with the rally
  // bonus 60 / 2 is 30, with the one for reinforcements 60 / 3 is 20.
  user.propertyValue = Value::table({{"Speed", 0.5},
                                     {"JiHuoSpeed", 0.5},
                                     {"YuanZhuSpeed", 1.5},
                                     {"AtkCitySpeed", 2.5},
                                     {"ThroneAtkArmySpeed", 25}});
  EXPECT_EQ(plan(TROOP_STATE_STATION).seconds(), 40);
  for (int64_t status :
       {TROOP_STATE_RALLY_WAIT, TROOP_STATE_RALLY_MARCH, TROOP_STATE_RALLY_WAIT_3, TROOP_STATE_RALLY_MARCH_2})
    EXPECT_EQ(plan(status).seconds(), 30) << status;
  EXPECT_EQ(plan(TROOP_STATE_REINFORCE).seconds(), 20);
  EXPECT_EQ(plan(TROOP_STATE_OCCUPY).seconds(), 25);

  cell(R"({"x": 106, "y": 108, "type": 100, "uid": 9, "state": 4})");
  EXPECT_EQ(plan(TROOP_STATE_ATTACK).seconds(), 40);  // an ally's city
  // In state 1 the city counts as hostile and its bonus joins in: 60 / (1 + 0.5 + 2.5) is 15.
  cell(R"({"x": 106, "y": 108, "type": 100, "uid": 9, "state": 1})");
  EXPECT_EQ(plan(TROOP_STATE_ATTACK).seconds(), 15);
  cell(R"({"x": 106, "y": 108, "type": 0, "bossId": 1, "bossTime": 1000, "bossHp": 5})");
  EXPECT_EQ(plan(TROOP_STATE_ATTACK_BOSS).seconds(), 8);

  // With the bonuses gone the march would take 60 seconds again; being away halves that.
  user.propertyValue = {};
  beAway(CROSS_ACT_FLAG);
  EXPECT_EQ(plan(TROOP_STATE_STATION).seconds(), 30);
}

TEST_F(MarchPlanTest, capacityIsWhatMayGoAndWhatFindsRoom) {
  EXPECT_EQ(plan(TROOP_STATE_ATTACK).army.total(), 1000);
  // Half of 999 is 499.5 and has to give 500, so cutting off the fraction would fail here.
  for (auto [capacity, percent, limit] : {std::tuple{1000, 30, 300}, {999, 50, 500}, {1000, 100, 1000}}) {
    user.maxTroopsNum = capacity;
    MarchPlan part = plan(TROOP_STATE_ATTACK);
    part.percent = percent;
    EXPECT_EQ(part.limit(), limit);
  }
  // The room left in the rally caps the army, but does not raise it above the player's own 1000,
  // and a negative room counts as none.
  EXPECT_EQ(plan(TROOP_STATE_RALLY_MARCH, {.room = 500}).capacity(), 500);
  EXPECT_EQ(plan(TROOP_STATE_RALLY_MARCH, {.room = 5000}).capacity(), 1000);
  EXPECT_EQ(plan(TROOP_STATE_RALLY_MARCH, {.room = -3}).capacity(), 0);

  // The table allows 1000 in this stronghold and 300 are there, so 700 more find room, and just
  // those 300 can come back. Its speed of 50 is a percentage: 60 / 1.5 is 40.
  const auto stronghold = std::make_shared<bastionData>(
      bastionData{parseJson(R"({"strongHoldId": 1, "strongHoldLv": 1, "army": [[101, 300]]})")});
  const MarchPlan there = plan(TROOP_STATE_MOBILIZE, {.to = stronghold}),
                  back = plan(TROOP_STATE_MOBILIZE_BACK, {.from = stronghold});
  EXPECT_EQ(there.capacity(), 700);
  EXPECT_EQ(there.seconds(), 40);  // strongholds speed their own
  EXPECT_EQ(back.capacity(), 300);
}

TEST_F(MarchPlanTest, shipsCarryHurryAndMakeRoom) {
  rows("ship_tech", R"([{"id": 1, "type": 2, "order": 1, "level": 0, "exttype": "Speed", "ext": "0.5"},
                        {"id": 2, "type": 2, "order": 2, "level": 0, "exttype": "BingliAdd", "ext": 500},
                        {"id": 3, "type": 2, "order": 3, "level": 0, "exttype": "Carry", "ext": 0.1}])");
  // No ship is listed, yet the rows of level 0 count, and the bonuses below come from them.
  receive(MsgType::MSG_WARSHIP_INIT, R"({"list": []})");
  MarchPlan with = plan(TROOP_STATE_ATTACK);
  EXPECT_EQ(with.load(), 10'000);
  with.shipType = 2;
  with.fill();
  // 1000 + 500 soldiers carry 10 each and a tenth more, which is 16,500; the time is 60 / 1.5.
  EXPECT_EQ(std::tuple(with.army.total(), with.load(), with.seconds()), std::tuple(1500, 16'500, 40));
  with.shipType = 1;  // gives nothing, and leaves nothing of the other
  with.fill();
  EXPECT_EQ(std::tuple(with.army.total(), with.load(), with.seconds()), std::tuple(1000, 10'000, 60));
}

TEST_F(MarchPlanTest, armiesCarryWhatTheyGoFor) {
  // 345 / 10 is 34.5, and the half load needs a soldier of its own.
  cell(R"({"x": 106, "y": 108, "type": 0, "eventId": 1, "data": 345})");
  EXPECT_EQ(plan(TROOP_STATE_EXPLORE).army.total(), 35);
  cell(R"({"x": 106, "y": 108, "type": 0, "eventId": 5, "data": 345})");
  EXPECT_EQ(plan(TROOP_STATE_EXPLORE).army.total(), 1000);  // here one fights
  MarchPlan digs = plan(TROOP_STATE_ARCH);
  EXPECT_EQ(digs.army.total(), 6);  // 50 to carry, and one for safety
  // Twenty digs need 20 * 50 = 1000 to carry, so 100 soldiers and the one for safety; they last 20
  // * 600 seconds.
  digs.digs = 20;
  digs.fill();
  EXPECT_EQ(digs.army.total(), 101);
  EXPECT_EQ(digs.digTime(), 12'000);
}

TEST_F(MarchPlanTest, staminaGoesByTheTarget) {
  // The tile outweighs the order: a plain attack on boss 3 costs the same 9 as a boss attack,
  // while on an empty tile it costs nothing. Type 4 falls back to the 6 of type 1.
  const std::tuple<int64_t, const char*, int64_t> cases[] = {
      {TROOP_STATE_ATTACK, R"({"x": 106, "y": 108, "type": 0})", 0},
      {TROOP_STATE_EXPLORE, R"({"x": 106, "y": 108, "type": 0, "eventId": 5})", 7},
      {TROOP_STATE_ATTACK_BOSS, R"({"x": 106, "y": 108, "type": 0, "bossId": 1, "bossTime": 9, "bossHp": 5})",
       6},
      {TROOP_STATE_ATTACK_BOSS, R"({"x": 106, "y": 108, "type": 0, "bossId": 2, "bossTime": 9, "bossHp": 5})",
       8},
      {TROOP_STATE_ATTACK_BOSS, R"({"x": 106, "y": 108, "type": 0, "bossId": 3, "bossTime": 9, "bossHp": 5})",
       9},
      {TROOP_STATE_ATTACK, R"({"x": 106, "y": 108, "type": 0, "bossId": 3, "bossTime": 9, "bossHp": 5})", 9},
      {TROOP_STATE_ATTACK_BOSS, R"({"x": 106, "y": 108, "type": 0, "bossId": 4, "bossTime": 9, "bossHp": 5})",
       6},
      {TROOP_STATE_HERO_LEVEL, R"({"x": 106, "y": 108, "type": 0})", 5},
  };
  for (const auto& [status, target, cost] : cases) {
    cell(target);
    EXPECT_EQ(plan(status).stamina(), cost) << status << target;
  }
  // Exactly as much as needed is enough. The boss attack costs more than 5, and being tired is
  // then the first thing next() reports.
  user.currentPower = 5;
  EXPECT_TRUE(plan(TROOP_STATE_HERO_LEVEL).hasStamina());
  EXPECT_EQ(plan(TROOP_STATE_ATTACK_BOSS).next(), MarchPlan::tired);
}

TEST_F(MarchPlanTest, forecastComparesPowerWithTheDefenders) {
  // A thousand of power 4 each; ten tiles away defenders are a tenth stronger.
  const auto against = [&](int64_t count, int64_t status = TROOP_STATE_ATTACK) {
    return plan(status, {.path = Value::table({{"npcValue", Value::list({Value::list({101, count})})}})})
        .forecast();
  };
  // The army's power is 4000. Against 600 * 4 * 1.1 = 2640 that is 1.52 times as much, above the
  // 1.5 in the constants; 900 give 3960, just below 4000; 910 give 4004, just above.
  EXPECT_EQ(against(600), MarchPlan::good);
  EXPECT_EQ(against(900), MarchPlan::fair);
  EXPECT_EQ(against(910), MarchPlan::bad);
  EXPECT_EQ(against(600, TROOP_STATE_STATION), MarchPlan::hidden);
  EXPECT_EQ(plan(TROOP_STATE_ATTACK).forecast(), MarchPlan::hidden);
  // A hostile city makes the forecast unknown even where the order brings numbers of defenders.
  cell(R"({"x": 106, "y": 108, "type": 100, "uid": 9, "state": 1})");
  EXPECT_EQ(against(600), MarchPlan::unknown);
}

TEST_F(MarchPlanTest, questionsComeInTheirOrder) {
  using Steps = std::vector<MarchPlan::Step>;
  // Asks as a window would, each time from the step after the last answer. It ends only because
  // next() returns ready once nothing else is left to ask.
  const auto steps = [](const MarchPlan& plan) {
    Steps steps{plan.next()};
    while (steps.back() != MarchPlan::ready) steps.push_back(plan.next(MarchPlan::Step(steps.back() + 1)));
    return steps;
  };
  // 1001 defenders are one more than the army of 1000. Stationing with the same path raises no
  // question.
  const Value path = Value::table({{"npc", 1001}, {"notice", 1}});
  EXPECT_EQ(steps(plan(TROOP_STATE_ATTACK, {.path = path})),
            (Steps{MarchPlan::outnumbered, MarchPlan::battle, MarchPlan::ready}));
  EXPECT_EQ(steps(plan(TROOP_STATE_STATION, {.path = path})), Steps{MarchPlan::ready});
  // The march takes 60 seconds, so 59 are too few and 60 are just in time.
  EXPECT_EQ(steps(plan(TROOP_STATE_RALLY_MARCH, {.countdown = Deadline(59'000)})),
            (Steps{MarchPlan::lateForRally, MarchPlan::ready}));
  EXPECT_EQ(steps(plan(TROOP_STATE_RALLY_MARCH, {.countdown = Deadline(60'000)})), Steps{MarchPlan::ready});

  const auto lost = [&](int reverts, int gems) {
    return steps(
        plan(TROOP_STATE_HERO_LEVEL,
             {.hero = Value::table({{"isWin", false}, {"revert", reverts}, {"revertGem", gems}})}))[0];
  };
  EXPECT_EQ(lost(0, 0), MarchPlan::heroLost);
  EXPECT_EQ(lost(1, 0), MarchPlan::heroReverts);
  EXPECT_EQ(lost(1, 5), MarchPlan::heroRevertsForGems);

  // The army was filled for one dig and is left at 6 soldiers, who carry 60 of the 1000 that
  // twenty digs need.
  MarchPlan digs = plan(TROOP_STATE_ARCH);
  digs.digs = 20;
  EXPECT_EQ(steps(digs), (Steps{MarchPlan::lightLoad, MarchPlan::ready}));
  digs.army.clear();
  EXPECT_EQ(digs.next(), MarchPlan::nobody);
}

TEST_F(MarchPlanTest, ordersAreToldAsTheServerExpects) {
  home(101, 3);
  // Takes the plan by value, so the pet is set on a copy. The result is compared as text, which
  // makes the order of the fields count too.
  const auto told = [&](MarchPlan plan) {
    plan.pet = 77;
    plan.send();
    return toJson(sent.back().c);
  };
  const std::string there = R"({"ox":100,"oy":100,"x":106,"y":108,"status":)",
                    army = R"(,"army":[{"id":101,"num":3}],"shipType":0)";
  // Of these orders only the return from a stronghold passes the pet on; the others send 0.
  EXPECT_EQ(told(plan(TROOP_STATE_MOBILIZE_BACK)),
            there + "73" + army + R"(,"archtime":0,"petDefId":77,"waitTime":0,"teamId":0})");
  EXPECT_EQ(told(plan(TROOP_STATE_ARCH)),
            there + "46" + army + R"(,"archtime":1,"petDefId":0,"waitTime":0,"teamId":0})");
  EXPECT_EQ(told(plan(TROOP_STATE_MAZE_HUNT, {.mazeHuntId = 5})),
            there + "2014" + army + R"(,"archtime":0,"petDefId":0,"waitTime":0,"teamId":0,"mazeHuntId":5})");
  // Ore is ordered by group and index in a message of its own, without tiles or status.
  EXPECT_EQ(told(plan(TROOP_STATE_DIGORE, {.ore = Value::table({{"groupId", 4}, {"index", 2}})})),
            R"({"id":4,"index":2)" + army + "}");
}
