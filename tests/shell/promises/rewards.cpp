// What is done brings what its window shows.
#include "alliance/alliance.h"
#include "model/constants.h"
#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/features/Kingdom.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "task/task.h"
#include "task/taskRewards.h"
#include "tests/shell/promises/PromiseTest.h"

namespace {

// Adds ways to compare goods with two other sources: the numbers that a window shows, and the
// answer to an order.
class RewardPromises : public PromiseTest {
 protected:
  /// Goods side by side, of which the player reads the numbers.
  Deal shown(const std::string& row, const Value& pairs) {
    // The ids come from the table and the amounts from the window, matched by position. Adding up
    // keeps the sum right when an id stands there twice.
    Deal goods;
    for (int at = 0; const Value& pair : pairs.items())
      goods.goods[pair[0].toInt()] += number(fmt::format("{}/ItemCell[{}]/label_num", row, at++));
    return goods;
  }
  /// What the answer says must come with it.
  void expectAnswered(std::string_view name, const Message& order,
                      const std::function<Deal(const Value& answer)>& said) {
    // Empty at first and filled by the action, since the answer exists only then. This works only
    // as long as `expect` holds the deal by reference and reads it after the action.
    Deal deal;
    expect(name, deal, [&] {
      sendCommand(order);
      play();
      deal = said(heard[order.t]);
    });
    // An answer without goods would agree with a lord who got nothing, and the test would pass
    // without proving anything.
    EXPECT_NE(deal.text(), "nothing") << name;
  }
  static const Value& named(std::string_view kind, const std::string& name) {
    for (const Value& one : ::rows(kind).items())
      if (one["name"].toText() == name) return one;
    // Static, so that the returned reference stays valid when no row has this name.
    static const Value none;
    return none;
  }
};

}  // namespace

TEST_F(RewardPromises, ofTasks) {
  lord.did({Deed::helped, 0, 5});
  lord.did({Deed::beaten, 1});
  openTasks();
  play();
  tap("Button_tab_daily");
  // The title is read again in each round, because a claimed task makes room for the next one.
  for (int i = 0; i < 2; ++i) {
    const std::string task = text("task_Title_label");
    expect(task, shown("Node_Goods", named("task_list", task)["awardProps"]),
           [&] { tap("Button_get_goods"); });
  }
}

TEST_F(RewardPromises, ofAchievements) {
  sendCommand({MsgType::MSG_ACHIEVENMENT_INIT, Value::table()});
  openAchievements();
  play();
  for (int i = 0; i < 3; ++i) {
    const std::string achievement = text("achievement[0]/Text_title");
    expect(achievement,
           shown("achievement[0]/Node_rewards",
                 parsePairs(named("achievement", achievement)["awards"].toText())),
           [&] { tap("achievement[0]/Button_get"); });
    // The reward covers the list. Without this tap the next round would not reach the button of
    // the first achievement.
    Stage::tap(Vec2{640, 40});  // what he has got is shown
    play();
  }
}

TEST_F(RewardPromises, ofChapters) {
  openChapterTasks();
  play();
  for (const int at : {0, 2}) {
    const std::string cell = fmt::format("chapter_cell[{}]/", at), task = text(cell + "Text_Cell_Name");
    const auto& steps = ::rows("caphter_task").items();
    // The window shows only the text of a step, so its row is found by that text.
    const auto step = std::ranges::find(steps, task, [](const Value& one) { return one["gole"].toText(); });
    // Ends the test here if nothing was found, as the next line dereferences the iterator.
    ASSERT_NE(step, steps.end()) << task;
    expect(task, gains(amountsFrom(rewardPairs((*step)["awards"]))), [&] { tap(cell + "Button_Get"); });
    Stage::tap(Vec2{640, 40});
    play();
  }
}

TEST_F(RewardPromises, ofBattles) {
  // `power` is the stamina that the sweep has used, so it is subtracted from the items won.
  expectAnswered("a sweep of the heroes' trials", build::MSG_HEROLEVEL_SAODANG_RESULT(), [](const Value& c) {
    return gains(amountsFrom(c["itemList"])) + Deal{{{STAMINA, -c["power"].toNumber()}}};
  });
  for (int stage = 1; stage <= 5; ++stage) {
    constexpr int firstMap = 400, seconds = 60;
    // The message claims a stage that took 60 seconds, so that much time really passes before each
    // one.
    pass(seconds);
    expectAnswered(fmt::format("stage {} of the campaign", stage),
                   build::MINI_GAME_STAGE_UPDATE(firstMap + stage, seconds, true), [](const Value& c) {
                     return gains(amountsFrom(c["pointRward"])) + gains(amountsFrom(c["mapRward"]));
                   });
  }
  constexpr int64_t hero = 1;
  expect("a fort hero fights again", {{{GEMS, -row("hero", 2011)["coldtimeprice"].toNumber()}}}, [&] {
    sendCommand(build::WORLD_FORT_CLEAR_TIME(hero));
    play();
  });
}

TEST_F(RewardPromises, ofTheTreasury) {
  // The salary belongs to the king, so the lord is given the office first.
  world.part<Kingdom>().officers[Kingdom::KING] = &lord;
  expectAnswered("a king's salary", build::KINGDOM_GIVEN_SALARY(), [](const Value& c) {
    Deal salary;
    // The salary comes in two parts, the basic one and an extra. For each resource both are added.
    for (const Resource& one : resources)
      salary.goods[one.id] = c["salary"][one.name].toNumber() + c["ext"][one.name].toNumber();
    return salary;
  });
  constexpr int64_t speedUp = 103;
  expect("a gift to the treasury",
         {{{speedUp, -2}, {CONTRIBUTION, 2 * row("kingdom_donate", speedUp)["playerCon"].toNumber()}}}, [&] {
           sendCommand(build::KINGDOM_DONATE_ITEM(speedUp, 2));
           play();
         });
  // The first place of the kingdom's stock is food. Three items of 1000 each must raise it by
  // 3000.
  const int64_t before = world.part<Kingdom>().stock[0];
  constexpr int64_t foodOf1000 = 201;
  lord.give({{foodOf1000, 3}});
  sendCommand(build::KINGDOM_DONATE_ITEM(foodOf1000, 3));
  play();
  EXPECT_EQ(world.part<Kingdom>().stock[0], before + 3000);
  // The first motto is free and the second costs what the table says, so the order of the two
  // prices matters.
  for (const double price : {0.0, row("throne_def", 1)["changeNeed"].toNumber()})
    expect("a motto", {{{GEMS, -price}}}, [&] {
      sendCommand(build::KINGDOM_CHANGE_MOTTO("Ever onwards"));
      play();
    });
}

TEST_F(RewardPromises, ofBidsAndRansoms) {
  // Goes one minute past midnight. The time left is in milliseconds and is turned into seconds
  // first.
  pass(double(leftUntil(tomorrow())) / 1000 + 60);  // new lots
  expect("a bid", {{{GEMS, -50}}}, [&] {
    sendCommand(build::MSG_TRANS_CROSS_AUCTION_PRICE(1, 50, false));
    play();
  });
  Lord captor(world, "captor", 8, Value::table({{"name", "Ulf"}, {"country", 1}, {"level", 28}}));
  City& city = world.part<Land>().cities.at(lord.uid);
  // The city is made captive directly, without a battle: another lord founds an alliance, and its
  // id becomes the captor. `tellCaptor` must follow before the window opens, so that the player's
  // side knows of it.
  city.captor = world.part<Alliances>().found(captor, "Wolves").uid;
  world.part<Land>().tellCaptor(lord);
  play();
  openRansom();
  play();
  // The amount of food is read after the slider has moved, since the price depends on it.
  slide("slider_bg_food/slider_bar", 100);
  expect("a ransom", price({{FOOD, "t_food"}}), [&] { tap("Button_study"); });
  // A captor of 0 means that the city is free again.
  EXPECT_EQ(city.captor, 0);
}
