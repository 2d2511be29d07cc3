/*
 * Keeps one map for the lords of a world: owned land, cities, monsters and finds, and the forts of
 * alliances. The ground is read from a map file and the tables, while owners, cities and forts lie
 * in maps by tile. Monsters and finds are worked out from the tile and the clock, unless guests_
 * has an entry that overrides them. What alters a tile first updates these maps and then tells
 * those who look, so that they are sent the new state. Harvests and the end of a newcomer's peace
 * come through world_.after.
 */
#include "practice/Land.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>

#include "folders.h"
#include "practice/features/Alliance.h"
#include "practice/tables.h"
#include "tables/places.h"

namespace {

constexpr int64_t mapSize = 1201;
/// All in a square around a tile, one ring after the other.
template <class F>
bool nearby(Tile middle, int64_t reach, F isIt) {
  // Rows at the top and bottom of a ring are walked tile by tile, the others only at their two
  // ends. Ring 2 has 5 + 5 tiles in its outer rows and 2 in each of the three between: 16, none of
  // them twice.
  for (int64_t ring = 0; ring <= reach; ++ring)
    for (int64_t y = -ring; y <= ring; ++y)
      for (int64_t x = -ring; x <= ring; x += std::abs(y) == ring || !ring ? 1 : 2 * ring)
        if (isIt(Tile{middle.x + x, middle.y + y})) return true;
  return false;
}

// The same tile and salt give the same number each time, so guestAt() can work out what stands on
// a tile without storing it.
uint32_t chance(Tile tile, int64_t salt) {
  uint32_t h = uint32_t(tile.x) * 0x9E3779B1u ^ uint32_t(tile.y) * 0x85EBCA77u ^ uint32_t(salt) * 0xC2B2AE3Du;
  h = (h ^ h >> 15) * 0x2C1B3C6Du;
  return h ^ h >> 13;
}

}  // namespace

double distance(Tile a, Tile b) { return std::hypot(double(a.x - b.x), double(a.y - b.y)); }

int64_t allianceOf(const Lord& lord) { return lord.familyUid; }
// Lords in no alliance share the 0, which must not make them allies.
bool areAllies(const Lord& a, const Lord& b) { return allianceOf(a) && allianceOf(a) == allianceOf(b); }
bool isOnSideOf(const Lord& lord, const Lord* one) { return one && (one == &lord || areAllies(*one, lord)); }
std::vector<Lord*> sideOf(const Lord& lord) {
  std::vector<Lord*> side;
  std::ranges::copy_if(lord.world.lords, std::back_inserter(side),
                       [&lord](const Lord* one) { return isOnSideOf(lord, one); });
  return side;
}
bool isHeldBy(const Lord& lord, Tile fort) {
  const auto& forts = lord.world.part<Land>().forts;
  const auto held = forts.find(fort);
  return held != forts.end() && held->second.alliance == allianceOf(lord);
}
int64_t rankOf(const Lord& lord) { return lord.familyDegree; }

std::string Guest::name() const {
  if (!*this) return "";  // it has left
  return monster ? nameOf("boss_data", monster) : nameOf("map_rand_event_data", find);
}

int64_t Guest::goodsPerSecond() const { return 10 * row("map_rand_event_data", find)["caijilv"].toInt(1); }

bool Guest::isGuarded() const { return row("map_rand_event_data", find)["type"].toInt() >= EVENT_BANDITS; }

// Rounded up, so that a monster with any health left still has a soldier: 41 make (41 + 19) / 20 =
// 3, and 40 make 2.
Army Guest::army() const {
  constexpr int64_t militia = 101;
  return monster ? Army{{militia, (left + healthOfOne - 1) / healthOfOne}}
                 : guardsFrom(row("map_rand_event_data", find)["npc"]);
}

// ---------------------------------------------------------------- cities

int64_t City::walls() const { return lord->building(lord->plotOf("door"))["out2"].toInt(); }

City::Shield City::shieldNow() const { return shieldLeft() == 0 ? none : hasRunOut() ? resting : shield; }

// A raised shield that has run out counts on through its rest: one that ended at 12:00 rests until
// 21:00. The other kinds have no rest.
int64_t City::shieldLeft() const { return leftUntil(shieldUntil + (hasRunOut() ? shielded : 0)); }

// Nothing is stored while walls mend; each call works it out from the time of the damage. With
// walls of 1200 and a damage of 600, an hour brings back a sixth of 1200, so 800 stand, and after
// three hours the minimum stops it at 1200.
int64_t City::wallsLeft() const {
  const double since = double(serverNow() - damagedAt) / double(mending);
  return std::min(walls(), walls() - damage + int64_t(since * double(walls())));
}

std::array<Tile, 4> Land::partsOf(Tile city) {
  // A city at 10, 10 also covers 9, 10, then 10, 9 and 9, 9.
  return {city, Tile{city.x - 1, city.y}, Tile{city.x, city.y - 1}, Tile{city.x - 1, city.y - 1}};
}

Lord* Land::cityOn(Tile tile) const {
  const auto known = built_.find(tile);
  return known == built_.end() ? nullptr : known->second;
}

// Land and city of the mover don't stand in his way. Distance is the larger of the two
// differences, so with 3 a free row remains between two cities, where 2 would let them touch.
bool Land::isSite(Tile tile, const Lord* mover, int64_t apart) const {
  for (const Tile part : partsOf(tile)) {
    const auto place = places_.find(part);
    if (!isDry(part) || (place != places_.end() && (!mover || place->second.owner != mover))) return false;
  }
  return std::ranges::none_of(cities, [&](const auto& one) {
    const auto& [uid, city] = one;
    return city.lord != mover &&
           std::max(std::abs(city.tile.x - tile.x), std::abs(city.tile.y - tile.y)) < apart;
  });
}

Tile Land::siteNear(Tile middle, int64_t apart) const {
  Tile site = middle;
  // The site follows each tile that is tried, so it is the right one when the search stops.
  nearby(middle, mapSize, [&](Tile tile) { return site = tile, isSite(tile, nullptr, apart); });
  return site;
}

void Land::arrive(Lord& lord) {
  // Someone with a place comes back to it, or close by if another city now covers a part of it.
  if (lord.x) {
    const Tile home{lord.x, lord.y};
    const bool isTaken = std::ranges::any_of(partsOf(home), [&](Tile part) {
      const Lord* other = cityOn(part);
      return other && other != &lord;
    });
    return settle(lord, isTaken ? siteNear(home) : home);
  }
  // Easy land beside the grown cities (tools/map.cpp), or wherever else a friend plays.
  constexpr int64_t apart = 5, peace = 8 * hour, far = 100;
  // Each city that is more than 100 tiles from the valley chosen so far becomes the new one, so
  // the order of the lords matters.
  Tile valley{584, 514};
  for (const Lord* other : lord.others())
    if (const auto known = cities.find(other->uid);
        known != cities.end() && distance(known->second.tile, valley) > far)
      valley = known->second.tile;
  Tile site = valley;
  nearby(valley, mapSize, [&](Tile tile) {
    const Tile first{tile.x + 1, tile.y};  // the tutorial sends him there
    site = tile;
    return ground(first)["landlv"].toInt() == 1 && !places_.contains(first) && isSite(tile, nullptr, apart);
  });
  // Has to come before settle(), which finds the entry by its uid and keeps this shield.
  cities[lord.uid] = {.shield = City::ofNewcomers, .shieldUntil = serverNow() + peace};
  // The shield ends by the clock alone; this only tells those who look. The tile is looked up
  // then, as he may have moved.
  world_.after(peace, [this, &lord] { changed(cities.at(lord.uid).tile); });
  settle(lord, site);
}

void Land::settle(Lord& lord, Tile tile) {
  City& city = cities[lord.uid];
  // Null for a newcomer, whose entry arrive() has just made: he has no old tiles to clear.
  if (city.lord) {  // he leaves his old place
    for (const Tile part : partsOf(city.tile)) {
      built_.erase(part);
      tellOf(part, MsgType::MSG_WORLD_REMOVE, Value::table({{"x", part.x}, {"y", part.y}}));
    }
  }
  city.lord = &lord;
  city.tile = tile;
  for (const Tile part : partsOf(tile)) built_[part] = &lord;
  lord.x = tile.x;
  lord.y = tile.y;
  changed(tile);
}

void Land::tellFire(const Lord& lord) const {
  const City& city = cities.at(lord.uid);
  lord.tell(MsgType::MSG_CITY_FIRE, {{"show", city.burns()}});
}

void Land::capture(const Lord& lord, int64_t alliance) {
  City& city = cities.at(lord.uid);
  // The old captor is kept, as its list of captives changes as well as that of the new one.
  const int64_t before = std::exchange(city.captor, alliance);
  city.ransom = 0;
  tellCaptor(lord);
  for (const Tile part : partsOf(city.tile)) changed(part);
  for (Lord* one : world_.lords) one->recount();  // captives work for their captors
  for (const int64_t captor : {before, alliance}) tellCaptives(world_, captor);
}

// ---------------------------------------------------------------- the ground

Land::Land(World& world) : world_(world) { harvest(); }

void Land::keep(Memory& memory) {
  memory("places", places_)("lastHold", lastHold)("cities", cities)("guests", guests_)("forts", forts);
  // Whose city covers a tile follows from the cities, so it is built anew here, after they have
  // been read.
  for (const auto& [uid, city] : cities)
    for (const Tile part : partsOf(city.tile)) built_[part] = city.lord;
}

/// "1:+60:/h": food, every hour.
void Land::harvest() {
  constexpr int64_t timesAnHour = 6;
  // Added up for each lord before dividing, so that rounding costs him less: five lands of 10 an
  // hour give 50 / 6 = 8 each time, where single ones would give 5 times 1.
  std::map<Lord*, std::map<int64_t, int64_t>, ByAge> yields;
  for (const auto& [tile, place] : places_) {
    const std::string yield = ground(tile)["extdesc"].toText();
    // In "1:+60:/h" the number at the start stops at the colon and picks the good, 1 being FOOD;
    // the one from the plus sign on is 60. Land without a plus sign yields nothing.
    const size_t amount = yield.find('+');
    if (amount != yield.npos)
      yields[place.owner][FOOD - 1 + std::atoll(yield.c_str())] += std::atoll(yield.c_str() + amount);
  }
  for (const auto& [lord, goods] : yields) {
    Amounts part;
    for (const auto& [good, amount] : goods) part.emplace_back(good, amount / timesAnHour);
    lord->give(part);
  }
  // Each harvest orders the next one; the constructor starts the chain.
  world_.after(hour / timesAnHour, [this] { harvest(); });
}

const Value& Land::ground(Tile tile) {
  // Read once, at the first call. Without the file the list is empty, and every tile counts as
  // unknown.
  static const std::vector<int> lands = [] {
    std::string text = contentOf(GENERATED_RESOURCE_DIR + "/maps/mapdata.txt").value_or("");
    std::vector<int> ids;
    for (char* at = text.data(); *at; at++) ids.push_back(int(std::strtol(at, &at, 10)));
    return ids;
  }();
  const auto place = size_t(tile.y * mapSize + tile.x);
  // The place alone isn't enough: -1, 1 would give 1200, which is the last tile of the row before.
  const bool isKnown =
      tile.x >= 0 && tile.y >= 0 && tile.x < mapSize && tile.y < mapSize && place < lands.size();
  return row("map_event_data", isKnown ? lands[place] : 0);
}

// The id holds both coordinates: 584, 514 is 5840514. fortTile() takes it apart again.
const Value& Land::fortRow(Tile tile) { return row("fortdata", tile.x * 10'000 + tile.y); }

void Land::take(Tile tile, const Lord* lord) {
  forts.erase(tile);
  if (lord) forts[tile] = {allianceOf(*lord), lord->shorName};
  changedFort(tile);
  for (Lord* one : world_.lords) one->recount();
}

int64_t Land::fortsWorth(int64_t alliance) const {
  int64_t sum = 0;
  for (const auto& [tile, fort] : forts)
    if (fort.alliance == alliance) sum += fortRow(tile)["occValue"].toInt();
  return sum;
}

bool Land::hasRoomFor(Tile fort, int64_t alliance) const {
  const Value& row = fortRow(fort);
  return fortsWorth(alliance) + row["needOccValue"].toInt() <= row["maxOccValue"].toInt();
}

// ---------------------------------------------------------------- whose it is

Land::Place* Land::at(Tile tile) {
  const auto known = places_.find(tile);
  // The pointer outlasts changes to other tiles, but not a give() of this one, which erases its
  // entry.
  return known == places_.end() ? nullptr : &known->second;
}

void Land::give(Tile tile, Lord* owner) {
  Lord* before = at(tile) ? at(tile)->owner : nullptr;
  // Soldiers and id must be taken from the stronghold before its place is erased below.
  if (before && at(tile)->hold) {
    for (auto& [kind, count] : at(tile)->hold->soldiers) before->addSoldiers(kind, std::exchange(count, 0));
    before->tell(MsgType::WORLD_STRONG_HOLD_REMOVE, {{"strongHoldId", at(tile)->hold->id}});
  }
  places_.erase(tile);
  if (owner) places_[tile] = {.owner = owner};
  for (Lord* lord : {before, owner}) {
    if (!lord) continue;
    lord->tell(MsgType::ROLE_LANDSIZE_UPDATE, {{"v", sizeOf(*lord)}});
  }
  changed(tile);
}

int64_t Land::sizeOf(const Lord& lord) const {
  return std::ranges::count_if(places_, [&](const auto& one) { return one.second.owner == &lord; });
}

// Looks at the tile itself and the eight around it. Cities of his alliance's captives count like
// those of allies.
bool Land::isNear(const Lord& lord, Tile tile) const {
  return nearby(tile, 1, [&](Tile by) {
    const auto place = places_.find(by);
    const Lord* city = cityOn(by);
    return isOnSideOf(lord, place == places_.end() ? nullptr : place->second.owner) ||
           isOnSideOf(lord, city) || (city && isCaptiveOf(*city, lord));
  });
}

// ---------------------------------------------------------------- what comes and goes

/// The better the land, the stronger the guardian of its runes.
static int64_t guardianOf(int64_t landLevel) {
  // Land of level 3 allows guardians up to level 3 * 3 - 2 = 7, and the highest of those is taken.
  // 0 if no row fits.
  int64_t id = 0, best = 0;
  for (const Value& row : rows("boss_data").items())
    if (const int64_t level = row["level"].toInt(); row["type"].toInt() == BOSS_OF_RUNES && level > best &&
                                                    level <= std::max<int64_t>(3 * landLevel - 2, 1))
      id = row["id"].toInt(), best = level;
  return id;
}

/// Each tile has its own hours, so that the land never changes all at once.
Guest Land::guestAt(Tile tile) const {
  // An entry hides what would be worked out below, even when it is empty: what has been beaten
  // stays away until its time is over.
  if (const auto known = guests_.find(tile);
      known != guests_.end() && known->second.until > serverNow() && !cityOn(tile))
    return known->second;
  constexpr int64_t stays = 3 * hour;
  // With a shift of one hour, hour 4 is in turn (4 + 1) / 3 = 1, which lasts until 2 * 3 - 1 =
  // hour 5.
  const int64_t shift = chance(tile, 0) % stays, turn = (serverNow() + shift) / stays;
  const uint32_t luck = chance(tile, turn) % 1000;
  // Of 1000 tiles about 7 get a monster, 3 a guardian and 8 a find, the rest nothing.
  constexpr uint32_t monsters = 7, guardians = 10, finds = 18;
  const Tile beside{tile.x - 1, tile.y};  // where a newcomer is taught to take his first land
  if (luck >= finds || !isDry(tile) || cityOn(tile) || cityOn(beside)) return {};
  Guest guest{.until = (turn + 1) * stays - shift};
  const int64_t level = ground(tile)["landlv"].toInt();
  if (luck >= guardians) {
    // Needs a salt of its own, since luck is already known to be from 10 to 17 here. The rows are
    // taken to be numbered from 1.
    guest.find = 1 + chance(tile, turn + 1) % int64_t(rows("map_rand_event_data").size());
    guest.left = contentsOf(row("map_rand_event_data", guest.find)["reward"])[0].second;
  } else if (!places_.contains(tile)) {
    // Levels 1 and 2 give monster 1, level 3 gives 2, and from level 7 on it is 4.
    guest.monster = luck < monsters ? std::min<int64_t>((level + 1) / 2, 4) : guardianOf(level);
    guest.left = row("boss_data", guest.monster)["hp"].toInt();
  }
  return guest;
}

void Land::put(Tile tile, Guest guest) {
  // Asked first, as guestAt() would answer with the new guest once it is stored.
  const bool wasMonster = guestAt(tile).monster;
  // Entries that are over have no effect any more, and would only pile up.
  std::erase_if(guests_, [](const auto& one) { return one.second.until <= serverNow(); });
  guests_[tile] = guest;
  if (wasMonster && !guest)
    tellOf(tile, MsgType::MAP_BOSS_REMOVE, Value::table({{"x", tile.x}, {"y", tile.y}}));
  changed(tile);
}

bool Land::isFree(Tile tile) const {
  return isDry(tile) && !isFort(tile) && !cityOn(tile) && !places_.contains(tile) && !guestAt(tile);
}
Tile Land::freeNear(Tile city) const {
  constexpr double room = 2;  // for the first lands of its lord
  Tile free = city;
  // Rings are squares but the room is a circle: 2, 0 is too close, while 2, 1 in the same ring is
  // 2.24 away and will do.
  nearby(city, mapSize, [&](Tile tile) { return free = tile, distance(tile, city) > room && isFree(tile); });
  return free;
}
