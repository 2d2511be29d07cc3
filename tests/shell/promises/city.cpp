// Buildings, fields and taxes, soldiers and scholars. What their windows show comes from the functions that
// are asked here.
#include "city/screens.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/economy.h"
#include "model/itemQueries.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/records/payments.h"
#include "model/records/resources.h"
#include "model/records/soldiers.h"
#include "model/state/buildings.h"
#include "model/state/soldiers.h"
#include "model/techMgr.h"
#include "practice/features/Shops.h"
#include "protocol/build.h"
#include "rules/purchase.h"
#include "rules/treatment.h"
#include "tests/shell/promises/PromiseTest.h"

namespace {

constexpr int centre = 4001, hospital = 3005, barracks = 3001, academy = 4004, farm = 20001, wonder = 8001;
constexpr int militia = 101, masonry = 501;

// The table is keyed by resource name, the deal by resource id, so deals built here can be added
// to and compared with the others.
Deal resourcesOf(const Value& c) {
  Deal deal;
  for (const Resource& resource : resources) deal.goods[resource.id] = c[resource.name].toNumber();
  return deal;
}
// A deal counts from the lord's side, so what he pays is negative. The stock of a price stands in
// the order of `resources`, which is why one index serves both.
Deal costs(const PriceRequest& price) {
  Deal deal{.seconds = price.time};
  for (size_t i = 0; i < resources.size(); ++i) deal.goods[resources[i].id] = -price.stock[i];
  return deal;
}
/// At once: gems for the time and for what is lacking.
Deal atOnce(const PriceRequest& price, int64_t gems) {
  // With 500 wood to pay and 300 owned, the deal says -300 wood, and the gems cover the other 200.
  // The stock is read here, so this must be called before the order is sent.
  Deal deal{{{GEMS, -double(gems)}}};
  for (size_t i = 0; i < resources.size(); ++i)
    deal.goods[resources[i].id] = -std::min(price.stock[i], ownedStock()[i]);
  return deal;
}

// Sends orders directly instead of tapping through windows. Its own `expect` takes the message
// itself, because it has to send the same order several times: once for each good that is one
// short, then once in earnest.
class CityPromises : public PromiseTest {
 protected:
  // The short play lets the order take effect before anything is compared.
  void order(const Message& message) {
    sendCommand(message);
    play(0.1);
  }
  using PromiseTest::expect;
  /// Whoever has one too few of anything gets and pays nothing; just enough is enough.
  void expect(std::string_view name, const Deal& said, const Message& message) {
    // Remembers what was taken beyond the need, so that it can be handed back after the real
    // order.
    Amounts spare;
    for (const auto& [good, count] : said.goods) {
      // Costs are negative in a deal, so they turn into a positive need here. Gains give a need of
      // zero or less and are skipped.
      const int64_t need = -std::llround(count);
      // When a deal includes gems, a missing resource is no reason for refusal, as gems would buy
      // it. The one-too-few check would fail for such goods, so it is left out.
      const bool isBought = findResource(good) && said.goods.contains(GEMS);  // what lacks, for gems
      if (need <= 0 || isBought) continue;
      // With 100 owned and 30 needed, the spare is 70 and 71 are taken, which leaves 29. The order
      // must then change nothing. One is given back afterwards, so 30 remain, and the next good is
      // tested with this one already sufficient.
      spare.emplace_back(good, lord.owned(good) - need);
      lord.give({{good, -spare.back().second - 1}});
      PromiseTest::expect(fmt::format("{}: one too few", name), {}, [&] { order(message); });
      lord.give({{good, 1}});
    }
    // By now the lord owns exactly what each checked cost needs, so this order has to go through.
    PromiseTest::expect(name, said, [&] { order(message); });
    lord.give(spare);
  }
  static Value soldiers(int64_t kind, int64_t count) {
    return Value::list({Value::table({{"id", kind}, {"num", count}})});
  }
};

}  // namespace

TEST_F(CityPromises, ofBuildings) {
  constexpr int plot = 10018, houses = 1;
  const Value& house = cfgStore().row(CfgType::BUILDING_SHOP, houses)["def"];
  // Read before the order, as the check below is on the difference.
  const int64_t workers = user().curfarmer;
  // The two builders appear both in the building time and in the message. If the numbers differed,
  // the expected seconds would belong to another order.
  expect("a house, two builders", costs(priceOf(house, getBuildTimeByWorkers(2, house))),
         build::CITY_BUILDING_STRUCT(houses, plot, 2));
  EXPECT_EQ(user().curfarmer - workers, house["out2"].toInt());

  const Value& next = buildingState().building[hospital]->getNextLevelDef();
  // An upgrade takes its seconds from `time2` of the next level's row. The price kind goes with
  // them, because `gemsFor` turns that time into gems.
  const PriceRequest grown = priceOf(next, next["time2"].toNumber(), PRICE_BUILD_TIME);
  expect("a better hospital at once", atOnce(grown, gemsFor(grown)),
         build::CITY_BUILDING_UPLEVEL(hospital, 4, 1));
}

TEST_F(CityPromises, ofFields) {
  // The amount grown is read from the field's state below, so the farm is asked about first.
  order(build::CITY_RESOURCE_INFO(farm));
  const auto& field = buildingState().building[farm];
  expect("what a farm has grown", {{{FOOD, field->data.toNumber()}}}, build::CITY_GET_RESOURCE(farm));
  // The harvest above already used up a little time. Subtracting what has passed since that order,
  // in milliseconds, makes the wait end one hour after it.
  pass(3600 - double(me::nowMs() - orderedAt()) / 1000, true);
  const double more = 1 + property("FoodAdd");
  // The bonus is a fraction and the rounding comes last: an output of 1005 with `FoodAdd` at 0.1
  // gives 1105.5, so 1105 food is expected.
  expect("an hour later",
         {{{FOOD, std::floor(double(getOutputByWorkers(double(field->worker), field->getDef())) * more)}}},
         build::CITY_GET_RESOURCE(farm));

  // A function and not a value, because the offer is read anew for each collection.
  const auto taxes = [] { return resourcesOf(user().taxInfo["info"]); };
  expect("taxes", taxes(), build::CITY_TAX_GET({}, 0));
  // The first argument is what separates this from the free collection above: 1 pays `payNeed` in
  // gems, an empty one takes the taxes free.
  expect("taxes for gems", taxes() + Deal{{{GEMS, -user().taxInfo["payNeed"].toNumber()}}},
         build::CITY_TAX_GET(1, 0));

  // Binding by value copies the map entry, so `place` stays usable after the orders below change
  // the map.
  const auto [place, orchard] = *user().cityRandResource.begin();
  const Value& fruit = orchard->getDef();
  order(build::CITY_RAND_RESOURCE(place));
  // The fruit can be fetched only after its growing time, counted from the order just sent.
  pass(fruit["time"].toNumber(), true);
  expect("an orchard", {{{FOOD, fruit["out"].toNumber()}}}, build::CITY_RAND_RESOURCE_GET(place));
}

TEST_F(CityPromises, ofSoldiers) {
  order(build::CITY_P_SOLDIER_VIEW(barracks));
  // The barracks state gives the time for one soldier in millionths of a second, so 12,000,000
  // would mean 12 seconds. It is there only after the view has been asked for.
  const double seconds = double(soldierState().produceSoldierLockData[barracks]->list[militia]->num) / 1e6;
  // The price is made for one soldier and then multiplied, time included.
  const PriceRequest batch = priceOf(cfgStore().row(CfgType::CFG_SOLDIER, militia), seconds) * 20;
  expect("twenty militia", costs(batch), build::CITY_P_SOLDIER(militia, 20, barracks));
  expect("twenty militia at once", atOnce(batch, gemsFor(batch)),
         build::CITY_P_SOLDIER(militia, 20, barracks, 1));

  // The offer for a promotion is taken from this answer: resources and time for one soldier, the
  // time in milliseconds. The price below divides that by 1000 and multiplies everything by ten.
  order(build::CITY_UP_SOLDIER_INIT(barracks, militia));
  const Value offer = heard[MsgType::CITY_UP_SOLDIER_INIT];
  const PriceRequest promotion =
      PriceRequest{.stock = {offer["needFood"].toNumber(), offer["needWood"].toNumber(),
                             offer["needStone"].toNumber(), offer["needGold"].toNumber()},
                   .time = offer["time"].toNumber() / 1000,
                   .index = PRICE_JOB_TIME} *
      10;
  expect("ten are promoted", costs(promotion), build::CITY_UP_SOLDIER(barracks, militia, 10, 0));
  expect("ten more at once", atOnce(promotion, gemsFor(promotion)),
         build::CITY_UP_SOLDIER(barracks, militia, 10, 1));

  // The same thirty are priced twice, first healed over time and then at once. The pool is asked
  // for again in each round, as the first one has changed it.
  for (const bool quick : {false, true}) {
    order(build::CITY_P_REVERT_SOLDIER_VIEW({}));
    ArmyChoice wounded;
    wounded.rows.push_back({{militia, 30}});
    wounded.rows.back().chosen = 30;
    const PriceRequest price = treatPrice(wounded, TREAT_POOL_SERVER);
    expect(quick ? "thirty more at once" : "thirty are healed",
           quick ? atOnce(price, gemsFor(price)) : costs(price),
           build::CITY_P_REVERT_SOLDIER(soldiers(militia, 30), int(quick), 0));
  }
  // The discount divides and is not subtracted: at 0.25, a price of 100 gems becomes 80. Rounding
  // to whole gems comes after that.
  const double full = gemsToRevive(cfgStore().row(CfgType::CFG_SOLDIER, militia), 12);
  expect("twelve come back to life", {{{GEMS, -double(wholeGems(full / (1 + property("FuHuoDiscount"))))}}},
         build::CITY_P_RELIVE_SOLDIER(soldiers(militia, 12), 1));
}

TEST_F(CityPromises, ofScholars) {
  // No academy window is opened in this test, so the building in use is set in the state by hand.
  change(techState()).curToftid = academy;
  for (const bool quick : {false, true}) {
    // Read anew in each round, so the second round asks for the level after the one that the first
    // has reached.
    const int64_t level = techMgr::getTechLevel(masonry) + 1;
    const Value& next =
        cfgStore().row(CfgType::TECH_UPDATE, techMgr::getTechId(masonry, level, user().countryId));
    const PriceRequest price = priceOf(next, techMgr::getResearchTime(next), PRICE_TECH_TIME);
    // Taken before the order. The check after it wants two points more, so the research must be
    // finished by the time `expect` returns, also when it is not bought at once.
    const double faster = property("BuildTime");
    expect(quick ? "the next level at once" : "masonry", quick ? atOnce(price, gemsFor(price)) : costs(price),
           build::CITY_TECH_UPLEVEL(masonry, level, academy, int(quick)));
    EXPECT_NEAR(property("BuildTime") - faster, 0.02, 1e-9) << "as its text says";
  }
}

TEST_F(CityPromises, ofHurry) {
  // Starts some work, reads how long it still takes and expects the gems for that time. `free` is
  // the number of seconds at the end that cost nothing: with 1000 left and 300 free, gems are due
  // for 700.
  const auto finish = [&](std::string_view name, int64_t plot, const Message& work, double free,
                          PriceKind kind) {
    // The work has to be under way before `workOn` is asked, otherwise there is no remaining time
    // to price.
    order(work);
    const PlotWork now = workOn(plot);
    expect(name, {{{GEMS, -double(gemsFor({.time = now.left() - free, .index = kind, .tech = 0}, true))}}},
           build::CITY_QUICK_GEM(plot));
  };
  // Only builders get free time here; recruits and scholars pass 0 and pay for the whole rest.
  finish("builders hurry", hospital, build::CITY_BUILDING_UPLEVEL(hospital, 4), property("FreeTime"),
         PRICE_BUILD_TIME);
  finish("recruits hurry", barracks, build::CITY_P_SOLDIER(militia, 100, barracks), 0, PRICE_JOB_TIME);
  finish("scholars hurry", academy,
         build::CITY_TECH_UPLEVEL(masonry, techMgr::getTechLevel(masonry) + 1, academy), 0, PRICE_TECH_TIME);
}

TEST_F(CityPromises, ofWonders) {
  // Plenty of each resource, so the change at once is expected to cost the full amounts shown plus
  // gems, with nothing lacking.
  lord.give({{FOOD, 9'000'000}, {WOOD, 9'000'000}, {STONE, 9'000'000}});
  openWonderChange(wonder);
  play();
  Deal cost;
  // The window lists its requirements in the order of `resources`. It shows positive numbers, so
  // they are subtracted.
  for (int at = 0; const Resource& resource : resources)
    cost.goods[resource.id] -= number(fmt::format("nlist_2/requirement[{}]/desc", at++));
  expect("a wonder of another kind", cost + Deal{{}, time("need_time")}, [&] { tap("btn_change"); });
  openWonderChange(wonder);
  play();
  expect("another one at once", cost + price({{GEMS, "wonderChangeView/diamond"}}), [&] { tap("btn_imme"); });
}

/// What an item holds, if that is a resource.
static Deal contents(const Value& item, double count) {
  // Use types from 108 on stand for gold, food, wood and stone in this order: 109 - 108 = 1, which
  // is food. Type 120 gives stamina.
  constexpr int64_t kinds[] = {GOLD, FOOD, WOOD, STONE}, first = 108, restores = 120;
  if (item["useType"].toInt() == restores) return {{{STAMINA, count * item["useEffect"].toNumber()}}};
  const int64_t kind = item["useType"].toInt() - first;
  // An empty deal tells the caller that the item holds none of these goods. `ofTheBag` skips such
  // items.
  if (kind < 0 || kind >= std::ssize(kinds)) return {};
  return {{{kinds[kind], count * item["useEffect"].toNumber()}}};
}

/// Everything that the shops sell. What can be used is used at once.
TEST_F(CityPromises, ofShops) {
  // Gives the id of the good that is paid with, or 0 where a shop takes its own points. Shops
  // without a special sell type name the good in the first part of the price.
  const auto currencyOf = [](const shopItemData& goods) -> int64_t {
    switch (goods.sellType) {
      case SELL_GEM:
        return GEMS;
      case SELL_PAYGEM:
        return PAID_GEMS;
      case SELL_CONTRIBUTION:
        return CONTRIBUTION;
    }
    const bool keepsPoints = goods.shopId == SHOP_DIGORE || goods.shopId == SHOP_TURNPLATE;
    return keepsPoints ? 0 : goods.price[0].toInt();
  };
  for (const int64_t good : {GEMS, PAID_GEMS, CONTRIBUTION, ITEM_MARBLE}) lord.give({{good, 100'000}});
  // These points are not among the lord's goods, so they are set separately.
  pointsFor(lord, SHOP_DIGORE) = 100'000;
  constexpr int64_t market = 3009, prices81Percent = 11519;
  raise(market, prices81Percent);
  for (const int64_t shop : std::initializer_list<int64_t>{
           1, 3, 8, 10, SHOP_ALLIANCE, SHOP_ARMY, SHOP_BOAT, SHOP_VIP, SHOP_TURNPLATE, SHOP_CITY_SKIN,
           SHOP_LIMIT_EXCHANGE, SHOP_DIGORE, SHOP_PAYGEM, SHOP_MAZE, SHOP_ELEVEN}) {
    order(build::SHOP_INIT(shop));
    for (int number = 0; const auto& goods : getShopGoods(shop)) {
      // Checked for the whole shop, since it stands before the line that skips goods.
      EXPECT_EQ(leftOf(*goods).has_value(), goods->limit > 0) << "a limit that nobody is told of";
      constexpr int enough = 8;  // the rest of the shop is like them
      // The order of the conditions matters: only goods that are for sale and affordable are
      // counted, so up to eight real purchases are made in a shop.
      if (!isForSale(*goods) || !canPay(*goods) || ++number > enough) continue;
      const Message purchase = purchaseOrder(*goods, 2);
      // An amount of 0 counts as one piece. Two purchases of an amount of 5 bring 10, two of an
      // amount of 0 bring 2.
      const double count = double(2 * std::max<int64_t>(goods->amount, 1));
      Deal deal =
          purchase.c["use"].toBool() ? contents(goods->getDef(), count) : Deal{{{goods->defId, count}}};
      // Subtracted instead of set, because the currency may also be what the purchase brings, and
      // then only the difference counts.
      if (const int64_t currency = currencyOf(*goods)) deal.goods[currency] -= priceOf(*goods, 2);
      expect("bought: " + goods->getDef()["name"].toText(), deal, purchase);
    }
  }
}

TEST_F(CityPromises, ofGemPacks) {
  openRecharge();
  play();
  // The cards stand in the order of `gemPacks()`, so a running number finds the card of a pack.
  for (int at = 0; const auto& pack : gemPacks()) {
    const std::string card = fmt::format("pack[{}]/", at++);
    std::string more = text(card + "give");
    // `atof` would stop at a comma and read 6 from "6,480". Without commas it reads 6480 and stops
    // at the space. The plus sign is cut off by `substr(1)`, which throws if the text is empty.
    std::erase(more, ',');
    const double bonus = std::atof(more.substr(1).c_str());  // "+6,480 gems, 1 left"
    expect(text(card + "rmbNum") + " for gems", {{{PAID_GEMS, number(card + "name") + bonus}}},
           [&, id = pack->id] {
             // Buying takes three steps in this order: the check, the order that yields an
             // `orderId`, and the verification that hands in that id.
             lord.hear(build::RECHARGE_CHECK(id));
             const Value offer =
                 lord.browse("/pelko-pay/kxCommonorder", [&](const char*) { return std::to_string(id); });
             lord.browse("/pelko-pay/apple/buyverify",
                         [&](const char*) { return offer["orderId"].toText(); });
           });
  }
}

/// What an item saves.
TEST_F(CityPromises, ofSpeedUps) {
  // There has to be a running job, long enough to outlast the three items, since its end is read
  // again after each of them.
  order(build::CITY_BUILDING_UPLEVEL(hospital, 4));
  for (const int64_t item : {101, 103, 104}) {
    const int64_t before = lord.jobOn(hospital)->until;
    expect("a speed-up", {{{item, -1}}}, build::CITY_QUICK_ITEM(hospital, item, 1, {}));
    // The item's effect is in seconds, the job's end in milliseconds, hence the division.
    compare("it saves", {{}, row("etc", item)["useEffect"].toNumber()},
            {{}, double(before - lord.jobOn(hospital)->until) / 1000});
  }
}

TEST_F(CityPromises, ofTheBag) {
  // A copy, because using the items changes the real bag during the loop.
  const auto bag = itemState().pkg;
  for (const auto& [uid, item] : bag)
    if (const Deal gain = contents(item->getDef(), 1); !gain.goods.empty())
      PromiseTest::expect("used: " + item->getDef()["name"].toText(), gain + Deal{{{item->defId, -1}}},
                          [&, id = uid] { order(build::ROLE_BACKPACK_USE(id, 1)); });

  // What comes out of it is shown, and not twice.
  constexpr int64_t callToArms = 1391, axeRaiders = 2111, sealedRune = 2006;
  openBackpackAt(callToArms);
  play();
  tap("Button_user");
  tap("BackpackUse_Choose/btn_ok");
  play(1);
  tap("rewardPopupLayer");
  // One tap has closed the reward. Had it been shown twice, a second one would still be open.
  EXPECT_FALSE(shows("rewardPopupLayer"));
  openBackpackAt(axeRaiders);
  play();
  tap("Button_user");
  // Each call brings ten raiders, so a maximum of 5 must give the tip "+50".
  const auto all = int64_t(10 * number("BackpackUse/max_label"));
  tap("BackpackUse/maxBtn");
  tap("BackpackUse/btn_ok");
  EXPECT_EQ(newestTip(*this), fmt::format("Axe Raider: +{}", all));
  openBackpackAt(sealedRune);
  play();
  tap("Button_user");
  tap("BackpackUse/btn_ok");
  play(1);
  EXPECT_TRUE(shows("rootLayer"));
}

TEST_F(CityPromises, ofTomorrow) {
  // Tells whether taxes were granted by whether an answer came. The old answer is erased first;
  // otherwise it would count as a new one and the loop below would not end.
  const auto collect = [this] {
    heard.erase(MsgType::CITY_TAX_GET);
    order(build::CITY_TAX_GET({}, 0));
    return heard.contains(MsgType::CITY_TAX_GET);
  };
  int times = 0;
  while (collect()) ++times;
  EXPECT_EQ(times, 6);
  lord.newDay();
  // The new day must set the count of free collections back before another one succeeds.
  EXPECT_EQ(user().taxInfo["newFreeCount"].toInt(), 0);
  EXPECT_TRUE(collect());
}
