/*
 * Plays single features of a lord and compares the outcome with known numbers or with the game's
 * tables. Tests on the PracticeTest fixture sign in, send orders over a connection and read the
 * answers. The plain Lord tests build a World and a Lord themselves, call methods directly and
 * catch messages through lord.link. Where time matters, a test pushes the clock on and then lets
 * the game catch up, for example with poll or newDay. A link that is set after signIn hears
 * nothing of the sign-in, so what it catches comes from the steps under test.
 */
#include "practice/Activity.h"
#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/features/FortHeroes.h"
#include "practice/features/Items.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/formulas.h"
#include "tables/goods.h"
#include "tests/practice/PracticeTest.h"

TEST_F(PracticeTest, looksAreWornAndRaisedOnceTheyAreHis) {
  signIn();
  constexpr int mine = 1, notMine = 3;
  // Row ids carry the level in their last digit here: look 1 is worn as 110, and one star more
  // makes it 111.
  EXPECT_EQ(ask(build::MSG_ADORNMENT_EQUIPT(mine))["id"].toInt(), 110);  // the row of its level
  ask(build::MSG_SKIN_LEVEL_STAR(mine));
  EXPECT_EQ(hear(MsgType::MSG_ADORNMENT_UPDATE)["curr"].toInt(), 111);
  received.clear();
  // The same order is refused now and accepted below, so nothing but the item used in between can
  // make the difference.
  connection.send(build::MSG_ADORNMENT_EQUIPT(notMine));
  EXPECT_TRUE(hear(MsgType::ERROR_ALERT));
  received.clear();
  connection.send(build::ROLE_BACKPACK_USE(9007, 1));  // it lies in the bag
  EXPECT_EQ(hear(MsgType::MSG_ADORNMENT_UPDATE)["list"].size(), 3u);
  EXPECT_EQ(ask(build::MSG_ADORNMENT_EQUIPT(notMine))["id"].toInt(), 130);

  constexpr int forThreeDays = 2;
  ask(build::MSG_ADORNMENT_EQUIPT(forThreeDays));
  received.clear();
  // Three days are 259,200 seconds; the other 100 carry the clock safely past the end.
  server.order("pass", "259300");
  // The fallback of -1 tells a missing id from a real 0, which stands for no look at all.
  EXPECT_EQ(hear(MsgType::MSG_ADORNMENT_EQUIPT)["id"].toInt(-1), 0) << "the city wears it no longer";
}

TEST_F(PracticeTest, honourIsEarnedAndGivenBack) {
  signIn();
  constexpr int tech = 11, bronze = 959;
  const int64_t before = ask(build::MSG_CITY_HONOUR_TECH())["cu"].toInt();
  // The tech costs 8, and after the reset he is 2 below where he began, so 6 of the 8 have come
  // back. From 100, say, he goes to 92 and ends at 98.
  EXPECT_EQ(ask(build::MSG_CITY_HONOUR_TECH_UP_LEVEL(tech, bronze))["cu"].toInt(), before - 8);
  ask(build::MSG_CITY_HONOUR_TECH_RESET());
  const Value after = ask(build::MSG_CITY_HONOUR_TECH());
  EXPECT_EQ(after["cu"].toInt(), before - 2);
  EXPECT_EQ(after["totalHonour"].toInt(), 0);
}

TEST_F(PracticeTest, whatHeHasAchievedIsCelebrated) {
  signIn();
  constexpr int city = 1, firstFields = 20001;
  // Twelve hours let the fields fill up. The messages of that time are cleared before the harvest,
  // so that the notice heard below must come from it.
  server.order("pass", "43200");
  received.clear();
  // Harvests the plots 20001 to 20012. The notice is awaited only after the last of them, as it
  // depends on the sum and not on one field.
  for (int field = 0; field < 12; ++field) connection.send(build::CITY_GET_RESOURCE(firstFields + field));
  const Value news = hear(MsgType::MSG_ACHIEVENMENT_NOTICE);  // a million food
  EXPECT_EQ(news["type"].toInt(), 1);
  EXPECT_EQ(news["list"][0]["id"].toInt(), city);
}

TEST_F(PracticeTest, aNameIsTakenOnlyOnce) {
  signIn();
  // A lord of this world already bears the name Tovar, so the answer is an alert with its number
  // instead of a new name.
  EXPECT_EQ(ask(build::LORD_RENAME("Tovar"))["alertId"].toInt(), 407);
  EXPECT_TRUE(ask(build::LORD_RENAME("Freydis"))["name"].toBool());
}

// The steps build on each other: the ring can't be made until digging has brought the mask, and
// the good dig needs the spade. Changing the order would make the early refusal or the later
// successes meaningless.
TEST_F(PracticeTest, relicsAreDugUpMadeRaisedAndStudied) {
  signIn();
  constexpr int royalRing = 2365, ownedRing = 107, spade = 215, manual = 102, mask = 433, shard = 431,
                ridersBook = 701;
  // Old messages are cleared first, or an alert from an earlier order would count as a refusal of
  // this one.
  const auto refused = [this](const Message& order) {
    received.clear();
    connection.send(order);
    return bool(hear(MsgType::ERROR_ALERT));
  };
  EXPECT_TRUE(refused(build::BOOK_COMPOUND(royalRing, 1)));  // it takes one more mask
  EXPECT_GT(ask(build::MSG_ARCH_ITEM_SEARCH(mask, 612, 488))["list"].size(), 0u);
  // Sends 400 soldiers to dig twice beside the place searched before and returns how many kinds of
  // finds they report. Each "finish" ends one stage of the march, so two are needed before there
  // is a report.
  const auto dig = [this] {
    constexpr int64_t digs = 2;
    const Value army = Value::list({Value::table({{"id", 101}, {"num", 400}})});
    ask(build::WORLD_ARMY_DP(612, 488, 612, 489, TROOP_STATE_ARCH, army, 0, digs));
    for (int step = 0; step < 2; ++step) server.order("finish");  // it has come, it has dug
    return hear(MsgType::MSG_ARCH_INCOME_TIPS)["items"].size();
  };
  EXPECT_EQ(dig(), 1u);  // the rest lies too deep for bare hands
  connection.send(build::BOOK_EQUIP(spade, {}));
  // The change of equipment is awaited before the messages are cleared and the next army leaves,
  // so the second dig is sure to have the spade.
  hear(MsgType::ROLE_BOOK_ITEM_CHANGE);
  received.clear();
  EXPECT_EQ(dig(), 3u);
  EXPECT_EQ(ask(build::BOOK_COMPOUND(royalRing, 1))["id"].toInt(), royalRing);
  EXPECT_EQ(ask(build::BOOK_COMPOUND_LEVEL(ownedRing))["uid"].toInt(), ownedRing);
  EXPECT_TRUE(ask(build::BOOK_COMPOUND(ridersBook, 1))["bookTech"]["2"].toBool());  // their manual opens
  ask(build::MSG_BOOK_TECH_MENU());
  // Pays for the study with 20 shards. The answer names the next row of the manual, 103 after 102.
  const Value finds = Value::list({Value::table({{"bid", shard}, {"num", 20}})});
  EXPECT_EQ(ask(build::MSG_BOOK_TECH_UP_LEVL(manual, finds))["techId"].toInt(), manual + 1);
}

TEST_F(PracticeTest, theHeroesOfThePlanAreTheOnesHeWears) {
  signIn();
  constexpr int aldric = 100, itzel = 111;
  // The whole plan is compared as text, so a hero who lands in another place shows up as well as
  // one who is missing.
  const auto heroes = [&] { return ask(build::MSG_ARCH_HERO_EQUIP_PLAN(1))["data"].toText(); };
  const std::string before = heroes();
  connection.send(build::BOOK_EQUIP(itzel, 1));
  // The message is about the hero who leaves, not the one who arrives. A client that heard only of
  // the newcomer would show both in one place.
  EXPECT_EQ(hear(MsgType::ROLE_BOOK_ITEM_CHANGE)["iteminfo"]["uid"].toInt(), aldric);  // he makes room
  const Value now = ask(build::MSG_ARCH_HERO_EQUIP_PLAN(1))["data"];
  EXPECT_EQ(now[0].toInt(), itzel);
  // Places are counted from 1 in orders but from 0 in the list: the hero put into place 1 is read
  // as now[0]. Putting the old one back must restore the plan exactly.
  ask(build::MSG_CHANGE_ARCH_HERO_EQUIP_PLAN(1, 1, aldric));
  EXPECT_EQ(heroes(), before);
}

TEST_F(PracticeTest, othersLearnOnlyWhatTheCardOfALordShows) {
  signIn();
  std::set<std::string> fields;
  const Value card = ask(build::ROLE_VIEW_PLAYER_INFO(700003));
  for (const auto& [name, value] : card.fields()) fields.emplace(name);
  // Compares the complete set of names, so a field too many fails just like one too few. Whoever
  // adds a field to the card has to decide here that strangers may see it.
  EXPECT_EQ(fields, (std::set<std::string>{"degree", "familyName", "fightPower", "name", "uid"}));
}

TEST(Lord, losesNothingToRaidersFromHisVaultsAndStores) {
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  constexpr int64_t sealedFood = 1151, holds = 5'000, tooMuch = 10'000;
  // Fills him up to exactly 10,000 above what his stores protect. With room for 50,000 and 20,000
  // in hand he is given 40,000, which makes 60,000 and leaves 10,000 at risk.
  lord.give({{FOOD, lord.storeFor(FOOD) + tooMuch - lord.owned(FOOD)}});
  EXPECT_EQ(lord.atRisk(FOOD), tooMuch);
  // The item's 5,000 go into the vault, so what raiders can take stays at 10,000.
  applyItems(lord, sealedFood, 1);
  EXPECT_EQ(lord.vaults.at(FOOD), holds);
  EXPECT_EQ(lord.atRisk(FOOD), tooMuch);
  // Leaves him 100 food in all. The vault held 5,000 but can't hold more than he owns, so it must
  // shrink to 100.
  ASSERT_TRUE(lord.pay({{FOOD, lord.owned(FOOD) - 100}}));
  EXPECT_EQ(lord.vaults.at(FOOD), 100);
  constexpr int64_t centre = 4001, highest = 10130;
  // Sets the row of the town centre directly, without building: 10130 is level 30 above the empty
  // row 10100.
  lord.buildings[centre] = highest;
  EXPECT_GT(lord.storeFor(FOOD), 1'000'000);
}

// Guards the tables against a dead end: a price above the storage of the level that unlocks it
// could never be saved up. It goes through buildings and technologies alike.
TEST(Lord, hasRoomForWhateverHisTownCentreLetsHimBuildAndStudy) {
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  constexpr int64_t centre = 4001, none = 10'100;
  for (const char* kind : {"building", "tech_update"})
    for (const Value& one : rows(kind).items()) {
      const std::vector<int64_t> needed = numbersOf(one["buildLevel"]);
      // Skips rows of other countries, since the lord is of country 1, and rows that need no
      // building and so give no level to test.
      if (one["countryId"].toInt() != 1 || needed.empty()) continue;
      // Takes the level of the first building that the row needs as that of his town centre. If
      // level 12 is needed, the centre becomes 10112 and its storage is measured against the
      // price.
      lord.buildings[centre] = none + row("building", needed[0])["level"].toInt();
      for (const auto& [id, price] : costOf(one))
        EXPECT_GE(lord.storeFor(id), price) << one["name"].toText() << ' ' << one["level"].toText();
    }
}

// A balance check on the tables alone, with no lord: at four stages of the town centre, food, wood
// and stone for its next level should take similar times to gather.
TEST(Lord, waitsAboutAsLongForEachGoodThatHisFieldsBring) {
  constexpr int64_t firstCulture = 10'000, centre = 100, farm = 300, lumberCamp = 400, quarry = 500;
  // Visits 10010, 10015, 10020 and 10025. Added to a building's own number they give its row, so
  // the centre of the first stage is 10110 and the farm 10310.
  for (int64_t level = firstCulture + 10; level < firstCulture + 30; level += 5) {
    const Value &own = row("building", centre + level), &next = row("building", own["nextlvid"].toInt());
    Bonuses allowed;
    allowed.addAll(own["ext"]);
    std::vector<double> hours;
    for (const auto& [good, kind] : {std::pair{"food", farm}, {"wood", lumberCamp}, {"stone", quarry}}) {
      const Value& field = row("building", kind + level);
      // Price of the next level, divided by the fields allowed and by what one fully manned field
      // yields. A price of 60,000 with 5 fields of 2,000 an hour gives 6 hours.
      hours.push_back(next[good].toNumber() / allowed[field["type"].text()] /
                      double(outputOf(field, field["inmaxfarmer"].toNumber())));
    }
    // The longest wait must stay below twice the shortest: 3, 4 and 5 hours pass, 3, 4 and 6
    // don't.
    EXPECT_LT(std::ranges::max(hours), 2 * std::ranges::min(hours)) << own["level"].toText();
  }
}

TEST(Lord, knowsWhatHeCanSpendInTheShopOfTheAllianceWhereverItComesFrom) {
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  Value told;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::FAMILY_TECH_GIVEN) told = message.c;
  };
  // A gift from outside the alliance's own technologies must still send the message, and with his
  // whole stock, not with the 5 that were added.
  lord.give({{CONTRIBUTION, 5}});
  EXPECT_EQ(told["gongxian"].toInt(), lord.owned(CONTRIBUTION));
}

TEST(Lord, isOfferedTaxesEachMorning) {
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  Value told;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::CITY_TAX_INFO) told = message.c;
  };
  lord.vigour = 0;
  // The offer has to come unasked with the new day, as no order for it is given here.
  lord.newDay();
  EXPECT_GT(told["quickTimes"].toInt(), 0);
}

TEST(Lord, keepsHisVigourForTwoMoreDays) {
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  Value told;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::ACTIVITY_VIGOUR_INFO) told = message.c;
  };
  // Asks for the list anew and returns the vigour of each day in the order sent. The answer
  // arrives through link before hear returns, so told is up to date when it is read.
  const auto days = [&] {
    lord.hear(build::ACTIVITY_VIGOUR_INFO());
    std::vector<int64_t> all;
    for (const Value& entry : told["list"].items()) all.push_back(entry["value"].toInt());
    return all;
  };
  constexpr int64_t each = Lord::vigourOfADay;
  for (int i = 0; i < 3; ++i) lord.newDay();
  // The day of the sign-in and three more make four entries. The list still shows the fourth, but
  // it no longer counts, so he can spend only three days' worth.
  EXPECT_EQ(days(), (std::vector{each, each, each, each}));  // the last of them is gone
  EXPECT_EQ(lord.vigour, 3 * each);
  // Spends one whole day and 50 of the next. If a day gave 200, the entries that still count would
  // go from 200, 200, 200 to 200, 150, 0, and the second is the one checked.
  lord.vigour -= each + 50;
  EXPECT_EQ(days()[1], each - 50);  // the oldest goes first
}

TEST(Lord, hasThePrivilegesOfHisVipLevelAsLongAsItsTimeLasts) {
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}, {"vipLevel", 4}}));
  lord.signIn();
  Value told;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::ROLE_VIP_UPDATE) told = message.c;
  };
  const double before = lord.property("Carry");
  // Goes to the very moment of the end, which must already count as over. The poll then has to
  // send the update by itself, with 0 for the time left.
  setServerNow(lord.vipUntil);
  lord.poll();
  EXPECT_LT(lord.property("Carry"), before);
  EXPECT_EQ(told["vipTime"].toInt(-1), 0);
}

/// As the window of the cards says, the trials of a hero win his card; with the first one come skills.
TEST(Lord, winsTheCardOfAHeroWhomHeKnowsWell) {
  using enum MsgType;
  World world(1);
  Lord lord(world, "newcomer", 1);
  std::map<MsgType, Value> told;
  // Keeps the latest message of each type, so an answer can be read after others have come in
  // between.
  lord.link = [&](const Message& message) { told[message.t] = message.c; };
  const auto order = [&](MsgType type, std::initializer_list<Value::Field> content = {}) {
    lord.hear({type, Value::table(content)});
  };
  // This lord is made without a country, so he has to choose one before the rest can be played.
  order(AUTH_SELECT_COUNTRY, {{"id", 1}});
  order(WORLD_FORT_HERO_IDENTIFY_LIST);
  EXPECT_EQ(told[WORLD_FORT_HERO_IDENTIFY_LIST]["list"].size(), 0u);
  constexpr int64_t easy = 3, card = 301;  // his first rank is enough
  world.part<Alliances>().found(lord, "Oakheart");
  for (const Value& fort : rows("fortdata").items()) {
    if (fort["herotype"].toInt() != easy) continue;
    const Tile at = Land::fortTile(fort);
    // Hands him the fort directly instead of marching there. He then opens the trial and fights
    // it, and this is repeated for each fort with this type of hero.
    world.part<Land>().take(at, &lord);
    order(WORLD_FORT_HERO_OPEN, {{"x", at.x}, {"y", at.y}});
    fightTrial(lord, at, 1000);
  }
  order(WORLD_FORT_HERO_IDENTIFY_LIST);
  EXPECT_EQ(told[WORLD_FORT_HERO_IDENTIFY_LIST]["list"][0]["herobookId"].toInt(), card);
  order(WORLD_FORT_HERO_ACTIVITION, {{"heroBookId", card}});
  // Using the card is what opens the skills. ROLE_INFO must repeat the same flag at the end, so
  // that it doesn't depend on having heard this message.
  EXPECT_EQ(told[WORLD_FORT_HERO_OPEN_SKILL]["hss"].toInt(), 1);
  constexpr int64_t skill = 31;
  order(WORLD_FORT_HERO_USE_SKILL, {{"id", skill}});
  EXPECT_EQ(told[WORLD_FORT_HERO_BUFF]["list"][0]["id"].toInt(), skill);
  order(ROLE_INFO);
  EXPECT_EQ(told[ROLE_INFO]["hss"].toInt(), 1);
}

// Finishing an order early must also drop its timer, or that timer would later finish the next
// order in the same workshop.
TEST_F(PracticeTest, eachOrderOfTheWorkshopTakesItsOwnTime) {
  signIn();
  constexpr int64_t fittings = 1, seconds = 1800, running = 1;
  ask(build::MSG_SHIP_REFIT_FACTORY_ORDER());
  // Returns the status of the first order in the list after the message has been handled. The last
  // call uses it with a plain request, just to look.
  const auto order = [this](const Message& message) {
    received.clear();
    connection.send(message);
    return hear(MsgType::MSG_SHIP_REFIT_FACTORY_ORDER)["list"][0]["status"].toInt();
  };
  order(build::MSG_SHIP_REFIT_FACTORY_ORDER_START(fittings));
  // Stops 60 seconds before the first order would end by itself.
  server.order("pass", std::to_string(seconds - 60));
  order(build::MSG_SHIP_REFIT_FACTORY_ORDER_QUICK(fittings));
  order(build::MSG_SHIP_REFIT_FACTORY_ORDER_COMPLETE(fittings));
  order(build::MSG_SHIP_REFIT_FACTORY_ORDER_START(fittings));
  // The clock is now at 1,740 + 120 = 1,860 seconds, past the 1,800 of the first order, while the
  // second has run for only 120 and must still be going.
  server.order("pass", "120");  // the first one would be finished now
  EXPECT_EQ(order(build::MSG_SHIP_REFIT_FACTORY_ORDER()), running);
}

/// Each building has technologies of its own: the number behind "tech:" in its row.
TEST(Lord, studiesInEveryBuildingThatHasTechnologies) {
  constexpr int64_t academy = 4004, smithy = 3004, castle = 4002, tower = 1001, barracks = 3001;
  // The rows that don't fit ask for a technology in a building that isn't its own; the same smithy
  // takes 601 but not 502.
  constexpr struct {
    int64_t plot, tech, level;
    bool fits;
  } studies[] = {{academy, 501, 7, true},  {smithy, 601, 5, true},   {castle, 701, 1, true},
                 {tower, 22001, 1, true},  {academy, 602, 4, false}, {smithy, 502, 6, false},
                 {barracks, 502, 6, false}};
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  // More than enough of each good, so that a refusal can't be blamed on the price.
  lord.give({{FOOD, 90'000'000}, {WOOD, 90'000'000}, {STONE, 90'000'000}, {GOLD, 90'000'000}});
  for (const auto& [plot, tech, level, fits] : studies) {
    lord.hear(build::CITY_TECH_UPLEVEL(tech, level, plot, 0));
    EXPECT_EQ(lord.jobOn(plot) != nullptr, fits) << tech << " at " << plot;
    // Ends the study and books it before the next row. A job left over at the academy would
    // otherwise look as if the 602 refused there had been accepted.
    lord.finishJobs();
    lord.poll();
  }
}

TEST(Lord, comesOnInATrialByWhatEndsWhileNobodyPlays) {
  // Which trial runs depends on the date, so the day is fixed.
  setServerNow(20'000 * day);
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  setServerNow(serverNow() + 2 * day);
  lord.newDay();  // on which the trial of wisdom begins
  lord.did({.kind = Deed::researched, .seconds = 3600});
  // Research counts by the minute: 3,600 seconds make 60 points.
  EXPECT_EQ(runningFor(lord, ACTIVITY_ID_HOLY_LAND_TRAIN)->view()["sc"].toInt(), 60);
}

TEST(Lord, claimsATaskOnEachDayThatHasIt) {
  setServerNow(20'000 * day);
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  // After two new days he is on day 3, so the days with index 0 and 2 are both open to him.
  for (int i = 0; i < 2; ++i) {
    setServerNow(serverNow() + day);
    lord.newDay();
  }
  lord.did({Deed::scouted});
  const auto busyDays = runningFor(lord, ACTIVITY_ID_DAY_ACTIVE);
  // One claim has to mark the same task on both days, although it stands in a different place on
  // each.
  busyDays->obey(Value::table({{"defid", 4}}));  // the first task of day 1, and the fifth of day 3
  const Value days = busyDays->view()["list"];
  constexpr int claimed = 2;
  EXPECT_EQ(days[0]["list"][0]["status"].toInt(), claimed);
  EXPECT_EQ(days[2]["list"][4]["status"].toInt(), claimed);
}

TEST(Lord, losesNoTimeOfASpeedUpThatIsLongerThanOneSoldierTakes) {
  constexpr int64_t barracks = 3001, militia = 101, fiveMinutes = 102;
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  lord.signIn();
  lord.give(
      {{FOOD, 90'000'000}, {WOOD, 90'000'000}, {STONE, 90'000'000}, {GOLD, 90'000'000}, {fiveMinutes, 1}});
  // Time left for the whole batch in milliseconds: the rest of the present soldier and the full
  // time of those after him. With 2,000 left, 5,000 for each and 10 soldiers, that is 2,000 + 9 *
  // 5,000 = 47,000.
  const auto left = [&] {
    lord.poll();
    const Lord::Job& job = *lord.jobOn(barracks);
    return job.left() + (job.content["num"].toInt() - 1) * job.time;
  };
  lord.hear(build::CITY_P_SOLDIER(militia, 200, barracks));
  const int64_t before = left();
  // The batch must outlast the speed-up, or the job would be gone when left() reads it again.
  ASSERT_GT(before, 400'000);
  lord.hear(build::CITY_QUICK_ITEM(barracks, fiveMinutes, 1, {}));
  // The five minutes run over many soldiers. If what the first one doesn't need were lost, the
  // difference would be only his own few seconds.
  EXPECT_NEAR(double(before - left()), 300'000, 1'000);
}

TEST(Lord, takesTheCrewOfHisShipToTheMines) {
  setServerNow(1'800'000'000'000);
  World world(1);
  Lord lord(world, "somebody", 1, Value::table({{"country", 1}}));
  std::vector<MsgType> told;
  lord.link = [&](const Message& message) { told.push_back(message.t); };
  lord.signIn();
  constexpr int category = 1, mine = 0, ship = 2, archers = 201;
  lord.hear(build::ACTIVITY_DIGORE_JOIN(category, true));
  setServerNow(serverNow() + 30 * minute);
  world.poll();
  // Exactly as many as can march with the ship's bonus, which is more than he can lead without it.
  const auto most = lord.marchSize() + int64_t(lord.warships.at(ship).bonus("BingliAdd"));
  ASSERT_GT(most, lord.marchSize());
  lord.addSoldiers(archers, most);
  const Value army = Value::list({Value::table({{"id", archers}, {"num", most}})});
  // The same army is sent without the ship and then with it. The refusal has to come first, as it
  // leaves the soldiers at home for the second try.
  for (const int along : {0, ship}) {
    told.clear();
    lord.hear(build::ACTIVITY_DIGORE_EXPED(category, mine, army, along));
    EXPECT_EQ(std::ranges::count(told, MsgType::ACTIVITY_DIGORE_ARMY_UPDATE), along ? 1 : 0);
  }
}

TEST(Lord, winsAPlaceInTheHarbourAgainstTheShipThatDefendsIt) {
  using enum MsgType;
  setServerNow(1'800'000'000'000);
  World world(1);
  struct Player {
    Lord lord;
    std::map<MsgType, Value> told;
    // The link captures this, so a Player must stay where it was built and not be copied or moved.
    Player(World& world, std::string name, int64_t uid)
        : lord(world, std::move(name), uid, Value::table({{"country", 1}})) {
      lord.link = [this](const Message& message) { told[message.t] = message.c; };
      lord.signIn();
    }
    Value ask(const Message& order, MsgType answer) {
      // Forgets earlier messages, so that an order without an answer gives an empty value and not
      // an old one.
      told.clear();
      lord.hear(order);
      return told[answer];
    }
    std::vector<std::string> mails(int64_t kind, const char* field) {
      std::vector<std::string> found;
      for (const Value& mail : ask(build::ROLE_MAIL_INFO(kind, 0), ROLE_MAIL_INFO)["list"].items())
        found.push_back(mail[field].toText());
      return found;
    }
  } first(world, "first", 1), second(world, "second", 2);
  constexpr int64_t best = 16, ship = 1, letters = 2, duels = 10;
  const int64_t place =
      first.ask(build::MSG_SHIP_REFIT_ENTER_PVP(), MSG_SHIP_REFIT_ENTER_PVP)["myRank"].toInt();
  // Gives each ship of the second lord the highest level: type 2 becomes 216.
  for (auto& [type, one] : second.lord.warships) one.defId = 100 * type + best;
  for (const auto& [type, defender] : first.lord.warships) {
    first.lord.hear(build::MSG_SHIP_REFIT_SET_DEF(defender.defId));
    const Value rivals = second.ask(build::MSG_SHIP_REFIT_ENTER_PVP(), MSG_SHIP_REFIT_ENTER_PVP)["list"];
    // The sixth entry is the first lord at his own rank, and it must show the ship he has just
    // chosen.
    EXPECT_EQ(rivals[5]["rank"].toInt(), place);
    EXPECT_EQ(rivals[5]["defid"].toInt(), defender.defId);
  }
  // Defends with a ship of level 1 against ships of level 16, so that the outcome of the duel is
  // certain.
  first.lord.hear(build::MSG_SHIP_REFIT_SET_DEF(100 * ship + 1));
  EXPECT_TRUE(
      second.ask(build::MSG_SHIP_REFIT_PVP_BATTLE(place), MSG_SHIP_REFIT_PVP_BATTLE)["isWin"].toBool());
  EXPECT_EQ(first.mails(duels, "uid").size(), 1u);
  for (int duel = 0; duel < 5; ++duel) {
    // The list is fetched before each duel, since a win can change his rank and with it his
    // rivals. Four duels go to the head of the list and the last one to its fourth entry.
    const Value rivals = second.ask(build::MSG_SHIP_REFIT_ENTER_PVP(), MSG_SHIP_REFIT_ENTER_PVP)["list"];
    second.lord.hear(build::MSG_SHIP_REFIT_PVP_BATTLE(rivals[duel < 4 ? 0 : 3]["rank"]));
  }
  const Value rivals = second.ask(build::MSG_SHIP_REFIT_ENTER_PVP(), MSG_SHIP_REFIT_ENTER_PVP)["list"];
  EXPECT_TRUE(std::ranges::is_sorted(rivals.items(), {}, [](const Value& one) {
    return one["rank"].toInt();
  })) << "also those behind him";
  // The prizes come by mail at the change of the day, so both need it before their letters are
  // counted.
  for (Player* player : {&first, &second}) player->lord.newDay();
  const auto prize = [](const std::vector<std::string>& mails) {
    return std::ranges::count(mails, "tid94643");
  };
  EXPECT_EQ(prize(second.mails(letters, "title")), 1);
  EXPECT_EQ(prize(first.mails(letters, "title")), 0) << "at the very end nobody wins";
}
