// Red points as the server tells of them: for what waits to be claimed, and for nothing else.
#include "practice/Activity.h"
#include "practice/Alliances.h"
#include "practice/features/Runes.h"
#include "practice/tables.h"
#include "protocol/build.h"
#include "tables/goods.h"
#include "tests/practice/PracticeTest.h"

namespace {

// Signs a lord in at a fixed hour and keeps in told the red points that were last sent to him.
// Tests that replace lord.link stop filling told, unless they pass messages on.
struct RedPoints : testing::Test {
  RedPoints() {
    // Ten minutes after the start of a day, so the tests that move by hours or minutes know where
    // in the day they are.
    constexpr int64_t aNight = 19'700 * day + 10 * minute;
    setServerNow(aNight);
    // Set before the sign-in, because the first points come with it.
    lord.link = [this](const Message& message) {
      if (message.t != MsgType::MSG_RED_POINT_UPDATE) return;
      // The message holds the full set and not the changes, so the old one is dropped.
      told.clear();
      for (const auto& [name, on] : message.c.fields()) told.emplace(name);
    };
    lord.signIn();
  }
  // Works out the points from the state itself: running events with a gift to claim, and named
  // gifts whose check says yes. This is what told is measured against.
  std::set<std::string> waiting() {
    std::set<std::string> names;
    for (const RunningActivity& one : runningActivities())
      if (runningFor(lord, one.id)->hasGift()) names.insert(std::to_string(one.id));
    for (const auto& [name, waits] : lord.gifts)
      if (waits()) names.insert(name);
    return names;
  }

  // The world has to be declared before the lord who lives in it: members are built in this order
  // and destroyed in reverse.
  World world{1};
  Lord lord{world, "player", 7, Value::table({{"name", "Sigrun"}, {"country", 1}, {"x", 612}, {"y", 488}})};
  std::set<std::string> told;
};

}  // namespace

TEST_F(RedPoints, standForWhatComesAfterHeHasLooked) {
  const std::string gemsSpent = std::to_string(ACTIVITY_ID_SUM_COST);
  lord.hear(build::MSG_RED_POINT_REMOVE(gemsSpent));
  EXPECT_FALSE(told.contains(gemsSpent));
  lord.give({{GEMS, 5'000}});
  // Spends exactly what he was given. The point was taken away above, so it must be new progress
  // that brings it back.
  EXPECT_TRUE(lord.pay({{GEMS, 5'000}}));
  EXPECT_TRUE(told.contains(gemsSpent));
}

TEST_F(RedPoints, stayAwayWhereHeLooksWhileAnotherOneComes) {
  const std::string road = std::to_string(ACTIVITY_ID_KING_ROAD);
  ASSERT_TRUE(told.contains(road));
  // A second point that is always on makes the server send the set again. The one he has just
  // looked at must not slip back in with it.
  lord.gifts["another"] = [] { return true; };
  lord.hear(build::MSG_RED_POINT_REMOVE(road));
  EXPECT_TRUE(told.contains("another"));
  EXPECT_FALSE(told.contains(road));
}

TEST_F(RedPoints, standForFeaturesThatAPlanHasGained) {
  constexpr int64_t sword = 101, plan = 1, slot = 1;
  std::vector<int64_t> ids;
  bool isRed = false;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::RUNE_UPDATE) ids.push_back(message.c["list"][0]["id"].toInt());
    if (message.t == MsgType::RUNE_INFO) isRed = message.c["list"][0]["red"].toBool();
  };
  // The better rune is unpacked first, so ids[0] has 5 stars and ids[1] has 2.
  for (const int64_t stars : {5, 2}) unpackRunes(lord, sword, stars, 1);
  lord.hear(build::RUNE_EQUIP(slot, ids.at(0), plan));
  EXPECT_TRUE(isRed);
  lord.hear(build::RUNE_TEXIN_REDPOINT_REMOVE(plan));
  // Puts the poorer rune into the same slot. The plan changes, but it gains nothing, so no point
  // may appear.
  lord.hear(build::RUNE_EQUIP(slot, ids.at(1), plan));
  EXPECT_FALSE(isRed) << "it has less than before";
}

TEST_F(RedPoints, comeAndGoWithTheHour) {
  // From 0:10 the 23 steps lead to 23:10, so the day never changes. Where nothing is sent, told
  // keeps the last set, which must then still be right.
  for (int i = 0; i < 23; ++i) {
    setServerNow(serverNow() + hour);
    world.poll();
    EXPECT_EQ(told, waiting()) << "at " << i + 1;
  }
}

TEST_F(RedPoints, doNotCallForWhatOpensOnAnotherDay) {
  const std::string road = std::to_string(ACTIVITY_ID_KING_ROAD);
  ASSERT_TRUE(told.contains(road));
  // Tries to claim the tasks of every day. Those of later days remain, and they alone must not
  // keep the point alive.
  for (const Value& task : rows("king_road").items())
    lord.hear(build::ACTIVITY_UPDATE_DETAIL(int64_t(ACTIVITY_ID_KING_ROAD), task["id"], 0, 0));
  EXPECT_FALSE(told.contains(road));
}

TEST_F(RedPoints, leadToTheEventThatHasThem) {
  int64_t opened = 0;
  // Keeps the fixture's link and calls it from the new one, so that told goes on being filled.
  const auto link = lord.link;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::ACTIVITY_INIT_VIEW) opened = message.c["activityId"].toInt();
    link(message);
  };
  // Names no event, so the server chooses which one to open, and it should be one with a point.
  lord.hear(build::ACTIVITY_LIST(int64_t(festivalGroup), {}));
  EXPECT_TRUE(told.contains(std::to_string(opened))) << opened;
}

TEST_F(RedPoints, doNotComeBackForOffersThatAreRead) {
  Value offers;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::MSG_TIME_GIFT_BTN_PUSH) offers = message.c;
  };
  lord.signIn();
  EXPECT_TRUE(offers["readable"].toBool());
  // Reads the four offers one by one. The second sign-in then checks that this was remembered.
  for (int64_t offer = 1; offer <= 4; ++offer) lord.hear(build::MSG_TIME_GIFT_READ(offer));
  lord.signIn();
  EXPECT_FALSE(offers["readable"].toBool());
}

TEST_F(RedPoints, markWhatGuardsCanLearn) {
  int64_t marked = 0;
  bool called = false;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::MSG_GUARD_ARMY_INIT) called = message.c["red"].toBool();
    if (message.t == MsgType::MSG_GUARD_TECH_INIT)
      marked = std::ranges::count_if(message.c["list"].items(),
                                     [](const Value& tech) { return tech["red"].toBool(); });
  };
  const auto look = [&] {
    lord.hear(build::MSG_GUARD_ARMY_INIT());
    lord.hear(build::MSG_GUARD_TECH_INIT());
  };
  look();
  EXPECT_TRUE(called);
  EXPECT_GT(marked, 0);
  // Spends his last badge, as a point should stand only for what he can pay for.
  EXPECT_TRUE(lord.pay({{ITEM_GUARD_BADGE, lord.owned(ITEM_GUARD_BADGE)}}));
  look();
  EXPECT_FALSE(called);
  EXPECT_EQ(marked, 0);
}

TEST_F(RedPoints, callToTheArenaUntilHeHasSignedUp) {
  const std::string arena = "65";
  EXPECT_TRUE(told.contains(arena));
  lord.hear(build::PVP_SIGN_UP(2));
  EXPECT_FALSE(told.contains(arena));
  // Signing up with 0 withdraws him, so the call to sign up has to return.
  lord.hear(build::PVP_SIGN_UP(0));
  EXPECT_TRUE(told.contains(arena));
  // It is now 0:20 and he isn't signed up, so only the end of the sign-up can take the point away.
  setServerNow(serverNow() + 10 * minute);
  world.poll();
  EXPECT_FALSE(told.contains(arena)) << "he is too late";
}

TEST_F(RedPoints, goWithTheLastStepOfHisTown) {
  const std::string growth = "world_task_2";
  ASSERT_TRUE(told.contains(growth));
  // Claims the steps from level 2 up to his town centre's. The point is checked before each claim,
  // so it may go with the last one and not sooner.
  for (int64_t level = 2; level <= lord.townCentre()["level"].toInt(); ++level) {
    EXPECT_TRUE(told.contains(growth)) << level;
    lord.hear(build::GROW_WAY_GET(level));
  }
  EXPECT_FALSE(told.contains(growth));
}

TEST_F(RedPoints, callAgainToAnInvitation) {
  // Enters the first invitation directly, to test the sign-in alone; the second comes by an order
  // and must be told at once, with both in the list.
  world.part<Alliances>().named("Silver Tide")->invited.insert(lord.uid);
  Value invitations;
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::FAMILY_REQUEST_LIST) invitations = message.c["list"];
  };
  lord.signIn();
  EXPECT_EQ(invitations.size(), 1u);
  world.lordNamed("Vilgard")->hear(build::FAMILY_REQUEST(lord.uid));
  EXPECT_EQ(invitations.size(), 2u);
}

TEST_F(RedPoints, callToArchaeologyFromTheSignInOn) {
  Value shown;  // what can be made there, the client finds out
  lord.link = [&](const Message& message) {
    if (message.t == MsgType::BOOK_INIT) shown = message.c;
  };
  lord.signIn();
  EXPECT_GT(shown["menu"].size(), 0u);
  lord.hear(build::BOOK_INIT(2));
  lord.signIn();
  // The page he opened last is kept by the server and comes back with the next sign-in.
  EXPECT_EQ(shown["menuId"], 2) << "he still looks at it after a broken link";
}

TEST_F(RedPoints, callToTheHandbookUntilHeHasReadOfANewRune) {
  int news = 0;
  lord.link = [&](const Message& message) { news += message.t == MsgType::RUNE_HANDBOOK_NEW; };
  // Counts from zero, so that the result speaks of this sign-in only.
  const auto signsIn = [&] {
    news = 0;
    lord.signIn();
    return news > 0;
  };
  EXPECT_FALSE(signsIn());
  lord.give({{GEMS, 100'000}});
  lord.hear(build::RUNE_SEARCH_REQUEST(2, 1, 0));  // ten of them
  EXPECT_GT(news, 0);
  // Being told once isn't enough: the news is repeated at each sign-in until he opens the
  // handbook.
  EXPECT_TRUE(signsIn());
  lord.hear(build::RUNE_HANDBOOK_ACTIVE());
  EXPECT_FALSE(signsIn());
}
