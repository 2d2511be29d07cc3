/*
 * Drives the city's windows through a simulated stage: server messages are fed in, windows are
 * opened and tapped, and the texts shown and the messages sent are checked. The tests share the
 * city fixture, whose list of sent messages grows until a test clears it, so counts cover
 * everything since the last clearing. Time moves only when a test waits or skips, and many windows
 * need such a wait before they can be tapped. State such as the guide's position is set directly
 * where no message is needed.
 */
#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/buildings/optionMenu.h"
#include "city/resMoudle.h"
#include "city/screens.h"
#include "common/AtStart.h"
#include "common/winMgr.h"
#include "engine/ui/Bar.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/guide.h"
#include "model/state/tasks.h"
#include "tests/city/CityStage.h"

namespace {

class CityWindowsTest : public CityTest {
 protected:
  static constexpr std::string_view soldiersCity = R"([{"index": 4001, "defId": 10109},
    {"index": 3001, "defId": 10810}, {"index": 3002, "defId": 10910}])";

  buildingObj& at(int64_t plot) { return *city().part<CityBuildings>().at(plot); }
  // Counts from the start of the test or the last sent.clear(), so a second check that still finds
  // 1 proves that nothing more went out in between.
  size_t countOf(MsgType type) const { return size_t(std::ranges::count(sent, type, &Message::t)); }
  double percent(std::string_view bar) { return dynamic_cast<Bar&>(*stage.find(bar)).percent(); }
};

// ---------------------------------------------------------------- the shield

struct Shield : CityWindowsTest {
  // The record goes in before the window opens, so the window starts from a known state. In these
  // tests ptype 2 is a raised shield, 0 none raised, and -2 the rest after one; time is in
  // seconds.
  void open(int type, int seconds) {
    receive(MsgType::ROLE_PROTECTED_INFO, fmt::format(R"({{"ptype": {}, "time": {}}})", type, seconds));
    openProtection();
    stage.wait(0.5);
  }
};

TEST_F(Shield, theTownCentreOffersIt) {
  enterCity(soldiersCity);
  at(4001).handleOpt(BTN_GUARD);
  EXPECT_TRUE(hasSent(MsgType::ROLE_PROTECTED_INFO));
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Button_study"), "Raise shield");
  stage.tap("Button_study");
  EXPECT_EQ(countOf(MsgType::ROLE_PROTECTED), 1u);
  // The button changes with the server's answer: the tap before it only sends the request.
  receive(MsgType::ROLE_PROTECTED, R"({"ptype": 2, "time": 30000})");
  EXPECT_EQ(stage.text("Button_study"), "Lower shield");
}

TEST_F(Shield, onlyAFreshOneCanBeLowered) {
  enterCity();
  // With 30,000 seconds left (8:20:00) the shield can still be lowered, after a confirmation in
  // the message box.
  open(2, 30'000);
  stage.tap("Button_study");
  stage.wait(0.5);
  stage.tap("msgBox/btn_ok");
  EXPECT_EQ(countOf(MsgType::ROLE_CANCEL_PROTECTED), 1u);

  // With 20,000 seconds left (5:33:20) the same button no longer even asks: no box appears and the
  // count stays at 1.
  receive(MsgType::ROLE_CANCEL_PROTECTED, R"({"ptype": 2, "time": 20000})");
  stage.wait(0.5);
  stage.tap("Button_study");
  EXPECT_FALSE(stage.shows("msgBox"));
  EXPECT_EQ(countOf(MsgType::ROLE_CANCEL_PROTECTED), 1u);
}

TEST_F(Shield, whoIsProtectedAnywayReadsForHowLong) {
  enterCity();
  // There is time left but no raised shield: 7 * 3600 seconds read as 7:00:00, and the button is
  // dimmed because a shield can be raised only afterwards.
  open(0, 7 * 3600);
  EXPECT_EQ(stage.text("Text_1"), "Your city is safe for 7:00:00");
  EXPECT_EQ(stage.text("Text_1_0"), "Then you can raise a shield.");
  EXPECT_FALSE(dynamic_cast<Button&>(*stage.find("Button_study")).bright());
}

TEST_F(Shield, itsTimeRunsOut) {
  enterCity();
  open(2, 9 * 3600);
  EXPECT_NEAR(percent("bar_lv"), 0, 0.01);
  // The bar fills as the time runs down: it is at 0 with nine hours left, and 16,200 of 32,400
  // seconds later it is at 50, with 4:30:00 to go.
  stage.skip(4.5 * 3600);
  EXPECT_NEAR(percent("bar_lv"), 50, 0.01);
  EXPECT_EQ(stage.text("Text_1"), "Your city is safe for 4:30:00");
}

TEST_F(Shield, thenItRestsUnlessThePlayerEndsThat) {
  enterCity();
  // Ending the rest is paid for in gems, so the player needs some before the window opens.
  change(user()).diamond = 10;
  open(-2, 5);
  EXPECT_FALSE(stage.shows("Button_study"));
  EXPECT_EQ(stage.text("Text_1_0"), "The shield is ready again in 0:00:05");
  stage.shot("ProtectedView");
  stage.tap("Button_study_0");
  stage.wait(0.5);
  stage.tap("onceADayBox/btn_ok");  // it costs gems
  EXPECT_TRUE(hasSent(MsgType::ROLE_CLEAN_PROTECTED_COUNTDONW));
  // Ten seconds take the clock past the five-second rest. Even so, just one request for the
  // shield's state has gone out in the whole test.
  stage.wait(10);
  EXPECT_EQ(countOf(MsgType::ROLE_PROTECTED_INFO), 1u);

  receive(MsgType::ROLE_PROTECTED_INFO, R"({"ptype": 0, "time": 0})");
  EXPECT_TRUE(stage.shows("Button_study"));
  EXPECT_EQ(stage.text("Text_1"), "The shield keeps all enemies away for some hours.");
}

// ---------------------------------------------------------------- resource spots

TEST_F(CityWindowsTest, aSpotTellsWhatIsLeft) {
  enterCity();
  // Of the first row: 1500 of food in five minutes, by three workers.
  const auto open = [&](std::string_view record) {
    // The window of the previous call has to go first, or the lookups by name could find its nodes
    // instead of the new ones.
    winMgr::removeAllWindows();
    openSpotInfo(randResourceData{parseJson(record)});
    stage.wait(0.5);
  };
  open(R"({"defId": 1, "place": 9001, "value": 0, "work": 2})");
  EXPECT_EQ(stage.text("needtime"), "0:05:00");
  EXPECT_EQ(stage.text("production"), "1,500");
  EXPECT_EQ(stage.text("farmer"), "x3");
  // Half of the 300 seconds leaves half of the 1,500. The next skip goes 150 seconds past the end,
  // where both the amount and the time must stop at zero and not turn negative.
  stage.skip(150);
  EXPECT_EQ(stage.text("production"), "750");
  stage.skip(300);
  EXPECT_EQ(stage.text("production"), "0");
  EXPECT_EQ(stage.text("needtime"), "0:00:00");
  // Kept as a number because the next open() removes this window and its nodes.
  const double lower = stage.find("workerRow")->position().y;

  // 500 of the 1,500 are already taken, which leaves 1,000. With work at 1 no time is shown, and
  // the row of workers moves up, to a larger y.
  open(R"({"defId": 1, "place": 9001, "value": 500, "work": 1})");
  EXPECT_EQ(stage.text("production"), "1,000");
  EXPECT_FALSE(stage.shows("needtime"));
  EXPECT_GT(stage.find("workerRow")->position().y, lower);
  stage.tap("close");
  EXPECT_FALSE(stage.shows("resInfoLayer"));
}

// ---------------------------------------------------------------- what comes next

TEST_F(CityWindowsTest, theNextFunctionsAreAPageEach) {
  enterCity();
  EXPECT_FALSE(stage.shows("unlockPrompt"));
  receive(MsgType::MSG_UNLOCK_FUNC, R"({"id": 6})");
  EXPECT_EQ(stage.text("unlockPrompt/unlockName"), "Warships");
  stage.tap("unlockPrompt");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_Title"), "Warships");
  EXPECT_FALSE(stage.shows("Image_Left_arr"));

  // The second tap falls while the page is still turning and must be ignored. If it counted, the
  // title would already be "The crown", the page that the drag reaches afterwards.
  stage.tap("Image_right_arr");
  stage.tap("Image_right_arr");  // too early
  stage.wait(0.6);
  EXPECT_EQ(stage.text("Text_Title"), "Four servers");
  stage.drag("PageView_2", {-200, 0});
  stage.wait(0.6);
  EXPECT_EQ(stage.text("Text_Title"), "The crown");
  EXPECT_FALSE(stage.shows("Image_right_arr"));
  EXPECT_TRUE(stage.shows("Image_Left_arr"));
  // A touch outside the pages closes the window. It goes straight to the engine as a touch that
  // begins and ends at the same point.
  constexpr Vec2 beside{5, 300};
  engine().touches.began(0, beside);
  engine().touches.ended(0, beside);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("PageView_2"));

  // An id of 0 names no next function, so the prompt loses its name.
  receive(MsgType::MSG_UNLOCK_FUNC, R"({"id": 0})");
  EXPECT_FALSE(stage.shows("unlockPrompt/unlockName"));
}

// ---------------------------------------------------------------- pushed by the server

TEST_F(CityWindowsTest, anExiledCityIsLoadedAnew) {
  enterCity();
  openExileNotice();
  stage.wait(0.5);
  stage.tap("btn1");
  EXPECT_FALSE(stage.shows("loadingLayer"));  // the clouds close first
  stage.wait(1.5);
  EXPECT_TRUE(stage.shows("loadingLayer"));
}

TEST_F(CityWindowsTest, advertisementsWaitForTheCityAndForEachOther) {
  constexpr auto two = R"({"list": [{"id": 1, "defId": 1}, {"id": 2, "defId": 2}]})";
  // This arrives before the city is entered, so both advertisements have to be kept until there is
  // a city to show them in. The loop then closes one and finds the other in its place.
  receive(MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN, two);
  enterCity();
  for (int i = 0; i < 2; i++) {
    stage.wait(0.5);
    ASSERT_TRUE(stage.shows("activityPopupWindow"));
    stage.tap("activityPopupWindow/Button_cancel");
  }
  EXPECT_FALSE(stage.shows("activityPopupWindow"));

  // While the guide is under way the same message opens nothing.
  change(taskState()).guideIndex = 5;
  receive(MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN, two);
  EXPECT_FALSE(stage.shows("activityPopupWindow"));
}

TEST_F(CityWindowsTest, anInvitationDisturbsNobody) {
  enterCity(soldiersCity);
  // Sends the same invitation again and looks at once. It is refused while another window is open
  // and while the guide runs, so each obstacle is removed in turn before the last check.
  const auto invited = [this] {
    receive(MsgType::FAMILY_REQUEST_LIST, R"({"type": 1, "list": [{"uid": 5}]})");
    return winMgr::getWindow("allianceAllInvite") != nullptr;
  };
  stage.tap("bagBtn");
  EXPECT_FALSE(invited());
  winMgr::removeAllWindows();
  change(taskState()).guideIndex = 5;
  EXPECT_FALSE(invited());
  change(taskState()).guideIndex = guideHelper::guide_End;
  EXPECT_TRUE(invited());
}

TEST_F(CityWindowsTest, monthCardsShowWhatTheyBring) {
  AtStart::run();
  enterCity();
  receive(MsgType::CHECK_MONTH, R"({"list": [
      {"id": 7, "title": "Gem card", "content": "Every day", "items": [[9008, 100]], "status": 0, "day": 3, "total": 30},
      {"id": 301, "title": "Food card", "items": [[9001, 5000]], "status": -1}]})");
  stage.wait(0.5);
  // The first card has status 0 and can be claimed; its day and total make up "Day 3 of 30". The
  // claim closes the view, and the list of activities that follows opens the promotions.
  EXPECT_EQ(stage.text("monthView/card/days"), "Day 3 of 30");
  EXPECT_TRUE(stage.text("monthView/card/btn_card").starts_with("Claim"));
  stage.tap("monthView/card/btn_card");
  EXPECT_FALSE(winMgr::getWindow("monthView"));
  receive(MsgType::ACTIVITY_LIST);
  EXPECT_TRUE(winMgr::getWindow("promotionView"));
}

TEST_F(CityWindowsTest, aPushLeadsToSoldiers) {
  AtStart::run();
  enterCity(soldiersCity);
  // The extra text is pasted in before the closing brace, so it must begin with a comma. What
  // opening the push sent is cleared, so that later checks see only what a tap causes.
  const auto push = [&](std::string_view more = "") {
    receive(MsgType::MSG_GIFT_PUSH, fmt::format(R"({{"status": 1, "type": 2, "countdown": 5000{}}})", more));
    stage.wait(0.5);
    sent.clear();
  };
  push();
  EXPECT_FALSE(stage.shows("panel_gift"));
  // Training takes two steps: the tap closes the push and asks the server for the barrack's
  // soldiers, and the training window opens once the answer for plot 3001 is there.
  stage.tap("btn_train");
  stage.wait(2);
  ASSERT_TRUE(hasSent(MsgType::CITY_P_SOLDIER_VIEW));
  EXPECT_FALSE(stage.shows("powerUpgradePush"));
  receive(MsgType::CITY_P_SOLDIER_VIEW, R"({"bindex": 3001})");
  EXPECT_TRUE(stage.shows("trainLayer"));
  winMgr::removeAllWindows();

  push();
  stage.tap("btn_upgrade");
  stage.wait(2);
  EXPECT_TRUE(stage.shows("buildLevelUpLayer"));
  winMgr::removeAllWindows();

  // With an "lpd" entry the push also offers a gift, whose button replaces the push by the gift's
  // window.
  push(R"(, "lpd": {"itemId": 2001})");
  stage.tap("btn_gift");
  EXPECT_TRUE(stage.shows("limitGiftView"));
  EXPECT_FALSE(stage.shows("powerUpgradePush"));
}

/// Others chat all the time.
TEST_F(CityTest, aSecondTapOrdersNothingBeforeTheAnswerIsThere) {
  enterCity();
  receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 3, "defId": 111, "count": 30}]})");
  // The research runs for 86,400,000 ms, a whole day, so there is still time to shorten when the
  // second tap comes.
  receive(MsgType::CITY_TECH_UPLEVEL, R"({"techDefId": 1, "countdown": 86400000, "index": 4004})");
  openSpeedUp(4004);
  stage.wait(0.5);
  sent.clear();
  const Node& use = *winMgr::getWindow("useToolsView")->find("Button_use");
  // The point is worked out once, before the first tap, so that both taps hit the same spot
  // whatever the window does meanwhile.
  const Vec2 at = use.toScreen({use.size().width / 2, use.size().height / 2});
  for (int tap = 0; tap < 2; tap++) {
    stage.tap(at);
    // An unrelated message arrives between the taps. It must not pass for the answer to the order
    // and free the button again, or two orders would go out.
    receive(MsgType::WORLD_CHAT_INFO, R"({"uid": 9, "name": "Tovar", "content": ["hello"]})");
  }
  EXPECT_EQ(std::ranges::count(sent, MsgType::CITY_QUICK_ITEM, &Message::t), 1);
}

}  // namespace
