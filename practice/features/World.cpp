// The land around a place of the world map: the same places every time, some of every kind around each lord's
// own city, and whatever he has changed.
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <optional>

#include "folders.h"
#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

struct Tile {
  int64_t x, y;
  bool operator<(const Tile& o) const { return x != o.x ? x < o.x : y < o.y; }
  bool operator==(const Tile&) const = default;
};

enum Point : int64_t {
  LAND = 0,
  CITY = 100,
  STATION = 101,
  CITY_PART = 102,
  FORT = 103,
  THRONE = 106,
  STRONGHOLD = 110
};
enum State : int64_t { NOBODYS = 0, HOSTILE = 1, OWN = 2, ALLIED = 4 };
enum Sign : int64_t { OWN_SIGN = 1, ALLIED_SIGN, HOSTILE_SIGN, FORT_SIGN };

uint32_t chance(Tile tile, uint32_t salt) {
  uint32_t h = uint32_t(tile.x) * 0x9E3779B1u ^ uint32_t(tile.y) * 0x85EBCA77u ^ salt * 0xC2B2AE3Du;
  h = (h ^ h >> 15) * 0x2C1B3C6Du;
  return h ^ h >> 13;
}

constexpr int64_t runeGuard = 4;  // a type of monster

/// The land's row of "map_event_data"; 0 outside of the map.
int landAt(Tile tile) {
  static constexpr int64_t size = 1201;
  static const std::vector<int> lands = [] {
    std::ifstream file(std::string(GENERATED_RESOURCE_DIR) + "/maps/mapdata.txt");
    std::string text(std::istreambuf_iterator<char>(file), {});
    std::vector<int> ids;
    for (char* at = text.data(); *at; at++) ids.push_back(int(std::strtol(at, &at, 10)));
    return ids;
  }();
  const auto place = size_t(tile.y * size + tile.x);
  const bool isKnown = tile.x >= 0 && tile.y >= 0 && tile.x < size && tile.y < size && place < lands.size();
  return isKnown ? lands[place] : 0;
}

/// Whether anything can stand there: no water, mountain or road.
bool isDry(Tile tile) {
  constexpr int lastBarren = 3;
  return landAt(tile) > lastBarren;
}

struct Neighbour {
  const char *name, *alliance;
  State state;
  int64_t culture;
};
constexpr Neighbour neighbours[] = {{"Tovar", "OAK", ALLIED, 1},    {"Kenji", "OAK", ALLIED, 4},
                                    {"Vilgard", "WLF", HOSTILE, 1}, {"Itzel", "SUN", HOSTILE, 5},
                                    {"Yusuf", "", HOSTILE, 3},      {"Ysolde", "WLF", HOSTILE, 2}};

class Map final : public Feature {
 public:
  explicit Map(Lord& lord) : Feature(lord) {
    lord.takeFromAccount(MsgType::WORLD_MAP_VIEW);
    if (lord.info().has("x")) home_ = {lord.info()["x"].toInt(), lord.info()["y"].toInt()};
    constexpr int64_t around = 6;
    for (int64_t y = home_.y - around; y <= home_.y + around; y++)
      for (int64_t x = home_.x - around; x <= home_.x + around; x++)
        if (auto known = nearHome({x, y})) lord.places[{x, y}] = *known;
    using enum MsgType;
    on(WORLD_MAP_VIEW, [this](const Value& c) {
      look({c["x"].toInt(), c["y"].toInt()});
      const bool comesFromCity = c["opt"].toInt() == 0;
      if (std::exchange(isBack_, false) || comesFromCity) this->lord.enterMap();
    });
    on(WORLD_MAP_MOVE_CITY, [this](const Value& c) { moveCity({c["x"].toInt(), c["y"].toInt()}); });
    on(ROLE_FAMILY_MOVE_CITY, [this](const Value&) { moveToAllies(); });
    on(FAMILY_FORT_LIST, [this](const Value&) { tellHeldForts(); });
    on(MSG_CROSS_PLAYER_ENTRY, [this](const Value&) { visit(); });
    on(CROSS_SEVER_ONEXIT, [this](const Value&) {
      away_ = false;
      this->lord.tell(CROSS_SEVER_ONEXIT);
    });
    on(WORLD_MARK_LIST, [this](const Value&) { tellMarks(WORLD_MARK_LIST); });
    on(WORLD_MARK_ADD, [this](const Value& c) {
      for (const Value& mark : c["pos"].items()) marks_[tileOf(mark)] = mark;
      tellMarks(WORLD_MARK_ADD);
    });
    on(WORLD_MARK_DELETE, [this](const Value& c) {
      auto& marks = c["type"].toInt() ? allianceMarks_ : marks_;
      if (!marks.erase(tileOf(c))) return this->lord.refuse("NOT_FOUND_MARK");
      this->lord.tell(WORLD_MARK_DELETE, c);
    });
    on(FAMILY_MARK_ADD, [this](const Value& c) {
      allianceMarks_[tileOf(c)] = with(c.copy(), {{"markerName", this->lord.info()["name"]}, {"read", 1}});
      this->lord.tell(FAMILY_MARK_ADD);
      tellMarks(WORLD_MARK_LIST);
    });
    on(FAMILY_MARK_VIEW, [this](const Value& c) {
      if (const auto mark = allianceMarks_.find(tileOf(c)); mark != allianceMarks_.end())
        this->lord.tell(FAMILY_MARK_VIEW, mark->second);
    });
    on(MSG_RUNE_FIND_GUARD, [this](const Value& c) { find(c); });
    on(MSG_ARCH_ITEM_SEARCH, [this](const Value& c) { tellSites(c["mid"].toInt(), tileOf(c)); });
    on(MSG_ARCH_INCOME_TIPS, [this](const Value& c) {  // an army has dug there, which Relics.cpp goes on with
      this->lord.hear({ROLE_BOOK_ITEM_ADD, with(c.copy(), {{"land", landAt(tileOf(c))}})});
    });
    on(WORLD_MAP_SPY, [this](const Value& c) { scout(tileOf(c)); });
    on(WORLD_FORTRESS_INIT, [this](const Value&) { tellForts(); });
    on(WORLD_FORT_HERO_RANK, [this](const Value& c) {
      const auto player = [](int64_t place, const char* name, int64_t share) {
        return Value::table({{"rk", place}, {"nm", name}, {"ht", share}});
      };
      this->lord.tell(WORLD_FORT_HERO_RANK,
                      with(c.copy(), {{"id", 2032},
                                      {"hp", 64'000},
                                      {"tm", 1'500'000},
                                      {"cnm", 3},
                                      {"list", Value::list({player(1, "Kenji", 21), player(2, "Tovar", 13)})},
                                      {"mrk", player(5, "", 2)}}));
    });
    on(WORLD_THRONE_STRATEGY, [this](const Value&) { tellStrategies(); });
    on(WORLD_THRONE_STRATEGY_START, [this](const Value& c) {
      constexpr int64_t rest = 600'000, restOfAll = 300'000;
      const int64_t id = c["strategyId"].toInt();
      if (id < 1 || id > std::ssize(strategyRests_)) return;
      strategyRests_[size_t(id - 1)] = serverNow() + rest;
      strategiesRest_ = serverNow() + restOfAll;
      this->lord.tell(WORLD_THRONE_STRATEGY_START, Value::table({{"strategyId", id}}));
      tellStrategies();
    });
    on(WORLD_THRONE_INIT, [this](const Value&) {
      constexpr int64_t hour = 3600;
      const int64_t now = serverNow() / 1000;
      this->lord.tell(
          WORLD_THRONE_INIT,
          Value::table({{"list", Value::list({fmt::format("30,{}", now - 50 * hour),
                                              fmt::format("28,{},Vilgard,Wolfpack", now - 49 * hour),
                                              fmt::format("30,{}", now - 3 * hour),
                                              fmt::format("28,{},Tovar,Oakheart", now - hour)})}}));
    });
    on(WORLD_THRONE_CREATE, [this](const Value& c) {
      if (c.has("st")) throne_ = c;  // a script says how the throne stands; players only ask
      this->lord.tell(WORLD_THRONE_CREATE, throne_);
    });
  }

  void signIn() override { isBack_ = true; }

 private:
  void tellStrategies() const {
    const auto left = [](int64_t until) { return std::max<int64_t>(until - serverNow(), 0); };
    constexpr int64_t progress[] = {100, 120, 90};
    Value list = Value::list();
    for (size_t i = 0; i < strategyRests_.size(); i++)
      list.push(Value::table(
          {{"defId", int64_t(i + 1)}, {"value", progress[i]}, {"strgCD", left(strategyRests_[i])}}));
    lord.tell(MsgType::WORLD_THRONE_STRATEGY,
              Value::table({{"type", 1}, {"countdown", left(strategiesRest_)}, {"list", list}}));
  }

  std::array<int64_t, 3> strategyRests_{};  // until when
  int64_t strategiesRest_ = 0;
  Value throne_ = Value::table({{"st", 0}, {"msc", 100}, {"tm", 0}});
  bool isBack_ = false;  // after a broken link

  static Tile tileOf(const Value& c) { return {c["x"].toInt(), c["y"].toInt()}; }
  static Value pointOf(Tile tile, int64_t type, int64_t uid, int64_t state) {
    return Value::table({{"x", tile.x}, {"y", tile.y}, {"type", type}, {"uid", uid}, {"state", state}});
  }
  static Value with(Value point, std::initializer_list<std::pair<const char*, Value>> more) {
    for (const auto& [name, value] : more) point.set(name, value);
    return point;
  }

  Value owner(int64_t uid) const {
    if (uid == lord.uid)
      return Value::table({{"uid", uid},
                           {"name", lord.info()["name"]},
                           {"centerId", lord.building(lord.plotOf("center"))["id"]},
                           {"shorName", "OAK"},
                           {"familyName", "Oakheart"}});
    const Neighbour& one = neighbours[size_t(uid) % std::size(neighbours)];
    const int64_t level = 4 + int64_t(chance({uid, 0}, 9)) % 20;
    Value owner = Value::table({{"uid", uid},
                                {"name", one.name},
                                {"centerId", one.culture * 10'000 + 100 + level},
                                {"shorName", one.alliance},
                                {"familyName", one.alliance}});
    if (uid % 5 == 0) owner = with(owner, {{"protectedType", 1}, {"protectedTime", 7'200'000}});
    if (uid % 11 == 0) owner.set("cityMasterName", "Tovar");
    return owner;
  }

  /// One of every kind, within a screen or two.
  std::optional<Value> nearHome(Tile tile) const {
    const Tile off{tile.x - home_.x, tile.y - home_.y};
    const auto is = [off](int64_t x, int64_t y) { return off == Tile{x, y}; };
    if (is(0, 0)) return pointOf(tile, CITY, lord.uid, OWN);
    if (is(4, 0)) return pointOf(tile, CITY, 600, ALLIED);
    if (is(-4, 1)) return with(pointOf(tile, CITY, 605, HOSTILE), {{"adornment", 110}});
    if (is(0, 5)) return with(pointOf(tile, CITY, 603, HOSTILE), {{"show", true}});
    if (is(3, 3))
      return with(pointOf(tile, STRONGHOLD, lord.uid, OWN),
                  {{"strongHoldId", 1}, {"strongHoldLv", 1}, {"strongHoldName", "Eagle Nest"}});
    if (is(-3, -3))
      return with(pointOf(tile, STRONGHOLD, lord.uid, OWN), {{"strongHoldId", 2},
                                                             {"strongHoldLv", 1},
                                                             {"strongHoldName", "New Keep"},
                                                             {"strongHoldNew", 1},
                                                             {"strongHoldtime", 900}});
    if (is(-2, 3)) return monster(tile, 1);
    if (is(2, -3)) return monster(tile, 5);
    if (is(-2, -1)) return event(tile, 1);
    if (is(1, 3)) return event(tile, 5);
    if (is(3, -1)) return with(pointOf(tile, LAND, lord.uid, OWN), {{"pstatus", 1}, {"time", 1200}});
    if (is(-3, 3)) return with(pointOf(tile, LAND, 605, HOSTILE), {{"pstatus", 2}, {"time", 1200}});
    if (is(2, 2)) return with(pointOf(tile, LAND, lord.uid, OWN), {{"devId", 1}});
    if (is(1, 0)) return pointOf(tile, LAND, 0, NOBODYS);  // the first conquest
    if (std::abs(off.x) <= 2 && std::abs(off.y) <= 2 && isDry(tile))
      return pointOf(tile, LAND, lord.uid, OWN);
    return {};
  }
  static Value event(Tile tile, int64_t id) {
    const std::string goods = row("map_rand_event_data", id)["reward"].toText();
    return with(
        pointOf(tile, LAND, 0, NOBODYS),
        {{"eventId", id}, {"etime", 9'000'000}, {"data", Value(goods.substr(goods.find(':') + 1)).toInt()}});
  }
  static Value monster(Tile tile, int64_t id) {
    const Value& boss = row("boss_data", id);
    return with(pointOf(tile, LAND, 0, NOBODYS), {{"bossId", id},
                                                  {"bossType", boss["type"]},
                                                  {"bossTime", 9'000'000},
                                                  {"bossHp", boss["hp"].toInt() * 7 / 10}});
  }

  std::optional<Value> pointAt(Tile tile) const {
    const auto isCity = [](const std::optional<Value>& point) {
      return point && (*point)["type"].toInt() == CITY;
    };
    auto place = placeAt(tile);
    if (isCity(place)) return place;
    for (const Tile by : {Tile{1, 0}, {0, 1}, {1, 1}})  // a city stands on four tiles
      if (const auto city = placeAt({tile.x + by.x, tile.y + by.y}); isCity(city))
        return pointOf(tile, CITY_PART, (*city)["uid"].toInt(), (*city)["state"].toInt());
    return place;
  }
  /// As the lord has dressed it.
  Value ownCity() const {
    const Value& own = lord.info();
    return with(pointOf(home_, CITY, lord.uid, OWN), {{"adornment", own["adornment"]},
                                                      {"totem", own["totem"]},
                                                      {"showTotem", own["showTotem"]},
                                                      {"title", own["title"]}});
  }
  std::optional<Value> placeAt(Tile tile) const {
    if (tile == home_) return ownCity();
    if (const auto known = lord.places.find({tile.x, tile.y}); known != lord.places.end())
      return known->second;
    if (!isDry(tile)) return {};
    const uint32_t luck = chance(tile, 1) % 1000;
    const auto uid = int64_t(500 + chance(tile, 2) % 300);
    if (luck < 14) return pointOf(tile, CITY, uid, neighbours[size_t(uid) % std::size(neighbours)].state);
    if (luck < 22) return monster(tile, 1 + int64_t(chance(tile, 3) % 6));
    if (luck < 28) return event(tile, 1 + int64_t(chance(tile, 3) % 5));
    // Land around the cities of others.
    for (const Tile by : {Tile{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 1}, {-1, 1}})
      if (const Tile next{tile.x + by.x, tile.y + by.y}; isDry(next) && chance(next, 1) % 1000 < 14) {
        const auto lord = int64_t(500 + chance(next, 2) % 300);
        return pointOf(tile, LAND, lord, neighbours[size_t(lord) % std::size(neighbours)].state);
      }
    return {};
  }

  void look(Tile middle) {
    constexpr int64_t sight = 12, smallMap = 36, apart = 50;
    Value points = Value::list(), owners = Value::list(), signs = Value::list(), forts = Value::list();
    std::map<int64_t, bool> told;
    constexpr int64_t smallLand = 100;
    if (away_ && middle.x <= smallLand && middle.y <= smallLand) return lookAway();
    for (int64_t y = middle.y - smallMap; y <= middle.y + smallMap; y++)
      for (int64_t x = middle.x - smallMap; x <= middle.x + smallMap; x++) {
        const Tile tile{x, y};
        const bool isNear = std::abs(x - middle.x) <= sight && std::abs(y - middle.y) <= sight;
        if (x > 0 && y > 0 && x < 1200 && y < 1200 && x % apart == 0 && y % apart == 0) {
          if (tile == Tile{600, 600}) continue;  // the throne
          signs.push(Value::list({x, y, FORT_SIGN}));
          if (isNear) forts.push(fortAt(tile));
        }
        const auto point = pointAt(tile);
        if (!point) continue;
        const int64_t uid = (*point)["uid"].toInt();
        if ((*point)["type"].toInt() == CITY)
          signs.push(Value::list({x, y,
                                  uid == lord.uid                       ? OWN_SIGN
                                  : (*point)["state"].toInt() == ALLIED ? ALLIED_SIGN
                                                                        : HOSTILE_SIGN}));
        if (!isNear) continue;
        points.push(*point);
        if (uid > 0 && !std::exchange(told[uid], true)) owners.push(owner(uid));
      }
    lord.tell(MsgType::WORLD_MAP_VIEW, Value::table({{"list", owners},
                                                     {"plist", points},
                                                     {"flist", forts},
                                                     {"mini", signs},
                                                     {"max_cell_nums", 200},
                                                     {"distance", 20},
                                                     {"max_line", 50}}));
    if (!std::exchange(roadsTold_, true)) tellRoads();
  }

  /// The nearest three of a kind: monsters by their type, land by its level, events by what they give.
  void find(const Value& c) const {
    constexpr int64_t land = -8, sight = 40;
    const int64_t type = c["type"].toInt(), level = c["level"].toInt();
    const Tile middle = tileOf(c);
    std::vector<std::pair<double, Value>> found;
    for (int64_t y = middle.y - sight; y <= middle.y + sight; y++)
      for (int64_t x = middle.x - sight; x <= middle.x + sight; x++) {
        const Tile tile{x, y};
        const auto point = pointAt(tile);
        const int64_t boss = point ? (*point)["bossId"].toInt() : 0,
                      event = point ? (*point)["eventId"].toInt() : 0;
        int64_t id = 0, lv = 1;
        if (type == land && !point && isDry(tile)) {
          id = landAt(tile);
          lv = row("map_event_data", id)["landlv"].toInt();
          if (lv != level) continue;
        } else if (type >= 0 && boss && row("boss_data", boss)["type"].toInt() == type) {
          id = boss;
          lv = row("boss_data", boss)["level"].toInt();
          if (type == runeGuard && lv != level) continue;
        } else if (type < 0 && type != land && event && event == -type - 1) {
          id = event;
        }
        if (!id) continue;
        const double away = std::hypot(x - middle.x, y - middle.y);
        found.emplace_back(
            away,
            Value::table({{"x", x}, {"y", y}, {"defId", id}, {"lv", lv}, {"npc", 100 * lv}, {"len", away}}));
      }
    std::ranges::sort(found, {}, [](const auto& one) { return one.first; });
    Value list = Value::list();
    for (size_t i = 0; i < std::min<size_t>(found.size(), 3); i++) list.push(found[i].second);
    lord.tell(MsgType::MSG_RUNE_FIND_GUARD, Value::table({{"type", type}, {"list", list}}));
  }

  /// Where a find lies, on free land and that of friends.
  void tellSites(int64_t find, Tile middle) const {
    constexpr int64_t sight = 40;
    constexpr size_t most = 8;
    std::vector<std::pair<double, Value>> found;
    for (int64_t y = middle.y - sight; y <= middle.y + sight; y++)
      for (int64_t x = middle.x - sight; x <= middle.x + sight; x++) {
        const Tile tile{x, y};
        const Value& land = row("map_event_data", landAt(tile));
        const Amounts finds = contentsOf(land["kaoguItems"].text());
        if (!std::ranges::count(finds, find, &std::pair<int64_t, int64_t>::first)) continue;
        const Value point = pointAt(tile).value_or(pointOf(tile, LAND, 0, NOBODYS));
        const int64_t state = point["state"].toInt();
        if (point["type"].toInt() != LAND || point.has("bossId") || point.has("eventId") || state == HOSTILE)
          continue;
        const double away = std::hypot(x - middle.x, y - middle.y);
        Value site =
            with(Value::table({{"x", x}, {"y", y}}),
                 {{"defId", land["id"]}, {"dist", std::round(away * 10) / 10}, {"occ", state != NOBODYS}});
        if (state == NOBODYS) site.set("boss", "tid39015");
        Value ids = Value::list();
        for (const auto& [id, count] : finds) ids.push(id);
        site.set("ms", ids);
        found.emplace_back(away, site);
      }
    std::ranges::stable_sort(found, {}, [](const auto& one) { return one.first; });
    found.resize(std::min(found.size(), most));
    const auto best =
        std::ranges::min_element(found, {}, [](const auto& one) { return one.second["ms"].size(); });
    if (best != found.end()) best->second.set("mostProb", true);
    if (!found.empty()) found.front().second.set("nearest", true);
    Value list = Value::list();
    for (const auto& [away, site] : found) list.push(site);
    lord.tell(MsgType::MSG_ARCH_ITEM_SEARCH, Value::table({{"list", list}}));
  }

  /// Mails.cpp hears of what the scouts saw once they are back.
  void scout(Tile tile) {
    const auto point = pointAt(tile);
    const int64_t uid = point ? (*point)["uid"].toInt() : 0, boss = point ? (*point)["bossId"].toInt() : 0;
    Value seen = Value::table({{"x", tile.x}, {"y", tile.y}});
    if (uid > 0) {
      const Value whose = owner(uid);
      const int64_t centre = whose["centerId"].toInt();
      seen =
          with(seen, {{"defender", whose["name"]}, {"dlv", centre % 100}, {"defCountry", centre / 10'000}});
    } else {
      const Value& land = boss ? row("boss_data", boss) : row("map_event_data", landAt(tile));
      seen = with(seen, {{"defender", land["name"]}, {"defenderLanguage", 1}});
    }
    constexpr int64_t away = 3'000;
    lord.begin({.time = away, .done = [this, seen](const Lord::Job&) {
                  lord.hear({MsgType::ROLE_MAIL_NEW, seen});
                  lord.did({Deed::scouted});
                }});
  }

  // ---- forts
  /// The alliance holds those around its lords.
  bool isOurs(Tile fort) const { return std::hypot(fort.x - home_.x, fort.y - home_.y) < 40; }
  Value fortAt(Tile tile) const {
    Value fort = with(pointOf(tile, FORT, 0, isOurs(tile) ? ALLIED : NOBODYS),
                      {{"defense", 100}, {"srcDefense", 100}});
    if (isOurs(tile)) return with(fort, {{"name", "OAK"}, {"mine", 1}});
    if (chance(tile, 4) % 3 == 0) return with(fort, {{"name", "WLF"}, {"mine", 0}});
    return fort;
  }
  Value allForts() const {
    Value forts = Value::list();
    for (int64_t x = 50; x < 1200; x += 50)
      for (int64_t y = 50; y < 1200; y += 50) {
        const Value fort = fortAt({x, y});
        forts.push(with(fort, {{"type", fort.has("mine") ? 1 : 0}}));
      }
    return forts;
  }
  void tellForts() const {
    lord.tell(MsgType::WORLD_FORTRESS_INIT,
              Value::table({{"point", Value::list()}, {"mpoint", Value::list()}}));
    lord.tell(MsgType::WORLD_FORTRESS_FAMILY_INIT, Value::table({{"list", allForts()}}));
  }
  void tellRoads() const {
    Value held = Value::list();
    const Value forts = allForts();
    for (const Value& fort : forts.items())
      if (isOurs(tileOf(fort))) held.push(Value::table({{"x", fort["x"]}, {"y", fort["y"]}, {"occ", 1}}));
    lord.tell(MsgType::WORLD_FORTRESS_UPDATE, Value::table({{"list", held}}));
  }

  // ---- the lord's own city
  void moveCity(Tile to) {
    const int64_t moves = std::max<int64_t>(lord.info()["moveCity"].toInt(2), 1);
    const int64_t price = moves > 1 ? (moves - 1) * 500 : 0;
    if (price && !lord.pay({{GEMS, price}})) return;
    lord.info().set("moveCity", moves + 1);
    lord.tell(MsgType::WORLD_MAP_MOVE_CITY, Value::table({{"moveCity", moves + 1}}));
    settle(to);
  }
  void settle(Tile to) {
    const Tile from = std::exchange(home_, to);
    lord.places.erase({from.x, from.y});
    lord.places[{to.x, to.y}] = pointOf(to, CITY, lord.uid, OWN);
    lord.info().set("x", to.x);
    lord.info().set("y", to.y);
    lord.tell(MsgType::MSG_WORLD_REMOVE, Value::table({{"x", from.x}, {"y", from.y}}));
    lord.tell(MsgType::WORLD_POINT, ownCity());
    lord.tell(MsgType::ROLE_ORIGIN_UPDATE, Value::table({{"x", to.x}, {"y", to.y}}));
  }
  /// The nearest free land on the way to them.
  void moveToAllies() {
    Tile to{home_.x + 7, home_.y + 5};
    while (!isDry(to) || pointAt(to)) ++to.x;
    settle(to);
    const Amounts gifts = {{FOOD, 20'000}, {WOOD, 20'000}, {GEMS, 50}};
    Value items = Value::list();
    for (const auto& [id, count] : gifts) items.push(Value::list({id, count}));
    lord.give(gifts);
    lord.tell(MsgType::ROLE_FAMILY_MOVE_CITY, Value::table({{"familyName", lord.info()["familyName"]},
                                                            {"reward", true},
                                                            {"rewardItems", items},
                                                            {"move", true}}));
  }
  void tellHeldForts() const {
    Value held = Value::list();
    const Value forts = allForts();
    for (const Value& fort : forts.items())
      if (isOurs(tileOf(fort)))
        held.push(Value::table({{"x", fort["x"]}, {"y", fort["y"]}, {"occValue", 12}, {"mine", 1}}));
    lord.tell(MsgType::FAMILY_FORT_LIST, Value::table({{"maxValue", 60}, {"list", held}}));
  }

  void tellMarks(MsgType type) const {
    Value own = Value::list(), alliance = Value::list();
    for (const auto& [tile, mark] : marks_) own.push(mark);
    for (const auto& [tile, mark] : allianceMarks_) alliance.push(mark);
    lord.tell(type, Value::table({{"list", own}, {"family", alliance}}));
  }

  // ---- the cross server, whose land is small
  static constexpr Tile camp{50, 40};
  void visit() {
    away_ = true;
    lord.tell(MsgType::MSG_CROSS_PLAYER_ENTRY,
              Value::table({{"x", camp.x},
                            {"y", camp.y},
                            {"ts", Value::list({Value::table({{"x", 50}, {"y", 50}, {"my", 0}})})},
                            {"familyDegree", true},
                            {"lansize", 0},
                            {"maxLansize", 10},
                            {"moveCity", 1}}));
  }
  void lookAway() const {
    Value points =
        Value::list({pointOf(camp, CITY, lord.uid, OWN), pointOf({46, 43}, CITY, 604, HOSTILE),
                     pointOf({54, 38}, CITY, 600, ALLIED),
                     with(pointOf({50, 50}, THRONE, 0, HOSTILE),
                          {{"name", "tid91900"}, {"cityDefense", 7000}, {"cityMaxDefense", 10'000}})});
    lord.tell(
        MsgType::WORLD_MAP_VIEW,
        Value::table({{"list", Value::list({owner(lord.uid), owner(604), owner(600)})}, {"plist", points}}));
  }

  Tile home_{612, 488};
  std::map<Tile, Value> marks_, allianceMarks_;
  bool away_ = false, roadsTold_ = false;
};

const Registered<Map> registered;

}  // namespace
