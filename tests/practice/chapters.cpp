// A new lord who does nothing but follow his chapters, each order a little after the last one.
#include <gtest/gtest.h>

#include "practice/Alliances.h"
#include "practice/Count.h"
#include "practice/Marches.h"
#include "practice/features/Kingdom.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tests/practice/Newcomer.h"

using enum MsgType;

// Takes chapters 1 to 4 in turn: each step is worked at until its status goes from 1 to 2, its
// awards are collected, and then those of the chapter. Whatever makes a step impossible or too
// slow shows here, as all of it has to fit into 150 minutes.
TEST(chapters, canBeFollowedByDeedsAlone) {
  Newcomer player;
  Lord& lord = player.lord;
  constexpr int64_t last = 4, done = 2, running = 1;
  for (int64_t chapter = 1; chapter <= last; ++chapter) {
    ASSERT_EQ(player.chapter["id"].toInt(), chapter);
    ASSERT_EQ(player.chapter["status"].toInt(), running);
    for (size_t i = 0; i < player.steps.size(); ++i) {
      const Value& goal = row("caphter_task", player.steps[i]["id"].toInt());
      // Twelve tries at most, so that a step he cannot reach ends in the assertion below and not
      // in an endless loop. The status is read anew each time, as reach() is what changes it.
      for (int tries = 0; tries < 12 && player.steps[i]["status"].toInt() == running; ++tries)
        player.reach(goal);
      ASSERT_EQ(player.steps[i]["status"].toInt(), done)
          << goal["gole"].toText() << ' ' << toJson(player.steps[i]) << " after " << player.minutes();
      // In spite of its name it holds what he should own afterwards: with 500 of a good and 20
      // awarded, 520. It has to be filled before the order that brings the awards.
      std::map<int64_t, int64_t> before;
      const Amounts awards = contentsOf(goal["awards"]);
      for (const auto& [id, count] : awards) before[id] = lord.owned(id) + count;
      lord.hear({TASK_CAPHTER_GET_TASK, Value::table({{"id", goal["id"]}})});
      for (const auto& [id, count] : before) EXPECT_EQ(lord.owned(id), count) << goal["gole"].toText();
    }
    EXPECT_TRUE(player.order(TASK_CAPHTER_GET_TITLE));
    if (chapter == last) break;
    // The next chapter wants a centre of a certain level, which is no step of this one. The goal
    // is made up in the form of a row of caphter_task, with the two fields comConType and num.
    const int64_t centre = row("caphter_title", chapter + 1)["centerLevel"].toInt();
    player.reach(Value::table({{"comConType", "upBuilding:center"}, {"num", centre}}));
  }
  constexpr int64_t digging = 4;  // taught at the end
  // The button must be missing until he signs in again, and then be there exactly once; a count
  // shows a double entry too, which a mere search would not.
  EXPECT_EQ(std::ranges::count(player.told[TASK_BUTTON_STATUS]["buttonId"].items(), Value(digging)), 0);
  lord.signIn();
  EXPECT_EQ(std::ranges::count(player.told[TASK_BUTTON_STATUS]["buttonId"].items(), Value(digging)), 1);
  // Goes into the report of the test run, so that a slower course can be noticed while it is still
  // below the limit.
  RecordProperty("minutes", int(player.minutes()));  // for who does one thing after the other
  EXPECT_LT(player.minutes(), 150);
}

// The deed is recorded without any chapter being followed, and must be enough to bring the button
// when he signs in.
TEST(chapters, whoHasLearntToDigFromAnOlderReleaseGoesOn) {
  Newcomer player;
  player.lord.did({Deed::dug});
  player.lord.signIn();
  constexpr int64_t digging = 4;
  EXPECT_EQ(std::ranges::count(player.told[TASK_BUTTON_STATUS]["buttonId"].items(), Value(digging)), 1);
}

TEST(chapters, whoDoesAllElseFirstDoesNotWait) {
  Newcomer player;
  player.claimsAtOnce = true;
  constexpr int64_t last = 4, waits = 3;
  // These fifteen steps are done in mixed order before the loop starts, so that later chapters
  // find much of their work done already.
  for (const int64_t early : {32, 42, 34, 22, 25, 12, 24, 33, 43, 31, 44, 35, 23, 45, 41})
    player.reach(row("caphter_task", early));
  // Ends once a chapter after the fourth is open or the fourth one waits. The 300 minutes are for
  // a player who gets stuck; he then fails the check for 120 below.
  while (player.minutes() < 300) {
    player.claim();
    const int64_t chapter = player.chapter["id"].toInt();
    if (chapter > last || (chapter == last && player.chapter["status"].toInt() == waits)) break;
    // Kept in a variable because open points into it and is compared with its end().
    const auto steps = player.steps.items();
    const auto open =
        std::ranges::find_if(steps, [](const Value& step) { return step["status"].toInt() == 1; });
    // Open steps come first. When there are none and the chapter waits, nextId names the chapter
    // whose centerLevel he has to reach. Otherwise the loop just claims again.
    if (open != steps.end())
      player.reach(row("caphter_task", (*open)["id"].toInt()));
    else if (player.chapter["status"].toInt() == waits)
      player.reach(
          Value::table({{"comConType", "upBuilding:center"},
                        {"num", row("caphter_title", player.chapter["nextId"].toInt())["centerLevel"]}}));
  }
  EXPECT_LT(player.minutes(), 120);
}

// Fills a lord's past with buildings, technologies and deeds first, and then only collects. Each
// step has to be complete already when its chapter opens.
TEST(chapters, whatWasDoneBeforeIsNotAskedForAgain) {
  Newcomer player;
  Lord& lord = player.lord;
  // All buildings of country 1 at level 30: the centre goes to its own plot, 4001, and each other
  // one to a new plot from 50,001 on, so that none replaces another.
  for (int64_t plot = 50'001; const Value& one : rows("building").items())
    if (one["countryId"].toInt() == 1 && one["level"].toInt() == 30)
      (one["type"].text() == "center" ? lord.buildings[4001] : lord.buildings[plot++]) = one["id"].toInt();
  lord.buildings[20002] = lord.buildings[20003] = lord.buildings[20001];
  for (const Value& one : rows("tech_update").items())
    if (one["countryId"].toInt() == 1) lord.did({Deed::researched, one["id"].toInt()});
  constexpr int64_t militia = 101, riders = 201, ownWarriors = 601, hour = 101;
  // The 4 is compared with the type of each row, through the last argument. The table must have
  // such a boss, since its id is needed for the deed below.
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
  // A hundred rounds, so that goals that ask for large numbers are met too: 5,000 militia trained
  // each time make 500,000, and 1,000 killed make 100,000.
  for (int times = 0; times < 100; ++times)
    for (const Deed& deed : deeds) lord.did(deed);

  // The first chapter is open already; the others look back.
  for (size_t chapter = 1; chapter <= rows("caphter_title").items().size(); ++chapter) {
    ASSERT_EQ(player.chapter["id"].toInt(), int64_t(chapter));
    // A copy, because collecting the awards can change player.steps while the loop still goes
    // through it.
    const Value steps = player.steps.copy();
    for (const Value& step : steps.items()) {
      EXPECT_EQ(step["status"].toInt(), 2) << row("caphter_task", step["id"].toInt())["gole"].toText();
      lord.hear({TASK_CAPHTER_GET_TASK, Value::table({{"id", step["id"]}})});
    }
    // Closes the chapter, so that the next one is open when the loop asserts its number.
    lord.hear({TASK_CAPHTER_GET_TITLE, Value::table()});
  }
}

// Each culture gets a new lord who has studied all its technologies and nothing else. If a goal
// asks for more than that culture's rows can give, its lords could not complete the step, and the
// test names the goal and the culture.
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
  // Takes the place of a chapter: he answers as if his present step asked for a defence won, and
  // for nothing else.
  lord.seeks = [](std::string_view condition) { return condition == "pvpDefVic"; };
  player.wait(600);
  EXPECT_FALSE(lord.deeds.contains(Deed::wonDefence));  // he is still protected
  // Ends his protection by hand. The same 600 seconds are waited before and after, so that the
  // shield alone makes the difference.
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
    // Three places are expected for each kind, so one that is lost to water must not leave the
    // list shorter.
    EXPECT_EQ(player.told[MSG_RUNE_FIND_GUARD]["list"].size(), 3) << kind;
  }
}

TEST(chapters, theFieldsLeaveHimBuilders) {
  Newcomer player;
  Lord& lord = player.lord;
  lord.buildings[20002] = lord.buildings[20003] = lord.buildings[20001];
  // Four men are asked for on each of three plots, twelve in all, while two of the plots have one
  // so far.
  lord.workers[20002] = lord.workers[20003] = 1;
  Value all = Value::list();
  for (const int64_t plot : {20001, 20002, 20003})
    all.push(Value::table({{"bid", plot}, {"num", 4}, {"build", 0}}));
  // The first order must leave four men idle; the very same order, sent again, may use them as
  // well.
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
    // These are rounds, not minutes: each waits 20 seconds, so 120 of them make 40 minutes.
    for (int minute = 0; minute < 120; ++minute) {
      player.order(FAMILY_HELP_LIST);
      // Looked at before he helps. The round before has helped everybody, so some ally must have
      // asked anew within those 20 seconds.
      ASSERT_GT(player.told[FAMILY_HELP_LIST]["help"].size(), 0) << alliance << " after " << minute;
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
    // With no building left to raise, the allies have to need help with something else.
    EXPECT_GT(player.told[FAMILY_HELP_LIST]["help"].size(), 0) << alliance;
  }
}

TEST(chapters, hisAllianceStudiesWhateverHeGivesFor) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t brotherhood = 52, first = 5201, points = 2000;
  // A reference to the alliance's own map, so that the last line sees what was done during the
  // wait.
  auto& techs = player.world.part<Alliances>().of(player.lord)->techs;
  // It has 2,000 points but is not being studied. The player gives no order for it, so somebody
  // else has to start it within the six hours.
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
  // Exactly one entry: none would mean that the fort was not recorded, and two that it was
  // recorded twice or that another taking followed.
  EXPECT_EQ(std::ranges::count(log, LOG_TAKEN, &Alliance::Event::kind), 1);
  EXPECT_TRUE(player.order(WORLD_FORT_HERO_OPEN, {{"x", own->first.x}, {"y", own->first.y}}));
}

TEST(chapters, whoeverHasOftenHelpedMayFaceTheInvaders) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t invasion = 55;
  // The same order is refused here and accepted at the end. In between lie a hundred helps,
  // recorded as one deed, and five hours in which the world goes on.
  EXPECT_FALSE(player.order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}}));
  player.lord.did({Deed::helped, 0, 100});
  player.wait(5 * 3600);
  EXPECT_TRUE(player.order(ACTIVITY_UPDATE_DETAIL, {{"activityId", invasion}}));
}

// Four situations, one after the other in the same alliance. Each sets techs and recommended by
// hand and gives the allies six hours. The player himself gives nothing, so whatever appears in
// techs comes from them.
TEST(chapters, hisAlliesGiveForWhatIsRecommended) {
  Newcomer player;
  player.order(FAMILY_APPLY_NAME, {{"name", "Silver Tide"}});
  constexpr int64_t stores = 51, brotherhood = 52, first = 5201;
  Alliance& own = *player.world.part<Alliances>().of(player.lord);
  own.techs[stores] = {.id = 5102, .active = true};
  // Names a level, not a technology: 5201 is the first level of 52.
  own.recommended = first;
  player.wait(6 * 3600);
  EXPECT_TRUE(own.techs.contains(brotherhood));

  // Replaces the whole map, so the brotherhood from the part before is gone, and finding it again
  // proves that somebody has given anew.
  own.techs = {{stores, {.id = 5110, .active = true}}};
  own.recommended = 0;
  player.wait(6 * 3600);
  EXPECT_TRUE(own.techs.contains(brotherhood)) << "the first one is complete";

  own.techs.clear();
  own.recommended = first;  // locked until the stores have grown
  player.wait(6 * 3600);
  // The recommended technology cannot be given for yet, so the allies have to turn to the stores,
  // which open the way to it.
  EXPECT_TRUE(own.techs.contains(stores));

  own.techs = {{stores, {.id = 5109, .active = true, .point = 69'000}}};
  // The stores stand at 5109, long past this level, so the recommendation no longer helps the
  // allies to choose.
  own.recommended = 5101;
  player.wait(6 * 3600);
  EXPECT_TRUE(own.techs.contains(brotherhood)) << "the stores are studied for most of a day";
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
  // He joins by marching to the place where the rally gathers, with its teamId; where the rally
  // will strike is not part of his order.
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
  // Either outcome will do, since both show that the rally set out with him and met its foe.
  EXPECT_TRUE(player.lord.deeds.contains(Deed::won) || player.lord.deeds.contains(Deed::lost));
}

// Two newcomers share one world with a grown lord and go through what friends do first: they
// settle close together, join in one alliance, help each other to build and beat a monster. Each
// part needs the one before it.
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
  // A 1 accepts the applicant; a 0 would refuse him.
  first.order(FAMILY_APPLY_INVITE, {{"uid", second.lord.uid}, {"RefuseAggree", 1}});
  ASSERT_TRUE(areAllies(first.lord, second.lord));

  // Each helps the other one to build.
  for (const auto& [builder, helper] : {std::pair{&first, &second}, {&second, &first}}) {
    Lord& lord = builder->lord;
    // Tries one plot after another until some order starts a job, since not every building can be
    // raised at once. It goes through a copy, because the orders work on the lord's own buildings.
    for (const auto& [plot, id] : std::map(lord.buildings))
      if (lord.jobs.empty()) builder->order(CITY_BUILDING_UPLEVEL, {{"index", plot}, {"farmer", 1}});
    ASSERT_FALSE(lord.jobs.empty());
    const int64_t site = lord.jobs.front().plot, left = lord.jobs.front().left();
    builder->order(FAMILY_HELP, {{"index", site}});
    const int64_t before = serverNow();
    helper->order(FAMILY_HELP_ALL);
    // Time that went by during the order is not counted as help: with 600 seconds left and 5 gone
    // by, the job has to be below 595.
    EXPECT_LT(lord.jobOn(site)->left(), left - (serverNow() - before));
  }

  // Together they beat a monster.
  const Value forty = Value::table({{"comConType", "tradeArmy:any"}, {"num", 40}});
  for (Newcomer* one : {&first, &second}) one->reach(forty);
  const Tile monster = first.nearest(
      [&](Tile tile) { return row("boss_data", land.guestAt(tile).monster)["level"].toInt() == 1; });
  EXPECT_TRUE(first.march(TROOP_STATE_RALLY_WAIT, monster));
  // The second one needs the id of this march to join it. It is the first lord's only one, hence
  // at(0).
  const int64_t rally = world->part<Marches>().of(first.lord).at(0)->id;
  EXPECT_TRUE(second.march(TROOP_STATE_RALLY_MARCH, homeOf(first.lord), rally));
  const auto isOver = [](const Newcomer& one) { return one.lord.deeds.contains(Deed::beaten); };
  while (!isOver(first) && first.minutes() < 60) first.wait(10);
  EXPECT_TRUE(isOver(second));
  EXPECT_LT(first.minutes(), 30);
}

// The other way round from the test above: the newcomer is there first, and the grown lord signs
// in afterwards. They must still live less than 50 apart.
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
    // Seeded before the newcomer is made, so that whatever is drawn by chance from then on is the
    // same in each run.
    serverChance().seed(chance);
    Newcomer founder;
    EXPECT_TRUE(founder.order(FAMILY_CREATE, {{"name", "Two Oaks"}}));
    founder.wait(5 * 60);
    const Alliance& own = *founder.lord.world.part<Alliances>().of(founder.lord);
    // Five minutes have to bring exactly one applicant, whose uid is then taken from the front of
    // the set.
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
  // A reference to the alliance's own set, so the last line sees who has applied since.
  const auto& applicants = founder.lord.world.part<Alliances>().of(founder.lord)->applicants;
  ASSERT_EQ(applicants.size(), 1u);
  founder.order(FAMILY_APPLY_INVITE, {{"uid", *applicants.begin()}, {"RefuseAggree", 0}});
  // Twice the time in which the first applicant came, so another attempt would have shown by now.
  founder.wait(10 * 60);
  EXPECT_EQ(applicants.size(), 0u);
}

TEST(Plan, bringsAPackEveryDayForAWeek) {
  Newcomer one;
  // Goes on day by day and calls newDay() for each, because one leap of ten days would give him
  // only one new day.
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
  // Seven packs in all, six in his bag and one opened, although ten days have passed: the plan
  // must end after its week.
  EXPECT_EQ(one.lord.owned(pack), 6);              // the first one was opened at once
  EXPECT_TRUE(row("etc", pack)["isUse"].toInt());  // the bag lets him open the others
  for (const int64_t chest : {1, 2, 3})
    EXPECT_TRUE(one.order(ACTIVITY_UPDATE_DETAIL, {{"activityId", plan}, {"defid", chest}}));
}

TEST(SeasonPass, hasMoreToGiveAtEveryTenthLevel) {
  // Reads only the first entry of reward2, so the gold has to stand first in that list.
  const auto gold = [](int64_t level) {
    return contentsOf(row("holeland", level)["reward2"].text()).front().second;
  };
  // Compares levels 10, 20 and so on up to 90 with the ones right after them. It stops before 100,
  // so no row 101 is needed.
  for (int64_t level = 10; level < 100; level += 10) EXPECT_GT(gold(level), gold(level + 1)) << level;
}
