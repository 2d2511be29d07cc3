// What windows promise comes: for each kind of order, what the client's own functions say beforehand, and
// what the practice server does. PROMISES=1 prints the table.
#include <fmt/format.h>

#include <cstdlib>

#include "model/constants.h"
#include "model/economy.h"
#include "model/itemQueries.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/records/resources.h"
#include "model/records/soldiers.h"
#include "model/techMgr.h"
#include "practice/Lord.h"
#include "practice/World.h"
#include "protocol/build.h"
#include "rules/purchase.h"
#include "rules/treatment.h"
#include "tests/model/ModelTest.h"

namespace {

constexpr int centre = 4001, hospital = 3005, barracks = 3001, academy = 4004, farm = 20001;
// militia is the id of a soldier row. masonry is a techid, whose row is found only together with
// level and country.
constexpr int militia = 101, masonry = 501;

/// What changes hands, and how long it takes.
struct Deal {
  // Signed from the player's side: what is spent is negative, what comes in is positive. seconds
  // is the time that passes.
  double food = 0, wood = 0, stone = 0, gold = 0, gems = 0, seconds = 0;

  // Deals are compared by this text, so differences lost in rounding to whole numbers do not
  // matter. Amounts that round to 0 are left out: -20.4 food and 60 seconds read "-20 food  60 s".
  std::string text() const {
    std::string text;
    for (const auto& [name, value] : {std::pair{"food", food},
                                      {"wood", wood},
                                      {"stone", stone},
                                      {"gold", gold},
                                      {"gems", gems},
                                      {"s", seconds}})
      if (const auto whole = std::llround(value)) text += fmt::format("{} {}  ", whole, name);
    return text.empty() ? "nothing" : text;
  }
};
// The price of doing it the slow way: the full stock and the full time, without gems.
Deal costs(const PriceRequest& price) {
  const auto& [food, wood, stone, gold] = price.stock;
  return {-food, -wood, -stone, -gold, 0, price.time};
}
/// At once: gems for the time and for what is lacking.
Deal atOnce(const PriceRequest& price, int64_t gems) {
  // Reads what is owned now, so it must be called before the order is carried out. With 500 food
  // needed and 300 owned, 300 are paid in food and the gems make up for the rest. The seconds stay
  // 0.
  const Stock owned = ownedStock();
  const auto paid = [&](size_t i) { return -std::min(price.stock[i], owned[i]); };
  return {paid(0), paid(1), paid(2), paid(3), -double(gems)};
}

struct Promises : ModelTest {
  // Declared before lord, which is built with it.
  World world{1};
  Lord lord{world, "somebody", 7,
            Value::table({{"name", "Freya"}, {"country", 1}, {"level", 28}, {"x", 612}, {"y", 488}})};

  std::map<MsgType, Value> heard;  // the last of each
  int64_t paid = 0;                // gems; events give some back

  // The link must be set before signIn(), or the first answers would not reach the client. The
  // clock is set first, so the lord signs in at a fixed time.
  void SetUp() override {
    setServerNow(1'700'000'000'000);
    lord.link = [this](const Message& message) {
      heard[message.t] = message.c;
      const int64_t gems = user.diamond;
      gameConn().receive(message);
      // Only drops are added up: from 100 to 90 gems adds 10, and a later rise to 95 takes nothing
      // off. A reward that arrives in between does not hide the price.
      paid += std::max<int64_t>(gems - user.diamond, 0);
    };
    lord.signIn();
    gameConn().receive({MsgType::ROLE_INFO, lord.info()});
  }
  /// What the player sees come and go while the order is carried out, until nothing more happens there.
  void expect(std::string_view order, const Deal& promised, const Message& command, int64_t plot = 0) {
    // Gems are taken from the running sum, not from the purse, and the clock is read as one more
    // good.
    const auto now = [this] {
      return Deal{double(user.food), double(user.wood), double(user.stone),
                  double(user.gold), -double(paid),     double(serverNow()) / 1000};
    };
    const Deal before = now();
    lord.hear(command);
    lord.poll();
    // Jumps to the end of the job and lets the lord finish it, again if another job follows on
    // that plot. With plot 0 nothing is waited for. The clock stays where it ends, so later orders
    // in a test start from there.
    while (plot && lord.jobOn(plot)) {
      setServerNow(lord.jobOn(plot)->until);
      lord.poll();
    }
    const Deal after = now();
    const Deal came{after.food - before.food, after.wood - before.wood, after.stone - before.stone,
                    after.gold - before.gold, after.gems - before.gems, after.seconds - before.seconds};
    // Both sides are compared in whole units; the order's name tells which promise was broken.
    EXPECT_EQ(came.text(), promised.text()) << order;
    if (std::getenv("PROMISES"))
      std::printf("%-28s%-52s%s\n", order.data(), promised.text().c_str(), came.text().c_str());
  }
  Value soldiers(int64_t kind, int64_t count) const {
    return Value::list({Value::table({{"id", kind}, {"num", count}})});
  }
};

}  // namespace

TEST_F(Promises, ofTheCity) {
  constexpr int plot = 10018, houses = 1;
  const Value& house = cfgStore().row(CfgType::BUILDING_SHOP, houses)["def"];
  // Noted before the house stands, because its out2 is checked as the gain in workers.
  const int64_t workers = user.curfarmer;
  expect("a house, two builders", costs(priceOf(house, getBuildTimeByWorkers(2, house))),
         build::CITY_BUILDING_STRUCT(houses, plot, 2), plot);
  EXPECT_EQ(user.curfarmer - workers, house["out2"].toInt());

  // The next level is looked up at each call, so it must be asked for before the order raises the
  // building.
  const auto next = [this](int64_t plot) { return user.building[plot]->getNextLevelDef(); };
  const PriceRequest grown = priceOf(next(hospital), next(hospital)["time2"].toNumber(), PRICE_BUILD_TIME);
  expect("a better hospital at once", atOnce(grown, gemsFor(grown)),
         build::CITY_BUILDING_UPLEVEL(hospital, 4, 1), hospital);

  // Asks for the farm's state first, since the promise is read from the client's data.
  lord.hear(build::CITY_RESOURCE_INFO(farm));
  expect("what a farm has grown", {.food = user.building[farm]->data.toNumber()},
         build::CITY_GET_RESOURCE(farm));
  // The farm was emptied just before, so one hour's output is all there is to collect. The bonus
  // is added to 1: with 0.1, an output of 1000 becomes 1100, and fractions are dropped.
  setServerNow(serverNow() + 3'600'000);
  const double more = 1 + user.propertyValue["FoodAdd"].toNumber();
  expect("an hour later",
         {.food = std::floor(
              double(getOutputByWorkers(double(user.building[farm]->worker), user.building[farm]->getDef())) *
              more)},
         build::CITY_GET_RESOURCE(farm));

  const Value& taxes = user.taxInfo["info"];
  expect("taxes",
         {taxes["food"].toNumber(), taxes["wood"].toNumber(), taxes["stone"].toNumber(),
          taxes["gold"].toNumber()},
         build::CITY_TAX_GET({}, 0));
  // Looked up anew, because collecting changes what is offered next. This time payNeed is the
  // price in gems.
  const Value& again = user.taxInfo["info"];
  expect("taxes for gems",
         {again["food"].toNumber(), again["wood"].toNumber(), again["stone"].toNumber(),
          again["gold"].toNumber(), -user.taxInfo["payNeed"].toNumber()},
         build::CITY_TAX_GET(1, 0));

  // Copies the entry, so place and orchard remain usable when the map changes.
  const auto [place, orchard] = *user.cityRandResource.begin();
  const Value& fruit = orchard->getDef();
  lord.hear(build::CITY_RAND_RESOURCE(place));
  // The table gives the growing time in seconds, the clock counts milliseconds. Only after poll()
  // is the fruit there to be fetched.
  setServerNow(serverNow() + fruit["time"].toInt() * 1000);
  lord.poll();
  expect("an orchard", {.food = fruit["out"].toNumber()}, build::CITY_RAND_RESOURCE_GET(place));
}

TEST_F(Promises, ofSoldiers) {
  // The view has to be asked for first: its answer brings the time for one soldier, here in
  // millionths of a second.
  lord.hear(build::CITY_P_SOLDIER_VIEW(barracks));
  const double seconds = double(user.produceSoldierLockData[barracks]->list[militia]->num) / 1e6;
  // The price for one, times twenty: stock and time grow together.
  const PriceRequest batch = priceOf(cfgStore().row(CfgType::CFG_SOLDIER, militia), seconds) * 20;
  expect("twenty militia", costs(batch), build::CITY_P_SOLDIER(militia, 20, barracks), barracks);
  expect("twenty militia at once", atOnce(batch, gemsFor(batch)),
         build::CITY_P_SOLDIER(militia, 20, barracks, 1), barracks);

  lord.hear(build::CITY_UP_SOLDIER_INIT(barracks, militia));
  const Value& offer = heard[MsgType::CITY_UP_SOLDIER_INIT];
  // The offer is for one soldier and gives its time in milliseconds. It is turned into a price of
  // its own here, so a later answer does not change it.
  const PriceRequest promotion =
      PriceRequest{.stock = {offer["needFood"].toNumber(), offer["needWood"].toNumber(),
                             offer["needStone"].toNumber(), offer["needGold"].toNumber()},
                   .time = offer["time"].toNumber() / 1000,
                   .index = PRICE_JOB_TIME} *
      10;
  expect("ten are promoted", costs(promotion), build::CITY_UP_SOLDIER(barracks, militia, 10, 0), barracks);
  expect("ten more at once", atOnce(promotion, gemsFor(promotion)),
         build::CITY_UP_SOLDIER(barracks, militia, 10, 1), barracks);

  for (const bool quick : {false, true}) {
    // Asked for again in each round, as the healing before has changed the number of wounded.
    lord.hear(build::CITY_P_REVERT_SOLDIER_VIEW({}));
    ArmyChoice wounded;
    // The first number is how many there are, chosen how many of them are to be healed; here both
    // are 30.
    wounded.rows.push_back({{militia, 30}});
    wounded.rows.back().chosen = 30;
    const PriceRequest price = treatPrice(wounded, TREAT_POOL_SERVER);
    expect(quick ? "thirty more at once" : "thirty are healed",
           quick ? atOnce(price, gemsFor(price)) : costs(price),
           build::CITY_P_REVERT_SOLDIER(soldiers(militia, 30), int(quick), 0), hospital);
  }
  // The discount divides and is not subtracted: at 0.25, 100 gems become 80. Rounding to whole
  // gems comes last.
  const double full = gemsToRevive(cfgStore().row(CfgType::CFG_SOLDIER, militia), 12);
  expect("twelve come back to life",
         {.gems = -double(wholeGems(full / (1 + user.propertyValue["FuHuoDiscount"].toNumber())))},
         build::CITY_P_RELIVE_SOLDIER(soldiers(militia, 12), 1));
}

TEST_F(Promises, ofScholars) {
  user.curToftid = academy;
  for (const bool quick : {false, true}) {
    // Read in each round, so the second one orders the level after the one just learnt.
    const int64_t level = techMgr::getTechLevel(masonry) + 1;
    const Value& row =
        cfgStore().row(CfgType::TECH_UPDATE, techMgr::getTechId(masonry, level, user.countryId));
    const PriceRequest price = priceOf(row, techMgr::getResearchTime(row), PRICE_TECH_TIME);
    // Kept to check that a level really adds 0.02 to the bonus; the difference is of fractions,
    // hence the small tolerance.
    const double faster = user.propertyValue["BuildTime"].toNumber();
    expect(quick ? "the next level at once" : "masonry", quick ? atOnce(price, gemsFor(price)) : costs(price),
           build::CITY_TECH_UPLEVEL(masonry, level, academy, int(quick)), academy);
    EXPECT_NEAR(user.propertyValue["BuildTime"].toNumber() - faster, 0.02, 1e-9) << "as its text says";
  }
}

TEST_F(Promises, ofHurry) {
  const auto finish = [&](std::string_view order, int64_t plot, const Message& work, double free,
                          PriceKind kind) {
    // The work is begun before expect() takes its first look, so its materials are not counted and
    // only the gems for hurrying show. No time passes either, as the job ends at once.
    lord.hear(work);
    const PlotWork now = workOn(plot);
    // Only the time beyond the free part is paid for. Builders have such a part from FreeTime,
    // recruits and scholars are given 0.
    expect(order, {.gems = -double(gemsFor({.time = now.left() - free, .index = kind, .tech = 0}, true))},
           build::CITY_QUICK_GEM(plot), plot);
  };
  finish("builders hurry", hospital, build::CITY_BUILDING_UPLEVEL(hospital, 4),
         user.propertyValue["FreeTime"].toNumber(), PRICE_BUILD_TIME);
  finish("recruits hurry", barracks, build::CITY_P_SOLDIER(militia, 100, barracks), 0, PRICE_JOB_TIME);
  finish("scholars hurry", academy,
         build::CITY_TECH_UPLEVEL(masonry, techMgr::getTechLevel(masonry) + 1, academy), 0, PRICE_TECH_TIME);
}

/// What an item holds, if that is a resource.
static Deal contents(const Value& item, double count) {
  constexpr int64_t gold = 108, stone = 111;
  // The order follows the use types from 108 to 111, so the distance from gold is the index: type
  // 110 is wood, and two of them with an effect of 1000 bring 2000. Other types leave the deal
  // empty.
  constexpr double Deal::*kinds[] = {&Deal::gold, &Deal::food, &Deal::wood, &Deal::stone};
  Deal deal;
  const int64_t kind = item["useType"].toInt();
  if (kind >= gold && kind <= stone) deal.*kinds[size_t(kind - gold)] = count * item["useEffect"].toNumber();
  return deal;
}

/// Everything that is sold for gems. What can be used is used at once.
TEST_F(Promises, ofShops) {
  // Given before the shops are asked, so that canPay() finds enough.
  lord.give({{GEMS, 100'000}});
  for (const int64_t shop : std::initializer_list<int64_t>{1, 3, 8, 10, SHOP_MAZE, SHOP_BOAT, SHOP_ELEVEN}) {
    lord.hear(build::SHOP_INIT(shop));
    for (const auto& goods : getShopGoods(shop)) {
      if (!isForSale(*goods) || !canPay(*goods)) continue;
      const Message order = purchaseOrder(*goods, 2);
      // Two lots are bought, and a lot without an amount counts as one piece.
      const auto count = 2 * std::max<int64_t>(goods->amount, 1), before = lord.owned(goods->defId);
      const bool uses = order.c["use"].toBool();
      // What is not used brings no resource yet, so its contents count as 0 and the pieces must
      // turn up in the bag instead.
      Deal deal = contents(goods->getDef(), uses ? double(count) : 0);
      deal.gems = -priceOf(*goods, 2);
      expect(goods->getDef()["name"].text(), deal, order);
      EXPECT_EQ(lord.owned(goods->defId) - before, uses ? 0 : count);
    }
  }
}

TEST_F(Promises, ofTheBag) {
  // A copy, because using an item changes the bag while the loop runs over it.
  const auto bag = user.pkg;
  for (const auto& [uid, item] : bag)
    if (const Deal gain = contents(item->getDef(), 1); gain.text() != "nothing")
      expect(item->getDef()["name"].text(), gain, build::ROLE_BACKPACK_USE(uid, 1));
}

TEST_F(Promises, ofTomorrow) {
  const auto collect = [this] {
    // The old answer is removed, so finding one afterwards means that this order was granted.
    heard.erase(MsgType::CITY_TAX_GET);
    lord.hear(build::CITY_TAX_GET({}, 0));
    return heard.contains(MsgType::CITY_TAX_GET);
  };
  int times = 0;
  while (collect()) ++times;
  EXPECT_EQ(times, 6);
  // The new day sets the count of free collections back to 0, and the next order is granted again.
  lord.newDay();
  EXPECT_EQ(user.taxInfo["newFreeCount"].toInt(), 0);
  EXPECT_TRUE(collect());
}
