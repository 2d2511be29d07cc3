// Events across servers.
#include "kingdom/cross/cross.h"

#include <fmt/format.h>

#include "common/userSettings.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/alliance.h"
#include "model/records/cross.h"
#include "model/state/alliance.h"
#include "model/state/kingdom.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "tests/journey.h"

namespace {

class Cross : public testing::Test {
 protected:
  Cross() {
    change(user()).uid = 42;
    change(user()).curSceneId = SCENE_WORLD;
  }
  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  // `more` follows the time inside the event's object, so it has to begin with a comma. The time
  // is 60,000 ms, one minute from the message on.
  void tellEvent(int64_t id, int64_t status, std::string_view more = "") {
    receive(MsgType::CROSS_SEVER_PROMOTION_LIST,
            fmt::format(R"({{"list": [{{"id": {}, "status": {}, "time": 60000{}}}]}})", id, status, more));
  }
  void openEvents() {
    openCrossBattle();
    receive(MsgType::CROSS_SEVER_PROMOTION_LIST);
    stage.wait(0.5);
  }

  Stage stage;
};

TEST_F(Cross, anEventOffersWhatItsPhaseAllows) {
  openEvents();
  struct Case {
    int64_t id, status;
    std::string_view buttons;  // History, Rank, Reward, Tips, enter
    TextId phase;
  };
  // A letter stands for a visible button, a dash for a hidden one. Event 3 has more phases than 1
  // and 2 and can be entered in two of them: at status 1 to sign up, and at 5. Event 9 is unknown
  // and must show neither buttons nor a phase.
  for (const Case& one : {Case{1, 0, "HRWT-", "beginsInWithoutColon"_text},
                          {1, 1, "HRWTe", "endsInWithoutColon"_text},
                          {2, 0, "H-WT-", "beginsInWithoutColon"_text},
                          {2, 1, "--WTe", "endsInWithoutColon"_text},
                          {3, 0, "H-WT-", "beginsInWithoutColon"_text},
                          {3, 1, "--WTe", "signUpWithin"_text},
                          {3, 2, "H-WT-", "groupsAreDrawnIn"_text},
                          {3, 5, "H-WTe", "endsInWithoutColon"_text},
                          {9, 1, "-----", ""}}) {
    tellEvent(one.id, one.status);
    std::string shown;
    const std::pair<const char*, char> buttons[] = {{"Button_History", 'H'},
                                                    {"Button_Rank", 'R'},
                                                    {"Button_Reward", 'W'},
                                                    {"Button_Tips", 'T'},
                                                    {"btn_enter", 'e'}};
    for (const auto& [button, letter] : buttons) shown += stage.shows(button) ? letter : '-';
    EXPECT_EQ(shown, one.buttons) << one.id << " in " << one.status;
    EXPECT_EQ(stage.text("Text_time_txt"), one.phase ? formatText(one.phase) : "");
  }
  // The minute of the last tellEvent has run out. Status 6 below reads as ended at once, although
  // its own minute has just begun.
  stage.wait(62);
  EXPECT_EQ(stage.text("Text_Time"), formatText("ended"_text));
  tellEvent(3, 6);
  EXPECT_EQ(stage.text("Text_Time"), formatText("ended"_text));
}

TEST_F(Cross, theFlagBattleIsJoinedAndLeft) {
  openEvents();
  // The list was already asked for on opening; clearing makes the check prove a second request.
  stage.sent.clear();
  stage.mendLink();
  EXPECT_TRUE(stage.hasSent(MsgType::CROSS_SEVER_PROMOTION_LIST));
  tellEvent(3, 1);
  stage.tap("btn_enter");
  EXPECT_EQ(stage.lastSent(MsgType::CROSS_FLAG_JOIN), R"({"join":true})");
  receive(MsgType::CROSS_FLAG_JOIN, R"({"join": true})");
  EXPECT_TRUE(stage.shows("Text_join"));
  // The same button now takes him out again, and this way round a box asks first.
  stage.tap("btn_enter");
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::CROSS_FLAG_JOIN), R"({"join":false})");
  receive(MsgType::CROSS_FLAG_JOIN, R"({"join": false})");
  EXPECT_FALSE(stage.shows("Text_join"));
}

TEST_F(Cross, theWayThereIsAskedForOnce) {
  openEvents();
  tellEvent(1, 1, R"(, "ext": 2)");
  stage.tap("btn_enter");
  EXPECT_EQ(stage.text("tip"), formatText("onlyOneTakesPart"_text));
  EXPECT_FALSE(stage.hasSent(MsgType::ACTIVITY_CROSS_APPLY_AUTH));
  tellEvent(1, 1);
  stage.tap("btn_enter");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_CROSS_APPLY_AUTH), R"({"id":1})");
  // An answer with port 0 leads nowhere, so no window for entering is opened.
  receive(MsgType::ACTIVITY_CROSS_APPLY_AUTH, R"({"url": "", "port": 0})");
  EXPECT_FALSE(stage.shows("netBattleEnterLayer"));

  // A way has been granted, but for the net battle. It can't serve event 3, so a new request goes
  // out.
  beAway(CROSS_ACT_NETBATTLE);
  change(user()).curSceneId = SCENE_CITY;
  openEvents();
  tellEvent(3, 5);
  stage.tap("btn_enter");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_CROSS_APPLY_AUTH), R"({"id":3})") << "another one";
}

TEST_F(Cross, whoIsThereGoesHomeFromTheContests) {
  openCrossContests();
  tellEvent(3, 2);  // the groups are still drawn
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Cross_one_time"), formatText("opensInTime"_text, "0:01:00"));
  EXPECT_FALSE(stage.shows("Cross_one_rank_button")) << "it ranks those who fight for the throne";
  tellEvent(1, 1);
  EXPECT_TRUE(stage.shows("Cross_one_rank_button"));
  EXPECT_FALSE(stage.shows("Button_out"));
  beAway();
  tellEvent(1, 1);
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("Cross_one_enter"));
  stage.shot("kingdomView_Cross");
  // With a captor there the enter button goes away. The event is told again so that the window is
  // drawn from the new state.
  change(allianceState()).captorThere = std::make_shared<captorData>();
  tellEvent(1, 1);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("Cross_one_enter"));
  // With ext 1 no way out is offered; without it the button is back and asks to leave.
  tellEvent(1, 1, R"(, "ext": 1)");
  EXPECT_FALSE(stage.shows("Button_out"));
  tellEvent(1, 1);
  stage.tap("Button_out");
  EXPECT_TRUE(stage.hasSent(MsgType::CROSS_SEVER_ONEXIT));
}

TEST_F(Cross, rewardsStandByPlace) {
  openCrossRewards(ofRanks, 1);
  // The rows stand in the numeric order of their keys: 3, 9, 10. As text "10" would come first,
  // and by place 4-10 would come before 1,200.
  receive(MsgType::CROSS_SEVER_REWARD, R"({"type": 7, "award": {"10": {"bg": 4, "ed": 10, "rw": [[9008, 5]]},
      "3": {"bg": 3, "ed": 3, "rw": [[9008, 50]]}, "9": {"bg": 1200, "ed": 1200}}})");
  stage.wait(0.5);
  stage.sent.clear();
  EXPECT_TRUE(stage.shows("Panel_cell[0]/Image_rank"));
  EXPECT_EQ(stage.text("Panel_cell[1]/Text_rank"), "1,200");
  EXPECT_EQ(stage.text("Panel_cell[2]/Text_rank"), "4-10");
  // Type 7, the stage, is already shown, so nothing is asked; the total is type 8. Its award comes
  // as a plain array, which is read just like the keyed object.
  stage.tap("Button_stage");
  EXPECT_TRUE(stage.sent.empty());
  stage.tap("Button_total");
  EXPECT_EQ(stage.lastSent(MsgType::CROSS_SEVER_REWARD), R"({"type":8})");
  receive(MsgType::CROSS_SEVER_REWARD, R"({"type": 8, "award": [{"bg": 3, "ed": 3}]})");
  EXPECT_EQ(stage.text("Panel_cell[0]/Text_rank"), formatText("placeNumber"_text, 3));
}

TEST_F(Cross, theResultLeadsHome) {
  // Button_Out takes the loser home and leaves the winner there. The winner has to come first:
  // hasSent looks through what was sent before, so after the loser's request it could no longer be
  // false.
  for (const auto& [win, leaves] : {std::pair{1, false}, {0, true}}) {
    receive(MsgType::CROSS_THRONE_OCCUPY, fmt::format(R"({{"win": {}, "name": "<txt"}})", win));
    openThroneResult(false);
    stage.wait(0.5);
    stage.shot("kingdomView_Cross_Out");
    stage.tap("Button_Out");
    EXPECT_EQ(stage.hasSent(MsgType::CROSS_SEVER_ONEXIT), leaves);
  }
  // Server 7 is the player's own, which Image_6 marks. The ids below come as a number and as a
  // string, and the string has to match.
  stage.client.settings.saveLastServer({}, {}, "7");
  receive(MsgType::CROSS_THRONE_END,
          R"({"list": [{"id": 4, "sn": "A", "nm": "Oakham", "sc": 9000, "mstSn": "B",
      "mstNm": "Tarn"}, {"id": "7", "nm": "Kingsbridge"}]})");
  openThroneResult(true);
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Panel_cell[0]/server"),
            formatText("conquerorServes"_text, "A", "Oakham", "B", "Tarn"));
  EXPECT_FALSE(stage.shows("Panel_cell[0]/Image_6"));
  EXPECT_TRUE(stage.shows("Panel_cell[1]/Image_6"));
}

TEST_F(Cross, aFightHasUpToFourServers) {
  openFightRecords();
  // Servers are split by commas, their fields by colons. The first has no fourth field, so its
  // name stands alone; the second has Falk there. "9:" names nobody but still takes a cell, and
  // the fourth cell stays hidden.
  receive(MsgType::CROSS_SEVER_FIGHT_RECORD,
          R"({"list": [{"name": "Final", "data": "1:Kingsbridge:42,7:Oakham:31:Falk,9:"}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Image_Cell1/server"), "Kingsbridge");
  EXPECT_EQ(stage.text("Image_Cell2/server"), formatText("whoServes"_text, "Oakham", "Falk"));
  EXPECT_TRUE(stage.shows("Image_Cell3"));
  EXPECT_FALSE(stage.shows("Image_Cell4"));
  stage.tap("Button_pre");
  EXPECT_TRUE(stage.hasSent(MsgType::CROSS_RANK));
}

TEST_F(Cross, flagBattlesHaveGroupsThenRanks) {
  openFlagGroups(0);
  EXPECT_TRUE(stage.hasSent(MsgType::CROSS_FLAG_RANK));
  receive(MsgType::CROSS_FLAG_RANK, "{}");
  openFlagGroups(4);
  EXPECT_TRUE(stage.hasSent(MsgType::CROSS_FLAG_GROUP_LIST));
  receive(MsgType::CROSS_FLAG_GROUP_LIST, R"({"list": [{"title": "A", "list": [{"item": ["Red", 4, 9]}]},
      {"title": "B", "list": [{"item": ["Blue", 5, 8]}]}]})");
  stage.wait(0.5);
  // Headings and rows share one count: A is 0, Red 1, B 2 and Blue 3.
  EXPECT_EQ(stage.text("head1[2]/groupName"), "B");
  EXPECT_EQ(stage.text("cell1[3]/R_cell_name"), "Blue");
  stage.tap("Button_pre");
  // Uids 13 to 42 make 30 players with the player himself last, so his rank is his position in the
  // list. The heading takes index 0, which makes the 30th row cell1[30].
  std::string players;
  for (int uid = 13; uid <= 42; uid++) players += fmt::format(R"({}{{"uid": {}}})", uid > 13 ? "," : "", uid);
  receive(MsgType::CROSS_FLAG_MY_GROUP, fmt::format(R"({{"title": "A", "list": [{}]}})", players));
  EXPECT_EQ(stage.text("txtMyRank"), "30");
  stage.tap("rank_onself_Btn");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("cell1[30]/own"));
}

TEST_F(Cross, theWoundedAreHealedAtOnce) {
  stage.rows("cfg_const", R"([{"id": 63, "data": "0:0:10"}])");
  change(user()).maxTroopsNum = 1000;
  receive(MsgType::CROSS_TREAT_QUICK, R"({"show": 1, "cid": 5, "times": 2, "countdown": 100})");
  // At most 100 are healed, a tenth of the 1,000 troops by the 10 in row 63. So 40 wounded are
  // healed entirely, 500 only up to 100, and with none the button is disabled.
  for (const auto& [wounded, healed] : {std::pair{40, 40}, {500, 100}, {0, 0}}) {
    receive(MsgType::MSG_WOUNDED_SOLDIER_EXIST, fmt::format(R"({{"capture": {}}})", wounded));
    openQuickTreatment();
    receive(MsgType::CROSS_TREAT_QUICK, R"({"show": 1, "cid": 5, "times": 2, "countdown": 100})");
    stage.wait(0.5);
    EXPECT_EQ(stage.text("CrossBattleFlagQuickTreat/text"),
              healed ? formatPercent(engine().texts.get("treatmentHeals"_text), 1, healed)
                     : formatText("noWoundedSoldiers"_text));
    EXPECT_EQ(stage.find("Button_free_treat")->enabled(), healed > 0);
    if (healed) stage.tap("Button_free_treat");
  }
  EXPECT_EQ(stage.lastSent(MsgType::CROSS_TREAT_QUICK_START), R"({"cid":5,"times":1})");
}

TEST_F(Cross, theCourtMarksTheMap) {
  beAway();
  change(user()).officeDegree = true;
  openKingMark({4, 5});
  stage.wait(0.5);
  stage.type("TextField_1", "Here!");
  stage.tap("btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::MAP_MARK_KING), R"({"x":4,"y":5,"content":"Here!"})");
  // The player's own mark can be deleted; another's shows its owner and leaves btn_del disabled.
  receive(MsgType::MAP_MARK_KING, R"({"list": [{"x": 4, "y": 5, "txt": "Here!", "mine": true},
      {"x": 6, "y": 5, "familyName": "OAK", "playerName": "Tovar", "txt": "There!"}]})");
  openKingMark({6, 5});
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_Owner"), "[OAK]Tovar");
  EXPECT_FALSE(stage.find("btn_del")->enabled());
  openKingMark({4, 5});
  stage.wait(0.5);
  stage.tap("btn_del");
  stage.tap("MessageBox/btn_ok");
  // Deleting is the same message with -1 for both coordinates and no text. Coming home then drops
  // the marks altogether.
  EXPECT_EQ(stage.lastSent(MsgType::MAP_MARK_KING), R"({"x":-1,"y":-1,"content":""})");
  journey().cameHome();
  EXPECT_TRUE(kingdomState().markKingPos.empty());
}

}  // namespace
