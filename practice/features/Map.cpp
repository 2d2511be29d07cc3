// The world map as a lord sees it (practice/Land.h): he looks around, marks places, searches, moves his city
// and shields it.
#include "practice/features/Map.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "practice/Alliances.h"
#include "practice/Feature.h"
#include "practice/Land.h"
#include "practice/features/Neighbours.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "tables/alliance.h"
#include "tables/places.h"

namespace {

// Answers a lord's requests about the world map and keeps what belongs to them: his own marks, his
// offer to move and the shield of his city. The constructor gives him a place on the Land he
// shares with others and ties message types to handlers. Looking around stores the middle of his
// view in land_.eyes and the tiles he was told of in land_.known, so a later look can tell him
// what has gone. Changes to his city are passed on through land_.changed(). Marks of alliances lie
// in a part of the world instead, so that members read the same ones. The free functions at the
// end let other features reach this one through the lord.
class Map final : public Feature {
 public:
  explicit Map(Lord& owner) : Feature(owner) {
    using enum MsgType;
    lord.takeFromAccount(WORLD_MAP_VIEW);
    lord.takeFromAccount(WORLD_STRONG_HOLD_LIST);
    // Asked before arrive(), because it means to find out whether he had a city until now. Without
    // one, and if he is no neighbour himself, he gets neighbours settled around him.
    const bool isNew = !land_.cities.contains(lord.uid);
    land_.arrive(lord);
    if (isNew && !lord.isNeighbour()) settleAround(lord);
    on(WORLD_MAP_VIEW, &Map::view);
    on(WORLD_MAP_MOVE_CITY, [this](const Value& c) { moveCity(tileOf(c)); });
    on(ROLE_FAMILY_MOVE_CITY, &Map::moveToAllies);
    on(MSG_RUNE_FIND_GUARD_INIT, &Map::offerSearch);
    on(MSG_RUNE_FIND_GUARD, &Map::find);
    on(MSG_ARCH_ITEM_SEARCH, [this](const Value& c) { tellSites(c["mid"].toInt(), tileOf(c)); });
    on(MAP_ZHAOHUAN_SHANGDUI, &Map::callCaravan);

    // ---- marks
    on(WORLD_MARK_LIST, [this](const Value&) { tellMarks(WORLD_MARK_LIST); });
    on(WORLD_MARK_ADD, &Map::addMarks);
    on(WORLD_MARK_DELETE, &Map::removeMark);
    on(FAMILY_MARK_ADD, &Map::addAllianceMark);
    on(FAMILY_MARK_VIEW, &Map::readMark);

    // ---- the shield, which rests for as long as it has been up
    on(ROLE_PROTECTED_INFO, [this](const Value&) { tellShield(ROLE_PROTECTED_INFO); });
    on(ROLE_PROTECTED, &Map::raiseShield);
    on(ROLE_CANCEL_PROTECTED, &Map::lowerShield);
    on(ROLE_CLEAN_PROTECTED_COUNTDONW, &Map::endRest);
  }

  // Only a raised building goes past the return in the middle; the other deeds are dealt with
  // before it. What was raised is looked up by deed.what in the building table, and its type
  // decides what has to be told.
  void hearOf(const Deed& deed) override {
    // The comma keeps both calls under the one condition. His list of marks depends on his
    // alliance, so it is sent anew before the move is offered.
    if (deed.kind == Deed::joined) tellMarks(MsgType::WORLD_MARK_LIST), offerMove();
    if (deed.kind == Deed::levelled) showAnew(lord);
    if (deed.kind != Deed::raised) return;
    const std::string_view type = row("building", deed.what)["type"].text();
    if (type == "altar") tellRuneLevel();
    if (type == "center") land_.changed(city().tile);  // which looks grander now
  }
  void signIn() override {
    isBack_ = true;
    // No tile counts as told any more. look() therefore reports bare ground only for things it has
    // told him since this sign-in.
    land_.known[&lord].clear();
    tellMoveOffer();
    tellRuneLevel();
    land_.tellFire(lord);
  }

  // Needs an entry in land_.eyes, which look() makes. The free lookAnew() below asks for it first.
  void lookAnew() { look(land_.eyes.at(&lord)); }
  City& city() { return land_.cities.at(lord.uid); }
  // Adds to what is left of a running protection: with two hours left and one hour given, it ends
  // in three hours. The kind becomes truce whatever it was before, and lowerShield() goes by that
  // kind.
  void addTruce(int64_t time) {
    const int64_t left = city().isProtected() ? leftUntil(city().shieldUntil) : 0;
    setShield(MsgType::ROLE_PROTECTED_INFO, City::truce, left + time);
  }
  // A shield that he raised himself is followed by a rest, a truce is not. The rest takes the full
  // City::shielded, however early he lowers the shield. Without protection he is just told how
  // things stand.
  void lowerShield() {
    if (!city().isProtected()) return tellShield(MsgType::ROLE_CANCEL_PROTECTED);
    // Read before setShield() overwrites the kind, and used for both the next state and its
    // length.
    const bool wasRaised = city().shieldNow() == City::raised;
    setShield(MsgType::ROLE_CANCEL_PROTECTED, wasRaised ? City::resting : City::none,
              wasRaised ? City::shielded : 0);
  }

 private:
  /// Whom he may fight among the guardians of runes.
  int64_t runeLevel() const { return lord.building(lord.plotOf("altar"))["out2"].toInt(); }
  void tellRuneLevel() const { lord.tell(MsgType::MSG_RUNE_UPDATE_GUARD_LEVEL, {{"lv", runeLevel()}}); }
  void offerSearch() {
    constexpr int64_t monsters = 0;
    lord.tell(MsgType::MSG_RUNE_FIND_GUARD_INIT,
              {{"types", Value::list({monsters})}, {"runeLv", runeLevel()}});
  }

  // The type names the message to be answered, the content is the same for all of them. Times are
  // kept in milliseconds and told in seconds.
  void tellShield(MsgType type) {
    lord.tell(type, {{"ptype", city().shieldNow()}, {"time", inSeconds(city().shieldLeft())}});
  }
  // The one place where the shield changes. `time` is a span in milliseconds from now; the end is
  // stored, so nothing has to count down.
  void setShield(MsgType type, City::Shield shield, int64_t time) {
    City& own = city();
    own.shield = shield;
    own.shieldUntil = serverNow() + time;
    tellShield(type);
    land_.changed(own.tile);
    // When the time is up the tile looks different without anybody having done anything, so the
    // change is announced then. The city is looked up at that moment, as it may have moved. Timers
    // of earlier shields still fire, but they do no more than this announcement.
    lord.world.after(time, [this] { land_.changed(city().tile); });
  }
  // Neither a raised shield nor a truce can be covered by a new shield, and a rest has to end
  // first, by time or by endRest().
  void raiseShield() {
    if (city().isProtected()) return lord.refuse("MINE_IN_PROTECTED");
    if (city().shieldNow() == City::resting) return lord.refuse("MINE_IN_PROTECTED_COUNTDOWN");
    setShield(MsgType::ROLE_PROTECTED, City::raised, City::shielded);
  }
  void endRest() {
    if (city().shieldNow() != City::resting) return lord.refuse("MINE_NOT_IN_PROTECTED_COUNTDOWN");
    // The price goes by the seconds that are left: 90,000 ms are passed as 90. If he can't pay,
    // the rest goes on unchanged.
    if (!lord.payAtOnce({}, PRICE_JOB_TIME, double(city().shieldLeft()) / 1000)) return;
    setShield(MsgType::ROLE_CLEAN_PROTECTED_COUNTDONW, City::none, 0);
  }

  // ---- looking around
  void view(const Value& c) {
    look(tileOf(c));
    const bool comesFromCity = c["opt"].toInt() == 0;
    // The exchange stands first so that it is carried out in either case. Behind the other
    // condition it would be skipped when he comes from his city, and the flag would stay set for a
    // later look.
    if (std::exchange(isBack_, false) || comesFromCity)
      lord.enterMap();
    else  // some have set out while he looked elsewhere
      lord.world.part<Marches>().tellAll(lord, MsgType::WORLD_ARMY_DP_UPDATE);
  }
  // Sends what lies around `middle`: points and forts in full for the near square, and small signs
  // for a wider one. Owners are sent once each, apart from the points that name them by uid.
  void look(Tile middle) {
    constexpr int64_t sight = 12, smallMap = 36;
    enum Sign : int64_t { ownSign = 1, alliedSign, hostileSign, fortSign };
    // A place on strange land is answered from there. The middle of his view at home and the tiles
    // known to him stay as they were.
    if (const auto& there = lord.world.part<StrangeLand>(); there.isSeen(lord, middle))
      return lord.tell(MsgType::WORLD_MAP_VIEW, there.view(lord));
    // Stored before the link is checked, so the place is remembered even when nothing can be sent.
    land_.eyes[&lord] = middle;
    if (!lord.link) return;
    Value points = Value::list(), owners = Value::list({land_.card(lord)}), signs = Value::list(),
          forts = Value::list();
    // Uids that need no card: 0 stands for points without an owner, and his own card is in the
    // list already.
    std::set<int64_t> told{0, lord.uid};
    auto& known = land_.known[&lord];
    // Twelve tiles to each side and the middle one make 25 by 25, that is 625 tiles for each look.
    for (int64_t y = middle.y - sight; y <= middle.y + sight; y++)
      for (int64_t x = middle.x - sight; x <= middle.x + sight; x++) {
        if (Land::isFort({x, y})) forts.push(land_.fort({x, y}, lord));
        const Value point = land_.told({x, y}, lord);
        if (!point) {
          // erase() returns 1 only if he was told of something here. Bare ground is thus reported
          // once, and tiles that were empty all along add nothing to the message.
          if (known.erase({x, y}))
            points.push(Land::bare({x, y}));  // he may have looked elsewhere as it went
          continue;
        }
        // Tiles that drop out of sight stay in the set, so that their change is noticed when he
        // looks there again.
        known.insert({x, y});
        points.push(point);
        // insert() succeeds only for the first point of an owner, so someone with ten tiles in
        // view gets one card. at() relies on that owner having a city.
        if (const int64_t uid = point["uid"].toInt(); told.insert(uid).second)
          owners.push(land_.card(*land_.cities.at(uid).lord));
      }
    const auto isNear = [middle](Tile tile) {
      // The larger of the two differences counts, which makes it a square: from (100, 100) the
      // tile (136, 70) is near with 36, while (137, 100) is not.
      return std::max(std::abs(tile.x - middle.x), std::abs(tile.y - middle.y)) <= smallMap;
    };
    for (const auto& [uid, city] : land_.cities)
      if (isNear(city.tile))
        signs.push(Value::list({city.tile.x, city.tile.y,
                                uid == lord.uid               ? ownSign
                                : areAllies(*city.lord, lord) ? alliedSign
                                                              : hostileSign}));
    for (const Value& fort : rows("fortdata").items())
      if (const Tile tile = Land::fortTile(fort); isNear(tile))
        signs.push(Value::list({tile.x, tile.y, fortSign}));
    lord.tell(MsgType::WORLD_MAP_VIEW, {{"list", owners},
                                        {"plist", points},
                                        {"flist", forts},
                                        {"mini", signs},
                                        {"max_cell_nums", 200},
                                        {"distance", 20},
                                        {"max_line", 50}});
  }

  using Found = std::vector<std::pair<double, Value>>;
  /// All tiles within reach of a search that `what` says something about, the nearest first.
  Found nearest(Tile middle, size_t most, const std::function<Value(Tile)>& what) const {
    constexpr int64_t reach = 40;
    Found found;
    // Without a link nobody would get the answer, so the long search is spared.
    if (!lord.link) return found;
    // The square has 81 tiles to a side, so `what` is called 6,561 times in one search. An empty
    // Value from it leaves the tile out.
    for (int64_t y = middle.y - reach; y <= middle.y + reach; y++)
      for (int64_t x = middle.x - reach; x <= middle.x + reach; x++)
        if (Value one = what({x, y}))
          found.emplace_back(distance(middle, {x, y}), with(one, {{"x", x}, {"y", y}}));
    // Stable, so tiles at the same distance stay in the order of the scan, row by row. The result
    // is the same each time for the same land.
    std::ranges::stable_sort(found, {}, &Found::value_type::first);
    if (found.size() > most) found.resize(most);
    return found;
  }

  /// The nearest three of a kind. Of guardians there are few: those whose level is nearest.
  void find(const Value& c) const {
    // These are the numbers of `type` in the request. They count up from land, so gold is -7,
    // stone -6, wood -5, others -4, food -3 and barbarians -2. guardians and beasts are compared
    // with the type in boss_data as well, so they have to agree with that table.
    enum Kind : int64_t {
      land = -8,
      gold,
      stone,
      wood,
      others,
      food,
      barbarians,
      monsters = 0,
      guardians = 4,
      beasts = 10  // of a feast
    };
    const int64_t kind = c["type"].toInt(), level = c["level"].toInt();
    const std::string yields = c["ptype"].toText();  // "2,5": food and gold
    const auto entry = [](const Value& row, int64_t level, const Army& army) {
      return Value::table({{"defId", row["id"]}, {"lv", level}, {"npc", int64_t(strengthOf(army))}});
    };
    // Says for one tile whether it holds what is sought, and describes it if so. Land is judged by
    // its ground, then come monsters, and whatever is left is taken for a find.
    const auto what = [&](Tile tile) -> Value {
      const Value& ground = Land::ground(tile);
      const int64_t groundLevel = ground["landlv"].toInt();
      const Guest guest = land_.guestAt(tile);
      if (kind == land) {
        const std::string_view grows = ground["extdesc"].text();  // nothing on water
        // The digit in `ptype` is one above the first character of extdesc: "2,5" fits ground
        // whose text begins with 1 or 4. The test for empty text has to come before grows[0] is
        // read.
        const bool fits = groundLevel == level && !grows.empty() &&
                          (yields.empty() || yields.find(char(grows[0] + 1)) != yields.npos);
        return fits && !land_.told(tile, lord) ? entry(ground, level, guardsFrom(ground["npc"])) : Value();
      }
      if (guest.monster) {
        const Value& monster = row("boss_data", guest.monster);
        const int64_t ofMonster = monster["level"].toInt(), type = monster["type"].toInt();
        // Any type but these two counts as an ordinary monster.
        const int64_t is = type == guardians || type == beasts ? type : monsters;
        // Only ordinary monsters are limited by the lord's level: at level 20 he is shown those up
        // to level 5.
        const bool fits = is != monsters || ofMonster <= 1 + lord.level / 5;
        return kind == is && fits ? entry(monster, ofMonster, guest.army()) : Value();
      }
      const Value& find = row("map_rand_event_data", guest.find);
      if (!find) return {};
      // Takes the first good of the reward for its kind, so a reward must not be empty.
      const int64_t good = contentsOf(find["reward"])[0].first;
      // Guards decide before the good does: a guarded find counts as barbarians, whatever it
      // holds.
      const int64_t is = guest.isGuarded() ? barbarians
                         : good == FOOD    ? food
                         : good == WOOD    ? wood
                         : good == STONE   ? stone
                         : good == GOLD    ? gold
                                           : others;
      // Wild land has to be won first.
      Army guards = guest.army();
      if (!land_.at(tile))
        for (const auto& [soldier, count] : guardsFrom(ground["npc"])) guards[soldier] += count;
      // Guarded gold was classed as barbarians above, so a search for gold has to accept it here
      // by its good.
      const bool fits = is == kind || (kind == gold && good == GOLD);  // which lies only where bandits are
      return fits ? entry(find, groundLevel, guards) : Value();
    };
    constexpr size_t most = 3;
    // Guardians are all fetched, because the three nearest need not be the ones whose level fits
    // best. For the other kinds the nearest three are enough.
    Found found = nearest(tileOf(c), kind == guardians ? SIZE_MAX : most, what);
    // If there are none around the tile he asked about, the search is repeated around his own
    // position.
    if (kind == beasts && found.empty()) found = nearest({lord.x, lord.y}, most, what);  // where they come
    if (kind == guardians) {
      // Stable on a list that is ordered by distance: with level 5 sought, levels 4 and 6 are
      // equally good, and the nearer one comes first.
      std::ranges::stable_sort(found, {},
                               [&](const auto& one) { return std::abs(one.second["lv"].toInt() - level); });
      // The smaller number is taken because a plain resize to three would fill a shorter list with
      // empty entries.
      found.resize(std::min(found.size(), most));
    }
    Value list = Value::list();
    for (const auto& [away, one] : found) list.push(with(one, {{"len", away}}));
    lord.tell(MsgType::MSG_RUNE_FIND_GUARD, {{"type", kind}, {"list", list}});
  }

  /// Where a find lies, on free land and that of friends.
  void tellSites(int64_t find, Tile middle) const {
    Found found = nearest(middle, 8, [&](Tile tile) -> Value {
      const Value& ground = Land::ground(tile);
      const Amounts finds = contentsOf(ground["kaoguItems"]);
      const Value point = land_.told(tile, lord);
      // Left out are ground without this find, tiles whose point has a type of its own, tiles with
      // a guest, and hostile land.
      if (!std::ranges::count(finds, find, &Amounts::value_type::first) || point["type"].toInt() ||
          land_.guestAt(tile) || point["state"].toInt() == OCC_STATE_HOSTILE)
        return {};
      Value site = Value::table(
          {{"defId", ground["id"]}, {"occ", bool(point)}, {"ms", listOf(std::views::keys(finds))}});
      if (!point) site.set("boss", "tid39015");
      return site;
    });
    // The ground with the fewest kinds of finds is marked as the most probable one. With 3, 2 and
    // 2 kinds it is the second entry, since the first minimum wins and the list begins with the
    // nearest.
    const auto best =
        std::ranges::min_element(found, {}, [](const auto& one) { return one.second["ms"].size(); });
    // With nothing found, min_element returns the end, which must not be written to.
    if (best != found.end()) best->second.set("mostProb", true);
    if (!found.empty()) found.front().second.set("nearest", true);
    Value list = Value::list();
    // Rounded to one decimal: 3.16 becomes 31.6, then 32, then 3.2.
    for (const auto& [away, site] : found) list.push(with(site, {{"dist", std::round(away * 10) / 10}}));
    lord.tell(MsgType::MSG_ARCH_ITEM_SEARCH, {{"list", list}});
  }
  /// One comes to his land.
  void callCaravan(const Value& c) {
    constexpr int64_t horn = 268, caravan = 1, goods = 3'000;
    const Tile at = tileOf(c);
    const Land::Place* place = land_.at(at);
    if (!place || place->owner != &lord) return lord.refuse("NOT_MINE_LAND");
    // One tile holds one thing: an army of his, a city or another guest there would be in the way
    // of the caravan.
    if (place->hold || land_.cityOn(at) || land_.guestAt(at)) return lord.refuse("POINT_HAD_EVENT");
    // Paid after all the checks, so a refusal costs no horn, and before put(), so that no caravan
    // comes unpaid.
    if (!lord.pay({{horn, 1}})) return;
    land_.put(at, {.find = caravan, .left = goods, .until = serverNow() + hour});
    lord.tell(MsgType::MAP_ZHAOHUAN_SHANGDUI, {{"content", nameOf("map_rand_event_data", caravan)}});
  }

  // ---- the lord's own city
  bool leadsRally() const {
    return std::ranges::any_of(lord.world.part<Marches>().of(lord),
                               [](const March* march) { return !march->isAbroad && march->calls(); });
  }
  // All conditions are checked before payment, and the city moves last. The counter is told to the
  // player before the move itself is handed to Marches.
  void moveCity(Tile to) {
    const int64_t moves = lord.moveCity;
    if (city().captor) return lord.refuse("CAPTIVE_CANT_MOVECITY");
    // A city covers several tiles. Each of them has to be his, without an army stationed on it and
    // without a guest.
    const auto isOwn = [this](Tile part) {
      const Land::Place* place = land_.at(part);
      return place && place->owner == &lord && !place->hold && !land_.guestAt(part);
    };
    if (!std::ranges::all_of(Land::partsOf(to), isOwn)) return lord.refuse("NOT_MINE_LAND_CANT_MOVECITY");
    constexpr int64_t sideBySide = 2;  // as close as the map shows
    if (!land_.isSite(to, &lord, sideBySide)) return lord.refuse("NOT_MOVE_CITY");
    if (leadsRally()) return lord.refuse("TEAM_NOT_REMOVE_CITY");
    // Moves are free up to a count of 1. From then on it takes the item or gems that grow by 500
    // each time: with a count of 3 it is 1,000.
    if (moves > 1 && !lord.payEither({ITEM_MOVE_CITY, 1}, {GEMS, (moves - 1) * 500})) return;
    lord.moveCity = moves + 1;
    lord.tell(MsgType::WORLD_MAP_MOVE_CITY, {{"moveCity", moves + 1}});
    lord.world.part<Marches>().moveCity(lord, to);
  }
  /// Of the nearest ally; none if he has none.
  std::optional<Tile> alliedCity() const {
    std::optional<Tile> nearest;
    const Tile home = land_.cities.at(lord.uid).tile;
    for (const auto& [uid, city] : land_.cities)
      if (uid != lord.uid && areAllies(*city.lord, lord) &&
          (!nearest || distance(city.tile, home) < distance(*nearest, home)))
        nearest = city.tile;
    return nearest;
  }
  /// Whoever joins an alliance that lives far away may move there, once in his life.
  void offerMove() {
    constexpr double far = 40;
    const auto there = alliedCity();
    // moveUntil_ is never set back to 0, so any value in it means that he had his offer, whether
    // he used it or not. A distance of exactly 40 counts as far.
    if (moveUntil_ || !there || distance(city().tile, *there) < far) return;
    moveUntil_ = serverNow() + day;
    tellMoveOffer();
  }
  // Stays silent without an alliance or when the offer has run out, so signIn() can call it
  // without asking.
  void tellMoveOffer() const {
    if (allianceOf(lord) && leftUntil(moveUntil_))
      lord.tell(MsgType::MSG_FAMILY_CITY_MOVE_NOTICE,
                {{"familyName", lord.familyName}, {"countdown", leftUntil(moveUntil_)}});
  }
  void moveToAllies() {
    if (city().captor) return lord.refuse("CAPTIVE_CANT_MOVECITY");
    if (leadsRally()) return lord.refuse("TEAM_NOT_REMOVE_CITY");
    // The ally is sought again now, since the nearest may have changed after the offer. Without a
    // valid offer there is no target, and the answer below says that he did not move.
    const auto there = leftUntil(moveUntil_) ? alliedCity() : std::nullopt;
    if (there) {
      // Ends the offer but leaves a value other than 0, so that offerMove() doesn't make a second
      // one.
      moveUntil_ = serverNow();
      lord.world.part<Marches>().moveCity(lord, land_.siteNear(*there));
    }
    lord.tell(MsgType::ROLE_FAMILY_MOVE_CITY,
              {{"familyName", lord.familyName}, {"reward", false}, {"move", bool(there)}});
  }

  using Marks = std::map<Tile, Value, ByPlace>;
  // A mark as the alliance shares it, together with the uids of those who have opened it. Whether
  // it is read differs from lord to lord, so that is added in told() and not stored in the
  // content.
  struct AllianceMark {
    Value told;
    std::set<int64_t> readers = {};  // lords
    void keep(Memory& memory) { memory("told", told)("readers", readers); }
  };
  // A part of the world and not of a lord, so members work on the same marks. The outer key of
  // `all` is the alliance; `there` holds the same structure once for each event.
  struct AllianceMarks {
    explicit AllianceMarks(World&) {}
    std::map<int64_t, std::map<Tile, AllianceMark, ByPlace>> all;
    std::map<int64_t, decltype(all)> there;  // by event
    void keep(Memory& memory) { memory("all", all)("there", there); }
  };
  /// Of the map where he is. The same goes for his own.
  auto& allianceMarks() {
    auto& marks = lord.world.part<AllianceMarks>();
    // The brackets make an empty list where there is none yet, so callers may search or erase
    // without asking first.
    return (isAbroad(lord) ? marks.there[eventOf(lord)] : marks.all)[allianceOf(lord)];
  }
  Marks& ownMarks() { return isAbroad(lord) ? marksThere_[eventOf(lord)] : marks_; }
  static constexpr size_t mostMarks = 100;  // each change tells them all
  /// After what stands there, so that he knows it again in his list.
  Value named(Value mark) const {
    const Tile at = tileOf(mark);
    const Value &fort = Land::fortRow(at), &ground = Land::ground(at);
    // Names are made up only for marks at home, on known ground, that the player left without a
    // name.
    if (isAbroad(lord) || !ground || !mark["name"].text().empty()) return mark;
    // A city comes before the fort or ground beneath it. Only names from the tables get
    // `language`, the name of a lord goes out without it.
    if (const Lord* city = land_.cityOn(at)) return with(std::move(mark), {{"name", city->name}});
    const std::string name =
        fort ? nameOf("fortdata", fort["id"].toInt()) : nameOf("map_event_data", ground["id"].toInt());
    return with(std::move(mark), {{"name", name}, {"language", 1}});
  }
  void addMarks(const Value& c) {
    // Works on a copy, so that a request with too many marks changes nothing: 99 marks and two on
    // new tiles make 101, and neither is added. A mark on a tile that has one replaces it and
    // doesn't count twice.
    Marks marks = ownMarks();
    for (const Value& mark : c["pos"].items())
      marks[tileOf(mark)] = with(named(mark.copy()), {{"time", serverNow()}});
    if (marks.size() > mostMarks) return lord.refuse("MARK_MAX");
    ownMarks() = std::move(marks);
    tellMarks(MsgType::WORLD_MARK_ADD);
  }
  void removeMark(const Value& c) {
    const bool isOfAlliance = c["type"].toBool();
    if (isOfAlliance && !leadsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE");
    // erase() returns how many it removed, so 0 means that there was no mark on that tile.
    if (!(isOfAlliance ? allianceMarks().erase(tileOf(c)) : ownMarks().erase(tileOf(c))))
      return lord.refuse("NOT_FOUND_MARK");
    // The removal of his own mark is told to him alone. That of an alliance's mark goes to allies
    // who are on the same map, at home or in the same event.
    for (const Lord* one : lord.world.lords)
      if (one == &lord || (isOfAlliance && areAllies(*one, lord) && eventOf(*one) == eventOf(lord)))
        tellOnMap(*one, MsgType::WORLD_MARK_DELETE, c);
  }
  void addAllianceMark(const Value& c) {
    if (!allianceOf(lord)) return lord.refuse("NOT_HAVE_FAMILY");
    if (!leadsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE");
    // At the limit, a mark on a tile that already has one is still accepted, because the number
    // doesn't grow.
    if (allianceMarks().size() >= mostMarks && !allianceMarks().contains(tileOf(c)))
      return lord.refuse("MARK_MAX");
    // The maker counts as a reader from the start. A replaced mark loses its former readers, so it
    // is new to the others again.
    allianceMarks()[tileOf(c)] = {with(c.copy(), {{"markerName", lord.name}, {"time", serverNow()}}),
                                  {lord.uid}};
    lord.tell(MsgType::FAMILY_MARK_ADD);
    for (Lord* one : sideOf(lord))
      if (one->home) one->feature<Map>().tellMarks(MsgType::WORLD_MARK_LIST);
  }
  Value told(const AllianceMark& mark) const {
    return with(mark.told.copy(), {{"read", int64_t(mark.readers.contains(lord.uid))}});
  }
  void readMark(const Value& c) {
    const auto mark = allianceMarks().find(tileOf(c));
    if (mark == allianceMarks().end()) return lord.refuse("NOT_FOUND_MARK");
    // Entered before the answer is made, so that the answer already shows the mark as read.
    mark->second.readers.insert(lord.uid);
    // inOrder() is used for a single mark here because it also removes the time.
    lord.tell(MsgType::FAMILY_MARK_VIEW, inOrder({told(mark->second)})[0]);
  }
  /// The newest last: the player's list begins with it. When each was made is not for him.
  static Value inOrder(std::vector<Value> marks) {
    std::ranges::stable_sort(marks, {}, [](const Value& mark) { return mark["time"].toInt(); });
    for (Value& mark : marks) mark.remove("time");
    return Value::list(std::move(marks));
  }
  void tellMarks(MsgType type) {
    std::vector<Value> own, ofAlliance;
    // Copies are handed over because inOrder() takes the time out of them. The stored marks need
    // theirs for the next sorting.
    for (const auto& [tile, mark] : ownMarks()) own.push_back(mark.copy());
    for (const auto& [tile, mark] : allianceMarks()) ofAlliance.push_back(told(mark));
    tellOnMap(lord, type, Value::table({{"list", inOrder(own)}, {"family", inOrder(ofAlliance)}}));
  }
  // A lord abroad who has a link there gets the message over that one, anybody else over the usual
  // one.
  static void tellOnMap(const Lord& lord, MsgType type, const Value& content) {
    isAbroad(lord) && lord.linkThere ? lord.tellThere(type, content) : lord.tell(type, content);
  }

  // Marks of alliances are not among these, AllianceMarks keeps them itself.
  void keep(Memory& memory) override {
    memory("marks", marks_)("marksThere", marksThere_)("moveUntil", moveUntil_);
  }

  // Set before the body of the constructor runs, which already needs it for arrive().
  Land& land_ = lord.world.part<Land>();
  Marks marks_;
  std::map<int64_t, Marks> marksThere_;  // by event
  // End of the offer in server time; 0 as long as he never had one.
  int64_t moveUntil_ = 0;
  // Set by signIn() and used up by the next view(), which then enters the map in full.
  bool isBack_ = false;
};

const Registered<Map> map;

}  // namespace

void lookAnew(World& world) {
  // Lords who have not looked at the map yet have no middle to look at again, so they are passed
  // over.
  for (Lord* one : world.lords)
    if (world.part<Land>().eyes.contains(one)) one->feature<Map>().lookAnew();
}
void showAnew(Lord& lord) {
  Land& land = lord.world.part<Land>();
  land.changed(land.cities.at(lord.uid).tile);
  lord.world.part<Alliances>().changedMember(lord);
}
void addTruce(Lord& lord, int64_t time) { lord.feature<Map>().addTruce(time); }
void endProtection(Lord& lord) {
  // Asked first because lowerShield() would otherwise send him an answer even with nothing to
  // lower.
  if (Map& map = lord.feature<Map>(); map.city().isProtected()) map.lowerShield();
}
