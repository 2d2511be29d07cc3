// What events that have a world of their own promise.
#include "activity/activity.h"
#include "practice/features/Kingdom.h"
#include "practice/features/activities/maze.h"
#include "protocol/build.h"
#include "tests/shell/promises/PromiseTest.h"

// Joins the mines, lets an army dig and calls it back on foot, then sends another one and brings
// it home with an item.
TEST_F(PromiseTest, ofMines) {
  constexpr int64_t category = 1, mine = 0, militia = 101;
  const Value army = Value::list({Value::table({{"id", militia}, {"num", 500}})});
  const auto send = [&] {
    sendCommand(build::ACTIVITY_DIGORE_EXPED(category, mine, army, 0));
    play(0.1);
  };
  sendCommand(build::ACTIVITY_DIGORE_JOIN(category, true));
  play(0.1);
  // The answer to joining says how many seconds are left to wait. One more second puts the march
  // safely after that moment.
  pass(heard[MsgType::ACTIVITY_INIT_VIEW]["countdown"].toNumber() + 1);
  constexpr double way = 8, aWhile = 1000;
  send();
  // The march and the digging are passed separately: 8 seconds to arrive, then 1000 to dig.
  pass(way, true);
  pass(aWhile, true);
  // Reads the id from the latest army update, so it names the army that was sent last and may be
  // called only after a march.
  const auto armyId = [&] { return heard[MsgType::ACTIVITY_DIGORE_ARMY_UPDATE]["id"].toInt(); };
  sendCommand(build::ACTIVITY_DIGORE_DETAIL(category, mine));
  play(0.1);
  const Value digger = heard[MsgType::ACTIVITY_DIGORE_DETAIL]["list"][0];
  EXPECT_GT(digger["itemNum"].toInt(), 0);
  // The expected stone is what the mine's details say before the recall. It arrives only after the
  // way back, so the action includes another 8 seconds.
  expect("what an army has dug", {{{STONE, digger["itemNum"].toNumber()}}}, [&] {
    sendCommand(build::ACTIVITY_DIGORE_ARMY_CALLBACK(armyId()));
    play(0.1);
    pass(way, true);
  });
  send();
  const int64_t id = armyId();
  expect("an army comes home at once", {{{ITEM_SPEED_UP, -1}}}, [&] {
    sendCommand(build::ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK(id));
    play(0.1);
  });
}

TEST_F(PromiseTest, ofTheMaze) {
  constexpr int64_t spearmen = 104, guardian = 15;
  // The maze has to be entered, its guardian beaten and another floor reached before the window
  // opens, so that there is a last floor to go back to.
  lord.hear(build::MSG_MAZE_INIT());
  lord.hear(build::MSG_MAZE_PLAY(guardian));
  fightInMaze(lord, {{spearmen, 5000}});
  lord.hear(build::MAZE_SWAP_FLOOR(2, 0));
  openMaze();
  play();
  tap("btn_swap_last");
  // The stamina is read from the window, while the single map is fixed here.
  expect("another floor of the maze",
         price({{STAMINA, "mazeGoLayer/Text_tili"}}) + Deal{{{ITEM_SENIOR_MAZE_MAP, -1}}},
         [&] { tap("mazeGoLayer/swapLastBtn"); });
}

/// What these windows show stands in the messages that fill them.
TEST_F(PromiseTest, ofEvents) {
  lord.give({{PAID_GEMS, 10'000}});
  openActivities(eventGroup, ACTIVITY_ID_SIGN_IN);
  play();
  expect("the gift of the first day", {{{FOOD, number("Button_item[0]/label_num")}}},
         [&] { tap("Button_item[0]"); });

  // Sends a question and returns the answer of the given type. Where the caller ignores the
  // answer, an empty type is passed.
  const auto ask = [&](const Message& question, MsgType answer) {
    sendCommand(question);
    play(0.1);
    return heard[answer];
  };
  for (const int64_t draw : {49, 78, 95}) {
    const Value view = ask(build::ACTIVITY_INIT_VIEW(draw), MsgType::ACTIVITY_INIT_VIEW);
    // Pairs the number of draws with the field of the view that holds its price, so one loop
    // covers both buttons.
    for (const auto& [times, key] : {std::pair{1, "onceNeed"}, {10, "tenNeed"}})
      expect(fmt::format("{} draws", times), costs(amountsFrom(Value::list({view[key]}))),
             [&, times = times] { ask(build::ACTIVITY_UPDATE_DETAIL(draw, 0, 0, times), {}); });
  }

  constexpr int64_t exchange = 93;
  const Value offered = ask(build::ACTIVITY_INIT_VIEW(exchange), MsgType::ACTIVITY_INIT_VIEW)["list"];
  for (const Value& one : offered.items()) {
    const Amounts price = amountsFrom(one["source"]);
    for (const auto& [id, count] : price)
      if (id != GEMS) lord.give({{id, 2 * count}});
    expect("an exchange at an event", (costs(price) + gains(amountsFrom(one["target"]))),
           [&] { ask(build::ACTIVITY_UPDATE_DETAIL(exchange, one["defId"], 0, 1), {}); });
  }

  constexpr int64_t hero = 1, paladin = 205;
  // Set before the offers are asked for, as they depend on it.
  lord.friendship[hero] = 1'000'000;  // he sells to friends only
  const Value offers =
      ask(build::WORLD_FORT_RECURIT_SOLDIER(hero), MsgType::WORLD_FORT_RECURIT_SOLDIER)["list"];
  EXPECT_EQ(row("miracle_rectuit_def", hero)["daytxt"].text(), "Recruits Paladins");
  EXPECT_TRUE(std::ranges::any_of(offers.items(), [](const Value& c) { return c["id"].toInt() == paladin; }));
  for (int at = 0; const Value& offer : offers.items()) {
    // The deal states only the price. The soldiers are counted apart, before and after.
    const int64_t kind = offer["id"].toInt(), before = lord.soldiers[kind];
    const Deal price = costs(amountsFrom(offer["nd"]));
    expect("a hero's soldiers", price, [&] { ask(build::WORLD_FORT_SOLDIER_BUY(hero, at), {}); });
    EXPECT_EQ(lord.soldiers[kind] - before, offer["nm"].toInt());
    // Raised only at the end, because the action above captures `at` by reference and sends it as
    // the position of the offer.
    ++at;
  }

  // Publishing a policy is tried as king, so the office is filled directly.
  world.part<Kingdom>().officers[Kingdom::KING] = &lord;
  constexpr int64_t policies = 3;
  const Value policy = ask(build::KINGDOM_TYPE_DETAIL(policies), MsgType::KINGDOM_TYPE_DETAIL)["list"][0];
  expect("a policy of the kingdom", {{{GEMS, -policy["gem"].toNumber()}}},
         [&] { ask(build::KINGDOM_NATIONAL_POLICY_PUBLISH(policy["defId"], {}, 1), {}); });
}
