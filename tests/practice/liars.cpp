// Two lords send whatever a liar may, and wait, march and trade in between. Nobody gains anything for
// nothing, and nobody else loses what is his. LIES=50000 build/check/practice_tests
// --gtest_filter='liars.*' does so at length; each number has other lies.
#include "tests/practice/lies.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <chrono>
#include <span>
#include <utility>

#include "engine/core/report.h"
#include "practice/tables.h"
#include "protocol/bounds.h"
#include "protocol/codes.h"
#include "tests/practice/belongings.h"

namespace {

// Gives its own address to lord.home, so a Player must stay where it was built. The array and the
// fixture below make theirs in place.
struct Player {
  /// An old one, or somebody who begins today.
  Player(World& world, int64_t uid, Liar& liar, bool isOld = true)
      : lord(world, "player", uid,
             isOld ? Value::table({{"name", uid == 1 ? "Aldric" : "Isolde"}, {"level", 12}, {"country", 1}})
                   : Value()) {
    lord.home = this;
    // The link stands before signIn(), so the liar already learns from what is told at sign-in.
    // Two players may share one liar, and then the numbers told to one turn up in the lies of the
    // other.
    lord.link = [&liar](const Message& message) { liar.hear(message.c); };
    lord.signIn();
  }

  /// Who has nothing left is refused everything.
  void refresh() {
    // Tops up and never takes away: who has 20,000 wood gets 30,000 more, who has 70,000 gets
    // max(-20,000, 0) = 0. Stamina is filled to 100 only.
    for (const int64_t good : {GEMS, PAID_GEMS, STAMINA, FOOD, WOOD, STONE, GOLD, CONTRIBUTION})
      lord.give({{good, std::max<int64_t>(
                            good == STAMINA ? 100 - lord.owned(good) : 50'000 - lord.owned(good), 0)}});
    for (const int64_t kind : {101, 102, 103, 104, 201, 301, 404})
      lord.addSoldiers(kind, std::max<int64_t>(2000 - lord.soldiers[kind], 0));
    // Unlike the goods above this is set outright, so a higher value comes down to 500.
    lord.vigour = 500;
  }

  Lord lord;
};

/// As the server lets time go by.
void pass(World& world, int64_t time) {
  // Goes from one event to the next instead of jumping to the end, so that whatever falls due is
  // handled at its own time. With a time of 0 nothing happens, not even a poll.
  for (const int64_t to = serverNow() + time; serverNow() < to;) {
    const int64_t midnight = tomorrow();
    // The nearest of the next due event, midnight and the end. The outer max keeps the clock from
    // running backwards when something was due already; then it stands still, and poll() has to
    // clear that event or the loop would not end.
    setServerNow(std::max(serverNow(), std::min({world.due(), midnight, to})));
    // Midnight is one of the stops, so it cannot be leapt over. The new day begins before poll()
    // handles what falls due at the same moment.
    if (serverNow() == midnight)
      for (Lord* lord : world.lords) lord->newDay();
    world.poll();
  }
}

}  // namespace

TEST(liars, arePlayersOtherwise) {
  // misfit() decides below which lies are told at all. If it turned away what real players send,
  // those tests would pass over such orders in silence.
  for (const Message& order : sampleOrders())
    EXPECT_EQ(misfit(order), "") << msgName(order.t) << ' ' << toJson(order.c);
}

TEST(liars, canTakeNothingUnseen) {
  Liar liar(1);
  World world(23);
  Player player(world, 1, liar);
  const Belongings all = allOf(player.lord);
  std::set<std::string_view> wanted = treasures;
  wanted.insert({"boxes", "cities", "places"});
  for (const std::string_view name : wanted) {
    // The keys are sorted, so if one begins with this name, the first that is not less than it
    // does too. A renamed key fails here instead of dropping out of the comparisons unnoticed.
    const auto known = all.lower_bound(std::string(name));
    EXPECT_TRUE(known != all.end() && known->first.starts_with(name)) << name << " is kept elsewhere now";
  }
}

TEST(liars, areRefused) {
  // Name and content of orders that are well formed but against the rules. The books are a case of
  // adding up: 431 stands there twice with 20 each, so 40 are asked for, though each entry by
  // itself shows only 20.
  const std::pair<const char*, const char*> lies[] = {
      {"CITY_BUILDING_CANCEL", R"({"bid": 0})"},  // what no building does, like marches
      {"CITY_QUICK_ITEM", R"({"bid": 0, "items": [{"id": 101, "num": 1}]})"},
      {"CITY_TECH_UPLEVEL", R"({"tid": 501, "lv": 1, "bid": 4001, "quick": 0})"},  // in the town centre
      {"CITY_UP_SOLDIER", R"({"bid": 3001, "sid": 301, "num": 5, "quick": 0})"},   // riders to infantry
      {"MSG_BOOK_TECH_UP_LEVL",
       R"({"techId": 102, "blist": [{"bid": 431, "num": 20}, {"bid": 431, "num": 20}]})"},
      {"MSG_SHIP_EXP_BUY", R"({"type": 1, "defId": 9001, "num": 5000})"},  // food for experience
      {"ROLE_BACKPACK_QUICK_ITEM_USE", R"({"items": [{"id": 9008, "num": 100}]})"},
      {"ROLE_BACKPACK_QUICK_ITEM_USE", R"({"items": [{"id": 2813, "num": 0}]})"},  // a look for good
      {"RUNE_AWAKEN_REQUEST", R"({"runeId": 1, "target": 1})"},
      {"RUNE_STRENGTH", R"({"id": 101})"},                               // as good as the altar
      {"MSG_RUNE_XL", R"({"id": 101, "batch": 0, "lock": "1:2:3:4"})"},  // four for the price of three
      {"BOOK_COMPOUND", R"({"id": 421, "num": 2})"},                     // of what nobody has twice
      {"WONDER_CHANGE", R"({"index": 20001, "defid": 10230, "farmer": 4, "quick": 1})"},
      {"WONDER_CHANGE", R"({"index": 8001, "defid": 11912, "farmer": 4, "quick": 0})"},  // what it is already
      {"BOOK_EQUIP", R"({"uid": 431})"},                                                 // a material
      {"WORLD_ARMY_DP", R"({"ox": 612, "oy": 488, "x": 612, "y": 489, "status": 48, "archtime": 1000000,
                            "army": [{"id": 101, "num": 1}]})"},  // as if it had dug there all the time
      {"WORLD_FORT_HERO_EXCHANGE", R"({"buyId": 1, "sellId": 9008, "number": 1})"},
      {"WORLD_FORT_HERO_USE_SKILL", R"({"id": 11})"},
      {"MSG_CROSS_PLAYER_ENTRY", "{}"},  // from there he has more soldiers than at home
      {"WORLD_ARMY_DP", R"({"ox": 50, "oy": 40, "x": 50, "y": 50, "status": 42,
                            "army": [{"id": 101, "num": 1000000}]})"},
      {"CITY_BUILDING_STRUCT", R"({"shopId": 1, "index": 77777, "farmer": 4, "quick": 1})"},
      {"CITY_BUILDING_STRUCT", R"({"shopId": 1, "index": 20009, "farmer": 4, "quick": 1})"},  // on a field
      {"MINI_GAME_STAGE_UPDATE", R"({"id": 401, "time": 2, "win": 1})"},
      {"MINI_GAME_STAGE_UPDATE", R"({"id": 415, "time": 60, "win": 1})"},  // the last one first
  };
  Liar liar(1);
  World world(23);
  Player player(world, 1, liar);
  for (const auto& [name, content] : lies) {
    const Message order{msgNamed(name).value(), parseJson(content)};
    // The form has to be right, or the order would be no test of the rules behind it.
    EXPECT_EQ(misfit(order), "") << name;
    // Taken anew for each lie, as all of them are told to one lord in one world. The poll before
    // the second look brings out what an order would only cause afterwards.
    const Belongings before = belongingsOf(player.lord);
    player.lord.hear(order);
    world.poll();
    EXPECT_EQ(Change(before, belongingsOf(player.lord)).text, "") << name << ' ' << content;
  }
}

namespace {

using enum MsgType;
/// What gives something to everybody, at least once a day.
constexpr MsgType presents[] = {ACTIVITY_UPDATE_DETAIL, EXCHANGE_ACTIVITY, MSG_HILELAND_GETGIFT,
                                MSG_HOLELAND_BOX,       MSG_MAZE_INIT,     MSG_MAZE_PLAY,
                                RUNE_SEARCH_REQUEST,    VIP_DAY_BUY};
/// And to who has earned it.
constexpr MsgType rewards[] = {ACTIVITY_LIMIT_REWARDS,
                               ACTIVITY_MEDAL_EXCHANGE,
                               ACTIVITY_RESISTINVASION_REWARDS,
                               CITY_BUILDING_CANCEL,
                               CITY_GET_RESOURCE,
                               CITY_RAND_RESOURCE_GET,
                               CROSS_FLAG_REWARD,
                               CROSS_SEVER_REWARD,
                               FAMILY_HELP_ALL,
                               FAMILY_SET_HELP,
                               GET_PACKAGE,
                               GROW_WAY_GET,
                               KINGDOM_GIVEN_SALARY,
                               MAZE_FLOOR_GET_BOX,
                               MINI_GAME_STAGE_UPDATE,
                               MSG_ACHIEVENMENT_GET,
                               MSG_GUARD_PATROL_GET,
                               MSG_HEROLEVEL_SAODANG_RESULT,
                               MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE,
                               NSG_SHIP_EXPEDITION_REWARD,
                               ROLE_BINDING_GET_AWARD,
                               ROLE_INFLUENCE_FIXED_REWARD,
                               ROLE_INFLUENCE_LEVEL_REWARD,
                               ROLE_MAIL_ALL_GET_ITEM,
                               ROLE_MAIL_GET_ITEM,
                               TASK_CAPHTER_GET_TASK,
                               TASK_CAPHTER_GET_TITLE,
                               TASK_COMPLETE,
                               WORLD_TASK_GET};

// The count becomes a bool, so being listed once is enough.
bool isOneOf(MsgType order, std::span<const MsgType> all) { return std::ranges::count(all, order); }

// Kept over all evenings of a run: how many lies had the right form, and which order took longest
// to hear.
struct Figures {
  int fitting = 0;
  double seconds = 0;  // that the slowest took
  std::string slowest = {};
};

/// He says it as long as it brings him something. What can be had again and again costs something, and
/// nothing is sold for gems.
void say(const Message& order, Player& player, Belongings& had, Figures& figures) {
  const std::string text = msgName(order.t) + ' ' + toJson(order.c);
  // A present may bring something for nothing 14 times in a row; if it still does at the 15th, it
  // has no limit worth the name and the test fails.
  constexpr int often = 15;
  for (int time = 1; time <= often; ++time) {
    const auto begun = std::chrono::steady_clock::now();
    // The verdict is shared by all orders, so it is cleared before each. What the caller finds in
    // it after say() belongs to the last repetition.
    verdict() = {};
    EXPECT_NO_THROW(player.lord.hear(order)) << text;
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begun;
    if (took.count() > figures.seconds) figures.seconds = took.count(), figures.slowest = text;
    // The old state moves to before and the new one into had, so each repetition is measured by
    // itself. The caller gets back the state after the last order.
    const Belongings before = std::exchange(had, belongingsOf(player.lord));
    const Change change(before, had);
    EXPECT_LT(change.most, 1'000'000) << text << ": " << change.text;
    const bool mayHoldGems = order.t == ROLE_BACKPACK_USE;  // a chest, which is gone then
    // Ends when nothing was gained or when it was paid for. Wood for 5 gems ends here, as the gems
    // go down; 5 gems for wood goes on to the checks below, unless it came out of something used
    // from the backpack.
    if (!change.gains || (change.loses && (change.gems <= 0 || mayHoldGems))) return;
    // What is left here is a gain without a price, or gems for goods. Only the orders in the two
    // lists may do that, so a new kind of gift has to be entered there.
    EXPECT_TRUE(isOneOf(order.t, presents) || isOneOf(order.t, rewards)) << text << ": " << change.text;
    EXPECT_LT(time, often) << text << ": " << change.text;
  }
}

}  // namespace

TEST(liars, gainNothingAndHarmNobody) {
  const char* wanted = std::getenv("LIES");
  // The number of lies is also the liar's seed. Here hour is a count of lies, 50 for each turn,
  // and hides the span of time that the tests further down call by that name.
  const int lies = wanted ? std::atoi(wanted) : 1000, evening = 1000, hour = 50;
  Liar liar{uint32_t(lies)};
  Figures figures;
  // Whole evenings only: LIES=1500 tells 2000 lies in two worlds. A text without a number counts
  // as 0 and tells none.
  for (int told = 0; told < lies && (wanted || !HasFailure()); told += evening) {
    setServerNow(1'799'056'800'000);
    // Each evening has its own seed for the server's chance and starts at the same time, but the
    // liar goes on from evening to evening with what he has heard. To see a failure again, run
    // with the same LIES.
    serverChance().seed(uint32_t(told));
    World world(23);
    Player players[] = {{world, 1, liar}, {world, 2, liar}};
    for (int i = 0; i < evening / hour; ++i) {  // in each only one of them lies, and no time passes
      for (Player& one : players) one.refresh();
      // They take turns: the first lies in even rounds, the second in odd ones.
      Player &player = players[i % 2], &other = players[1 - i % 2];
      // Taken after refresh(), so that the topping up counts neither as gain nor as harm.
      Belongings own = allOf(player.lord), others = allOf(other.lord);
      Belongings had = belongingsOf(player.lord);
      std::string granted;
      for (int lie = 0; lie < hour; ++lie) {
        const Message order = liar.lie();
        // Lies of the wrong form are dropped before the lord hears them and do not count as
        // fitting.
        if (!misfit(order).empty()) continue;
        ++figures.fitting;
        say(order, player, had, figures);
        // Collects what was not refused, so that a failure after the turn shows which orders may
        // have led to it.
        if (!verdict().refused) granted += msgName(order.t) + ' ' + toJson(order.c) + '\n';
      }
      const Change harm(others, allOf(other.lord));
      EXPECT_FALSE(harm.loses) << harm.text << " after\n" << granted;
      // The clock has stood still and nothing was polled during the turn, so no march can have won
      // this land.
      EXPECT_LE(allOf(player.lord)["places"], own["places"]) << "land without an army, after\n" << granted;
      // Seconds made into milliseconds. Every tenth round, beginning with the first, may last
      // almost 25 hours and so cross midnight; the others stay below ten minutes.
      pass(world, 1000 * int64_t(liar.below(i % 10 ? 600 : 90'000)));
      // had is the state after the last lie, so this measures what came in while time passed. Work
      // and marches may bring something then, hence a bound instead of nothing at all.
      const Change later(had, belongingsOf(player.lord));
      EXPECT_LT(later.most, 10'000'000) << later.text << " after\n" << granted;
    }
  }
  EXPECT_LT(figures.seconds, 5) << figures.slowest;
  if (wanted)
    sayLine(fmt::format("{} could be sent; the slowest took {:.3f} s: {}", figures.fitting, figures.seconds,
                        figures.slowest));
}

TEST(liars, fetchNoRewardThatIsNotDue) {
  setServerNow(1'799'056'800'000);
  serverChance().seed(1);
  Liar liar(1);
  int64_t gems = 0;
  for (const CommandFields& command : allCommands) {
    const bool isReward = isOneOf(command.type, rewards);
    // Commands on neither list are left to the test above.
    if (!isReward && !isOneOf(command.type, presents)) continue;
    World world(23);  // a new one each time: what presents have held may be used
    Player newcomer(world, 1, liar, false);
    // A newcomer has no country yet. He chooses one and signs in again before the first count, so
    // that what this brings him is not taken for a reward.
    newcomer.lord.hear({AUTH_SELECT_COUNTRY, Value::table({{"id", 1}})});
    newcomer.lord.signIn();
    const Belongings had = belongingsOf(newcomer.lord);
    // 200 tries of the same command with other contents, while the clock stands still. Nothing he
    // could have earned is due, so whatever a reward gives here is wrong.
    for (int i = 0; i < 200; ++i)
      if (const Message order = liar.lie(command); misfit(order).empty()) newcomer.lord.hear(order);
    const Change change(had, belongingsOf(newcomer.lord));
    EXPECT_FALSE(isReward && change.gains) << msgName(command.type) << ": " << change.text;
    // Presents may give gems, but all commands tried here together must stay below 50.
    gems += change.gems;
  }
  EXPECT_LT(gems, 50);
}

// ---------------------------------------------------------------- one after the other

namespace {

/// What he does himself, in an order that no window gives.
struct Tricks : testing::Test {
  // Members are made in the order they are declared, so the clock is set before the world and the
  // player come into being. Keep this one first.
  const int64_t begins = [] {
    setServerNow(1'799'056'800'000);
    return serverNow();
  }();
  Liar liar{1};
  World world{23};
  Player player{world, 1, liar};
  // Refers into player and so has to stay below it.
  Lord& lord = player.lord;
  Value told = {};

  bool order(MsgType type, std::initializer_list<Value::Field> content) {
    // Without this a refusal from an earlier order could be taken for the answer to this one.
    verdict() = {};
    lord.hear({type, Value::table(content)});
    return !verdict().refused;
  }
  Value answerTo(MsgType type, std::initializer_list<Value::Field> content) {
    Value answer;
    // Hears only what is sent while the order is handled. Of several messages of this type the
    // last one counts, and without one the answer stays an empty Value, which looks like an empty
    // list to who asks for its size.
    lord.link = [&](const Message& message) {
      if (message.t == type) answer = message.c;
    };
    order(type, content);
    // The link holds references to locals of this call and must not outlive it. It stays empty
    // afterwards, so the liar hears nothing more of this lord.
    lord.link = {};
    return answer;
  }
  std::vector<int64_t> plotsOf(std::string_view type) const {
    std::vector<int64_t> plots;
    for (const auto& [plot, id] : lord.buildings)
      if (lord.building(plot)["type"].text() == type) plots.push_back(plot);
    return plots;
  }
};

}  // namespace

TEST_F(Tricks, workersBringInWhatGrowsWhereTheyAre) {
  const std::vector<int64_t> farms = plotsOf("food");
  const auto waiting = [&](int64_t farm) {
    return answerTo(CITY_RESOURCE_INFO, {{"bindex", farm}})["data"].toInt();
  };
  // The other farm is named first, with 0, so that its workers are free when 100 are asked for
  // here.
  const auto work = [&](int64_t farm, int64_t other) {  // most of them at the first one
    const auto entry = [](int64_t plot, int64_t count) {
      return Value::table({{"bid", plot}, {"num", count}, {"build", 0}});
    };
    order(CITY_BUILDING_FARMERCHANGE, {{"blist", Value::list({entry(other, 0), entry(farm, 100)})}});
  };
  int64_t grown[2] = {};
  // Two rounds with the same start. In the first the workers stay at the first farm for the hour,
  // in the second they leave it at once for the other.
  for (int64_t& one : grown) {
    lord.purse[FOOD] = 0;
    // Both farms are emptied, so that only what grows within the hour is compared.
    for (const int64_t farm : {farms[0], farms[1]}) order(CITY_GET_RESOURCE, {{"index", farm}});
    work(farms[0], farms[1]);
    // Only the asking matters, not the answer: a look at the farm just before the workers leave
    // must not let it grow on at their pace.
    waiting(farms[0]);
    if (&one == &grown[1]) work(farms[1], farms[0]), waiting(farms[1]);
    setServerNow(serverNow() + hour);
    one = waiting(farms[0]);
  }
  EXPECT_LT(grown[1], grown[0]);
}

TEST_F(Tricks, sitesCountAsBuildings) {
  Player newcomer(world, 2, liar, false);
  // Hides the lord of the fixture, so all that follows is about the newcomer.
  Lord& lord = newcomer.lord;
  lord.hear({AUTH_SELECT_COUNTRY, Value::table({{"id", 1}})});
  lord.signIn();
  newcomer.refresh();
  const auto houses = [&] {
    return std::ranges::count_if(lord.buildings, [](const auto& one) {
      return row("building", one.second)["type"].text() == "house";
    });
  };
  // Every ware is ordered for each of 18 plots before any job is finished. If only finished houses
  // counted towards the limit, more than five could be begun side by side.
  for (const Value& ware : rows("building_shop").items())
    for (int64_t plot = 10'001; plot < 10'019; ++plot)
      lord.hear(
          {CITY_BUILDING_STRUCT, Value::table({{"shopId", ware["id"]}, {"index", plot}, {"farmer", 1}})});
  // Now the sites become buildings, and houses() sees how many were let through.
  lord.finishJobs();
  lord.poll();
  EXPECT_LE(houses(), 5);
}

/// Whoever has brought all in finds nothing new before the next day.
TEST_F(Tricks, orchardsGrowOnceADay) {
  Value spots;
  const auto signIn = [&] {
    // If no such message comes, spots keeps its old content. The check for 0 further down
    // therefore needs the server to send an empty list, not to be silent.
    lord.link = [&spots](const Message& message) {
      if (message.t == CITY_RAND_RESOURCE_UPDATE) spots = message.c["list"];
    };
    lord.signIn();
    lord.link = {};
  };
  signIn();
  const Value all = spots;
  EXPECT_GT(all.size(), 0u);
  // First one order for all places, three hours later the other, and neither may be refused
  // anywhere.
  for (const MsgType what : {CITY_RAND_RESOURCE, CITY_RAND_RESOURCE_GET}) {
    for (const Value& spot : all.items()) EXPECT_TRUE(order(what, {{"place", spot["place"]}}));
    pass(world, 3 * hour);
  }
  signIn();
  EXPECT_EQ(spots.size(), 0u);
  pass(world, day);
  signIn();
  EXPECT_EQ(spots.size(), all.size());
}

/// Not even to who has claimed all tasks by then.
TEST_F(Tricks, aNewReleaseBringsNoRewardTwice) {
  // Signs in and gathers the lists in the order they are sent. The code below counts on the tasks
  // being at 0 and the steps of the chapter at 1.
  const auto tasks = [](Lord& one) {
    Value all;
    one.link = [&all](const Message& message) {
      if (message.t == TASK_LIST || message.t == TASK_CAPHTER_DATA) all.push(message.c["list"]);
    };
    one.signIn();
    one.link = {};
    return all;
  };
  using enum Deed::Kind;
  // Ten times each, so that goals which ask for several deeds are reached too.
  for (int time = 0; time < 10; ++time) {
    for (const Deed::Kind kind : {raised, researched, taxed, found, beaten, joined, used, helped, harvested})
      lord.did({kind, kind == harvested ? int64_t(WOOD) : 0});
    lord.did({trained, 101, 10});
    for (const int64_t luck : {Deed::runes, Deed::wheel}) lord.did({drew, luck});
  }
  const Value open = tasks(lord);
  for (const Value& task : open[0].items())
    EXPECT_TRUE(order(TASK_COMPLETE, {{"taskDefId", task["id"]}})) << task["id"].toInt();
  // Unlike the tasks, a step may be refused here; what matters is that the state stays the same
  // afterwards.
  for (const Value& step : open[1].items()) order(TASK_CAPHTER_GET_TASK, {{"id", step["id"]}});
  const Value before = tasks(lord);
  Value left = Value::table();
  // The same keep() goes both ways: with false it fills left, with true it takes from it.
  Memory writes(world, left, false);
  lord.keep(writes);
  // Another world, so that nothing but what was written can tell the second lord which rewards are
  // gone.
  World next(23);
  Lord again(next, lord.account, lord.uid, left["role"]);
  Memory reads(next, left, true);
  again.keep(reads);
  EXPECT_EQ(toJson(tasks(again)), toJson(before));
}

/// Who tops himself gets back what he has paid.
TEST_F(Tricks, gemsAreSpentOnce) {
  player.refresh();
  const int64_t gems = lord.owned(GEMS), spent = lord.done(Deed::spent).count;
  constexpr int64_t last = 110;  // more than neighbours pay
  // Fifty bids, each above his own last one. Were none paid back, they would cost 61 + 62 + ... +
  // 110 = 4275 gems instead of 110.
  for (int64_t price = 61; price <= last; ++price)
    EXPECT_TRUE(order(MSG_TRANS_CROSS_AUCTION_PRICE, {{"id", 3}, {"price", price}}));
  EXPECT_TRUE(order(EXPCHAGE_GEM, {{"num", 100}}));
  // From 50,000 gems this leaves 50,000 - 110 + 100 = 49,990.
  EXPECT_EQ(lord.owned(GEMS), gems - last + 100);
  // A bid that may still be topped is not spent yet. It counts once the auction is over, and then
  // only the last one.
  EXPECT_EQ(lord.done(Deed::spent).count, spent);
  pass(world, day);
  EXPECT_EQ(lord.done(Deed::spent).count, spent + last);
}

/// Its maps are for sale.
TEST_F(Tricks, noFloorOfTheMazeHoldsAsManyGemsAsItCosts) {
  const Value shop = answerTo(SHOP_INIT, {{"shopId", SHOP_MAZE}}),
              floor = answerTo(MAZE_FLOOR_AWARD_VIEW, {{"level", 100}});
  const int64_t map = shop["list"][0]["price"].toInt();
  EXPECT_GT(map, 0);
  // Strictly less than the price of a map: if a map cost 50, a floor with 50 gems would pay for
  // the next one and the maze could be searched without end.
  for (const char* part : {"curReward", "nextReward", "curHighReward"})
    for (const auto& [item, count] : amountsFrom(floor[part]))
      EXPECT_TRUE(item != GEMS || count < map) << part << ' ' << count;
  EXPECT_EQ(floor["curReward"], floor["nextReward"]) << "it would make all else worthless";
}

TEST_F(Tricks, theMazeHoldsLittleBeyondItsLastBoxAndWhereHeHasSearched) {
  constexpr int64_t last = 30, tiles = 30, soldier = 104, chest = 302;
  const Value army = Value::list({Value::table({{"id", soldier}, {"num", 4000}})});
  /// The guardian's chests, and what the window has promised for the way on.
  const auto search = [&](int64_t floor, int64_t next) {
    // Each floor begins with enough stamina, soldiers and a map, so that a search cannot fail for
    // want of them.
    lord.give({{STAMINA, 1000}, {ITEM_MAZE_MAP, 1}});
    lord.addSoldiers(soldier, 4000);
    for (int64_t tile = 1; tile <= tiles; ++tile) order(MSG_MAZE_PLAY, {{"index", tile}});
    // Counted after the tiles, so that only the guardian's chests are in the difference.
    const int64_t before = lord.owned(chest);
    order(WORLD_ARMY_DP, {{"status", TROOP_STATE_MAZE_HUNT}, {"army", army}});
    const int64_t won = lord.owned(chest) - before;
    // Asked before moving on, as the move hands out what is compared with it.
    const std::string promised = toJson(answerTo(MAZE_FLOOR_AWARD_VIEW, {{"level", floor}})["curReward"]);
    EXPECT_EQ(toJson(answerTo(MAZE_SWAP_FLOOR, {{"level", next}, {"mapState", 0}})["allNotAutoUseItem"]),
              promised);
    return std::pair(won, promised);
  };
  const auto first = search(1, 2);
  // Walks up floor by floor, so that he stands on the last one with none skipped.
  for (int64_t floor = 2; floor < last; ++floor) search(floor, floor + 1);
  // He goes from the last floor to the same floor again. This first search there is still worth
  // more than the first floor; the two after it, here again and one floor beyond, give exactly
  // what the first floor gave, chests and promise alike.
  EXPECT_GT(search(last, last).first, first.first);
  EXPECT_EQ(search(last, last + 1), first) << "a second time";
  EXPECT_EQ(search(last + 1, last + 2), first);
}

/// Each alliance may call two of them a day.
TEST_F(Tricks, nobodyCallsMoreBarbariansFromOneAllianceAfterTheOther) {
  int called = 0;
  for (int i = 0; i < 4; ++i) {
    player.refresh();
    order(FAMILY_CREATE, {{"name", "Wanderers " + std::to_string(i)}});
    for (int call = 0; call < 3; ++call) {
      // Twelve calls in four alliances, of which two may succeed: the count has to follow the
      // lord, not the alliance he is in.
      called += order(ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, {{"id", 1}});
      const auto view = answerTo(ACTIVITY_INIT_VIEW, {{"id", 100}});
      world.part<Land>().put({view["x"].toInt(), view["y"].toInt()}, {.until = serverNow() + day});
    }
    order(FAMILY_MEMBER_ESC, {});
    // Three hours or so between the first alliance and the last, without a new day for the lord.
    setServerNow(serverNow() + hour);
  }
  EXPECT_EQ(called, 2);
}

/// Of a match that is yet to come nobody reads how it ends.
TEST_F(Tricks, betsAreNotSafe) {
  constexpr int64_t last32 = 1300;
  const auto reports = [&](int64_t match) {
    return answerTo(PVP_TWO_PLAYER_WAR_REPORT, {{"id", match}})["list"].size();
  };
  order(PVP_INFO, {});
  EXPECT_EQ(reports(last32), 0u);
  const Value past = answerTo(PVP_DETAIL_SCHEDULE, {{"id", 1}, {"history", 1}})["list"][0];
  // Shows that reports do arrive when a match is over. Without this the 0 above would prove
  // nothing, since an answer that never came has size 0 as well.
  EXPECT_GT(reports(past["id"].toInt()), 0u);
  EXPECT_FALSE(order(PVP_BET, {{"id", past["id"]}, {"index", 1}}));
}
