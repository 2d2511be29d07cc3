/*
 * Checks what the model keeps about the player's alliance: members, help requests, invitations,
 * rallies, a captured city and the offer to move. AllianceTest starts as a member of alliance 7
 * with these lists partly filled, so its tests can show what is lost on leaving and what is kept.
 * The tests on plain ModelTest start without an alliance. Results are read from user, and from the
 * tips, boxes and requests that host collects.
 */
#include "model/records/alliance.h"
#include "model/Ask.h"
#include "tests/model/ModelTest.h"

// The constructor plays the messages a member would receive, so a test begins with one member, two
// requests to help, one request of the player's own and a running offer to move.
class AllianceTest : public ModelTest {
 protected:
  AllianceTest() {
    rows("building", R"([{"id": 11, "name": "House", "countryId": 1}])");
    receive(MsgType::FAMILY_UPDATA_INFO, R"({"familyUid": 7, "familyName": "Owls", "familyDegree": 2})");
    receive(MsgType::MSG_FAMILY_INIT_MEMBER_LIST,
            R"({"abdicate": 60500, "list": [{"uid": 77, "degree": 1}]})");
    receive(MsgType::MSG_FAMILY_CITY_MOVE_NOTICE, R"({"countdown": 90000, "familyName": "Owls"})");
    receive(MsgType::FAMILY_HELP_LIST, R"({
        "help": [{"uid": 1, "defId": 11, "roleUid": 77, "name": "Bo", "type": 1}, {"uid": 2, "defId": 11, "roleUid": 77, "name": "Bo"}],
        "behelp": [{"uid": 3, "defId": 11, "roleUid": 1}]})");
  }
  // Needs the move notice from the constructor, since familyCityMoveData is used without a null
  // check. The record itself outlives the alliance, so a countdown at 0 stands for a withdrawn
  // offer.
  bool hasNothingLeft() {
    return user.familyMemberList.empty() && user.familyHelpList.empty() && user.familyBeHelpList.empty() &&
           user.familyCityMoveData->countdown.left() == 0;
  }
};

TEST_F(AllianceTest, leavingTakesWhatWasTheAlliances) {
  // The notice in the constructor has no applyFamily, so it starts the countdown without opening
  // the view.
  EXPECT_FALSE(host.asked.contains(Ask::familyCityMoveView));
  wait(1);
  // Both countdowns are sent in milliseconds: one second takes 60500 to 59500 and 90000 to 89000.
  EXPECT_EQ(user.familyabdicatetime.left(), 59500);
  EXPECT_EQ(user.familyCityMoveData->countdown.left(), 89000);
  EXPECT_FALSE(hasNothingLeft());
  // A familyUid of 0 means no alliance. Without "kick" the player left by choice, so no box
  // appears.
  receive(MsgType::FAMILY_UPDATA_INFO, R"({"familyUid": 0})");
  EXPECT_TRUE(hasNothingLeft());
  EXPECT_TRUE(host.boxes.empty());
  EXPECT_TRUE(host.asked.contains(Ask::hideHelpBtn));
}

TEST_F(AllianceTest, whoIsRemovedIsTold) {
  receive(MsgType::FAMILY_UPDATA_INFO, R"({"familyUid": 0, "kick": 1})");
  EXPECT_EQ(host.boxes, Lines{"removedFromAlliance"});
  EXPECT_TRUE(host.asked.contains(Ask::leftAlliance));
  EXPECT_TRUE(host.asked.contains(Ask::clearAllianceMarks));

  receive(MsgType::FAMILY_BE_KICK, R"({"uid": 7, "shorName": "OWL"})");
  EXPECT_EQ(user.familyBeKick->shortname, "OWL");
}

TEST_F(AllianceTest, whoWasRemovedWhileTheLinkWasBrokenIsTold) {
  // After a lost connection the role info is compared with what is known. The same alliance
  // changes nothing, whereas 0 means the player was removed meanwhile, which has to be told
  // because no kick message came.
  receive(MsgType::ROLE_INFO, R"({"opt": -1, "familyUid": 7})");
  EXPECT_FALSE(hasNothingLeft());
  receive(MsgType::ROLE_INFO, R"({"opt": -1, "familyUid": 0})");
  EXPECT_TRUE(hasNothingLeft());
  EXPECT_EQ(host.boxes, Lines{"removedFromAlliance"});
}

TEST_F(AllianceTest, aRefusedLeaveLeavesAllInPlace) {
  // The lists may go only after the server has agreed, so a refusal must leave them untouched.
  receive(MsgType::FAMILY_MEMBER_ESC, R"({"isSuccess": false})");
  EXPECT_FALSE(hasNothingLeft());
  receive(MsgType::FAMILY_MEMBER_ESC, R"({"isSuccess": true})");
  EXPECT_TRUE(hasNothingLeft());
}

TEST_F(AllianceTest, helpIsNamedAndTakenOut) {
  // A request is filed under its uid, defId and roleUid joined by dashes. All three are needed to
  // find it again.
  EXPECT_TRUE(user.familyHelpList["1-11-77"]);
  // No request has the bid 9, so nothing is removed and no tip appears.
  receive(MsgType::BULID_HELP_REMOVE, R"({"list": [{"bid": 9, "defId": 11, "roleUid": 77}]})");
  EXPECT_TRUE(host.tips.empty());
  receive(MsgType::BULID_HELP_REMOVE, R"({"list": [{"bid": 1, "defId": 11, "roleUid": 77}]})");
  EXPECT_EQ(host.tips, Lines{"helpedUpgrade(Bo, House)"});
  EXPECT_EQ(user.familyHelpList.size(), 1u);
  // Two are named but only bid 2 is among the requests to help; 3 belongs to the other list. The
  // result is one general tip, not one for each entry.
  receive(MsgType::BULID_HELP_REMOVE,
          R"({"list": [{"bid": 2, "defId": 11, "roleUid": 77}, {"bid": 3, "defId": 11, "roleUid": 77}]})");
  EXPECT_EQ(host.tips.back(), "helpedYourAllies");
  EXPECT_EQ(host.tips.size(), 2u);
  EXPECT_TRUE(user.familyHelpList.empty());

  // The message brings no data of its own, so the model asks the server for the whole list again.
  receive(MsgType::FAMILY_HELP_CREATE);
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0].t, MsgType::FAMILY_HELP_LIST);
}

TEST_F(AllianceTest, aHeldCityCountsMoreThanHelp) {
  // The constructor's help list has already brought up this button once.
  EXPECT_EQ(host.asked[Ask::showHelpAllBtn].size(), 1u);
  // Help requests are still open here, yet the bubble now shows the captive button.
  receive(MsgType::FAMILY_CAPTIVE, R"({"name": "Cy", "resource": 400, "maxResource": 1000})");
  refreshCenterHelpBubble();
  EXPECT_EQ(host.asked[Ask::showCaptiveBtn].size(), 1u);
  EXPECT_EQ(user.captor->maxResource, 1000);
  receive(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS);
  EXPECT_FALSE(user.captor);
  // A captive reported by the cross server must bring the button back just the same.
  receive(MsgType::FAMILY_CAPTIVE, R"({"name": "Thornwall"})", SERVER_CROSS);
  refreshCenterHelpBubble();
  EXPECT_EQ(host.asked[Ask::showCaptiveBtn].size(), 2u);
}

TEST_F(ModelTest, alliancesAreListedWithTheirShortNames) {
  // The outer shorName is a fallback for entries without one: alliance 2 becomes ALL, while 1
  // keeps OWL.
  receive(MsgType::FAMILY_LIST,
          R"({"shorName": "ALL", "list": [{"uid": 1, "shorName": "OWL"}, {"uid": 2}]})");
  // A further list of alliances is added to the first, which makes three. They are found by uid,
  // not by position.
  receive(MsgType::FAMILY_LIST, R"({"list": [{"uid": 3}]})");
  EXPECT_EQ(user.familyList.size(), 3u);
  EXPECT_EQ(user.familyList[1]->shortname, "OWL");
  EXPECT_EQ(user.familyList[2]->shortname, "ALL");
  receive(MsgType::FAMILY_APPLY, R"({"uid": 2, "status": 1})");
  EXPECT_EQ(user.familyList[2]->appalyStatus, 1);

  receive(MsgType::FAMILY_REQUEST_LIST, R"({"list": [{"uid": 1}]})");
  // Unlike the alliance list, a new request list replaces the old one, so one entry remains.
  receive(MsgType::FAMILY_REQUEST_LIST, R"({"list": [{"uid": 2}]})");
  EXPECT_EQ(user.familyRequestList.size(), 1u);
  for (const char* place : {R"({"familyUid": 2})", R"({"familyUid": 0})"})  // he joins, and leaves
    receive(MsgType::FAMILY_UPDATA_INFO, place);
  EXPECT_TRUE(user.familyRequestList.empty());
}

// Invitations are filed by uid, and the status of a later answer is stored in inviteStatus of that
// same entry.
TEST_F(ModelTest, invitationsGoByName) {
  receive(MsgType::FAMILY_REQUEST_INIT,
          R"({"list": [{"uid": 5, "degree": 3, "helpNumber": 8, "status": 0}]})");
  EXPECT_EQ(user.familyRequestMemberInit[5]->degree, 3);
  EXPECT_EQ(user.familyRequestMemberInit[5]->helpNumber, 8);
  receive(MsgType::FAMILY_REQUEST, R"({"uid": 5, "status": 1})");
  EXPECT_EQ(user.familyRequestMemberInit[5]->inviteStatus, 1);
}

TEST_F(ModelTest, ralliesAreCountedUntilTheyAreOver) {
  receive(MsgType::ALLIANCE_CONVERGE_HINT, R"({"atc": 2, "def": 1})");
  // The atc here picks the counter and is not an amount: 2 takes a single rally from attack,
  // leaving 1.
  receive(MsgType::ALLIANCE_CONVERGE_RENIVE_HINT, R"({"atc": 2})");
  EXPECT_EQ(user.allianceConvergeHint.attack, 1);
  // An atc of 0 lowers the defence counter. It is sent twice for a single rally to show that the
  // count stops at 0 and does not go negative.
  for (int i = 0; i < 2; ++i) receive(MsgType::ALLIANCE_CONVERGE_RENIVE_HINT, R"({"atc": 0})");
  EXPECT_EQ(user.allianceConvergeHint.defener, 0);
}

TEST_F(ModelTest, theCityMayMoveToTheAlliance) {
  // With applyFamily set, the notice opens the view at once.
  receive(MsgType::MSG_FAMILY_CITY_MOVE_NOTICE, R"({"countdown": 90000, "applyFamily": true})");
  EXPECT_TRUE(host.asked.contains(Ask::familyCityMoveView));
  receive(MsgType::ROLE_FAMILY_MOVE_CITY, R"({"familyName": "Owls"})");
  EXPECT_EQ(toJson(host.asked[Ask::familyCityMoveSuccess]), R"([{"familyName":"Owls"}])");
  // Once the city has moved the offer is over, so its countdown must not go on.
  EXPECT_EQ(user.familyCityMoveData->countdown.left(), 0);
  receive(MsgType::MSG_FAMILY_CITY_MOVE_NOTICE2, R"({"x": 1})");
  // The tips are asked for with null; the content of the message is not passed on.
  EXPECT_EQ(toJson(host.asked[Ask::familyCityMoveTips]), "[null]");
}
