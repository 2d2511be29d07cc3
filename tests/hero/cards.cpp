// The cards of heroes.
#include <fmt/format.h>

#include "hero/hero.h"
#include "model/PlayerData.h"
#include "model/records/heroes.h"
#include "tests/Stage.h"

namespace {

/// A raised card, one that can be called, and the locked ones.
class HeroCards : public testing::Test {
 protected:
  // The 7 pieces of 6101 are just what a step of card 104 takes: the tests below count on 7 being
  // enough and 6 being too few. Stone is plentiful, so that it doesn't stand in the way of a step.
  HeroCards() {
    stage.receive(
        MsgType::ROLE_BACKPACK_ITEM,
        R"({"list": [{"uid": 1, "defId": 6101, "count": 7}, {"uid": 2, "defId": 6105, "count": 2}]})");
    change(user()).stone = 1'000'000;
  }
  // The window is opened first and gets its cards as the server's answer; the wait lets it finish
  // opening before anything is tapped. In the list, status 2 is a raised card with an upgrade
  // button, and status 1 one that can be called.
  void open(std::string_view cards = R"({"list": [{"herobookId": 104, "herobookStatus": 2},
                                                  {"herobookId": 201, "herobookStatus": 1}]})") {
    openFortIdentify();
    stage.receive(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, cards);
    stage.wait(0.6);
  }
  // Leaves card 104 at a progress of 20, with a time of 60000 milliseconds, shown as 0:01:00, and
  // a price of 45 gems. The details are sent after the tap, as the answer to it.
  void openUpgrade() {
    open();
    stage.tap("Button_upgrade");
    stage.receive(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL,
                  R"({"heroBookId": 104, "advancedValue": 20, "time": 60000, "diamondCost": 45})");
    stage.wait(0.6);
  }
  bool can(std::string_view button) { return stage.find(button)->enabled(); }
  // Counts the steps asked for since the test began, or since it last cleared what was sent, so a
  // number that stays the same shows that no further step went out.
  int64_t steps() { return std::ranges::count(stage.sent, MsgType::WORLD_FORT_HERO_UPGRADE, &Message::t); }

  Stage stage;
};

TEST_F(HeroCards, eachStateHasItsPage) {
  open();
  EXPECT_EQ(stage.text("Text_generalName"), "Aldric");
  EXPECT_EQ(stage.text("Panel_singleProperty[0]/Text_pre"), "840");
  EXPECT_EQ(stage.text("Panel_singleProperty[0]/Text_next"), "1,040");
  EXPECT_TRUE(stage.shows("Panel_singleSkill[1]/Text_nextOpen"));
  stage.shot("heroCards_used");

  stage.tap("Panel_HeroHead[1]");
  EXPECT_FALSE(stage.shows("Button_upgrade"));
  stage.shot("heroCards_ready");
  stage.tap("Button_activity");
  // The key is spelled heroBookId in what is sent and in the messages about upgrades, but
  // herobookId in the list of cards and in the answer to this call. The spellings must be kept
  // apart when messages are written here.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_ACTIVITION), R"({"heroBookId":201,"defId":2})");
  stage.receive(MsgType::WORLD_FORT_HERO_ACTIVITION, R"({"herobookId": 201, "herobookStatus": 2})");
  EXPECT_EQ(stage.text("Text_generalName"), "Maren");  // the same card
  EXPECT_TRUE(stage.shows("Button_upgrade"));

  stage.tap("Panel_HeroHead[2]");
  EXPECT_TRUE(stage.shows("Text_tips_up"));
  stage.shot("heroCards_locked");
  stage.tap("Image_Ask");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("Text_attack_attack"), "1,120");
  stage.shot("heroBonusSum");
}

TEST_F(HeroCards, aSkillIsExplainedWhileTheFingerIsOnIt) {
  open();
  const Node* skill = stage.find("skills/Image_skill");
  // The place is worked out now and kept as a value, because the skill's node is gone by the end
  // of the test.
  const Vec2 at = skill->toScreen({10, 10});
  stage.engine.touches.began(0, at);
  EXPECT_TRUE(stage.shows("heldTip"));
  stage.shot("heldTip");
  stage.engine.touches.ended(0, at);
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("heldTip"));
  stage.engine.touches.began(0, at);
  // The finger is still down when the node under it goes, so no end of the touch will close the
  // tip; it has to notice by itself.
  stage.find("skills")->removeChildren();
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("heldTip"));
}

TEST_F(HeroCards, stepFollowsStepUntilThePlayerStops) {
  openUpgrade();
  stage.shot("fortIdentifyUpgradeView");
  EXPECT_EQ(stage.text("Text_clearTime"), "0:01:00");
  stage.tap("optBtn_imme");
  // This button asks for steps in a row, hence voluntarily 1. autoBuy is 0 as long as the box for
  // it is not ticked.
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_UPGRADE),
            R"({"heroBookId":104,"voluntarily":1,"autoBuy":0})");
  // While a step is unanswered the other button is locked too, so that two steps can't be on their
  // way at once.
  EXPECT_FALSE(can("optBtn_lvup"));
  const auto answer = [&] {
    stage.receive(MsgType::WORLD_FORT_HERO_UPGRADE,
                  R"({"heroBookId": 104, "advancedValue": 54, "voluntarily": 1})");
  };
  answer();
  stage.wait(0.6);
  // The second step went out without a tap, set off by the answer to the first.
  EXPECT_EQ(steps(), 2);
  EXPECT_TRUE(stage.shows("autoBuyGlow"));

  // A tap during the row ends it. Step 2 can't be called back, so the button stays locked until
  // its answer comes, and that answer sets off no third step although it too says voluntarily 1.
  stage.tap("optBtn_imme");  // the answer to the last step is still to come
  EXPECT_FALSE(can("optBtn_imme"));
  answer();
  stage.wait(1);
  EXPECT_EQ(steps(), 2);
  EXPECT_TRUE(can("optBtn_lvup"));

  stage.tap("optBtn_lvup");
  EXPECT_FALSE(can("optBtn_imme"));
  // A refusal also counts as the answer to a step; without that the buttons would stay locked for
  // good.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "ITEM_NOT_ENOUGH"})");
  stage.wait(0.6);
  EXPECT_TRUE(can("optBtn_imme"));
  // The message names the card that 104 has become, 105, which takes its place at the head of the
  // list with +4.
  stage.receive(MsgType::WORLD_FORT_HERO_UPGRADE_FINISH, R"({"heroBookId": 105})");
  EXPECT_FALSE(stage.shows("fortIdentifyUpgradeView"));
  EXPECT_EQ(stage.text("Panel_HeroHead[0]/Text_lv"), "+4");
}

TEST_F(HeroCards, whoCantPayForAStepIsToldSo) {
  openUpgrade();
  // One piece fewer than the 7 a step takes. The tap is then stopped in the client with a tip, and
  // nothing goes to the server until gems may be used.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 1, "defId": 6101, "count": 6}})");
  stage.tap("optBtn_lvup");
  EXPECT_EQ(steps(), 0);
  EXPECT_NE(stage.text("tip"), "");
  stage.tap("CheckBox_AutoBuy");  // gems make up for it
  stage.tap("optBtn_lvup");
  EXPECT_EQ(steps(), 1);
}

TEST_F(HeroCards, theGemsOfAStepAreAskedForAgainOnceThereAreFewerPages) {
  openUpgrade();
  // Cleared so that the request looked for below can only be one that the loss of pages has
  // caused.
  stage.sent.clear();
  stage.receive(MsgType::ROLE_BACKPACK_ITEM_CHANGE, R"({"iteminfo": {"uid": 1, "defId": 6101, "count": 3}})");
  stage.wait(0.6);
  ASSERT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL));
  stage.receive(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL, R"({"heroBookId": 104, "diamondCost": 60})");
  EXPECT_EQ(stage.text("Text_sellNum_food"), "60");
}

TEST_F(HeroCards, aCardThatRoseWhileTheLinkWasBrokenIsShownAsItIs) {
  openUpgrade();
  // Breaks and mends the link, then answers the new request for the list with a single raised
  // card. Braces are doubled in the text because fmt takes single ones for a place to fill in.
  const auto signInAgain = [&](int card) {
    stage.sent.clear();
    stage.mendLink(R"({"opt": -1, "guideIndex": 99})");
    EXPECT_TRUE(stage.hasSent(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST));
    stage.receive(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST,
                  fmt::format(R"({{"list": [{{"herobookId": {}, "herobookStatus": 2}}]}})", card));
  };
  // The card is still 104, so the window stays and asks for its details anew; the progress of 40
  // replaces the 20 from before.
  signInAgain(104);
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL), R"({"heroBookId":104})");
  stage.receive(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL,
                R"({"heroBookId": 104, "advancedValue": 40, "time": 60000, "diamondCost": 45})");
  EXPECT_EQ(stage.text("Text_progress"), "Progress: 40.00%");
  // Card 104 is no longer in the list, so the window that was raising it has nothing to show and
  // closes.
  signInAgain(105);
  EXPECT_FALSE(stage.shows("fortIdentifyUpgradeView"));
  EXPECT_EQ(stage.text("Panel_HeroHead[0]/Text_lv"), "+4");
}

TEST_F(HeroCards, pagesAreExchangedForThoseThatAreNeeded) {
  openUpgrade();
  stage.tap("Image_item");
  stage.wait(0.6);
  stage.shot("fortIdentifyMaterialView");
  EXPECT_EQ(stage.text("a_shop_cell_bg[0]/a_s_goods_name"), "Hero's Seal");
  EXPECT_FALSE(can("a_shop_cell_bg[1]/Button_buy"));  // there are none
  stage.tap("a_shop_cell_bg[4]/Button_buy");
  EXPECT_EQ(stage.lastSent(MsgType::MSG_SHENJIANG_DUIHUAN), R"({"id":6101})");
  stage.receive(MsgType::MSG_SHENJIANG_DUIHUAN, R"({"list": [{"tid": 6102, "can": 2, "scale": 3, "max": 40},
                                                             {"tid": 6103, "can": 10, "scale": 3, "max": 40}]})");
  stage.wait(0.6);
  // Nothing can be exchanged before an offer has been chosen.
  EXPECT_FALSE(can("Button_use"));
  stage.tap("offer[1]");
  EXPECT_EQ(stage.text("Text_currentNum"), "3/7");
  // Each exchange brings 3, the scale of the offer, so 3 of them bring 9.
  EXPECT_EQ(stage.text("Text_itemNum"), "+9");
  stage.shot("fortIdentifyExchangeView");
  // Even at its lowest the slider stands for 1, so an exchange of nothing can't be sent.
  stage.slide("Slider_worker", 0);
  EXPECT_EQ(stage.text("Text_currentNum"), "1/7");
  stage.tap("Button_use");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_EXCHANGE), R"({"buyId":1,"sellId":6103,"number":1})");
  // Result 0 is a failure: the window stays open and the button can be tapped again. Only result 1
  // closes it.
  stage.receive(MsgType::WORLD_FORT_HERO_EXCHANGE, R"({"result": 0})");
  stage.wait(0.3);
  EXPECT_TRUE(stage.shows("fortIdentifyExchangeView"));
  stage.tap("Button_use");
  stage.receive(MsgType::WORLD_FORT_HERO_EXCHANGE, R"({"result": 1})");
  EXPECT_FALSE(stage.shows("fortIdentifyExchangeView"));
}

TEST_F(HeroCards, whatNothingIsGivenForInExchangeIsLookedForElsewhere) {
  open(R"({"list": [{"herobookId": 107, "herobookStatus": 2}]})");
  stage.tap("Button_upgrade");
  // The details hold nothing but the card, so the window also has to do without progress, time and
  // price.
  stage.receive(MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL, R"({"heroBookId": 107})");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("item_name"), "Hero's Seal");
  stage.tap("optBtn_0");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("runeGetWayView/Text_get"), "Win levels of the hero quest");
}

TEST_F(HeroCards, aRaisedCardShowsWhatItsSkillBecomes) {
  open(R"({"list": [{"herobookId": 108, "herobookStatus": 2}]})");
  stage.tap("skills/Image_skill");
  stage.wait(0.6);
  EXPECT_EQ(stage.text("text_skill"), "The skill grows when its card reaches +8.");
  EXPECT_EQ(stage.text("cdtime2"), "18:00:00");
  stage.shot("heroSkillUpLayer");
}

}  // namespace
