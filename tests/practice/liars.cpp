// Two lords send whatever a liar may, and wait, march and trade in between. Nobody gains anything for
// nothing, and nobody else loses what is his. LIES=100000 build/check/practice_tests
// --gtest_filter='liars.*' does so at length.
#include "tests/practice/lies.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <chrono>

#include "engine/core/report.h"
#include "model/constants.h"
#include "practice/Lord.h"
#include "practice/Marches.h"
#include "practice/World.h"
#include "practice/features/Shops.h"
#include "protocol/bounds.h"
#include "tables/goods.h"

namespace {

/// How much of what.
using Belongings = std::map<std::string, int64_t>;

/// What there is more of than before, and what is gone: "gem +20, item 104 -1".
struct Change {
  Change(const Belongings& before, const Belongings& after) {
    Belongings all = after;
    for (const auto& [name, count] : before) all[name] -= count;
    for (const auto& [name, count] : all) {
      if (!count) continue;
      most = std::max(most, count);
      if (name == "gem" || name == "paygem") gems += count;
      gains |= count > 0;
      loses |= count < 0;
      text += fmt::format("{}{} {:+}", text.empty() ? "" : ", ", name, count);
    }
  }
  int64_t most = 0, gems = 0;
  bool gains = false, loses = false;
  std::string text;
};

struct Player {
  Player(World& world, const char* name, int64_t uid, Liar& liar)
      : lord(world, name, uid, Value::table({{"name", name}, {"level", 12}, {"country", 1}})), liar(liar) {
    lord.home = this;
    lord.link = [this](const Message& message) { hear(message); };
    lord.signIn();
  }

  Belongings belongings() {
    Belongings all{{"vigour", lord.vigour},
                   {"gems spent", lord.done(Deed::spent).count},  // these two bring rewards
                   {"items used", lord.done(Deed::used).count},
                   {"points of the wheel", pointsFor(lord, SHOP_TURNPLATE)},
                   {"points of the mines", pointsFor(lord, SHOP_DIGORE)}};
    for (const auto& [id, amount] : lord.purse) all[std::string(purseName(id))] = amount;
    for (const auto& [uid, thing] : things) all[thing.first] += thing.second;
    for (const auto& [id, count] : lord.soldiers) all["soldier " + std::to_string(id)] += count;
    for (const March* march : lord.world.part<Marches>().of(lord))
      for (const auto& [id, count] : march->army) all["soldier " + std::to_string(id)] += count;
    for (const auto& [plot, building] : lord.buildings) all["building " + std::to_string(plot)] = building;
    return all;
  }

  /// Who has nothing left is refused everything.
  void refresh() {
    for (const int64_t good : {GEMS, PAID_GEMS, STAMINA, FOOD, WOOD, STONE, GOLD, CONTRIBUTION})
      lord.give({{good, std::max<int64_t>(
                            good == STAMINA ? 100 - lord.owned(good) : 50'000 - lord.owned(good), 0)}});
    for (const int64_t kind : {101, 102, 103, 104, 201, 301, 404})
      lord.addSoldiers(kind, std::max<int64_t>(2000 - lord.soldiers[kind], 0));
    lord.vigour = 500;
  }

  Lord lord;
  Liar& liar;
  std::map<std::pair<std::string, int64_t>, std::pair<std::string, int64_t>> things;  // by kind and number

 private:
  void hear(const Message& message) {
    liar.hear(message.c);
    const std::string type = msgName(message.t);
    for (const std::string kind : {"ROLE_BACKPACK_ITEM", "ROLE_BOOK_ITEM"}) {
      if (!type.starts_with(kind)) continue;
      if (type == kind + "_REMOVE") things.erase({kind, message.c["uid"].toInt()});
      const auto put = [&](const Value& one) {
        things[{kind, one["uid"].toInt()}] = {"item " + one["defId"].toText(), one["count"].toInt()};
      };
      if (const Value& one = message.c["iteminfo"]) put(one);
      for (const Value& one : message.c["list"].items()) put(one);
    }
  }
};

/// As the server lets time go by.
void pass(World& world, int64_t time) {
  for (const int64_t to = serverNow() + time; serverNow() < to;) {
    const int64_t midnight = tomorrow();
    setServerNow(std::max(serverNow(), std::min({world.due(), midnight, to})));
    if (serverNow() == midnight)
      for (Lord* lord : world.lords) lord->newDay();
    world.poll();
  }
}

}  // namespace

TEST(liars, arePlayersOtherwise) {
  for (const Message& order : sampleOrders())
    EXPECT_EQ(misfit(order), "") << msgName(order.t) << ' ' << toJson(order.c);
}

TEST(liars, areRefused) {
  const std::pair<const char*, const char*> lies[] = {
      {"CITY_BUILDING_CANCEL", R"({"bid": 0})"},  // what no building does, like marches
      {"CITY_QUICK_ITEM", R"({"bid": 0, "items": [{"id": 101, "num": 1}]})"},
      {"CITY_TECH_UPLEVEL", R"({"tid": 501, "lv": 1, "bid": 4001, "quick": 0})"},  // in the town centre
      {"CITY_UP_SOLDIER", R"({"bid": 3001, "sid": 301, "num": 5, "quick": 0})"},   // riders to infantry
      {"MSG_BOOK_TECH_UP_LEVL",
       R"({"techId": 102, "blist": [{"bid": 431, "num": 20}, {"bid": 431, "num": 20}]})"},
      {"MSG_SHIP_EXP_BUY", R"({"type": 1, "defId": 9001, "num": 5000})"},  // food for experience
      {"ROLE_BACKPACK_QUICK_ITEM_USE", R"({"items": [{"id": 9008, "num": 100}]})"},
      {"RUNE_AWAKEN_REQUEST", R"({"runeId": 1, "target": 1})"},
      {"WONDER_CHANGE", R"({"index": 20001, "defid": 10230, "farmer": 4, "quick": 1})"},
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
  Player player(world, "Aldric", 1, liar);
  for (const auto& [name, content] : lies) {
    const Message order{msgNamed(name).value(), parseJson(content)};
    EXPECT_EQ(misfit(order), "") << name;
    const Belongings before = player.belongings();
    player.lord.hear(order);
    world.poll();
    EXPECT_EQ(Change(before, player.belongings()).text, "") << name << ' ' << content;
  }
}

TEST(liars, gainNothingAndHarmNobody) {
  const char* wanted = std::getenv("LIES");
  const int lies = wanted ? std::atoi(wanted) : 2000, evening = 1000;
  Liar liar(1);
  int fitting = 0;
  std::chrono::steady_clock::duration slowest{};
  std::string slowestOrder;
  for (int told = 0; told < lies && (wanted || !HasFailure()); told += evening) {
    setServerNow(1'799'056'800'000);
    serverChance().seed(uint32_t(told));
    World world(23);
    Player players[] = {{world, "Aldric", 1, liar}, {world, "Isolde", 2, liar}};
    for (int i = 0; i < evening; ++i) {
      if (i % 50 == 0) {
        pass(world, 1000 * int64_t(liar.below(i % 500 ? 600 : 90'000)));
        for (Player& player : players) player.refresh();
      }
      const Message order = liar.lie();
      if (!misfit(order).empty()) continue;
      ++fitting;
      const std::string text = msgName(order.t) + ' ' + toJson(order.c);
      const size_t who = liar.below(2);
      Player &player = players[who], &other = players[1 - who];
      const Belongings others = other.belongings();
      // Once may be a reward; but what can be had again and again costs something, and nothing is sold for
      // gems.
      constexpr int often = 15;
      for (int time = 1; time <= often; ++time) {
        const Belongings before = player.belongings();
        const auto begun = std::chrono::steady_clock::now();
        verdict() = {};
        EXPECT_NO_THROW(player.lord.hear(order)) << text;
        const auto took = std::chrono::steady_clock::now() - begun;
        if (took > slowest) slowest = took, slowestOrder = text;
        const Change change(before, player.belongings());
        EXPECT_LT(change.most, 1'000'000) << text << ": " << change.text;
        if (!change.gains || (change.loses && change.gems <= 0)) break;
        EXPECT_LT(time, often) << text << ": " << change.text;
      }
      const Change change(others, other.belongings());
      EXPECT_FALSE(change.loses) << text << ": " << change.text;
    }
  }
  const double seconds = std::chrono::duration<double>(slowest).count();
  EXPECT_LT(seconds, 5) << slowestOrder;
  if (wanted)
    sayLine(fmt::format("{} of {} can be sent; the slowest took {:.3f} s: {}", fitting, lies, seconds,
                        slowestOrder));
}
