// The flag battle, at the times that it tells.
#include "tables/activities.h"
#include "tests/TempFolder.h"
#include "tests/practice/PracticeTest.h"

namespace {

// A player with two connections to one server: the inherited one stays at home, while there goes
// to the battles. The base is built first, so server exists when there is made from it.
struct Flags : PracticeTest {
  PracticePlayer there{server};

  Value event() {
    firstOf({MsgType::PONG}, build::PING(0));  // nothing told earlier is taken for the answer
    // The flag battle is the last entry in the list of events.
    const Value events = ask(build::CROSS_SEVER_PROMOTION_LIST())["list"];
    return events[events.size() - 1];
  }
  // This time is in milliseconds, while pass takes seconds. The division cuts off the rest and the
  // added second makes up for it: 90500 gives 91, just past the end of the phase.
  void passPhase() { server.order("pass", std::to_string(event()["time"].toInt() / 1000 + 1)); }
  // Goes from the city at (50, 40) to the flag at (50, 25). The number counts for each of the four
  // kinds, so march(1000) sends 4000 soldiers.
  static Message march(int64_t soldiers) {
    constexpr int64_t attack = 42;
    Value army = Value::list();
    for (const int64_t kind : {104, 204, 304, 404})
      army.push(Value::table({{"id", kind}, {"num", soldiers}}));
    return build::WORLD_ARMY_DP(50, 40, 50, 25, attack, army, 0, 0, 0, 0, 0);
  }
  // Sends an order to the battle that is expected to fail and returns the alert's text. Older
  // alerts are cleared first, so the text belongs to this order.
  std::string refusal(const Message& order) {
    there.received.clear();
    there.connection.send(order);
    return there.hear(MsgType::ERROR_ALERT)["alert"].toText();
  }
  /// The place of his city there.
  Value enter(int64_t battle) { return enter(battle, *this, there); }
  // Home asks for a grant, and the other connection, opened anew, shows it before it enters.
  // Calling this again therefore leads straight from one battle to another. Being static, it
  // serves other pairs of connections as well.
  static Value enter(int64_t battle, PracticePlayer& home, PracticePlayer& there) {
    const Value grant = home.ask(build::ACTIVITY_CROSS_APPLY_AUTH(battle));
    there.connect();
    there.answerTo(build::MSG_CROSS_PLAYER_AUTH(grant["uid"], grant["time"], grant["sid"], grant["token"]));
    return there.ask(build::MSG_CROSS_PLAYER_ENTRY());
  }
  /// The one that the army marches to.
  Value flag() {
    for (const Value& one : there.ask(build::WORLD_MAP_VIEW(50, 25))["flist"].items())
      if (one["x"].toInt() == 50 && one["y"].toInt() == 25) return one;
    // Without a flag at that place the result is an empty value.
    return {};
  }
  int64_t prizes() {
    constexpr int64_t system = 2;
    // The signed size matches the return type and lets the counts be compared without a
    // conversion.
    return std::ssize(ask(build::ROLE_MAIL_INFO(system))["list"].items());
  }
};

}  // namespace

TEST_F(Flags, areFoughtForFromTheSignUpToThePrize) {
  // The numbers are those that the server tells: 0, 1 and 2 in order, then 5 for the fight.
  enum Status : int64_t { waits, signUp, grouping, fights = 5 };
  signIn();
  EXPECT_EQ(event()["status"].toInt(), signUp);
  EXPECT_TRUE(ask(build::CROSS_FLAG_JOIN(true))["join"].toBool());
  EXPECT_TRUE(hear(MsgType::ACTIVITY_UPDATE_DETAIL)["join"].toBool());  // for those who come from its event
  passPhase();
  EXPECT_EQ(event()["status"].toInt(), grouping);
  passPhase();
  EXPECT_EQ(event()["status"].toInt(), fights);

  // The same mark is set at home and in battle 1, so that the empty list in battle 3 shows that
  // neither is carried over.
  const Message mark = build::WORLD_MARK_ADD(Value::list({Value::table({{"x", 50}, {"y", 25}})}));
  ask(mark);
  enter(1);
  there.ask(mark);
  there.ask(build::CROSS_SEVER_ONEXIT());
  enter(3);
  // In milliseconds again. Until it has run out, marches are refused because of the time;
  // afterwards the same kind of order gets as far as the count of soldiers.
  const int64_t early = there.hear(MsgType::CROSS_FLAG_READY)["countdown"].toInt();
  EXPECT_EQ(there.ask(build::WORLD_MARK_LIST())["list"].size(), 0u);  // those are elsewhere
  EXPECT_EQ(refusal(march(1000)), "ACTIVITY_NO_OPEN");
  server.order("pass", std::to_string(early / 1000 + 1));
  EXPECT_EQ(refusal(march(1'000'000)), "SOLDIER_NOT_ENOUGH");

  const Value army = there.ask(march(1000))["list"][0];
  // Stops shortly before the arrival and then steps over it. With a countdown of 45600, 43 seconds
  // pass and the flag is not yet his; 3 more make 46, and it is.
  server.order("pass", std::to_string(army["countdown"].toInt() / 1000 - 2));
  EXPECT_EQ(flag()["mine"].toInt(), 0);
  server.order("pass", "3");
  EXPECT_EQ(flag()["mine"].toInt(), 1);
  EXPECT_GT(flag()["capture"]["addScore"].toInt(), 0);

  const int64_t before = prizes();
  there.received.clear();
  passPhase();
  EXPECT_EQ(there.hear(MsgType::CROSS_THRONE_END)["list"].size(), 3u);
  // More than one above the old count means at least two new mails.
  EXPECT_GT(prizes(), before + 1);  // for his camp's place and his own
  // Who doesn't leave it is sent home.
  there.firstOf({MsgType::CROSS_SEVER_SHUT_DOWN}, build::MSG_CROSS_PLAYER_ENTRY());
  EXPECT_GT(ask(build::WORLD_FORTRESS_INIT())["point"].size(), 0u);
  there.ask(build::CROSS_SEVER_ONEXIT());
  EXPECT_EQ(event()["status"].toInt(), waits);
  const Value next = ask(build::ACTIVITY_INIT_VIEW(int64_t(ACTIVITY_ID_NET_BATTLE_DUOQI)));
  // The fallback is true, so an event that doesn't tell about the sign-up at all fails here.
  EXPECT_FALSE(next["join"].toBool(true));
}

TEST_F(Flags, marksOfTheCourtStandOnTheMapOfTheirEvent) {
  const Message mark = build::MAP_MARK_KING(48, 41, "Here!");
  signIn();
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));  // leaders set them
  ask(build::CROSS_FLAG_JOIN(true));
  passPhase();
  passPhase();
  enter(1);
  EXPECT_EQ(there.ask(mark)["list"].size(), 1u);
  // This army is still on its way when he changes to battle 3. It must not turn up among those at
  // home.
  there.ask(march(9));
  there.received.clear();
  enter(3);  // straight from the other one
  EXPECT_EQ(there.hear(mark.t)["list"].size(), 0u);
  EXPECT_EQ(ask(build::CITY_ARMY_INFO())["armys"].size(), 0u) << "the army has nothing to do there";
}

TEST_F(Flags, areNotForWhoHasNotSignedUp) {
  signIn();
  passPhase();
  passPhase();
  EXPECT_EQ(event()["ext"].toInt(), 1);
  // The grant is given even without a sign-up; the refusal comes at the entry. That is why enter
  // isn't used here: it waits for an entry that must not be answered.
  const Value grant = ask(build::ACTIVITY_CROSS_APPLY_AUTH(3));
  there.connect();
  there.answerTo(build::MSG_CROSS_PLAYER_AUTH(grant["uid"], grant["time"], grant["sid"], grant["token"]));
  EXPECT_EQ(there.firstOf({MsgType::CROSS_SEVER_SHUT_DOWN, MsgType::MSG_CROSS_PLAYER_ENTRY},
                          build::MSG_CROSS_PLAYER_ENTRY()),
            MsgType::CROSS_SEVER_SHUT_DOWN);
}

TEST_F(Flags, noSkillFindsAnythingThere) {
  constexpr int64_t treasure = 302;
  signIn();
  // Battle 1 needs no sign-up and no phase to pass, so tests can enter it right after signing in.
  enter(1);
  EXPECT_EQ(refusal(build::WORLD_FORT_HERO_USE_SKILL(treasure)), "CANT_USE_SKILL_BY_CROSS");
  there.ask(build::CROSS_SEVER_ONEXIT());
  // The skill still works at home, so the refusal there must not have started its waiting time.
  EXPECT_GT(ask(build::WORLD_FORT_HERO_USE_SKILL(treasure))["tm"].toInt(), 0) << "it was not used up";
}

TEST_F(Flags, aBrokenLinkBringsNobodyHome) {
  // Signs in with the given option and counts the armies that the home connection is then shown.
  // With -1 the player goes on where he was, so the one in the battle is seen; 0 has to come
  // second, as it ends that.
  const auto armies = [this](int64_t opt) {
    ask(build::ROLE_INFO(opt));
    return ask(build::CITY_ARMY_INFO())["armys"].size();
  };
  signIn();
  enter(1);
  there.ask(march(1000));
  server.order("cut");
  // The cut is noticed only while connection and server are run, so both are driven until the link
  // is down.
  EXPECT_TRUE(runUntil([&] { return !there.connection.isConnected(); }, there.connection, server));
  const Value login = get("/login?account=player&pwd=player&sid=23")["cn"];
  connect();
  answerTo(build::AUTH_SIGN_RELOGIN(login));
  EXPECT_EQ(armies(-1), 1u);
  EXPECT_EQ(armies(0), 0u) << "a new game begins at home";
}

TEST_F(Flags, armiesAtHomeTakeNoRoomThere) {
  constexpr int64_t comesToStay = 43, most = 5;
  signIn();
  const Value home = ask(build::ROLE_INFO(0)), army = Value::list({Value::table({{"id", 104}, {"num", 9}})});
  ask(build::WORLD_ARMY_DP(home["x"], home["y"], 614, 490, comesToStay, army, 0, 0, 0, 0, 0));
  enter(1);
  // Five is the most that may be out there. Were the army at home counted too, the fifth march
  // would already be refused.
  for (int64_t i = 0; i < most; ++i) there.ask(march(9));
  EXPECT_EQ(refusal(march(9)), "FORBIDDEN_ARMY_DP_OPERATION");
}

TEST_F(Flags, whoHasSignedUpTakesPartAfterANewRelease) {
  constexpr int64_t signUp = 1;
  // Declared before the next server, so that it is destroyed after it and the journal outlasts its
  // last user.
  const TempFolder folder;
  server.standsStill = false;  // as the next one's clock goes on from there
  server.recall(folder.path / "journal", "old");
  signIn();
  while (event()["status"].toInt() != signUp) passPhase();
  ask(build::CROSS_FLAG_JOIN(true));
  // The old server leaves before the new one recalls the same journal, so the sign-up can reach
  // the new one by that journal alone.
  server.leave();
  PracticeServer next;
  next.recall(folder.path / "journal", "new");
  PracticePlayer again(next);
  again.signIn();
  // The list is read directly, since event() would ask the old server.
  const Value events = again.ask(build::CROSS_SEVER_PROMOTION_LIST())["list"];
  EXPECT_TRUE(events[events.size() - 1]["join"].toBool());
}

TEST_F(Flags, fortsAreTakenFromOtherServersAsWell) {
  signIn();
  enter(1);
  EXPECT_EQ(flag()["mine"].toInt(), 0);
  there.received.clear();
  there.ask(march(1000));
  server.order("finish");
  EXPECT_EQ(there.hear(MsgType::WORLD_FORTRESS_FAMILY_UPDATE)["mine"].toInt(), 1);
  EXPECT_EQ(flag()["mine"].toInt(), 1);
  // Whoever stays there keeps it.
  constexpr int64_t comesToStay = 43;
  const Value army = Value::list({Value::table({{"id", 101}, {"num", 10}})});
  there.ask(build::WORLD_ARMY_DP(50, 40, 50, 25, comesToStay, army, 0, 0, 0, 0, 0));
  server.order("pass", "7200");
  EXPECT_EQ(flag()["mine"].toInt(), 1);
  // Giving up is sent without waiting. The map asked for by flag() comes after it on the same
  // connection, so it shows the result.
  there.connection.send(build::WORLD_FORTRESS_GIVEUP(50, 25));
  EXPECT_EQ(flag()["mine"].toInt(), 0);
}

TEST_F(Flags, nobodyCanGiveUpThereWhatHeHasAtHome) {
  signIn();
  // A piece of land that is his at home. Its coordinates must mean nothing in the battle, even
  // when he names them himself.
  const Value own = ask(build::ROLE_MAP_LAND_INFO())["list"][1];
  enter(1);
  EXPECT_EQ(there.ask(build::ROLE_MAP_LAND_INFO())["list"].size(), 0u);
  EXPECT_EQ(refusal(build::WORLD_MAP_DROP_POINT(own["x"], own["y"], {})), "NOT_EXT_LAND");
}

TEST_F(Flags, whatIsSaidThereIsNotHeardAtHome) {
  PracticePlayer second{server}, secondThere{server};
  signIn();
  second.signIn("friend");
  enter(1);
  // Tells whether the friend's home connection gets a line said in the battle. The ping bounds the
  // wait: if its answer comes first, the line wasn't sent to him.
  const auto hears = [&](const Message& line) {
    second.received.clear();
    there.ask(line);
    return second.firstOf({line.t, MsgType::PONG}, build::PING(0)) == line.t;
  };
  EXPECT_FALSE(hears(build::CAMOP_CHAT_INFO("To the throne!")));
  EXPECT_FALSE(hears(build::CROSS_CHAT_INFO("We are coming.")));
  // Once the friend is in the battle himself, the camp's lines reach his home connection too.
  enter(1, second, secondThere);
  server.order("pass", "10");
  EXPECT_TRUE(hears(build::CAMOP_CHAT_INFO("Who comes along?")));
}

TEST_F(Flags, friendsRallyThereAsWell) {
  constexpr int64_t calls = 123, joins = 126, minutes = 5;
  PracticePlayer second{server}, secondThere{server};
  signIn();
  second.signIn("friend");
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) {
    player->connection.send(build::FAMILY_APPLY_NAME("Silver Tide"));
    player->hear(MsgType::FAMILY_UPDATA_INFO);
  }
  enter(1);
  const Value city = enter(1, second, secondThere);
  const Value army = Value::list({Value::table({{"id", 104}, {"num", 900}})});
  const Value rally =
      there.ask(build::WORLD_ARMY_DP(50, 40, 50, 50, calls, army, 0, 0, 0, minutes, 0))["list"][0];
  EXPECT_EQ(secondThere.ask(build::WORLD_TEAM_INFO())["teamAttack"].size(), 1u);
  secondThere.ask(build::WORLD_ARMY_DP(city["x"], city["y"], 50, 40, joins, army, 0, 0, 0, 0, rally["id"]));
  // Rowena's army must reach the caller's city before the rally goes on, so her march is ended by
  // name. The two orders after it bring the joined armies to the throne.
  server.order("finish", "Rowena");
  for (int i = 0; i < 2; ++i) server.order("finish");
  const Value conquest = secondThere.hear(MsgType::CROSS_THRONE_OCCUPY);
  EXPECT_EQ(second.ask(build::ROLE_MAIL_INFO(3))["list"].size(), 0u);  // at home it would name a wrong place
  secondThere.ask(build::MSG_CROSS_PLAYER_ENTRY());                    // again, after a broken link
  EXPECT_EQ(secondThere.hear(MsgType::ROLE_MAIL_NEW)["list"][0][1].toInt(), 1);
  const Value mails = secondThere.ask(build::ROLE_MAIL_INFO(3))["list"];
  // One army of each friend took part, which makes two.
  EXPECT_EQ(mails[0]["content"]["atcNum"].toInt(), 2);
  // Whoever moves in where friends hold the throne stays with them.
  constexpr int64_t movesIn = 121, comesToStay = 43;
  const Value few = Value::list({Value::table({{"id", 101}, {"num", 10}})});
  there.ask(build::WORLD_TEAM_INFO());  // after what was told of his friend
  const Value guards = there.ask(build::WORLD_ARMY_DP(50, 40, 50, 50, movesIn, few, 0, 0, 0, 0, 0))["list"];
  EXPECT_EQ(guards[0]["status"].toInt(), comesToStay);
  // So do those who come together.
  constexpr int64_t stays = 44;
  // A rally on a throne that friends hold already. The first finish ends the gathering; the update
  // is cleared, so the one that is read belongs to the arrival.
  there.ask(build::WORLD_ARMY_DP(50, 40, 50, 50, calls, few, 0, 0, 0, minutes, 0));
  server.order("finish");
  there.received.clear();
  server.order("finish");
  EXPECT_EQ(there.hear(MsgType::WORLD_ARMY_DP_UPDATE)["list"][0]["status"].toInt(), stays);
  // Half an hour later others are stronger, and all hear so.
  there.received.clear();
  server.order("pass", "1800");
  // The conquest was kept for this: the new holder's name must be the one given as mstName back
  // then.
  EXPECT_EQ(there.hear(MsgType::CROSS_THRONE_OCCUPY)["name"].text(), conquest["mstName"].text());
}

TEST_F(Flags, friendsSeeEachOtherThereAndStandTogether) {
  constexpr int64_t reinforces = 91, stays = 44;
  PracticePlayer second{server}, secondThere{server};
  signIn();
  second.signIn("friend");
  enter(1);
  there.received.clear();
  // The friend enters after the player's messages were cleared, so the new city must be told to
  // him without his asking.
  const Value city = enter(1, second, secondThere);
  EXPECT_EQ(there.hear(MsgType::WORLD_POINT)["name"].text(), "Rowena");
  const Value map = there.ask(build::WORLD_MAP_VIEW(50, 40));
  EXPECT_EQ(map["list"].size(), 2u);

  const Value army = Value::list({Value::table({{"id", 104}, {"num", 900}})});
  there.ask(build::WORLD_ARMY_DP(50, 40, city["x"], city["y"], reinforces, army, 0, 0, 0, 0, 0));
  EXPECT_EQ(secondThere.hear(MsgType::WORLD_ARMY_DP)["list"][0]["name"].text(), "Aldric");
  secondThere.received.clear();
  server.order("finish");
  EXPECT_EQ(secondThere.hear(MsgType::WORLD_ARMY_DP_UPDATE)["list"][0]["status"].toInt(), stays);
  // Waiting for this answer lets earlier updates arrive before they are cleared. What is heard
  // next then comes from the friend's leaving, which must end the stay of the army.
  there.ask(build::WORLD_TEAM_INFO());  // after all that was told before
  there.received.clear();
  secondThere.ask(build::CROSS_SEVER_ONEXIT());
  EXPECT_TRUE(there.hear(MsgType::MSG_WORLD_REMOVE));
  EXPECT_NE(there.hear(MsgType::WORLD_ARMY_DP_UPDATE)["list"][0]["status"].toInt(), stays);
}

TEST_F(Flags, whoAttacksTheThroneInVainIsACaptiveUntilItHasAnotherRuler) {
  constexpr int64_t movesIn = 121, calls = 123, minutes = 5;
  signIn();
  enter(1);
  // Ten soldiers are too few for the throne, so this attack is meant to fail and make him a
  // captive.
  const Value few = Value::list({Value::table({{"id", 101}, {"num", 10}})});
  there.ask(build::WORLD_ARMY_DP(50, 40, 50, 50, movesIn, few, 0, 0, 0, 0, 0));
  there.received.clear();
  server.order("finish");
  EXPECT_NE(there.hear(MsgType::FAMILY_CAPTIVE)["name"].text(), "");
  EXPECT_EQ(refusal(build::WORLD_ARMY_DP(50, 40, 50, 50, calls, few, 0, 0, 0, minutes, 0)), "CAPTINEING");
  there.received.clear();
  // Half an hour brings the throne another ruler, and the captive must be told of his release
  // without asking.
  server.order("pass", "1800");
  there.hear(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS);
}
