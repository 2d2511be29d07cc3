// Somebody who begins to play, each order a little after the last one.
#pragma once

#include <gtest/gtest.h>

#include <sstream>
#include <stdexcept>

#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/activities.h"
#include "tables/places.h"

// Plays the game against a World in the same process, on a clock that this class moves on by
// itself. order() lets some time go by, hands a message straight to the lord and reads the
// verdict; what the lord is told in return arrives in hear(), which keeps it for later decisions.
// reach() reads a goal and picks the helper for it. The helpers for the city call each other in
// circles, since a building may need other buildings, goods and workers first. With `waits` set
// they let the clock run until the work is done, otherwise they only begin what can be had at
// once.
class Newcomer {
 public:
  using enum MsgType;
  explicit Newcomer(int64_t culture = 1) : Newcomer(std::make_shared<World>(1), culture) {}
  /// With others.
  explicit Newcomer(const std::shared_ptr<World>& shared, int64_t culture = 1)
      : shared_(shared), lord(world, "newcomer", 100'001 + std::ssize(world.lords)) {
    // Only the first lord of a world sets the clock. Whoever joins a shared world later takes its
    // time as it is, since a jump would upset what the others have under way.
    if (world.lords.size() == 1) setServerNow(1'800'000'000'000);
    // Read after the clock is set, because minutes() counts from here.
    begun_ = serverNow();
    // The link has to be there before the first order, or hear() would miss what choosing a
    // culture and signing in bring.
    come();
    order(AUTH_SELECT_COUNTRY, {{"id", culture}});
    lord.signIn();
  }

  // The link holds a pointer to this object, which therefore has to stay at its address until
  // leave().
  void come() {
    lord.link = [this](const Message& message) { hear(message); };
    lord.home = this;
  }
  // What was told so far stays in `told`, `chapter` and `steps`. Orders still reach the lord, as
  // they don't pass through the link, but their answers are no longer heard.
  void leave() {
    lord.link = {};
    lord.home = nullptr;
  }
  // Goes from one event to the next instead of leaping, so that each happens at its own time. If
  // something is due in 5 seconds, wait(20) stops there, polls the world, looks again for what is
  // due and only then goes on to 20.
  void wait(double seconds) {
    const int64_t to = serverNow() + int64_t(1000 * seconds);
    int64_t midnight = tomorrow();
    for (int64_t next; (next = std::min(world.due(), midnight)) <= to; world.poll()) {
      // Something overdue has a time in the past, and the clock must not follow it back.
      setServerNow(std::max(serverNow(), next));
      // The step of the loop still polls the world after this.
      if (next < midnight) continue;
      // The clock has reached midnight, so this is the midnight after it; with the old value the
      // loop would never end. The day changes before the poll, and so before whatever is due at
      // the same moment.
      midnight = tomorrow();
      for (Lord* one : world.lords) one->newDay();
    }
    setServerNow(to);
  }
  /// True if it was granted.
  bool order(MsgType type, std::initializer_list<Value::Field> content = {}) {
    constexpr double thinks = 20;
    // The time goes by before the verdict is cleared, so that a refusal from something that
    // happens meanwhile isn't taken for the answer to this order.
    wait(thinks);
    verdict() = {};
    lord.hear({type, Value::table(content)});
    return !verdict().refused;
  }
  // By the clock of the game. Refused orders count as well, for their 20 seconds go by all the
  // same.
  double minutes() const { return double(serverNow() - begun_) / 60'000; }

  /// As "Go" leads there. Who doesn't wait only comes closer to it.
  void reach(const Value& goal) {
    // "tradeArmy:barrack|3" gives the key "tradeArmy", the type "barrack" and the kind "3". A
    // plain "collect" leaves type and kind empty, and an empty kind becomes 0, with which train()
    // chooses the soldier itself.
    std::istringstream text(goal["comConType"].toText());
    std::string key, type, kind;
    std::getline(text, key, ':');
    std::getline(text, type, '|');
    std::getline(text, kind);
    const int64_t need = goal["num"].toInt();
    if (key == "creBuilding")
      while (count(type) < need && build(type)) continue;
    else if (key == "upBuilding")
      while (level(type) < need && raise(type)) continue;
    else if (key == "gather")
      bringIn();
    else if (key == "taxation")
      order(CITY_TAX_GET);
    else if (key == "farmerAllot")
      fillFields();
    else if (key == "studyTech" || key == "dailyTech" || key == "upTech")
      study(type.empty() ? "college" : type);
    else if (key == "tradeArmy")
      train(type == "any" ? "barrack" : type, std::atoll(kind.c_str()), need);
    else if (key == "collect")
      gather();
    else if (key == "joinUnions")
      order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
    else if (key == "capLand")
      send(TROOP_STATE_ATTACK, [&](Tile at) { return isWild(at) && !guestAt(at).monster; });
    else if (key == "event" || key == "relicFight")
      send(TROOP_STATE_ATTACK_BOSS, [&](Tile at) {
        const Value& monster = row("boss_data", guestAt(at).monster);
        return monster && monster["type"].toInt() == (key == "event" ? BOSS_PACK : BOSS_OF_RUNES);
      });
    else if (key == "explore") {
      // Finds on his own land are explored, those on wild land are fought for. Both are tried, one
      // after the other.
      send(TROOP_STATE_EXPLORE, [&](Tile at) { return isMine(at) && guestAt(at).find; });
      send(TROOP_STATE_ATTACK, [&](Tile at) { return isWild(at) && guestAt(at).find; });
    } else if (key == "dig")  // each day in other ground
      send(TROOP_STATE_ARCH, [&](Tile at) {
        // The remainder is 0 to 2, so the ground is of type 1 to 3: on day 7 it is 1 + 1 = 2.
        return isMine(at) && !guestAt(at) && Land::ground(at)["type"].toInt() == 1 + today() % 3;
      });
    else if (key == "pvpCenterVic" || key == "pillage" || key == "pvpKillNum")
      send(TROOP_STATE_ATTACK, [&](Tile at) {
        const Lord* foe = world.part<Land>().cityOn(at);
        return foe && !isOnSideOf(lord, foe);
      });
    else if (key == "buildStation")
      fortify(nearest([&](Tile at) { return isMine(at); }));
    else if (key == "detect")
      order(WORLD_MAP_SPY, {{"x", home().x + 2}, {"y", home().y + 3}}), wait(120);
    else if (key == "readReport")
      order(ROLE_MAIL_GET, {{"uid", -1}, {"type", 3}});
    else if (key == "unionHelp")
      order(FAMILY_HELP_ALL), wait(120);  // somebody begins to build
    else if (key == "help")
      heal();
    else if (key == "soldierUpLevel")
      promote();
    else if (key == "dailyBuilding")
      raiseAll();
    else if (key == "itemUse")
      order(CITY_QUICK_ITEM, {{"bid", busyPlot()}, {"itemUid", 101}, {"itemNum", 1}});
    else if (key == "compose")
      makeBooks();
    else if (key == "relicSearch")
      drawRune();
    else if (key == "relicComp")
      strengthenRune();
    else if (key == "integralWheel")
      order(ACTIVITY_UPDATE_DETAIL, {{"activityId", ACTIVITY_ID_TURNPLATE}});
    else if (key != "pvpDefVic" && key != "battleByRoad")  // which others begin
      ADD_FAILURE() << "nobody knows how to " << goal["gole"].toText();
  }

  Tile home() const { return world.part<Land>().cities.at(lord.uid).tile; }
  Guest guestAt(Tile tile) const { return world.part<Land>().guestAt(tile); }
  bool isMine(Tile tile) const {
    const Land::Place* place = world.part<Land>().at(tile);
    return place && place->owner == &lord;
  }
  /// Land without an owner.
  bool isWild(Tile tile) const {
    const Land& land = world.part<Land>();
    return Land::isDry(tile) && !land.cityOn(tile) && !Land::isFort(tile) && !land.owned().contains(tile);
  }
  /// Around his city; the city itself if there is none.
  Tile nearest(const std::function<bool(Tile)>& fits) const {
    const Tile home = this->home();
    // His own city stands for "none yet", so a search can never find it, even if it fits. The
    // square has 61 tiles a side. Of equally near tiles the first one stays, that is the one with
    // the smaller y, then the smaller x. The distance is compared before fits() is called, which
    // may have to work out a whole battle.
    Tile best = home;
    for (int64_t y = -30; y <= 30; ++y)
      for (int64_t x = -30; x <= 30; ++x)
        if (const Tile tile{home.x + x, home.y + y};
            (best == home || distance(tile, home) < distance(best, home)) && fits(tile))
          best = tile;
    return best;
  }
  bool march(int64_t status, Tile to, int64_t team = 0) {
    return march(status, to, strongestOf(lord.soldiers, lord.marchSize()), team);
  }
  bool march(int64_t status, Tile to, const Army& army, int64_t team = 0) {
    // Sent with every march, whatever its status.
    constexpr int64_t minutes = 5, digs = 5;
    return order(WORLD_ARMY_DP, {{"status", status},
                                 {"x", to.x},
                                 {"y", to.y},
                                 {"ox", home().x},
                                 {"oy", home().y},
                                 {"archtime", digs},
                                 {"teamId", team},
                                 {"waitTime", minutes},
                                 {"army", tablesOf(army)}});
  }

  /// All that he has reached.
  void claim() {
    // These go to the lord directly and not through order(), so the long table costs no time and
    // refusals for unfinished tasks are ignored.
    for (const Value& task : rows("task_list").items())
      lord.hear({TASK_COMPLETE, Value::table({{"taskDefId", task["id"]}})});
    // A copy, because the answers to the orders below change `steps` in hear() while the loop
    // still runs.
    const Value reached = steps.copy();
    for (const Value& step : reached.items())
      if (step["status"].toInt() == 2) order(TASK_CAPHTER_GET_TASK, {{"id", step["id"]}});
    // Looked at last, since claiming the steps may be what completes the chapter.
    if (chapter["status"].toInt() == 2) order(TASK_CAPHTER_GET_TITLE);
  }

  // Declared before `world` and `lord`, which are built from it in this order. At the end the lord
  // goes first, while his world still exists.
  const std::shared_ptr<World> shared_;
  World& world = *shared_;
  Lord lord;
  bool waits = true;              // for goods, and until all is done that he has begun
  bool claimsAtOnce = false;      // what he has reached, as soon as he is short of something
  std::map<MsgType, Value> told;  // the latest of each type
  Value chapter, steps;           // as he has been told

 protected:
  // Runs inside lord.hear(), before order() returns, so a helper can use the news right after its
  // order. An update of the steps carries only some of them: each is found by its id and its
  // fields are written over the known ones, and the other fields stay. `known` shares its table
  // with `steps`, which is why setting it is enough.
  void hear(const Message& message) {
    told[message.t] = message.c;
    if (message.t == TASK_CAPHTER_TITLE) chapter = message.c;
    if (message.t == TASK_CAPHTER_DATA) steps = message.c["list"];
    if (message.t == TASK_CAPHTER_DATA_UPDATA)
      for (const Value& step : message.c["list"].items())
        for (Value known : steps.items())
          if (known["id"] == step["id"])
            for (const auto& [name, value] : step.fields()) known.set(name, value);
    // If several spots are listed, the last one is kept.
    if (message.t == CITY_RAND_RESOURCE_UPDATE)
      for (const Value& spot : message.c["list"].items()) orchard_ = spot["place"].toInt();
  }

  // ---- the city. All say whether he could begin it
  int64_t count(std::string_view type) const {
    return std::ranges::count_if(
        lord.buildings, [&](const auto& one) { return row("building", one.second)["type"].text() == type; });
  }
  // The best is the one with the highest building id, not the highest plot. 0 means that there is
  // none.
  int64_t plotOfBest(std::string_view type) const {
    int64_t best = 0;
    for (const auto& [plot, id] : lord.buildings)
      if (row("building", id)["type"].text() == type && (!best || id > lord.buildings.at(best))) best = plot;
    return best;
  }
  int64_t level(std::string_view type) const { return lord.building(plotOfBest(type))["level"].toInt(); }
  // Raises each required building until its level is reached, and first whatever that one requires
  // in turn. Gives up at the first that can't be begun. Without waiting, a second round on the
  // same plot fails because of the job there, which ends the loop.
  bool require(const Value& needed) {
    for (const int64_t id : numbersOf(needed)) {
      const Value& other = row("building", id);
      while (level(other["type"].text()) < other["level"].toInt())
        if (!raise(other["type"].text())) return false;
    }
    return true;
  }
  bool build(std::string_view type) {
    for (const Value& ware : rows("building_shop").items()) {
      const Value& def = row("building", ware["buildingId"].toInt());
      // The shop lists the same type for several cultures.
      if (def["type"].text() != type || def["countryId"].toInt() != lord.country) continue;
      if (!require(def["openLevel"]) || !require(def["buildLevel"])) return false;
      // Weight 10 and position 18 give plot 10018; a position of 0 counts as 1. From there it
      // takes the first plot that is neither built on nor has a job.
      int64_t plot = 1000 * def["iconWeight"].toInt() + std::max<int64_t>(def["posi"].toInt(), 1);
      while (lord.buildings.contains(plot) || lord.jobOn(plot)) ++plot;
      const auto begin = [&](int64_t builders) {
        return order(CITY_BUILDING_STRUCT, {{"shopId", ware["id"]}, {"index", plot}, {"farmer", builders}});
      };
      // If the centre could be raised, this is true although nothing of the wanted type was built.
      // Callers that loop over count() then simply try again.
      return work(def, begin) || (waits && raise("center"));  // which allows more of them
    }
    return false;
  }
  /// The best of its kind, or the first.
  bool raise(std::string_view type) { return count(type) ? raise(plotOfBest(type)) : build(type); }
  // At the highest level there is no next row, so `def` is empty and nothing is begun. A plot with
  // a job is left alone too.
  bool raise(int64_t plot) {
    const Value& def = row("building", lord.building(plot)["nextlvid"].toInt());
    return def && !lord.jobOn(plot) && require(def["buildLevel"]) && work(def, [&](int64_t builders) {
             return order(CITY_BUILDING_UPLEVEL, {{"index", plot}, {"farmer", builders}});
           });
  }
  /// The cheapest first.
  void raiseAll() {
    // Collected before the first order, because lord.buildings changes while they are raised. Only
    // the wood counts as the price.
    std::vector<std::pair<int64_t, int64_t>> all;
    for (const auto& [plot, id] : lord.buildings) all.emplace_back(row("building", id)["wood"].toInt(), plot);
    std::ranges::sort(all);
    for (const auto& [price, plot] : all) raise(plot);
  }
  bool work(const Value& def, const std::function<bool(int64_t)>& begin) {
    // Ends a run that no longer gets anywhere after ten hours of the game, as the loops above it
    // might otherwise go on without end.
    if (waits && minutes() > 600) throw std::runtime_error("stuck at " + def["name"].toText());
    if (!afford(costOf(def))) return false;
    // Houses are left out, or a house short of workers would ask for a house again and again.
    if (waits && lord.idleWorkers() < def["farmer"].toInt() && def["type"].text() != "house") raise("house");
    // With at most 10 builders allowed and 6 idle, 6 are sent. rest() is reached only if the order
    // was granted.
    return begin(std::min(def["maxfarmer"].toInt(), lord.idleWorkers())) && rest();
  }
  /// Until all that he has begun at home is done.
  bool rest() {
    // At least a second each time, so that the clock moves on even if a job has nothing left but
    // isn't cleared away yet.
    while (const int64_t plot = waits ? busyPlot() : 0)
      wait(std::max(double(lord.jobOn(plot)->left()) / 1000, 1.0));
    return true;
  }
  // The first job that belongs to a plot, or 0 if there is none.
  int64_t busyPlot() const {
    for (const Lord::Job& job : lord.jobs)
      if (job.plot) return job.plot;
    return 0;
  }
  // Tries the quick sources first and looks again after each, so that nothing is opened or claimed
  // without need. Harvesting comes last, for up to 100 rounds with 4 minutes between them. If that
  // isn't enough the test fails, but the run goes on with false.
  bool afford(const Amounts& price) {
    const auto lacks = [&] { return !lord.owns(price); };
    if (!waits) return !lacks();
    if (lacks()) openChests();
    if (lacks() && claimsAtOnce) claim();
    if (lacks()) order(CITY_TAX_GET);
    // Once more, as collecting the taxes can itself be a step that has a reward.
    if (lacks() && claimsAtOnce) claim();
    for (int tries = 0; lacks() && tries < 100; ++tries) {
      bringIn();
      if (lacks()) wait(240);
    }
    EXPECT_FALSE(lacks());
    return !lacks();
  }
  void openChests() {
    constexpr int64_t pack = 100, mostKinds = 60;
    // Looks through the item numbers 1 to 59 and opens the whole stack of each pack at once.
    for (int64_t uid = 1; uid < mostKinds; ++uid)
      if (const int64_t id = lord.itemAt(uid); row("etc", id)["useType"].toInt() == pack)
        order(ROLE_BACKPACK_USE, {{"itemUid", uid}, {"amount", lord.owned(id)}});
  }
  std::vector<int64_t> fields() const {
    std::vector<int64_t> plots;
    for (const auto& [plot, id] : lord.buildings)
      if (const auto type = row("building", id)["type"].text();
          type == "food" || type == "lumber" || type == "stone")
        plots.push_back(plot);
    return plots;
  }
  void bringIn() {
    for (const int64_t plot : fields()) order(CITY_GET_RESOURCE, {{"index", plot}});
  }
  void fillFields() {
    Value all = Value::list();
    for (const int64_t plot : fields())
      all.push(Value::table({{"bid", plot}, {"num", lord.building(plot)["inmaxfarmer"]}, {"build", 0}}));
    order(CITY_BUILDING_FARMERCHANGE, {{"blist", all}});
  }
  void gather() {
    // `orchard_` is the place that hear() noted last, and both orders must name the same one.
    order(CITY_RAND_RESOURCE, {{"place", orchard_}});
    wait(300);
    order(CITY_RAND_RESOURCE_GET, {{"place", orchard_}});
  }
  /// The first technology of that building that he can.
  bool study(std::string_view type) {
    if (!count(type) && !build(type)) return false;
    const int64_t plot = plotOfBest(type);
    Bonuses rooms;  // "tech:2": technologies of that type
    rooms.addAll(lord.building(plot)["ext"]);
    const auto isKnown = [&](int64_t id) { return lord.deeds[Deed::researched].contains(id); };
    for (const Value& one : rows("tech_update").items()) {
      const int64_t id = one["id"].toInt(), level = one["level"].toInt();
      // The levels of a technology have ids in a row, so level 3 with id 103 is next once 102 is
      // known. Level 1 needs nothing before it.
      const bool isNext = !isKnown(id) && (level == 1 || isKnown(id - 1));
      // The cheap checks come first, because require() and afford() may build, spend time and open
      // chests. If one of these fails, the next row is tried.
      if (one["countryId"].toInt() == lord.country && one["type"].toNumber() == rooms["tech"] && isNext &&
          require(one["buildLevel"]) && afford(costOf(one)) &&
          order(CITY_TECH_UPLEVEL, {{"tid", one["techid"]}, {"lv", level}, {"bid", plot}}))
        return rest();
    }
    return false;
  }

  // ---- the army
  /// `soldier` 0: the best that he can.
  void train(std::string_view type, int64_t soldier, int64_t number) {
    if (!count(type) && !build(type)) return;
    // Without a given soldier, the last one in `show` that lacks nothing is taken.
    const int64_t plot = plotOfBest(type), most = lord.building(plot)["out2"].toInt();
    if (!soldier)
      for (const auto& [kind, missing] : contentsOf(lord.building(plot)["show"]))
        if (!missing) soldier = kind;
    for (int64_t batch; number > 0; number -= batch) {
      // 250 soldiers where 100 fit are trained as 100, 100 and 50, with a rest after each batch.
      batch = std::min(number, most);
      if (!afford(costOf(row("cfg_soldier", soldier), batch)) ||
          !order(CITY_P_SOLDIER, {{"sid", soldier}, {"num", batch}, {"bid", plot}}))
        return;
      rest();
    }
  }
  /// To the nearest place that fits, and where they win.
  void send(int64_t status, const std::function<bool(Tile)>& fits) {
    constexpr int64_t enough = 100;
    // With 30 soldiers he trains 70 more before he looks for a goal.
    if (sizeOf(lord.soldiers) < enough) train("barrack", 0, enough - sizeOf(lord.soldiers));
    const bool fights = status == TROOP_STATE_ATTACK || status == TROOP_STATE_ATTACK_BOSS;
    // A fight takes as many as may march; other errands take no more than 100.
    const Army army = strongestOf(lord.soldiers, fights ? lord.marchSize() : enough);
    const Tile to = nearest([&](Tile at) {
      if (!fits(at)) return false;
      if (!fights) return true;
      const Battle battle = world.part<Marches>().battleAt(at, status);
      double guards = 0;
      for (const Troop& troop : battle.defenders) guards += strengthOf(troop.army);
      // He wants half as much again as the guards have: against 1000, made harder by 1.2, he needs
      // more than 1800.
      return guards * battle.harder * 1.5 < strengthOf(army);
    });
    // nearest() gives his own city if nothing fits, so there is nowhere to go.
    if (to == home() || !march(status, to, army)) return;
    while (waits && !world.part<Marches>().of(lord).empty()) wait(30);
  }
  void heal() {
    if (!count("abbey")) build("abbey");
    order(CITY_P_REVERT_SOLDIER, {{"army", tablesOf(lord.wounded)}, {"quick", 0}, {"type", 0}});
    rest();
  }
  void promote() {
    const int64_t plot = plotOfBest("barrack");
    // Goes through the kinds until one promotion is granted, with at most 50 soldiers each.
    for (const auto& [soldier, missing] : contentsOf(lord.building(plot)["show"])) {
      const int64_t number = std::min<int64_t>(lord.soldiers[soldier], 50);
      if (order(CITY_UP_SOLDIER, {{"bid", plot}, {"sid", soldier}, {"num", number}})) return;
    }
  }
  void fortify(Tile at) { order(WORLD_STRONG_HOLD_STRUCT, {{"x", at.x}, {"y", at.y}, {"name", "Rock"}}); }

  // ---- what he finds
  void makeBooks() {
    // Tries every book without knowing which he has the parts for; refusals don't matter and no
    // time goes by.
    for (const Value& book : rows("book").items())
      lord.hear({BOOK_COMPOUND, Value::table({{"id", book["id"]}, {"num", 1}})});
  }
  void drawRune() {  // free of charge
    // If nothing was told about it yet, the time reads as 0 and he tries.
    if (!told[RUNE_SEARCH_RIGHT_INIT]["freeTime"].toInt())
      order(RUNE_SEARCH_REQUEST, {{"id", 1}, {"single", 1}});
  }
  void strengthenRune() {
    for (const int64_t stars : {0, 1}) order(RUNE_RESOLVE, {{"star", stars}});  // it takes their dust
    // Read after the two orders above, since they may change what he has. The list is held here
    // because a new message replaces the one in `told`.
    const Value runes = told[RUNE_BACKPACK]["list"];
    for (const Value& rune : runes.items())
      if (order(RUNE_STRENGTH, {{"id", rune["id"]}})) return;
  }

  int64_t begun_, orchard_ = 0;
};
