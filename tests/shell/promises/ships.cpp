/*
 * Checks that the prices, times and gains which the ship windows show are what the lord really
 * pays, waits for and gets. Labels are read into a Deal, where costs are negative and gains
 * positive, and expect receives it together with the taps that should bring it about. The steps of
 * a test build on each other: a window that one step leaves open, or goods it has brought, serve
 * the next.
 */
#include "protocol/build.h"
#include "ship/ship.h"
#include "ship/windows.h"
#include "tests/shell/promises/PromiseTest.h"

namespace {

/// Ships' timber, food ... as lists of requirements show it, after those that are no goods.
constexpr int64_t sloopTimber = 3111, galleonTimber = 3113, blueprint = 3131;

}  // namespace

TEST_F(PromiseTest, ofWarships) {
  // Rows are matched to goods by position alone, so the goods must stand in the order in which the
  // window lists them. With first = 1 and five goods, requirement[1] to requirement[5] are read
  // and requirement[0] is left out.
  const auto needs = [this](std::string list, int first, std::initializer_list<int64_t> goods) {
    Deal price;
    for (int at = first; const int64_t id : goods)
      price.goods[id] -= number(fmt::format("{}/requirement[{}]/desc", list, at++));
    return price;
  };
  openWarships(3);
  play();
  expect("a galleon",
         price({{galleonTimber, "text_debris_num"}}) + needs("list_cost", 0, {FOOD, WOOD, STONE, GOLD}),
         [&] { tap("btn_build_ship"); });
  openWarships(1);
  play();
  tap("btn_tupo");
  expect("a breakthrough", needs("warship_breakthrough/nlist_2", 1, {sloopTimber, FOOD, WOOD, STONE, GOLD}),
         [&] { tap("breakthroughBtn"); });
  expect("its next level", {}, [&] { tap("btn_upgrade"); });
  EXPECT_EQ(text("text_shipLv"), "Lv.6");

  tap("btn_next");
  expect("ammunition", price({{FOOD, "text_resource_num"}}), [&] { tapAndAgree("btn_select"); });
  tap("btn_prev");
  tap("ShipSkillCell[0]");
  expect("a skill", price({{3121, "skillCell[0]/text_progress"}}), [&] { tap("skillCell[0]/btn_upgrade"); });
  tap("shipSkillView/close");
  tap("btn_fleet");
  tap("Panel_warship_cell[0]/Button_cell_up");
  // The promised value is read before the blueprints are spent, as spending them moves the label
  // on. At the end "now" may lie above it, because all blueprints go at once and may bring more
  // than one step.
  const double load = number("Warship_tech_up/next");
  expect("its technology", {{{blueprint, -double(lord.owned(blueprint))}}}, [&] {
    tap("Panel_cell[0]/Button_formation");
    tap("BackpackUse/maxBtn");
    tap("BackpackUse/btn_ok");
  });
  EXPECT_GE(number("Warship_tech_up/now"), load);
}

TEST_F(PromiseTest, ofShipParts) {
  constexpr int64_t fittings = 3101;
  openRefit();
  play();
  tap("Image_Skill[0]/Button_Refit");
  tap("Button_equip");  // a spare one is chosen
  tap("Image_Skill[0]/Button_Info");
  // "1,200/5,000" gives 1200; a text without a slash is read whole.
  const auto need = [this](const char* path) {  // it comes first here
    const std::string both = text(path);
    return me::parseThousands(both.substr(0, both.find('/')));
  };
  expect("a better part", {{{GOLD, -need("requirement[0]/desc")}, {fittings, -need("requirement[1]/desc")}}},
         [&] { tap("Button_Level"); });
  winMgr::removeWindowByName("refitPartsInfo");
  tap("Button_Factory");
  const std::string first = "Image_order[0]/", second = "Image_order[1]/";
  expect("the workshop forges fittings",
         price({{GOLD, first + "Text_Cost"}}) + Deal{{}, time(first + "Text_time")},
         [&] { tap(first + "Button_Begin"); });
  // The button that began the order now hands over what was forged.
  expect("they are done", {{{fittings, 20}}}, [&] { tap(first + "Button_Begin"); });
  // This second order is not waited for, so that there is still time left to buy off.
  tap(second + "Button_Begin");
  play(1);  // who taps twice doesn't pay
  expect("it hurries", price({{GEMS, second + "Text_Cost"}}), [&] { tap(second + "Button_Begin"); });
}

TEST_F(PromiseTest, ofVoyages) {
  openSailing();
  play();
  Deal goods = gains(contentsOf(row("ship_expedition", 11)["reward"]));  // with what stands beside each
  // The small addend keeps floor from losing a whole one: 100 goods with a bonus of 0.15 come to
  // 114.99999999999999, which would otherwise count as 114.
  for (auto& [id, count] : goods.goods) count = std::floor(count * (1 + property("HangHaiBonus")) + 1e-6);
  const double seconds = time("sailCell[0]/text_sail_time");
  tap("sailCell[0]/btn_dispatch");
  expect("a voyage", {{}, seconds}, [&] { tap("panel_item[0]"); });
  expect("what the ship brings", goods, [&] { tap("sailCell[0]/btn_claim"); });
  tap("sailCell[1]/btn_dispatch");
  tap("panel_item[0]");
  play(2);  // the first second more makes it a gem cheaper
  expect("one in a hurry", price({{GEMS, "sailCell[1]/text_diamond"}}),
         [&] { tap("sailCell[1]/btn_speed"); });
}
