// All that makes a lord faster, stronger or richer: each source is granted, and he is told.
#include <gtest/gtest.h>

#include <set>

#include "practice/Alliances.h"
#include "practice/Battle.h"
#include "practice/Land.h"
#include "practice/Lord.h"
#include "practice/Marches.h"
#include "practice/World.h"
#include "practice/features/Kingdom.h"
#include "practice/features/activities/Tournament.h"
#include "practice/tables.h"
#include "protocol/build.h"
#include "protocol/codes.h"

namespace {

// The tests write a property's name here, call recount() and empty it again. It outlives each
// test, so a name left in it would still be granted to the next lord who recounts.
std::string gift;  // half as much again of that

// Plays one more source of bonuses, so a test can grant any property by name without the orders
// and goods that a real source needs. While gift is empty it adds nothing.
class Gift final : public Feature {
 public:
  using Feature::Feature;
  void grant(Bonuses& grant) const override {
    if (!gift.empty()) grant.add(gift, 0.5);
  }
};
const Registered<Gift> registered;

// Gives each test a grown lord in a world of his own. What he is told about his properties ends up
// in told, to be compared with what lord.property() says.
class BonusTest : public testing::Test {
 protected:
  // World and lord are built before this body runs, so the clock is set after they exist but
  // before he signs in.
  BonusTest() {
    setServerNow(1'800'000'000'000);
    // Set before signIn(), so that properties reported there are caught too. Each such message
    // replaces the whole map: a property missing from the last list reads as 0.
    lord.link = [this](const Message& message) {
      if (message.t != MsgType::ROLE_PROPERTY_UPDATE) return;
      told.clear();
      for (const Value& one : message.c["list"].items()) told[one["name"].toText()] = one["value"].toNumber();
    };
    lord.signIn();
    for (const int64_t good : {FOOD, WOOD, STONE, GOLD, GEMS, PAID_GEMS}) lord.give({{good, 90'000'000}});
  }

  // Must stay above lord, who is constructed with it: members are built in this order and
  // destroyed in the reverse one, so the world outlives him.
  World world{1};
  Lord lord{
      world, "somebody", 7,
      Value::table(
          {{"name", "Freya"}, {"country", 1}, {"level", 28}, {"x", 612}, {"y", 488}, {"vipTime", day}})};
  std::map<std::string, double> told;
};

}  // namespace

// All sources are granted to the same lord and nothing is undone in between, so each row has to
// raise its bonus above what the rows before it left. BuildTime, for one, has to grow six times.
TEST_F(BonusTest, comeFromEverySource) {
  constexpr int academy = 4004, masonry = 501, shield = 102, spade = 215, harvests = 51;
  Alliances& alliances = world.part<Alliances>();
  Land& land = world.part<Land>();
  Kingdom& kingdom = world.part<Kingdom>();
  struct Source {
    const char *name, *bonus;
    Message order;
    // Runs after the old value is noted and before the order is sent. The empty default lets a row
    // without preparations leave it out.
    std::function<void()> first = [] {};
  };
  // The order of the rows matters: the technology of the alliance founds the alliance to which the
  // policy and the fort below it belong.
  const std::vector<Source> sources = {
      {"a building", "TechTime", build::CITY_BUILDING_UPLEVEL(academy, 4, 1)},
      {"a technology", "BuildTime", build::CITY_TECH_UPLEVEL(masonry, 7, academy, 1)},
      {"his VIP level", "BuildTime", build::VIP_LEVEL_UP()},
      {"a title", "BuildTime", build::UPDATE_ROLE_TITLE(1)},
      {"honour", "AtkBigType1Plus", build::MSG_CITY_HONOUR_TECH_UP_LEVEL(11, 959)},
      {"an artifact", "AtkBigType1Plus", build::MSG_SHENQI_STRENGTHEN(1)},
      {"a look", "BuildTime", build::MSG_SKIN_LEVEL_STAR(1)},
      {"a buff", "Speed", build::USE_CITY_BUFF_ITEM(343)},
      {"a rune", "SoldierDef", build::RUNE_STRENGTH(shield)},
      {"a hero's card", "SoldierAtk", build::WORLD_FORT_HERO_ACTIVITION(201, 2)},
      {"a hero's skill", "SoldierAtk", build::WORLD_FORT_HERO_USE_SKILL(12)},
      {"a relic", "ArchSpeed", build::BOOK_EQUIP(spade, {})},
      {"a manual", "BuildTime",
       build::MSG_BOOK_TECH_UP_LEVL(102, Value::list({Value::table({{"bid", 431}, {"num", 20}})}))},
      {"a warship", "fightPower", build::MSG_WARSHIP_BUILD(3)},
      {"a technology of the alliance", "WoodAdd", build::FAMILY_TECH_UPDATING(harvests, 1),
       [&] {
         Alliance& own = alliances.found(lord, "Lionheart");
         // The points already equal what row 5101 asks for, so nobody has to give before the order
         // is sent.
         own.techs[harvests] = {.id = 5101, .point = row("tech_family", 5101)["point"].toInt()};
         own.points = 1'000;
       }},
      {"its policy", "FoodAdd", build::ALLIANCE_POLICY_PUBLISH(1)},
      {"its fort", "SoldierAtk", build::KINGDOM_TYPE_DETAIL(1),
       [&] {
         // No recount() here, unlike for the office below: the bonus has to show through take()
         // and the order and poll that follow.
         land.take({50, 50}, &lord);
       }},
      {"an office", "SoldierAtk", build::KINGDOM_TYPE_DETAIL(1),
       [&] {
         // The office is written straight into the kingdom, so he has to recount by hand.
         kingdom.officers[1] = &lord;
         lord.recount();
       }},
      {"a policy of the king", "BuildTime", build::KINGDOM_NATIONAL_POLICY_PUBLISH(4, {}, 1)},
  };
  for (const auto& [name, bonus, order, first] : sources) {
    const double before = told[bonus];
    first();
    // Without this, a refusal left by an earlier row would be blamed on this one.
    verdict() = {};
    lord.hear(order);
    lord.poll();
    EXPECT_FALSE(verdict().refused) << name;
    EXPECT_GT(told[bonus], before) << name;
    EXPECT_EQ(told[bonus], lord.property(bonus)) << name;
  }
}

TEST_F(BonusTest, ofPoliciesRunAsBuffsDo) {
  std::set<int64_t> running;
  // Replaces the link of the fixture, so told is not filled from here on. Each message brings the
  // whole list, hence the clear().
  lord.link = [&](const Message& message) {
    if (message.t != MsgType::ROLE_BUFF_UPDATE) return;
    running.clear();
    for (const Value& buff : message.c["list"].items()) running.insert(buff["id"].toInt());
  };
  Alliances& alliances = world.part<Alliances>();
  alliances.found(lord, "Valkyries");
  world.part<Kingdom>().officers[Kingdom::KING] = &lord;
  // The buffs by which the two policies are listed, not the numbers 1 and 4 by which they are
  // ordered.
  constexpr int64_t harvestLaw = 17, kingsBuilders = 16;
  lord.hear(build::ALLIANCE_POLICY_PUBLISH(1));
  lord.hear(build::KINGDOM_NATIONAL_POLICY_PUBLISH(4, {}, 1));
  EXPECT_TRUE(running.contains(harvestLaw) && running.contains(kingsBuilders));
  // He remains king, so only the buff of the alliance's policy may go.
  alliances.leave(lord);
  EXPECT_TRUE(!running.contains(harvestLaw) && running.contains(kingsBuilders));
}

TEST_F(BonusTest, ofAFortsHeroReachTheCitiesAround) {
  world.part<Alliances>().found(lord, "Valkyries");
  Land& land = world.part<Land>();
  const Tile fort = Land::fortTile(rows("fortdata")[0]);
  land.take(fort, &lord);
  // He holds the fort already, but his city still stands far from it; only the move below may
  // bring the guards.
  EXPECT_EQ(lord.property("guards"), 0);
  world.part<Marches>().moveCity(lord, land.siteNear(fort));
  EXPECT_EQ(lord.property("guards"), 1000);
}

TEST_F(BonusTest, makeRalliesLarger) {
  const auto before = double(lord.rallySize());
  gift = "rallySize";
  lord.recount();
  // Emptied without another recount(), so he still has the bonus when the next line asks for the
  // size.
  gift.clear();
  EXPECT_NEAR(double(lord.rallySize()), 1.5 * before, 1);
}

TEST_F(BonusTest, makeRalliesFasterWithAllWhoJoin) {
  Alliances& alliances = world.part<Alliances>();
  Marches& marches = world.part<Marches>();
  alliances.found(lord, "Valkyries");
  Lord ally{world, "friend", 8, Value::table({{"name", "Brina"}, {"country", 1}, {"level", 28}})};
  ally.signIn();
  alliances.join(ally, *alliances.of(lord));
  const Value army = Value::list({Value::table({{"id", 101}, {"num", 10}})});
  const Lord& foe = *world.lordNamed("Vilgard");
  // Returns how long the rally marches when both lords have the bonus. EXPECT_LT may evaluate its
  // two calls in either order, so all marches are brought home and gift is emptied before it
  // returns; at(0) also counts on that.
  const auto seconds = [&](const std::string& bonus) {
    gift = bonus;
    for (Lord* one : {&lord, &ally}) one->recount();
    constexpr int64_t wait = 30;  // minutes
    lord.hear(
        build::WORLD_ARMY_DP(lord.x, lord.y, foe.x, foe.y, TROOP_STATE_RALLY_WAIT, army, 0, 0, 0, wait));
    const March& rally = *marches.of(lord).at(0);
    ally.hear(build::WORLD_ARMY_DP(ally.x, ally.y, lord.x, lord.y, TROOP_STATE_RALLY_MARCH, army, 0, 0, 0, 0,
                                   rally.id));
    // Stops just short of the 30 minutes first, then goes on to the very end of them. The ally is
    // polled first each time, so that he has arrived when the rally sets out.
    for (const int64_t time : {wait * minute - 1, int64_t(1)}) {
      setServerNow(serverNow() + time);
      for (Lord* one : {&ally, &lord}) one->poll();
    }
    EXPECT_EQ(marches.team(rally.id).size(), 2u);
    // Copied before bringHome(), because rally only refers to a march that this call ends.
    const int64_t time = rally.time;
    marches.bringHome();
    gift.clear();
    return time;
  };
  EXPECT_LT(seconds("JiHuoSpeed"), seconds(""));
}

TEST_F(BonusTest, saveSoldiers) {
  const Army army = {{101, 900}, {201, 700}, {301, 700}, {401, 500}};
  // Fights one battle and returns how many of the lord's 2,800 soldiers are missing after it: if
  // 2,500 are left, 300. He is pushed first, so front() is his army even when friends stand beside
  // him.
  const auto fallen = [&](const std::string& bonus, bool attacks, bool together, int64_t ship = 0) {
    gift = bonus;
    lord.recount();
    Battle battle{.over = together ? Battle::CITY_RALLY : Battle::CITY};
    auto& ours = attacks ? battle.attackers : battle.defenders;
    auto& theirs = attacks ? battle.defenders : battle.attackers;
    ours.push_back({.lord = &lord, .army = army, .ship = ship});
    if (together) ours.push_back({.name = "friends", .army = {{101, 1}}});
    theirs.push_back({.name = "others", .army = {{101, 900}}});
    battle.fight();
    gift.clear();
    return sizeOf(army) - sizeOf(ours.front().army);
  };
  for (const Value& bonus : rows("lord_info").items()) {
    const std::string key = bonus["key"].toText();
    // SoldierAtk and AtkBigType1Plus would both be tried, BuildTime would not. A 5 or a 6 anywhere
    // in the key rules it out as well.
    const bool isOfSoldiers = key.starts_with("Soldier") || key.find("BigType") != key.npos;
    if (!isOfSoldiers || key.find('5') != key.npos || key.find('6') != key.npos)
      continue;  // there are none yet
    for (const bool attacks : {true, false})
      EXPECT_LT(fallen(key, attacks, false), fallen("", attacks, false)) << key;
  }
  EXPECT_LT(fallen("rallyAttack", true, true), fallen("", true, true));
  for (const char* key : {"cityAttack", "cityDefence"})
    EXPECT_LT(fallen(key, false, true), fallen("", false, true)) << key;

  constexpr int64_t sloop = 1, bestGuns = 10'310;
  // Put straight into his warships, under the key by which fallen() names it; the battle it is
  // compared with leaves ship at 0.
  lord.warships[sloop] = {.defId = 101, .tech = {{bestGuns}}};
  EXPECT_LT(fallen("", true, false, sloop), fallen("", true, false)) << "its guns";
}

TEST_F(BonusTest, winWhereNothingIsForetold) {
  // Sends 100 more foes each time until his 1,000 soldiers lose, and returns the last number they
  // beat: 1,000 if 1,100 are too many, 0 if the first 100 are. Nothing else ends the loop.
  const auto mostBeaten = [&](const std::string& bonus, bool isForetold) {
    gift = bonus;
    lord.recount();
    gift.clear();
    for (int64_t foes = 100;; foes += 100) {
      Battle battle{.attackers = {{.lord = &lord, .army = {{101, 1'000}}}},
                    .defenders = {{.name = "guards", .army = {{101, foes}}}},
                    .isTrial = true,
                    .isForetold = isForetold};
      battle.fight();
      if (!battle.won) return foes - 100;
    }
  };
  EXPECT_GT(mostBeaten("SoldierAtk", false), mostBeaten("", false));
  // Where the outcome is foretold, the bonus must not move the limit: equal numbers still win, and
  // 100 more foes do not lose.
  EXPECT_EQ(mostBeaten("SoldierAtk", true), 1'000);
}

TEST_F(BonusTest, ofAnAllianceDefendItsForts) {
  constexpr int64_t fortWalls = 54;
  const Tile fort = Land::fortTile(rows("fortdata")[0]);
  Alliance& own = world.part<Alliances>().found(lord, "Valkyries");
  world.part<Land>().take(fort, &lord);
  // Asks for a new battle at each call, so the second reading sees the technology added in
  // between.
  const auto harder = [&] { return world.part<Marches>().battleAt(fort, TROOP_STATE_ATTACK).harder; };
  EXPECT_EQ(harder(), 1);
  // The id is 5401: a hundred times the technology, plus its first level.
  own.techs[fortWalls] = {.id = 100 * fortWalls + 1, .active = true};
  EXPECT_NEAR(harder(), 1.03, 1e-9);
}

TEST_F(BonusTest, hurtHeroesInTheirTrials) {
  Land& land = world.part<Land>();
  world.part<Alliances>().found(lord, "Valkyries");
  const Tile fort = Land::fortTile(rows("fortdata")[0]);
  land.take(fort, &lord);
  world.part<Marches>().moveCity(lord, land.siteNear(fort));
  lord.hear(build::WORLD_FORT_HERO_OPEN(fort.x, fort.y));
  const Value army = Value::list({Value::table({{"id", 101}, {"num", 100}})});
  const auto damage = [&](const std::string& bonus) {
    gift = bonus;
    lord.recount();
    gift.clear();
    // A reference, so it shows the new total after the polls, while before keeps the old one; the
    // difference is what this trial added.
    int64_t& done = lord.friendship[Land::fortRow(fort)["herotype"].toInt()];
    const int64_t before = done;
    lord.hear(build::WORLD_ARMY_DP(lord.x, lord.y, fort.x, fort.y, TROOP_STATE_FORT_TRIAL, army));
    // The rest has to be over before the lambda returns, or the next trial would come too early.
    for (const int64_t time : {minute, 5 * minute}) {  // they fight, and the hero rests
      setServerNow(serverNow() + time);
      lord.poll();
    }
    return done - before;
  };
  const int64_t bare = damage("");
  EXPECT_GT(damage("SoldierAtk"), bare);
  // If the bare trial did no damage at all, the comparison above would pass without proving much.
  EXPECT_GT(bare, 0);
}

TEST_F(BonusTest, strengthenLinesOfTheArena) {
  constexpr int64_t highest = 1, sloop = 1, bestGuns = 10'310, captain = 100, axe = 102;
  Tournament& arena = world.part<Tournament>();
  lord.warships[sloop] = {.defId = 101, .tech = {{bestGuns}}};
  lord.addSoldiers(101, 3'000);
  lord.hear(build::PVP_SIGN_UP(highest));
  const Value army = Value::list({Value::table({{"id", 101}, {"num", 1'000}})});
  const auto one = [](int64_t id) { return Value::list({Value::table({{"id", id}, {"loc", 1}})}); };
  for (int64_t line = 0;
       const auto& [what, value] :
       {std::pair<const char*, Value>{"ship", sloop}, {"hero", one(captain)}, {"rune", one(axe)}})
    lord.hear(build::PVP_FORMATION_SET(Value::table({{"id", line++}, {"army", army}, {what, value}})));
  const auto fallen = [&](size_t line) {
    Tournament::Match match{.attacker = arena.player(lord)};
    match.defender.armies[line] = {{101, 900}};
    return sizeOf(match.fight(line).attackers[0].dead);
  };
  const int64_t bare = fallen(0);
  setServerNow(serverNow() + 11 * minute);
  lord.poll();
  for (size_t line = 0; line < Tournament::lines; ++line) EXPECT_LT(fallen(line), bare) << line;
}

TEST_F(BonusTest, ofATitleComeOnceItIsWon) {
  constexpr int64_t treasureHunter = 11, finds = 200;
  const double before = told["ArchSpeed"];
  // The first pass asks too early and must be refused; its 200 finds are recorded only after that,
  // and win him the title for the second pass.
  for (const bool isWon : {false, true}) {
    verdict() = {};
    lord.hear(build::UPDATE_ROLE_TITLE(treasureHunter));
    EXPECT_EQ(verdict().refused, !isWon);
    lord.did({Deed::dug, 0, finds});
  }
  EXPECT_NEAR(told["ArchSpeed"] - before, 0.1, 1e-9);
  // Takes away the finds that won him the title, so the order below cannot pass because of them.
  lord.deeds.clear();
  lord.hear(build::UPDATE_ROLE_TITLE(treasureHunter));
  EXPECT_FALSE(verdict().refused) << "he wears it";
}
