/*
 * Plays the server's part against the hospital and revival windows: messages go in as JSON, nodes
 * are tapped by name, and the texts shown and requests sent are compared. The treatment tests
 * deliver the wounded, or a treatment under way, and follow the window until the server's word
 * closes it. Prices are also checked directly, without a window.
 */
#include "common/AtStart.h"
#include "model/PlayerData.h"
#include "rules/treatment.h"
#include "tests/troops/TroopsTest.h"

namespace {

class HospitalTest : public TroopsTest {
 protected:
  // Both arguments are JSON arrays as text: own fills the first pool, cross the one behind
  // Button_netserver. treatNumAdd is the 500 behind the slash.
  void wounded(std::string_view own, std::string_view cross = "[]") {
    openHospital();
    receive(MsgType::CITY_P_REVERT_SOLDIER_VIEW,
            fmt::format(R"({{"bid": 3005, "list": {}, "listc": {}, "treatNumAdd": 500}})", own, cross));
    stage.wait(0.6);
  }
};

TEST_F(HospitalTest, whoCanBePaidForIsProposed) {
  // A fourth of the price each: 160 militia take all the food, nobody else is left any.
  wounded(R"([{"defId": 101, "num": 160}, {"defId": 102, "num": 30}])");
  // Militia cost 100 food, a fourth is 25, and 160 x 25 = 4,000. They are row 1 although the
  // message names them first; row 0 holds 102.
  EXPECT_EQ(stage.text("Text_TroopsNum"), "160/500");
  EXPECT_EQ(stage.text("expedItem[1]/Text_Num"), "160");
  EXPECT_EQ(stage.text("Text_food"), "4,000");
  EXPECT_FALSE(stage.shows("optBtn_food"));
  stage.shot("treatView");

  // Takes all 160 + 30 whether or not they can be paid for, which brings up the button for food.
  // Once everybody is chosen, the same button clears the choice.
  stage.tap("Button_All");
  EXPECT_EQ(stage.text("Text_TroopsNum"), "190/500");
  stage.tap("optBtn_food");
  EXPECT_TRUE(stage.shows("recourceView"));
  stage.wait(0.5);
  stage.tap("recourceView/close");
  stage.tap("Button_All");
  EXPECT_EQ(stage.text("Text_TroopsNum"), "0/500");
  stage.tap("Button_Treat");
  EXPECT_EQ(stage.text("tip"), "Choose who is healed first.");

  stage.tap("expedItem[0]/Button_Add");
  stage.tap("Button_Treat");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_P_REVERT_SOLDIER),
            R"({"army":[{"id":102,"num":1}],"quick":0,"type":0})");
  // A refusal keeps the window and the choice, so the next tap can send the order again.
  receive(MsgType::ERROR_ALERT, R"({"alertId": 407})");
  EXPECT_EQ(stage.text("Text_TroopsNum"), "1/500");  // he need not choose again
  stage.wait(0.5);
  stage.tap("Button_Treat");
  receive(MsgType::CITY_P_REVERT_SOLDIER, R"({"bid": 3005, "time": 60000, "type": 0, "army": [[102, 1]]})");
  EXPECT_FALSE(stage.shows("treatView"));
}

TEST_F(HospitalTest, pricesGoByThePool) {
  change(user()).propertyValue = parseJson(R"({"TreatTime": 0.25, "ZiLiaoDiscount": 0.5})");
  ArmyChoice three;
  three.rows = {{{101, 3}, 3}};
  const PriceRequest own = treatPrice(three, TREAT_POOL_SERVER),
                     cross = treatPrice(three, TREAT_POOL_NETSERVER);
  EXPECT_EQ(own.stock[0], 50);  // 3 x 100 / 4 / 1.5
  EXPECT_EQ(own.stock[1], 5);
  EXPECT_EQ(own.time, 4);
  // 300 food halved, without the division by 1.5 that the bonus brings to the own pool.
  EXPECT_EQ(cross.stock[0], 150);
  three.rows[0].chosen = 0;
  EXPECT_EQ(treatPrice(three, TREAT_POOL_SERVER).time, 0);
}

TEST_F(HospitalTest, otherPoolsOpenWhenTheyHaveWounded) {
  change(user()).propertyValue = parseJson(R"({"ZiLiaoDiscount": 0.5})");
  wounded(R"([{"defId": 101, "num": 5}])", R"([{"defId": 102, "num": 7}])");
  // An empty pool answers with a tip and leaves the own pool on view, hence still 5/500.
  stage.tap("Button_netserver_flag");
  EXPECT_EQ(stage.text("tip"), "Nobody was wounded in the flag battle.");
  EXPECT_EQ(stage.text("Text_TroopsNum"), "5/500");
  EXPECT_EQ(stage.text("rateTxt"), "Your bonus: 50%");
  stage.tap("Button_netserver");
  EXPECT_EQ(stage.text("Text_TroopsNum"), "7");
  EXPECT_EQ(stage.text("rateTxt"), "") << "it counts on the own server alone";
}

TEST_F(HospitalTest, aTreatmentCanBeFinishedEvenOfSoldiersWhoLieNowhere) {
  receive(MsgType::CITY_P_REVERT_SOLDIER,
          R"({"bid": 3005, "time": 3600000, "type": 0, "army": [[101, 12]]})");
  // The list is empty, so the 12 come from the treatment that began before the window opened.
  wounded("[]");
  EXPECT_EQ(stage.text("Text_TroopsNum"), "12/500");
  EXPECT_FALSE(stage.shows("Text_food"));
  EXPECT_FALSE(stage.find("Button_Treat")->enabled());
  stage.shot("treatView_busy");
  stage.tap("Button_Fast");
  stage.tap("onceADayBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_QUICK_GEM), R"({"bid":3005})");

  receive(MsgType::CITY_P_REVERT_SOLDIER_FINISH, R"({"bid": 3005, "type": 0})");
  stage.wait(1.1);
  EXPECT_FALSE(stage.shows("treatView"));
}

TEST_F(HospitalTest, theWindowClosesOnceAllAreHealed) {
  receive(MsgType::CITY_P_REVERT_SOLDIER, R"({"bid": 3005, "time": 60000, "type": 0, "army": [[101, 12]]})");
  // Five of 102 are still wounded: the window closes because the treatment ends, not because the
  // hospital is empty.
  wounded(R"([{"defId": 102, "num": 5}])");
  receive(MsgType::CITY_P_REVERT_SOLDIER_FINISH, R"({"bid": 3005, "type": 0})");
  stage.wait(1.1);
  EXPECT_FALSE(stage.shows("treatView"));
}

// ---------------------------------------------------------------- revival

TEST_F(HospitalTest, soManyComeBackADay) {
  const auto show = [&](int allowed, int done) {
    openRevival();
    receive(MsgType::CITY_P_RELIVE_SOLDIER_VIEW, fmt::format(R"({{"total": 8, "treatNumAdd": {}, "relive": {},
                             "list": [{{"defId": 101, "num": 5}}, {{"defId": 102, "num": 3}}]}})",
                                                             allowed, done));
    stage.wait(0.6);
  };
  show(10, 4);
  EXPECT_EQ(stage.text("todayNums"), "6/10");
  // Ten allowed less four done leaves six: five of the first row, then one of the second. Rounding
  // by row gives 3 + 1 = 4 gems; rounding the sum would give 3.
  stage.tap("fuhuoView/Button_All");
  EXPECT_EQ(stage.text("expedItem[0]/Text_Num"), "5");
  EXPECT_EQ(stage.text("expedItem[1]/Text_Num"), "1");
  EXPECT_EQ(stage.text("Text_Diamond"), "4");  // 2.5 and 0.5, each rounded up
  stage.shot("fuhuoView");
  stage.tap("expedItem[1]/Button_Add");
  EXPECT_EQ(stage.text("expedItem[1]/Text_Num"), "1");
  stage.tap("fuhuoView/Button_Fast");
  stage.tap("msgBox/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::CITY_P_RELIVE_SOLDIER),
            R"({"army":[{"id":101,"num":5},{"id":102,"num":1}],"quick":1})");
  receive(MsgType::CITY_P_RELIVE_SOLDIER, R"({"bid": 3005})");
  EXPECT_FALSE(stage.shows("fuhuoView"));

  // 4 - 10 would be negative; the rest is shown as 0 and Button_All finds nobody to choose.
  show(4, 10);  // the limit has been lowered
  stage.tap("fuhuoView/Button_All");
  EXPECT_EQ(stage.text("selectNums"), "Nobody is chosen");
  EXPECT_EQ(stage.text("todayNums"), "0/4");
}

TEST_F(HospitalTest, theServerRemindsOfTheWounded) {
  AtStart::run();
  open([] {
    openWoundedHint(parseJson(R"({"status": 1, "type": 1, "countdown": 5000, "lpd": {"itemId": 2001}})"));
  });
  stage.shot("curePush");
  stage.tap("curePush/btn_gift");
  EXPECT_TRUE(stage.shows("limitGiftView"));
  EXPECT_FALSE(stage.shows("curePush"));
}

}  // namespace
