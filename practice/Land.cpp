#include "practice/Land.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "folders.h"
#include "practice/Alliances.h"
#include "practice/tables.h"

namespace {

/// What stands on a tile, and whose it is, as the client knows it.
enum Point : int64_t { LAND = 0, CITY = 100, CITY_PART = 102, STRONGHOLD = 110 };
enum State : int64_t { NOBODYS = 0, HOSTILE = 1, OWN = 2, ALLIED = 4 };

constexpr int64_t mapSize = 1201, hour = 3'600'000;
/// All in a square around a tile, one ring after the other.
template <class F>
bool nearby(Tile middle, int64_t reach, F isIt) {
  for (int64_t ring = 0; ring <= reach; ++ring)
    for (int64_t y = -ring; y <= ring; ++y)
      for (int64_t x = -ring; x <= ring; x += std::abs(y) == ring || !ring ? 1 : 2 * ring)
        if (isIt(Tile{middle.x + x, middle.y + y})) return true;
  return false;
}

uint32_t chance(Tile tile, int64_t salt) {
  uint32_t h = uint32_t(tile.x) * 0x9E3779B1u ^ uint32_t(tile.y) * 0x85EBCA77u ^ uint32_t(salt) * 0xC2B2AE3Du;
  h = (h ^ h >> 15) * 0x2C1B3C6Du;
  return h ^ h >> 13;
}

const Value& infoOf(const Lord& lord) { return lord.changed.find("ROLE_INFO")->second; }

State stateOf(const Lord* owner, const Lord& viewer) {
  return !owner ? NOBODYS : owner == &viewer ? OWN : areAllies(*owner, viewer) ? ALLIED : HOSTILE;
}

}  // namespace

double distance(Tile a, Tile b) { return std::hypot(double(a.x - b.x), double(a.y - b.y)); }

int64_t allianceOf(const Lord& lord) { return infoOf(lord)["familyUid"].toInt(); }
bool areAllies(const Lord& a, const Lord& b) { return allianceOf(a) && allianceOf(a) == allianceOf(b); }

Army Guest::army() const {
  constexpr int64_t militia = 101;
  return monster ? Army{{militia, (left + healthOfOne - 1) / healthOfOne}}
                 : guardsFrom(row("map_rand_event_data", find)["npc"]);
}

// ---------------------------------------------------------------- cities

int64_t City::walls() const { return lord->building(lord->plotOf("door"))["out2"].toInt(); }

int64_t City::wallsLeft() const {
  constexpr double mended = 6 * hour;  // all of them
  const double since = double(serverNow() - damagedAt) / mended;
  return std::min(walls(), walls() - damage + int64_t(since * double(walls())));
}

Lord* Land::cityOn(Tile tile) const {
  for (const auto& [uid, city] : cities)
    if (tile.x <= city.tile.x && tile.x > city.tile.x - 2 && tile.y <= city.tile.y &&
        tile.y > city.tile.y - 2)
      return city.lord;
  return nullptr;
}

bool Land::isSite(Tile tile, const Lord* mover, int64_t apart) const {
  for (const Tile part : {tile, Tile{tile.x - 1, tile.y}, {tile.x, tile.y - 1}, {tile.x - 1, tile.y - 1}}) {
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
  nearby(middle, mapSize, [&](Tile tile) { return site = tile, isSite(tile, nullptr, apart); });
  return site;
}

void Land::arrive(Lord& lord) {
  if (lord.info().has("x")) return settle(lord, tileOf(lord.info()));
  constexpr Tile valley{1125, 575};  // far from the throne, where nobody is strong
  constexpr int64_t apart = 5, peace = 8 * hour;
  Tile site = valley;
  nearby(valley, mapSize, [&](Tile tile) {
    const Tile first{tile.x + 1, tile.y};  // the tutorial sends him there
    site = tile;
    return ground(first)["landlv"].toInt() == 1 && !places_.contains(first) && isSite(tile, nullptr, apart);
  });
  cities[lord.uid] = {.shield = City::ofNewcomers, .shieldUntil = serverNow() + peace};
  settle(lord, site);
}

void Land::settle(Lord& lord, Tile tile) {
  City& city = cities[lord.uid];
  const Tile before = std::exchange(city.tile, tile);
  city.lord = &lord;
  lord.info().set("x", tile.x);
  lord.info().set("y", tile.y);
  if (before != Tile()) {
    const Value gone = Value::table({{"x", before.x}, {"y", before.y}});
    for (const Lord* one : world_.lords)
      if (isSeen(before, *one)) one->tell(MsgType::MSG_WORLD_REMOVE, gone);
  }
  changed(tile);
}

void Land::tellCaptor(const Lord& lord) const {
  const City& city = cities.at(lord.uid);
  const Alliance* captor = world_.part<Alliances>().find(city.captor);
  if (!captor) return lord.tell(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS);
  lord.tell(MsgType::FAMILY_CAPTIVE, Value::table({{"camp", captor->shortName + " "},
                                                   {"name", captor->name},
                                                   {"resource", city.ransom},
                                                   {"maxResource", City::ransomPrice}}));
}

// ---------------------------------------------------------------- the ground

Land::Land(World& world) : world_(world) { harvest(); }

/// "1:+60:/h": food, every hour.
void Land::harvest() {
  constexpr int64_t timesAnHour = 6;
  std::map<Lord*, std::map<int64_t, int64_t>, ByAge> yields;
  for (const auto& [tile, place] : places_) {
    const std::string yield = ground(tile)["extdesc"].toText();
    const size_t amount = yield.find('+');
    if (amount != yield.npos)
      yields[place.owner][FOOD - 1 + std::atoll(yield.c_str())] += std::atoll(yield.c_str() + amount);
  }
  for (const auto& [lord, goods] : yields) {
    Amounts part;
    for (const auto& [good, amount] : goods) part.emplace_back(good, amount / timesAnHour);
    lord->give(part);
  }
  world_.after(hour / timesAnHour, [this] { harvest(); });
}

const Value& Land::ground(Tile tile) {
  static const std::vector<int> lands = [] {
    std::ifstream file(std::string(GENERATED_RESOURCE_DIR) + "/maps/mapdata.txt");
    std::string text(std::istreambuf_iterator<char>(file), {});
    std::vector<int> ids;
    for (char* at = text.data(); *at; at++) ids.push_back(int(std::strtol(at, &at, 10)));
    return ids;
  }();
  const auto place = size_t(tile.y * mapSize + tile.x);
  const bool isKnown =
      tile.x >= 0 && tile.y >= 0 && tile.x < mapSize && tile.y < mapSize && place < lands.size();
  return row("map_event_data", isKnown ? lands[place] : 0);
}

const Value& Land::fortRow(Tile tile) { return row("fortdata", tile.x * 10'000 + tile.y); }

void Land::take(Tile tile, const Lord* lord) {
  forts.erase(tile);
  if (lord) forts[tile] = {allianceOf(*lord), infoOf(*lord)["shorName"].toText()};
  changedFort(tile);
  for (Lord* one : world_.lords) one->recount();
}

Value Land::fort(Tile tile, const Lord& viewer) const {
  constexpr int64_t whole = 100;
  const auto held = forts.find(tile);
  const bool isOurs = held != forts.end() && held->second.alliance == allianceOf(viewer);
  Value fort = Value::table({{"x", tile.x},
                             {"y", tile.y},
                             {"type", int64_t(held != forts.end())},
                             {"state", isOurs ? ALLIED : NOBODYS},
                             {"defense", whole},
                             {"srcDefense", whole}});
  if (held == forts.end()) return fort;
  fort.set("name", held->second.shortName);
  fort.set("mine", int64_t(isOurs));
  if (held->second.leftAt > serverNow()) fort.set("giveup", held->second.leftAt - serverNow());
  return fort;
}

void Land::changedFort(Tile tile) const {
  for (const Lord* one : world_.lords) one->tell(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, fort(tile, *one));
}

int64_t Land::fortsWorth(int64_t alliance) const {
  int64_t sum = 0;
  for (const auto& [tile, fort] : forts)
    if (fort.alliance == alliance) sum += fortRow(tile)["occValue"].toInt();
  return sum;
}

// ---------------------------------------------------------------- whose it is

Land::Place* Land::at(Tile tile) {
  const auto known = places_.find(tile);
  return known == places_.end() ? nullptr : &known->second;
}

void Land::give(Tile tile, Lord* owner) {
  Lord* before = at(tile) ? at(tile)->owner : nullptr;
  if (before && at(tile)->hold)
    before->tell(MsgType::WORLD_STRONG_HOLD_REMOVE, Value::table({{"strongHoldId", at(tile)->hold->id}}));
  places_.erase(tile);
  if (owner) places_[tile] = {.owner = owner};
  for (Lord* lord : {before, owner}) {
    if (!lord) continue;
    lord->info().set("lansize", sizeOf(*lord));
    lord->tell(MsgType::ROLE_LANDSIZE_UPDATE, Value::table({{"v", sizeOf(*lord)}}));
  }
  changed(tile);
}

int64_t Land::sizeOf(const Lord& lord) const {
  return std::ranges::count_if(places_, [&](const auto& one) { return one.second.owner == &lord; });
}

bool Land::isNear(const Lord& lord, Tile tile) const {
  const auto isOurs = [&](const Lord* owner) { return owner && stateOf(owner, lord) != HOSTILE; };
  return nearby(tile, 1, [&](Tile by) {
    const auto place = places_.find(by);
    return isOurs(place == places_.end() ? nullptr : place->second.owner) || isOurs(cityOn(by));
  });
}

// ---------------------------------------------------------------- what comes and goes

/// Each tile has its own hours, so that the land never changes all at once.
Guest Land::guestAt(Tile tile) const {
  if (const auto known = guests_.find(tile); known != guests_.end() && known->second.until > serverNow())
    return known->second;
  constexpr int64_t stays = 3 * hour;
  const int64_t shift = chance(tile, 0) % stays, turn = (serverNow() + shift) / stays;
  const uint32_t luck = chance(tile, turn) % 1000;
  constexpr uint32_t monsters = 7, guardians = 10, finds = 18;
  if (luck >= finds || !isDry(tile) || cityOn(tile)) return {};
  Guest guest{.until = (turn + 1) * stays - shift};
  const int64_t level = ground(tile)["landlv"].toInt();
  if (luck >= guardians) {
    guest.find = 1 + chance(tile, turn + 1) % int64_t(rows("map_rand_event_data").size());
    guest.left = contentsOf(row("map_rand_event_data", guest.find)["reward"])[0].second;
  } else if (!places_.contains(tile)) {
    constexpr int64_t young = 7, grown = 6, ancient = 8;
    guest.monster = luck < monsters ? std::min<int64_t>((level + 1) / 2, 4)
                    : level < 4     ? young
                    : level < 8     ? grown
                                    : ancient;
    guest.left = row("boss_data", guest.monster)["hp"].toInt();
  }
  return guest;
}

void Land::put(Tile tile, Guest guest) {
  const bool wasMonster = guestAt(tile).monster;
  std::erase_if(guests_, [](const auto& one) { return one.second.until <= serverNow(); });
  guests_[tile] = guest;
  if (wasMonster && !guest)
    for (const Lord* one : world_.lords)
      if (isSeen(tile, *one))
        one->tell(MsgType::MAP_BOSS_REMOVE, Value::table({{"x", tile.x}, {"y", tile.y}}));
  changed(tile);
}

// ---------------------------------------------------------------- what lords see

bool Land::isSeen(Tile tile, const Lord& by) const {
  constexpr int64_t sight = 40;
  const auto eye = eyes.find(&by);
  return eye != eyes.end() &&
         std::max(std::abs(eye->second.x - tile.x), std::abs(eye->second.y - tile.y)) < sight;
}

Value Land::told(Tile tile, const Lord& viewer) const {
  Value point = Value::table({{"x", tile.x}, {"y", tile.y}, {"type", LAND}, {"uid", 0}, {"state", NOBODYS}});
  const auto belongsTo = [&](const Lord& owner, Point type) {
    point.set("type", type);
    point.set("uid", owner.uid);
    point.set("state", stateOf(&owner, viewer));
  };
  if (const Lord* lord = cityOn(tile)) {
    const bool isWhole = cities.at(lord->uid).tile == tile;
    belongsTo(*lord, isWhole ? CITY : CITY_PART);
    if (isWhole)
      for (const char* look : {"adornment", "totem", "showTotem", "title"})
        point.set(look, infoOf(*lord)[look]);
    return point;
  }
  const auto place = places_.find(tile);
  if (place != places_.end()) {
    const auto& [owner, leftAt, hold] = place->second;
    belongsTo(*owner, hold ? STRONGHOLD : LAND);
    if (leftAt > serverNow()) {
      point.set("pstatus", 1);
      point.set("time", (leftAt - serverNow()) / 1000);
    }
    if (hold) {
      point.set("strongHoldId", hold->id);
      point.set("strongHoldLv", std::max<int64_t>(hold->level, 1));
      point.set("strongHoldName", hold->name);
      point.set("strongHoldDef", row("bastion_data", std::max<int64_t>(hold->level, 1))["defense"]);
      if (hold->state == Stronghold::beingBuilt) point.set("strongHoldNew", 1);
      if (hold->until > serverNow()) point.set("strongHoldtime", (hold->until - serverNow()) / 1000);
      return point;
    }
  }
  const Guest guest = guestAt(tile);
  if (guest.monster) {
    point.set("bossId", guest.monster);
    point.set("bossType", row("boss_data", guest.monster)["type"]);
    point.set("bossTime", guest.until - serverNow());
    point.set("bossHp", guest.left);
  } else if (guest.find) {
    point.set("eventId", guest.find);
    point.set("etime", guest.until - serverNow());
    point.set("data", guest.left);
  }
  return guest || place != places_.end() ? point : Value();
}

Value Land::card(const Lord& lord) const {
  const Value& info = infoOf(lord);
  const City& city = cities.at(lord.uid);
  Value card = Value::table({{"uid", lord.uid},
                             {"name", info["name"]},
                             {"centerId", lord.building(lord.plotOf("center"))["id"]},
                             {"familyName", info["familyName"]},
                             {"shorName", info["shorName"]},
                             {"cityDefense", city.wallsLeft()},
                             {"cityMaxDefense", city.walls()}});
  if (const Alliance* captor = world_.part<Alliances>().find(city.captor))
    card.set("cityMasterName", captor->name);
  if (city.isProtected()) {
    card.set("protectedType", city.shield);
    card.set("protectedTime", city.shieldUntil - serverNow());
  }
  return card;
}

Value Land::stronghold(Tile tile) const {
  const Stronghold& hold = *places_.at(tile).hold;
  return Value::table({{"strongHoldId", hold.id},
                       {"state", hold.state},
                       {"strongHoldName", hold.name},
                       {"x", tile.x},
                       {"y", tile.y},
                       {"strongHoldLv", hold.level},
                       {"army", pairsOf(hold.soldiers)},
                       {"defense", row("bastion_data", std::max<int64_t>(hold.level, 1))["defense"]},
                       {"strongHoldtime", std::max<int64_t>(hold.until - serverNow(), 0)}});
}

void Land::changedHold(Tile tile) const {
  changed(tile);
  places_.at(tile).owner->tell(MsgType::WORLD_STRONG_HOLD_UPDATE, stronghold(tile));
}

void Land::changed(Tile tile) const {
  for (const Lord* one : world_.lords) {
    if (!isSeen(tile, *one)) continue;
    const Value point = told(tile, *one);
    one->tell(
        MsgType::WORLD_POINT,
        point ? point
              : Value::table({{"x", tile.x}, {"y", tile.y}, {"type", LAND}, {"uid", 0}, {"state", NOBODYS}}));
  }
}
