// Lords who share a map: they see, help and fight each other.
#include "engine/map/Tile.h"
#include "tables/activities.h"
#include "tables/notices.h"
#include "tables/places.h"
#include "tests/practice/PracticeTest.h"

namespace {

// The first three are kinds of soldiers, the others the status that march() gives an army: what it
// sets out to do.
constexpr int64_t militia = 101, champions = 104, knights = 204, attack = 42, hunt = 84, rally = 87,
                  joins = 92;
// The meadow is wild land right beside the first player's city.
constexpr Tile home{612, 488}, ofFriend{622, 480}, wolves{610, 491}, meadow{613, 488};

// Two players on one server: the test itself is Aldric, who signs in as "player", and the second
// is Rowena, who signs in as "friend". Most tests act through one connection and look at what the
// other is told. Clearing received before an act makes sure that what is heard afterwards comes
// from it.
struct SharedWorld : PracticeTest {
  PracticePlayer second{server};

  void SetUp() override {
    signIn();
    second.signIn("friend");
    // From here on armies move when a test says "finish", not by the clock, so each test decides
    // what has happened when it looks.
    server.order("hold");
  }
  // An army of a single kind of soldier. The team is 0 unless the army joins a rally, whose id it
  // then carries.
  static Message march(Tile from, Tile to, int64_t status, int64_t soldier, int64_t count, int64_t team = 0) {
    const Value army = Value::list({Value::table({{"id", soldier}, {"num", count}})});
    constexpr int64_t minutes = 5;
    return build::WORLD_ARMY_DP(from.x, from.y, to.x, to.y, status, army, 0, 0, 0, minutes, team);
  }
  /// All armies do what they are about to.
  void goOn(int times = 1) {
    for (int i = 0; i < times; ++i) server.order("finish");
  }
  /// An alliance that takes everybody.
  static void join(PracticePlayer& player) {
    // Cleared first, so that the message waited for is the one about this alliance and not an
    // earlier one.
    player.received.clear();
    player.connection.send(build::FAMILY_APPLY_NAME("Silver Tide"));
    player.hear(MsgType::FAMILY_UPDATA_INFO);
  }
  // Takes the last of the list as the newest. Kind 3 holds reports of battles, 4 those of spies, 2
  // notices. Without any mail the result is an empty value.
  static Value lastReport(PracticePlayer& player, int64_t kind = 3) {
    const Value mails = player.ask(build::ROLE_MAIL_INFO(kind))["list"];
    return mails.size() ? mails[mails.size() - 1] : Value();
  }
  // Both sides of the battle, one page at a time; the losses are on page 1.
  static Value details(PracticePlayer& player, int64_t page) {
    return player.ask(build::ROLE_MAIL_BATTTLE_REPORT(lastReport(player)["uid"], page, 0));
  }
  /// What the player is told of the tile.
  static Value toldOf(PracticePlayer& player, Tile tile) {
    // Asking for a view also moves the place the player looks at, and with it what he is told
    // unasked from then on.
    const Value points = player.ask(build::WORLD_MAP_VIEW(tile.x, tile.y))["plist"];
    for (const Value& point : points.items())
      if (point["x"].toInt() == tile.x && point["y"].toInt() == tile.y) return point;
    return {};
  }
  /// What stands there, as he sees it.
  static Value pointAt(PracticePlayer& player, Tile tile) {
    // Bare land is told as a point too, but without owner, monster or event. It counts as nothing
    // here; toldOf() is there for tests that must tell bare land from a tile that was not
    // mentioned.
    const Value point = toldOf(player, tile);
    return point["uid"].toInt() || point["bossId"] || point["eventId"] ? point : Value();
  }
};

}  // namespace

TEST_F(SharedWorld, theSearchTellsWhoHasToBeBeatenForAFindOnWildLand) {
  constexpr int64_t gold = -7, wood = -5;
  for (const int64_t kind : {gold, wood}) {
    const Value found = ask(build::MSG_RUNE_FIND_GUARD(1, kind, home.x, home.y, ""))["list"];
    EXPECT_GT(found.size(), 0u) << kind;
    for (const Value& one : found.items()) {
      const Tile at{one["x"].toInt(), one["y"].toInt()};
      // Land that somebody owns is defended by more than its wild guards, so the two numbers are
      // compared for free land alone.
      if (!pointAt(*this, at)["uid"].toInt())
        EXPECT_EQ(one["npc"].toInt(),
                  ask(build::WORLD_MAP_PATH(home.x, home.y, at.x, at.y, attack))["fightPower"].toInt());
    }
  }
}

TEST_F(SharedWorld, oneAttacksTheOtherAndBothReportsAgree) {
  // Kept for the last check: the plunder has to arrive on top of this.
  const int64_t food = ask(build::ROLE_INFO(0))["food"].toInt();
  EXPECT_EQ(pointAt(*this, ofFriend)["state"].toInt(), 1);  // hostile
  const Value id = ask(march(home, ofFriend, attack, champions, 1000))["list"][0]["id"];
  EXPECT_EQ(second.hear(MsgType::ROLE_BE_ATTACK_ALERT)["name"].text(), "Aldric");
  second.ask(build::ROLE_INFO(0));  // as after an event of another server
  const auto told = [&](MsgType type) { return std::ranges::find(second.received, type, &Message::t); };
  // The old alert has to be withdrawn before it is told again, or his game would show the same
  // attack twice.
  EXPECT_LT(told(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE), told(MsgType::ROLE_BE_ATTACK_ALERT));
  goOn();
  const Value own = lastReport(*this)["content"], other = lastReport(second)["content"];
  // One of the two has won and the other has not, so the sum is 1 whichever way the battle goes.
  EXPECT_EQ(own["win"].toInt() + other["win"].toInt(), 1);
  EXPECT_EQ(own["rType"].toInt(), 1);
  EXPECT_EQ(other["rType"].toInt(), 2);
  EXPECT_EQ(pointAt(*this, ofFriend)["show"].toBool(), own["win"].toBool()) << "whether it burns";
  for (const int page : {1, 2}) {
    // The sides are named by their part in the battle and not by who reads, so both readers must
    // get the same tables.
    const Value ours = details(*this, page), theirs = details(second, page);
    for (const char* side : {"attacker", "defender"}) EXPECT_EQ(ours[side], theirs[side]) << page << side;
  }
  const Value losses = details(*this, 1)["attacker"];
  // Every soldier who set out is accounted for: alive, disabled and lost make up the 1000.
  EXPECT_EQ(losses["alive"].toInt() + losses["disabled"].toInt() + losses["lose"].toInt(), 1000);
  EXPECT_GT(losses["lose"].toInt(), 0);
  // The army is still on its way back and carries its disabled as pairs of kind and number; the
  // report must name the same number.
  EXPECT_EQ(ask(build::WORLD_ARMY_DETAIL(id, 1))["desable"][0][1], losses["disabled"]);
  // The second step brings the army home. Not before that does the plunder count as food in the
  // city.
  goOn();
  EXPECT_EQ(ask(build::ROLE_INFO(0))["food"].toInt(), food + details(*this, 1)["food"].toInt());
}

TEST_F(SharedWorld, theNewsTellOfWhatArmiesDo) {
  constexpr int64_t attacked = 1, hasLand = 2, monsterBeaten = 15, defeat = 98, victory = 99;
  const auto news = [](PracticePlayer& player) {
    // PONG comes after whatever the server had to tell before it, so by then the notices are in.
    // As they go into a set, one that comes twice counts once.
    player.firstOf({MsgType::PONG}, build::PING(1));
    std::set<int64_t> ids;
    for (const Message& message : player.received)
      if (message.t == MsgType::ROLE_NOTICE) ids.insert(message.c["id"].toInt());
    return ids;
  };
  using Ids = std::set<int64_t>;
  ask(march(home, wolves, hunt, knights, 500));
  ask(march(home, meadow, attack, champions, 1000));
  // Both armies arrive in this one step, so the news of the hunt and of the land come together.
  server.order("finish");
  EXPECT_EQ(news(*this), (Ids{hasLand, monsterBeaten, victory}));
  // Ten knights are far too few, so the attacker reads of a defeat and the defender of an attack
  // and a victory.
  second.ask(march(ofFriend, home, attack, knights, 10));
  server.order("finish");
  EXPECT_EQ(news(*this), (Ids{attacked, victory}));
  EXPECT_EQ(news(second), (Ids{defeat}));
}

TEST_F(SharedWorld, whoSignsInElsewhereIsToldWhereHePlayedBefore) {
  received.clear();
  PracticePlayer elsewhere{server};
  elsewhere.signIn("player");
  EXPECT_EQ(hear(MsgType::ERROR_ALERT)["alert"].text(), "OTHER_LOGIN");
  connection.send(build::LORD_RENAME("Thief"));  // who has been shut out orders nothing any more
  PracticePlayer::answerTo(build::PING(1));
  // Asked through the new connection: the name is the old one, so the order from the old
  // connection has had no effect.
  EXPECT_EQ(elsewhere.ask(build::ROLE_INFO(0))["name"].text(), "Aldric");
}

TEST_F(SharedWorld, whoeverIsRalliedAgainstSeesHisOwnDefence) {
  const Value called = ask(march(home, ofFriend, rally, champions, 900))["list"][0];
  const Value defence = second.ask(build::WORLD_TEAM_DETAIL(called["id"], called["id"]));
  EXPECT_EQ(defence["soliderNum"].toInt(), 0);  // so there is room for all that an ally sends
  // The first step lets the rally set out, the second lets it strike.
  goOn(2);
  // In this history the one who called the rally finds 3 and the one it struck finds 4. Reports of
  // battles number the sides differently.
  constexpr int64_t attacked = 3, defended = 4;
  for (const auto& [player, side] :
       {std::pair{static_cast<PracticePlayer*>(this), attacked}, {&second, defended}}) {
    const Value past = player->ask(build::WORLD_TEAM_HISTORY())["list"];
    ASSERT_EQ(past.size(), 1u);  // neither of them has an alliance
    EXPECT_EQ(past[0]["rType"].toInt(), side);
  }
}

TEST_F(SharedWorld, theyRallyTogether) {
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) join(*player);
  const Value called = ask(march(home, {608, 489}, rally, champions, 900))["list"][0];
  EXPECT_EQ(second.ask(build::WORLD_TEAM_INFO())["teamAttack"][0]["attacker"]["leader"].text(), "Aldric");
  // Whoever joins marches to the city of the leader, not to the target, and names the rally by its
  // id.
  second.ask(march(ofFriend, home, joins, champions, 700, called["id"].toInt()));
  // Finishes Rowena's march alone. A step for everybody would send the rally off as well, perhaps
  // without her.
  server.order("finish", "Rowena");
  // 900 of the leader and 700 of hers.
  EXPECT_EQ(ask(build::WORLD_TEAM_DETAIL(called["id"], 0))["soliderNum"].toInt(), 1600);
  second.received.clear();
  const int64_t food = second.ask(build::ROLE_INFO(0))["food"].toInt();
  // Three steps: the rally sets out, fights, and comes home with its plunder.
  goOn(3);
  EXPECT_TRUE(second.hear(MsgType::ALLIANCE_CONVERGE_RENIVE_HINT));  // nobody can join any more
  const int64_t share = details(second, 1)["food"].toInt();
  EXPECT_LT(share, details(*this, 1)["food"].toInt());  // he has come with less
  // Her share is credited to her own city, and it is the amount her report names.
  EXPECT_EQ(second.ask(build::ROLE_INFO(0))["food"].toInt(), food + share);
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) {
    const Value report = lastReport(*player)["content"];
    EXPECT_EQ(report["rType"].toInt(), 3);
    EXPECT_EQ(report["atcNum"].toInt(), 2);
    EXPECT_EQ(report["win"].toInt(), 1);
  }
}

TEST_F(SharedWorld, whoSignsInSeesWhatHisAllianceIsAbout) {
  using enum MsgType;
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) join(*player);
  connection.send(build::FAMLIY_CHAT_INFO("To the bridge!"));
  ask(march(home, {608, 489}, rally, champions, 900));
  for (int i = 0; i < 2; ++i) {  // also if his game goes on after a broken link
    second.received.clear();
    second.ask(build::ROLE_INFO(0));
    EXPECT_EQ(second.hear(ALLIANCE_CONVERGE_HINT)["atc"].toInt(), 1);
    // Exactly one withdrawal for each sign-in: it clears what his game may still show before the
    // rallies are told anew.
    EXPECT_EQ(std::ranges::count(second.received, ALLIANCE_CONVERGE_RENIVE_HINT, &Message::t), 1);
  }
  second.ask(build::FAMILY_MEMBER_ESC());
  // Leaving takes away all that belonged to the alliance: the chat is cleared, its record comes
  // empty, and the rally is withdrawn.
  EXPECT_EQ(second.hear(MSG_WORLD_CHAT_CLEAR)["type"].toInt(), 2);
  EXPECT_EQ(second.hear(GET_CHAT_RECORD)["familyList"].size(), 0u);
  EXPECT_EQ(second.hear(ALLIANCE_CONVERGE_RENIVE_HINT)["atc"].toInt(), 1);
  second.received.clear();
  // Half an hour and one second.
  constexpr const char* aWhile = "1801";  // before he may join one again
  server.order("pass", aWhile);
  join(second);
  const Value said = second.hear(GET_CHAT_RECORD)["familyList"];
  // The record keeps its order: what was said first, then the notice of the rally that was called
  // after it.
  EXPECT_EQ(said[0]["content"][0].text(), "To the bridge!");
  EXPECT_EQ(said[1]["noticeId"].toInt(), NOTICE_RALLY);
  EXPECT_EQ(second.hear(WORLD_TEAM_CREATE)["atc"].toInt(), 1);
}

TEST_F(SharedWorld, theMapChangesColoursWithAlliances) {
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) join(*player);
  EXPECT_EQ(pointAt(*this, ofFriend)["state"].toInt(), OCC_STATE_ALLIED);
  received.clear();
  second.ask(build::FAMILY_MEMBER_ESC());
  const Value seen = hear(MsgType::WORLD_MAP_VIEW)["plist"];  // without having asked
  const auto city = std::ranges::find_if(seen.items(), [](const Value& point) {
    return point["x"].toInt() == ofFriend.x && point["y"].toInt() == ofFriend.y;
  });
  // Without his city in the answer there would be nothing to look at in the next line.
  ASSERT_NE(city, seen.items().end());
  EXPECT_EQ((*city)["state"].toInt(), OCC_STATE_HOSTILE);
  EXPECT_TRUE(second.hear(MsgType::WORLD_FORTRESS_FAMILY_UPDATE)) << "the forts are no longer his";
}

TEST_F(PracticeTest, whoHasNotComeYetIsAsStrongAsHeIsKnownToBe) {
  signIn();
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  // Rowena has not signed in during this test, yet she is among those who can be invited, and her
  // power has to be known all the same.
  const Value players = ask(build::FAMILY_REQUEST_INIT())["list"];
  const auto rowena =
      std::ranges::find_if(players.items(), [](const Value& one) { return one["name"].text() == "Rowena"; });
  ASSERT_NE(rowena, players.items().end());
  EXPECT_GT((*rowena)["power"].toInt(), 0);
}

TEST_F(SharedWorld, membersSeeWhoComesAndRises) {
  constexpr int64_t officer = 3;
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  // With 1 whoever applies becomes a member at once. With 2, or when nothing has been set, a
  // leader has to answer first.
  ask(build::FAMILY_RECRUIT_OPEN(1));
  received.clear();
  second.connection.send(build::FAMILY_APPLY_NAME("Lionheart"));
  const Value members = hear(MsgType::MSG_FAMILY_INIT_MEMBER_LIST)["list"];
  // The founder stands first, so the newcomer is entry 1 in both lists.
  ASSERT_EQ(members.size(), 2u);
  second.received.clear();
  connection.send(build::FAMILY_SET_DEGREE(members[1]["uid"], officer));
  EXPECT_EQ(second.hear(MsgType::MSG_FAMILY_INIT_MEMBER_LIST)["list"][1]["degree"].toInt(), officer);
}

TEST_F(SharedWorld, whoLeavesHisAllianceGetsHisArmyBack) {
  constexpr int64_t reinforce = 91, returns = 40;
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) join(*player);
  // Taken before the army leaves, to show that soldiers who stand in a friend's city still count
  // for their own lord.
  const Value power = ask(build::ROLE_INFO(0))["fightPower"];
  ask(march(home, ofFriend, reinforce, champions, 500));
  goOn();
  EXPECT_EQ(ask(build::ROLE_INFO(0))["fightPower"], power);  // they are still his
  received.clear();
  // The host leaves, not the owner of the army. With the alliance the right to stand there ends,
  // and the guest is told unasked that his army returns.
  second.connection.send(build::FAMILY_MEMBER_ESC());
  EXPECT_EQ(hear(MsgType::WORLD_ARMY_DP_UPDATE)["list"][0]["status"].toInt(), returns);
}

TEST_F(SharedWorld, aMonsterKeepsTheWoundsOfTheFirstForTheNext) {
  const int64_t whole = pointAt(second, wolves)["bossHp"].toInt();
  // Ten militia lose, but they have to do some harm, or there would be no wounds to keep.
  ask(march(home, wolves, hunt, militia, 10));
  goOn();
  EXPECT_EQ(lastReport(*this)["content"]["win"].toInt(), 0);
  // Read through the other player, since the wounds belong to the monster and not to the one who
  // dealt them.
  const int64_t left = pointAt(second, wolves)["bossHp"].toInt();
  EXPECT_GT(left, 0);
  EXPECT_LT(left, whole);
  second.ask(march(ofFriend, wolves, hunt, knights, 100));
  goOn();
  EXPECT_EQ(lastReport(second)["content"]["zm"].toInt(), left);
  EXPECT_FALSE(pointAt(*this, wolves));
}

TEST_F(SharedWorld, whatHappensWhileAPlayerLooksElsewhereIsToldAsHeComesBack) {
  EXPECT_TRUE(pointAt(second, wolves));
  second.ask(build::WORLD_MAP_VIEW(700, 700));
  const Value id = ask(march(home, wolves, hunt, knights, 500))["list"][0]["id"];
  // Looking at the place again is enough to be told of the army that set out in the meantime.
  second.ask(build::WORLD_MAP_VIEW(home.x, home.y, 1));
  EXPECT_EQ(second.hear(MsgType::WORLD_ARMY_DP_UPDATE)["list"][0]["id"], id);
  second.ask(build::WORLD_MAP_VIEW(700, 700));
  goOn();
  EXPECT_EQ(second.ask(build::WORLD_MAP_ARMY_STATE(id))["rm"].toInt(), 0) << "he sees it no more";
  // The answer has to name the tile although it is bare now. If it left the tile out, his map
  // would keep the wolves he saw before.
  EXPECT_TRUE(toldOf(second, wolves)) << "his map still shows them";
  EXPECT_FALSE(pointAt(second, wolves));
}

TEST_F(SharedWorld, whoComesTooLateForAMonsterIsTold) {
  ask(march(home, wolves, hunt, knights, 500));
  // Both arrive in the same step. The army that set out first beats the wolves, and the second
  // finds nothing left to fight.
  second.ask(march(ofFriend, wolves, hunt, knights, 100));
  second.received.clear();
  goOn();
  EXPECT_EQ(second.hear(MsgType::ERROR_ALERT)["alert"].text(), "EVENT_NOT_REWARD");
}

TEST_F(SharedWorld, anArmyIsWhereItStays) {
  constexpr int64_t station = 43;
  constexpr Tile field{612, 490};
  ask(march(home, wolves, hunt, militia, 50));
  Message order = march(home, field, station, champions, 100);
  // march() knows nothing of ships, so the type is added to the finished message.
  order.c.set("shipType", 2);
  const Value queued = ask(order)["list"][0];
  // The index is given as the army sets out and stays 2 when the first army is gone; the check
  // further down would fail if armies were counted anew.
  EXPECT_EQ(queued["index"].toInt(), 2);
  goOn(2);  // the first is at home again
  const Value army = ask(build::WORLD_ARMY_DETAIL(queued["id"], 1));
  // Two different answers tell where the army is, and both have to name the field rather than the
  // city it came from.
  for (const Value& told : {army, ask(build::CITY_ARMY_INFO())["armys"][0]})
    EXPECT_EQ((Tile{told["x"].toInt(), told["y"].toInt()}), field);
  EXPECT_EQ(army["index"].toInt(), 2);
  // The type stands before the last two digits: any id from 200 to 299 gives 2.
  EXPECT_EQ(army["shipId"].toInt() / 100, 2);
}

TEST_F(SharedWorld, aLordHearsOfAllWhoGuardHisCityAndSendsThemHome) {
  constexpr int64_t station = 43, help = 91;
  join(*this);
  join(second);
  // An army that is merely stationed and one sent as help are both guests, and the lord can send
  // either home.
  for (const int64_t way : {station, help}) {
    received.clear();
    const Value guest = second.ask(march(ofFriend, home, way, champions, 100))["list"][0]["id"];
    goOn();
    hear(MsgType::WORLD_TEAM_CITY_ARMY_WAIT);
    const Value guests = ask(build::WORLD_TEAM_CITY_ARMY());
    ASSERT_EQ(guests["list"].size(), 1u);
    ask(build::WORLD_TEAM_REJECT_ARMY(guests["teamId"], guest));
    EXPECT_EQ(ask(build::WORLD_TEAM_CITY_ARMY())["list"].size(), 0u) << way;
  }
  // One entry for each of the two guests, though both have been sent away.
  EXPECT_EQ(ask(build::ROLE_DEFENS_HISTORY())["list"].size(), 2u);
  const Value guest = second.ask(march(ofFriend, home, help, champions, 100))["list"][0]["id"];
  goOn();
  hear(MsgType::WORLD_TEAM_CITY_ARMY_WAIT);
  // Cleared so that the message awaited below is about the departure; the one about the arrival
  // has the same type.
  received.clear();
  second.firstOf({MsgType::WORLD_ARMY_DP_UPDATE}, build::WORLD_MAP_ARMY_CALL_BACK(guest));
  hear(MsgType::WORLD_TEAM_CITY_ARMY_WAIT);
}

TEST_F(SharedWorld, landBelongsToWhoTakesItUntilItIsTakenOrLeft) {
  received.clear();
  // The spy has to go while the land is still wild: his report is compared with the guards that
  // the path names.
  connection.send(build::WORLD_MAP_SPY(meadow.x, meadow.y));
  hear(MsgType::WORLD_ARMY_DP);
  goOn();
  const Value seen = ask(build::ROLE_MAIL_SPY_REPORT(lastReport(*this, 4)["uid"]));
  const Value path = ask(build::WORLD_MAP_PATH(home.x, home.y, meadow.x, meadow.y, attack));
  EXPECT_EQ(seen["army"], path["npcValue"]);

  ask(march(home, meadow, attack, champions, 1000));
  // Ten militia would not be enough to take land, but by the time they arrive it belongs to their
  // own lord.
  ask(march(home, meadow, attack, militia, 10));
  goOn();
  // The owner's uid, as the other player sees it, is that of the lord of the city.
  EXPECT_EQ(pointAt(second, meadow)["uid"], pointAt(*this, home)["uid"]);
  goOn();
  const auto levels = [this] {
    return ask(build::ACTIVITY_INIT_VIEW(ACTIVITY_ID_LAND_EXPAND))["landLv"].toInt();
  };
  const int64_t before = levels();
  // Giving up land takes time as well, so it is still his until the next step.
  ask(build::WORLD_MAP_DROP_POINT(meadow.x, meadow.y, {}));
  goOn();
  EXPECT_FALSE(pointAt(second, meadow));
  // The event counts the land he holds, so its level has to sink with the loss.
  EXPECT_LT(levels(), before);
}

TEST_F(SharedWorld, aShieldIsSeenAtOnceAndArmiesAreToldOfIt) {
  second.ask(build::WORLD_MAP_VIEW(home.x, home.y));
  // The army sets out before the shield is raised, so it is on the way when the city becomes
  // closed to it.
  second.ask(march(ofFriend, home, attack, champions, 500));
  second.received.clear();
  ask(build::ROLE_PROTECTED());
  constexpr int64_t raised = 2, none = -1;
  EXPECT_EQ(second.hear(MsgType::WORLD_POINT)["protectedType"].toInt(), raised);
  second.received.clear();
  // The army learns of the shield when it arrives, and its lord is told why there is no battle.
  goOn();
  EXPECT_EQ(second.hear(MsgType::ERROR_ALERT)["alert"].text(), "PROTECTED_PALYER");
  second.received.clear();
  ask(build::ROLE_CANCEL_PROTECTED());
  EXPECT_EQ(second.hear(MsgType::WORLD_POINT)["protectedType"].toInt(), none);
}

TEST_F(PracticeTest, aShieldThatRunsOutIsGoneFromTheMap) {
  signIn();
  ask(build::WORLD_MAP_VIEW(home.x, home.y));
  const int64_t left = ask(build::ROLE_PROTECTED())["time"].toInt();
  received.clear();
  // One second more than the shield lasts.
  server.order("pass", std::to_string(left + 1));
  firstOf({MsgType::PONG}, build::PING(1));
  const auto isHome = [](const Message& one) {
    return one.t == MsgType::WORLD_POINT && one.c["x"].toInt() == home.x && one.c["y"].toInt() == home.y;
  };
  // Searched from the end: the city may be told several times while time passes, and the last word
  // is what the map shows.
  const auto last = std::find_if(received.rbegin(), received.rend(), isHome);
  ASSERT_NE(last, received.rend());
  EXPECT_EQ(last->c["protectedType"].toInt(), -1);
}

TEST_F(SharedWorld, othersSeeAtOnceHowALordLooks) {
  // Changes are told to those who look at the place, so the second player has to look at it first.
  second.ask(build::WORLD_MAP_VIEW(home.x, home.y));
  second.received.clear();
  ask(build::UPDATE_ROLE_TITLE(1));
  EXPECT_EQ(second.hear(MsgType::WORLD_POINT)["title"].toInt(), 1);
  second.received.clear();
  ask(build::MSG_ADORNMENT_EQUIPT(2));
  EXPECT_TRUE(second.hear(MsgType::WORLD_POINT)["adornment"].toBool());
  // The member list goes to members, so both need the same alliance before the name changes.
  // Without one the map alone would tell of it.
  join(*this);
  join(second);
  second.received.clear();
  ask(build::LORD_RENAME("Freydis"));
  EXPECT_EQ(second.hear(MsgType::WORLD_POINT)["name"].text(), "Freydis");
  EXPECT_NE(toJson(second.hear(MsgType::MSG_FAMILY_INIT_MEMBER_LIST)).find("Freydis"), std::string::npos);
}

TEST_F(SharedWorld, membersSeeWhatOneOfThemHasEarnedAtOnce) {
  join(*this);
  join(second);
  const Value given = ask(build::KINGDOM_FOUNDATION_DONATE())["list"];
  ASSERT_GT(given.size(), 0u);
  second.received.clear();
  // Sent without waiting for an answer; what matters is that the other member gets the new list
  // without asking.
  connection.send(build::KINGDOM_DONATE_ITEM(given[0]["defId"], 1));
  EXPECT_TRUE(second.hear(MsgType::MSG_FAMILY_INIT_MEMBER_LIST));
}

TEST_F(SharedWorld, allLeadersSeeWhoAppliesAndWhoHasHisAnswer) {
  constexpr int64_t viceChief = 2;
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  ask(build::FAMILY_RECRUIT_OPEN(1));
  received.clear();
  second.connection.send(build::FAMILY_APPLY_NAME("Lionheart"));
  const Value friendUid = hear(MsgType::MSG_FAMILY_INIT_MEMBER_LIST)["list"][1]["uid"];
  second.received.clear();
  connection.send(build::FAMILY_SET_DEGREE(friendUid, viceChief));
  // Waits until the new rank has reached him, since what follows is told to leaders.
  second.hear(MsgType::MSG_FAMILY_INIT_MEMBER_LIST);
  second.received.clear();
  ask(build::FAMILY_RECRUIT_OPEN(2));
  EXPECT_EQ(second.hear(MsgType::FAMILY_INIT)["recruit"].toInt(), 2);

  // Somebody without an alliance who is not signed in; the server is made to act for him with a
  // message written out as text.
  const std::string stranger = ask(build::FAMILY_REQUEST_INIT())["list"][0]["name"].toText();
  second.received.clear();
  server.order("as", stranger + R"( FAMILY_APPLY_NAME {"name": "Lionheart"})");
  const Value applicant = second.hear(MsgType::FAMILY_INVITE_LIST)["list"][0]["uid"];
  second.received.clear();
  // The chief decides, and the vice chief has to hear of it, or he would go on seeing an
  // application that has been answered.
  ask(build::FAMILY_APPLY_INVITE(applicant, 1));
  EXPECT_EQ(second.hear(MsgType::FAMILY_APPLY_INVITE)["uid"], applicant);
}

TEST_F(PracticeTest, whoIsSentAwayMeanwhileReadsOfItLater) {
  signIn();
  const Value alliance = ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  Value uid;
  {
    // The guest's connection ends with this block, so he is away when he is sent off.
    PracticePlayer guest(server);
    guest.signIn("friend");
    guest.ask(build::FAMILY_APPLY(alliance["uid"]));
    uid = ask(build::FAMILY_INVITE_LIST())["list"][0]["uid"];
    ask(build::FAMILY_APPLY_INVITE(uid, 1));
  }
  ask(build::FAMILY_LIST());  // by now the server knows that he has gone
  connection.send(build::FAMILY_KICK(uid));
  // Orders on one connection are handled in turn. Once this is answered the kick is done, and the
  // guest can come back over another connection and find his letter.
  ask(build::FAMILY_LIST());
  PracticePlayer again(server);
  again.signIn("friend");
  EXPECT_NE(toJson(again.ask(build::ROLE_MAIL_INFO(2))).find("tid94290"), std::string::npos);
}

TEST_F(SharedWorld, aRallyThatIsCalledOffIsOverForFriendsAndFoes) {
  const auto callOff = [&](Tile target) {
    const Value called = ask(march(home, target, rally, champions, 500));
    // Cleared after the rally has been called, so that what is heard next is about its end.
    second.received.clear();
    ask(build::WORLD_TEAM_RELEASE(called["list"][0]["id"]));
  };
  // The target gets two messages: the attack no longer threatens him, and the rally is gone.
  callOff(ofFriend);
  second.hear(MsgType::ROLE_BE_ATTACK_ALERT_REMOVE);
  second.hear(MsgType::WORLD_TEAM_RELEASE);
  join(*this);
  join(second);
  callOff({608, 489});
  second.hear(MsgType::WORLD_TEAM_RELEASE);

  const Value called = ask(march(home, {608, 489}, rally, champions, 500));
  // Lets the rally set out. From then on it is no longer released but called back, which has to
  // tell the allies just the same.
  goOn();
  second.received.clear();
  connection.send(build::WORLD_TEAM_CALL_BACK(called["list"][0]["id"], 1));  // on its way
  second.hear(MsgType::WORLD_TEAM_RELEASE);
}

TEST_F(SharedWorld, aNewcomerIsAtPeaceBesideLandThatHeCanTake) {
  PracticePlayer third(server);
  third.connect();
  third.answerTo(build::AUTH_SIGN_LOGIN(third.get("/quickLogin?sid=23")["cn"]));
  third.answerTo(build::AUTH_SELECT_COUNTRY(1, "null", 1));
  const Value info = third.ask(build::ROLE_INFO(0));
  // The tile next to the new city, which has to be free land.
  const Tile city{info["x"].toInt(), info["y"].toInt()}, first{city.x + 1, city.y};
  EXPECT_EQ(third.ask(build::ROLE_MAIL_INFO(2))["list"].size(), 1u);  // a welcome
  EXPECT_FALSE(pointAt(third, first));
  EXPECT_EQ(third.ask(build::WORLD_MAP_PATH(city.x, city.y, first.x, first.y, attack))["npc"].toInt(), 45);
  received.clear();
  connection.send(march(home, city, attack, champions, 100));
  EXPECT_EQ(hear(MsgType::ERROR_ALERT)["alert"].text(), "PROTECTED_PALYER");
}

TEST_F(PracticeTest, friendsLiveNearEachOtherWhoeverComesFirst) {
  // The newcomer is placed before the other player has signed in, so the server must already know
  // where the others live.
  connect();
  answerTo(build::AUTH_SIGN_LOGIN(get("/quickLogin?sid=23")["cn"]));
  answerTo(build::AUTH_SELECT_COUNTRY(1, "null", 1));
  const Value newcomer = ask(build::ROLE_INFO(0));
  PracticePlayer second(server);
  second.signIn();
  const Value old = second.ask(build::ROLE_INFO(0));
  // Fewer than 50 tiles apart in each direction.
  EXPECT_LT(std::abs(newcomer["x"].toInt() - old["x"].toInt()), 50);
  EXPECT_LT(std::abs(newcomer["y"].toInt() - old["y"].toInt()), 50);
}

// ---------------------------------------------------------------- alliances

TEST_F(SharedWorld, anAllianceIsTheSameForAllItsMembers) {
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  const Value listed = second.ask(build::FAMILY_LIST())["list"];
  // Refers into the list above, which has to live as long as the alliance is used. The newest one
  // stands last.
  const Value& alliance = listed[listed.size() - 1];
  ASSERT_EQ(alliance["name"].text(), "Lionheart");

  // Who invites by name is told why nobody comes.
  const auto refusal = [this](const char* name) {
    received.clear();
    connection.send(build::FAMILY_INVITE_NAME(name));
    return hear(MsgType::ERROR_ALERT)["alert"].toText();
  };
  EXPECT_EQ(refusal("Nobody"), "NOT_FOUND_PLAYER");
  EXPECT_EQ(refusal("Tovar"), "HAVE_FAMILY");
  for (int i = 0; i < 2; ++i) {  // also who has not seen the first invitation
    second.received.clear();
    ask(build::FAMILY_INVITE_NAME("Rowena"));
    second.hear(MsgType::FAMILY_REQUEST_LIST);
  }

  // The alliance has not been opened, so even somebody who was invited becomes an applicant, and
  // the leader finds a letter and an entry in the list.
  second.ask(build::FAMILY_APPLY(alliance["uid"]));
  EXPECT_NE(toJson(ask(build::ROLE_MAIL_INFO(2))).find("@Rowena"), std::string::npos);
  const Value applicant = ask(build::FAMILY_INVITE_LIST())["list"][0];
  EXPECT_EQ(applicant["nickName"].text(), "Rowena");
  second.received.clear();
  ask(build::FAMILY_APPLY_INVITE(applicant["uid"], 1));
  EXPECT_EQ(second.hear(MsgType::FAMILY_UPDATA_INFO)["familyUid"], alliance["uid"]);
  EXPECT_EQ(second.ask(build::MSG_FAMILY_INIT_MEMBER_LIST())["list"].size(), 2u);

  // One asks for help, the other gives it.
  constexpr int64_t farm = 20002;
  received.clear();
  connection.send(build::CITY_BUILDING_UPLEVEL(farm, 8));
  // The full length of the work, to be compared once help has come.
  const int64_t whole = hear(MsgType::CITY_BUILDING_UPLEVEL)["countdown"].toInt();
  ask(build::FAMILY_HELP(farm));
  second.received.clear();
  second.connection.send(build::ROLE_INFO(-1));  // who comes later sees it too
  EXPECT_EQ(second.hear(MsgType::FAMILY_HELP_LIST)["help"][0]["uid"].toInt(), farm);
  received.clear();
  second.received.clear();
  second.ask(build::FAMILY_HELP_ALL());
  EXPECT_EQ(hear(MsgType::FAMILY_HELP_HINT)["name"].text(), "Rowena");
  // Help shortens the work, and the owner is told the new countdown without asking.
  EXPECT_LT(hear(MsgType::CITY_BUILDING_FARMERCHANGE)["list"][0]["countdown"].toInt(), whole);
  // Whoever has helped has nothing more to give for this work, so it leaves his list.
  EXPECT_EQ(second.hear(MsgType::FAMILY_HELP_LIST)["help"].size(), 0u);

  // What the leader marks on the map, all see.
  second.received.clear();
  ask(build::FAMILY_MARK_ADD(meadow.x, meadow.y, 1, "Camp", "We meet here"));
  const Value mark = second.hear(MsgType::WORLD_MARK_LIST)["family"][0];
  EXPECT_EQ(mark["name"].text(), "Camp");
  EXPECT_EQ(mark["read"].toInt(), 0);
  // Looking at the mark is what turns it from unread to read.
  EXPECT_EQ(second.ask(build::FAMILY_MARK_VIEW(meadow.x, meadow.y, 1))["read"].toInt(), 1);

  // Strangers don't hear what allies say.
  received.clear();
  second.connection.send(build::FAMLIY_CHAT_INFO("To the bridge!"));
  EXPECT_EQ(hear(MsgType::FAMLIY_CHAT_INFO)["content"][0].text(), "To the bridge!");

  // Who looks at the hall sees it change.
  second.received.clear();
  ask(build::FAMILY_NOTICE_EDIT(3, "To the bridge!"));
  EXPECT_EQ(second.hear(MsgType::FAMILY_INIT)["notice"].text(), "To the bridge!");

  // The leader goes, and the other one leads.
  second.received.clear();
  ask(build::FAMILY_MEMBER_ESC());
  // An alliance is not left without a head: the remaining member gets degree 1, that of its chief.
  EXPECT_EQ(second.hear(MsgType::FAMILY_UPDATA_INFO)["familyDegree"].toInt(), 1);
}

// ---------------------------------------------------------------- neighbours

struct Neighbours : SharedWorld {
  void pass(int64_t seconds) { server.order("pass", std::to_string(seconds)); }
  void SetUp() override { signIn(); }
};

TEST_F(Neighbours, theyAnswerLettersAndApplications) {
  const Value alliances = ask(build::FAMILY_LIST())["list"];
  ASSERT_GE(alliances.size(), 3u);
  // Looks for an alliance whose leader has to answer, since one that takes everybody would prove
  // nothing about answers.
  for (const Value& one : alliances.items())
    if (one["recruit"].toInt() == 2) {
      ask(build::FAMILY_APPLY(one["uid"]));
      break;
    }
  ask(build::CHAT_MAIL("Tovar", "", "Good morning! Where do we meet?"));
  // The reply has to come in the language of the letter, which the last check sees by a character
  // of it.
  ask(build::CHAT_MAIL("Itzel", "", "你在哪里？"));
  received.clear();
  pass(60);
  EXPECT_NE(hear(MsgType::FAMILY_UPDATA_INFO)["familyUid"].toInt(), 0);
  const Value letters = ask(build::ROLE_MAIL_INFO(1))["list"];
  ASSERT_EQ(letters.size(), 2u);
  EXPECT_NE(letters[0]["content"][1].toText().find("616,488"), std::string::npos);
  EXPECT_NE(letters[1]["content"][1].toText().find("我"), std::string::npos);
}

TEST_F(Neighbours, theyAttackWhoeverIsNoLongerProtected) {
  int64_t attacks = 0;
  // Goes on by the hour, for 40 hours at most, until the first attack is found.
  for (int i = 0; i < 40 && !attacks; ++i) {
    pass(3600);
    const Value reports = ask(build::ROLE_MAIL_INFO(3))["list"];
    for (const Value& report : reports.items()) {
      constexpr int64_t defended = 2;
      if (report["content"]["rType"].toInt() != defended) continue;
      ++attacks;
      EXPECT_EQ(report["content"]["win"].toInt(), 1);
    }
  }
  // Fails if nobody came in all that time, and also if more than one attack came within the last
  // hour.
  EXPECT_EQ(attacks, 1);
}

// ---------------------------------------------------------------- the kingdom

TEST_F(Neighbours, whoeverKeepsTheThroneIsKingOfAll) {
  constexpr int64_t occupy = 121, held = 2, ruled = 3, goesHome = 40, officers = 1, treasury = 2,
                    granaries = 2, chancellor = 2;
  constexpr Tile throne{600, 600};
  const auto state = [this] { return ask(build::WORLD_THRONE_MORALE())["st"].toInt(); };
  second.signIn("friend");
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  join(second);
  second.ask(march(ofFriend, throne, occupy, militia, 100));
  // The cast gives the list a single type, which the others have already.
  for (const int64_t soldiers : {champions, knights, int64_t(304)})
    ask(march(home, throne, occupy, soldiers, 1000));
  goOn();
  EXPECT_EQ(state(), held);
  pass(20 * 60);
  const Value hearts = second.ask(build::WORLD_THRONE_MORALE())["list"];
  EXPECT_EQ(hearts[0]["fnm"].text(), "Lionheart");
  // One point for each minute the throne is held, give or take one.
  EXPECT_NEAR(hearts[0]["sc"].toNumber(), 20, 1);

  pass(75 * 60);
  second.ask(build::WORLD_THRONE_MORALE());  // and hears all that has happened
  // Sent 95 minutes after the throne was taken. Fifteen minutes later the matter is settled, and
  // the army has to be on its way home instead of fighting for it.
  const Value late = second.ask(march(ofFriend, throne, occupy, militia, 100))["list"][0];
  pass(15 * 60);
  EXPECT_EQ(state(), ruled);
  EXPECT_TRUE(second.hear(MsgType::ROLE_NOTICE));
  EXPECT_EQ(lastReport(*this, 2)["title"].text(), "tid94661");
  EXPECT_GE(ask(build::WORLD_THRONE_INIT())["list"].size(), 1u);
  EXPECT_EQ(second.ask(build::WORLD_ARMY_DETAIL(late["id"], 0))["status"].toInt(), goesHome);
  EXPECT_EQ(second.ask(build::KINGDOM_TYPE_DETAIL(officers))["list"][0]["name"].text(), "Aldric");
  second.received.clear();
  // She belongs to the king's alliance, but that does not give her the right to proclaim.
  second.connection.send(build::KINGDOM_NATIONAL_POLICY_PUBLISH(granaries, "", 0));
  EXPECT_EQ(second.hear(MsgType::ERROR_ALERT)["alert"].text(), "NO_RIGHT_PUBLISH_POLICY");
  second.received.clear();
  ask(build::KINGDOM_NATIONAL_POLICY_PUBLISH(granaries, "Bread,beer", 0));
  EXPECT_TRUE(second.hear(MsgType::ROLE_PROPERTY_UPDATE));  // it is good for all
  second.ask(build::WORLD_THRONE_MORALE());                 // and hears all that has happened
  const std::string history = toJson(second.ask(build::KINGDOM_TYPE_DETAIL(treasury))["exHistory"]);
  // Commas separate the parts of an entry in the history, so the one in the name has to become a
  // blank, or the entry would have a part too many.
  EXPECT_TRUE(history.find(",Bread beer,") != history.npos) << history;

  second.received.clear();
  // The last number tells what is done: 1 appoints, 2 dismisses.
  ask(build::KINGDOM_ADMIN_OFFICER("Rowena", chancellor, 1));
  EXPECT_EQ(second.hear(MsgType::KINGDOM_TYPE_DETAIL)["list"].size(), 2u);  // he needn't look again
  const auto knowsHisOffice = [this] {
    return std::ranges::any_of(second.received, [](const Message& told) {
      return told.t == MsgType::KINGDOM_TYPE_DETAIL && told.c["myDegree"].toInt() == chancellor;
    });
  };
  EXPECT_TRUE(runUntil(knowsHisOffice, second.connection, server));
  EXPECT_EQ(lastReport(second, 2)["title"].text(), "tid94650");
  EXPECT_EQ(second.ask(build::CROSS_CHAT_TRUMPET(1, "Hear me!"))["worldDegree"].toInt(), chancellor);
  // Tovar does not hold the office. The dismissal goes by the office, so Rowena loses it and the
  // king alone is left in the list.
  const Value left = ask(build::KINGDOM_ADMIN_OFFICER("Tovar", chancellor, 2))["list"];
  EXPECT_EQ(left.size(), 1u) << "the office is free, whatever name stands beside it";
}

TEST_F(Neighbours, whoLeavesHisAllianceLeavesTheThrone) {
  constexpr int64_t occupy = 121, contested = 1, held = 2;
  const auto state = [this] { return ask(build::WORLD_THRONE_MORALE())["st"].toInt(); };
  ask(build::FAMILY_CREATE("Lionheart", "", 1, 1));
  for (const int64_t soldiers : {champions, knights, int64_t(304)})
    ask(march(home, {600, 600}, occupy, soldiers, 1000));
  goOn();
  EXPECT_EQ(state(), held);
  ask(build::WORLD_MAP_VIEW(600, 600, 0));
  const Value garrison = hear(MsgType::WORLD_ARMY_DP)["list"][0];
  const Value seen = ask(build::WORLD_TEAM_DETAIL(garrison["teamUid"], 0));
  // Three armies of 1000 were sent, but the team asked for counts the soldiers of one.
  EXPECT_EQ(seen["soliderNum"].toInt(), 1000);
  EXPECT_EQ(seen["x"].toInt(), 600);
  ask(build::FAMILY_MEMBER_ESC());
  // Asked at once, without any time passing: the throne is contested as soon as its holder has no
  // alliance.
  EXPECT_EQ(state(), contested);
  received.clear();
  pass(60);
  EXPECT_EQ(hear(MsgType::WORLD_THRONE_CREATE)["fnm"].text(), "");  // the map names nobody any more
}

TEST_F(Neighbours, friendsMeetInTheArenaInItsFinalAtTheEarliest) {
  // Here militia is the rank, the last two digits of a soldier's id, and hides the kind of that
  // name above.
  constexpr int64_t humans = 2, last32 = 3, militia = 1;
  second.signIn("friend");
  Value stages;
  std::vector<int64_t> signedUp;
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) {
    stages = player->ask(build::PVP_INFO(humans, false))["stages"];
    const Value own = player->ask(build::PVP_FORMATION_INFO())["mySoldiers"];
    Value third = Value::list();
    for (const Value& kind : own.items())
      if (kind["id"].toInt() % 100 > militia)
        third.push(Value::table({{"id", kind["id"]}, {"num", kind["num"].toInt() / 3}}));
    for (int64_t line = 0; line < 3; ++line)
      player->ask(build::PVP_FORMATION_SET(Value::table({{"id", line}, {"army", third}})));
    signedUp.push_back(player->ask(build::PVP_SIGN_UP(humans))["list"][humans - 1]["size"].toInt());
  }
  // Both are entered in the same arena, so the second finds one more than the first did.
  EXPECT_EQ(signedUp[1], signedUp[0] + 1);
  // Stages count from 1, so the third has index 2. One second after it closes its matches are
  // settled.
  pass((stages[last32 - 1]["close"].toInt() - serverNow()) / 1000 + 1);
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) {
    const Value matches = player->ask(build::PVP_DETAIL_SCHEDULE(humans, false))["list"];
    const auto half = [&](std::string_view name) {
      const auto own = std::ranges::find_if(matches.items(), [name](const Value& match) {
        return match["atkName"].text() == name || match["defName"].text() == name;
      });
      // Thirty-two fighters make 16 matches: the first eight lead to one side of the final, the
      // other eight to the other. A name that is missing gives 2 and fails both checks.
      return (own - matches.items().begin()) / 8;
    };
    EXPECT_EQ(half("Aldric"), 0) << toJson(matches);
    EXPECT_EQ(half("Rowena"), 1) << toJson(matches);
  }
}

TEST_F(Neighbours, aDragonTakesManyBlows) {
  constexpr int64_t slayers = 50;
  for (int i = 0; i < 2; ++i)
    ask(build::ACTIVITY_UPDATE_DETAIL(slayers, 0, 0, 0));  // it hears the second call
  const Value called = ask(build::ACTIVITY_INIT_VIEW(slayers));
  // The dragon stands where the event says, so the target is read from its panel.
  ask(march(home, {called["x"].toInt(), called["y"].toInt()}, hunt, champions, 1000));
  goOn();
  const Value struck = ask(build::ACTIVITY_INIT_VIEW(slayers));
  EXPECT_EQ(struck["score"].toInt(), 1000);
  // The blow counts for the score, but one army is not enough to kill it.
  EXPECT_EQ(struck["alive"].toInt(), 1);
}

TEST_F(Neighbours, firecrackersDriveTheBeastAway) {
  constexpr int64_t beasts = 74, beast = 11, notices = 2;
  // Four pieces of item 173, one for each blow below. They arrive as a letter and have to be taken
  // out of it before they can be used.
  server.order("mail", R"({"type": 2, "item": [[173, 4]]})");
  ask(build::ROLE_MAIL_GET_ITEM(lastReport(*this, notices)["uid"]));
  ask(build::ACTIVITY_INIT_VIEW(beasts));
  constexpr int64_t ofFeasts = 10;
  const Value all = ask(build::MSG_RUNE_FIND_GUARD(0, ofFeasts, home.x, home.y, Value()))["list"];
  EXPECT_EQ(all.size(), 3u);
  EXPECT_EQ(ask(build::MSG_RUNE_FIND_GUARD(0, ofFeasts, 5, 5, Value()))["list"].size(), 3u) << "from afar";
  const Tile place{all[0]["x"].toInt(), all[0]["y"].toInt()};
  for (int i = 0; i < 4; ++i) {
    // Checked before each blow, so the beast has to withstand three and go with the fourth.
    EXPECT_EQ(pointAt(*this, place)["bossId"].toInt(), beast);
    const Value left = ask(build::MSG_WORLD_ATTACK_NIANSHOU(place.x, place.y));
    EXPECT_GT(left["damage"].toInt(), 0);
    EXPECT_GT(left["items"].size(), 0u);
  }
  EXPECT_FALSE(pointAt(*this, place));
}
