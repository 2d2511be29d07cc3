// What belongs to others, and what a lord may only do with his allies.
#include <gtest/gtest.h>

#include <array>

#include "practice/Alliances.h"
#include "practice/Battle.h"
#include "practice/Marches.h"
#include "practice/features/Kingdom.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

using enum MsgType;

/// A grown lord without an alliance, between Tovar, who leads one, and his foe Vilgard.
struct Rights : testing::Test {
  // Declared before player, whose constructor takes a reference to it: members are built in the
  // order of their declaration and destroyed in reverse, so the world outlives him.
  World world{23};
  Lord player{world, "player", 7,
              Value::table({{"name", "Aldric"}, {"level", 30}, {"country", 1}, {"x", 612}, {"y", 488}})};
  // Borrowed from the world, which keeps these lords; they are set once the player has signed in.
  Lord *tovar = nullptr, *vilgard = nullptr;

  // Signs the player in before a test begins. A test that counts what he hears at sign-in
  // therefore sets link first and signs him in again.
  Rights() {
    player.home = this;
    player.signIn();
    tovar = world.lordNamed("Tovar");
    vilgard = world.lordNamed("Vilgard");
  }

  Land& land() { return world.part<Land>(); }
  Marches& marches() { return world.part<Marches>(); }
  // Looked up afresh at each call, so it gives the new place once a city has moved or its lord has
  // been sent away. A test that needs the old place keeps a copy of the tile.
  Tile homeOf(const Lord& lord) { return land().cities.at(lord.uid).tile; }

  // Lets the lord hear one order as if his game had sent it, then reads the shared verdict. The
  // verdict is emptied first, or a refusal from an earlier order would still count. True means
  // just that nothing was refused; what the order has done is checked by the tests themselves.
  static bool isGranted(Lord& lord, MsgType order, std::initializer_list<Value::Field> content) {
    verdict() = {};
    lord.hear({order, Value::table(content)});
    return !verdict().refused;
  }
  // Sends champions from the lord's present home; the status decides what kind of march it is. The
  // team matters to those who join a rally, and the ship is 0 for an army without one.
  bool march(Lord& lord, int64_t status, Tile to, int64_t count, int64_t team = 0, int64_t ship = 0) {
    constexpr int64_t champions = 104, minutes = 5;
    // Raises the lord's champions to the number that is sent but takes none away: with 60 at home
    // and a count of 100 he has 100, with 1000 he keeps 1000. So a refusal isn't for want of
    // soldiers.
    lord.soldiers[champions] = std::max(lord.soldiers[champions], count);
    const Tile home = homeOf(lord);
    return isGranted(lord, WORLD_ARMY_DP,
                     {{"status", status},
                      {"ox", home.x},
                      {"oy", home.y},
                      {"x", to.x},
                      {"y", to.y},
                      {"teamId", team},
                      {"shipType", ship},
                      {"waitTime", minutes},
                      {"army", Value::list({Value::table({{"id", champions}, {"num", count}})})}});
  }
  /// The player's soldiers, so many times in a meadow.
  bool dig(int64_t times) {
    // Unlike march(), this adds no soldiers: the 300 have to be there already. The tile lies next
    // to the player's city at 612, 488.
    constexpr int64_t champions = 104;
    return isGranted(player, WORLD_ARMY_DP,
                     {{"status", TROOP_STATE_ARCH},
                      {"x", 612},
                      {"y", 489},
                      {"archtime", times},
                      {"army", Value::list({Value::table({{"id", champions}, {"num", 300}})})}});
  }
  // Takes the highest id for the newest march, so it has to be read right after an order that was
  // granted: after a refusal it names an older army. With no march at all there is nothing to
  // dereference, hence the assertions before most calls.
  int64_t lastMarch() { return marches().all.rbegin()->first; }
  // Ends the jobs that are under way, then polls so that their results take effect. What begins as
  // a result needs another call: a rally takes one to set out and one more to arrive, an attack
  // one for the way there and one for the way back.
  void finish(Lord& lord) { lord.finishJobs(), lord.poll(); }
};

}  // namespace

// The player is in no alliance here. He may neither join, guard nor station with Tovar, nor read
// about his armies, nor call them back, though he knows the right id of the rally.
TEST_F(Rights, strangersHaveNoSayInArmiesOfOthers) {
  ASSERT_TRUE(march(*tovar, TROOP_STATE_RALLY_WAIT, homeOf(*vilgard), 100));
  const int64_t rally = lastMarch();
  EXPECT_FALSE(march(player, TROOP_STATE_RALLY_MARCH, homeOf(*tovar), 100, rally));
  EXPECT_FALSE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), 100));
  EXPECT_FALSE(march(player, TROOP_STATE_STATION, homeOf(*tovar), 100));
  EXPECT_FALSE(isGranted(player, WORLD_TEAM_DETAIL, {{"teamId", rally}}));
  EXPECT_FALSE(isGranted(player, WORLD_CITY_TEAM_VIEW, {{"uid", tovar->uid}}));
  EXPECT_FALSE(isGranted(player, WORLD_ARMY_INFO, {{"id", rally}}));
  EXPECT_FALSE(isGranted(player, WORLD_ARMY_DETAIL, {{"armyId", rally}}));
  // Three orders call an army back, and each has to check whose it is. The name is printed because
  // the loop would otherwise not tell which of them let him through.
  for (const MsgType order : {WORLD_MAP_ARMY_CALL_BACK, WORLD_TEAM_CALL_BACK, WORLD_ARMY_CALL_BACK})
    EXPECT_FALSE(isGranted(player, order, {{"auid", rally}})) << msgName(order);
}

TEST_F(Rights, whoMarchesWithOthersGoesWhereTheyGo) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  ASSERT_TRUE(march(*tovar, TROOP_STATE_RALLY_WAIT, homeOf(*vilgard), 100));
  const int64_t rally = lastMarch();
  // Sends his own home as the goal on purpose. The order is granted all the same, and the goal is
  // replaced by the place where the rally gathers.
  EXPECT_TRUE(march(player, TROOP_STATE_RALLY_MARCH, homeOf(player), 100, rally));
  const int64_t own = lastMarch();
  EXPECT_EQ(marches().all.at(own).to, homeOf(*tovar));  // wherever he says that they gather
  // The goal is right this time, but he has an army in this rally already, and a second one is
  // refused.
  EXPECT_FALSE(march(player, TROOP_STATE_RALLY_MARCH, homeOf(*tovar), 100, rally));
  // Brings his army to the gathering place. From then on it belongs to the rally, and not even
  // gems call it back.
  finish(player);
  for (const MsgType order : {WORLD_MAP_ARMY_CALL_BACK, WORLD_TEAM_CALL_BACK, WORLD_ARMY_CALL_BACK})
    EXPECT_FALSE(isGranted(player, order, {{"auid", own}, {"useGem", 1}})) << msgName(order);
  // Ends the time of waiting, so the rally leaves. Its leader can no longer dissolve it, and both
  // armies, his and the player's, are still in the team.
  finish(*tovar);
  EXPECT_FALSE(isGranted(*tovar, WORLD_TEAM_RELEASE, {{"teamId", rally}}));  // it has set out
  EXPECT_EQ(marches().team(rally).size(), 2u);
}

TEST_F(Rights, whoCallsARallyIsNotToldThatThereIsOne) {
  std::map<MsgType, int> told;
  // Counts messages by their kind. Reading a kind that never came adds a zero, which is just what
  // the first expectation below wants to see.
  player.link = [&](const Message& message) { ++told[message.t]; };
  ASSERT_TRUE(march(player, TROOP_STATE_RALLY_WAIT, homeOf(*vilgard), 100));
  EXPECT_EQ(told[WORLD_TEAM_CREATE], 0);
  EXPECT_EQ(told[ALLIANCE_CONVERGE_HINT], 1) << "but he has the sign of it";
}

// Two ways to miss a rally, told apart by the alert: its leader dissolves it, or it leaves while
// the player's army is still on the way. That army is never finished here, so it cannot arrive in
// time.
TEST_F(Rights, whoseRallyGoesWithoutHimIsTold) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  std::string told;
  player.link = [&](const Message& message) {
    if (message.t == ERROR_ALERT) told = message.c["alert"].toText();
  };
  // Calls a new rally, sends the player towards it and returns its id. As an argument of isGranted
  // it runs before the verdict is emptied, so its own orders don't disturb the one that is tested.
  const auto join = [&] {
    EXPECT_TRUE(march(*tovar, TROOP_STATE_RALLY_WAIT, homeOf(*vilgard), 100));
    const int64_t rally = lastMarch();
    EXPECT_TRUE(march(player, TROOP_STATE_RALLY_MARCH, homeOf(*tovar), 100, rally));
    return rally;
  };
  EXPECT_TRUE(isGranted(*tovar, WORLD_TEAM_RELEASE, {{"teamId", join()}}));
  EXPECT_EQ(told, "TEAM_NOT_FOUND");
  join();
  // Ends the waiting for Tovar alone; the player's army is still marching when the rally goes.
  finish(*tovar);
  EXPECT_EQ(told, "TEAM_RUNNING");
}

/// But for whose victory it is, and what each has won or lost.
TEST_F(Rights, allWhoFightReadTheSameReport) {
  constexpr int64_t duels = 10, militia = 101;
  constexpr Tile meadow{613, 488};
  /// The latest one: what the list says of it, and its pages.
  const auto report = [](Lord& reader, int64_t kind) {
    // Each message replaces the one before, so after a call of hear this holds the last answer.
    // The function that fills it refers to this local and is taken off before the lambda returns.
    Value told;
    reader.link = [&told](const Message& message) { told = message.c; };
    reader.hear({ROLE_MAIL_INFO, Value::table({{"type", kind}})});
    const Value mails = told["list"], mail = mails[mails.size() - 1];
    // The order of the parts matters to the callers: first what the list says, then page 1 and
    // page 2, so index 1 is the first page. A duel has one full report in place of the pages.
    Value all = Value::list({mail["content"]});
    if (kind == duels) {
      reader.hear({MSG_SHIP_REFIT_PVP_MAILINFO, Value::table({{"mailUid", mail["uid"]}})});
      all.push(told);
    }
    for (const int page : {1, 2}) {
      if (kind == duels) break;
      reader.hear({ROLE_MAIL_BATTTLE_REPORT, Value::table({{"uid", mail["uid"]}, {"index", page}})});
      all.push(told);
    }
    reader.link = {};
    return all;
  };
  const auto common = [](const Value& report) {
    std::string text;
    for (const Value& one : report.items()) {
      // Works on a copy, since remove would otherwise change the report itself, from which
      // itemList is still read after the comparison.
      Value part = one.copy();
      for (const char* own : {"rType", "win", "success", "uid", "food", "wood", "stone", "gold", "itemList"})
        part.remove(own);
      text += toJson(part) + '\n';
    }
    // Cuts out both words wherever they stand: {"a":true} becomes {"a":}. That is no longer JSON,
    // which does no harm, as the text is just compared.
    for (const char* side : {"true", "false"})  // in a duel: whose ship it is
      for (size_t at; (at = text.find(side)) != text.npos;) text.erase(at, std::string_view(side).size());
    return text;
  };
  // Compares the attacker's report with that of everyone else in the fight and returns the
  // attacker's, uncut, for further checks.
  const auto expectSame = [&](const char* fight, Lord& attacker, std::initializer_list<Lord*> others,
                              int64_t kind = 3) {
    const Value own = report(attacker, kind);
    // Without a least length, two empty reports would count as the same and the test would prove
    // nothing.
    EXPECT_GT(common(own).size(), 500u) << fight;
    for (Lord* other : others) EXPECT_EQ(common(report(*other, kind)), common(own)) << fight << other->name;
    return own;
  };

  // Fights for the same meadow twice, first without a garrison and then with one of 50 militia.
  // Each round gives the land back to Vilgard, so that the player has something to attack again.
  for (const bool isHold : {false, true}) {
    land().give(meadow, vilgard);
    if (isHold) land().at(meadow)->hold = {.id = 9, .level = 1, .soldiers = {{militia, 50}}};
    // Puts the end of the shield in the past, so that his protection is not what decides the
    // outcome.
    land().cities.at(vilgard->uid).shieldUntil = 0;
    ASSERT_TRUE(march(player, TROOP_STATE_ATTACK, meadow, 1000));
    finish(player);
    finish(player);
    EXPECT_GT(expectSame("land", player, {vilgard})[1]["itemList"].size(), 0u);
    EXPECT_EQ(report(*vilgard, 3)[1]["itemList"].size(), 0u) << "a reward is taken from nobody";
  }

  Alliances& alliances = world.part<Alliances>();
  alliances.join(player, *alliances.of(*tovar));
  // Another member of Vilgard's alliance, who is to defend his city. The assertion makes sure that
  // the last in the list isn't Vilgard himself, or there would be one reader fewer.
  Lord& helper = *alliances.members(*alliances.of(*vilgard)).back();
  ASSERT_NE(&helper, vilgard);
  ASSERT_TRUE(march(helper, TROOP_STATE_REINFORCE, homeOf(*vilgard), 50));
  finish(helper);
  ASSERT_TRUE(march(*tovar, TROOP_STATE_RALLY_WAIT, homeOf(*vilgard), 900));
  ASSERT_TRUE(march(player, TROOP_STATE_RALLY_MARCH, homeOf(*tovar), 900, lastMarch()));
  // The order matters. First the player's army reaches the gathering place, then Tovar's waiting
  // ends and the rally leaves, and then it arrives and fights. Finishing Tovar first would leave
  // the player behind.
  for (Lord* one : {&player, tovar, tovar}) finish(*one);
  expectSame("a rally", *tovar, {&player, vilgard, &helper});

  // Vilgard takes the throne before Tovar comes, which makes Tovar the attacker and Vilgard the
  // defender in the report that is compared.
  for (Lord* one : {vilgard, tovar}) {
    ASSERT_TRUE(march(*one, TROOP_STATE_OCCUPY, Kingdom::throne, one->marchSize()));
    finish(*one);
  }
  expectSame("the throne", *tovar, {vilgard});

  Value rivals;
  // Gives Vilgard the same ships as the player, so that he has something to fight a duel with.
  vilgard->warships = player.warships;
  // Both enter, the player last, so that the list kept in rivals is the one he was shown.
  for (Lord* one : {vilgard, &player}) {
    one->link = [&](const Message& message) { rivals = message.c["list"]; };
    one->hear({MSG_SHIP_REFIT_ENTER_PVP});
  }
  // Looks Vilgard up by name and takes his rank from the list, as the order for a duel names a
  // rank and not a lord.
  const auto rival = std::ranges::find(rivals.items(), vilgard->name,
                                       [](const Value& one) { return one["pName"].toText(); });
  ASSERT_NE(rival, rivals.items().end());
  ASSERT_TRUE(isGranted(player, MSG_SHIP_REFIT_PVP_BATTLE, {{"targetRank", (*rival)["rank"]}}));
  expectSame("a duel", player, {vilgard}, duels);
}

TEST_F(Rights, whoseAnswerWasLostReadsOfHisLuckLater) {
  constexpr int64_t wheel = 6;
  std::map<MsgType, Value> told;
  // Fills up vigour before each draw, so that nobody is refused for lack of it.
  const auto draw = [&](Lord& one) {
    one.vigour = 200;
    return isGranted(one, ACTIVITY_UPDATE_DETAIL, {{"activityId", wheel}});
  };
  for (Lord* one : world.lords)
    if (one != &player) draw(*one);
  EXPECT_TRUE(draw(player));
  // Set after the draw, so the answer to it went unheard, as if it had been lost. What he won has
  // to be read later from the view of the wheel.
  player.link = [&](const Message& message) { told[message.t] = message.c; };
  player.hear({MSG_SHIP_REFIT_ENTER_PVP});
  EXPECT_TRUE(isGranted(player, MSG_SHIP_REFIT_PVP_BATTLE,
                        {{"targetRank", told[MSG_SHIP_REFIT_ENTER_PVP]["list"][0]["rank"]}}));
  // Forgets what came before, so that the checks below see just what he hears at sign-in and when
  // he opens the wheel. He drew last and is expected at the head of the list.
  told.clear();
  player.signIn();
  player.hear({ACTIVITY_INIT_VIEW, Value::table({{"id", wheel}})});
  player.link = {};
  EXPECT_EQ(told[ACTIVITY_INIT_VIEW]["rewarder"][0]["name"], Value(player.name));
  EXPECT_NE(toJson(told[ROLE_MAIL_NEW]).find("[10,1]"), std::string::npos) << "a report of the duel";
}

/// What no button of his offers him.
TEST_F(Rights, ordersKeepTheRulesOfWindows) {
  // Each row holds the name of an order, its content as JSON and the alert that is expected. The
  // same player hears them one after another, so a row that was granted by mistake could change
  // what the following rows find.
  const std::array<const char*, 3> orders[] = {
      {"ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS", R"({"id": 1})", "FAMILY_NOT_DEGREE"},  // for officers
      {"CHANGE_HEAD", R"({"id": 77})", "CANT_EQUIP"},
      {"CROSS_TREAT_QUICK_START", R"({"cid": 1, "times": 1})",
       "NO_CAN_TREAT_SOLDIER"},  // after a battle on the other map
      {"FAMILY_MARK_ADD", R"({"x": 612, "y": 488, "name": "Here"})", "NOT_HAVE_FAMILY"},
      {"MSG_GUARD_PATROL_STOP", "{}", "NOT_FOUND_ARMY"},
      {"MSG_SHIP_REFIT_PVP_BATTLE", R"({"targetRank": 1})", "GUIID_NOT_MATCH"},  // they have changed places
      {"MSG_SKIN_LEVEL_STAR", R"({"id": 2})", "ADORNMENT_NOT_EVERLASTING"},
      {"PVP_FORMATION_SET", R"({"id": 0, "army": [{"id": 104, "num": 1000000}]})",
       "COMPETITON_TROOP_NOTENOUGHT"},
      {"PVP_FORMATION_SET", R"({"id": 0, "army": [{"id": 101, "num": 4000}, {"id": 201, "num": 4000}]})",
       "TROOP_FULL"},
      {"PVP_SIGN_UP", R"({"id": 3})", "NOT_MATCH_LVLIMIT"},  // for small towns
      {"UNION_MAIL", R"({"title": "To all", "content": "of nobody"})", "FAMILY_NOT_DEGREE"},
      {"USE_CITY_BUFF_ITEM", R"({"id": 1211})", "CANT_USE_ETC"},  // experience of ships
      {"WORLD_ARMY_DP",
       R"({"ox": 612, "oy": 488, "x": -9, "y": 9, "status": 42, "army": [{"id": 104, "num": 9}]})",
       "NOT_VAILD_POINT"},
      {"WORLD_ARMY_DP",
       R"({"ox": 612, "oy": 488, "x": 600, "y": 600, "status": 42, "army": [{"id": 104, "num": 9}]})",
       "NOT_HAVE_FAMILY"},
      {"WORLD_ARMY_DP",
       R"({"ox": 612, "oy": 488, "x": 600, "y": 450, "status": 42, "army": [{"id": 104, "num": 9}]})",
       "NOT_HAVE_FAMILY"},
      {"WORLD_ARMY_DP",
       R"({"ox": 612, "oy": 488, "x": 600, "y": 450, "status": 104, "army": [{"id": 104, "num": 9}]})",
       "NOT_USER_FORTRESS"},
      {"WORLD_FORTRESS_GIVEUP", R"({"x": 600, "y": 450})", "NOT_USER_FORTRESS"},
      {"WORLD_FORT_HERO_OPEN", R"({"x": 600, "y": 450})", "NOT_USER_FORTRESS"},
      {"WORLD_FORT_SOLDIER_BUY", R"({"type": 1, "index": 0})", "FRIEND_SC_NOT_ENOUGHT"},
  };
  for (const auto& [name, content, why] : orders) {
    // A new string for each row: if an order is granted without an alert, this stays empty and the
    // row fails, where otherwise the reason of the row before could pass for its own.
    std::string alert;
    player.link = [&](const Message& told) {
      if (told.t == ERROR_ALERT) alert = told.c["alert"].toText();
    };
    player.hear({msgNamed(name).value(), parseJson(content)});
    EXPECT_EQ(alert, why) << name << ' ' << content;
  }
}

// A hundred wounded are already being healed when the quick treatment is offered. It brings some
// of them back at once, and the healing under way must then return just the rest: the sum is
// healthy + 100, not more.
TEST_F(Rights, nobodyIsHealedTwice) {
  constexpr int64_t militia = 101, count = 100;
  player.wounded = {{militia, count}};
  const int64_t healthy = player.soldiers[militia];
  const Value all = Value::list({Value::table({{"id", militia}, {"num", count}})});
  ASSERT_TRUE(isGranted(player, CITY_P_REVERT_SOLDIER, {{"army", all}}));
  offerTreatment(player);
  ASSERT_TRUE(isGranted(player, CROSS_TREAT_QUICK_START, {{"cid", 1}, {"times", 1}}));
  EXPECT_GT(player.soldiers[militia], healthy);
  finish(player);
  EXPECT_EQ(player.soldiers[militia], healthy + count);

  player.wounded = {{militia, count}};
  offerTreatment(player);
  // Starts as true, so it takes a message that withdraws the offer to make the last expectation
  // hold; silence would fail.
  bool isOffered = true;
  player.link = [&](const Message& told) {
    if (told.t == CROSS_TREAT_QUICK) isOffered = told.c["show"].toBool();
  };
  setServerNow(serverNow() + 600'000);
  world.poll();
  EXPECT_FALSE(isOffered) << "the time is over";
}

TEST_F(Rights, aGarrisonGoesHomeFromALostStronghold) {
  constexpr int64_t militia = 101, count = 50;
  const int64_t there = player.soldiers[militia];
  const Tile tile{614, 489};
  land().give(tile, &player);
  // These soldiers are put straight into the stronghold and not taken from the player's own. That
  // is why he has 50 more than before once they come home.
  land().at(tile)->hold = {.id = 9, .level = 1, .soldiers = {{militia, count}}};
  ASSERT_TRUE(isGranted(player, WORLD_MAP_DROP_POINT, {{"x", tile.x}, {"y", tile.y}}));
  // Giving up land takes time; the tile loses its owner and the garrison returns when that job
  // ends.
  finish(player);
  EXPECT_FALSE(land().at(tile));
  EXPECT_EQ(player.soldiers[militia], there + count);
}

TEST_F(Rights, leadersDecideOnResearchOfTheirAlliance) {
  constexpr int64_t techid = 51, level = 5101;
  Alliance& own = *world.part<Alliances>().of(*tovar);
  EXPECT_FALSE(isGranted(player, FAMILY_TECH, {}));  // he would wait for an answer
  world.part<Alliances>().join(player, own);
  // Gives the research as many points as its row in the table asks for, so that what is refused
  // below is refused for rank and not for missing points.
  own.techs[techid] = {.id = level, .point = row("tech_family", level)["point"].toInt()};
  // Here techid carries the id of the level, 5101, while the other orders send 51 as techId. The
  // same order is granted further down, once Tovar has started the research.
  EXPECT_FALSE(isGranted(player, MSG_ALLIANCE_TECH_TAG, {{"techid", level}}));
  EXPECT_FALSE(isGranted(player, FAMILY_TECH_UPDATING, {{"techId", techid}}));
  ASSERT_TRUE(isGranted(*tovar, FAMILY_TECH_UPDATING, {{"techId", techid}}));
  EXPECT_FALSE(isGranted(player, FAMILY_TECH_UPDATING_SPEED, {{"techId", techid}}));
  EXPECT_TRUE(isGranted(player, MSG_ALLIANCE_TECH_TAG, {{"techid", level}}));  // all help with it
  EXPECT_EQ(own.recommended, level);
}

TEST_F(Rights, aShipSailsOneVoyageAtATime) {
  constexpr int64_t type = 1;
  constexpr Tile meadow{613, 488};
  // Statuses are set by hand to try each case. At sea the ship can neither change its task nor go
  // with an army, and the refusal must leave its status as it was.
  player.warships.at(type).status = Warship::atSea;
  EXPECT_FALSE(isGranted(player, MSG_WARSHIP_STATUS, {{"type", type}}));
  EXPECT_EQ(player.warships.at(type).status, Warship::atSea);
  EXPECT_FALSE(march(player, TROOP_STATE_ATTACK, meadow, 100, 0, type));
  player.warships.at(type).status = Warship::onGuard;
  // From its guard it may go, and the march itself changes the status to withArmy. That bars a
  // second army from taking the same ship until the first is home.
  EXPECT_TRUE(march(player, TROOP_STATE_ATTACK, meadow, 100, 0, type));
  EXPECT_EQ(player.warships.at(type).status, Warship::withArmy);
  EXPECT_FALSE(march(player, TROOP_STATE_ATTACK, meadow, 100, 0, type));
  EXPECT_FALSE(isGranted(player, MSG_WARSHIP_STATUS, {{"type", type}}));
  marches().bringHome();
  EXPECT_EQ(player.warships.at(type).status, Warship::onGuard);

  land().give(meadow, &player);
  // Stationed on his own land, the army brings its ship along, so whoever attacks the tile finds
  // it with the last of the defenders.
  ASSERT_TRUE(march(player, TROOP_STATE_STATION, meadow, 100, 0, type));
  finish(player);
  EXPECT_EQ(marches().battleAt(meadow, TROOP_STATE_ATTACK).defenders.back().ship, type) << "it fights there";
}

TEST_F(Rights, aShipTakesNoMoreExperienceThanItsHighestLevelNeeds) {
  constexpr int64_t type = 1, lessons = 1213;
  player.warships.at(type).defId = 119;  // the last but one
  player.warships.at(type).exp = 0;
  player.give({{lessons, 100}});
  // Read after the gift, so the hundred are included. The order for 100 is granted, yet just the
  // 25 that the ship can still use are taken.
  const int64_t owned = player.owned(lessons);
  EXPECT_TRUE(isGranted(player, MSG_SHIP_EXP_BUY, {{"type", type}, {"defId", lessons}, {"num", 100}}));
  EXPECT_EQ(player.owned(lessons), owned - 25);  // 15,000 by 600
}

TEST_F(Rights, crossServerEventsOpenAtTheLevelThatIsAnnounced) {
  // Ids of the centre count on with its level: level 1 is 10'101, so level 10 would be 10'110. The
  // loop below works out the id as firstLevel - 1 + reached.
  constexpr int64_t centre = 4001, crossServer = 7, firstLevel = 10'101;
  const int64_t level = row("unlock_func_prompt", crossServer)["centerLevel"].toInt();
  bool isInvited = false;
  player.link = [&](const Message& message) { isInvited |= message.t == CROSS_SEVER_STATUS; };
  // Tries the level just below and then the announced one. The flag is not reset in between, so an
  // invitation that came too early would show in the first round.
  for (const int64_t reached : {level - 1, level}) {
    player.buildings[centre] = firstLevel - 1 + reached;
    player.did({Deed::raised, player.buildings[centre]});
    EXPECT_EQ(isInvited, reached == level) << reached;
  }
  isInvited = false;
  constexpr int64_t farm = 10'301;
  player.did({Deed::raised, farm});
  EXPECT_FALSE(isInvited) << "he is already";
  player.link = {};
}

/// As when the server's release changes.
TEST_F(Rights, armiesThatAreBroughtHomeHaveDoneTheirWork) {
  constexpr int64_t digs = 5;
  constexpr Tile caravan{610, 487};
  const int64_t food = player.owned(FOOD), dug = player.done(Deed::dug).count;
  // Once finished, this army has reached the caravan and begun to gather, while the diggers sent
  // next are still on their way.
  EXPECT_TRUE(march(player, TROOP_STATE_EXPLORE, caravan, 300));
  finish(player);
  ASSERT_TRUE(dig(digs));
  // Calls everybody home before their time is over. The work counts as done in full: food has come
  // in, and all five digs are counted.
  marches().bringHome();
  EXPECT_GT(player.owned(FOOD), food);
  EXPECT_EQ(player.done(Deed::dug).count, dug + digs);
}

TEST_F(Rights, diggersWhoAreCalledBackKeepWhatTheyHaveFound) {
  constexpr int64_t digs = 5, found = 2;
  const int64_t dug = player.done(Deed::dug).count;
  ASSERT_TRUE(dig(digs));
  finish(player);
  const March& army = marches().all.at(lastMarch());
  // until - time is when the digging began. With 2 of 5 digs wanted the rest adds time * 5 / 10,
  // half of the whole: two and a half digs, of which two are complete. The product comes before
  // the division, so nothing is rounded away early.
  setServerNow(army.until - army.time + army.time * (2 * found + 1) / (2 * digs));
  EXPECT_TRUE(isGranted(player, WORLD_MAP_ARMY_CALL_BACK, {{"auid", army.id}}));
  EXPECT_EQ(player.done(Deed::dug).count, dug + found);
}

TEST_F(Rights, trialsAreFoughtWhileAllArmiesAreOut) {
  // Sends armies of ten until one is refused. As march() sees to the soldiers, it is another limit
  // that ends the loop, the one on armies that are out at once.
  while (march(player, TROOP_STATE_ATTACK, {613, 488}, 10)) {
  }
  const Value army = Value::list({Value::table({{"id", 104}, {"num", 100}})});
  // Adds the hundred who go to the trial, so that the order can't fail for lack of soldiers.
  player.soldiers[104] += 100;
  EXPECT_TRUE(isGranted(player, WORLD_ARMY_DP,
                        {{"status", TROOP_STATE_HERO_LEVEL}, {"ox", 1}, {"oy", 1}, {"army", army}}));
}

TEST_F(Rights, aCaravanStopsOnlyWhereNothingLies) {
  constexpr Tile meadow{613, 488};
  constexpr int64_t horn = 268, bandits = 9;
  player.give({{horn, 1}});
  const int64_t horns = player.owned(horn);
  const auto calls = [&] {
    return isGranted(player, MAP_ZHAOHUAN_SHANGDUI, {{"x", meadow.x}, {"y", meadow.y}, {"id", horn}});
  };
  EXPECT_FALSE(calls());  // not his land
  land().give(meadow, &player);
  // The land is his now, but bandits lie on it. The horn must be refused without being used up,
  // and the bandits must stay where they are.
  land().put(meadow, {.find = bandits, .left = 5, .until = serverNow() + hour});
  EXPECT_FALSE(calls());
  EXPECT_EQ(land().guestAt(meadow).find, bandits);
  EXPECT_EQ(player.owned(horn), horns);
  // A guest that has nothing to find doesn't count as an obstacle, so this time the caravan comes
  // and one horn is spent.
  land().put(meadow, {.until = serverNow() + hour});
  EXPECT_TRUE(calls());
  EXPECT_EQ(player.owned(horn), horns - 1);
}

TEST_F(Rights, aFindStaysForAsLongAsAnArmyGathersFromIt) {
  constexpr Tile meadow{610, 487};
  constexpr int64_t caravan = 1, champions = 104;
  // The find would be gone after a minute if nobody came. All 3000 have to reach the army
  // nevertheless.
  land().put(meadow, {.find = caravan, .left = 3000, .until = serverNow() + minute});
  player.soldiers[champions] = 1000;
  ASSERT_TRUE(march(player, TROOP_STATE_EXPLORE, meadow, 1000));
  const int64_t id = lastMarch(), food = player.owned(FOOD);
  while (marches().all.contains(id)) {
    // Jumps from one event to the next until the army is home and its march is gone. The max keeps
    // the clock from running backwards when something is already overdue.
    setServerNow(std::max(serverNow(), world.due()));
    world.poll(serverNow());
  }
  EXPECT_GE(player.owned(FOOD), food + 3000);
}

TEST_F(Rights, whoTakesALandHasToBeatItsBanditsAsWell) {
  constexpr Tile meadow{613, 488};
  constexpr int64_t wagon = 5, militia = 101, bandits = 200;
  // Asks who would defend the tile at this moment, without a fight, and counts the militia of the
  // first defender.
  const auto guards = [&] {
    return marches().battleAt(meadow, TROOP_STATE_ATTACK).defenders.front().army[militia];
  };
  land().put(meadow, {.until = serverNow() + hour});
  const int64_t before = guards();
  land().put(meadow, {.find = wagon, .left = 800, .until = serverNow() + hour});
  EXPECT_EQ(guards(), before + bandits);
}

TEST_F(Rights, marksAreCalledAfterWhatStandsThere) {
  Value told;
  player.link = [&](const Message& message) { told = message.c["list"]; };
  // Ids of forts are made of their place: 600 * 10'000 + 500 gives 6000500. A mark on a city is
  // expected to have its lord's name, one on a fort the fort's.
  for (const auto& [at, name] :
       {std::pair{homeOf(*vilgard), std::string("Vilgard")}, {{600, 500}, nameOf("fortdata", 6000500)}}) {
    const Value mark = Value::table({{"x", at.x}, {"y", at.y}});
    EXPECT_TRUE(isGranted(player, WORLD_MARK_ADD, {{"pos", Value::list({mark})}}));
    EXPECT_TRUE(
        std::ranges::count(told.items(), name, [](const Value& one) { return one["name"].toText(); }));
  }
  player.link = {};
}

TEST_F(Rights, whoHoldsAllTheLandThatHeMayHearsOfItUntilHeAttacksAllTheSame) {
  int told = 0;
  player.link = [&](const Message& message) { told += message.t == MSG_SEND_GUIDE_LAND; };
  player.signIn();
  EXPECT_EQ(told, 0);
  const auto missing = int(player.property("LandNumAdd")) - int(land().sizeOf(player));
  // Starts at 1 and so leaves room for one more: if five were missing, he gets four, from 701 to
  // 704.
  for (int i = 1; i < missing; ++i) land().give({700 + i, 700}, &player);
  for (const Tile to : {Tile{617, 494}, Tile{618, 494}}) {
    ASSERT_FALSE(land().at(to));
    ASSERT_TRUE(march(player, TROOP_STATE_ATTACK, to, 5000));
    finish(player);
    player.signIn();
    // The counter runs on through both rounds. In the first, one message comes with the last land
    // and one at sign-in; in the second it stays at 2, so after an attack beyond the limit he
    // hears nothing more.
    EXPECT_EQ(told, 2) << "as he took the last, and as he came again";
  }
  player.link = {};
}

// Moves a city with every kind of army around it: an ally guarding it, a foe on his way to it, and
// three of the player's own, of which one stands on the future site.
TEST_F(Rights, whoMovesHisCityIsNoLongerMetAtTheOldPlace) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  const Tile before = homeOf(player), after = land().siteNear({before.x + 20, before.y});
  ASSERT_TRUE(march(*tovar, TROOP_STATE_REINFORCE, before, 100));
  const int64_t guard = lastMarch();
  finish(*tovar);
  land().cities.at(player.uid).shieldUntil = 0;
  ASSERT_TRUE(march(*vilgard, TROOP_STATE_ATTACK, before, 100));
  const int64_t attack = lastMarch();
  constexpr Tile field{612, 490};
  std::vector<int64_t> staying;
  // One tile is an ordinary field, the other the very place the city will move to; the order in
  // staying follows this list.
  for (const Tile tile : {field, after}) {
    land().give(tile, &player);
    ASSERT_TRUE(march(player, TROOP_STATE_STATION, tile, 100));
    staying.push_back(lastMarch());
  }
  finish(player);
  ASSERT_TRUE(march(player, TROOP_STATE_ATTACK, {613, 488}, 100));
  const int64_t own = lastMarch();
  Value told;
  player.link = [&](const Message& message) {
    if (message.t == ROLE_ORIGIN_UPDATE) told = message.c;
  };
  // Puts a monster on the new site to see that the move clears it away.
  land().put(after, {.monster = 1, .until = serverNow() + hour});
  marches().moveCity(player, after);
  EXPECT_FALSE(land().guestAt(after)) << "nobody could reach it";
  EXPECT_EQ(told, Value::table({{"x", after.x}, {"y", after.y}}));
  for (const int64_t army : {guard, attack}) EXPECT_EQ(marches().all.at(army).status, TROOP_STATE_RETURN);
  EXPECT_EQ(marches().all.at(staying[0]).status, TROOP_STATE_STATIONED) << "it need not come along";
  EXPECT_EQ(marches().all.at(staying[1]).status, TROOP_STATE_RETURN) << "the city stands there now";
  // Armies that set out from the old city must find the new one when they turn back, those on the
  // march as well as those stationed.
  for (const int64_t army : {own, staying[0]}) {
    marches().turnBack(marches().all.at(army));
    EXPECT_EQ(marches().all.at(army).to, after);
  }
}

TEST_F(Rights, eachAllianceTriesTheHeroesOfItsOwnForts) {
  const Tile fort = Land::fortTile(rows("fortdata")[0]);
  const std::initializer_list<Value::Field> place{{"x", fort.x}, {"y", fort.y}};
  const auto tries = [&](Lord& lord) { return march(lord, TROOP_STATE_FORT_TRIAL, fort, 100); };
  // Asks for the history of the fort's kind of hero and returns how many entries this lord is
  // shown. It replaces his link, so each lord is asked with his own.
  const auto last = [&](Lord& lord) {
    Value told;
    lord.link = [&](const Message& message) {
      if (message.t == WORLD_FORT_HERO_HOSTORY_GENERAL) told = message.c;
    };
    lord.hear({WORLD_FORT_HERO_HOSTORY_GENERAL, Value::table({{"type", Land::fortRow(fort)["herotype"]}})});
    return told["dt"].size();
  };
  land().take(fort, tovar);
  EXPECT_FALSE(tries(*tovar));  // nobody has opened it
  ASSERT_TRUE(isGranted(*tovar, WORLD_FORT_HERO_OPEN, place));
  EXPECT_EQ(land().fort(fort, *tovar)["start"].toInt(), 1);  // whenever he looks
  ASSERT_TRUE(tries(*tovar));
  finish(*tovar);
  EXPECT_FALSE(tries(*tovar));  // the hero rests
  setServerNow(serverNow() + hour);
  EXPECT_FALSE(tries(*tovar));  // it is over
  EXPECT_EQ(last(*tovar), 1u);
  // With a new owner the fort starts afresh: Vilgard sees no trials and may open it himself, while
  // Tovar keeps the one entry of his own.
  land().take(fort, vilgard);
  EXPECT_EQ(last(*vilgard), 0u);
  EXPECT_TRUE(isGranted(*vilgard, WORLD_FORT_HERO_OPEN, place));
  EXPECT_EQ(last(*tovar), 1u);
}

TEST_F(Rights, soldiersOfHeroesWhoHaveLeftMakeRoomForOthers) {
  constexpr int64_t hero = 1, enough = 1'000'000;
  int64_t there = 0;
  Value offers;
  player.link = [&](const Message& message) {
    if (message.t == WORLD_FORT_RECURIT_SOLDIER) offers = message.c["list"];
    if (message.c.has("curWonder")) there = message.c["curWonder"].toInt();
  };
  // Goes through the goods by number and relies on FOOD to GOLD following each other. With plenty
  // of them, and of friendship, the purchase can't fail for its price.
  for (int64_t good = FOOD; good <= GOLD; ++good) player.give({{good, enough}});
  player.friendship[hero] = enough;
  player.hear({WORLD_FORT_RECURIT_SOLDIER, Value::table({{"type", hero}})});
  ASSERT_TRUE(isGranted(player, WORLD_FORT_SOLDIER_BUY, {{"type", hero}, {"index", 0}}));
  EXPECT_EQ(there, offers[0]["nm"].toInt());
  const int64_t kind = offers[0]["id"].toInt();
  // First all of the bought kind stand guard, then none. The count of soldiers from heroes must be
  // the same both times, or a lord could make room by moving them.
  for (const int64_t guards : {player.soldiers[kind], int64_t(0)}) {
    const Value army = tablesOf({{kind, guards}});
    ASSERT_TRUE(isGranted(player, MSG_GUARD_ARMY_DP, {{"auto", false}, {"army", army}}));
    player.hear({WORLD_FORT_RECURIT_SOLDIER, Value::table({{"type", hero}})});
    EXPECT_EQ(there, offers[0]["nm"].toInt()) << "also while they guard the city";
  }
  // Reports the loss of all but ten, so ten are left in the count. Dismissing all of this kind
  // afterwards brings it to zero.
  player.did({Deed::mourned, kind, there - 10});
  player.hear({WORLD_FORT_RECURIT_SOLDIER, Value::table({{"type", hero}})});
  EXPECT_EQ(there, 10);
  ASSERT_TRUE(isGranted(player, MSG_CITY_SOLIDER_DEL, {{"sid", kind}, {"num", player.soldiers[kind]}}));
  player.hear({WORLD_FORT_RECURIT_SOLDIER, Value::table({{"type", hero}})});
  EXPECT_EQ(there, 0);
}

TEST_F(Rights, nobodyPaysToCallBackWhoIsOnHisWayHome) {
  ASSERT_TRUE(march(player, TROOP_STATE_ATTACK, {613, 488}, 100));
  const Value army = lastMarch();
  EXPECT_TRUE(isGranted(player, WORLD_MAP_ARMY_CALL_BACK, {{"auid", army}}));
  const int64_t gems = player.owned(GEMS);
  // The army has turned back already, so the order is refused before any gems are taken.
  EXPECT_FALSE(isGranted(player, WORLD_TEAM_CALL_BACK, {{"auid", army}, {"useGem", 1}}));
  EXPECT_EQ(player.owned(GEMS), gems);
}

TEST_F(Rights, whoComesBackToTheMapSeesWhatHasBeenGatheredMeanwhile) {
  constexpr Tile meadow{613, 488};
  constexpr int64_t caravan = 1, goods = 1000;
  land().give(meadow, &player);
  land().put(meadow, {.find = caravan, .left = goods, .until = serverNow() + hour});
  ASSERT_TRUE(march(player, TROOP_STATE_EXPLORE, meadow, 1000));
  finish(player);
  Value told;
  player.link = [&](const Message& message) {
    if (message.t == WORLD_ARMY_DP) told = message.c["list"][0];
  };
  marches().tellAll(player);
  EXPECT_EQ(told["cData"].toInt(), 0);
  // Moves the clock to the middle of the gathering that remains. What is told from now on has to
  // be worked out from the time that has passed, as nothing has been finished yet.
  setServerNow(serverNow() + marches().all.at(lastMarch()).left() / 2);
  marches().tellAll(player);
  EXPECT_EQ(told["cData"].toInt(), told["cTotalData"].toInt() / 2);
  const int64_t food = player.owned(FOOD);  // which is his, too, when he calls them back
  ASSERT_TRUE(isGranted(player, WORLD_MAP_ARMY_CALL_BACK, {{"auid", lastMarch()}}));
  finish(player);
  EXPECT_GE(player.owned(FOOD), food + told["cData"].toInt());
  // Only what was gathered is missing from the tile: if they have 500 when called back, 500 of the
  // 1000 are still there.
  EXPECT_EQ(land().guestAt(meadow).left, goods - told["cData"].toInt());
}

TEST_F(Rights, anAllysCityHoldsOnlySoMany) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  const int64_t most = tovar->rallySize();
  EXPECT_FALSE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), most + 1));
  // With room for 500, this sends 490. Another 20 would make 510 and are refused, both while the
  // first are marching and once they have arrived; 10 more fill the city exactly.
  EXPECT_TRUE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), most - 10));
  EXPECT_FALSE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), 20));
  finish(player);
  // Stationing must not be a way around the limit on reinforcements.
  for (const int64_t status : {TROOP_STATE_REINFORCE, TROOP_STATE_STATION})
    EXPECT_FALSE(march(player, status, homeOf(*tovar), 20));
  EXPECT_TRUE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), 10));
}

TEST_F(Rights, onlyCaptivesAreSentAwayAndOnlyByTheirCaptors) {
  const Tile home = homeOf(*vilgard);
  EXPECT_FALSE(isGranted(*tovar, MSG_EXILE, {{"uid", vilgard->uid}}));
  land().capture(*vilgard, allianceOf(*tovar));
  EXPECT_FALSE(isGranted(player, MSG_EXILE, {{"uid", vilgard->uid}}));
  EXPECT_EQ(land().told(home, *tovar)["state"].toInt(), 6);
  EXPECT_TRUE(march(*tovar, TROOP_STATE_STATION, home, 100));
  EXPECT_TRUE(isGranted(*tovar, MSG_EXILE, {{"uid", vilgard->uid}}));
  EXPECT_GT(distance(homeOf(*vilgard), home), 50);
  EXPECT_FALSE(land().isCaptive(*vilgard));
  const int64_t food = vilgard->owned(FOOD);
  // The verdict is left aside on purpose: what counts is that a lord who is no longer a captive
  // pays nothing.
  isGranted(*vilgard, FAMILY_CAPTIVE_REVERT, {{"food", 1}});
  EXPECT_EQ(vilgard->owned(FOOD), food);  // nobody holds him any more
}

TEST_F(Rights, captorsHearThatTheRansomIsPaid) {
  land().capture(*vilgard, allianceOf(*tovar));
  vilgard->give({{FOOD, City::ransomPrice}});
  // Paying the full price frees him at once, and the newest entry in the log of his captors says
  // so.
  isGranted(*vilgard, FAMILY_CAPTIVE_REVERT, {{"food", City::ransomPrice}});
  EXPECT_FALSE(land().isCaptive(*vilgard));
  EXPECT_EQ(world.part<Alliances>().of(*tovar)->log.front().kind, LOG_FREED);
}

TEST_F(Rights, linesOfTheArenaShareSoldiers) {
  constexpr int64_t militia = 101, riders = 301;
  player.soldiers[militia] = player.soldiers[riders] = 500;
  const auto isSaved = [this](int64_t line, int64_t soldier, int64_t count) {
    return isGranted(
        player, PVP_FORMATION_SET,
        {{"id", line}, {"army", Value::list({Value::table({{"id", soldier}, {"num", count}})})}});
  };
  EXPECT_TRUE(isSaved(0, militia, 500));
  // The first line has taken all 500 militia, so not even one is left for the second; riders are
  // counted apart.
  EXPECT_FALSE(isSaved(1, militia, 1));
  EXPECT_TRUE(isSaved(1, riders, 500));
  player.soldiers[militia] = player.soldiers[riders] = 300;  // the others have marched out
  // The other line still lists 500 riders, more than the 300 he has now. That must not keep him
  // from saving this one.
  EXPECT_TRUE(isSaved(0, militia, 300));
}

TEST_F(Rights, captivesJoinNobodyUntilTheyAreFree) {
  Alliances& alliances = world.part<Alliances>();
  const int64_t uid = alliances.of(*tovar)->uid;
  // Answers the same invitation both times: a refusal while he is a captive must not use it up.
  const auto accepts = [&] { return isGranted(player, FAMILY_AGREE, {{"uid", uid}, {"agree", true}}); };
  ASSERT_TRUE(isGranted(*tovar, FAMILY_REQUEST, {{"uid", player.uid}}));
  land().capture(player, allianceOf(*vilgard));
  EXPECT_FALSE(accepts());
  while (const Alliance* foes = alliances.of(*vilgard)) alliances.leave(*alliances.members(*foes).back());
  EXPECT_TRUE(accepts());  // with the alliance that held him its hold is over
  EXPECT_EQ(allianceOf(player), uid);
}

TEST_F(Rights, whoAttacksWithOthersCanBeAttacked) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  City& city = land().cities.at(player.uid);
  land().cities.at(vilgard->uid).shieldUntil = 0;
  ASSERT_TRUE(march(*tovar, TROOP_STATE_RALLY_WAIT, homeOf(*vilgard), 100));
  ASSERT_TRUE(march(player, TROOP_STATE_RALLY_MARCH, homeOf(*tovar), 100, lastMarch()));
  // Raised while his army is under way, so that setting out can't be what takes the shield away.
  city.shield = City::raised;  // on the way there
  city.shieldUntil = serverNow() + 5 * hour;
  finish(player);
  finish(*tovar);
  // The rally has gathered and left, but hit nobody yet, so the shield still holds. It falls with
  // the next step, when the attack arrives.
  EXPECT_TRUE(city.isProtected());
  finish(*tovar);
  EXPECT_FALSE(city.isProtected());
}

TEST_F(Rights, whoServesAtCourtMarksTheMapOfAnotherServer) {
  constexpr int64_t marshal = 3;
  world.part<StrangeLand>().enter(player, StrangeLand::battleOfServers);
  const auto marks = [this] { return isGranted(player, MAP_MARK_KING, {{"x", 48}, {"y", 41}}); };
  EXPECT_FALSE(marks());
  // The one thing that changes between the two tries is the office, so it is the office that
  // allows the mark.
  world.part<Kingdom>().officers[marshal] = &player;
  EXPECT_TRUE(marks());
}

TEST_F(Rights, marksAreToldInTheOrderInWhichTheyWereMade) {
  std::vector<int64_t> told;
  player.link = [&](const Message& message) {
    if (message.t != WORLD_MARK_ADD) return;
    told.clear();
    for (const Value& mark : message.c["list"].items()) told.push_back(mark["x"].toInt());
  };
  // Not sorted by x on purpose: a list in the order of the map would give 610, 620, 630 and fail.
  const std::vector<int64_t> made{630, 610, 620};
  for (const int64_t x : made) {
    // Lets time pass between the marks, so that no two are made at the same moment.
    setServerNow(serverNow() + 1000);
    EXPECT_TRUE(
        isGranted(player, WORLD_MARK_ADD, {{"pos", Value::list({Value::table({{"x", x}, {"y", 480}})})}}));
  }
  EXPECT_EQ(told, made);
  player.link = {};
}

TEST_F(Rights, noShieldCoversTheThrone) {
  const Kingdom& kingdom = world.part<Kingdom>();
  // A single soldier is enough for a throne that nobody defends, and he is easily beaten by the
  // 900 who come later.
  ASSERT_TRUE(march(*vilgard, TROOP_STATE_OCCUPY, Kingdom::throne, 1));
  finish(*vilgard);
  ASSERT_EQ(kingdom.holder(), vilgard);
  City& city = land().cities.at(vilgard->uid);
  city.shield = City::raised;
  city.shieldUntil = serverNow() + 5 * hour;
  ASSERT_TRUE(march(*tovar, TROOP_STATE_OCCUPY, Kingdom::throne, 900));
  finish(*tovar);
  EXPECT_EQ(kingdom.holder(), tovar);
}

TEST_F(Rights, eachKingCanPayForAPolicy) {
  Kingdom& kingdom = world.part<Kingdom>();
  // Empties the stock, so that the policy doesn't depend on anything put by before this reign.
  kingdom.stock = {};
  ASSERT_TRUE(march(*tovar, TROOP_STATE_OCCUPY, Kingdom::throne, 900));
  finish(*tovar);
  // Gives his alliance all hearts at once, where he would otherwise have to hold the throne for a
  // time; the poll below then makes him king.
  kingdom.hearts[allianceOf(*tovar)] = Kingdom::allHearts;
  setServerNow(serverNow() + minute);
  world.poll();
  EXPECT_TRUE(isGranted(*tovar, KINGDOM_NATIONAL_POLICY_PUBLISH, {{"defId", 1}}));
  EXPECT_EQ(kingdom.history.size(), 2u);
  EXPECT_TRUE(isGranted(*tovar, KINGDOM_CHANGE_MOTTO, {{"kingWorlds", "Bread for all"}}));
  setServerNow(kingdom.reignEnds);
  world.poll();
  ASSERT_FALSE(kingdom.king());
  EXPECT_EQ(kingdom.told()["xy"].text(), "") << "his words go with him";
}

TEST_F(Rights, nobodyFillsTheLetterBoxOfSomebodyElse) {
  const std::string text(5000, '\1');  // six times as long in a message
  // Each letter takes 5000 * 6 = 30,000 characters in a message, so a hundred from one lord make
  // three million. Three such lords would be beyond the limit if every letter were kept and told.
  for (Lord* one : world.lords)
    for (int i = 0; i < 100 && one != &player; ++i)
      isGranted(*one, CHAT_MAIL, {{"name", player.name}, {"content", text}});
  size_t told = 0;
  player.link = [&told](const Message& message) { told += toJson(message).size(); };
  player.hear({ROLE_MAIL_INFO, Value::table({{"type", 1}})});
  constexpr size_t mostUnread = 8 << 20;  // or he is hung up on
  // The lower bound shows that letters do arrive; a box that is simply empty would pass the upper
  // one.
  EXPECT_GT(told, text.size());
  EXPECT_LT(told, mostUnread);
}

/// However many there are, whoever looks for an alliance is not told too much at once.
TEST_F(Rights, noticesAreForMembers) {
  Alliance& own = *world.part<Alliances>().of(*tovar);
  own.notice = "To the bridge at dawn";
  std::string told;
  // Collects everything the lord is told in answer to one question and looks for the notice in it.
  // The text stays in told, so a test can search it for more.
  const auto asks = [&](Lord& one, MsgType what) {
    told.clear();
    one.link = [&told](const Message& message) { told += toJson(message); };
    one.hear({what, Value::table()});
    return told.find(own.notice) != told.npos;
  };
  EXPECT_FALSE(asks(player, FAMILY_LIST));
  // His answer does list the alliance, so the notice is missing because it was left out and not
  // because he heard nothing.
  EXPECT_NE(told.find(own.name), told.npos);
  EXPECT_TRUE(asks(*tovar, FAMILY_INIT));
}

TEST_F(Rights, nobodyAttacksAnAllyWhomHeWillHaveLeftByThen) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  // Takes away the shield, so that the refusal comes from the alliance they share.
  land().cities.at(tovar->uid).shieldUntil = 0;
  for (const int64_t status : {TROOP_STATE_ATTACK, TROOP_STATE_RALLY_WAIT})
    EXPECT_FALSE(march(player, status, homeOf(*tovar), 100));
}

TEST_F(Rights, anAllianceHasOneLeaderWhoeverLeavesIt) {
  Alliances& alliances = world.part<Alliances>();
  Alliance& own = *alliances.of(*tovar);
  alliances.join(player, own);
  Lord& heir = *alliances.members(own).back();
  ASSERT_NE(&heir, &player);
  ASSERT_TRUE(isGranted(*tovar, FAMILY_SET_DEGREE, {{"uid", heir.uid}, {"degree", LEADER}}));
  ASSERT_TRUE(isGranted(*tovar, FAMILY_MEMBER_ESC, {}));
  EXPECT_EQ(rankOf(heir), LEADER);
  // Gives the world a chance to name a leader by itself, which must not add a second one to the
  // heir whom Tovar chose.
  setServerNow(serverNow() + minute);
  world.poll();
  EXPECT_EQ(std::ranges::count(alliances.members(own), LEADER, [](Lord* one) { return rankOf(*one); }), 1);
}

TEST_F(Rights, aLeaderReadsWhyHeIsRefused) {
  std::string why;
  tovar->link = [&](const Message& told) {
    if (told.t == ERROR_ALERT) why = told.c["alert"].toText();
  };
  auto& alliances = world.part<Alliances>();
  // Appoints one member after another until there is no place left; the alert that remains is the
  // one for an office already taken.
  for (const Lord* one : alliances.members(*alliances.of(*tovar)))
    if (one != tovar) isGranted(*tovar, FAMILY_SET_DEGREE, {{"uid", one->uid}, {"degree", VICE_CHIEF}});
  EXPECT_EQ(why, "THE_DEGREE_HAVE_PERSON");
  isGranted(*tovar, FAMILY_REQUEST, {{"uid", vilgard->uid}});
  EXPECT_EQ(why, "HAVE_FAMILY");
  for (const MsgType order : {FAMILY_KICK, FAMILY_SET_DEGREE}) {  // he has left a moment ago
    why.clear();
    isGranted(*tovar, order, {{"uid", player.uid}, {"degree", OFFICER}});
    EXPECT_EQ(why, "FAMILY_NOT_IN") << msgName(order);
  }
  why.clear();
  ASSERT_TRUE(isGranted(player, FAMILY_APPLY, {{"uid", allianceOf(*tovar)}}));
  // His application is still waiting when he joins the others, so accepting it comes too late.
  alliances.join(player, *alliances.of(*vilgard));
  isGranted(*tovar, FAMILY_APPLY_INVITE, {{"uid", player.uid}, {"RefuseAggree", 1}});
  EXPECT_EQ(why, "REQUEST_END");
}

TEST_F(Rights, whoInvitesAllPaysWhereSomebodyIsLeftToInvite) {
  tovar->give({{GEMS, 1000}});
  ASSERT_TRUE(isGranted(*tovar, FAMILY_INVITE_ALL, {}));
  const int64_t gems = tovar->owned(GEMS);
  // Everybody has been invited by the first order, so the second finds nobody and must cost
  // nothing.
  EXPECT_FALSE(isGranted(*tovar, FAMILY_INVITE_ALL, {}));
  EXPECT_EQ(tovar->owned(GEMS), gems);
}

TEST_F(Rights, whoSignsInHearsOnceWhichFieldsAreFull) {
  constexpr int64_t farm = 20002;
  setServerNow(serverNow() + 12 * hour);
  world.poll();
  ++player.workers[farm];  // it yields more from now on
  int told = 0;
  // Set after the poll, so what was told while the fields filled up isn't counted, just what comes
  // with signing in.
  player.link = [&](const Message& message) { told += message.t == MSG_CITY_RESOURCE_CAPACITY_MAX; };
  player.signIn();
  EXPECT_EQ(told, 1);
}

/// Helping others at the town centre asks once more for its own work.
TEST_F(Rights, whoHasAskedForHelpIsNotToldOff) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  constexpr int64_t farm = 20002;
  ASSERT_TRUE(isGranted(player, CITY_BUILDING_UPLEVEL, {{"index", farm}, {"farmer", 8}}));
  // The second request adds nothing, but it must be granted like the first.
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(isGranted(player, FAMILY_HELP, {{"index", farm}}));
  Value asked;  // his game doesn't offer it again
  player.link = [&](const Message& told) {
    if (told.t == BULID_ID_LIST) asked = told.c["list"];
  };
  player.signIn();
  EXPECT_EQ(toJson(asked), toJson(Value::list({farm})));
}

TEST_F(Rights, whatAMemberStudiesStaysWithTheAlliance) {
  constexpr int64_t techid = 51, level = 5101;
  Alliance& own = *world.part<Alliances>().of(*tovar);
  world.part<Alliances>().join(player, own);
  world.part<Alliances>().appoint(player, VICE_CHIEF);
  own.techs[techid] = {.id = level, .point = row("tech_family", level)["point"].toInt()};
  ASSERT_TRUE(isGranted(player, FAMILY_TECH_UPDATING, {{"techId", techid}}));
  ASSERT_TRUE(isGranted(player, FAMILY_MEMBER_ESC, {}));
  // The member has left, yet his study is still running, so it can't be started a second time.
  EXPECT_FALSE(isGranted(*tovar, FAMILY_TECH_UPDATING, {{"techId", techid}}));  // it goes on
  // Finishing the jobs of the one who left changes nothing: the research has passed to Tovar, and
  // it is complete when his jobs are finished.
  finish(player);
  EXPECT_FALSE(own.techs[techid].active);
  finish(*tovar);
  EXPECT_TRUE(own.techs[techid].active);
}

/// Whoever calls a rally, or is alone in it.
TEST_F(Rights, monstersAreAsHardToGetAtForAll) {
  constexpr Tile meadow{613, 487};
  constexpr int64_t guardian = 8;
  land().put(meadow, {.monster = guardian, .left = 24'000, .until = serverNow() + hour});
  const int64_t stamina = player.owned(STAMINA);
  ASSERT_TRUE(march(player, TROOP_STATE_RALLY_WAIT, meadow, 100));
  EXPECT_LT(player.owned(STAMINA), stamina);
  // Takes away the altar, the one thing that differs from the rally granted above; without it he
  // can't call another.
  std::erase_if(player.buildings, [&](const auto& one) { return one.first == player.plotOf("altar"); });
  EXPECT_FALSE(march(player, TROOP_STATE_RALLY_WAIT, meadow, 100));
}

TEST_F(Rights, whoGuardsACityGoesHomeWhenItMoves) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  ASSERT_TRUE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), 100));
  const int64_t guard = lastMarch();
  finish(player);
  // The first guard has arrived and this one is still marching; when the city moves, both have to
  // turn home.
  ASSERT_TRUE(march(player, TROOP_STATE_REINFORCE, homeOf(*tovar), 100));
  const int64_t late = lastMarch();
  marches().moveCity(*tovar, land().siteNear({700, 700}));
  EXPECT_EQ(marches().all.at(guard).status, TROOP_STATE_RETURN);
  EXPECT_EQ(marches().all.at(late).status, TROOP_STATE_RETURN);
}

TEST_F(Rights, anAllianceHoldsOnlyAsManyFortsAsItHasRoomFor) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  const auto all = rows("fortdata").items();
  const Tile last = Land::fortTile(all.back());
  land().take(last, nullptr);
  // Checks for room before each fort and so stops at the limit of the alliance. The last fort has
  // been made free beforehand, to be the one it has no room for.
  for (const Value& fort : all)
    if (land().hasRoomFor(last, allianceOf(player))) land().take(Land::fortTile(fort), &player);
  // Wins or not, the army is brought home again; what is returned is whether the fort has an owner
  // afterwards.
  const auto isTaken = [&] {
    EXPECT_TRUE(march(player, TROOP_STATE_ATTACK, last, 5000));
    finish(player);
    finish(player);
    return land().forts.contains(last);
  };
  EXPECT_FALSE(isTaken());
  land().take(Land::fortTile(all.front()), nullptr);
  EXPECT_TRUE(isTaken());
}

TEST_F(Rights, whoSignsInHearsWhoMarchesAgainstHim) {
  land().cities.at(player.uid).shieldUntil = 0;
  ASSERT_TRUE(march(*vilgard, TROOP_STATE_ATTACK, homeOf(player), 100));
  int warnings = 0;
  player.link = [&](const Message& message) { warnings += message.t == ROLE_BE_ATTACK_ALERT; };
  player.signIn();
  EXPECT_EQ(warnings, 1);
  // The attack is over, so signing in once more must add no warning to the first.
  finish(*vilgard);
  player.signIn();
  EXPECT_EQ(warnings, 1);
  player.link = {};
}

TEST_F(Rights, whoStandsOnLandThatIsLostGoesHome) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  const Tile city = homeOf(*vilgard), tile{city.x - 2, city.y};
  land().give(tile, tovar);
  land().cities.at(tovar->uid).shieldUntil = 0;
  // One soldier can't hold the land against the full army that follows, so it is sure to change
  // hands.
  ASSERT_TRUE(march(player, TROOP_STATE_STATION, tile, 1));
  const int64_t guard = lastMarch();
  finish(player);
  ASSERT_TRUE(march(*vilgard, TROOP_STATE_ATTACK, tile, vilgard->marchSize()));
  finish(*vilgard);
  ASSERT_EQ(land().at(tile)->owner, vilgard);
  EXPECT_EQ(marches().all.at(guard).status, TROOP_STATE_RETURN);
}

TEST_F(Rights, whoStandsOnLandThatItsOwnerGivesUpGoesHome) {
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  const Tile city = homeOf(*vilgard), tile{city.x - 2, city.y}, fort{600, 450};
  land().give(tile, tovar);
  std::vector<int64_t> guards;
  for (const Tile place : {tile, fort}) {
    ASSERT_TRUE(march(player, TROOP_STATE_STATION, place, 1));
    guards.push_back(lastMarch());
  }
  finish(player);
  for (const int64_t guard : guards) ASSERT_EQ(marches().all.at(guard).status, TROOP_STATE_STATIONED);

  ASSERT_TRUE(isGranted(*tovar, WORLD_MAP_DROP_POINT, {{"x", tile.x}, {"y", tile.y}}));
  finish(*tovar);
  EXPECT_EQ(marches().all.at(guards[0]).status, TROOP_STATE_RETURN);
  // Giving up the field concerns its own guard alone; the one in the fort stays until the fort is
  // given up as well.
  EXPECT_EQ(marches().all.at(guards[1]).status, TROOP_STATE_STATIONED);
  ASSERT_TRUE(isGranted(*tovar, WORLD_FORTRESS_GIVEUP, {{"x", fort.x}, {"y", fort.y}}));
  setServerNow(serverNow() + hour);
  world.poll();
  EXPECT_EQ(marches().all.at(guards[1]).status, TROOP_STATE_RETURN);
}

TEST_F(Rights, whoLeavesAnAllianceWaitsBeforeHeJoinsAnother) {
  const auto founds = [this](const char* name) { return isGranted(player, FAMILY_CREATE, {{"name", name}}); };
  ASSERT_TRUE(founds("Wanderers"));
  ASSERT_TRUE(isGranted(player, FAMILY_MEMBER_ESC, {}));
  EXPECT_FALSE(founds("Settlers"));
  // Nine of the thirty minutes that he has to wait are over, which is why the alert below names
  // 21.
  setServerNow(serverNow() + 9 * minute);
  std::string reason;
  player.link = [&](const Message& message) {
    if (message.t == ERROR_ALERT) reason = message.c["content"][0].toText();
  };
  EXPECT_FALSE(isGranted(player, FAMILY_APPLY, {{"uid", allianceOf(*tovar)}}));
  EXPECT_EQ(reason, "tid94656@21");  // minutes that are left
  player.link = {};
  setServerNow(serverNow() + hour);
  EXPECT_TRUE(founds("Settlers"));
}

TEST_F(Rights, barbariansComeWhenAMemberAsksAndEachAwakesTheNext) {
  constexpr int64_t barbarians = 100, asks = 1, third = 3, thirdChief = 103;
  world.part<Alliances>().join(player, *world.part<Alliances>().of(*tovar));
  Value view;
  player.link = [&](const Message& message) {
    if (message.t == ACTIVITY_INIT_VIEW) view = message.c;
  };
  // The comma sends the question first and then returns the view that the answer has just filled.
  const auto look = [&] { return isGranted(player, ACTIVITY_INIT_VIEW, {{"id", barbarians}}), view; };
  EXPECT_EQ(look()["unlock"].size(), 3u);
  EXPECT_FALSE(isGranted(*tovar, ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS, {{"id", third + 1}}));
  // Twice the same alliance and then another: the barbarians must come again after the earlier
  // ones are gone, and for each alliance on its own.
  for (const Lord* leader : {tovar, tovar, vilgard}) {
    world.part<Alliances>().leave(player);
    world.part<Alliances>().join(player, *world.part<Alliances>().of(*leader));
    isGranted(player, ACTIVITY_UPDATE_DETAIL,
              {{"activityId", barbarians}, {"defid", third}, {"typeid", asks}});
    setServerNow(serverNow() + minute);
    world.poll();
    EXPECT_EQ(look()["bossId"].toInt(), thirdChief);
    // Clears away the chief who has come, so that the next round can't find the old one.
    land().put({int(view["x"].toInt()), int(view["y"].toInt())}, {});
  }
  player.did({Deed::beaten, thirdChief});
  EXPECT_EQ(look()["unlock"].size(), 4u);
  player.link = {};
}

TEST_F(Rights, guardsDefendTheCityAndOthersTakeTheirPlaces) {
  constexpr int64_t champions = 104, posts = 400;
  const Tile home = homeOf(player);
  // Posts 400 of 1000 champions as guards, lets Vilgard attack and returns how many guards are
  // left. With fillsUp, those at home take the places of the fallen, so 400 remain as long as
  // there are enough of them.
  const auto attackedGuards = [&](bool fillsUp) {
    player.soldiers = {{champions, 1000}};
    player.guards.clear();
    const Value army = Value::list({Value::table({{"id", champions}, {"num", posts}})});
    EXPECT_TRUE(isGranted(player, MSG_GUARD_ARMY_DP, {{"auto", fillsUp}, {"army", army}}));
    // Guards and the rest at home fight as one army: 400 and 600 make 1000.
    EXPECT_EQ(sizeOf(marches().battleAt(home, TROOP_STATE_ATTACK).defenders[0].army), 1000);
    land().cities.at(player.uid).shieldUntil = 0;
    EXPECT_TRUE(march(*vilgard, TROOP_STATE_ATTACK, home, vilgard->marchSize()));
    finish(*vilgard);
    finish(*vilgard);
    EXPECT_LT(player.soldiers[champions] + player.guards[champions], 1000);
    return player.guards[champions];
  };
  EXPECT_EQ(attackedGuards(true), posts);
  const int64_t left = attackedGuards(false);
  EXPECT_LT(left, posts);
  EXPECT_GT(left, 0);

  // Those who are away meanwhile do so once they are back.
  player.soldiers = {{champions, posts}};
  const Value army = Value::list({Value::table({{"id", champions}, {"num", posts}})});
  // All 400 stand guard, so nobody at home can step in. The 1000 sent out next are added by
  // march(), and they fill the gaps when they are back.
  ASSERT_TRUE(isGranted(player, MSG_GUARD_ARMY_DP, {{"auto", true}, {"army", army}}));
  ASSERT_TRUE(march(player, TROOP_STATE_ATTACK, {613, 488}, 1000));
  EXPECT_TRUE(march(*vilgard, TROOP_STATE_ATTACK, home, vilgard->marchSize()));
  finish(*vilgard);
  EXPECT_LT(player.guards[champions], posts);
  finish(player);
  finish(player);
  EXPECT_EQ(player.guards[champions], posts);

  Value seen;  // among all his soldiers
  player.link = [&seen](const Message& told) {
    if (told.t == CITY_ARMY_INFO) seen = told.c["guardArmy"];
  };
  player.hear({CITY_ARMY_INFO});
  EXPECT_EQ(seen[0]["num"].toInt(), posts);
}

/// Each says how it is won.
TEST_F(Rights, picturesOfALordAreWonFirst) {
  constexpr int64_t ofVip = 6, ofThrone = 8, ofWar = 9;
  const auto wears = [this](MsgType what, int64_t id) { return isGranted(player, what, {{"id", id}}); };
  // One level below what the picture needs, and then exactly that level, to catch a limit that is
  // off by one.
  player.vipLevel = 9;
  EXPECT_FALSE(wears(CHANGE_LORD_IMAGE, ofVip));
  player.vipLevel = 10;
  EXPECT_TRUE(wears(CHANGE_LORD_IMAGE, ofVip));
  EXPECT_FALSE(wears(CHANGE_LORD_IMAGE, ofThrone));
  player.did({Deed::enthroned});
  EXPECT_TRUE(wears(CHANGE_LORD_IMAGE, ofThrone));
  EXPECT_FALSE(wears(CHANGE_HEAD, ofWar));
  player.did({Deed::triumphed});
  EXPECT_TRUE(wears(CHANGE_HEAD, ofWar));
  EXPECT_FALSE(wears(CHANGE_HEAD, ofWar + 1));
}

TEST_F(Rights, aWatchtowerSeesOnlySoFar) {
  marches().moveCity(*tovar, land().siteNear({700, 488}));
  land().cities.at(player.uid).shieldUntil = 0;
  int warnings = 0;
  player.link = [&](const Message& message) { warnings += message.t == ROLE_BE_ATTACK_ALERT; };
  ASSERT_TRUE(march(*tovar, TROOP_STATE_ATTACK, homeOf(player), 100));
  player.signIn();
  EXPECT_EQ(warnings, 0);
  // Just before the army arrives it is near enough to be seen, while it was too far away when it
  // set out.
  setServerNow(marches().all.at(lastMarch()).until - 1000);
  world.poll();
  EXPECT_EQ(warnings, 1);
  player.link = {};
}

TEST_F(Rights, whoHasHeardOfARallyAgainstHimSeesItComeFromAfar) {
  marches().moveCity(*tovar, land().siteNear({700, 488}));
  land().cities.at(player.uid).shieldUntil = 0;
  int warnings = 0;
  int64_t arrives = 0;
  player.link = [&](const Message& message) {
    // Counts a warning up and its removal down, so 1 means that one is in force, even if it was
    // taken back and sent anew in between.
    warnings += int(message.t == ROLE_BE_ATTACK_ALERT) - int(message.t == ROLE_BE_ATTACK_ALERT_REMOVE);
    if (message.t == ROLE_BE_ATTACK_ALERT) arrives = serverNow() + message.c["countTime"].toInt();
  };
  ASSERT_TRUE(march(*tovar, TROOP_STATE_RALLY_WAIT, homeOf(player), 100));
  EXPECT_EQ(warnings, 1);
  const March& rally = marches().all.at(lastMarch());
  // Kept apart, since the next warning overwrites arrives. Both must name the same moment: the
  // first has to include the waiting as well as the way.
  const int64_t foretold = arrives;
  setServerNow(rally.until);
  world.poll();
  ASSERT_EQ(rally.status, TROOP_STATE_RALLY_JOINED);
  EXPECT_EQ(warnings, 1);
  EXPECT_EQ(arrives, foretold);
  player.link = {};
}

TEST_F(Rights, aCaravanBringsWhatTheMarketTells) {
  const auto goods = [this] { return player.owned(FOOD) + player.owned(WOOD) + player.owned(GOLD); };
  // Ends what is under way, so that nothing but the caravan adds to his goods between the two
  // counts.
  finish(player);
  const int64_t before = goods();
  ASSERT_TRUE(isGranted(player, GET_PACKAGE, {}));
  EXPECT_NEAR(double(goods() - before), player.building(player.plotOf("market"))["out2"].toNumber(), 1);
}

TEST_F(Rights, helpingHandsBuildForNothing) {
  constexpr int64_t hands = 1247, plot = 20002;
  player.give({{hands, 1}});
  const auto farm = std::ranges::find_if(rows("building").items(), [&](const Value& one) {
    return one["type"].text() == "food" && one["level"].toInt() == 3;
  });
  player.buildings[plot] = (*farm)["id"].toInt();
  ASSERT_TRUE(isGranted(player, USE_CITY_BUFF_ITEM, {{"id", hands}}));
  const int64_t wood = player.owned(WOOD);
  ASSERT_TRUE(isGranted(player, CITY_BUILDING_UPLEVEL, {{"index", plot}, {"farmer", 1}}));
  EXPECT_EQ(player.owned(WOOD), wood);
  // A plain poll() and not finish(): the farm must reach level 4 without any job being hurried.
  player.poll();
  EXPECT_EQ(player.building(plot)["level"].toInt(), 4);
}
