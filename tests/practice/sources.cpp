// Whatever is asked for can be had, and where the game says: each way that an item names is gone, and what it
// brings is compared.
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <set>

#include "folders.h"
#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/features/Shops.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

using enum MsgType;

class Sources : public testing::Test {
 protected:
  Sources() {
    setServerNow(1'800'000'000'000);
    lord.link = [this](const Message& message) { hear(message); };
    lord.home = this;
    lord.signIn();
    lord.give({{GEMS, 10'000'000}, {PAID_GEMS, 10'000'000}, {78, 10'000}, {79, 10'000}});
  }

  /// What he has got in the meantime.
  std::set<int64_t> found;

  void wait(int64_t seconds) {
    const int64_t to = serverNow() + 1000 * seconds;
    while (lord.due() <= to) {
      setServerNow(std::max(serverNow(), lord.due()));
      lord.poll();
    }
    setServerNow(to);
  }
  void order(MsgType type, std::initializer_list<Value::Field> content = {}) {
    lord.give({{STAMINA, 100}});
    lord.hear({type, Value::table(content)});
  }
  /// The best that can march at once.
  Value army() const {
    std::vector<std::pair<double, int64_t>> best;
    for (const auto& [id, count] : lord.soldiers)
      if (count && !isTrap(id)) best.emplace_back(-row("cfg_soldier", id)["fight"].toNumber(), id);
    std::ranges::sort(best);
    Value army = Value::list();
    int64_t room = lord.marchSize();
    for (const auto& [fight, id] : best) {
      const int64_t count = std::min(room, lord.soldiers.at(id));
      if (count) army.push(Value::table({{"id", id}, {"num", count}}));
      room -= count;
    }
    return army;
  }

  // ---- the ways, as item_from names them
  void relicsearch() {
    Land& land = lord.world.part<Land>();
    const Tile home = land.cities.at(lord.uid).tile, site{home.x + 4, home.y + 4};
    for (const Value& monster : rows("boss_data").items()) {
      constexpr int64_t guardian = 4;
      if (monster["type"].toInt() != guardian) continue;
      land.put(site, {.monster = monster["id"].toInt(), .left = 100, .until = serverNow() + day});
      order(WORLD_ARMY_DP, {{"status", TROOP_STATE_ATTACK_BOSS},
                            {"x", site.x},
                            {"y", site.y},
                            {"ox", home.x},
                            {"oy", home.y},
                            {"army", army()}});
      for (int i = 0; i < 50; ++i) {
        setServerNow(serverNow() + 10'000);
        lord.world.poll();
      }
    }
  }
  void relicstore() {
    for (int i = 0; i < 150; ++i)
      for (const int pool : {1, 2, 3}) order(RUNE_SEARCH_REQUEST, {{"id", pool}, {"single", 0}});
    for (int64_t type = 1; type <= 5; ++type) makeDivineRune(type);
    for (int star = 0; star <= 6; ++star) order(RUNE_RESOLVE, {{"star", star}});
  }
  void makeDivineRune(int64_t type) {
    const Value& divine = row("rune_data", 100 * type + 6);
    const std::vector<int64_t> fitting = numbersOf(divine["needRunLevel"]);
    lord.give(contentsOf(divine["needItem"]));
    lord.signIn();
    std::string given;
    int64_t number = 0;
    for (const Value& rune : told[RUNE_BACKPACK]["list"].items())
      if (std::ranges::count(fitting, rune["defId"].toInt()) && !rune["lock"].toBool() &&
          number++ < divine["needRunNum"].toInt())
        given += rune["id"].toText() + ",";
    order(RUNE_COMPOUND, {{"target", divine["id"]}, {"ids", given}});
  }
  void sailwin() {
    for (int sails = 0; sails < 100; ++sails) {
      lord.newDay();
      order(MSG_SHIP_EXPEDITION_REFRESH);
      for (const Value& voyage : told[MSG_SHIP_EXPEDITION_INIT]["list"].items())
        for (auto& [type, ship] : lord.warships) {
          ship.set("endure", 1000);
          order(MSG_SHIP_EXPEDITION, {{"id", voyage["id"]}, {"type", type}});
          order(MSG_SHIP_EXPEDITION_SPEED, {{"id", voyage["id"]}});
          order(NSG_SHIP_EXPEDITION_REWARD, {{"id", voyage["id"]}});
        }
    }
  }
  void giftwin() {
    for (const auto& [id, offer] : lord.offers) offer.sold();
  }
  void materialwin() {
    for (const Value& material : rows("rune_map").items()) {
      for (const auto& [part, count] : contentsOf(material["needItem"])) lord.give({{part, count}});
      found.clear();
      order(BOX_REMAKE, {{"id", material["id"]}, {"num", 1}});
      made_.insert(found.begin(), found.end());
    }
    found = made_;
  }
  void xunluowin() {
    order(MSG_GUARD_ARMY_DP, {{"auto", 0}, {"army", army()}});
    order(MSG_GUARD_PATROL_START);
    wait(3600);
    order(MSG_GUARD_PATROL_GET);
  }
  void lilian() {
    for (const Value& stage : rows("herolevel_base").items())
      order(MSG_HEROLEVEL_CONQUER_RESULT,
            {{"level", stage["level"]}, {"posi", stage["posi"]}, {"army", army()}});
  }
  void mazeactivity() {
    lord.give({{ITEM_MAZE_MAP, 10}, {ITEM_SENIOR_MAZE_MAP, 10}});
    order(MSG_MAZE_INIT);
    for (const int map : {0, 1}) order(MAZE_SWAP_LAST_FLOOR, {{"mapState", map}});
  }
  void festival() {
    constexpr int64_t exchange = 14, finds[] = {7401, 7402, 7403, 7404, 7405};
    for (const int64_t find : finds) lord.give({{find, 100}});
    order(ACTIVITY_INIT_VIEW, {{"id", exchange}});
    for (const Value& one : told[ACTIVITY_INIT_VIEW]["items"].items())
      order(ACTIVITY_UPDATE_DETAIL, {{"activityId", exchange}, {"defid", one["id"]}, {"num", 1}});
  }
  /// What that shop sells.
  void goShopping(int64_t shop) {
    order(SHOP_INIT, {{"shopId", shop}});
    for (const Value& ware : told[SHOP_INIT]["list"].items()) found.insert(ware["itemDefId"].toInt());
  }

  std::map<MsgType, Value> told;
  World world{1};
  Lord lord{world, "somebody", 7, grown()};

 private:
  static Value grown() {
    std::ifstream file(PRACTICE_DIR + "/data/players.json");
    const Value players = parseJson(std::string(std::istreambuf_iterator<char>(file), {}));
    return players["player"]["lords"][0];
  }
  void hear(const Message& message) {
    told[message.t] = message.c;
    if (message.t != ROLE_BACKPACK_ITEM_ADD && message.t != ROLE_BACKPACK_ITEM_CHANGE) return;
    const Value& item = message.c["iteminfo"];
    const int64_t id = item["defId"].toInt(), count = item["count"].toInt();
    if (count > std::exchange(counts_[id], count)) found.insert(id);
  }
  std::map<int64_t, int64_t> counts_;
  std::set<int64_t> made_;
};

}  // namespace

TEST_F(Sources, everyWayThatAnItemNamesBringsIt) {
  const std::map<std::string_view, std::function<void()>> ways{
      {"relicsearch", [&] { relicsearch(); }}, {"relicstore", [&] { relicstore(); }},
      {"sailwin", [&] { sailwin(); }},         {"giftwin", [&] { giftwin(); }},
      {"materialwin", [&] { materialwin(); }}, {"xunluowin", [&] { xunluowin(); }},
      {"lilian", [&] { lilian(); }},           {"mazeactivity", [&] { mazeactivity(); }},
      {"festival", [&] { festival(); }}};
  std::map<int64_t, std::vector<const Value*>> wanted;  // by way
  for (const Value& item : rows("etc").items())
    for (const int64_t way : numbersOf(item["gainType"])) wanted[way].push_back(&item);
  for (const auto& [id, items] : wanted) {
    const Value& way = row("item_from", id);
    found.clear();
    if (const int64_t shop = shopOf(id))
      goShopping(shop);
    else if (const auto known = ways.find(way["class"].text()); known != ways.end())
      known->second();
    else
      ADD_FAILURE() << "nobody knows how to " << way["desc"].toText();
    for (const Value* item : items)
      EXPECT_TRUE(found.contains((*item)["id"].toInt()))
          << (*item)["name"].toText() << ": " << way["desc"].toText();
  }
}
