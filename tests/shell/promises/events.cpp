// What events that have a world of their own promise.
#include "activity/activity.h"
#include "protocol/build.h"
#include "tests/shell/promises/PromiseTest.h"

TEST_F(PromiseTest, ofMines) {
  constexpr int64_t category = 1, mine = 0, militia = 101;
  const Value& ore = row("ore_res", mine % 4 + 1);
  constexpr GoodsId kinds[] = {WOOD, FOOD, STONE, GOLD};
  const Value army = Value::list({Value::table({{"id", militia}, {"num", 500}})});
  const auto send = [&] {
    sendCommand(build::ACTIVITY_DIGORE_EXPED(category, mine, army, 0));
    play(0.1);
  };
  sendCommand(build::ACTIVITY_DIGORE_JOIN(category, true));
  send();
  pass(8, true);
  expect("an hour in a mine", {{{kinds[ore["resource"].toInt() - 1], ore["yield"].toNumber()}}},
         [&] { pass(3'608, true); });
  send();
  const int64_t id = heard[MsgType::ACTIVITY_DIGORE_ARMY_UPDATE]["id"].toInt();
  expect("an army comes home at once", {{{ITEM_SPEED_UP, -1}}}, [&] {
    sendCommand(build::ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK(id));
    play(0.1);
  });
}

TEST_F(PromiseTest, ofTheMaze) {
  openMaze();
  play();
  tap("btn_swap_last");
  expect("another floor of the maze",
         price({{STAMINA, "mazeGoLayer/Text_tili"}}) + Deal{{{ITEM_SENIOR_MAZE_MAP, -1}}},
         [&] { tap("mazeGoLayer/swapLastBtn"); });
}
