/*
 * Plays all that changes a rune: strengthening, breaking, awakening, another skill, refining and
 * the exchange of bonuses. Most tests open the bag with runes of their own and work on the one
 * that is selected first. For each step they check what the client refuses by itself with a tip,
 * what it asks the player, and which request it sends. The server's answers usually come in two
 * parts, the changed or removed rune first and then the reply to the request, and the tests keep
 * to that order.
 */
#include "tests/rune/RuneTest.h"

#include "model/PlayerData.h"

namespace {

struct BagTest : RuneTest {
  // The runes have to be in the bag before page 2 opens, since the first one in the order is
  // selected then, the one with the highest quality.
  void open(const std::vector<std::string>& runes) {
    own(runes);
    openRuneAltar(2);
    stage.wait(0.5);
  }
};

TEST_F(BagTest, aRuneIsStrengthenedAsFarAsTheAltarAllows) {
  // The altar has level 12, so rune 1 may go from 11 to 12 and no further. Rune 2 is at level 30,
  // for the check at the end.
  open({entry(1, 102, 11, 3), entry(2, 101, 30)});
  tap("btn_qianghua");
  stage.shot("runeStrengthView");
  EXPECT_EQ(stage.text("nextLevel"), "+12");
  change(user()).gold = 5;
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 5})");
  EXPECT_TRUE(stage.shows("btn_get_more_gold"));
  tap("btn_strength");
  EXPECT_EQ(tip(), "Not enough gold.");
  receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 1000000})");
  tap("btn_strength");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_STRENGTH), R"({"id":1})");
  // The rune changes through this update; the reply after it only names the rune.
  own({entry(1, 102, 12, 3)}, MsgType::RUNE_UPDATE);
  receive(MsgType::RUNE_STRENGTH, R"({"id": 1, "defId": 102})");
  EXPECT_EQ(stage.text("prevLevel"), "+12");
  stage.sent.clear();
  tap("btn_strength");
  EXPECT_EQ(tip(), "The altar has to be better than the rune. Improve it first.");
  // Now two things are wrong, the altar and the stones. The lacking stones are told first.
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 5})");
  tap("btn_strength");
  EXPECT_EQ(tip(), "You have too little of this: Strengthening Stone");
  EXPECT_TRUE(stage.sent.empty());
  receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 5, "defId": 2100, "count": 500}})");
  // The altar goes to level 13, which makes room for one more step.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 3007, "defId": 12013})");
  tap("btn_strength");
  EXPECT_TRUE(stage.hasSent(MsgType::RUNE_STRENGTH));
  receive(MsgType::RUNE_STRENGTH, R"({"id": 1, "defId": 102})");
  tap("runeStrengthView/close");

  tap("RuneItem[1]");  // at the highest level
  tap("btn_qianghua");
  EXPECT_TRUE(stage.shows("runeStrengthView/tipsTxt"));
  EXPECT_FALSE(stage.shows("runeStrengthView/resNode"));
}

TEST_F(BagTest, preciousRunesAreBrokenAfterAQuestion) {
  // Rune 1 has enough stars for a question, rune 2 has not.
  open({entry(1, 104, 2, 4), entry(2, 101, 1, 2)});
  tap("btn_fengjie");
  stage.shot("runeBreakView");
  tap("runeBreakView/btn_takeoff");
  EXPECT_TRUE(stage.shows("onceADayBox"));
  // To cancel must neither send anything nor close the window, which the next tap needs.
  tap("onceADayBox/btn_cancel");
  EXPECT_FALSE(stage.hasSent(MsgType::RUNE_RESOLVE));
  tap("runeBreakView/btn_takeoff");
  // The tick counts for the rest of the day and is why rune 3 goes without a question below.
  tap("onceADayBox/checkBox");
  tap("onceADayBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_RESOLVE), R"({"id":1})");
  EXPECT_FALSE(stage.shows("runeBreakView"));
  receive(MsgType::RUNE_REMOVE, R"({"ids": [1]})");
  receive(MsgType::RUNE_RESOLVE, R"({"got": "[[2100,12],[2512,6]]"})");
  // Both answers end up in one tip: 12 and 4 stones make 16.
  receive(MsgType::RUNE_RESOLVE, R"({"got": "[[2100,4]]"})");  // another one, broken in the same moment
  stage.wait(0.5);
  EXPECT_EQ(tip(), "What was left over:\nStrengthening Stone x16\nFine Crystal x6");

  tap("btn_fengjie");  // two stars
  tap("runeBreakView/btn_takeoff");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_RESOLVE), R"({"id":2})");
  receive(MsgType::RUNE_REMOVE, R"({"ids": [2]})");
  // What cannot be read must not stop the window; the next rune is broken as usual.
  receive(MsgType::RUNE_RESOLVE, R"({"got": "nonsense"})");
  own({entry(3, 104, 2, 3)}, MsgType::RUNE_UPDATE);
  tap("btn_fengjie");
  tap("runeBreakView/btn_takeoff");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_RESOLVE), R"({"id":3})") << "asked once that day";
}

TEST_F(BagTest, manyRunesAreBrokenByTheirStars) {
  open({entry(1, 104, 2, 4), entry(2, 101, 1, 4, R"(, "lock": true)"), entry(3, 101, 1, 5)});
  tap("btn_fengjie_batch");
  // Two runes have four stars, but the locked one is not counted.
  EXPECT_EQ(stage.text("runeBreakBatch/cell2/count"), "Runes: 1");
  tap("runeBreakBatch/okBtn");
  EXPECT_EQ(tip(), "Choose how many stars.");
  tap("cell1/panel");
  tap("runeBreakBatch/okBtn");
  EXPECT_EQ(tip(), "You have no rune for this.");
  tap("cell3/panel");
  stage.shot("runeBreakBatch");
  tap("runeBreakBatch/okBtn");
  // All runes with five stars may go, so the number of stars is sent instead of ids.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_RESOLVE), R"({"star":5})");
  receive(MsgType::RUNE_RESOLVE);
  tap("btn_fengjie_batch");
  tap("cell2/panel");
  tap("runeBreakBatch/okBtn");
  // With four stars rune 2 is locked, so the order cannot name the stars and names rune 1 by its
  // id.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_RESOLVE), R"({"id":1})") << "the locked one stays";
}

TEST_F(BagTest, aRuneIsAwakenedForAnotherOne) {
  // Rune 2 is of the same kind as rune 1, and rune 3 is a spirit rune of the same quality. Both
  // fit as the price.
  open({entry(1, 104, 6, 4), entry(2, 104, 1, 4), entry(3, 9904, 1, 4, R"(, "lock": true)")});
  tap("btn_awaken");
  stage.shot("runeAwaken");
  // The locked rune is counted here, although it cannot be given up.
  EXPECT_EQ(stage.text("runeAwaken/numsTxt1"), "2");
  tap("runeAwaken/btn_awaken");
  EXPECT_EQ(tip(), "Choose a rune to give up.");
  // Picks a rune by itself and passes over the locked one, so the target is 2.
  tap("runeAwaken/autoPlayBtn");
  tap("runeAwaken/btn_awaken");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_AWAKEN_REQUEST), R"({"runeId":1,"target":2})");
  receive(MsgType::RUNE_REMOVE, R"({"ids": [2]})");
  own({entry(1, 104, 6, 4, R"(, "runeSkillId": 11, "awakeTimes": 1)")}, MsgType::RUNE_UPDATE);
  receive(MsgType::RUNE_AWAKEN_REQUEST, R"({"awakenRuneId": 1, "items": [[2100, 8]]})");
  EXPECT_EQ(tip(), "You got back:\nStrengthening Stone x8");
  stage.wait(2);
  stage.shot("runeAwaken 2");
  EXPECT_EQ(stage.text("skillName1"), "Battle Cry");
  // The rune that was given up has left its place, and another has to be chosen for the next time.
  EXPECT_FALSE(stage.shows("runeAwaken/equip_1"));
  tap("clickArea1");
  tap("btn_select");
  EXPECT_EQ(tip(), "This rune is locked.");
  tap("runeAwaken/autoPlayBtn");
  EXPECT_EQ(tip(), "All runes that fit are locked.");
  // After four times the rune is fully awakened.
  own({entry(1, 104, 6, 4, R"(, "runeSkillId": 14, "awakeTimes": 4)")}, MsgType::RUNE_UPDATE);
  stage.wait(0.5);
  stage.shot("runeAwaken 3");
  EXPECT_FALSE(stage.shows("runeAwaken/autoPlayBtn")) << "nothing more can come of it";
}

TEST_F(BagTest, anotherSkillCostsALuckyStone) {
  open({entry(1, 104, 6, 4, R"(, "runeSkillId": 12, "awakeTimes": 2)")});
  tap("runeInfo");
  // Nothing has been drawn yet, so there is nothing to replace. It is enough that the button is
  // disabled or cannot be touched.
  EXPECT_FALSE(stage.find("replaceBtn")->enabled() && stage.find("replaceBtn")->touchable());
  tap("resetBtn");
  // Lucky stones are in the bag, so no paid gems are offered.
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_SKILL_RESET), R"({"runeId":1,"usePayGem":false})");
  // The new skill arrives as nextRuneSkillId beside the old one, which stays until the player
  // replaces it.
  own({entry(1, 104, 6, 4, R"(, "runeSkillId": 12, "awakeTimes": 2, "nextRuneSkillId": 42)")},
      MsgType::RUNE_UPDATE);
  receive(MsgType::RUNE_SKILL_RESET, R"({"runeId": 1})");
  stage.shot("runeSkillReset");
  EXPECT_EQ(stage.text("skillName2"), "Sharp Eyes");
  tap("replaceBtn");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_SKILL_REPLACE), R"({"runeId":1})");
  receive(MsgType::RUNE_SKILL_REPLACE, R"({"runeId": 1})");
  // These are the lucky stones, and without them resetBtn ends in a tip.
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 4})");
  tap("resetBtn");
  EXPECT_EQ(tip(), "You have no lucky stones.");
}

TEST_F(BagTest, refiningKeepsWhatIsLockedAndEndsAtAWish) {
  open({entry(1, 104, 6, 4)});
  tap("btn_xl");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_RUNE_XL_EXPECT_RESULT), R"({"id":1})");
  // The list has a price for one lock, 100 paid gems, and none for two, so a second lock is
  // refused. Each refining needs two stones.
  receive(MsgType::MSG_RUNE_XL_EXPECT_RESULT, R"({"list": [{"nm": 1, "nd": 100}], "need": 2})");
  tap("srcAttrNode[0]/lockBtn");
  EXPECT_EQ(stage.text("needYb"), "/100");
  tap("srcAttrNode[1]/lockBtn");
  EXPECT_EQ(tip(), "No more bonuses can be locked.");
  tap("descBtn");
  tap("descNode");  // it lies on the locks
  EXPECT_FALSE(stage.shows("descNode"));
  tap("btn_xl_more");  // without a wish it asks, and leads to the wishes
  tap("MessageBox/btn_cancel");
  // The fifth bonus of the list; it goes out as 105 in "want" below.
  tap("runeXLExpectAttr/srcAttrNode[4]");
  stage.shot("runeXLExpectAttr");
  tap("runeXLExpectAttr/close");
  EXPECT_EQ(stage.text("expectTxt1"), "Archers: defence");
  tap("btn_xl_more");
  // Locks are counted from 1 here, so srcAttrNode[0] is "1".
  EXPECT_EQ(stage.lastSent(MsgType::MSG_RUNE_XL), R"({"id":1,"batch":1,"want":"105","lock":"1"})");
  // Four times cost 4 * 2 = 8 stones and 4 * 100 = 400 paid gems, the numbers in the message
  // below. The last result holds 105, the wish.
  receive(MsgType::MSG_RUNE_XL, R"({"id": 1, "batch": 1, "type": 3, "times": 4, "paygem": 400,
      "rst": [[103, 101], [103, 102], [103, 104], [103, 105]]})");
  EXPECT_EQ(stage.text("MessageBox"),
            "A wish came true after 4 times! Spent: 8 refining stones, 400 paid gems. OK OK");
  tap("MessageBox/btn_ok");
  stage.wait(1);
  stage.shot("runeXL");
  tap("xlResultNode[3]/replaceBtn");
  tap("MessageBox/btn_ok");
  // Results too are counted from 1: node 3 is index 4.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_RUNE_XL_EXPECT), R"({"id":1,"index":4})");
  receive(MsgType::MSG_RUNE_XL_EXPECT);
  EXPECT_FALSE(stage.shows("xlResultNode"));

  stage.sent.clear();
  stage.mendLink();  // the results were lost
  EXPECT_EQ(stage.lastSent(MsgType::MSG_RUNE_XL_EXPECT_RESULT), R"({"id":1})");
  // "locapt" brings back the lock and "rst" the result that was waiting. The lock now costs 900,
  // more than the 120 paid gems of the player.
  receive(MsgType::MSG_RUNE_XL_EXPECT_RESULT,
          R"({"list": [{"nm": 1, "nd": 900}], "need": 2, "locapt": [1], "rst": [[101, 102]]})");
  tap("btn_xl");
  EXPECT_TRUE(stage.shows("MessageBox")) << "paid gems are lacking";
  tap("MessageBox/btn_cancel");
  tap("runeXL/close");  // with a result that nobody has taken
  tap("MessageBox/btn_ok");
  // An index of -1 gives up the results instead of taking one.
  EXPECT_EQ(stage.lastSent(MsgType::MSG_RUNE_XL_EXPECT), R"({"id":1,"index":-1})");
  EXPECT_FALSE(stage.shows("runeXL"));
}

TEST_F(BagTest, resultsThatAreGivenUpDoNotComeBack) {
  // One result waits in here. It is sent twice, and the second time it must not count.
  constexpr std::string_view results = R"({"list": [{"nm": 1, "nd": 100}], "need": 2, "rst": [[103, 101]]})";
  open({entry(1, 104, 6, 4)});
  tap("btn_xl");
  receive(MsgType::MSG_RUNE_XL_EXPECT_RESULT, results);
  receive(MsgType::MSG_RUNE_XL);
  stage.wait(1);  // it asks whether there are others now
  // To change a lock while a result waits would lose it, so the client asks first.
  tap("srcAttrNode[0]/lockBtn");
  tap("MessageBox/btn_ok");
  // The results were given up, but this answer was on its way already. Until the confirmation
  // below, results that arrive have to be ignored.
  receive(MsgType::MSG_RUNE_XL_EXPECT_RESULT, results);  // told before the server has heard of that
  receive(MsgType::MSG_RUNE_XL_EXPECT);
  stage.wait(1);
  // An answer without "rst": the server has dropped the results as well.
  receive(MsgType::MSG_RUNE_XL_EXPECT_RESULT, R"({"list": [{"nm": 1, "nd": 100}], "need": 2})");
  EXPECT_FALSE(stage.shows("xlResultNode"));
}

TEST_F(RuneTest, twoRunesExchangeTheirBonuses) {
  // Only rune 2 has as many stars as rune 1, so it is the one to choose. Their types differ, which
  // does not matter here.
  own({entry(1, 104, 6, 4), entry(2, 203, 1, 4), entry(3, 203, 1, 3)});
  openRuneWindow("exchange");
  stage.wait(0.5);
  tap("okBtn");
  EXPECT_EQ(tip(), "Choose a rune with as many stars.");
  tap("clickArea");
  tap("btn_select");
  stage.shot("runeAttrExchange");
  tap("okBtn");
  tap("MessageBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::RUNE_ATTR_EXCHANGE), R"({"lid":1,"rid":2})");
  // The refining stones are used up, and the second try ends in a tip.
  receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, R"({"uid": 3})");
  receive(MsgType::RUNE_ATTR_EXCHANGE, R"({"lid": 1, "rid": 2})");
  // The window needs some time after the reply before okBtn is tapped again.
  stage.wait(3);
  tap("okBtn");
  EXPECT_EQ(tip(), "You have too little of this: Refining Stone");
}

}  // namespace
