// A new lord who does nothing but follow his chapters, each order a little after the last one.
#include <gtest/gtest.h>

#include <sstream>
#include <stdexcept>

#include "practice/Alliances.h"
#include "practice/Count.h"
#include "practice/Feature.h"
#include "practice/Marches.h"
#include "practice/features/Kingdom.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

using enum MsgType;

class Newcomer {
 public:
  Newcomer() : Newcomer(std::make_shared<World>(1)) {}
  /// With others.
  explicit Newcomer(const std::shared_ptr<World>& shared)
      : shared_(shared), lord(world, "newcomer", 100'001 + std::ssize(world.lords)) {
    if (world.lords.size() == 1) setServerNow(1'800'000'000'000);
    begun_ = serverNow();
    lord.link = [this](const Message& message) { hear(message); };
    lord.home = this;
    order(AUTH_SELECT_COUNTRY, {{"id", 1}});
    lord.signIn();
  }

  void wait(double seconds) {
    const int64_t to = serverNow() + int64_t(1000 * seconds);
    while (world.due() <= to) {
      setServerNow(std::max(serverNow(), world.due()));
      world.poll();
    }
    setServerNow(to);
  }
  /// True if it was granted.
  bool order(MsgType type, std::initializer_list<Value::Field> content = {}) {
    constexpr double thinks = 20;
    wait(thinks);
    ++orders;
    verdict() = {};
    lord.hear({type, Value::table(content)});
    return !verdict().refused;
  }
  double minutes() const { return double(serverNow() - begun_) / 60'000; }

  /// As "Go" leads there.
  void reach(const Value& goal) {
    std::istringstream text(goal["comConType"].toText());
    std::string key, type;
    std::getline(text, key, ':');
    std::getline(text, type, '|');
    const int64_t need = goal["num"].toInt();
    if (key == "creBuilding")
      while (count(type) < need) build(type);
    else if (key == "upBuilding")
      while (level(type) < need) raise(type);
    else if (key == "gather")
      bringIn();
    else if (key == "taxation")
      order(CITY_TAX_GET);
    else if (key == "farmerAllot")
      order(
          CITY_BUILDING_FARMERCHANGE,
          {{"blist", Value::list({Value::table({{"bid", lord.plotOf("food")}, {"num", 2}, {"build", 0}})})}});
    else if (key == "studyTech" || key == "dailyTech")
      study();
    else if (key == "tradeArmy")
      train(need);
    else if (key == "collect")
      gather();
    else if (key == "joinUnions")
      order(FAMILY_APPLY, {{"uid", 2}});
    else if (key == "capLand" || key == "event")
      conquer(key == "event");
    else if (key == "detect")
      order(WORLD_MAP_SPY, {{"x", home().x + 2}, {"y", home().y + 3}}), wait(120);
    else if (key == "readReport")
      order(ROLE_MAIL_GET, {{"uid", -1}, {"type", 3}});
    else if (key == "unionHelp")
      order(FAMILY_HELP_ALL), wait(120);  // somebody begins to build
    else if (key == "help")
      heal();
    else
      ADD_FAILURE() << "nobody knows how to " << goal["gole"].toText();
  }

  Tile home() const { return world.part<Land>().cities.at(lord.uid).tile; }
  /// The weakest monster, or land that he can take.
  Tile nearest(bool aMonster) const {
    const Land& land = world.part<Land>();
    std::vector<std::pair<double, Tile>> places;
    for (int64_t y = -30; y <= 30; ++y)
      for (int64_t x = -30; x <= 30; ++x) {
        const Tile tile{home().x + x, home().y + y};
        const Guest guest = land.guestAt(tile);
        const bool isFit = aMonster ? row("boss_data", guest.monster)["level"].toInt() == 1
                                    : !guest && Land::ground(tile)["landlv"].toInt() == 1 &&
                                          !land.owned().contains(tile) && !Land::isFort(tile);
        if (isFit && Land::isDry(tile) && !land.cityOn(tile))
          places.emplace_back(distance(tile, home()), tile);
      }
    EXPECT_FALSE(places.empty());
    return places.empty() ? home() : std::ranges::min(places, {}, &std::pair<double, Tile>::first).second;
  }
  /// With all his soldiers.
  bool march(int64_t status, Tile to, int64_t team = 0) {
    const Value army = Value::list({Value::table({{"id", militia}, {"num", lord.soldiers[militia]}})});
    constexpr int64_t minutes = 5;
    return order(WORLD_ARMY_DP, {{"status", status},
                                 {"x", to.x},
                                 {"y", to.y},
                                 {"ox", home().x},
                                 {"oy", home().y},
                                 {"teamId", team},
                                 {"waitTime", minutes},
                                 {"army", army}});
  }

  /// All that he has reached.
  void claim() {
    for (const Value& task : rows("task_list").items())
      lord.hear({TASK_COMPLETE, Value::table({{"taskDefId", task["id"]}})});
    const Value reached = steps.copy();
    for (const Value& step : reached.items())
      if (step["status"].toInt() == 2) order(TASK_CAPHTER_GET_TASK, {{"id", step["id"]}});
    if (chapter["status"].toInt() == 2) order(TASK_CAPHTER_GET_TITLE);
  }

  const std::shared_ptr<World> shared_;
  World& world = *shared_;
  Lord lord;
  int orders = 0;
  bool claimsAtOnce = false;      // what he has reached, as soon as he is short of something
  Value chapter, steps, buttons;  // as he has been told
  size_t asked = 0;               // allies, for help
  size_t found = 0;               // places that he has searched for

 private:
  void hear(const Message& message) {
    if (message.t == TASK_CAPHTER_TITLE) chapter = message.c;
    if (message.t == TASK_CAPHTER_DATA) steps = message.c["list"];
    if (message.t == TASK_BUTTON_STATUS) buttons = message.c["buttonId"];
    if (message.t == TASK_CAPHTER_DATA_UPDATA)
      for (const Value& step : message.c["list"].items())
        for (Value known : steps.items())
          if (known["id"] == step["id"])
            for (const auto& [name, value] : step.fields()) known.set(name, value);
    if (message.t == MSG_RUNE_FIND_GUARD) found = message.c["list"].size();
    if (message.t == FAMILY_HELP_LIST) asked = message.c["help"].size();
    if (message.t == CITY_RAND_RESOURCE_UPDATE)
      for (const Value& spot : message.c["list"].items()) orchard_ = spot["place"].toInt();
  }

  // ---- the city
  int64_t count(const std::string& type) const {
    return std::ranges::count_if(
        lord.buildings, [&](const auto& one) { return row("building", one.second)["type"].text() == type; });
  }
  int64_t plotOfBest(const std::string& type) const {
    int64_t best = 0;
    for (const auto& [plot, id] : lord.buildings)
      if (row("building", id)["type"].text() == type && (!best || id > lord.buildings.at(best))) best = plot;
    return best;
  }
  int64_t level(const std::string& type) const { return lord.building(plotOfBest(type))["level"].toInt(); }
  void require(const Value& needed) {
    std::string ids = needed.toText();
    for (char& mark : ids)
      if (!std::isdigit(uint8_t(mark))) mark = ' ';
    std::istringstream in(ids);
    for (int64_t id = 0; in >> id;) {
      const Value& other = row("building", id);
      const std::string type = other["type"].toText();
      if (!count(type)) build(type);
      while (level(type) < other["level"].toInt()) raise(type);
    }
  }
  void build(const std::string& type) {
    for (const Value& ware : rows("building_shop").items()) {
      const Value& def = row("building", ware["buildingId"].toInt());
      if (def["type"].text() != type || def["countryId"].toInt() != 1) continue;
      require(def["openLevel"]);
      require(def["buildLevel"]);
      const int64_t before = count(type);
      int64_t plot = 1000 * def["iconWeight"].toInt() + std::max<int64_t>(def["posi"].toInt(), 1);
      while (lord.buildings.contains(plot) || lord.jobOn(plot)) ++plot;
      work(def, type, [&](int64_t builders) {
        return order(CITY_BUILDING_STRUCT, {{"shopId", ware["id"]}, {"index", plot}, {"farmer", builders}});
      });
      if (count(type) == before) raise("center");  // which allows more of them
      return;
    }
  }
  void raise(const std::string& type) {
    const int64_t plot = plotOfBest(type);
    const Value& def = row("building", lord.building(plot)["nextlvid"].toInt());
    require(def["buildLevel"]);
    work(def, type, [&](int64_t builders) {
      return order(CITY_BUILDING_UPLEVEL, {{"index", plot}, {"farmer", builders}});
    });
  }
  void work(const Value& def, const std::string& type, const std::function<bool(int64_t)>& begin) {
    if (minutes() > 600) throw std::runtime_error("stuck at " + def["name"].toText());
    afford(costOf(def));
    if (lord.idleWorkers() < def["farmer"].toInt() && type != "house") raise("house");
    if (begin(std::min(def["maxfarmer"].toInt(), lord.idleWorkers()))) rest();
  }
  /// Until all that he has begun at home is done.
  void rest() {
    while (const int64_t plot = busyPlot()) wait(std::max(double(lord.jobOn(plot)->left()) / 1000, 1.0));
  }
  int64_t busyPlot() const {
    for (const Lord::Job& job : lord.jobs)
      if (job.plot) return job.plot;
    return 0;
  }
  void afford(const Amounts& price) {
    const auto lacks = [&] {
      return std::ranges::any_of(price, [&](const auto& one) { return lord.owned(one.first) < one.second; });
    };
    if (lacks()) openChests();
    if (lacks() && claimsAtOnce) claim();
    if (lacks()) order(CITY_TAX_GET);
    if (lacks() && claimsAtOnce) claim();
    for (int tries = 0; lacks() && tries < 100; ++tries) {
      bringIn();
      if (lacks()) wait(240);
    }
    EXPECT_FALSE(lacks());
  }
  void openChests() {
    constexpr int64_t pack = 100, mostKinds = 60;
    for (int64_t uid = 1; uid < mostKinds; ++uid)
      if (const int64_t id = lord.itemAt(uid); row("etc", id)["useType"].toInt() == pack)
        order(ROLE_BACKPACK_USE, {{"itemUid", uid}, {"amount", lord.owned(id)}});
  }
  void bringIn() {
    for (const char* type : {"food", "lumber", "stone"})
      for (const auto& [plot, id] : std::map(lord.buildings))
        if (row("building", id)["type"].text() == type) order(CITY_GET_RESOURCE, {{"index", plot}});
  }
  void gather() {
    order(CITY_RAND_RESOURCE, {{"place", orchard_}});
    wait(300);
    order(CITY_RAND_RESOURCE_GET, {{"place", orchard_}});
  }
  void study() {
    constexpr int64_t masonry = 501;
    if (!count("college")) build("college");
    ++masonry_;
    for (const Value& one : rows("tech_update").items()) {
      if (one["techid"].toInt() != masonry || one["countryId"].toInt() != 1 ||
          one["level"].toInt() != masonry_)
        continue;
      require(one["buildLevel"]);
      afford(costOf(one));
    }
    order(CITY_TECH_UPLEVEL, {{"tid", masonry}, {"lv", masonry_}, {"bid", lord.plotOf("college")}});
    rest();
  }

  // ---- the army
  void train(int64_t number) {
    if (!count("barrack")) build("barrack");
    for (const int64_t wanted = lord.soldiers[militia] + number; lord.soldiers[militia] < wanted;) {
      const int64_t batch = std::min<int64_t>(wanted - lord.soldiers[militia], 40);
      afford(costOf(row("cfg_soldier", militia), batch));
      if (!order(CITY_P_SOLDIER, {{"sid", militia}, {"num", batch}, {"bid", lord.plotOf("barrack")}})) return;
      rest();
    }
  }
  void conquer(bool aMonster) {
    if (lord.soldiers[militia] < 100) train(100 - lord.soldiers[militia]);
    march(aMonster ? TROOP_STATE_ATTACK_BOSS : TROOP_STATE_ATTACK, nearest(aMonster));
    for (int i = 0; i < 60 && lord.soldiers[militia] == 0; ++i) wait(30);
  }
  void heal() {
    if (!count("abbey")) build("abbey");
    const Value army = Value::list({Value::table({{"id", militia}, {"num", lord.wounded[militia]}})});
    order(CITY_P_REVERT_SOLDIER, {{"army", army}, {"quick", 0}, {"type", 0}});
    rest();
  }

  static constexpr int64_t militia = 101;
  int64_t begun_, orchard_ = 0, masonry_ = 0;
};

}  // namespace

TEST(chapters, canBeFollowedByDeedsAlone) {
  Newcomer player;
  Lord& lord = player.lord;
  constexpr int64_t last = 4, done = 2, running = 1;
  for (int64_t chapter = 1; chapter <= last; ++chapter) {
    ASSERT_EQ(player.chapter["id"].toInt(), chapter);
    ASSERT_EQ(player.chapter["status"].toInt(), running);
    for (size_t i = 0; i < player.steps.size(); ++i) {
      const Value& goal = row("caphter_task", player.steps[i]["id"].toInt());
      for (int tries = 0; tries < 12 && player.steps[i]["status"].toInt() == running; ++tries)
        player.reach(goal);
      ASSERT_EQ(player.steps[i]["status"].toInt(), done)
          << goal["gole"].toText() << ' ' << toJson(player.steps[i]) << " after " << player.minutes();
      std::map<int64_t, int64_t> before;
      const Amounts awards = contentsOf(goal["awards"]);
      for (const auto& [id, count] : awards) before[id] = lord.owned(id) + count;
      lord.hear({TASK_CAPHTER_GET_TASK, Value::table({{"id", goal["id"]}})});
      for (const auto& [id, count] : before) EXPECT_EQ(lord.owned(id), count) << goal["gole"].toText();
    }
    EXPECT_TRUE(player.order(TASK_CAPHTER_GET_TITLE));
    if (chapter == last) break;
    const int64_t centre = row("caphter_title", chapter + 1)["centerLevel"].toInt();
    player.reach(Value::table({{"comConType", "upBuilding:center"}, {"num", centre}}));
  }
  constexpr int64_t digging = 4;  // taught at the end
  EXPECT_EQ(std::ranges::count(player.buttons.items(), Value(digging)), 0);
  lord.signIn();
  EXPECT_EQ(std::ranges::count(player.buttons.items(), Value(digging)), 1);
  RecordProperty("minutes", int(player.minutes()));  // for who does one thing after the other
  EXPECT_LT(player.minutes(), 150);
}

TEST(chapters, whoHasLearntToDigFromAnOlderReleaseGoesOn) {
  Newcomer player;
  player.lord.did({Deed::dug});
  player.lord.signIn();
  constexpr int64_t digging = 4;
  EXPECT_EQ(std::ranges::count(player.buttons.items(), Value(digging)), 1);
}

TEST(chapters, whoDoesAllElseFirstDoesNotWait) {
  Newcomer player;
  player.claimsAtOnce = true;
  constexpr int64_t last = 4, waits = 3;
  for (const int64_t early : {32, 42, 34, 22, 25, 12, 24, 33, 43, 31, 44, 35, 23, 45, 41})
    player.reach(row("caphter_task", early));
  while (player.minutes() < 300) {
    player.claim();
    const int64_t chapter = player.chapter["id"].toInt();
    if (chapter > last || (chapter == last && player.chapter["status"].toInt() == waits)) break;
    const auto steps = player.steps.items();
    const auto open =
        std::ranges::find_if(steps, [](const Value& step) { return step["status"].toInt() == 1; });
    if (open != steps.end())
      player.reach(row("caphter_task", (*open)["id"].toInt()));
    else if (player.chapter["status"].toInt() == waits)
      player.reach(
          Value::table({{"comConType", "upBuilding:center"},
                        {"num", row("caphter_title", player.chapter["nextId"].toInt())["centerLevel"]}}));
  }
  EXPECT_LT(player.minutes(), 120);
}

TEST(chapters, whatWasDoneBeforeIsNotAskedForAgain) {
  Newcomer player;
  Lord& lord = player.lord;
  for (int64_t plot = 50'001; const Value& one : rows("building").items())
    if (one["countryId"].toInt() == 1 && one["level"].toInt() == 30)
      (one["type"].text() == "center" ? lord.buildings[4001] : lord.buildings[plot++]) = one["id"].toInt();
  lord.buildings[20002] = lord.buildings[20003] = lord.buildings[20001];
  for (const Value& one : rows("tech_update").items())
    if (one["countryId"].toInt() == 1) lord.did({Deed::researched, one["id"].toInt()});
  constexpr int64_t militia = 101, riders = 201, ownWarriors = 601, hour = 101;
  const auto guardian =
      std::ranges::find(rows("boss_data").items(), 4, [](const Value& one) { return one["type"].toInt(); });
  const Deed deeds[] = {{Deed::harvested, FOOD},
                        {Deed::taxed},
                        {Deed::moved},
                        {Deed::trained, militia, 5000},
                        {Deed::trained, riders},
                        {Deed::trained, ownWarriors},
                        {Deed::promoted, militia},
                        {Deed::gathered},
                        {Deed::joined},
                        {Deed::conquered},
                        {Deed::scouted},
                        {Deed::read},
                        {Deed::helped},
                        {Deed::beaten, (*guardian)["id"].toInt()},
                        {Deed::healed},
                        {Deed::dug},
                        {Deed::composed},
                        {Deed::drew, Deed::runes},
                        {Deed::drew, Deed::wheel},
                        {Deed::wonAttack},
                        {Deed::plundered, FOOD},
                        {Deed::wonDefence},
                        {Deed::settled},
                        {Deed::raised},
                        {Deed::built},
                        {Deed::used, hour},
                        {Deed::found},
                        {Deed::strengthened},
                        {Deed::killed, 0, 1000},
                        {Deed::tookFort}};
  for (int times = 0; times < 100; ++times)
    for (const Deed& deed : deeds) lord.did(deed);

  // The first chapter is open already; the others look back.
  for (size_t chapter = 1; chapter <= rows("caphter_title").items().size(); ++chapter) {
    ASSERT_EQ(player.chapter["id"].toInt(), int64_t(chapter));
    const Value steps = player.steps.copy();
    for (const Value& step : steps.items()) {
      EXPECT_EQ(step["status"].toInt(), 2) << row("caphter_task", step["id"].toInt())["gole"].toText();
      lord.hear({TASK_CAPHTER_GET_TASK, Value::table({{"id", step["id"]}})});
    }
    lord.hear({TASK_CAPHTER_GET_TITLE, Value::table()});
  }
}

TEST(chapters, eachCultureCanStudyWhatTheyAskFor) {
  for (int64_t culture = 1; culture <= 5; ++culture) {
    World world(1);
    Lord lord(world, "somebody", 1);
    for (const Value& one : rows("tech_update").items())
      if (one["countryId"].toInt() == culture) lord.did({Deed::researched, one["id"].toInt()});
    for (const Value& goal : rows("caphter_task").items())
      if (goal["comConType"].text().starts_with("studyTech"))
        EXPECT_GE(Count(lord, goal["comConType"], Count::birth).value(), goal["num"].toInt())
            << goal["gole"].toText() << " of culture " << culture;
  }
}

TEST(chapters, whoHasToHoldOutIsAttackedWithinTenMinutesAndWins) {
  Newcomer player;
  Lord& lord = player.lord;
  lord.soldiers[101] = 200;
  lord.seeks = [](std::string_view condition) { return condition == "pvpDefVic"; };
  player.wait(600);
  EXPECT_FALSE(lord.deeds.contains(Deed::wonDefence));  // he is still protected
  player.world.part<Land>().cities.at(lord.uid).shieldUntil = 0;
  player.wait(600);
  EXPECT_TRUE(lord.deeds.contains(Deed::wonDefence));
}

TEST(chapters, landAndMonstersAreFoundThoughThereIsWater) {
  Newcomer player;
  constexpr int64_t land = -8, monsters = 0, guardians = 4;
  const Tile home = player.world.part<Land>().cities.at(player.lord.uid).tile;
  for (const int64_t kind : {land, monsters, guardians}) {
    player.order(MSG_RUNE_FIND_GUARD, {{"type", kind}, {"level", 1}, {"x", home.x}, {"y", home.y}});
    EXPECT_EQ(player.found, 3) << kind;
  }
}

TEST(chapters, theFieldsLeaveHimBuilders) {
  Newcomer player;
  Lord& lord = player.lord;
  lord.buildings[20002] = lord.buildings[20003] = lord.buildings[20001];
  lord.workers[20002] = lord.workers[20003] = 1;
  Value all = Value::list();
  for (const int64_t plot : {20001, 20002, 20003})
    all.push(Value::table({{"bid", plot}, {"num", 4}, {"build", 0}}));
  player.order(CITY_BUILDING_FARMERCHANGE, {{"blist", all}});
  EXPECT_EQ(lord.idleWorkers(), 4);
  player.order(CITY_BUILDING_FARMERCHANGE, {{"blist", all}});  // he insists
  EXPECT_LT(lord.idleWorkers(), 4);
}

TEST(chapters, someAllyAlwaysNeedsHelp) {
  for (const char* alliance : {"Silver Tide", "Winter Wolves", "Sun Road"}) {
    Newcomer player;
    player.order(FAMILY_APPLY_NAME, {{"name", alliance}});
    player.wait(90);
    for (int minute = 0; minute < 120; ++minute) {
      player.order(FAMILY_HELP_LIST);
      ASSERT_GT(player.asked, 0) << alliance << " after " << minute;
      player.order(FAMILY_HELP_ALL);
      player.wait(20);
    }
    for (Lord* one : player.world.lords) {  // nothing is left to build
      one->finishJobs();
      one->poll();
      if (one->isNeighbour())
        for (auto& [plot, id] : one->buildings) id += 30 - row("building", id)["level"].toInt();
    }
    player.wait(300);
    player.order(FAMILY_HELP_LIST);
    EXPECT_GT(player.asked, 0) << alliance;
  }
}

TEST(chapters, hisAllianceStudiesWhateverHeGivesFor) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t brotherhood = 52, first = 5201, points = 2000;
  auto& techs = player.world.part<Alliances>().of(player.lord)->techs;
  techs[brotherhood] = {.id = first, .point = points};
  player.wait(6 * 3600);
  EXPECT_TRUE(techs[brotherhood].active);
}

TEST(chapters, grownAlliancesHoldFortsAndFightForTheThrone) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t centre = 4001, twelfthLevel = 112;
  for (Lord* one : player.world.lords)
    if (rankOf(*one) == LEADER) one->buildings[centre] = 10'000 * one->country + twelfthLevel;
  player.wait(5 * 3600);
  EXPECT_NE(player.world.part<Kingdom>().state(), Kingdom::closed);  // somebody may be king already
  const auto& forts = player.world.part<Land>().forts;
  const auto own =
      std::ranges::find_if(forts, [&](const auto& one) { return isHeldBy(player.lord, one.first); });
  ASSERT_NE(own, forts.end());
  const auto& log = player.world.part<Alliances>().of(player.lord)->log;
  EXPECT_EQ(std::ranges::count(log, LOG_TAKEN, &Alliance::Event::kind), 1);
  EXPECT_TRUE(player.order(WORLD_FORT_HERO_OPEN, {{"x", own->first.x}, {"y", own->first.y}}));
}

TEST(chapters, whoeverHasOftenHelpedMayFaceTheInvaders) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t invasion = 55;
  EXPECT_FALSE(player.order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}}));
  player.lord.did({Deed::helped, 0, 100});
  player.wait(5 * 3600);
  EXPECT_TRUE(player.order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}}));
}

TEST(chapters, hisAlliesGiveForWhatIsRecommended) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t stores = 51, brotherhood = 52, first = 5201;
  Alliance& own = *player.world.part<Alliances>().of(player.lord);
  own.techs[stores] = {.id = 5102, .active = true};
  own.recommended = first;
  player.wait(6 * 3600);
  EXPECT_TRUE(own.techs.contains(brotherhood));

  own.techs = {{stores, {.id = 5110, .active = true}}};
  own.recommended = 0;
  player.wait(6 * 3600);
  EXPECT_TRUE(own.techs.contains(brotherhood)) << "the first one is complete";

  own.techs.clear();
  own.recommended = first;  // locked until the stores have grown
  player.wait(6 * 3600);
  EXPECT_TRUE(own.techs.contains(stores));
}

TEST(chapters, alliesCallARallyThatHeCanJoin) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  player.wait(300);
  const Marches& marches = player.world.part<Marches>();
  const auto rally = std::ranges::find_if(
      marches.all, [](const auto& one) { return one.second.status == TROOP_STATE_RALLY_WAIT; });
  ASSERT_NE(rally, marches.all.end());
  player.lord.soldiers[101] = 50;
  const Tile home = player.world.part<Land>().cities.at(player.lord.uid).tile, to = rally->second.from;
  const Value army = Value::list({Value::table({{"id", 101}, {"num", 50}})});
  const int64_t stamina = player.lord.owned(STAMINA);
  EXPECT_TRUE(player.order(WORLD_ARMY_DP, {{"status", TROOP_STATE_RALLY_MARCH},
                                           {"x", to.x},
                                           {"y", to.y},
                                           {"ox", home.x},
                                           {"oy", home.y},
                                           {"teamId", rally->first},
                                           {"army", army}}));
  EXPECT_EQ(stamina - player.lord.owned(STAMINA), 20);  // as his window says
  player.wait(1800);
  EXPECT_TRUE(player.lord.deeds.contains(Deed::won) || player.lord.deeds.contains(Deed::lost));
}

TEST(chapters, twoFriendsBeginTogether) {
  const auto world = std::make_shared<World>(1);
  Lord grown(*world, "player", 7, Value::table({{"name", "Sigrun"}, {"country", 1}, {"x", 612}, {"y", 488}}));
  grown.home = &grown;
  grown.signIn();
  setServerNow(1'800'000'000'000);
  Newcomer first(world), second(world);
  const Land& land = world->part<Land>();
  const auto homeOf = [&](const Lord& lord) { return land.cities.at(lord.uid).tile; };
  EXPECT_LT(distance(homeOf(first.lord), homeOf(grown)), 50);
  EXPECT_LT(distance(homeOf(first.lord), homeOf(second.lord)), 12);

  // One founds an alliance, and the other joins it.
  EXPECT_TRUE(first.order(FAMILY_CREATE, {{"name", "Two Oaks"}}));
  EXPECT_TRUE(first.order(ALLIANCE_SETTING_LANGUAGE, {{"language", 0}}));  // all of them
  second.order(FAMILY_APPLY, {{"uid", allianceOf(first.lord)}});
  first.order(FAMILY_APPLY_INVITE, {{"uid", second.lord.uid}, {"RefuseAggree", 1}});
  ASSERT_TRUE(areAllies(first.lord, second.lord));

  // Each helps the other one to build.
  for (const auto& [builder, helper] : {std::pair{&first, &second}, {&second, &first}}) {
    Lord& lord = builder->lord;
    for (const auto& [plot, id] : std::map(lord.buildings))
      if (lord.jobs.empty()) builder->order(CITY_BUILDING_UPLEVEL, {{"index", plot}, {"farmer", 1}});
    ASSERT_FALSE(lord.jobs.empty());
    const int64_t site = lord.jobs.front().plot, left = lord.jobs.front().left();
    builder->order(FAMILY_HELP, {{"index", site}});
    const int64_t before = serverNow();
    helper->order(FAMILY_HELP_ALL);
    EXPECT_LT(lord.jobOn(site)->left(), left - (serverNow() - before));
  }

  // Together they beat a monster.
  const Value forty = Value::table({{"comConType", "tradeArmy"}, {"num", 40}});
  for (Newcomer* one : {&first, &second}) one->reach(forty);
  EXPECT_TRUE(first.march(TROOP_STATE_RALLY_WAIT, first.nearest(true)));
  const int64_t rally = world->part<Marches>().of(first.lord).at(0)->id;
  EXPECT_TRUE(second.march(TROOP_STATE_RALLY_MARCH, homeOf(first.lord), rally));
  const auto isOver = [](const Newcomer& one) { return one.lord.deeds.contains(Deed::beaten); };
  while (!isOver(first) && first.minutes() < 60) first.wait(10);
  EXPECT_TRUE(isOver(second));
  EXPECT_LT(first.minutes(), 30);
}

TEST(chapters, aGrownLordFindsAFriendNearbyWhoWasThereFirst) {
  const auto world = std::make_shared<World>(1);
  const Newcomer first(world);
  Lord grown(*world, "player", 7, Value::table({{"name", "Sigrun"}, {"country", 1}, {"x", 612}, {"y", 488}}));
  grown.home = &grown;
  grown.signIn();
  const auto& cities = world->part<Land>().cities;
  EXPECT_LT(distance(cities.at(first.lord.uid).tile, cities.at(grown.uid).tile), 50);
}

TEST(chapters, whoFoundsAnAllianceSoonHasSomebodyToHelp) {
  for (const uint32_t chance : {1u, 22u}) {  // the ally has a long work before him, and a short one
    serverChance().seed(chance);
    Newcomer founder;
    EXPECT_TRUE(founder.order(FAMILY_CREATE, {{"name", "Two Oaks"}}));
    founder.wait(5 * 60);
    const Alliance& own = *founder.lord.world.part<Alliances>().of(founder.lord);
    ASSERT_EQ(own.applicants.size(), 1u);
    founder.order(FAMILY_APPLY_INVITE, {{"uid", *own.applicants.begin()}, {"RefuseAggree", 1}});
    founder.wait(4 * 60);
    founder.order(FAMILY_HELP_ALL);
    EXPECT_TRUE(founder.lord.deeds.contains(Deed::helped));
  }
}

TEST(chapters, whoIsRefusedByAnAllianceLeavesItInPeace) {
  Newcomer founder;
  founder.order(FAMILY_CREATE, {{"name", "Two Oaks"}});
  founder.wait(5 * 60);
  const auto& applicants = founder.lord.world.part<Alliances>().of(founder.lord)->applicants;
  ASSERT_EQ(applicants.size(), 1u);
  founder.order(FAMILY_APPLY_INVITE, {{"uid", *applicants.begin()}, {"RefuseAggree", 0}});
  founder.wait(10 * 60);
  EXPECT_EQ(applicants.size(), 0u);
}

TEST(Plan, bringsAPackEveryDayForAWeek) {
  Newcomer one;
  const auto pass = [&](int days) {
    for (; days > 0; --days) {
      setServerNow(serverNow() + day);
      one.lord.newDay();
    }
  };
  pass(3);  // whenever he buys it
  constexpr int64_t plan = 23, offer = 2300, pack = 7101;
  one.lord.offers.at(offer).sold();
  pass(10);
  EXPECT_TRUE(one.order(ROLE_MAIL_ALL_GET_ITEM));
  EXPECT_EQ(one.lord.owned(pack), 6);              // the first one was opened at once
  EXPECT_TRUE(row("etc", pack)["isUse"].toInt());  // the bag lets him open the others
  for (const int64_t chest : {1, 2, 3})
    EXPECT_TRUE(one.order(ACTIVITY_UPDATE_DETAIL, {{"activityId", plan}, {"defid", chest}}));
}

TEST(SeasonPass, hasMoreToGiveAtEveryTenthLevel) {
  const auto gold = [](int64_t level) {
    return contentsOf(row("holeland", level)["reward2"].text()).front().second;
  };
  for (int64_t level = 10; level < 100; level += 10) EXPECT_GT(gold(level), gold(level + 1)) << level;
}
