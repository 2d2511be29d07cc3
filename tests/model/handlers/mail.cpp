/*
 * Takes mails from the counts of new ones through arrival and reading to claimed items, deletion
 * and the later parts of battle and scout reports. The type of the message picks the list that
 * holds a mail, and the uid finds it there again when a part arrives. A status of 0 is unread, -1
 * read and -2 emptied, and the questions about what needs attention rest on it. Names are resolved
 * on arrival if their language asks for it.
 */
#include <fmt/format.h>

#include "model/records/mail.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, newMailsAreCountedForEachServer) {
  // Each pair is a kind and a count, and counts of one kind add up: 2 + 3 = 5, with numbers sent
  // as text included. Kind 6 adds to none of the five counts.
  receive(MsgType::ROLE_MAIL_NEW, R"({"list": [[1, 2], ["1", "3"], [6, 4], [4, 1]]})");
  auto home = user.newMail.Netan;
  ASSERT_TRUE(home);
  EXPECT_EQ(home->infoNew, 5);
  EXPECT_EQ(home->spyNew, 1);
  EXPECT_EQ(home->battleNew + home->sysNew + home->unionNew, 0);
  EXPECT_EQ(user.newMail.SeverType, 0);

  receive(MsgType::ROLE_MAIL_NEW, R"({"tp": 1, "list": [[2, 7]]})");
  EXPECT_EQ(user.newMail.NetBattle->sysNew, 7);
  // The counts of the other server have a record of their own, so the one from home must remain
  // the same object.
  EXPECT_EQ(user.newMail.Netan, home);
  EXPECT_EQ(user.newMail.SeverType, 1);
}

TEST_F(ModelTest, mailsAreReadAsTheirKindWants) {
  // The notice has a language and type 2, so its source, title and every line of content are
  // resolved. The player's letter must stay as it was written, or its text could be taken for a
  // text id.
  receive(MsgType::ROLE_MAIL_INFO, R"({"type": 2, "list": [
      {"uid": 1, "type": 2, "language": 1, "source": "tid1", "title": "tid2", "item": [[9001, 5]], "content": ["tid3@7", "Bye"]},
      {"uid": 2, "type": 1, "language": 0, "source": "Ada", "title": "Hi", "content": ["1|5|Hello"], "sender": {"name": "Ada"}}]})");
  auto notice = user.mailList[1], letter = user.mailList[2];
  EXPECT_EQ(notice->source, "resolved tid1");
  EXPECT_EQ(notice->title, "resolved tid2");
  EXPECT_EQ(toJson(notice->content), R"(["resolved tid3@7","resolved Bye"])");
  EXPECT_EQ(letter->source, "Ada");
  EXPECT_EQ(toJson(letter->content), R"(["1|5|Hello"])");

  receive(MsgType::ROLE_MAIL_GET_ITEM, R"({"uid": 1})");
  EXPECT_EQ(notice->status, -2);
  receive(MsgType::ROLE_MAIL_DELETE, R"({"uid": 1})");
  EXPECT_FALSE(user.mailList[1]);
}

TEST_F(ModelTest, mailsAskForAttentionUntilReadOrEmptied) {
  receive(MsgType::ROLE_MAIL_INFO, R"({"type": 2, "list": [{"uid": 1, "type": 2, "item": [[9001, 5]]},
      {"uid": 2, "type": 2}, {"uid": 3, "type": 3}, {"uid": 4, "type": 4, "status": -1}]})");
  // Mail 1 holds items and mail 3 is an unread fight; mail 4 is of type 4 but arrives already
  // read.
  EXPECT_TRUE(hasUnclaimedMailItems() && hasUnreadFightMail());
  EXPECT_FALSE(hasUnreadMailType4());
  user.mailList[1]->status = -1;  // read, but not emptied
  EXPECT_TRUE(hasUnclaimedMailItems());
  receive(MsgType::ROLE_MAIL_GET_ITEM, R"({"uid": 1})");
  user.mailList[3]->status = -1;
  // Mail 2 is still unread, but it never held items and so asks for nothing.
  EXPECT_FALSE(hasUnclaimedMailItems() || hasUnreadFightMail());
}

TEST_F(ModelTest, mailsAreReadOneByOneOrAllOfAKind) {
  receive(MsgType::ROLE_MAIL_INFO, R"({"type": 3, "list": [{"uid": 1, "type": 3}, {"uid": 2, "type": 3},
      {"uid": 3, "type": 2}, {"uid": 4, "type": 3, "status": -2}]})");
  readMail(MAILFIGHT, 1);
  EXPECT_EQ(user.mailList[1]->status, -1);
  // Reads only fight mails that are still unread: mail 3 is of another type, and mail 4 must not
  // fall back from emptied to read.
  readMails(MAILFIGHT);
  EXPECT_EQ(user.mailList[2]->status, -1);
  EXPECT_EQ(user.mailList[3]->status, 0);
  EXPECT_EQ(user.mailList[4]->status, -2);
}

TEST_F(ModelTest, reportsOfActivitiesReplaceThoseBefore) {
  for (int uid : {70, 71})
    for (int type : {8, 9, 20, 10, 22})
      receive(MsgType::ROLE_MAIL_INFO,
              fmt::format(R"({{"type": {}, "list": [{{"uid": {}, "type": 3}}]}})", type, uid));
  EXPECT_TRUE(user.mailList.empty());
  for (const auto* list : {&user.mailHeroLevelList, &user.mailResistList, &user.mailDigoreList,
                           &user.mailShipPvpList, &user.mailMazeList}) {
    EXPECT_EQ(list->size(), 1u);
    // The report with uid 71 came last and has pushed out 70.
    EXPECT_TRUE((*list)[71]);
  }
}

TEST_F(ModelTest, allItemsAreTakenAtOnce) {
  receive(MsgType::ROLE_MAIL_INFO, R"({"type": 2, "list": [{"uid": 1, "type": 2, "item": [[9001, 5]]},
      {"uid": 2, "type": 2, "item": [[9001, 5]]}, {"uid": 3, "type": 2, "item": [[9001, 5]]}]})");
  // Only the mails named here are emptied; the third keeps its items and its status.
  receive(MsgType::ROLE_MAIL_ALL_GET_ITEM, R"({"uids": [1, "2"]})");
  EXPECT_EQ(user.mailList[1]->status, -2);
  EXPECT_EQ(user.mailList[2]->status, -2);
  EXPECT_EQ(user.mailList[3]->status, 0);
}

TEST_F(ModelTest, aBattleReportComesInParts) {
  // The content is one object for both sides and is spread over the mail. The attacker has a
  // language and is resolved, while the defender has none and keeps the name as sent.
  receive(MsgType::ROLE_MAIL_INFO,
          R"({"type": 3, "list": [{"uid": 5, "type": 3, "content": {"rType": 2, "win": 1, "x": 3,
      "attacker": "tid1", "attackerLanguage": 1, "alv": 9, "defender": "Ada", "defCountry": 4}}]})");
  auto mail = user.mailList[5];
  EXPECT_EQ(mail->x, 3);
  EXPECT_EQ(mail->attacker.name, "resolved tid1");
  EXPECT_EQ(mail->attacker.level, 9);
  EXPECT_EQ(mail->defender.name, "Ada");
  EXPECT_EQ(mail->defender.country, 4);

  // Part 1 is the summary: the outcome, the plunder, where gold is entry 3, and the info of each
  // side with runes and heroes.
  receive(MsgType::ROLE_MAIL_BATTTLE_REPORT, R"({"uid": 5, "index": 1, "success": true, "gold": "70",
      "attacker": {"kill": 1}, "defenderRune": [2], "defendHeros": [3]})");
  EXPECT_TRUE(mail->success);
  EXPECT_EQ(mail->plundered[3], 70);
  EXPECT_EQ(mail->attacker.info["kill"].toInt(), 1);
  EXPECT_EQ(toJson(mail->defender.inforune) + toJson(mail->defender.infohero), "[2][3]");

  // Part 2 has the same key "attacker", but here it fills fullinfo. It must leave the info of part
  // 1 alone.
  receive(MsgType::ROLE_MAIL_BATTTLE_REPORT,
          R"({"uid": 5, "index": 2, "attacker": [1], "defenderShip": [2], "gArmy": [3]})");
  EXPECT_EQ(toJson(mail->attacker.fullinfo) + toJson(mail->defender.fullinfoship) + toJson(mail->gArmy),
            "[1][2][3]");
  EXPECT_EQ(mail->attacker.info["kill"].toInt(), 1);

  mail->rType = 3;  // of a rally
  // Now the full lists come from the team keys, so the 1 under "attacker" is not used. No gArmy is
  // sent, and the 3 from before stays.
  receive(MsgType::ROLE_MAIL_BATTTLE_REPORT,
          R"({"uid": 5, "index": 2, "attacker": [1], "teamAttacker": [4], "teamDefneder": [5]})");
  EXPECT_EQ(toJson(mail->attacker.fullinfo) + toJson(mail->defender.fullinfo) + toJson(mail->gArmy),
            "[4][5][3]");
}

TEST_F(ModelTest, reportsOfAKindAreFoundInTheirList) {
  user.mailMazeList.put(5, std::make_shared<mailData>());
  user.mailList.put(5, std::make_shared<mailData>());
  // Both lists hold a mail with uid 5; mtype 22 sends the part to the maze report and leaves the
  // common one untouched.
  receive(MsgType::ROLE_MAIL_BATTTLE_REPORT, R"({"uid": 5, "mtype": 22, "index": 1, "success": true})");
  EXPECT_TRUE(user.mailMazeList[5]->success);
  EXPECT_FALSE(user.mailList[5]->success);
}

TEST_F(ModelTest, scoutsReportsNameBothSides) {
  std::string relayed;
  // The listener writes to relayed by reference, so relayed has to outlive every message sent
  // here.
  model.addMsgListener(
      ownerless([&](const Message& m) { relayed = m.c["list"][0]["content"]["attacker"].toText(); }));
  receive(MsgType::ROLE_MAIL_INFO, R"({"type": 4, "list": [{"uid": 6, "type": 4,
      "content": {"attacker": "tid1", "attackerLanguage": 1, "defender": "Ada", "rType": 1}}]})");
  EXPECT_EQ(user.mailList[6]->content["attacker"].toText(), "resolved tid1");
  EXPECT_EQ(user.mailList[6]->content["defender"].toText(), "Ada");
  // Listeners get the message after its names have been resolved, in the content itself and not
  // just in the stored mail.
  EXPECT_EQ(relayed, "resolved tid1");

  // The details come later and join the mail already stored under that uid.
  receive(MsgType::ROLE_MAIL_SPY_REPORT, R"({"uid": 6, "army": [[101, 5]]})");
  EXPECT_EQ(toJson(user.mailList[6]->army), "[[101,5]]");
}
