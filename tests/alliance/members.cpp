/*
 * Tests the member window and what opens from it: appointing, dismissing, leaving, inviting and
 * the conditions for joining. Members opens the window from the hall with four members, so each
 * test starts with a filled list. Orders go out through taps, and the list changes when the
 * server's message arrives. PlainMembers repeats the start with rank 4.
 */
#include "tests/alliance/AllianceTest.h"

#include "model/PlayerData.h"
#include "model/state/alliance.h"

namespace {

class Members : public AllianceTest {
 protected:
  explicit Members(int64_t rank = 1) : AllianceTest(rank) {
    open("Button_manage", MsgType::MSG_FAMILY_INIT_MEMBER_LIST, list);
  }
  /// Names from the top.
  std::string shown(std::string_view cell = "m_m_cell", std::string_view name = "m_m_cell_name") {
    // Reads cell[0], cell[1] and so on until one is not shown. Every name is followed by a blank,
    // so expected strings end with one. Another child can be read instead of the name, such as the
    // power.
    std::string names;
    for (int i = 0; stage.shows(fmt::format("{}[{}]", cell, i)); i++)
      names += stage.text(fmt::format("{}[{}]/{}", cell, i, name)) + " ";
    return names;
  }
  // The button has to exist, as the result of find is used unchecked.
  bool offers(std::string_view button) { return stage.find(button)->enabled(); }

  // Static, so the constructor can already use it. The text must begin with its brace:
  // theLeadPassesOnInAWhile cuts off that one character to put a field in front.
  static constexpr std::string_view list = R"({"list": [
      {"uid": 42, "name": "Aldric", "degree": 1, "level": 12, "power": 500, "lastlogout": 5, "x": 1, "y": 2},
      {"uid": 2, "name": "Isolde", "degree": 2, "level": 20, "power": 900, "lastlogout": 0, "x": 3, "y": 4},
      {"uid": 3, "name": "Kenji", "degree": 4, "level": 9, "power": 100},
      {"uid": 4, "name": "Liv", "degree": 4, "level": 15, "power": 700}]})";
};

TEST_F(Members, areSortedByRankUntilThePlayerChooses) {
  // Degrees 1, 2, 4, 4; of the two plain members Liv, with more power and a higher level, stands
  // before Kenji.
  EXPECT_EQ(shown(), "Aldric Isolde Liv Kenji ");
  stage.tap("m_m_level");
  // The first tap sorts from the highest level down (20, 15, 12, 9), the second turns that round.
  EXPECT_EQ(shown(), "Isolde Liv Aldric Kenji ");
  stage.tap("m_m_level");
  EXPECT_EQ(shown(), "Kenji Aldric Liv Isolde ");
  stage.tap("m_m_fight");
  // A message with nothing but a uid removes that member, and the chosen order by power stays.
  receive(MsgType::MSG_FAMILY_UPDATA_MEMBER_LIST, R"({"uid": 4})");
  EXPECT_EQ(shown(), "Isolde Aldric Kenji ");
  stage.shot("allianceMemberView");
}

TEST_F(Members, areAskedForAnewAfterABrokenLink) {
  stage.sent.clear();
  stage.mendLink(R"({"opt": -1, "familyUid": 9})");
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_FAMILY_INIT_MEMBER_LIST));
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_INIT));  // for the hall below
}

TEST_F(Members, whatTheyDoIsSeenWithinAMinute) {
  stage.tap("m_m_cell[1]/m_m_cell_appoint_button");
  stage.sent.clear();
  stage.wait(61);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_FAMILY_INIT_MEMBER_LIST));
  receive(MsgType::MSG_FAMILY_INIT_MEMBER_LIST,
          R"({"list": [{"uid": 42, "degree": 1}, {"uid": 2, "name": "Isolde", "degree": 2, "power": 950}]})");
  // Aldric's entry has no power this time and reads 0. Kenji and Liv are missing from the new list
  // and so from the window.
  EXPECT_EQ(shown("m_m_cell", "m_m_cell_fight"), "0 950 ") << "others have left";
  // Isolde is still a member, so a refresh must not close the menu opened for her.
  EXPECT_TRUE(stage.shows("alliancePositionMenu"));
}

TEST_F(Members, theLeaderMayDoWhatMakesSense) {
  // The first cell is the player's own, and nobody appoints himself.
  EXPECT_FALSE(offers("m_m_cell[0]/m_m_cell_appoint_button"));
  stage.tap("m_m_cell[1]/m_m_cell_appoint_button");
  stage.wait(0.5);
  EXPECT_TRUE(offers("Button_a_make"));
  // Isolde is vice leader already. The count (1/2) comes from depLeader and maxDepLeader in
  // FAMILY_INIT.
  EXPECT_FALSE(offers("Button_a_Vice_Chief"));
  EXPECT_TRUE(offers("Button_a_officer"));
  EXPECT_EQ(stage.text("viceChiefs"), "(1/2)");
  stage.tap("Button_a_member");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_SET_DEGREE), R"({"uid":2,"degree":4})");
  // Unlike the refresh in whatTheyDoIsSeenWithinAMinute, this list follows an order, and the menu
  // closes.
  receive(MsgType::MSG_FAMILY_INIT_MEMBER_LIST, list);
  EXPECT_FALSE(stage.shows("alliancePositionMenu"));
}

TEST_F(Members, theLeadPassesOnInAWhile) {
  // 3000 ms give the 0:00:03 shown. While the lead is being passed on no other leader can be made,
  // and once the time is up the list is asked for again.
  receive(MsgType::MSG_FAMILY_INIT_MEMBER_LIST, R"({"abdicate": 3000, )" + std::string(list.substr(1)));
  EXPECT_EQ(stage.text("m_m_cell_hand_lord"), "Lead passes on in 0:00:03");
  stage.tap("m_m_cell[1]/m_m_cell_appoint_button");
  stage.wait(0.5);
  EXPECT_FALSE(offers("Button_a_make"));
  stage.sent.clear();
  stage.wait(4);
  EXPECT_TRUE(stage.hasSent(MsgType::MSG_FAMILY_INIT_MEMBER_LIST));
}

TEST_F(Members, anotherOneIsSentAway) {
  // Cells follow the sorted order, so cell 3 is Kenji, whose uid is 3.
  stage.tap("m_m_cell[3]/m_m_cell_appoint_button");
  stage.wait(0.5);
  stage.tap("Button_a_dismiss");
  stage.tap("msgBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_KICK), R"({"uid":3})");
  receive(MsgType::FAMILY_BE_KICK, R"({"uid": 3})");
  EXPECT_FALSE(stage.shows("alliancePositionMenu"));
  EXPECT_EQ(shown(), "Aldric Isolde Liv ");
}

TEST_F(Members, leavingClosesEverything) {
  stage.tap("Button_alliance_exit");
  stage.tap("Button_N_E_exit");
  stage.tap("msgBox/btn_ok");
  receive(MsgType::FAMILY_MEMBER_ESC, R"({"isSuccess": false})");
  stage.wait(0.5);
  // A refused exit closes nothing; the accepted one below closes the hall too.
  EXPECT_TRUE(stage.shows("allianceMemberView"));
  stage.tap("Button_N_E_exit");
  stage.tap("msgBox/btn_ok");
  receive(MsgType::FAMILY_MEMBER_ESC, R"({"isSuccess": true})");
  EXPECT_FALSE(stage.shows("allianceMemberView"));
  EXPECT_FALSE(stage.shows("allianceview"));
}

TEST_F(Members, whoIsNotInvitedYetComesFirst) {
  stage.tap("Button_invite_application");
  receive(MsgType::FAMILY_REQUEST_INIT, R"({"list": [{"uid": 5, "name": "Odo", "power": 9, "status": 1},
      {"uid": 6, "name": "Bram", "power": 5, "x": 103, "y": 104}, {"uid": 7, "name": "Ylva", "power": 7}]})");
  // Ylva (7) and Bram (5) are not invited yet and are sorted by power. Odo has the most, 9, but
  // his status 1 puts him last.
  EXPECT_EQ(shown("m_a_cell"), "Ylva Bram Odo ");
  // The distance from the player's city at 100, 100: 3 and 4 away gives 5.
  EXPECT_EQ(stage.text("m_a_cell[1]/m_m_cell_coordinate"), "5");
  stage.tap("m_a_cell[1]/m_m_cell_appoint_button");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_REQUEST), R"({"uid":6})");
  stage.tap("Button_all_invite");
  stage.wait(0.5);
  // Inviting all costs 200 gems, so 199 is the highest amount that must fail.
  change(user()).diamond = 199;
  stage.tap("Button_add_alliance");
  EXPECT_EQ(stage.text("tip"), "Not enough gems.");
  change(user()).diamond = 200;
  stage.tap("Button_add_alliance");
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_INVITE_ALL));
  for (int uid : {6, 7}) {
    // The button stays usable until the last of the two is marked as invited.
    EXPECT_TRUE(offers("Button_all_invite"));
    receive(MsgType::FAMILY_REQUEST, fmt::format(R"({{"uid": {}, "status": 1}})", uid));
  }
  EXPECT_FALSE(offers("Button_all_invite"));
}

TEST_F(Members, conditionsChangeWhenTheServerAgrees) {
  stage.tap("Button_apply");
  receive(MsgType::FAMILY_INVITE_LIST, R"({"list": [{"uid": 5, "nickName": "Odo", "leve": 9, "power": 9}]})");
  stage.tap("i_a_setup_Button_bg");
  stage.wait(0.5);
  stage.type("i_a_input_lowest_level_bg", "45");
  // 45 is cut to 30, the highest level allowed. The power of 20000 sent below is the unchanged one
  // from FAMILY_INIT.
  EXPECT_EQ(stage.text("i_a_input_lowest_level_bg"), "30");
  stage.tap("Button_1");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_SET_RESTRI), R"({"minLevel":30,"minPower":20000})");
  receive(MsgType::FAMILY_SET_RESTRI, R"({"isSuccess": false})");
  // The stored condition stays at 5 until the server agrees.
  EXPECT_EQ(allianceState().famliyInit->minLevel, 5);
  stage.tap("Button_1");
  receive(MsgType::FAMILY_SET_RESTRI, R"({"isSuccess": true})");
  EXPECT_TRUE(stage.text("i_a_left_level").ends_with("30"));
  EXPECT_FALSE(stage.shows("allianceJoinCondition"));
}

class PlainMembers : public Members {
 protected:
  PlainMembers() : Members(4) {}
};

TEST_F(PlainMembers, commandNobody) {
  EXPECT_FALSE(stage.shows("Button_invite_application"));
  EXPECT_FALSE(stage.shows("Button_apply"));
  EXPECT_FALSE(offers("m_m_cell[2]/m_m_cell_appoint_button"));
  EXPECT_FALSE(stage.shows("m_m_cell[1]/Button_Point"));
  // The open window follows the new rank. An officer may invite and sees the point button, but the
  // applications stay hidden.
  setRank(3);
  EXPECT_TRUE(stage.shows("Button_invite_application"));
  EXPECT_FALSE(stage.shows("Button_apply"));
  EXPECT_TRUE(stage.shows("m_m_cell[1]/Button_Point"));
}

}  // namespace
