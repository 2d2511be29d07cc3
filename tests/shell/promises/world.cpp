// What marches take and what land costs.
#include "city/screens.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "practice/Marches.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/march/MarchPlan.h"
#include "tests/shell/promises/PromiseTest.h"
#include "world/lands/lands.h"
#include "world/lands/ownLand.h"

// Compares what a MarchPlan says of stamina and seconds with what the lord loses and what the
// newest march records. The last march is then called back and hurried twice, so it has to be
// still under way by then.
TEST_F(PromiseTest, ofMarches) {
  Land& land = world.part<Land>();
  Marches& marches = world.part<Marches>();
  const Tile home = land.cities.at(lord.uid).tile;
  sendCommand(build::WORLD_MAP_VIEW(home.x, home.y));
  play();
  // Searches the rows y = -ring and y = +ring of ever wider squares around the city. At ring 3
  // these are the tiles from x - 3 to x + 3, three rows away on either side. If no tile up to ring
  // 29 is meant, the test is marked as failed and home is returned, so that the caller still has a
  // tile.
  const auto find = [&](auto&& isMeant) {
    for (int64_t ring = 3; ring < 30; ++ring)
      for (int64_t x = -ring; x <= ring; ++x)
        for (const int64_t y : {-ring, ring})
          if (const Tile tile{home.x + x, home.y + y}; isMeant(tile)) return tile;
    ADD_FAILURE() << "there is none";
    return home;
  };
  // Stamina is noted before the plan is sent, so the difference afterwards is negative, as costs
  // are. The march's time is in milliseconds and the plan's in seconds, hence the division.
  // ASSERT_FALSE leaves only this lambda: the test itself goes on with the next march.
  const auto march = [&](std::string_view name, int64_t status, Tile to) {
    MarchPlan plan({.status = status, .ori = home, .tag = to, .soldiers = soldierState().soldierData});
    plan.fill();
    const double stamina = lord.owned(STAMINA);
    plan.send();
    play(0.1);
    const auto all = marches.of(lord);
    ASSERT_FALSE(all.empty()) << name << newestTip(*this);
    compare(name, {{{STAMINA, -double(plan.stamina())}}, plan.seconds()},
            {{{STAMINA, lord.owned(STAMINA) - stamina}}, double(all.back()->time) / 1000});
  };
  march("a march to free land", TROOP_STATE_ATTACK, find([&](Tile at) {
          return land.isDry(at) && !land.at(at) && !land.guestAt(at) && !land.cityOn(at) && !land.isFort(at);
        }));
  march("against a monster", TROOP_STATE_ATTACK_BOSS,
        find([&](Tile at) { return land.guestAt(at).monster > 0; }));
  const Tile caravan{home.x - 2, home.y - 1};  // on his own land
  ASSERT_EQ(land.guestAt(caravan).find, 1);
  march("to a find", TROOP_STATE_EXPLORE, caravan);
  // Taken from the newest march, the one to the find, as the commands below name an army by its
  // id.
  const int64_t id = marches.of(lord).back()->id;
  pass(20, true);
  sendCommand(build::WORLD_MAP_ARMY_CALL_BACK(id));
  // With false the hurry is paid for with one item, with true in gems.
  expect("an army hurries", {{{ITEM_SPEED_UP, -1}}},
         [&] { sendCommand(build::WORLD_ARMY_CALL_BACK(id, false)); });
  constexpr int64_t hurrying = 32;
  // The price in gems comes from the table of constants, not from a window.
  expect("once more, for gems", {{{GEMS, -cfgStore().row(CfgType::CFG_CONST, hurrying)["data"].toNumber()}}},
         [&] { sendCommand(build::WORLD_ARMY_CALL_BACK(id, true)); });
}

TEST_F(PromiseTest, ofLand) {
  Land& land = world.part<Land>();
  const Tile home = land.cities.at(lord.uid).tile, site{home.x + 2, home.y - 2};
  sendCommand(build::WORLD_MAP_VIEW(home.x, home.y));
  play();
  // Rows follow the order of resources. The same layer shows the cost of building and of
  // improving, so this serves both, but it must be open when the cost is read.
  const auto cost = [this] {
    Deal cost;
    for (int at = 0; const Resource& resource : resources)
      cost.goods[resource.id] -= number(fmt::format("buildTradeLayer/requirement[{}]/desc", at++));
    return cost;
  };
  openStrongholdCost(site);
  play();
  const double seconds = time("buildTradeLayer/ntime");
  expect("a stronghold", cost(), [&] {
    tap("optBtn_create");
    tap("bastionDialog/okBtn");
  });
  // The window tells whole seconds while the land keeps milliseconds, so the rest is cut off:
  // 90,750 ms count as 90 s.
  compare("it takes", {{}, seconds},
          {{}, std::floor(double(land.at(site)->hold->until - orderedAt()) / 1000)});

  // The stronghold built above has to be in the map by now, since begin() of an empty map can't be
  // dereferenced.
  const auto hold = worldMapData().bastionData.begin()->second;
  openStrongholdCost(hold->point, hold);
  play();
  expect("a better one at once", cost() + price({{GEMS, "optBtn_lvup_imm/diamondNum"}}),
         [&] { tapAndAgree("optBtn_lvup_imm"); });

  // One move with the items he has and one with none. Both counts are fixed before the first
  // round, and give takes the difference: if he still owns 2 when the second begins, it adds 0 -
  // 2.
  for (const int64_t items : {lord.owned(ITEM_MOVE_CITY), int64_t(0)}) {
    lord.give({{ITEM_MOVE_CITY, items - lord.owned(ITEM_MOVE_CITY)}});
    const Tile to = land.siteNear(home, 6);
    // The lord gets each tile the city will cover before the offer is asked for. The comma keeps
    // both calls in the loop, put before give.
    for (const Tile part : Land::partsOf(to))
      land.put(part, {.until = serverNow() + day}), land.give(part, &lord);
    const CityMoveOffer offer = cityMoveOffer(to);
    expect("the city moves", {{{GEMS, -double(offer.gems)}, {ITEM_MOVE_CITY, offer.withItem ? -1 : 0}}}, [&] {
      sendCommand(build::WORLD_MAP_MOVE_CITY(to.x, to.y));
      play();
    });
  }
}

TEST_F(PromiseTest, ofProtection) {
  const City& city = world.part<Land>().cities.at(lord.uid);
  // Time is moved on to one second past what was said, so each call begins where the state before
  // it has ended. If the window says 28,800 s and 28,798.6 s are left, the gap of 1.4 s is taken
  // for rounding and the promise counts as kept; with 28,790 s left, the real time is compared and
  // the check fails.
  const auto lasts = [&](std::string_view name, double said, bool isSafe) {
    EXPECT_EQ(city.isProtected(), isSafe) << name;
    // Adding serverNow() and taking away nowMs() removes the gap between the two clocks.
    const double left = double(city.shieldLeft() - me::nowMs() + serverNow()) / 1000;
    constexpr double rounded = 2;  // whole seconds are told, and shown
    compare(name, {{}, said}, {{}, std::abs(said - left) < rounded ? said : left});
    pass(said + 1, true);
    sendCommand(build::ROLE_PROTECTED_INFO());
    play();
    EXPECT_FALSE(city.isProtected()) << name;
  };
  openProtection();
  play();
  expect("a shield", {}, [&] { tap("Button_study"); });
  lasts("it lasts", time("Text_1"), true);
  lasts("then it rests", time("Text_1_0"), false);
  tap("Button_study");
  // An hour after the shield has ended the lord is in the rest that follows, which the gems below
  // cut short.
  pass(double(city.shieldLeft()) / 1000 + 3600, true);
  sendCommand(build::ROLE_CANCEL_PROTECTED());  // there is nothing to lower
  play();
  expect("it need not", price({{GEMS, "price"}}), [&] { tapAndAgree("Button_study_0"); });
  expect("and can be raised again", {}, [&] { tap("Button_study"); });
  EXPECT_TRUE(city.isProtected());
  pass(24 * 3600, true);
  winMgr::removeAllWindows();

  constexpr int64_t banner = 322;
  lord.give({{banner, 1}});
  play();
  expect("a truce", {{{banner, -1}}}, [&] {
    // The command wants the key under which the item lies in the pack, not its defId, so the pack
    // is searched by defId. The item must have arrived by then, as the result is used without a
    // check for end().
    const auto item =
        std::ranges::find(itemState().pkg, banner, [](const auto& one) { return one.second->defId; });
    sendCommand(build::ROLE_BACKPACK_USE((*item).first, 1));
  });
  lasts("of eight hours", 8 * 3600, true);
}
