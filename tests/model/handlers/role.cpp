/*
 * Checks the lord's own record: role info, signing in again, experience, VIP, stamina and fight
 * power. A new sign-in is a sequence: an accepted AUTH_SIGN_RELOGIN makes the model ask for
 * ROLE_INFO with opt -1, and the answer with the same opt ends it. Several tests depend on the
 * value held before a message, because level-ups, gains and timers come from comparing old with
 * new.
 */
#include "model/Ask.h"
#include "model/guide.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, roleInfoFillsTheLordsRecord) {
  receive(MsgType::ROLE_INFO, R"({"uid": 77, "name": "Ada", "level": 9, "vipTime": 60000, "x": 3, "y": 4,
                                  "farmer": 10, "updatePowerTime": 90, "opt": 0, "closeMiniGame": true})");
  EXPECT_EQ(user.uid, 77);
  EXPECT_EQ(user.name, "Ada");
  EXPECT_EQ(user.lv, 9);
  // Without workFarmer in the message all 10 workers are idle.
  EXPECT_EQ(user.idlefarmer, 10);
  EXPECT_EQ(user.majorCityCrood, (Tile{3, 4}));
  wait(1);
  EXPECT_EQ(user.vipTime.left(), 59000);
  // updatePowerTime is in seconds while vipTime is in milliseconds: 90 s less one is 89000.
  EXPECT_EQ(user.recover.left(), 89000);
  EXPECT_EQ(toJson(host.asked[Ask::setUserId]), "[77]");
}

TEST_F(ModelTest, roleInfoStartsTheTutorial) {
  // The message sent, the step the user ends up on, and the guideIndex that listeners then see in
  // the message.
  struct Case {
    std::string content;
    int64_t step;
    std::string relayed;
  };
  // The first entry spells out Case so that the type of the list can be deduced; the others follow
  // from it. With the mini game open, index 0 starts at step 1001 and 1051 ends at 0. With it
  // closed, the index is taken as it is.
  for (const Case& c : {Case{R"({"closeMiniGame": false, "guideIndex": 0})", 1001, "0"},
                        {R"({"closeMiniGame": false, "guideIndex": 1051})", 0, "0"},
                        {R"({"closeMiniGame": true, "guideIndex": 0})", 0, "0"},
                        {R"({"closeMiniGame": true, "guideIndex": 12})", 12, "12"}}) {
    // Listeners run on the message after the handler has worked on it, so 1051 reaches them as 0.
    auto key = model.addMsgListener(
        ownerless([&](const Message& m) { EXPECT_EQ(m.c["guideIndex"].toText(), c.relayed); }));
    receive(MsgType::ROLE_INFO, c.content);
    EXPECT_EQ(user.guideIndex, c.step) << c.content;
    // Without this the listener would hear the next case's message too and hold it against its own
    // expectation.
    model.removeMsgListener(key);
  }
}

TEST_F(ModelTest, signingInAgainAsksForTheRoleAndAllowsTheNextTime) {
  // Any v but 0 here stands for a refusal: the interruption is shown and no role is asked for.
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 3})");
  EXPECT_TRUE(gameConn().bShowNetInterrupt);
  EXPECT_TRUE(sent.empty());

  gameConn().auto_reconnect = false;
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": "0"})");
  EXPECT_FALSE(gameConn().bShowNetInterrupt);
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0].t, MsgType::ROLE_INFO);
  EXPECT_EQ(sent[0].c["opt"].toInt(), -1);
  // Reconnecting is allowed again only once the role has come, not when the sign-in is accepted.
  receive(MsgType::ROLE_INFO, R"({"opt": -1})");
  EXPECT_TRUE(gameConn().auto_reconnect);
  EXPECT_TRUE(host.asked.contains(Ask::reconnected));
}

TEST_F(ModelTest, whatWasUsedUpIsGoneAfterANewSignIn) {
  receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 2, "count": 23}]})");
  receive(MsgType::ROLE_BOOK_ITEM, R"({"list": [{"uid": 1, "defId": 3, "count": 1}]})");
  receive(MsgType::RUNE_BACKPACK, R"({"list": [{"id": 1, "defId": 4}]})");
  // The sign-in deletes nothing yet. It makes the next backpack message start from an empty pack,
  // and the messages after that add to it.
  receive(MsgType::AUTH_SIGN_RELOGIN, R"({"v": 0})");
  EXPECT_TRUE(user.pkg[1]) << "a server need not tell it again";
  for (int64_t uid : {5, 6})
    receive(MsgType::ROLE_BACKPACK_ITEM,
            R"({"list": [{"defId": 2, "count": 1, "uid": )" + std::to_string(uid) + "}]}");
  EXPECT_FALSE(user.pkg[1]);
  EXPECT_TRUE(user.pkg[5] && user.pkg[6]) << "it may come in several messages";
  // Each pack waits for its own message: the new items cleared neither books nor runes. For those
  // even an empty list is enough.
  EXPECT_TRUE(user.bookPkg[1] && user.runeBackpack[1]);
  receive(MsgType::ROLE_BOOK_ITEM, R"({"list": []})");
  receive(MsgType::RUNE_BACKPACK, R"({"list": []})");
  EXPECT_TRUE(user.bookPkg.empty());
  EXPECT_TRUE(user.runeBackpack.empty());
}

TEST_F(ModelTest, experienceOpensTheLevelUpOutsideTutorialsOnly) {
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 2, "exp": 5})");
  EXPECT_EQ(toJson(host.asked[Ask::Layer_RoleUpgrade]), "[[1,2]]");
  // While a tutorial step is set the level is still stored, but its window does not open. That is
  // why the next one shows 3 to 4 and not 2 to 4.
  user.guideIndex = guideHelper::guideReport;
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 3, "exp": 5})");
  EXPECT_EQ(host.asked[Ask::Layer_RoleUpgrade].size(), 1u);
  EXPECT_EQ(user.lv, 3);
  guideHelper::restGuide();
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 4, "exp": 5})");
  EXPECT_EQ(toJson(host.asked[Ask::Layer_RoleUpgrade]), "[[1,2],[3,4]]");

  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 4, "exp": 5, "process": 106})");
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 4, "exp": 0, "process": 268})");
  receive(MsgType::ROLE_EXP_UPDATE, R"({"level": 4, "exp": 9, "process": "268"})");
  // Process 268 makes the experience fly, as a number or as text and even when it is 0; process
  // 106 does not.
  EXPECT_EQ(toJson(host.asked[Ask::flyRewardIcons]), "[[[9006,0]],[[9006,9]]]");
}

TEST_F(ModelTest, vipUpdateTellsWhatWasGained) {
  receive(MsgType::ROLE_VIP_UPDATE, R"({"addTime": 5, "level": 2, "vipTime": 1000})");
  EXPECT_EQ(host.tips, Lines{"vipTimeExtended"});
  // Level 2 came without addExp and plays no effect.
  EXPECT_FALSE(host.asked.contains(Ask::playWordEffect));
  receive(MsgType::ROLE_VIP_UPDATE, R"({"addExp": 1500, "addTime": 5, "level": 3})");
  // When points and time come together, the points are told first.
  EXPECT_EQ(host.tips, (Lines{"vipTimeExtended", "moreVipPoints(1,500)", "vipTimeExtended"}));
  EXPECT_EQ(host.asked[Ask::playWordEffect].size(), 1U);
  EXPECT_EQ(user.vip, 3);
  receive(MsgType::ROLE_VIP_UPDATE, R"({"addExp": 9, "level": 3})");
  receive(MsgType::ROLE_VIP_UPDATE, R"({"addExp": 9, "level": 4})");
  EXPECT_EQ(host.asked[Ask::playWordEffect].size(), 2U);  // a new level, though no time came with it
}

TEST_F(ModelTest, staminaRecoversFromTheMomentItIsSpent) {
  rows("cfg_const", R"([{"id": 23, "data": "300:1"}])");
  user.maxPower = 90;
  // The limit is 90 + 10 = 100, so the lord starts out full. A point takes 300 s at base speed,
  // and half as much speed again makes it 300 / 1.5 = 200 s.
  user.propertyValue = Value::table({{"EnergyAdd", "10"}, {"EnergySpeed", 0.5}});
  user.currentPower = 100;

  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 99})");
  EXPECT_EQ(user.recover.left(), 200'000);
  wait(10);
  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 50})");  // goes on
  EXPECT_EQ(user.recover.left(), 190'000);
  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 51, "process": 58})");  // the next point
  EXPECT_EQ(user.recover.left(), 200'000);
  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 100, "process": 11})");
  EXPECT_EQ(user.recover.left(), 0);
  // The gain is counted from 51, the value just before: 100 - 51 = 49.
  EXPECT_EQ(host.tips, Lines{"moreStamina(49)"});

  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 120})");  // more than full, by an item
  receive(MsgType::ROLE_POWER_UPDATE, R"({"value": 95})");
  // The timer starts when stamina falls from full or above to below the limit, here from 120 to
  // 95.
  EXPECT_EQ(user.recover.left(), 200'000);
}

TEST_F(ModelTest, moreFightPowerIsCelebratedWhenAskedFor) {
  receive(MsgType::ROLE_FIGHT_UPDATE, R"({"v": 500})");
  // Asked for, but 400 is less than the 500 before, so there is nothing to celebrate. It still
  // becomes the base for the next comparison.
  receive(MsgType::ROLE_FIGHT_UPDATE, R"({"v": 400, "notShow": false})");
  EXPECT_FALSE(host.asked.contains(Ask::showFightPower));
  receive(MsgType::ROLE_FIGHT_UPDATE, R"({"v": 450, "notShow": false})");
  EXPECT_EQ(toJson(host.asked[Ask::showFightPower]), "[[400,450]]");
  EXPECT_EQ(user.grade, 450);
}
