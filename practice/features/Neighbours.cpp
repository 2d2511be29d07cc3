// Lords whom nobody plays: some twenty have their cities around each newcomer's. They are lords like any
// other.
#include "practice/features/Neighbours.h"

#include <cmath>
#include <list>

#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/tables.h"

namespace {

/// For three neighbourhoods.
constexpr const char* settlerNames[] = {
    "Isolde", "Tovar",   "Kenji",  "Maren", "Odo",     "Sanna",  "Radek",  "Liv",   "Bram",  "Yuna",
    "Itzel",  "Ansel",   "Greta",  "Pavel", "Ylva",    "Dario",  "Noor",   "Elin",  "Marek", "Tomas",
    "Aino",   "Joris",   "Leila",  "Emre",  "Sunniva", "Casper", "Mirela", "Hanno", "Zora",  "Ravi",
    "Petra",  "Anselm",  "Chiara", "Ivo",   "Nadia",   "Soren",  "Talia",  "Bojan", "Wanda", "Osric",
    "Maya",   "Lorenz",  "Freya",  "Kaito", "Selma",   "Tadeo",  "Ingrid", "Amir",  "Helka", "Rufus",
    "Oona",   "Stellan", "Carmen", "Dag",   "Farah",   "Milan",  "Sibyl",  "Tarek", "Vera",  "Jonas"};

struct Neighbours {
  explicit Neighbours(World& world) : world(world) {}
  Lord& add() {
    constexpr int64_t firstUid = 700'001;
    return all.emplace_back(world, "", firstUid + std::ssize(all));
  }
  void keep(Memory& memory) {
    int64_t count = std::ssize(all);
    memory("count", count);
    while (std::ssize(all) < count) add();
  }
  World& world;
  std::list<Lord> all;
};

class Settlers {
 public:
  explicit Settlers(World& world) : world_(world), land_(world.part<Land>()) {}

  /// Weak ones and stronger ones, until there are enough around him.
  void settleAround(Tile city) {
    constexpr int64_t enough = 20, near = 20, apart = 4, room = 5;
    const auto isNear = [&](const auto& one) { return distance(one.second.tile, city) < near; };
    const int64_t there = std::ranges::count_if(land_.cities, isNear);
    for (int64_t i = enough; i >= there; --i) {  // the strongest first: they found the alliances
      const int64_t level = i < 9 ? 2 + i % 5 : i < 17 ? 5 + i % 5 : 9 + i % 4;
      constexpr const char* alliances[] = {silverTide, "", winterWolves, "", sunRoad};
      // Like the seeds of a sunflower: no rows, and room in the middle for him and his friends.
      const double turn = 2.4 * double(i), away = 3.6 * std::sqrt(double(i + room));
      const Tile about{city.x + int64_t(away * std::cos(turn)), city.y + int64_t(away * std::sin(turn))};
      Lord& lord = found(nameOf(i), level, land_.siteNear(about, apart), alliances[i % 5]);
      const Tile home = land_.cities.at(lord.uid).tile;
      for (int64_t x = -2; x <= 1 && x < level / 2; ++x) claim(lord, {home.x + x, home.y + 1});
    }
  }

  /// What has grown around an old lord: his own land, an ally and two foes, and a guest of every kind.
  void growAround(Lord& lord) {
    const Tile home = land_.cities.at(lord.uid).tile;
    const auto at = [home](int64_t x, int64_t y) { return Tile{home.x + x, home.y + y}; };
    const int64_t until = serverNow() + 9'000'000;
    for (int64_t y = -8; y <= 8; ++y)
      for (int64_t x = -8; x <= 8; ++x) {
        land_.put(at(x, y), {.until = until});
        const bool isWay = y == 0 && x > 0;  // to his ally
        if (std::max(std::abs(x), std::abs(y)) <= 2 && !isWay) claim(lord, at(x, y));
      }
    claim(lord, at(3, 3));
    if (Land::Place* place = land_.at(at(3, 3)); place && place->owner == &lord)
      place->hold = {
          .id = ++land_.lastHold, .level = 2, .name = "Eagle Nest", .soldiers = {{103, 900}, {303, 600}}};
    if (!world_.part<Neighbours>().all.empty()) return settleAround(home);
    const Lord& ally = found("Tovar", 24, at(4, 0), silverTide);
    const Lord& foe = found("Vilgard", 13, at(-4, 1), winterWolves);
    const Lord& other = found("Itzel", 16, at(0, 5), sunRoad);
    for (const Tile fort : {Tile{600, 450}, {600, 500}, {650, 450}, {650, 500}}) land_.take(fort, &ally);
    for (const Tile fort : {Tile{550, 450}, {550, 500}}) land_.take(fort, &foe);
    land_.take({550, 550}, &other);
    constexpr int64_t wolves = 1, dragon = 5, guardian = 6, caravan = 1, wagon = 5;
    land_.put(at(-2, 3), {.monster = wolves, .left = 1000, .until = until});
    land_.put(at(2, -3), {.monster = dragon, .left = 7000, .until = until});
    land_.put(at(-7, -5), {.monster = guardian, .left = 10'000, .until = until});
    land_.put(at(-2, -1), {.find = caravan, .left = 3000, .until = until});
    land_.put(at(1, 3), {.find = wagon, .left = 800, .until = until});
    settleAround(home);
  }

 private:
  static constexpr const char *silverTide = "Silver Tide", *winterWolves = "Winter Wolves",
                              *sunRoad = "Sun Road";

  std::string nameOf(int64_t i) const {
    constexpr size_t ofOne = 20;
    std::string name;
    for (size_t at = size_t(i) % ofOne; at < std::size(settlerNames); at += ofOne)
      if (name = settlerNames[at]; !world_.lordNamed(name)) return name;
    while (world_.lordNamed(name)) name += name.ends_with("a") ? "n" : "a";
    return name;
  }
  /// As if he had conquered it himself.
  void claim(Lord& lord, Tile tile) {
    if (!Land::isDry(tile) || land_.at(tile) || land_.cityOn(tile)) return;
    land_.give(tile, &lord);
    DeedSum& taken = lord.deeds[Deed::conquered][Land::ground(tile)["id"].toInt()];
    ++taken.times, ++taken.count;
  }

  Lord& found(const std::string& name, int64_t level, Tile site, const std::string& alliance) {
    Lord& lord = world_.part<Neighbours>().add();
    lord.name = name;
    lord.level = level;
    lord.head = 1 + lord.uid % 6;
    lord.x = site.x;
    lord.y = site.y;
    lord.hear({MsgType::AUTH_SELECT_COUNTRY, Value::table({{"id", 1 + lord.uid % 5}})});  // he begins to play
    constexpr std::pair<int64_t, int64_t> more[] = {{3001, 801}, {200001, 401}, {2001, 501}};
    for (const auto& [plot, kind] : more)  // barracks, and what his builders need
      lord.buildings[plot] = lord.country * 10'000 + kind;
    for (auto& [plot, building] : lord.buildings) {
      const bool leads = plot == 4001 || plot == 5001;  // the town centre and the gate; the others follow
      building += std::max<int64_t>(level - (leads ? 1 : 2), 0);
      lord.workers[plot] = lord.building(plot)["infarmer"].toInt();
    }
    const int64_t rank = 1 + (level - 1) / 5;
    const double strength = 60.0 * double(level * level);
    for (const auto& [soldier, part] : {std::pair{100 + rank, 0.6}, {300 + rank, 0.4}})
      lord.soldiers[soldier] = int64_t(part * strength / row("cfg_soldier", soldier)["fight"].toNumber());
    // So that he can build: the next town centre costs twice as much.
    const int64_t stock =
        std::max(3000 * level, row("building", lord.townCentre()["nextlvid"].toInt())["wood"].toInt() / 2);
    lord.give({{FOOD, stock}, {WOOD, stock}, {STONE, stock / 3}, {GOLD, stock / 6}});
    lord.recount();
    if (!alliance.empty()) enter(lord, alliance);
    return lord;
  }
  /// Who comes first founds it.
  void enter(Lord& lord, const std::string& name) {
    Alliances& alliances = world_.part<Alliances>();
    if (Alliance* known = alliances.named(name)) {
      if (alliances.hasRoom(*known)) alliances.join(lord, *known);
      return;
    }
    Alliance& own = alliances.found(lord, name);
    own.notice = "tid94632";
    own.language = 1;
    own.flag = 1 + lord.uid % 9;
    own.isOpen = name == silverTide;
  }

  World& world_;
  Land& land_;
};

}  // namespace

void recallNeighbours(World& world) { world.part<Neighbours>(); }
void endNeighbours(World& world) { world.part<Neighbours>().all.clear(); }

void settleAround(Lord& lord) {
  Settlers& settlers = lord.world.part<Settlers>();
  lord.isOld() ? settlers.growAround(lord)
               : settlers.settleAround(lord.world.part<Land>().cities.at(lord.uid).tile);
}
