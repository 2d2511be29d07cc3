/*
 * Plays through the alliance hall as a player would: notice, names, policies, log, help, the
 * summoned boss and the move of the city. Most tests tap a button, compare the message last sent,
 * deliver a server answer and then read the widgets again. Hall plays the leader and PlainHall a
 * member of rank 4. Rows for the game's tables are set before the window that reads them is
 * opened.
 */
#include "alliance/allianceLogView.h"
#include "common/AtStart.h"
#include "common/text/Markup.h"
#include "model/PlayerData.h"
#include "rules/Ransom.h"
#include "tests/alliance/AllianceTest.h"

namespace {

class Hall : public AllianceTest {};

TEST_F(Hall, theNoticeIsWhatTheServerHasTaken) {
  EXPECT_EQ(stage.text("alliance_fight"), "1,234,567");
  // FAMILY_INIT brought an empty notice, which shows as this sentence.
  EXPECT_EQ(stage.text("alliance_announcement"), "Nothing has been announced yet.");
  stage.tap("Button_amend_notice");
  stage.type("alliance_input", "To arms!");
  for (int i = 0; i < 2; ++i) stage.tap("Button_amend_notice");  // what was typed stays
  stage.tap("Button_notice_save");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_NOTICE_EDIT), R"({"type":3,"content":"To arms!"})");
  // A refusal keeps the editor open with its text, so the second save needs no typing. The hall
  // takes the new notice over once the server answers true.
  receive(MsgType::FAMILY_NOTICE_EDIT, R"({"notice": false})");
  stage.wait(0.3);
  EXPECT_TRUE(stage.shows("alliance_input"));
  stage.tap("Button_notice_save");
  receive(MsgType::FAMILY_NOTICE_EDIT, R"({"notice": true})");
  EXPECT_EQ(stage.text("alliance_announcement"), "To arms!");
  stage.shot("allianceview");
}

TEST_F(Hall, ranksDecideWhoLeads) {
  EXPECT_TRUE(stage.shows("Button_alliance_manage"));
  // The message alone moves the open hall from rank 1 to rank 3, and the leader's buttons vanish
  // without reopening.
  receive(MsgType::FAMILY_UPDATA_INFO, R"({"familyUid": 9, "familyDegree": 3})");
  EXPECT_FALSE(stage.shows("Button_alliance_manage"));
  EXPECT_FALSE(stage.shows("Button_amend_notice"));
  EXPECT_EQ(stage.text("alliance_position"), "Officer");
}

TEST_F(Hall, namesHaveTheirPrices) {
  // The two numbers are the prices of the short name and of the full name. 300 gems pay the 100
  // for the first but not the 500 for the second.
  stage.rows("cfg_const", R"([{"id": 27, "data": "100:500"}])");
  change(user()).diamond = 300;
  stage.tap("Button_alliance_manage");
  stage.wait(0.5);
  stage.type("textBg", "ABCD");
  stage.tap("doBtn");
  // Four letters were typed and three are sent, as a short name holds no more. Type 2 stands for
  // the short name here, while the notice goes out as type 3.
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_NOTICE_EDIT), R"({"type":2,"content":"ABC"})");
  receive(MsgType::FAMILY_NOT_INFOR_HINT, R"({"alertId": 450})");
  EXPECT_EQ(stage.text("tip"), "The alliance can't have that name.");
  stage.wait(3);
  stage.tap("allianceManage/Button_name");
  stage.type("textBg", "Lions");
  stage.tap("doBtn");
  EXPECT_EQ(stage.text("tip"), "Not enough gems.");
  stage.shot("allianceManage");
  change(user()).diamond = 500;
  stage.wait(3);
  stage.type("textBg", "Al");
  stage.tap("doBtn");
  EXPECT_EQ(stage.text("tip"), "The name is too short.");
  stage.type("textBg", "Lions");
  stage.tap("doBtn");
  // An answer without any content must leave the management window open.
  receive(MsgType::FAMILY_NOTICE_EDIT);
  EXPECT_TRUE(stage.shows("allianceManage"));
}

TEST_F(Hall, policiesHoldForAWhileAndRest) {
  // The alliance has level 5 and 450 points. War fails on its level 9, which greys the button;
  // Peace fails on its cost of 900, which is told after the tap. Harvest costs 100 and is in force
  // already.
  stage.rows("family_policy", R"([{"id": 1, "name": "Harvest", "icon": 1, "cost": 100, "familyLv": 1},
                                  {"id": 2, "name": "War", "icon": 2, "cost": 900, "familyLv": 9},
                                  {"id": 3, "name": "Peace", "icon": 3, "cost": 900, "familyLv": 1}])");
  // Both times are seconds counted from this answer: the policy holds for 3 and can be published
  // again after 6. As open waits 0.5 itself, the two waits of 3 below look at 3.5 s, when it
  // rests, and at 6.5 s, when it is free.
  open("Button_policy", MsgType::ALLIANCE_POLICY_LIST,
       R"({"level": 5, "degree": 1, "policy": 450, "list": [{"defId": 1, "dTime": 3, "countdown": 6}]})");
  EXPECT_TRUE(stage.shows("Panel_base[0]/Text_keep_time"));
  EXPECT_TRUE(stage.shows("Panel_base[1]/Text_start_time"));
  EXPECT_FALSE(stage.find("Panel_base[1]/Button_publish")->enabled());
  stage.tap("Panel_base[2]/Button_publish");
  EXPECT_EQ(stage.text("tip"), "Not enough policy points.");
  stage.wait(3);
  EXPECT_TRUE(stage.shows("Panel_base[0]/Text_cd_time"));
  EXPECT_FALSE(stage.find("Panel_base[0]/Button_publish")->enabled());
  stage.wait(3);
  stage.tap("Panel_base[0]/Button_publish");
  stage.tap("msgBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::ALLIANCE_POLICY_PUBLISH), R"({"id":1})");
}

TEST_F(Hall, theLogTellsWhatHappened) {
  // Each bar takes the next value of the entry's info, while $1 and $2 name their value by number.
  // "names" lists the values, counted from 1, that are names and must stay as they are.
  stage.rows("union_log", R"([{"id": 3, "data": "<txt0018,ffffff>| made | a |.&"},
      {"id": 6, "data": "<txt0018,ffffff>| attacked |.&"}, {"id": 15, "data": "<txt0018,ffffff>A | new level.&"},
      {"id": 16, "data": "<txt0018,ffffff>| (|) fought | (|) at | |.&"}, {"id": 18, "data": "<txt0018,ffffff>$1 chose $2.&"},
      {"id": 25, "data": "<txt0018,ffffff>| gave | × |.&", "names": [1]}, {"id": 26, "data": "<txt0018,ffffff>Peace | reigns.&"}])");
  // Beyond plain filling, the cases cover a rank number turned into its title (2 becomes Vice
  // leader), coordinates joined to the name before them, an empty alliance told as "No alliance",
  // and a text id such as tid90627 replaced by its text. In the last case tid90801 is a player's
  // name and stays, and 1234567 gets its separators.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"id": 3, "info": ["Ann", "Bob", "2"]})", "Ann made Bob a Vice leader."},
      {R"({"id": 6, "info": ["Ann", "12,34", "a camp"]})", "Ann12,34 attacked a camp."},
      {R"({"id": 15, "info": ["x"]})", "A  new level."},
      {R"({"id": 26, "info": ["x"]})", "Peace  reigns."},
      {R"({"id": 16, "info": ["Ann", "OAK", "Bob", "", "Fort", "1"]})",
       "Ann (OAK) fought Bob (No alliance) at Fort 1."},
      {R"({"id": 18, "info": ["A&<img0000,000000>x.png&", "tid90627"]})",
       "A&<img0000,000000>x.png& chose No alliance."},
      {R"({"id": 25, "info": ["tid90801", "Food", 1234567]})", "tid90801 gave Food × 1,234,567."}};
  for (const auto& [entry, sentence] : cases) {
    std::string text;
    // Only text segments are collected. If the markup inside a player's name were parsed, it would
    // become a segment of another kind and be missing from the sentence.
    for (const Markup::Segment& segment : Markup::parse(logSentence(parseJson(entry))))
      if (segment.kind == Markup::Segment::text) text += segment.content;
    EXPECT_EQ(text, sentence);
  }
  open(
      "Button_log", MsgType::ALLIANCE_LOG,
      R"({"list": [{"id": 15, "time": 100, "info": []}, {"id": 6, "time": 200, "info": ["Ann", "12,34", "Bob"]}]})");
  // The entry of time 200 stands on top although it was sent second.
  EXPECT_EQ(stage.text("time[0]/sentence"), "Ann 12,34  attacked Bob.");
}

TEST_F(Hall, helpIsGivenToOneOrAll) {
  open("Button_help", MsgType::FAMILY_HELP_LIST, R"({"behelp": [], "help": [
      {"uid": 3, "defId": 1, "roleUid": 7, "name": "Odo", "type": 3}, {"uid": 4, "defId": 1, "roleUid": 8, "name": "Liv", "type": 0}]})");
  EXPECT_EQ(stage.text("a_h_right_cell[0]/a_h_right_center"), "Heal: soldiers");
  stage.tap("a_h_right_cell[0]/a_h_right_help_Button");
  EXPECT_EQ(stage.lastSent(MsgType::FAMILY_SET_HELP), R"({"uid":3,"roleUid":7})");
  // Here bid carries what the list called uid. With 3 and 4 both removed nobody is left to help,
  // so the button for all turns grey.
  receive(MsgType::BULID_HELP_REMOVE,
          R"({"list": [{"bid": 3, "defId": 1, "roleUid": 7}, {"bid": 4, "defId": 1, "roleUid": 8}]})");
  EXPECT_FALSE(stage.find("a_r_all_help_Button")->enabled());
  // The list was asked for when the window opened; without clearing, the last check would find
  // that old request.
  stage.sent.clear();
  receive(MsgType::FAMILY_HELP_HINT, R"({"name": "Liv", "ptype": 1, "bid": 4001})");  // she has helped him
  stage.wait(1);
  EXPECT_TRUE(stage.hasSent(MsgType::FAMILY_HELP_LIST));
}

TEST(Ransom, isNeverMoreThanItTakes) {
  // 400 of 1000 points are there, so 600 are missing. The first number of each resource is what
  // one unit counts for.
  Ransom ransom{400, 1000, {{{1, 5000}, {1, 0}, {1, 100}, {2, 200}}}};
  ransom.give(0, 500);
  // After 500 of the first resource 100 points are missing. A unit of this one counts 2, so 50 of
  // the 100 units are taken.
  ransom.give(3, 100);
  EXPECT_EQ(ransom.resources[3].given, 50);
  EXPECT_EQ(ransom.chosen(), 600);
  // The 600 points are reached, so neither of these two gifts adds anything.
  ransom.give(2, 50);
  ransom.give(1, 50);
  EXPECT_EQ(ransom.chosen(), 600);
  ransom.give(0, 401);
  // Giving replaces the earlier 50 units. 600 - 401 leaves 199 points, and 199 / 2 is rounded up
  // to 100 units, as 99 would leave a point missing.
  ransom.give(3, 200);
  EXPECT_EQ(ransom.resources[3].given, 100);  // 199 points are missing
}

TEST_F(Hall, aBossIsSummonedByOfficers) {
  stage.rows("barbarian_invasion",
             R"([{"id": 1, "name": "Raiders", "bossid": 1}, {"id": 2, "name": "Clan", "bossid": 2}])");
  open("Button_alliance_activity", MsgType::ACTIVITY_LIST,
       R"({"list": [{"id": 100, "gp": 200}, {"id": 1, "gp": 1}]})");
  stage.tap("table_cell[1]");
  EXPECT_EQ(stage.text("tip"), "Coming soon.");
  // Sends the state of the activity anew; boss 0 means that none has been summoned. Only boss 1 is
  // unlocked, so the second panel keeps its lock.
  const auto show = [&](int64_t boss) {
    receive(MsgType::ACTIVITY_INIT_VIEW,
            fmt::format(R"({{"activityId": 100, "countdown": 60000, "familySummonMaxNum": 1,
        "bossId": {}, "unlock": [1], "x": 7, "y": 8, "value": 20, "list": [{{"score": 10, "state": 1, "reward": []}}]}})",
                        boss));
  };
  show(0);
  EXPECT_TRUE(stage.shows("Panel_demo[1]/Image_lock"));
  stage.tap("Panel_demo[0]/Button_do");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_FAMILY_SUMMON_BARBARIAN_BOSS), R"({"id":1})");
  show(1);
  EXPECT_TRUE(stage.text("Panel_demo[0]/Button_do").starts_with("Go there"));
  stage.tap("Button_reward");
  stage.tap("Panel_item[0]/Button_get");
  // A reward is claimed by its score, so defid is 10. Type 0 claims, while type 1 in the test of
  // PlainHall asks for a boss.
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL),
            R"({"activityId":100,"defid":10,"typeid":0,"num":0})");
  stage.shot("allianceActivityView");
}

class PlainHall : public AllianceTest {
 protected:
  PlainHall() : AllianceTest(4) {}
};

TEST_F(PlainHall, aBossIsAskedForAgainOnceOneHasFallen) {
  stage.rows("barbarian_invasion", R"([{"id": 1, "name": "Raiders", "bossid": 1}])");
  open("Button_alliance_activity", MsgType::ACTIVITY_LIST, R"({"list": [{"id": 100, "gp": 200}]})");
  // Delivers a state with that boss and tells whether the button can be pressed afterwards.
  const auto canAskWith = [this](int64_t boss) {
    receive(
        MsgType::ACTIVITY_INIT_VIEW,
        fmt::format(R"({{"activityId": 100, "familySummonMaxNum": 1, "bossId": {}, "unlock": [1]}})", boss));
    return stage.find("Panel_demo[0]/Button_do")->enabled();
  };
  EXPECT_TRUE(canAskWith(0));
  stage.tap("Panel_demo[0]/Button_do");
  EXPECT_EQ(stage.lastSent(MsgType::ACTIVITY_UPDATE_DETAIL),
            R"({"activityId":100,"defid":1,"typeid":1,"num":0})");
  // The same state as before the request must not free the button again. It takes a boss that
  // appears (1) and is gone (0), so the call between the two checks matters although its result is
  // dropped.
  EXPECT_FALSE(canAskWith(0));
  canAskWith(1);
  EXPECT_TRUE(canAskWith(0));
}

TEST_F(Hall, theResultOfAMoveIsTold) {
  AtStart::run();
  // Each case has the answer, the expected title and whether gifts are shown. Without "move" a
  // rewarded move counts as done; "move": false changes the title but keeps the gifts.
  const std::tuple<const char*, const char*, bool> cases[] = {
      {R"({"familyName": "Oak"})", "Welcome", false},
      {R"({"familyName": "Oak", "reward": true, "rewardItems": [[9001, 5]]})", "Your city has moved", true},
      {R"({"familyName": "Oak", "reward": true, "rewardItems": [[9001, 5]], "move": false})",
       "Moving to the alliance", true}};
  for (const auto& [result, title, gifts] : cases) {
    receive(MsgType::ROLE_FAMILY_MOVE_CITY, result);
    stage.wait(0.5);
    EXPECT_EQ(stage.text("Text_title"), title);
    EXPECT_EQ(stage.shows("Image_itemBg"), gifts);
  }
}

}  // namespace
