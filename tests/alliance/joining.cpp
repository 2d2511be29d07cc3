/*
 * Follows a player without an alliance through applying, founding and answering invitations. The
 * fixture opens the join window and answers its three requests with an empty list, no waiting time
 * and no invitations; each test then sends the answers it is about. Entering an alliance has to
 * close the join window, whether by founding or after a mended link.
 */
#include "tests/alliance/AllianceTest.h"

#include "model/PlayerData.h"

namespace {

// Does not derive from AllianceTest, whose constructor would already make the player a member.
class Joining : public testing::Test {
 protected:
  Joining() {
    change(user()).curSceneId = SCENE_CITY;
    open();
  }
  // Also reopens the window later with other alliances, given as a JSON array. The tip that comes
  // with it must be confirmed before a test can tap what lies below.
  void open(std::string_view alliances = "[]") {
    openAlliance();
    receive(MsgType::FAMILY_LIST, fmt::format(R"({{"list": {}}})", alliances));
    receive(MsgType::ALLIANCE_CD);
    receive(MsgType::FAMILY_REQUEST_LIST);
    stage.wait(0.5);
    stage.tap("AllianceTipView/btn_ok");
    stage.wait(0.5);
  }
  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  Stage stage;
};

TEST_F(Joining, anApplicationIsSentOnce) {
  // Status 2 means applied already, so Tide has no button to add an application. Oakheart gets
  // there once the server's answer carries status 2.
  receive(MsgType::FAMILY_LIST, R"({"list": [{"uid": 7, "name": "Oakheart", "level": 3, "memberNumber": 4,
      "maxMember": 50, "power": 12000, "appalyStatus": 0}, {"uid": 8, "name": "Tide", "appalyStatus": 2}]})");
  EXPECT_FALSE(stage.shows("alliance_cr_cell[1]/Button_Application_add"));
  stage.tap("alliance_cr_cell[0]/Button_Application_add");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_APPLY), R"({"uid":7})");
  receive(MsgType::FAMILY_APPLY, R"({"uid": 7, "status": 2})");
  EXPECT_TRUE(stage.shows("alliance_cr_cell[0]/cr_cell_Application"));
  stage.tap("application_Button");
  EXPECT_EQ(stage.text("tip"), "Type the alliance's name first.");
  stage.shot("allianceJoinView");
}

TEST_F(Joining, whoWasTakenInWhileTheLinkWasBrokenEnters) {
  // The new familyUid is the sole sign of membership here; the hall has to ask for its data by
  // itself.
  stage.mendLink(R"({"opt": -1, "familyUid": 7})");
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_INIT));
  EXPECT_FALSE(stage.shows("allianceJoinView"));
}

TEST_F(Joining, anAllianceThatIsGoneIsOfferedNoMore) {
  receive(MsgType::FAMILY_LIST, R"({"list": [{"uid": 7, "name": "Oakheart"}, {"uid": 8, "name": "Tide"}]})");
  stage.tap("allianceJoinView/Button_cancel");
  stage.wait(0.5);
  // Oakheart led the earlier list. Tide in the first cell proves that the new list replaces the
  // old one instead of being merged into it.
  open(R"([{"uid": 8, "name": "Tide"}])");
  EXPECT_EQ(stage.text("alliance_cr_cell[0]/cr_cell_alliance_name"), "Tide");
}

TEST_F(Joining, theWaitCountsDown) {
  // The fixture's answer held no time, which counts as no wait.
  EXPECT_FALSE(stage.shows("joinCd"));
  openAlliance();
  stage.wait(0.1);
  receive(MsgType::ALLIANCE_CD, R"({"time": 3})");
  EXPECT_EQ(stage.text("joinCd/left"), "0:00:03");
  stage.wait(3.1);
  EXPECT_FALSE(stage.shows("joinCd"));
}

TEST_F(Joining, aRefusedFoundingLosesNothing) {
  stage.tap("Button_alliance_create");
  receive(MsgType::ALLIANCE_CD);
  stage.wait(0.5);
  stage.tap("btn_create");
  EXPECT_EQ(stage.text("tip"), "Type the alliance's name first.");
  stage.type("img_edit_box_name", "Lionheart");
  stage.type("text_field_introduce", "Welcome!");
  stage.tap("img_flag");
  // Cells count from 0 and icons from 1, so cell 3 is sent as nationIcon 4.
  stage.tap("layout_item[3]");
  stage.tap("btn_select");
  stage.tap("btn_create");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_CREATE),
            R"({"name":"Lionheart","notice":"Welcome!","language":1,"nationIcon":4})");
  receive(MsgType::FAMILY_CREATE_ERROR, R"({"alertId": 450})");
  // The window keeps its input after a refusal, so changing the name is enough to try again.
  EXPECT_EQ(stage.text("img_edit_box_name"), "Lionheart");
  stage.type("img_edit_box_name", "Oak");
  stage.tap("btn_create");
  receive(MsgType::FAMILY_CREATE, R"({"uid": 9, "name": "Oak"})");
  // The answer to the founding closes both windows; the hall gets its texts from the FAMILY_INIT
  // that follows.
  EXPECT_FALSE(stage.shows("AllianceCreateNewView"));
  EXPECT_FALSE(stage.shows("allianceJoinView"));
  receive(MsgType::FAMILY_INIT, R"({"uid": 9, "name": "Oak", "shorName": "OAK"})");
  EXPECT_EQ(stage.text("alliance_name"), "[OAK]Oak");
}

TEST_F(Joining, invitationsAreAnswered) {
  const char* invitation = R"({"list": [{"uid": 7, "name": "Oakheart"}]})";
  receive(MsgType::FAMILY_REQUEST_LIST, invitation);
  EXPECT_TRUE(stage.shows("alliance_anvite_hint"));
  stage.tap("Button_alliance_anvite");
  // The opened window gets the list once more. The hint is gone although the invitation is still
  // unanswered, as it has been seen now.
  receive(MsgType::FAMILY_REQUEST_LIST, invitation);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("alliance_anvite_hint"));
  stage.tap("img_cell[0]/Button_refuse_alliance");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_AGREE), R"({"uid":7,"agree":false})");
  receive(MsgType::FAMILY_REQUEST_LIST, R"({"list": []})");
  EXPECT_TRUE(stage.shows("img_empty"));
}

TEST_F(Joining, namesInAnInvitationForgeNothing) {
  openAllianceInvitation(
      parseJson(R"({"uid": 7, "reqHead": 2, "reqName": "A&<img0000,000000>crown.png&", "reqDegree": 1})"));
  stage.wait(0.5);
  // The markup in the name must appear letter by letter instead of becoming a picture. Degree 1 is
  // told as Leader.
  EXPECT_EQ(stage.text("node_rich"), "Leader  A&<img0000,000000>crown.png&");
  stage.shot("allianceAllInvite");
  stage.tap("btn_join");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_AGREE), R"({"uid":7,"agree":true})");
}

}  // namespace
