// The kingdom's hall, its officers, its treasury and its policies.
#include <fmt/format.h>

#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/kingdom.h"
#include "model/records/tasks.h"
#include "model/state/alliance.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

// The player is 42, the uid that tests pass to tellOfficers to make him king. Throne state 3 keeps
// the court open, state 1 shuts it. Members are built before the constructor's body runs, so stage
// is ready there although it is declared last.
class Court : public testing::Test {
 protected:
  Court() {
    change(user()).uid = 42;
    change(user()).name = "Aldric";
    change(allianceState()).familyUid = 9;
    receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3})");
  }
  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  // The hall opens on the policies, so their question is answered first and their own button needs
  // no tap. The answer for another page is left to the test.
  void openPage(std::string_view button) {
    openKingdom();
    receive(MsgType::KINGDOM_TYPE_DETAIL, R"({"type": 3, "list": []})");
    stage.wait(0.5);
    if (button != "Button_nationalPolicy") stage.tap(button);
  }
  /// `king`: the uid of who reigns; 0: nobody.
  void tellOfficers(int64_t king, std::string_view more = "") {
    // `more` lands in front of "defs" and so has to end with a comma. With king 0 the entry of
    // degree 1 is left out; Isolde holds degree 2 either way, and degree 3 stays free.
    receive(MsgType::KINGDOM_TYPE_DETAIL,
            fmt::format(
                R"({{"type": 1, "kingWorlds": "", "countDown": 90000, {}
                "defs": [{{"id": 1, "buffId": "1"}}, {{"id": 2, "buffId": "4,5"}}, {{"id": 3, "buffId": "1"}}],
                "list": [{}{{"degree": 2, "uid": 43, "name": "Isolde", "fightPower": 12345}}]}})",
                more,
                king ? fmt::format(R"({{"degree": 1, "uid": {}, "name": "Ada", "shortName": "OAK"}},)", king)
                     : ""));
  }
  void tellTreasury(std::string_view more = "") {
    // Here `more` stands before "salary" and needs its closing comma too.
    receive(MsgType::KINGDOM_TYPE_DETAIL,
            fmt::format(R"({{"type": 2, "food": 1000, "wood": 20, "stone": 0, "gold": 0, {} "salary": 1}})",
                        more));
  }
  // Gives the types in the order of sending, then forgets everything sent, other messages
  // included. The next call therefore sees what came after this one.
  std::vector<std::string> asked() {
    std::vector<std::string> types;
    for (const Message& message : stage.sent)
      if (message.t == MsgType::KINGDOM_TYPE_DETAIL) types.push_back(message.c["type"].toText());
    stage.sent.clear();
    return types;
  }
  using Types = std::vector<std::string>;

  Stage stage;
};

TEST_F(Court, aPageAsksForWhatItNeeds) {
  openPage("Button_nationalPolicy");
  EXPECT_EQ(asked(), (Types{"3", "2"}));  // the treasury pays for policies
  EXPECT_TRUE(stage.shows("kingdomView_policy"));
  tellTreasury();
  EXPECT_FALSE(stage.shows("kingdomView_foundation"));
  stage.tap("Button_foundation");
  // An answer for a page that is not open must not turn to it. The officers' answer comes while
  // the treasury is awaited, just as the treasury's came above while the policies were shown.
  tellOfficers(42);
  EXPECT_FALSE(stage.shows("kingdomView_officer"));
  tellTreasury();
  EXPECT_TRUE(stage.shows("kingdomView_foundation"));
  EXPECT_EQ(asked(), (Types{"2", "1"}));  // which office the player has
  tellOfficers(42);
  stage.tap("Button_foundation");
  // Tapping the page already open asks nothing, while a mended link asks for both of its answers
  // again.
  EXPECT_EQ(asked(), Types{});
  stage.mendLink();
  EXPECT_EQ(asked(), (Types{"2", "1"}));
  tellTreasury();
  tellOfficers(42);
  receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 3})");  // somebody else is king
  stage.wait(1);
  EXPECT_EQ(asked(), (Types{"2", "1"}));
  stage.tap("Button_nationalPolicy");
  receive(MsgType::KINGDOM_TYPE_DETAIL, R"({"type": 3, "list": []})");
  tellTreasury();
  // Called for its clearing: otherwise the questions of the page change would be counted with
  // those that the publication causes.
  asked();
  receive(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, R"({"list": []})");  // paid for from the treasury
  stage.wait(1);
  EXPECT_EQ(asked(), (Types{"3", "2"}));
}

TEST_F(Court, aContestClosesIt) {
  receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 1})");
  openPage("Button_officer");
  // Empty also means that the hall did not ask for its policies on opening, although openPage
  // feeds it that answer.
  EXPECT_EQ(asked(), Types{});
  EXPECT_TRUE(stage.shows("kingdomDescLayer"));
  EXPECT_EQ(stage.text("tip"), formatText("courtClosedDuringContest"_text));
  stage.shot("kingdomDescLayer");
}

TEST_F(Court, buffsOfTheKingdomLeadThere) {
  change(user()).curSceneId = SCENE_WORLD;
  change(taskState()).newBtnIDs.insert(BTN_ID_BATTLE);
  openBuffs(5);
  stage.wait(0.5);
  stage.tap("Image_Node[0]/Button_jump");
  receive(MsgType::WORLD_THRONE_CREATE, R"({"st": 2})");
  receive(MsgType::KINGDOM_TYPE_DETAIL, R"({"type": 3, "list": []})");
  EXPECT_TRUE(stage.shows("kingdomMainView"));
  EXPECT_FALSE(stage.shows("roleBuffLayer"));
}

TEST_F(Court, theMottoHasItsLengthAndPrice) {
  stage.rows("throne_def", R"([{"id": 1, "changeNeed": 200}])");
  openPage("Button_officer");
  tellOfficers(42);
  EXPECT_EQ(stage.text("Text_notice"), formatText("kingHasDeclaredNothing"_text));
  stage.tap("Button_rename");
  // Returns the tip right after confirming. The three tries meet the checks in turn: nothing
  // written, then three characters, which are too few, then "Peace", which is long enough but
  // finds no gems for the price of 200.
  const auto say = [this](std::string_view motto) {
    stage.type("Panel_input", motto);
    stage.tap("Panel_rename/Button_comfirm");
    return stage.text("tip");
  };
  EXPECT_EQ(say(""), formatText("writeMottoFirst"_text));
  stage.wait(3);
  EXPECT_EQ(say("Ah!"), formatText("mottoIsTooShort"_text));
  stage.wait(3);
  EXPECT_EQ(say("Peace"), formatText("notEnoughGems"_text));
  EXPECT_FALSE(stage.hasSent(MsgType::KINGDOM_CHANGE_MOTTO));
  // The panel is still open with "Peace" in it. The new officers must not wipe that, as the
  // confirmation alone sends it.
  tellOfficers(42, R"("updateAble": true,)");  // free: no gems are needed
  stage.tap("Panel_rename/Button_comfirm");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_CHANGE_MOTTO), R"({"kingWorlds":"Peace"})");
  receive(MsgType::KINGDOM_CHANGE_MOTTO, R"({"result": 1, "kingWorlds": "Peace"})");
  EXPECT_EQ(stage.text("Text_notice"), "Peace");
  EXPECT_FALSE(stage.shows("Panel_rename"));
}

TEST_F(Court, theKingFillsFreeOffices) {
  openPage("Button_officer");
  tellOfficers(42);
  stage.tap("Panel_base[1]");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("kingdomView_officer_hire/Image_input"), "Isolde");
  stage.tap("kingdomView_officer_hire/Button_right");
  // Type 2 dismisses and type 1 appoints, as the end of the test shows. The answer is the new list
  // of officers: Isolde is not in it, so her office is free.
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_ADMIN_OFFICER), R"({"target":"Isolde","degree":2,"type":2})");
  receive(MsgType::KINGDOM_ADMIN_OFFICER, R"({"list": [{"degree": 1, "uid": 42, "name": "Ada"}]})");
  EXPECT_FALSE(stage.shows("kingdomView_officer_hire"));

  stage.tap("Panel_base[1]");
  stage.wait(0.5);
  stage.tap("kingdomView_officer_hire/Button_alliance");
  receive(MsgType::MSG_FAMILY_INIT_MEMBER_LIST,
          R"({"list": [{"uid": 42, "name": "Ada"}, {"uid": 7, "name": "Kenji"}]})");
  stage.wait(0.5);
  stage.tap("memberPicker/Panel_cell[0]");  // the king is not among them
  stage.tap("kingdomView_officer_hire/Button_left");
  // An appointment takes three steps: the server checks the name, the player confirms in a box,
  // and then the request goes out.
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_NAME_CHECK), R"({"name":"Kenji","degree":2})");
  receive(MsgType::KINGDOM_NAME_CHECK);
  stage.shot("kingdomView_officer_hire");
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_ADMIN_OFFICER), R"({"target":"Kenji","degree":2,"type":1})");
}

TEST_F(Court, nobodyElseAppoints) {
  struct Case {
    int64_t king;
    bool mayNameKing;
    std::string_view office;
    TextId refusal;  // of the list of members
  };
  // Player 42 is no king here. Under king 5 he can't fill an office; the right to name a king,
  // sent as `identity`, is of no use while one reigns; and an empty throne is of no use without
  // that right.
  for (const Case& one : {Case{5, false, "Panel_base[2]", "onlyKingAppointsOfficers"_text},
                          Case{5, true, "Panel_king", "kingAlreadyThere"_text},
                          Case{0, false, "Panel_king", "kingCantBeAppointed"_text}}) {
    openPage("Button_officer");
    tellOfficers(one.king, one.mayNameKing ? R"("identity": true,)" : "");
    stage.tap(one.office);
    stage.wait(0.5);
    for (const char* button : {"Button_left", "Button_right"})
      EXPECT_FALSE(stage.find("kingdomView_officer_hire/" + std::string(button))->enabled()) << button;
    stage.tap("kingdomView_officer_hire/Button_alliance");
    EXPECT_EQ(stage.text("tip"), formatText(one.refusal));
    // Clears the windows and lets time pass, so that the next case starts from an empty screen.
    closeKingdom();
    winMgr::removeAllWindows();
    stage.wait(4);
  }
  openPage("Button_officer");
  // With the right and an empty throne he may name a king, here himself. No KINGDOM_NAME_CHECK is
  // answered in between, unlike for an officer.
  tellOfficers(0, R"("identity": true, "autoCountDown": 60,)");
  EXPECT_TRUE(stage.shows("Text_noKingName"));
  stage.tap("Panel_king");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("Text_aotuCD"));
  stage.type("kingdomView_officer_hire/Image_input", "Aldric");
  stage.tap("Button_left_comfire");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_ADMIN_OFFICER), R"({"target":"Aldric","degree":1,"type":1})");
}

TEST_F(Court, theTreasuryTellsWhatCameAndWent) {
  tellOfficers(42);
  openPage("Button_foundation");
  // The last entry is shown first: Panel_base[0] is "0,9999" and Panel_base[3] the 2004 one. The
  // second field is the kind and decides how the rest is read: 2001 ends with four amounts, gold
  // being the fourth, 1800; the empty field of 2004 reads as No alliance.
  tellTreasury(
      R"("exHistory": ["0,2004,Ada,Kenji,,1", "0,2006,a,b,c,d", "0,2001,Kenji,a gift,5,6,7,1800", "0,9999"],)");
  EXPECT_EQ(stage.text("treasury/Text_food"), "1,000");
  EXPECT_EQ(stage.text("degreeTxt"), "King");
  EXPECT_FALSE(stage.shows("Panel_base[0]/Image_status"));  // of a kind that nobody knows
  EXPECT_EQ(stage.text("Panel_base[1]/stock/Text_gold"), "+1,800");
  EXPECT_FALSE(stage.shows("Panel_base[2]/stock"));
  EXPECT_EQ(stage.text("Panel_base[3]/Panel_richText"), "King Ada gave this to Kenji of No alliance.");

  stage.tap("Button_given1");
  receive(MsgType::KINGDOM_GIVEN_SALARY, R"({"salary": {"food": 70}})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("kingdomView_foundation_award/Text_food"), "70");
  EXPECT_FALSE(stage.shows("Panel_res1"));
  stage.shot("kingdomView_foundation_award");

  // Collecting a salary is an act and not a question. It must not be repeated with the questions
  // when the link is mended, yet its window stays.
  stage.sent.clear();
  stage.mendLink();  // windows ask anew
  EXPECT_FALSE(stage.hasSent(MsgType::KINGDOM_GIVEN_SALARY));
  EXPECT_TRUE(stage.shows("kingdomView_foundation_award"));
}

TEST_F(Court, playersGiveItemsAndTheKingGivesResources) {
  stage.rows("kingdom_donate", R"([{"id": 104, "nationCoin": 8, "playerCon": 20}])");
  tellOfficers(42);
  openPage("Button_foundation");
  tellTreasury();
  stage.tap("Button_donate");
  receive(MsgType::KINGDOM_FOUNDATION_DONATE, R"({"list": []})");
  EXPECT_EQ(stage.text("tip"), formatText("nothingForTreasury"_text));
  stage.tap("Button_donate");
  receive(MsgType::KINGDOM_FOUNDATION_DONATE,
          R"({"list": [{"defId": 104, "count": 5}, {"defId": 105, "count": 2}]})");
  stage.wait(4);
  stage.slide("Slider_worker", 100);
  // Five pieces at a nationCoin of 8 make 40.
  EXPECT_EQ(stage.text("Text_desc_left"), formatText("moreCrownCrystals"_text, 40));
  stage.shot("kingdomView_foundation_donate");
  stage.tap("kingdomView_foundation_donate/Button_comfirm");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_DONATE_ITEM), R"({"defId":104,"count":5})");
  // An empty list has two meanings. As the first answer it says that there is nothing to give;
  // after a donation it closes the window with thanks.
  receive(MsgType::KINGDOM_FOUNDATION_DONATE, R"({"list": []})");
  EXPECT_FALSE(stage.shows("kingdomView_foundation_donate"));
  EXPECT_EQ(stage.text("tip"), formatText("treasuryThanksYou"_text));

  stage.tap("Button_gift");
  stage.wait(4);
  // The texts are "1" and "0" side by side: a resource in stock starts at 1, an empty one at 0.
  // Hence the 1 wood in the request that nobody chose, next to half of the 1,000 food.
  EXPECT_EQ(stage.text("food/Text_workNum") + stage.text("stone/Text_workNum"), "10");
  stage.slide("food/Slider_worker", 50);
  stage.tap("kingdomView_foundation_given/Button_comfirm");
  EXPECT_EQ(stage.text("tip"), formatText("sayWhoGetsIt"_text));
  stage.type("Image_input", "Kenji");
  stage.shot("kingdomView_foundation_given");
  stage.tap("kingdomView_foundation_given/Button_comfirm");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_GIVEN_ITEM),
            R"({"target":"Kenji","food":500,"wood":1,"stone":0,"gold":0})");
  receive(MsgType::KINGDOM_GIVEN_ITEM, R"({"food": 500})");
  EXPECT_EQ(stage.text("treasury/Text_food"), "500");
}

TEST_F(Court, whatIsGivenIsKnownOnceTheLinkIsMended) {
  tellOfficers(42);
  openPage("Button_foundation");
  tellTreasury();
  stage.tap("Button_donate");
  receive(MsgType::KINGDOM_FOUNDATION_DONATE, R"({"list": [{"defId": 104, "count": 5}]})");
  stage.wait(0.5);
  stage.mendLink(R"({"opt": -1, "uid": 42})");
  receive(MsgType::KINGDOM_FOUNDATION_DONATE, R"({"list": [{"defId": 104, "count": 3}]})");
  EXPECT_EQ(stage.text("kingdomView_foundation_donate/label_num"), "3");
  stage.tap("kingdomView_foundation_donate/Panel_cell[0]");
  stage.mendLink(R"({"opt": -1, "uid": 42})");
  // Item 104, chosen by the tap, is gone. The button is disabled rather than moved on to 105,
  // which would give away what the player did not pick.
  receive(MsgType::KINGDOM_FOUNDATION_DONATE, R"({"list": [{"defId": 105, "count": 2}]})");
  EXPECT_FALSE(stage.find("kingdomView_foundation_donate/Button_comfirm")->enabled()) << "he chose another";
}

TEST_F(Court, policiesAreInForceAndRest) {
  stage.rows("kingdom_policy", R"([{"id": 1, "type": 1, "name": "Muster", "office": "1,2", "coldtime": 60},
      {"id": 2, "type": 1, "name": "Granaries", "office": "3"}, {"id": 3, "type": 2}])");
  openPage("Button_nationalPolicy");
  tellTreasury();
  // One body serves as the answer to the page's question and as the news of a publication.
  // `office` is the player's own degree, to be held against the offices in a row.
  const auto tell = [this](MsgType type, int64_t office) {
    receive(type, fmt::format(R"({{"type": 3, "myDegree": {}, "list": [
        {{"defId": 1, "countdown": 20, "dTime": 10, "food": 500, "wood": 50, "gem": 1000}}, {{"defId": 2}}]}})",
                              office));
  };
  tell(MsgType::KINGDOM_TYPE_DETAIL, 1);
  EXPECT_TRUE(stage.shows("Panel_policy_cell[0]"));
  EXPECT_FALSE(stage.shows("Panel_base[2]"));
  stage.shot("kingdomView_policy");
  // The policy is in force for the 10 seconds of dTime and can't be published again for the 20 of
  // countdown. At 11 seconds it has ended but still rests; at 21 the button works.
  stage.wait(11);
  EXPECT_TRUE(stage.shows("Text_nonePolicy"));
  EXPECT_FALSE(stage.find("Panel_base[0]/Button_publish")->enabled());
  stage.wait(10);
  // Policy 2 belongs to office 3 and the player holds 1, so the refusal names who may.
  stage.tap("Panel_base[1]/Button_publish");
  EXPECT_EQ(stage.text("tip"), formatText("officesThatMayPublish"_text, "Marshal"));
  stage.tap("Panel_base[0]/Button_publish");
  stage.wait(0.5);
  // The treasury's 20 wood against the 50 that the policy costs.
  EXPECT_EQ(stage.text("Text_wood1") + stage.text("Text_wood2"), "20/50");
  stage.shot("kingdomView_policy_publish");
  stage.tap("Button_stone");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH), R"({"defId":1,"name":"","gem":1})");
  // The refusal leaves the window open, so the next attempt starts from there.
  receive(MsgType::ERROR_ALERT, R"({"alert": "GEM_NOT_ENOUGH"})");
  stage.tap("Button_name");
  stage.wait(0.5);
  stage.type("Image_input", "Spears for all");
  stage.tap("Button_ok");
  EXPECT_EQ(stage.lastSent(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH),
            R"({"defId":1,"name":"Spears for all"})");
  tell(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, 1);
  EXPECT_FALSE(stage.shows("kingdomView_policy_publish"));
  EXPECT_TRUE(stage.shows("Panel_policy_cell[0]"));
  receive(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, R"({"x": 4, "y": 5})");
  EXPECT_TRUE(stage.shows("kingdomMainView")) << "the map moves, and not from the city";
}

}  // namespace
