/*
 * Plays through the windows about the player's own account: name, settings, language, pictures,
 * gems and the outside account. Most tests open a window, tap, check the order that was sent, and
 * then hand in the server's answer with receive. No game server takes part, so nothing changes
 * until the test answers. Only the tests for the outside account need a real HTTP listener,
 * because those requests go to the account server.
 */
#include <fmt/format.h>

#include "common/userSettings.h"
#include "engine/ui/Image.h"
#include "lord/lord.h"
#include "lord/windows.h"
#include "model/PlayerData.h"
#include "model/state/looks.h"
#include "practice/Listener.h"
#include "tests/workUntil.h"

namespace {

// Its tap waits half a second, so that a window that opens or closes has settled before the next
// step.
struct AccountTest : testing::Test {
  Stage stage;
  void tap(const char* what) {
    stage.tap(what);
    stage.wait(0.5);
  }
};

// ---------------------------------------------------------------- the name

struct RenameTest : AccountTest {
  RenameTest() { change(user()).name = "Aldric"; }
  void rename(std::string_view name) {
    stage.type("Node_1", name);
    tap("doBtn");
  }
};

TEST_F(RenameTest, theFirstNameIsFreeAndTheNextOneCosts) {
  openRename();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("price"), "Free");
  stage.shot("lordChangeName");
  // An empty name and one of three letters are held back before anything is sent; "Anna" with four
  // goes out.
  for (const char* wrong : {"", "Ann"}) rename(wrong);
  EXPECT_FALSE(stage.hasSent(MsgType::LORD_RENAME));
  rename("Anna");
  EXPECT_EQ(stage.lastSent(MsgType::LORD_RENAME), R"({"name":"Anna"})");
  // An alert in place of a name is a refusal. The old name stays, the window stays open, and the
  // same text can be sent again.
  stage.receive(MsgType::LORD_RENAME, R"({"alertId": 407})");
  EXPECT_EQ(user().name, "Aldric");
  tap("doBtn");
  stage.receive(MsgType::LORD_RENAME, R"({"name": true, "updateName": 0})");
  stage.wait(0.5);
  EXPECT_EQ(user().name, "Anna");
  EXPECT_FALSE(stage.shows("lordChangeName"));

  stage.sent.clear();
  // One gem less than the price of 200, so the rename must not be sent.
  change(user()).paygem = 199;
  openRename();
  stage.wait(0.5);
  EXPECT_EQ(stage.text("price"), "200");
  rename("Berta");
  EXPECT_FALSE(stage.hasSent(MsgType::LORD_RENAME));
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 329, "count": 2}]})");
  // With the right item in the backpack the price is counted in items: 2 owned, 1 needed. The open
  // window changes at once.
  EXPECT_EQ(stage.text("price"), "2/1");
}

TEST_F(RenameTest, theNameHoldsEvenIfTheWindowIsGone) {
  openRename();
  stage.wait(0.5);
  rename("Anna");
  winMgr::removeAllWindows();
  // The answer only says that the name was accepted, not which one. So the wanted name has to be
  // kept outside the window, which is gone by now.
  stage.receive(MsgType::LORD_RENAME, R"({"name": true, "updateName": 0})");
  EXPECT_EQ(user().name, "Anna");
}

// ---------------------------------------------------------------- settings

TEST_F(AccountTest, soundsAreSwitchedAtOnceAndRememberedForThePlayer) {
  openSettings();
  stage.wait(0.5);
  stage.shot("settingView");
  tap("Button_BG");
  EXPECT_FALSE(stage.client.sounds.BgMusicOn());
  tap("Button_SM");
  EXPECT_EQ(getUserSettings().getSmMode(), "sm");
  tap("Button_service");
  EXPECT_EQ(stage.text("tip"), "Only the game's app on a phone can do that.");
  tap("settingView/close");
  EXPECT_FALSE(getUserSettings().isMusicOn());
  EXPECT_TRUE(getUserSettings().isEffectOn());
}

TEST_F(AccountTest, threeQuickTapsOpenTheDevelopersMode) {
  openSettings();
  stage.wait(0.5);
  stage.tap("Button_special");
  stage.tap("Button_special");
  // The pause parts the third tap from the first two, so the three don't count as quick.
  stage.wait(3);
  stage.tap("Button_special");
  EXPECT_FALSE(getUserSettings().isDevMode());
  stage.wait(3);
  for (int i = 0; i < 3; i++) stage.tap("Button_special");
  EXPECT_TRUE(getUserSettings().isDevMode());
}

TEST_F(AccountTest, anotherLanguageBeginsTheGameAnew) {
  openLanguageChoice();
  stage.wait(0.5);
  stage.shot("selectLanguage");
  // Choosing the language already in use just closes the window and must not restart anything.
  tap("Button_ok");  // the one that it has
  EXPECT_FALSE(stage.shows("selectLanguage"));
  EXPECT_EQ(stage.engine.texts.language(), "en");
  openLanguageChoice();
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("selectLanguage/cell[2]"));  // others have no texts
  tap("selectLanguage/cell[1]");
  tap("Button_ok");
  EXPECT_EQ(stage.engine.texts.language(), "cn");
  // The new language is set at once, but the restart follows a little later.
  stage.wait(4);
  EXPECT_TRUE(stage.client.left() && stage.client.again());
}

// ---------------------------------------------------------------- pictures and gems

TEST_F(AccountTest, onlyOwnPicturesCanBeChosen) {
  change(looksState()).head = 1;
  change(looksState()).image = 6;
  openAvatarChoice();
  stage.receive(MsgType::GET_HEAD_LIST, R"({"list": [{"id": 1}, {"id": 3}]})");
  stage.wait(0.5);
  // The chosen head is the one in use, so there is nothing to change to.
  EXPECT_FALSE(stage.find("btn_change")->enabled());
  tap("head[2]");  // not his
  EXPECT_FALSE(stage.find("btn_change")->enabled());
  tap("head[3]");
  stage.shot("HeaderChangeView");
  tap("btn_change");
  EXPECT_EQ(stage.lastSent(MsgType::CHANGE_HEAD), R"({"id":3})");
  stage.receive(MsgType::CHANGE_HEAD, R"({"id": 3})");
  EXPECT_TRUE(stage.shows("head[3]/inUse"));
  tap("CheckBox_vipshow");  // his VIP time is over
  EXPECT_FALSE(stage.hasSent(MsgType::SHOW_VIP_MSG));
  tap("HeaderChangeView/btn_close");

  openPortraitChoice();
  stage.receive(MsgType::GET_LORD_IMAGE_LIST, R"({"list": [{"id": 5}, {"id": 6}]})");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("btn_change"));
  tap("btn_right");
  stage.shot("LordImageChangeView");
  EXPECT_TRUE(stage.shows("img_condition"));
  // One step right of 6 came a portrait that he doesn't own. Two steps left lead back over 6 to 5,
  // which he does.
  tap("btn_left");
  tap("btn_left");
  tap("btn_change");
  EXPECT_EQ(stage.lastSent(MsgType::CHANGE_LORD_IMAGE), R"({"id":5})");
  // An error must free the button again. Without it a window that waits for its answer would
  // swallow the second tap.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "SYSTEM_BUSY", "alertType": 2})");
  stage.sent.clear();
  tap("btn_change");
  EXPECT_TRUE(stage.hasSent(MsgType::CHANGE_LORD_IMAGE));
}

TEST_F(AccountTest, anAvatarThatNobodyCanChooseIsShownAllTheSame) {
  // Head 9 has type 0 and is not among those offered, though he owns and wears it. Its picture
  // must show even so.
  stage.rows("role_head",
             R"([{"id": 1, "type": 1, "icon": "head_1"}, {"id": 9, "type": 0, "icon": "head_9"}])");
  change(looksState()).head = 9;
  openAvatarChoice();
  stage.receive(MsgType::GET_HEAD_LIST, R"({"list": [{"id": 1}, {"id": 9}]})");
  stage.wait(0.5);
  EXPECT_EQ(dynamic_cast<Image&>(*stage.find("img_look")).picture(), "head_9.png");
  EXPECT_FALSE(stage.find("btn_change")->enabled());
}

TEST_F(AccountTest, paidGemsBecomeGems) {
  change(user()).paygem = 1500;
  openGemExchange();
  stage.wait(0.5);
  stage.shot("expchageLayer");
  // Costs 1000 of the 1500. The 500 left are shown when the server reports them.
  tap("Button_E10/buy");
  EXPECT_EQ(stage.lastSent(MsgType::EXPCHAGE_GEM), R"({"num":1000})");
  stage.receive(MsgType::ROLE_PAYGEM_UPDATE, R"({"value": 500})");
  EXPECT_EQ(stage.text("ybTxt"), "500");
  tap("Button_E50/buy");  // the store has more
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("msgBox"));
  stage.tap("msgBox/btn_cancel");
  // After a broken link the server sends the whole state again, and the open window has to follow
  // it.
  stage.mendLink(R"({"opt": -1, "paygem": 400})");
  EXPECT_EQ(stage.text("ybTxt"), "400");
}

TEST_F(AccountTest, theAssistantsCodeCanBeTakenAlong) {
  openAssistantCode();
  stage.wait(0.5);
  stage.receive(MsgType::MSG_WE_CHAT_CODE, R"({"code": "K4711"})");
  stage.shot("WechatAssistantView");
  EXPECT_EQ(stage.text("textField_code"), "K4711");
  tap("btn_copy");
  // Off the phone there is nothing to copy with, so no call goes out until the platform is
  // Android.
  EXPECT_TRUE(stage.client.phone.calls.empty());
  stage.client.phone.targetPlatform = Platform::android;
  tap("btn_copy");
  EXPECT_EQ(stage.client.phone.calls.back().arguments[0], Value("K4711"));
}

// ---------------------------------------------------------------- the outside account

struct BindingTest : testing::Test {
  // The two answers of the account server. They stand before the server whose function reads them,
  // and the server stands before the stage, which needs its port.
  std::string state = R"({"rs": 1, "cn": {"binding": false, "bdList": [2]}})",
              change = R"({"rs": 1, "cn": {"sid": 7, "account": "anna", "pwd": "secret"}})";
  // The path of the bindings gets the state; any other request gets the account to change to.
  Listener server{[this](const Listener::Request& request) -> Listener::Reply {
    return {.body = request.path == "/google/bindings" ? state : change};
  }};
  Stage stage{{.accountServerUrl = fmt::format("http://127.0.0.1:{}", server.port())}};

  void open() {
    // The platform has to be set before the window opens, which is made for phones.
    stage.client.phone.targetPlatform = Platform::android;
    openAccount();
    workUntil(stage, server, [&] { return stage.shows("GoogleAccBindLayer/switchBtn"); });
    stage.wait(0.5);
  }
  // Sets what the phone will answer, so it must come before the tap that asks.
  void signsIn(const char* result) { stage.client.phone.answers["OO"] = result; }
  // Polls the client as well, so that the phone's answer is taken in before the test goes on.
  void tap(const char* what) {
    stage.tap(what);
    stage.client.poll();
    stage.wait(0.1);
  }
};

TEST_F(BindingTest, withoutASignInNothingIsBound) {
  open();
  // This is a bare code and not an object with an id and a token, so the player gets a message and
  // no order is sent.
  signsIn("1001");  // not completed
  tap("bindBtn");
  EXPECT_TRUE(stage.shows("MessageBox"));
  EXPECT_FALSE(stage.hasSent(MsgType::ROLE_BINDING_OTHER_ACCOUNT));
}

TEST_F(BindingTest, theFirstBindingIsRewarded) {
  open();
  stage.shot("GoogleAccBindLayer");
  EXPECT_FALSE(stage.find("btn_get")->enabled());
  signsIn(R"({"googleid": "g1", "Token": "t1"})");
  tap("bindBtn");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_BINDING_OTHER_ACCOUNT), R"({"type":1,"token":"t1"})");
  stage.receive(MsgType::ROLE_BINDING_OTHER_ACCOUNT, R"({"result": true, "binding": true})");
  // The server's answer has no id in it; "g1" comes from the sign-in before.
  EXPECT_EQ(getUserSettings().getGoogleUserId(), "g1");
  tap("btn_get");
  stage.receive(MsgType::ROLE_BINDING_GET_AWARD, R"({"bindingReward": true})");
  EXPECT_FALSE(stage.shows("node_bind"));
}

TEST_F(BindingTest, anotherAccountIsPlayedFromTheNextStart) {
  getUserSettings().setGoogleUserId("g1");
  open();
  signsIn(R"({"googleid": "g1", "Token": "t1"})");
  tap("switchBtn");  // he plays it already
  EXPECT_FALSE(stage.client.left());
  signsIn(R"({"googleid": "g2", "Token": "t2"})");
  // The plain tap is enough here, because workUntil then serves the request until the client
  // leaves. Account and server for the next start come from that answer.
  stage.tap("switchBtn");
  workUntil(stage, server, [&] { return stage.client.left(); });
  EXPECT_EQ(getUserSettings().getLastAccount(), "anna");
  EXPECT_EQ(getUserSettings().getUserSid(), "7");
}

}  // namespace
