/*
 * Opens the windows of heroes, relics and guards, reads the prices and rewards shown there, and
 * then taps the button to see whether exactly that is paid and gained. Prices are read before the
 * tap, as the deal is built before the action runs. Where something should make the lord stronger,
 * a property is read before and after. Lists that a window needs are asked for before it is
 * opened.
 */
#include "arch/arch.h"
#include "arch/windows.h"
#include "hero/hero.h"
#include "protocol/build.h"
#include "tests/shell/promises/PromiseTest.h"
#include "troops/troops.h"

TEST_F(PromiseTest, ofHeroes) {
  constexpr int64_t valour = 6101, seal = 6105;
  sendCommand(build::WORLD_FORT_HERO_IDENTIFY_LIST());
  play();
  openFortIdentify();
  play();
  tap("Button_upgrade");
  const Deal step = price({{valour, "item_need"}, {STONE, "res_need"}});
  expect("a step of a hero's card", step, [&] { tap("optBtn_lvup"); });
  // With no pages left, the step can succeed only by buying them, which the check box allows. At
  // 30 gems a page and 5 pages needed, 150 gems are expected.
  lord.give({{valour, -lord.owned(valour)}});
  play();
  tap("CheckBox_AutoBuy");
  const double each = number("Text_sellNum");
  expect("one with bought pages", price({{STONE, "res_need"}}) + Deal{{{GEMS, -each * number("item_need")}}},
         [&] { tap("optBtn_lvup"); });

  tap("Image_item");
  tap("a_shop_cell_bg[0]/Button_buy");
  tap("offer[0]");
  // Even at the left end of the slider one seal is used, and the number of pages is read after it
  // has moved.
  slide("Slider_worker", 0);
  expect("pages for a seal", {{{seal, -1}, {valour, number("Text_itemNum")}}}, [&] { tap("Button_use"); });
}

TEST_F(PromiseTest, ofHeroSkills) {
  // A buff that ended during the hour below would lower the attack too, and the last comparison
  // with `before` would fail.
  pass(7200, true);  // buffs have run
  sendCommand(build::WORLD_FORT_HERO_IDENTIFY_LIST());
  sendCommand(build::WORLD_FORT_HERO_SKILL_LIST());
  play();
  openHeroSkills();
  play();
  const double before = property("SoldierAtk");
  tap("Panel_skillSample[0]/Button_heroSkill");
  EXPECT_EQ(text("Text_desc"), "Attack of all soldiers +10% for an hour.");
  expect("a hero's skill", {}, [&] { tap("Button_use"); });
  EXPECT_NEAR(property("SoldierAtk") - before, 0.1, 1e-9);
  // The skill lasts an hour, so after 3600 seconds the attack must be back at its old value.
  pass(3600);
  EXPECT_NEAR(property("SoldierAtk"), before, 1e-9);
}

TEST_F(PromiseTest, ofRelics) {
  constexpr int64_t bram = 441, coin = 434, letter = 437, storms = 454, shard = 431;
  openArchaeology();
  play();
  // The action includes 1.5 seconds of play, so the making is over before the goods are compared.
  const auto make = [this](std::string_view order, const Deal& said) {
    expect(order, said, [this] {
      tap("Button_Altas");
      play(1.5);
    });
  };
  // Takes the place of the fixture's `price` in this test. The window shows numbers without ids,
  // so the caller names the finds in the order in which they stand there.
  const auto price = [this](std::initializer_list<int64_t> finds) {
    Deal price;
    for (int at = 0; const int64_t id : finds)
      price.goods[id] -= number(fmt::format("pitch_group_bg[{}]/pitch_group_num", at++));
    return price;
  };
  tap("midlist_node/book[0]");
  // The same button first calls the hero and then raises his card. The second price is read after
  // the first is paid, so it belongs to the raising.
  make("a hero is called", price({coin, letter}) + gains({{bram, 1}}));
  make("his card is raised", price({coin, storms}));

  openManual();
  play();
  tap("Image_Item[0]/Button_LevelUp");
  const double before = property("BuildTime");
  // The number of shards is read only after all have been chosen, as it is the price of the level.
  tap("Button_ChooseAll");
  expect("a better manual", {{{shard, -number("Text_Num")}}},
         [&] { tapAndAgree("archManualTechLevel/Button_LevelUp"); });
  EXPECT_NEAR(property("BuildTime") - before, 0.02, 1e-9);
}

TEST_F(PromiseTest, ofGuards) {
  openGuards();
  play();
  tap("Button_Setting");
  tap("Button_Battle");
  tap("Button_Tech");
  tap("guardTechItem[0]");
  tap("guardTechItem[0]/Button_QH");
  // One lesson must raise attack and defence alike, so both are read beforehand.
  const double before = property("AtkBigType1Plus"), defence = property("DefBigType1Plus");
  expect("what guards learn", price({{GOLD, "cost[0]/need"}, {ITEM_GUARD_BADGE, "cost[1]/need"}}),
         [&] { tap("defSoldierTechLevelUpLayer/btn_ok"); });
  EXPECT_NEAR(property("AtkBigType1Plus") - before, 0.01, 1e-9);
  EXPECT_NEAR(property("DefBigType1Plus") - defence, 0.01, 1e-9);
  // Clears the guards' windows away, so that the names tapped next are found in the patrol window.
  winMgr::removeAllWindows();

  openGuardPatrol();
  play();
  // The deal holds no goods, only the 20 seconds that a patrol takes. Its finds can be fetched
  // after that.
  expect("a patrol", {{}, 20}, [&] {
    tap("patrolBtn");
    tap("msgBox/btn_ok");
  });
  tap("defSoldierPatrol/awardBtn");
  Deal found;
  // The order of these ids is that of the cells in the window, from which only numbers can be
  // read.
  for (int at = 0; const GoodsId id : {GOLD, SILVER_HONOUR, BRONZE_HONOUR, ITEM_MARBLE, ITEM_GUARD_BADGE})
    found.goods[id] = number(fmt::format("ItemCell[{}]/label_num", at++));
  expect("what it has found", found, [&] { tap("defSoldierPatrolAward/awardBtn"); });
}
