// Whatever is asked for can be had, and where the game says: each way that an item names is gone, and what it
// brings is compared.
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <set>
#include <span>

#include "folders.h"
#include "practice/Count.h"
#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/features/HeroLevels.h"
#include "practice/features/Mails.h"
#include "practice/features/Relics.h"
#include "practice/features/Runes.h"
#include "practice/features/Shops.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/Warships.h"
#include "practice/features/activities/Tournament.h"
#include "practice/features/activities/maze.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/activities.h"
#include "tables/places.h"
#include "tables/rankings.h"
#include "tables/tasks.h"

namespace {

using enum MsgType;

/// Columns with what something takes.
constexpr std::string_view prices[] = {"cost",     "item",       "need",          "needItem",   "needItemTxt",
                                       "needitem", "needsource", "strengthItems", "breakItems", "upNeed"};

// The fixture plays one lord in a world of its own. Orders go in through lord.hear, answers come
// back through lord.link to hear(), which keeps the last of each type in told and works out found
// and paid from the changes in the bags. A test therefore gives an order and then looks at told or
// at these two sets.
class Sources : public testing::Test {
 protected:
  // The link has to stand before signIn, or what is sent at signing in would be lost. It is set in
  // the body and not earlier because hear() uses bag_ and books_, which are declared after lord.
  explicit Sources(const Value& info = grown()) : lord(world, "somebody", 7, info) {
    setServerNow(1'800'000'000'000);
    lord.link = [this](const Message& message) { hear(message); };
    lord.home = this;
    lord.signIn();
  }
  /// So that nothing fails for want of them.
  void makeRich() { lord.give({{GEMS, 10'000'000}, {PAID_GEMS, 10'000'000}, {78, 10'000}, {79, 10'000}}); }

  /// What he has got in the meantime, and what he has paid with.
  std::set<int64_t> found, paid;

  // Moves the clock from one due time to the next instead of in one leap, so that each thing
  // happens at its own time, and what it sets off within the span happens too. The maximum keeps
  // the clock from going back when something is overdue. At the end the clock stands exactly at
  // the asked time. This polls the lord; march() and some tests poll the world themselves.
  void wait(int64_t seconds) {
    const int64_t to = serverNow() + 1000 * seconds;
    while (lord.due() <= to) {
      setServerNow(std::max(serverNow(), lord.due()));
      lord.poll();
    }
    setServerNow(to);
  }
  // Stamina is topped up before the order, so that long runs of orders don't stop for want of it.
  // Whether the order was accepted is not returned: that shows in told.
  void order(MsgType type, std::initializer_list<Value::Field> content = {}) {
    lord.give({{STAMINA, 100}});
    lord.hear({type, Value::table(content)});
  }
  /// The best that can march at once.
  Army best() const { return strongestOf(lord.soldiers, lord.marchSize()); }
  Value army() const { return tablesOf(best()); }

  /// By `class`, or by the shop where they lead to one.
  void go(const Value& way) {
    // The ways by `class`, apart from shops. A new class in item_from needs an entry here, or go()
    // reports a failure.
    const std::map<std::string_view, std::function<void()>> ways{
        {"relicsearch", [this] { relicsearch(); }}, {"relicstore", [this] { relicstore(); }},
        {"sailwin", [this] { sailwin(); }},         {"giftwin", [this] { giftwin(); }},
        {"materialwin", [this] { materialwin(); }}, {"xunluowin", [this] { xunluowin(); }},
        {"lilian", [this] { lilian(); }},           {"mazeactivity", [this] { mazeactivity(); }},
        {"festival", [this] { festival(); }}};
    // The shop comes first: the class counts only if shopOf gives 0. An unknown class is a failure
    // that does not end the test, so the other ways are still tried.
    if (const int64_t shop = shopOf(way["id"].toInt()))
      goShopping(shop);
    else if (const auto known = ways.find(way["class"].text()); known != ways.end())
      known->second();
    else
      ADD_FAILURE() << "nobody knows how to " << way["desc"].toText();
  }

  /// There and back.
  void march(int64_t status, Tile to) {
    // Both ends of the way are sent, the target as x and y and his own city as ox and oy.
    const Tile home = world.part<Land>().cities.at(lord.uid).tile;
    order(WORLD_ARMY_DP,
          {{"status", status}, {"x", to.x}, {"y", to.y}, {"ox", home.x}, {"oy", home.y}, {"army", army()}});
    // 100 steps of 10 seconds, so 1,000 seconds for the way there, the fight and the way back. A
    // target so far off that this is too short would leave the army on the road when the caller
    // goes on.
    for (int i = 0; i < 100; ++i) {
      setServerNow(serverNow() + 10'000);
      world.poll();
    }
  }
  void relicsearch() {
    Land& land = lord.world.part<Land>();
    const Tile home = land.cities.at(lord.uid).tile, site{home.x + 4, home.y + 4};
    // The altar is raised by writing its level directly, following nextlvid until a level has
    // none, so that neither cost nor time matters here.
    const int64_t altar = lord.plotOf("altar");  // which leads him to the strongest of them
    while (const int64_t next = lord.building(altar)["nextlvid"].toInt()) lord.buildings[altar] = next;
    for (const Value& monster : rows("boss_data").items()) {
      if (monster["type"].toInt() != BOSS_OF_RUNES) continue;
      // The monsters are set on the same tile one after another. Each march is over before the
      // next monster is put there, as march() returns only when its 1,000 seconds have passed.
      land.put(site, {.monster = monster["id"].toInt(), .left = 100, .until = serverNow() + day});
      march(TROOP_STATE_ATTACK_BOSS, site);
    }
  }
  void relicstore() {
    const auto openPools = [&] { return told[RUNE_SEARCH_LEFT_LIST]["list"].size(); };
    // Asks once, and then waits a day and asks again until three pools are open. The list must be
    // asked for after each wait, since openPools only reads the last answer.
    for (order(RUNE_SEARCH_LEFT_LIST); openPools() < 3; order(RUNE_SEARCH_LEFT_LIST)) wait(day / 1000);
    for (int i = 0; i < 150; ++i) {
      // A new day before each round, without moving the clock, so that 150 rounds over three pools
      // make 450 requests.
      lord.newDay();
      for (const int pool : {1, 2, 3}) order(RUNE_SEARCH_REQUEST, {{"id", pool}, {"single", 0}});
    }
    for (int64_t type = 1; type <= 5; ++type) makeDivineRune(type);
    // Comes last, because it names no single rune but a number of stars, while makeDivineRune
    // needs its runes still in the backpack.
    for (int star = 0; star <= 6; ++star) order(RUNE_RESOLVE, {{"star", star}});
  }
  // Makes the rune in row 100 * type + 6, so 106 for type 1 and 506 for type 5. The items that it
  // needs are given; the runes must be in the backpack already, from the searches in relicstore().
  void makeDivineRune(int64_t type) {
    const Value& divine = row("rune_data", 100 * type + 6);
    const std::vector<int64_t> fitting = numbersOf(divine["needRunLevel"]);
    lord.give(contentsOf(divine["needItem"]));
    // Signing in again brings a fresh list of the backpack, from which the runes are chosen below.
    lord.signIn();
    std::string given;
    int64_t number = 0;
    // The count is tested last, so that it rises only for runes that fit and are not locked. With
    // needRunNum 2 the first two of them are taken, and given becomes "id1,id2,". If there are too
    // few, the order goes out with those.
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
      // Each ship is offered for each voyage, and each attempt runs through all three steps:
      // setting out, speeding up and fetching the reward.
      for (const Value& voyage : told[MSG_SHIP_EXPEDITION_INIT]["list"].items())
        for (auto& [type, ship] : lord.warships) {
          // Restored before each departure, so that wear from the voyages before can't keep a ship
          // at home. The loop holds a reference, so this changes the lord's own ship.
          ship.endure = 1000;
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
      // The ingredients given below come through hear() as well and would count as found. Putting
      // the old set back before the order leaves only what the remaking itself brings.
      const std::set<int64_t> before = found;
      lord.give(contentsOf(material["needItem"]));
      found = before;
      order(BOX_REMAKE, {{"id", material["id"]}, {"num", 1}});
    }
  }
  void xunluowin() {
    // The guards are posted first, then sent on patrol, and the yield is fetched after an hour.
    // The steps build on each other, so their order matters.
    order(MSG_GUARD_ARMY_DP, {{"auto", 0}, {"army", army()}});
    order(MSG_GUARD_PATROL_START);
    wait(3600);
    order(MSG_GUARD_PATROL_GET);
  }
  void lilian() {
    for (const int64_t position : {2, 1, 3}) {  // the chests are in the middle
      lord.newDay();
      // On each level he fights at two positions, the chosen one and the next in the circle:
      // position % 3 + 1 turns 1 into 2, 2 into 3 and 3 into 1. Stamina is given before each
      // fight, as these don't go through order().
      for (int64_t level = 1; level <= 40; ++level)
        for (const int64_t other : {position, position % 3 + 1})
          lord.give({{STAMINA, 100}}), fightLevel(lord, level, other, best());
    }
  }
  /// Archaeology: what lies in the ground, and the books that are made of it.
  void dig() {
    // Each round digs, makes books of the finds and then equips them, so that the next round digs
    // with what the last one made.
    for (int i = 0; i < 6; ++i) {  // with better tools from time to time
      for (const Value& land : rows("map_event_data").items()) digUp(lord, land, 30);
      // A book whose num is 1 is ordered once and others three at a time.
      for (const Value& book : rows("book").items())
        order(BOOK_COMPOUND, {{"id", book["id"]}, {"num", book["num"].toInt() == 1 ? 1 : 3}});
      // Runs over a copy, because the answer to each order may change books_ through hear() while
      // the loop is still going.
      for (const auto& [uid, book] : std::map(books_)) order(BOOK_EQUIP, {{"uid", uid}, {"index", 0}});
    }
    for (const auto& [uid, book] : books_)  // what he had before can't be made a second time
      if (const int64_t id = book["defId"].toInt(); row("book", id)["num"].toInt() == 1) found.insert(id);
  }
  void mazeactivity() {
    lord.give({{ITEM_MAZE_MAP, 10}, {ITEM_SENIOR_MAZE_MAP, 10}});
    order(MSG_MAZE_INIT);
    constexpr int guardian = 15;
    // The guardian has to be fought before the floors are changed: until he is beaten, the door is
    // refused, as a test further down shows.
    order(MSG_MAZE_PLAY, {{"index", guardian}});
    fightInMaze(lord, best());
    order(MAZE_SWAP_FLOOR, {{"level", 2}, {"mapState", 1}});
    order(MAZE_SWAP_LAST_FLOOR, {{"mapState", 0}});
  }
  void festival() {
    constexpr int64_t exchange = 14, finds[] = {7401, 7402, 7403, 7404, 7405};
    // The price of the exchange is given beforehand, so that each thing on offer can be taken
    // once.
    for (const int64_t find : finds) lord.give({{find, 100}});
    order(ACTIVITY_INIT_VIEW, {{"id", exchange}});
    for (const Value& one : told[ACTIVITY_INIT_VIEW]["items"].items())
      order(ACTIVITY_UPDATE_DETAIL, {{"activityId", exchange}, {"defid", one["id"]}, {"num", 1}});
  }
  /// What that shop sells.
  void goShopping(int64_t shop) {
    // What is on offer counts as found without being bought, so neither money nor limits on buying
    // matter here.
    order(SHOP_INIT, {{"shopId", shop}});
    for (const Value& ware : told[SHOP_INIT]["list"].items()) found.insert(ware["itemDefId"].toInt());
  }

  // Only the last content of each type is kept, and it stays until a newer one comes. A test that
  // asks whether an order was answered must empty this first, or rely on that type not having come
  // yet. Reading with [] also adds an empty entry, after which contains() is true.
  std::map<MsgType, Value> told;
  // Must stay before lord, who is built with a reference to it and must be gone before it is.
  World world{1};
  Lord lord;

 private:
  // The first lord of the stored players, read anew from the file for each test, so that no test
  // sees what another has done to him.
  static Value grown() {
    std::ifstream file(PRACTICE_DIR + "/data/players.json");
    const Value players = parseJson(std::string(std::istreambuf_iterator<char>(file), {}));
    return players["player"]["lords"][0];
  }
  void hear(const Message& message) {
    told[message.t] = message.c;
    keep(bag_, message, ROLE_BACKPACK_ITEM, ROLE_BACKPACK_ITEM_ADD, ROLE_BACKPACK_ITEM_CHANGE,
         ROLE_BACKPACK_ITEM_REMOVE);
    keep(books_, message, ROLE_BOOK_ITEM, ROLE_BOOK_ITEM_ADD, ROLE_BOOK_ITEM_CHANGE, ROLE_BOOK_ITEM_REMOVE);
  }
  /// What has come, and what has gone.
  void keep(std::map<int64_t, Value>& bag, const Message& message, MsgType all, MsgType add, MsgType change,
            MsgType remove) {
    // A full list only sets what he has now; nothing in it counts as found or paid, because the
    // function returns on the next line.
    if (message.t == all)
      for (const Value& item : message.c["list"].items()) bag[item["uid"].toInt()] = item.copy();
    if (message.t != add && message.t != change && message.t != remove) return;
    // A removal carries no iteminfo, so now stays empty and the uid is taken from the message
    // itself. For an item not known yet, before is empty and its count is 0.
    const Value now = message.t == remove ? Value() : message.c["iteminfo"].copy();
    const Value before = std::exchange(bag[(now ? now : message.c)["uid"].toInt()], now);
    // A count that goes from 3 to 5 is found, one from 5 to 3 is paid, and a removal counts as
    // paid too. Then the defId comes from before, as now has none after a removal.
    const bool isMore = now["count"].toInt() > before["count"].toInt();
    (isMore ? found : paid).insert((isMore ? now : before)["defId"].toInt());
  }
  std::map<int64_t, Value> bag_, books_;  // by uid
};

}  // namespace

TEST_F(Sources, everyWayThatAnItemNamesBringsIt) {
  // With a fixed seed the draws are the same in each run, so a rare find is not there one time and
  // missing the next.
  serverChance().seed(1);  // some finds are rare
  makeRich();
  // The items name their ways; this turns it round, so that each way is gone once for all items
  // that name it. The pointers outlive the loop, so they rely on rows() handing out the tables
  // themselves and not copies.
  std::map<int64_t, std::vector<const Value*>> wanted;  // by way
  for (const Value& item : rows("etc").items())
    for (const int64_t way : numbersOf(item["gainType"])) wanted[way].push_back(&item);
  for (const auto& [id, items] : wanted) {
    const Value& way = row("item_from", id);
    // Emptied for each way, or an item that another way has brought would count for this one as
    // well.
    found.clear();
    go(way);
    for (const Value* item : items)
      EXPECT_TRUE(found.contains((*item)["id"].toInt()))
          << (*item)["name"].toText() << ": " << way["desc"].toText();
  }
}

/// Whatever the tables name as a price, and what the orders of all scripts have taken from him.
TEST_F(Sources, whateverIsPaidCanBeHad) {
  makeRich();
  // Goes through each table and column by name, so a new table with one of the price columns is
  // covered without any change here. Only ids that are in etc are kept. Inside the loop, row is a
  // variable, hence ::row for the function.
  for (const std::string& folder : {RESOURCE_DIR, GENERATED_RESOURCE_DIR})
    for (const auto& file : std::filesystem::directory_iterator(folder + "/config"))
      if (file.path().extension() == ".json")
        for (const Value& row : rows(file.path().stem().string()).items())
          for (const auto& [column, price] : row.fields())
            if (std::ranges::count(prices, column))
              for (const auto& [id, count] : contentsOf(price))
                if (::row("etc", id)) paid.insert(id);
  // The last part of PRACTICE_DIR is replaced, so the path leads to the tests beside that folder.
  std::ifstream orders(std::filesystem::path(PRACTICE_DIR).replace_filename("tests/practice/orders.txt"));
  // Each line holds the name of a message and then its content as JSON. The orders go straight to
  // the lord, and what they take from him reaches paid by way of hear().
  for (std::string name, content; orders >> name && std::getline(orders, content);)
    lord.hear({msgNamed(name).value(), parseJson(content)});

  // Whatever the orders have brought him is forgotten, while paid is kept: from here on only the
  // ways below may show that something can be had.
  found.clear();
  dig();
  // These are taken as had without a check.
  found.insert({FOOD, WOOD, STONE, GOLD, STAMINA, GEMS, PAID_GEMS, CONTRIBUTION});
  // The two classes left out have no entry in go(), which would report them as unknown unless they
  // led to a shop.
  for (const Value& way : rows("item_from").items())
    if (way["class"].text() != "yuanzhenwin" && way["class"].text() != "backpack") go(way);
  // The shops are also visited by number, so that those count to which no way leads.
  for (int64_t shop = 1; shop < 100; ++shop) goShopping(shop);
  for (const int64_t id : paid)
    if (const Value& item = row("etc", id); item["useEffect"].toText().empty())  // what is used, is used up
      EXPECT_TRUE(found.contains(id)) << "nobody gives " << id << ' ' << item["name"].toText();
}

/// None waits for one that waits for it.
TEST(Technologies, canAllBeStudied) {
  // Starts with nothing known and adds what is open, pass by pass, until a pass adds nothing. What
  // is still closed then waits in a circle or for something that the table does not have.
  for (const char* kind : {"tech_update", "tech_family"}) {
    std::set<std::array<int64_t, 3>> known;  // culture, technology and level
    const auto isOpen = [&](const Value& one) {
      // What a level needs is what its row names and the level below it. Level 3 of technology 7
      // also asks for level 2 of 7, while level 1 asks for level 0, which counts as known. Only
      // technologies of the same culture count.
      Amounts needed = contentsOf(one["needtekId"]);
      needed.emplace_back(one["techid"].toInt(), one["level"].toInt() - 1);
      return std::ranges::all_of(needed, [&](const auto& other) {
        return !other.second || known.contains({one["countryId"].toInt(), other.first, other.second});
      });
    };
    size_t before = 0;
    // More than one pass is needed when a row stands before the one it depends on. It must end,
    // since known only grows and can't hold more than the table has rows.
    do {
      before = known.size();
      for (const Value& one : rows(kind).items())
        if (isOpen(one))
          known.insert({one["countryId"].toInt(), one["techid"].toInt(), one["level"].toInt()});
    } while (known.size() > before);
    for (const Value& one : rows(kind).items())
      EXPECT_TRUE(isOpen(one)) << one["name"].toText() << ' ' << one["level"].toText();
  }
}

TEST(Heroes, canAllBeMetInForts) {
  std::set<int64_t> there;
  // Compared by herotype and not by id, so one fort is enough for all heroes of its type.
  for (const Value& fort : rows("fortdata").items()) there.insert(fort["herotype"].toInt());
  for (const Value& hero : rows("hero").items())
    EXPECT_TRUE(there.contains(hero["herotype"].toInt())) << hero["name"].toText();
}

/// A task asks for bandits, and its way leads to them on land that is nobody's.
TEST_F(Sources, banditsAreBeatenWithTheirLand) {
  Land& land = world.part<Land>();
  const Tile home = land.cities.at(lord.uid).tile;
  // Begins 9 tiles off in both directions and goes on along x until the land is dry, empty, and
  // neither a city nor a fort.
  Tile site{home.x + 9, home.y + 9};
  while (!land.isDry(site) || land.at(site) || land.cityOn(site) || land.isFort(site)) ++site.x;
  constexpr int64_t wagon = 5;
  land.put(site, {.find = wagon, .left = 800, .until = serverNow() + day});
  // Made before the march and read after it. The 5 is the wagon that was put on the site.
  const Count beaten(lord, "explore:5");
  march(TROOP_STATE_ATTACK, site);
  EXPECT_EQ(beaten.value(), 1);
}

/// Whatever has a button in the bag does something.
TEST_F(Sources, whatCanBeUsedIsUsedUp) {
  lord.looks.clear();  // those for good take nothing more
  for (const Value& item : rows("etc").items()) {
    if (item["isUse"].toInt() != 1) continue;
    // Noted before the item is given, so that the check below holds for things he already had:
    // exactly the one that was added must be gone.
    const int64_t id = item["id"].toInt(), before = lord.owned(id);
    lord.give({{id, 1}});
    // Tries the uids upwards from 1. This ends only because the item was just given and so must be
    // somewhere in the bag.
    int64_t uid = 1;
    while (lord.itemAt(uid) != id) ++uid;
    // Some items let him choose what they bring. The first thing that useEffect names is taken, or
    // 0 if it names none.
    const int64_t chosen = contentsOf(item["useEffect"]).empty() ? 0 : contentsOf(item["useEffect"])[0].first;
    order(ROLE_BACKPACK_USE, {{"itemUid", uid}, {"amount", 1}, {"constId", chosen}});
    EXPECT_EQ(lord.owned(id), before) << item["name"].toText();
  }
  for (const int64_t forLooks : {9, 10, 12}) {  // now he has all of them
    order(UPDATE_ROLE_TITLE, {{"title", forLooks}});
    EXPECT_EQ(lord.title, forLooks);
  }
}

TEST_F(Sources, severalLooksLastAsLongAsAllOfThem) {
  constexpr int64_t jadeCourt = 3, forAWeek = 2863, forGood = 2813;
  const auto use = [this](int64_t id, int64_t count) {
    int64_t uid = 1;
    while (lord.itemAt(uid) != id) ++uid;
    order(ROLE_BACKPACK_USE, {{"itemUid", uid}, {"amount", count}});
  };
  // Brings both up to exactly three, however many the stored lord had.
  for (const int64_t id : {forAWeek, forGood}) lord.give({{id, 3 - lord.owned(id)}});
  use(forAWeek, 3);
  // Three uses of a week each add up to 21 days, and all three items are gone.
  EXPECT_EQ(leftUntil(lord.looks.at(jadeCourt).until), 3 * 7 * day);
  EXPECT_EQ(lord.owned(forAWeek), 0);
  // Of the three, one is taken and two are left, as a look for good can't be made longer. The
  // second use takes nothing at all.
  use(forGood, 3);
  EXPECT_EQ(lord.owned(forGood), 2);
  use(forGood, 2);
  EXPECT_EQ(lord.owned(forGood), 2) << "it is his already";
}

namespace {

// The same fixture for a lord who begins with nothing: he chooses a country and gets a centre of
// the fourth level, 300 soldiers and some food and gold. Tests that need more add it themselves.
struct NewLord : Sources {
  NewLord() : Sources(Value()) {
    order(AUTH_SELECT_COUNTRY, {{"id", 1}});
    constexpr int64_t centre = 4001, fourthLevel = 10104;
    lord.buildings[centre] = fourthLevel;
    // Writing to buildings changes only the building, so the deed is reported separately for
    // whatever counts deeds.
    lord.did({Deed::raised, fourthLevel});
    lord.addSoldiers(101, 300);
    lord.give({{FOOD, 5000}, {GOLD, 5000}});
  }
};

}  // namespace

TEST_F(NewLord, canMakeEveryBookAndToolOfWhatHeDigsUp) {
  // Each dig() has six rounds, so this makes 18.
  for (int i = 0; i < 3; ++i) dig();
  for (const Value& book : rows("book").items())
    EXPECT_TRUE(found.contains(book["id"].toInt())) << row("etc", book["id"].toInt())["name"].toText();
}

TEST_F(NewLord, keepsWhatAnOldMapLeadsToWithAllThatHeDigsUp) {
  const Amounts find = contentsOf(row("map_rand_event_data", 4)["reward"]);
  lord.give(find);
  EXPECT_EQ(told[ROLE_BOOK_ITEM_ADD]["iteminfo"]["defId"].toInt(), find[0].first);
}

/// With 300 militia and a small town, in three days.
TEST_F(NewLord, beginsWithHonoursAndArtifacts) {
  lilian();
  for (int patrol = 0; patrol < 3; ++patrol) xunluowin();
  for (const int64_t medal : {BRONZE_HONOUR, SILVER_HONOUR}) {
    // Emptied for each medal, so that an answer to the first order can't pass for one to the
    // second.
    told.clear();
    order(MSG_CITY_HONOUR_TECH_UP_LEVEL, {{"techId", 11}, {"itemId", medal}});
    EXPECT_TRUE(told.contains(MSG_CITY_HONOUR_TECH_UP_LEVEL)) << lord.owned(medal);
  }
  order(MSG_SHENQI_STRENGTHEN, {{"id", 1}});
  EXPECT_TRUE(told.contains(MSG_SHENQI_STRENGTHEN)) << lord.owned(STAR_IRON);
  // He gets plenty of material first, so that the refusal below is due to the level and not to
  // want.
  lord.give({{HEARTWOOD, 100}, {STONE, 1'000'000}});
  order(MSG_SHENQI_BREAK, {{"id", 1}});
  EXPECT_FALSE(told.contains(MSG_SHENQI_BREAK)) << "far from the highest level of its stage";
  lord.give({{STAR_IRON, 100'000}, {GOLD, 1'000'000}});
  // More orders than the stage has levels. Once it is full the rest are refused, so the last alert
  // is the one about the highest level.
  for (int level = 0; level < 100; ++level) order(MSG_SHENQI_STRENGTHEN, {{"id", 1}});
  EXPECT_EQ(told[ERROR_ALERT]["alert"], Value("GODWEAPON_STRENGTH_MAX")) << "until it breaks through";
}

TEST_F(Sources, theContestOfPowerRewardsWhatHasGrown) {
  // Asks for the view at each call, because told would otherwise still show the status from before
  // the soldiers came.
  const auto firstGoal = [this] {
    order(ACTIVITY_INIT_VIEW, {{"id", ACTIVITY_ID_POWER_CONTEST}});
    return told[ACTIVITY_INIT_VIEW]["items"][0];
  };
  EXPECT_GT(firstGoal()["defid"].toInt(), lord.fightPower);
  EXPECT_EQ(firstGoal()["status"].toInt(), 0);
  lord.addSoldiers(104, 10'000);
  EXPECT_EQ(firstGoal()["status"].toInt(), 1);
}

TEST_F(NewLord, winsOnlySoMuchForHisAllianceInADay) {
  constexpr int64_t strength = 104, mostToday = 2000;
  const auto seen = [&] {
    order(ACTIVITY_INIT_VIEW, {{"id", strength}});
    return told[ACTIVITY_INIT_VIEW];
  };
  // 600 stays below the limit, which shows that deeds count at all; 5,000 goes beyond it. The
  // second time shows that the score stays at 2,000 and does not go on growing.
  lord.did({Deed::trained, 101, 600});
  const int64_t some = seen()["score"].toInt();
  EXPECT_GT(some, 0);
  EXPECT_LT(some, mostToday);
  for (int time = 0; time < 2; ++time) {
    lord.did({Deed::trained, 101, 5000});
    EXPECT_EQ(seen()["score"].toInt(), mostToday);
    EXPECT_EQ(seen()["value"].toInt(), mostToday);
  }
}

TEST_F(NewLord, hasInTheTasksWithAnEndThePointsOfTheRankingsThatTheyOpen) {
  // Deeds of three kinds, so that the points in the tasks and in the ranking have to agree in
  // their sum and not just for one kind.
  lord.did({.kind = Deed::raised, .what = 10104, .seconds = 6000});
  lord.did({Deed::trained, 101, 600});
  lord.did({Deed::killed, 0, 70});
  order(ACTIVITY_INIT_VIEW, {{"id", ACTIVITY_ID_TIME_LIMIT_TASK}});
  order(WORLD_RANK_LIST, {{"typeId", RankType::PROMITION_SINGLE}});
  EXPECT_GT(told[ACTIVITY_INIT_VIEW]["number"].toInt(), 0);
  EXPECT_EQ(told[WORLD_RANK_LIST]["list"][0]["item"][1], told[ACTIVITY_INIT_VIEW]["number"]);
}

TEST_F(NewLord, hasJoinedOneRallyHoweverManySoldiersWentAlong) {
  lord.did({Deed::rallied, TROOP_STATE_RALLY_WAIT_3, 500});
  // The deed came before this was made, and so it is counted from birth. Its 500 soldiers must not
  // turn one rally into 500.
  EXPECT_EQ(Count(lord, "rally:", Count::birth).value(), 1);
}

TEST_F(NewLord, isAskedAgainWhatAQuizHasNotHeard) {
  const auto answer = [this](int64_t question) { order(ACTIVITY_QUESTION, {{"qid", question}, {"aid", 1}}); };
  // The second question is skipped on purpose. The quiz must not be finished with the third one
  // answered, but only when the gap is filled.
  answer(1);
  answer(3);
  order(ACTIVITY_INIT_VIEW, {{"id", ACTIVITY_ID_QUIZ}});
  EXPECT_EQ(told[ACTIVITY_INIT_VIEW]["finish"].toInt(), 0);
  answer(2);
  EXPECT_TRUE(told.contains(ACTIVITY_FINISH_REWARD));
  order(ACTIVITY_INIT_VIEW, {{"id", ACTIVITY_ID_QUIZ}});
  EXPECT_EQ(told[ACTIVITY_INIT_VIEW]["finish"].toInt(), 1);
}

TEST_F(NewLord, meetsTheInvadersWhomMidnightOvertakes) {
  constexpr int64_t invasion = 55;
  lord.addSoldiers(101, 50'000);
  order(FAMILY_CREATE, {{"name", "The Wall"}});
  // Half a minute before midnight, so that the waves are still coming when the day changes. The
  // clock then goes to midnight in one step, without any polling in between.
  setServerNow(tomorrow() - minute / 2);
  order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}});
  setServerNow(tomorrow());
  lord.newDay();
  EXPECT_EQ(told[MSG_GUARD_RESIST_STATUS]["status"].toInt(), 0);
  int letters = 0;
  order(ROLE_MAIL_INFO, {{"type", NOTICE}});
  for (const Value& letter : told[ROLE_MAIL_INFO]["list"].items())
    letters += letter["title"].text() == "tid94606";
  EXPECT_EQ(letters, 2) << "for the waves and for his place";
}

TEST_F(NewLord, seesWhatTheWavesBringThatHeHasChosen) {
  constexpr int64_t invasion = 55;
  order(ACTIVITY_INIT_VIEW, {{"id", invasion}});
  EXPECT_EQ(told[ACTIVITY_INIT_VIEW]["award"][0][1].toInt(), 10);
  // The view of the award must follow the choice at once, from 10 to 20, and the choice itself
  // must outlast the change of day.
  order(MSG_SET_WAVE, {{"maxW", 23}});
  EXPECT_EQ(told[ACTIVITY_UPDATE_DETAIL]["award"][0][1].toInt(), 20);
  setServerNow(tomorrow());
  lord.newDay();
  order(ACTIVITY_INIT_VIEW, {{"id", invasion}});
  EXPECT_EQ(told[ACTIVITY_INIT_VIEW]["expectWave"].toInt(), 23);
}

TEST_F(NewLord, readsThatHisGuardsHaveWithstoodAllWaves) {
  constexpr int64_t invasion = 55;
  lord.addSoldiers(101, 50'000);
  order(FAMILY_CREATE, {{"name", "The Wall"}});
  // The waves are chosen before the invasion is started, since a later choice no longer counts, as
  // the end of this test shows.
  order(MSG_SET_WAVE, {{"maxW", 2}});
  order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}});
  EXPECT_EQ(this->told[MSG_GUARD_RESIST_STATUS]["status"].toInt(), 1);
  // Goes through one minute of the world event by event, like wait() does for the lord, but leaves
  // the clock at the last event.
  for (const int64_t to = serverNow() + minute; world.due() <= to; world.poll())
    setServerNow(std::max(serverNow(), world.due()));
  EXPECT_EQ(this->told[MSG_GUARD_RESIST_STATUS]["status"].toInt(), 0);
  order(ACTIVITY_INIT_VIEW, {{"id", invasion}});
  // Hides the member of the same name from here on, hence this->told below. The reference stays
  // good while other types are added, as a std::map does not move its entries.
  const Value& told = this->told[ACTIVITY_INIT_VIEW];
  EXPECT_EQ(told["status"].toInt(), 1);
  EXPECT_EQ(told["fail"].size(), 0);
  EXPECT_GT(told["wave"].toInt(), told["expectWave"].toInt());
  EXPECT_EQ(lord.done(Deed::killed).count, 0) << "they serve no lord";
  // The list for 0 must be asked for last: the report below takes its uid from the list that is in
  // told after this loop.
  for (const int64_t list : {1, 0}) {  // the waves that he has resisted are 0
    order(ROLE_MAIL_INFO, {{"type", INVASION}, {"isNew", list}});
    EXPECT_EQ(this->told[ROLE_MAIL_INFO]["list"].size() > 0, list == 0);
  }
  order(ROLE_MAIL_BATTTLE_REPORT,
        {{"uid", this->told[ROLE_MAIL_INFO]["list"][0]["uid"]}, {"index", 1}, {"type", INVASION}});
  EXPECT_EQ(this->told[ROLE_MAIL_BATTTLE_REPORT]["defender"]["x"].toInt(), lord.x);
  order(MSG_SET_WAVE, {{"maxW", 1}});
  EXPECT_EQ(this->told[MSG_SET_WAVE]["maxW"].toInt(), 2) << "he has chosen before they came";
}

TEST_F(NewLord, isRankedForPowerThatHeWonBeforeHeLooked) {
  constexpr int64_t ofGrowth = 59;
  const int64_t before = lord.fightPower;
  lord.addSoldiers(101, 20'000);
  // Without growth the checks below would say nothing, so the test ends here if there is none.
  ASSERT_GT(lord.fightPower, before);
  order(ACTIVITY_INIT_VIEW, {{"id", ofGrowth}});
  EXPECT_GE(told[ACTIVITY_INIT_VIEW]["fightPower"].toInt(), lord.fightPower - before);
  EXPECT_EQ(told[ACTIVITY_INIT_VIEW]["curRank"].toInt(), 1);
}

TEST_F(NewLord, winsThePrizesThatContestsShow) {
  constexpr int64_t invasion = 55, redDragon = 5;
  lord.addSoldiers(101, 50'000);
  order(FAMILY_CREATE, {{"name", "The Wall"}});
  order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}});
  for (const int64_t to = serverNow() + minute; world.due() <= to; world.poll())
    setServerNow(std::max(serverNow(), world.due()));
  // One deed for each of several contests, so that he has a place in all that are checked below.
  lord.did({Deed::struck, redDragon, 1000});
  lord.did({Deed::won, 0, 10});
  lord.did({Deed::killed, 0, 10});
  lord.did({.kind = Deed::raised, .what = 10104, .seconds = 6000});
  // Day by day and not in one leap, so that newDay runs for each of the seven days and contests
  // that end on different days are all closed.
  for (int passed = 0; passed < 7; ++passed) {
    setServerNow(serverNow() + day);
    lord.newDay();
  }
  std::map<std::string_view, int> letters;
  order(ROLE_MAIL_INFO, {{"type", NOTICE}});
  // Adds 1 only if the content begins with the text about his place, so other letters with the
  // same title add 0. The keys are views, so they are read before the mails are asked for again.
  for (const Value& letter : told[ROLE_MAIL_INFO]["list"].items())
    letters[letter["title"].text()] += letter["content"][0].text().starts_with("tid94619");  // his place
  EXPECT_EQ(letters["tid94606"], 1) << "the invasion";
  EXPECT_EQ(letters["tid94645"], 1) << "the barbarians";
  EXPECT_EQ(letters["tid94646"], 1) << "the dragon that alliances hunt";
  EXPECT_EQ(letters["tid94614"], 2) << "medals: the stage and the contest";
  EXPECT_EQ(letters["tid94615"], 2) << "the New Year";
  order(WORLD_RANK_LIST, {{"typeId", RankType::PROMITION_HISTORY}});
  EXPECT_EQ(told[WORLD_RANK_LIST]["list"].size(), 1u) << "who won the last contest";
  order(WORLD_RANK_LIST, {{"typeId", RankType::PROMITION_TOTAL}});
  EXPECT_EQ(told[WORLD_RANK_LIST]["list"].size(), 0u) << "a new one has begun";
}

TEST_F(NewLord, winsForHisServerForHisPlaceAndForHisPoints) {
  const StrangeLand& battle = world.part<StrangeLand>();
  // A copy, because a new battle has begun by the time the name is compared with the titles of the
  // letters.
  const std::string server = battle.sides[0].name;
  world.part<Scores>().add(StrangeLand::ranking, battle.begins, lord, 6'000);
  order(WORLD_RANK_LIST, {{"typeId", RankType::CROSS_SCORE_RANK}});
  EXPECT_EQ(told[WORLD_RANK_LIST]["list"][0]["item"][1].toInt(), 6'000);
  setServerNow(battle.ends);
  world.poll();
  std::map<std::string_view, int> letters;
  order(ROLE_MAIL_INFO, {{"type", NOTICE}});
  for (const Value& letter : told[ROLE_MAIL_INFO]["list"].items()) ++letters[letter["title"].text()];
  EXPECT_EQ(letters["tid94604"], 2);
  EXPECT_EQ(letters[server], 1);
  order(WORLD_RANK_LIST, {{"typeId", StrangeLand::ranking}});
  EXPECT_EQ(told[WORLD_RANK_LIST]["list"].size(), 0u) << "a new battle has begun";
}

TEST_F(NewLord, whoLosesAtOnceInTheArenaIsOneOfAllOthers) {
  constexpr int64_t centre = 4001, fifthLevel = 10105, smallTowns = 3;
  lord.buildings[centre] = fifthLevel;
  order(PVP_SIGN_UP, {{"id", smallTowns}});
  // A single soldier, so that he is beaten in his first match.
  order(PVP_FORMATION_SET, {{"id", 0}, {"army", Value::list({Value::table({{"id", 101}, {"num", 1}})})}});
  wait(3600);
  order(ROLE_MAIL_INFO, {{"type", NOTICE}});
  const Value letters = told[ROLE_MAIL_INFO]["list"];
  const auto isPrize = [](const Value& letter) { return letter["title"].text() == "tid91197"; };
  ASSERT_EQ(std::ranges::count_if(letters.items(), isPrize), 1);
}

TEST_F(NewLord, getsWhatAFloorOfTheMazeHoldsWhereverItsDoorLeads) {
  constexpr int64_t guardian = 15, floor = 1, mastersMap = 1;
  lord.addSoldiers(101, 5'000);
  order(MSG_MAZE_INIT);
  // The first try, with the guardian still standing, must bring no answer. The same order is given
  // again once he is beaten.
  order(MAZE_SWAP_FLOOR, {{"level", floor}, {"mapState", mastersMap}});
  EXPECT_FALSE(told.contains(MAZE_SWAP_FLOOR)) << "its guardian keeps the door";
  order(MSG_MAZE_PLAY, {{"index", guardian}});
  fightInMaze(lord, {{101, 5'000}});
  order(MAZE_FLOOR_AWARD_VIEW, {{"level", floor}});
  order(MAZE_SWAP_FLOOR, {{"level", floor}, {"mapState", mastersMap}});
  EXPECT_EQ(told[MAZE_SWAP_FLOOR]["allNotAutoUseItem"], told[MAZE_FLOOR_AWARD_VIEW]["curHighReward"]);
  EXPECT_EQ(told[MSG_MAZE_INIT]["curLevel"].toInt(), floor);
}

TEST_F(NewLord, seesTheSignOfAGuardianAgainWhenHeComesBackToTheMaze) {
  for (int tile = 1; tile <= 3; ++tile) order(MSG_MAZE_PLAY, {{"index", tile}});
  order(MSG_MAZE_INIT);
  EXPECT_TRUE(told[MSG_MAZE_PLAY]["forecast"].size());
  EXPECT_EQ(told[MSG_MAZE_INIT]["forecast"], told[MSG_MAZE_PLAY]["forecast"]);
}

/// Rivals are as strong as he is. Two lines win a match.
TEST_F(NewLord, winsInTheArenaByHisFormationHoweverStrongHeIs) {
  constexpr int64_t division = 3, centre = 4001, eighthLevel = 10108, soldiers = 300;
  constexpr int tournaments = 11;  // then the same rivals come again
  lord.buildings[centre] = eighthLevel;
  Tournament& arena = world.part<Tournament>();
  // Plays a number of tournaments with one formation and returns how many he has won. The soldiers
  // are set anew, so each call starts with the same 300 whatever the one before has cost.
  const auto titles = [&](int64_t kind, std::array<int64_t, Tournament::lines> lines) {
    lord.soldiers = {{kind, soldiers}};
    for (int64_t line = 0; const int64_t some : lines) {
      // The id is taken before line rises and the ship after it, so formations 0, 1 and 2 get
      // ships 1, 2 and 3.
      const int64_t id = line++;
      order(PVP_FORMATION_SET, {{"id", id}, {"ship", line}, {"army", tablesOf({{kind, some}})}});
    }
    int won = 0;
    for (int i = 0; i < tournaments; ++i) {
      order(PVP_SIGN_UP, {{"id", division}});
      while (arena.now.stage != Tournament::OVER) wait(60);
      // Read while the tournament is over and before the next one begins. The second wait then
      // makes sure that the next signing up is for a new one.
      won += arena.matches(division, Tournament::FINAL, true)[0].winner().lord == &lord;
      while (arena.now.stage == Tournament::OVER) wait(60);
    }
    return won;
  };
  for (const int64_t kind : {101, 106}) {
    SCOPED_TRACE(kind);
    const int twoLines = titles(kind, {150, 150, 0});
    // Two full lines must win more often than three even ones, and yet not each time, or his
    // rivals would be no match for him.
    EXPECT_LT(twoLines, tournaments);
    EXPECT_GT(twoLines, titles(kind, {100, 100, 100}));
  }

  // Now all three lines have ships with the best guns, but the soldiers are spread evenly again.
  // That must still not win all the tournaments.
  constexpr int64_t bestGuns = 10'310;
  for (const int64_t ship : {1, 2, 3}) lord.warships[ship] = {.defId = 100 * ship + 1, .tech = {{bestGuns}}};
  EXPECT_LT(titles(101, {100, 100, 100}), tournaments) << "ships bring no title by themselves";
}

/// Neighbours know the mines as well.
TEST_F(NewLord, isFirstInTheMinesOnlyIfHeChoosesThemWell) {
  constexpr int64_t category = 3, goldenVein = 2, crystalCaves[] = {3, 11}, war = 30 * minute;
  constexpr int wars = 12;
  serverChance().seed(1);
  lord.enterMap();
  // Moves the clock to the next event of the world but never beyond until, and polls there. If an
  // event is overdue, the clock stays where it is.
  const auto pass = [this](int64_t until) {
    while (serverNow() < until) {
      setServerNow(std::clamp(world.due(), serverNow(), until));
      world.poll();
    }
  };
  const auto wins = [&](std::span<const int64_t> mines) {
    int won = 0;
    for (int i = 0; i < wars; ++i) {
      // The next full half hour after now. At 10 minutes past, that is 20 minutes away; exactly on
      // the half hour it is the one after, so there is always time to sign up before it begins.
      const int64_t begin = (serverNow() / war + 1) * war;
      order(ACTIVITY_DIGORE_JOIN, {{"id", category}, {"reg", true}});
      pass(begin);
      for (const int64_t mine : mines)
        order(ACTIVITY_DIGORE_EXPED, {{"index", mine}, {"army", tablesOf({{101, 100}})}});
      // One minute more than the war lasts, so that its end has been dealt with before the places
      // are read.
      pass(begin + war + minute);
      won += placeOf(lord, world.part<Scores>().ranked(minersOf(category), begin)) == 1;
    }
    return won;
  };
  const int inCaves = wins(crystalCaves);
  // With 12 wars, he must win at least 5 in the two caves, but not all of them. With the golden
  // vein alone he must win none.
  EXPECT_GT(inCaves, wars / 3);
  EXPECT_LT(inCaves, wars);
  EXPECT_EQ(wins({&goldenVein, 1}), 0);
}

TEST_F(NewLord, findsTheChestOfHisFirstDaysInAMailIfHeWasAway) {
  for (int passed = 0; passed < 8; ++passed) {
    setServerNow(serverNow() + day);
    lord.newDay();
  }
  order(ROLE_MAIL_INFO, {{"type", NOTICE}});
  EXPECT_TRUE(std::ranges::any_of(told[ROLE_MAIL_INFO]["list"].items(),
                                  [](const Value& mail) { return mail["title"].text() == "tid97077"; }));
}

TEST_F(NewLord, findsPartsOnHisFirstShipAndMoreInTheWorkshop) {
  giveWarship(lord, 1);
  // Asks for the bag anew each time, so that the number is that of now and not of the last answer.
  const auto parts = [this] {
    order(MSG_SHIP_REFIT);
    order(MSG_SHIP_REFIT_BAG);
    return told[MSG_SHIP_REFIT_BAG]["shipArmours"].size();
  };
  EXPECT_EQ(parts(), 4u);
  constexpr int64_t fittings = 1;
  lord.give({{GOLD, 10'000}});
  order(MSG_SHIP_REFIT_FACTORY_ORDER_START, {{"orderType", fittings}});
  wait(1800);
  order(MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE, {{"orderType", fittings}});
  EXPECT_EQ(parts(), 5u);

  constexpr int64_t fineFittings = 2, divine = 6;
  int64_t best = 0;
  lord.give({{GOLD, 2'000'000}});
  for (int made = 0; made < 100; ++made) {
    order(MSG_SHIP_REFIT_FACTORY_ORDER_START, {{"orderType", fineFittings}});
    wait(7200);
    order(MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE, {{"orderType", fineFittings}});
  }
  // The five from before and one from each of the 100 orders.
  EXPECT_EQ(parts(), 105u);
  for (const Value& part : told[MSG_SHIP_REFIT_BAG]["shipArmours"].items())
    best = std::max(best, row("ship_refix_skill", part["defid"].toInt())["quality"].toInt());
  EXPECT_EQ(best, divine);
}

TEST_F(NewLord, isOfferedTheHardestVoyagesWithinAMonth) {
  std::set<int64_t> offered;
  // He is offered voyages once a day, and their qualities are gathered over 30 days. All six must
  // have come up, however rare the hardest are.
  for (int passed = 0; passed < 30; ++passed) {
    order(MSG_SHIP_EXPEDITION_REFRESH);
    for (const Value& voyage : told[MSG_SHIP_EXPEDITION_INIT]["list"].items())
      offered.insert(row("ship_expedition", voyage["id"].toInt())["quality"].toInt());
    lord.newDay();
  }
  EXPECT_EQ(offered.size(), 6u);
}

TEST_F(NewLord, winsADuelWithHisFirstShip) {
  giveWarship(lord, 1);
  order(MSG_SHIP_REFIT_ENTER_PVP);
  const Value rivals = told[MSG_SHIP_REFIT_ENTER_PVP]["list"];
  int won = 0;
  for (const Value& rival : rivals.items()) {
    order(MSG_SHIP_REFIT_PVP_BATTLE, {{"targetRank", rival["rank"]}});
    won += told[MSG_SHIP_REFIT_PVP_BATTLE]["isWin"].toBool();
  }
  EXPECT_EQ(won, 1) << "the others have better ones";
}

TEST_F(NewLord, canStillDoWhatTheLastOfSevenDaysAsks) {
  constexpr int64_t busyDays = 69, logIn = 12, toDo = 0;
  for (int passed = 0; passed < 8; ++passed) {
    setServerNow(serverNow() + day);
    lord.newDay();
  }
  order(ACTIVITY_INIT_VIEW, {{"id", busyDays}});
  // From here on, day is an entry of the list and hides the length of a day that is used above.
  for (const Value& day : told[ACTIVITY_INIT_VIEW]["list"].items())
    for (const Value& task : day["list"].items())
      if (task["id"] == logIn) EXPECT_NE(task["status"].toInt(), toDo) << task["times"].toInt();
}

TEST_F(NewLord, hasNewTasksEachWeek) {
  constexpr int64_t raiseTen = 1211, week = 7;
  // Ten deeds are enough for the task once. After a week they no longer count, and ten new ones
  // are needed before it can be claimed again.
  for (int time = 0; time < 10; ++time) lord.did({Deed::raised, 10104});
  const auto claims = [&] {
    told.clear();
    order(TASK_COMPLETE, {{"taskDefId", raiseTen}});
    return told.contains(TASK_COMPLETE);
  };
  EXPECT_TRUE(claims());
  for (int passed = 0; passed < week; ++passed) {
    setServerNow(serverNow() + day);
    lord.newDay();
  }
  EXPECT_FALSE(claims());
  for (int time = 0; time < 10; ++time) lord.did({Deed::raised, 10104});
  EXPECT_TRUE(claims());
}

TEST_F(NewLord, reachesTheEndOfASeasonByItsTasks) {
  constexpr int64_t length = 28, highest = 100;
  // The tasks of the day are finished on all 28 evenings, those of the week on evenings 0, 7, 14
  // and 21, so four times.
  for (int64_t passed = 0; passed < length; ++passed) {
    for (const Value& task : rows("task_list").items())
      if (const int64_t type = task["type"].toInt();
          type == TASK_OF_DAY || (type == TASK_OF_WEEK && passed % 7 == 0))  // all on one evening
        lord.did({Deed::finished, task["id"].toInt()});
    setServerNow(serverNow() + day);
    // After the last evening no new day is called, so that the level is read before the next
    // season can take its place.
    if (passed < length - 1) lord.newDay();
  }
  order(MSG_HOLELAND_INFO);
  EXPECT_EQ(told[MSG_HOLELAND_INFO]["level"].toInt(), highest);
}

TEST_F(NewLord, seesAllThatRefiningARuneTenTimesHasBrought) {
  constexpr int64_t kind = 105, stars = 3;
  unpackRunes(lord, kind, stars, 1);
  const Value id = told[RUNE_UPDATE]["list"][0]["id"];
  lord.give({{REFINING_STONE, 10}});
  order(MSG_RUNE_XL, {{"id", id}, {"batch", 1}});
  EXPECT_EQ(told[MSG_RUNE_XL]["times"].toInt(), 10);
  EXPECT_EQ(told[MSG_RUNE_XL]["rst"].size(), 10);
  order(MSG_RUNE_XL, {{"id", id}, {"batch", 1}});  // he has no more stones, and still can choose
  order(MSG_RUNE_XL_EXPECT_RESULT, {{"id", id}});
  EXPECT_EQ(told[MSG_RUNE_XL_EXPECT_RESULT]["rst"].size(), 10);
}

TEST_F(NewLord, triesALevelAgainAsOftenAsHeCanRevive) {
  const Army weak{{101, 1}}, strong{{101, 90'000}};
  const auto fight = [&](const Army& army) {
    // Emptied so that the result returned belongs to this fight, and so that an alert from an
    // earlier one is not taken for a new one.
    told.clear();
    fightLevel(lord, lord.upgradLv + 1, 2, army);
    return told[MSG_HEROLEVEL_CONQUER_RESULT];
  };
  EXPECT_TRUE(fight(strong)["isWin"].toBool());
  // Four defeats use up the revivals that are left, from 3 down to 0, and from the second on each
  // has a price in gems. The fifth attempt is refused with an alert.
  for (const int64_t left : {3, 2, 1, 0}) {
    const Value lost = fight(weak);
    EXPECT_FALSE(lost["isWin"].toBool());
    EXPECT_EQ(lost["revert"].toInt(), left);
    EXPECT_EQ(lost["revertGem"].toInt() > 0, left < 3) << "the first time is free";
  }
  told.clear();
  fight(weak);
  EXPECT_TRUE(told.contains(ERROR_ALERT));
}

TEST_F(NewLord, keepsTheProgressOfACardAsLongAsHeIsTold) {
  constexpr int64_t hero = 1, book = 101, page = 6101;
  lord.friendship[hero] = 1'000'000;
  order(WORLD_FORT_HERO_IDENTIFY_LIST);
  order(WORLD_FORT_HERO_ACTIVITION, {{"heroBookId", book}});
  lord.give({{page, 100}, {FOOD, 90'000}, {WOOD, 90'000}, {STONE, 90'000}, {GOLD, 90'000}});
  order(WORLD_FORT_HERO_UPGRADE, {{"heroBookId", book}});
  const int64_t kept = told[WORLD_FORT_HERO_UPGRADE]["time"].toInt();
  const auto progress = [&] {
    order(WORLD_FORT_HERO_UPGRADE_DETIAL, {{"heroBookId", book}});
    return told[WORLD_FORT_HERO_UPGRADE_DETIAL]["advancedValue"].toNumber();
  };
  EXPECT_GT(progress(), 0);
  // What he is told is a span in milliseconds and not a point in time, so it is added to the
  // clock. As soon as it has passed, the progress must be gone.
  setServerNow(serverNow() + kept);
  EXPECT_EQ(progress(), 0);
}
