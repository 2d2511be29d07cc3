/*
 * Plays the game against a practice server and checks one feature per test by the messages that
 * come back. A test signs in, sends what the build functions make, and either takes the direct
 * answer from ask or waits with hear for a message of a given type. Time moves by the server's
 * orders: pass takes seconds, and finish ends what is under way. Messages gather in received, so
 * tests clear it before they wait for a type that may have come already. The helpers at the top
 * cover armies, the start of the mines and the steps of a purchase: choosing an offer, ordering it
 * and having the order verified.
 */
#include "model/constants.h"
#include "tables/activities.h"
#include "tables/process.h"
#include "tables/rankings.h"
#include "tests/practice/PracticeTest.h"

namespace {

// The first four are plots with buildings on them. The last two are kinds of what is made there,
// so militia goes with barracks and spikes with gate.
constexpr int barracks = 3001, gate = 5001, hospital = 3005, market = 3009, militia = 101, spikes = 501;

// Messages take an army as a list with one entry per kind; this makes a list of one, so
// army(militia, 20) is [{id: 101, num: 20}].
Value army(int soldier, int count) { return Value::list({Value::table({{"id", soldier}, {"num", count}})}); }

/// Whoever has signed up digs from then on.
void waitForTheMines(PracticeTest& test) {
  constexpr int64_t mineWar = 57;
  // This countdown is in seconds, the unit that pass takes, so it needs no conversion. The extra
  // second puts the clock past the start: with 100 left, 101 pass.
  const int64_t left = test.ask(build::ACTIVITY_INIT_VIEW(mineWar))["countdown"].toInt();
  test.server.order("pass", std::to_string(left + 1));
}

/// As he does in the game; false if it isn't for sale.
bool choose(PracticeTest& test, int64_t offer) {
  // A choice is answered either by its own type or by an alert, so whichever comes first decides.
  return test.firstOf({MsgType::RECHARGE_CHECK, MsgType::ERROR_ALERT}, build::RECHARGE_CHECK(offer)) ==
         MsgType::RECHARGE_CHECK;
}
/// Of the payment server, as anybody can ask for it.
Value order(PracticeTest& test, int64_t offer) {
  // The request goes over HTTP and not through the player's connection, so it has to name him by
  // his uid.
  const std::string uid = test.ask(build::ROLE_INFO(0))["uid"].toText();
  return test.get("/pelko-pay/kxCommonorder?id=" + std::to_string(offer) + "&uid=" + uid);
}
/// For money that nobody has to pay.
void buy(PracticeTest& test, int64_t offer) {
  // The choice must come first, as no order is given for an offer that wasn't chosen. Its result
  // is dropped, so this can also be called for an offer that is refused, as
  // whatIsSoldOnceIsSoldOnce does.
  choose(test, offer);
  test.get("/pelko-pay/apple/buyverify?receipt=1&orderId=" + order(test, offer)["orderId"].toText());
}

}  // namespace

TEST_F(PracticeTest, whatBuildingsOfferIsAnswered) {
  signIn();
  for (const Message& command : std::initializer_list<Message>{
           build::CITY_P_SOLDIER_VIEW(barracks), build::CITY_P_SOLDIER_VIEW(gate), build::CITY_TAX_INFO(),
           build::CITY_TAX_GET({}, 0), build::CITY_P_REVERT_SOLDIER_VIEW({}),
           build::CITY_P_RELIVE_SOLDIER_VIEW(), build::MSG_ADORNMENT_LIST(), build::MSG_ADORNMENT_EQUIPT(1),
           build::WORLD_FORT_HERO_IDENTIFY_LIST(), build::ROLE_BUILD_DATA_RERESH(),
           build::WORLD_MAP_VIEW(612, 488)})
    EXPECT_TRUE(ask(command)) << msgName(command.t);
  // Reading the list of unanswered messages also empties it. That is why PONG shows up once below
  // and is gone when it is read again.
  EXPECT_EQ(server.unanswered(), "");
  server.order("command", "PONG {}");  // only a server says that
  EXPECT_EQ(server.unanswered(), "PONG");
  EXPECT_EQ(server.unanswered(), "");
}

TEST_F(PracticeTest, soldiersAndTrapsAreMadeOneByOneOrForGems) {
  signIn();
  // Both rounds run on the same server and pay one gem each, so the second starts with what the
  // first has left: 5399 after the militia, 5398 after the spikes.
  for (const auto& [plot, kind] : {std::pair{barracks, militia}, {gate, spikes}}) {
    const Value batch = ask(build::CITY_P_SOLDIER(kind, 3, plot));
    EXPECT_EQ(batch["num"].toInt(), 3);
    // The time told is that of one piece, not of the whole batch. After it has passed, num tells
    // how many are still to be made: 2 of 3.
    server.order("pass", std::to_string(inSeconds(batch["time"].toInt())));
    EXPECT_EQ(hear(MsgType::CITY_P_SOLDIER_FINISH)["num"].toInt(), 2);
    connection.send(build::CITY_P_SOLDIER(kind, 3, plot));  // it is busy
    EXPECT_TRUE(hear(MsgType::ERROR_ALERT));
    // Gems finish the rest without the clock moving, so the count drops from 2 straight to 0.
    ask(build::CITY_QUICK_GEM(plot));
    EXPECT_EQ(hear(MsgType::ROLE_GEM_UPDATE)["value"].toInt(), kind == militia ? 5399 : 5398);
    EXPECT_EQ(hear(MsgType::CITY_P_SOLDIER_FINISH)["num"].toInt(), 0);
  }
}

TEST_F(PracticeTest, theWoundedAreHealedAndTheDeadRevivedWithinTheDaysLimit) {
  signIn();
  const int64_t before = ask(build::CITY_P_REVERT_SOLDIER_VIEW({}))["list"][0]["num"].toInt();
  EXPECT_EQ(ask(build::CITY_P_REVERT_SOLDIER(army(militia, 20), 0, 0))["bid"].toInt(), hospital);
  server.order("finish");
  EXPECT_EQ(hear(MsgType::CITY_P_REVERT_SOLDIER_FINISH)["bid"].toInt(), hospital);
  // The view is asked for anew, since the finish message names just the building and not how many
  // are still wounded.
  EXPECT_EQ(ask(build::CITY_P_REVERT_SOLDIER_VIEW({}))["list"][0]["num"].toInt(), before - 20);

  ask(build::CITY_P_RELIVE_SOLDIER(army(militia, 30), 1));
  const Value left = ask(build::CITY_P_RELIVE_SOLDIER_VIEW());
  // This counts those revived so far, so it equals the 30 asked for above.
  EXPECT_EQ(left["relive"].toInt(), 30);
  EXPECT_EQ(left["total"].toInt(), 12);
}

TEST_F(PracticeTest, theCaravanSaysWhatItBringsOnceTheMarketHasGrown) {
  signIn();
  // Signing in already tells the award, so this is the amount before the market grows. The upgrade
  // is done at once, and the server must then tell a larger amount unasked.
  const int64_t before = hear(MsgType::PACKAGE_UPDATE)["award"][0][1].toInt();
  ask(build::CITY_BUILDING_UPLEVEL(market, 5, 1));
  EXPECT_GT(hear(MsgType::PACKAGE_UPDATE)["award"][0][1].toInt(), before);
}

TEST_F(PracticeTest, playersTalkWithEachOther) {
  signIn();
  ask(build::WORLD_CHAT_INFO("Anybody here?"));
  // Aldric is the player himself. Clearing drops what came with his own line, so the name heard
  // after ten seconds has to be that of someone who replies.
  received.clear();
  server.order("pass", "10");
  EXPECT_NE(hear(MsgType::WORLD_CHAT_INFO)["name"].text(), "Aldric");  // so that nobody is alone

  // This account plays as Rowena, the name to which the letter below is addressed.
  PracticePlayer second(server);
  second.signIn("friend");
  ask(build::WORLD_CHAT_INFO("Good morning"));
  EXPECT_EQ(second.hear(MsgType::WORLD_CHAT_INFO)["content"][0].text(), "Good morning");
  EXPECT_EQ(ask(build::CHAT_MAIL("Rowena", "News", "All is well"))["alertId"].toInt(), 559);
  const Value letter = second.ask(build::ROLE_MAIL_INFO(1, 0))["list"][0];
  EXPECT_EQ(letter["source"].text(), "Aldric");
  // Title and text travel in one string, parted by a line break, with a bar before the title. What
  // stands before the bar is left open.
  EXPECT_TRUE(letter["content"][0].text().ends_with("|News\nAll is well"));
}

TEST_F(PracticeTest, alliesSeeAtOnceThatTheDragonHasCome) {
  signIn();
  PracticePlayer second(server);
  second.signIn("friend");
  // The command order takes a message written out as its name and then its body in JSON, like the
  // PONG {} further up.
  server.order("command", R"(FAMILY_APPLY_NAME {"name": "Silver Tide"})");
  const Message call = build::ACTIVITY_UPDATE_DETAIL(ACTIVITY_ID_KILL_DRAGON, 0, 0, 0);
  ask(call);
  // The friend's messages are dropped between the two calls, so the place he hears of must be that
  // of the second.
  second.received.clear();
  const Value called = ask(call);  // it hears every second one
  EXPECT_EQ(second.hear(call.t)["x"], called["x"]);
  EXPECT_GT(called["x"].toInt(), 0);
}

TEST_F(PracticeTest, nobodySpendsWhatHeLacks) {
  signIn();
  connection.send(build::EXPCHAGE_GEM(601));  // of 600
  EXPECT_EQ(hear(MsgType::ERROR_ALERT)["alert"], Value("PAY_GEM_NOT_ENOUGH"));
  received.clear();
  ask(build::EXPCHAGE_GEM(600));
  EXPECT_EQ(hear(MsgType::ROLE_PAYGEM_UPDATE)["value"].toInt(), 0);
  // The refused exchange must have taken nothing: the full 600 are still there to be changed, and
  // the gems rise from 5400 to 6000.
  EXPECT_EQ(hear(MsgType::ROLE_GEM_UPDATE)["value"].toInt(), 6000);
}

TEST_F(PracticeTest, runesAreDrawnForFreeAgainTheNextDay) {
  signIn();
  // This number counts the free draws that are used, not those that are left: 1 on the first day,
  // 0 again after 86400 seconds.
  const auto taken = [this] { return ask(build::RUNE_SEARCH_RIGHT_INIT(1))["freeNum"].toInt(); };
  EXPECT_EQ(taken(), 1);
  server.order("pass", "86400");
  EXPECT_EQ(taken(), 0);
}

TEST_F(PracticeTest, voyagesAndDuelsAreToldAnewAtMidnight) {
  signIn();
  EXPECT_TRUE(hear(MsgType::MSG_SHIP_EXPEDITION_INIT)) << "the harbour shows who has come back";
  // A voyage and a duel are begun so that the new day has something to reset. Nothing is asked for
  // after midnight; the server must tell both by itself.
  ask(build::MSG_SHIP_EXPEDITION(11, 1));
  ask(build::MSG_SHIP_REFIT_ENTER_PVP());
  ask(build::MSG_SHIP_REFIT_PVP_BATTLE(63));
  server.order("pass", "86400");
  // The fallback is -1 because 0 is the expected value: a message without tm must not pass for
  // one.
  EXPECT_EQ(hear(MsgType::MSG_SHIP_EXPEDITION_INIT)["tm"].toInt(-1), 0);
  EXPECT_EQ(hear(MsgType::MSG_SHIP_REFIT_ENTER_PVP)["restChallengeTime"].toInt(), 10);
}

TEST_F(PracticeTest, whatAVoyageHasBroughtIsShown) {
  signIn();
  ask(build::MSG_SHIP_EXPEDITION(11, 1));
  // No time passes in this test, so it is the speed-up that lets the reward be claimed two steps
  // later.
  connection.send(build::MSG_SHIP_EXPEDITION_SPEED(11));
  received.clear();
  connection.send(build::NSG_SHIP_EXPEDITION_REWARD(11));
  EXPECT_EQ(hear(MsgType::ROLE_BACKPACK_ITEM_CHANGE)["processValue"].toInt(), PROCESS_FOUND);
}

TEST_F(PracticeTest, theFirstPurchaseMayBringNoGems) {
  signIn();
  constexpr int64_t firstPurchase = 1, toBuy = 3, ready = 1, fund = 1000;
  const auto status = [this] { return ask(build::ACTIVITY_INIT_VIEW(firstPurchase))["status"].toInt(); };
  EXPECT_EQ(status(), toBuy);
  buy(*this, fund);
  // This has the same type as the answer that status() waits for. Left unread, it could be taken
  // for that answer.
  hear(MsgType::ACTIVITY_INIT_VIEW);  // the fund's
  EXPECT_EQ(status(), ready);
}

TEST_F(PracticeTest, whoAsksForOffersWithoutNamingOneSeesGems) {
  signIn();
  EXPECT_EQ(ask(build::ACTIVITY_INIT_VIEW({}))["activityId"].toInt(), ACTIVITY_ID_RECHARGE_GEM);
}

TEST_F(PracticeTest, whatIsSoldOnceIsSoldOnce) {
  signIn();
  constexpr int64_t fund = 1000, monthCard = 7, secondPack = 1302, gems = 1;
  EXPECT_FALSE(choose(*this, secondPack));  // before the first
  // Of these three, gems alone can be bought again. Comparing with it lets the same lines expect a
  // success for gems and a refusal for the other two.
  for (const int64_t offer : {fund, monthCard, gems}) {
    EXPECT_TRUE(choose(*this, offer)) << offer;
    buy(*this, offer);
    EXPECT_EQ(choose(*this, offer), offer == gems) << offer;
    // Since buy hides a refusal, the balance has to show whether the second purchase counted: it
    // rises for gems and must not for the others.
    const int64_t paid = ask(build::ROLE_INFO(0))["paygem"].toInt();
    buy(*this, offer);  // all the same
    EXPECT_EQ(ask(build::ROLE_INFO(0))["paygem"].toInt() > paid, offer == gems) << offer;
  }
}

TEST_F(PracticeTest, packsAreAsMuchCheaperAsTheirBadgeSays) {
  signIn();
  const Value packs = ask(build::ACTIVITY_INIT_VIEW(ACTIVITY_ID_VALUE_GIFT))["rewarder"];
  // The badge is the saving rounded to a whole percent. 1 - 0.99 / 4.99 is 80.2%, shown as 80; 1 -
  // 4.99 / 14.99 is 66.7%, shown as 67, where cutting off the decimals would give 66.
  EXPECT_EQ(packs[0]["descPercent"].toInt(), 80);  // $0.99 instead of $4.99
  EXPECT_EQ(packs[2]["descPercent"].toInt(), 67);  // $4.99 instead of $14.99
}

TEST_F(PracticeTest, cardsLastAsLongAsTheirTextSays) {
  signIn();
  // Days by the text on the card. Looking up a text that isn't here throws, so a card with a new
  // text fails the test until it is added.
  const std::map<std::string, int64_t> texts{{"tid43060", 30}, {"tid43061", 7}};
  for (const int64_t card : {7, 302, 307}) {
    EXPECT_TRUE(choose(*this, card));
    buy(*this, card);
  }
  // The time left is rounded up to days, as a little of it may be gone by now: 29 days and 23
  // hours count as 30, where plain division gives 29.
  for (const Value& card : ask(build::ACTIVITY_INIT_VIEW(ACTIVITY_ID_MONTH_CARD))["list"].items())
    EXPECT_EQ((card["time"].toInt() + day - 1) / day, texts.at(card["content"].toText()))
        << card["id"].toInt();
}

TEST_F(PracticeTest, nobodyBuysForWhoHasNotChosenThat) {
  signIn();
  constexpr int64_t few = 1, many = 6;
  EXPECT_FALSE(order(*this, few).has("orderId"));
  EXPECT_TRUE(choose(*this, few));
  // Asking for another offer gets no order but leaves the choice standing, so the next line still
  // succeeds. That order uses the choice up, and the same request then gets nothing.
  EXPECT_FALSE(order(*this, many).has("orderId"));
  EXPECT_TRUE(order(*this, few).has("orderId"));
  EXPECT_FALSE(order(*this, few).has("orderId"));
}

TEST_F(PracticeTest, aLotteryTellsAllWhatWasDrawnOnceItWasSeen) {
  signIn();
  constexpr int64_t strip = 49;
  received.clear();
  ask(build::ACTIVITY_UPDATE_DETAIL(strip, 0, 0, 1));
  // The record must not come along with the draw. The call with 0 brings it afterwards, holding
  // the one prize.
  EXPECT_EQ(std::ranges::count(received, MsgType::TIME_TURNPLARE_RECODE, &Message::t), 0);
  connection.send(build::ACTIVITY_UPDATE_DETAIL(strip, 0, 0, 0));
  EXPECT_EQ(hear(MsgType::TIME_TURNPLARE_RECODE)["items"].size(), 1u);
  connection.send(build::ACTIVITY_UPDATE_DETAIL(strip, 0, 0, 10));
  received.clear();
  // Ten and not eleven: the prize that was told before isn't repeated.
  EXPECT_EQ(hear(MsgType::TIME_TURNPLARE_RECODE)["items"].size(), 10u);
}

TEST_F(PracticeTest, whoDigsInAMineIsDrivenOutOrJoined) {
  signIn();
  constexpr int64_t hostile = 1, allied = 4, category = 1, ownMine = 3;
  // Sends 400 militia to a mine and returns once they have arrived. The first update tells that
  // they have set out; it is cleared away so that the second wait ends with the arrival.
  const auto march = [&](int64_t mine) {
    received.clear();
    connection.send(build::ACTIVITY_DIGORE_EXPED(category, mine, army(militia, 400), 0));
    hear(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE);
    received.clear();
    server.order("finish");
    hear(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE);
  };
  ask(build::ACTIVITY_DIGORE_JOIN(category, true));
  connection.send(build::ACTIVITY_DIGORE_EXPED(category, hostile, army(militia, 400), 0));
  EXPECT_EQ(hear(MsgType::ERROR_ALERT)["alert"], Value("ACTIVITY_NO_OPEN"));  // it has not begun
  waitForTheMines(*this);
  EXPECT_GT(ask(build::ACTIVITY_DIGORE_DETAIL(category, hostile))["list"].size(), 0u);
  march(hostile);
  EXPECT_TRUE(hear(MsgType::ROLE_MAIL_NEW));  // the report of the fight
  // Taken after the fight, so that what the first march cost doesn't count. Joining an ally's mine
  // must then leave the power as it is.
  const Value power = ask(build::ROLE_INFO(0))["fightPower"];
  march(allied);
  EXPECT_EQ(ask(build::ROLE_INFO(0))["fightPower"], power);  // the diggers are still his
  EXPECT_EQ(ask(build::ACTIVITY_DIGORE_DETAIL(category, allied))["status"].toInt(), ownMine);
  ask(build::ACTIVITY_DIGORE_TURNOVER_CAPTAIN(category, allied, 1));
  const Value diggers = ask(build::ACTIVITY_DIGORE_DETAIL(category, allied))["list"];
  // The captain stands first in the list, so another name there shows that the lead was handed
  // over.
  EXPECT_NE(diggers[0]["name"].text(), "Aldric");
  ask(build::ACTIVITY_DIGORE_SHOW(category, 1));
  EXPECT_GT(hear(MsgType::ACTIVITY_DIGORE_ARMY_LIST)["list"].size(), 0u);
}

TEST_F(PracticeTest, friendsMeetInTheMines) {
  constexpr int64_t category = 1, mine = 0;
  PracticePlayer second(server);
  signIn();
  second.signIn("friend");
  connection.send(build::ACTIVITY_DIGORE_DETAIL(category, mine));
  EXPECT_EQ(hear(MsgType::ERROR_ALERT)["alert"], Value("ACTIVITY_NO_OPEN"));
  // Declarators are evaluated from left to right, so the first player signs up before the second,
  // whose answer must count one more.
  const Value first = ask(build::ACTIVITY_DIGORE_JOIN(category, true)),
              both = second.ask(build::ACTIVITY_DIGORE_JOIN(category, true));
  EXPECT_EQ(both["size"].toInt(), first["size"].toInt() + 1);
  waitForTheMines(*this);
  // The cast gives both pointers one type, without which the braced list could not be deduced.
  for (PracticePlayer* player : {static_cast<PracticePlayer*>(this), &second}) {
    player->received.clear();
    player->connection.send(build::ACTIVITY_DIGORE_EXPED(category, mine, army(militia, 400), 0));
    player->hear(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE);
  }
  // One order brings both armies in. The player who set out first leads the list.
  server.order("finish");
  const Value diggers = second.ask(build::ACTIVITY_DIGORE_DETAIL(category, mine))["list"];
  ASSERT_EQ(diggers.size(), 2u);
  EXPECT_EQ(diggers[0]["name"].text(), "Aldric");  // the captain
  EXPECT_EQ(diggers[1]["soliderNum"].toInt(), 400);
  constexpr int64_t halfAnHour = 1800, merits = 103;
  server.order("pass", std::to_string(halfAnHour));
  EXPECT_GT(ask(build::ACTIVITY_DIGORE_RANK(category, merits))["list"].size(), 0u);
  EXPECT_EQ(ask(build::ACTIVITY_DIGORE_RANK(category + 1, merits))["list"].size(), 0u);  // has its own
}

TEST_F(PracticeTest, whoNeverPlayedIsInNoRanking) {
  signIn();
  const Value all = ask(build::WORLD_RANK_LIST(RankType::PERSONAL))["list"];
  EXPECT_GT(all.size(), 1u);
  constexpr size_t townCentre = 4;
  for (const Value& one : all.items()) EXPECT_GT(one["item"][townCentre].toInt(), 0) << toJson(one);
}

TEST_F(PracticeTest, whoSpendsFewGemsIsInNoRanking) {
  signIn();
  constexpr int atOnce = 1;
  // The rounds add up on one server: 5 soldiers cost too little to be listed, and 500 more bring
  // the list from 0 entries to 1.
  for (const auto& [soldiers, listed] : {std::pair{5, 0u}, {500, 1u}}) {
    ask(build::CITY_P_SOLDIER(militia, soldiers, barracks, atOnce));
    EXPECT_EQ(ask(build::WORLD_RANK_LIST(RankType::COST_RANK))["list"].size(), listed);
  }
}

TEST_F(PracticeTest, alliancesAreRankedWithTheirForts) {
  signIn();
  constexpr size_t forts = 7;
  const Value all = ask(build::WORLD_RANK_LIST(RankType::ALLIANCE))["list"];
  EXPECT_TRUE(std::ranges::any_of(all.items(), [](const Value& one) {
    return one["item"][forts].toInt() > 0;
  })) << toJson(all);
}

TEST_F(PracticeTest, whatEventsGiveIsShown) {
  signIn();
  constexpr int field = 10001, atOnce = 1, chest = 7101, ring = ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW;
  ask(build::CITY_BUILDING_UPLEVEL(field, 4, atOnce));
  for (int i = 0; i < 2; ++i) ask(build::ACTIVITY_UPDATE_DETAIL(ring, 0, 0, 10));
  for (const Message& claim :
       {build::ACTIVITY_UPDATE_DETAIL(ACTIVITY_ID_NEW_YEAR, chest, 2, 0),
        build::ACTIVITY_UPDATE_DETAIL(ACTIVITY_ID_ALLIANCE_STRENGTH, 1000, 0, 0),
        build::ACTIVITY_UPDATE_DETAIL(ring, 0, 0, -1), build::EXCHANGE_ACTIVITY("WELCOME")}) {
    // The claims share the same two checks, so a failure has to say which of them it belongs to.
    SCOPED_TRACE(toJson(claim));
    EXPECT_TRUE(ask(claim));
    EXPECT_GT(hear(MsgType::ACTIVITY_FINISH_REWARD)["items"].size(), 0u);
  }
}

TEST_F(PracticeTest, shopsTakeThePointsOfTheirEvents) {
  signIn();
  // Returns the points of an event and checks on the way that its shop shows the same number, so
  // both are compared at every stage below.
  const auto points = [&](int64_t activity, int64_t shop) {
    const int64_t shown = ask(build::ACTIVITY_INIT_VIEW(activity))["score"].toInt();
    EXPECT_EQ(ask(build::SHOP_INIT(shop))["score"].toInt(), shown);
    return shown;
  };
  constexpr int64_t mines = 57, strip = 49, freeMine = 0;
  const int64_t before = points(mines, SHOP_DIGORE);
  ask(build::ACTIVITY_DIGORE_JOIN(1, true));
  waitForTheMines(*this);
  connection.send(build::ACTIVITY_DIGORE_EXPED(1, freeMine, army(militia, 400), 0));
  // Each step waits for the update of the stage before, clears it and ends the next stage. The
  // update after the last one is awaited below, before the points are read.
  for (const char* step : {"arrives", "has dug", "is home"}) {
    SCOPED_TRACE(step);
    hear(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE);
    received.clear();
    server.order("finish");
  }
  hear(MsgType::ACTIVITY_DIGORE_ARMY_UPDATE);
  const int64_t dug = points(mines, SHOP_DIGORE);
  EXPECT_GT(dug, before);
  const Value goods = ask(build::SHOP_INIT(SHOP_DIGORE))["list"][0];
  ask(build::SHOP_BUY(SHOP_DIGORE, goods["id"], 1, 0));
  // The second part of the price is the amount, so buying one piece lowers the points by exactly
  // that.
  EXPECT_EQ(points(mines, SHOP_DIGORE), dug - goods["price"][1].toInt());

  const int64_t drawn = points(strip, SHOP_TURNPLATE);
  ask(build::ACTIVITY_UPDATE_DETAIL(strip, 0, 0, 1));
  EXPECT_EQ(points(strip, SHOP_TURNPLATE), drawn + 10);
}

TEST_F(PracticeTest, aGiftOfTheDayIsMarkedUntilItIsTaken) {
  constexpr int64_t sevenGifts = 66;
  // The marks are keyed by the activity's number as text, here "66", next to named ones such as
  // the task below.
  const std::string key = std::to_string(sevenGifts);
  signIn();
  server.order("pass", "86400");
  received.clear();
  const Value marks = hear(MsgType::MSG_RED_POINT_UPDATE);
  EXPECT_EQ(marks[key].toInt(), 1);
  EXPECT_EQ(marks["world_task_2"].toInt(), 1);  // steps of his town
  ask(build::ACTIVITY_INIT_VIEW(sevenGifts));   // all else that the day brings has come by then
  ask(build::ACTIVITY_UPDATE_DETAIL(sevenGifts, 0, 0, 0));
  EXPECT_EQ(hear(MsgType::MSG_RED_POINT_UPDATE)[key].toInt(), 0);
}

TEST_F(PracticeTest, redPacketsFallOnForWhoSignsInAgain) {
  signIn();
  buy(*this, 1);
  hear(MsgType::REDBAO_OPEN);
  received.clear();
  // With -1 the player signs in again on the same connection, and the packets must be told to him
  // anew.
  connection.send(build::ROLE_INFO(-1));
  hear(MsgType::REDBAO_OPEN);
}

TEST_F(PracticeTest, whoSignsInAgainKeepsTheGoodsThatHeLooksAt) {
  signIn();
  received.clear();
  connection.send(build::ROLE_INFO(-1));
  hear(MsgType::ROLE_INFO);
  // Counts replace hear here, since a message that must not come can't be waited for. The other
  // two must come exactly once, not doubled by the second sign-in.
  EXPECT_EQ(std::ranges::count(received, MsgType::SHOP_INIT, &Message::t), 0);
  EXPECT_EQ(std::ranges::count(received, MsgType::MSG_CITY_RESOURCE_CAPACITY_MAX, &Message::t), 1);
  EXPECT_EQ(std::ranges::count(received, MsgType::MSG_GUARD_RESIST_STATUS, &Message::t), 1);
}
