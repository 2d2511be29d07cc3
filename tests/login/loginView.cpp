// From the login screen into loading.
#include <fstream>

#include "common/userSettings.h"
#include "engine/ui/CheckBox.h"
#include "model/PlayerData.h"
#include "model/state/login.h"
#include "protocol/build.h"
#include "tests/login/LoginTest.h"

// Goes the whole way twice: first with a new account that has no lord yet, then with the same
// account after the login screen has opened again.
TEST_F(LoginTest, aNewPlayerRegistersChoosesACultureAndEnters) {
  open();
  stage.tap("Button_KXAcc");
  stage.wait(0.5);
  stage.tap("loginBox/btn_register");
  stage.wait(0.5);
  stage.type("registerBox/Node_1", "newcomer");
  stage.type("registerBox/Node_2", "open sesame & go");
  EXPECT_EQ(tipAfter("registerBox/btn_register"), "Your account is ready.");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("registerBox"));

  stage.tap("Button_begin");
  untilShown("cultureView");
  stage.tap("c4/c");
  EXPECT_EQ(stage.text("text_name"), "Jade Rivers");
  stage.tap("enterGame");
  untilShown("loadingLayer");
  EXPECT_EQ(user().countryId, 4);
  EXPECT_FALSE(stage.shows("waitMask"));
  // The loading screen appears before the practice server has heard the order for the role, so
  // this has to wait and can't be a plain check.
  until([&] { return server.order("heard", "ROLE_INFO"); });

  // Settings reach the file only when the store is flushed, and the file is what is read next.
  stage.client.store.flush();
  std::ifstream settings(stage.folder() / "settings.json");
  const std::string stored(std::istreambuf_iterator<char>(settings), {});
  EXPECT_NE(stored.find("usersid"), stored.npos);
  // The account is searched for with its quotes, so that only a whole JSON string counts. Of the
  // password one word is enough, which is found even if the space or the & were written in another
  // way.
  for (auto secret : {R"("newcomer")", "sesame"})
    EXPECT_EQ(stored.find(secret), stored.npos) << secret << " belongs to the secrets";

  openLogin();  // as after a restart: the account is known here, the player on the server
  until([] { return !loginState().servsers.empty(); });
  // This time the loading screen comes without a tap on enterGame, because the lord exists
  // already.
  stage.tap("Button_begin");
  untilShown("loadingLayer");
}

TEST_F(LoginTest, whoChangesTheAccountIsAskedForAnother) {
  getUserSettings().setLastAccount("anna");
  getUserSettings().setUserPassword("secret");
  // This leaves a mark for the next login screen, which then opens the account box by itself and
  // with an empty name, although "anna" is still stored.
  openAccountChoice();
  openLogin();  // after the restart
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("loginBox"));
  EXPECT_EQ(stage.text("loginBox/Node_1"), "");
  stage.tap("btn_close1");  // he thinks better of it
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("Button_begin"));
  EXPECT_EQ(stage.text("loginBox/Node_1"), "anna");

  // The mark holds for one opening only: the second login screen leaves the box closed.
  openLogin();
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("loginBox"));
}

TEST_F(LoginTest, whatIsWrongIsSaid) {
  open();
  struct {
    const char *account, *password, *tip;
  } cases[] = {{"player", "", "Please fill in account and password."},
               {"player", "wrong", "The password is wrong."},
               {"nobody", "player", "There is no such account."}};
  for (const auto& [name, password, tip] : cases) {
    // account() taps the button only while the box is closed, so after a refusal the next case is
    // typed into the same box.
    account(name, password);
    EXPECT_EQ(tipAfter("loginBox/btn_login"), tip);
  }
  account("player", "player");
  // Both answers claim success with rs 1, but one has a token and no account, and the other has no
  // content at all. Neither may be taken for a login.
  for (auto answer : {R"({"rs": 1, "cn": {"sid": 1, "token": "t"}})", R"({"rs": 1})"}) {
    server.order("answer", std::string("/login ") + answer);
    EXPECT_EQ(tipAfter("loginBox/btn_login"), "The server's answer can't be read. Please try again.");
  }
}

TEST_F(LoginTest, withoutServersThePlayerMayTryAgain) {
  // While the practice server is away it answers no request, so the list of servers can't come and
  // a box offers another try.
  server.order("away");
  openLogin();
  untilShown("MessageBox");
  EXPECT_NE(stage.text("MessageBox").find("can't be reached"), std::string::npos);
  EXPECT_FALSE(stage.shows("waitMask"));
  server.order("back");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  until([] { return loginState().servsers.size() == 23; });

  stage.wait(0.5);

  // An rs of 0 for the list means maintenance. It is told in a passing tip and not in a box.
  server.order("answer", R"(/servers {"rs": 0})");
  openLogin();
  untilShown("tip");
  EXPECT_EQ(stage.text("tip"), "The servers are under maintenance. Please try again later.");
  server.order("answer", R"(/servers {"rs": 1, "cn": [{"sid": 8, "name": "Only"}]})");
  // Without a list the button asks the server again, and the new answer with its one server takes
  // effect at once.
  stage.tap("Button_servserList");
  until([&] { return stage.text("Text_curServser") == "Only"; });
  EXPECT_TRUE(stage.shows("serverListLayer"));  // which he has asked for
}

TEST_F(LoginTest, whoStartsBeforeTheServersAreKnownWaitsForThem) {
  // The plain openLogin is used here because open() would wait for the list, and the tap has to
  // come before it.
  openLogin();
  stage.tap("Button_begin");
  EXPECT_TRUE(stage.shows("waitMask"));
  until([] { return !loginState().servsers.empty(); });
  // There is no wait before this check: the mask must be gone as soon as the list is there.
  EXPECT_FALSE(stage.shows("waitMask"));
}

TEST_F(LoginTest, whatIsTypedStaysWhateverTheServersDo) {
  openLogin();
  account("player", "player");
  until([] { return !loginState().servsers.empty(); });  // late
  // Choosing a server refreshes the screen as the late list does. Neither may write over what
  // stands in the account box.
  client().events.post(News::serverChosen, 3);
  EXPECT_EQ(stage.text("loginBox/Node_1"), "player");
}

TEST_F(LoginTest, anAcceptedAccountIsNotAskedAboutAgainUnlessAnotherIsTyped) {
  // The login itself succeeds, but the only server in the list has an address where no game server
  // listens. So the account is accepted while the link fails.
  server.order("answer",
               R"(/servers {"rs": 1, "cn": [{"sid": 8, "ip": "127.0.0.1", "port": 1, "name": "Closed"}]})");
  open();
  account("player", "player");
  EXPECT_EQ(tipAfter("loginBox/btn_login"),
            "The server can't be reached. Check your connection and try again.");
  server.order("away");  // nobody could accept it now
  const Value accepted = loginState().curToken;
  // Only the second try matters here, not its tip. With the account server away, a new login could
  // bring no token, so the old one must still be there.
  tipAfter("loginBox/btn_login");
  EXPECT_EQ(loginState().curToken, accepted);
  server.order("back");
  account("somebody", "player");
  EXPECT_EQ(tipAfter("loginBox/btn_login"), "There is no such account.");
}

TEST_F(LoginTest, aLoginForAServerThatIsGoneLeadsToAnother) {
  open();
  // The answer is complete, but its sid 99 is not in the list of servers, so there is nothing to
  // connect to.
  server.order(
      "answer",
      R"(/login {"rs": 1, "cn": {"sid": 99, "time": 1, "pid": 1, "gid": "g", "token": "t", "account": "player"}})");
  account("player", "player");
  EXPECT_EQ(tipAfter("loginBox/btn_login"),
            "This server can't be found any more. Please choose another one.");
  // A path without an answer takes back the fixed reply, and the practice server answers logins by
  // itself again.
  server.order("answer", "/login");
  stage.tap("btn_close1");
  stage.wait(0.5);
  stage.tap("Button_servserList");
  stage.wait(0.5);
  stage.tap("server_cell[0]");
  stage.tap("Button_begin");
  untilShown("loadingLayer");
}

TEST_F(LoginTest, anAccountIsForgottenOnlyWhenThePlayerSaysSo) {
  open();
  stage.client.settings.setLastAccount("guest1");
  // The refusal has to come first: it leaves "guest1" in place, which the second round then
  // forgets. The other way round there would be nothing left to keep.
  for (auto [answer, account] : {std::pair{"MessageBox/btn_cancel", "guest1"}, {"MessageBox/btn_ok", ""}}) {
    stage.tap("Text_Del");
    stage.wait(0.5);
    stage.tap(answer);
    stage.wait(0.5);
    EXPECT_EQ(stage.client.settings.getLastAccount(), account);
  }
}

TEST_F(LoginTest, theInstantAccountLeadsBackToItsCityAfterAnotherHasPlayed) {
  open();
  // Opens the box with both fields empty, since the instant account needs neither name nor
  // password.
  account("", "");
  EXPECT_EQ(tipAfter("loginBox/btn_register_fast"), "Your account is ready.");
  // The name is made up during the registration, so it can only be read back from the settings for
  // the later comparison.
  const std::string first = stage.client.settings.getLastAccount();
  stage.wait(0.5);
  stage.tap("Button_begin");
  untilShown("cultureView");
  stage.tap("enterGame");
  untilShown("loadingLayer");

  open();
  client().events.post(News::serverChosen, 3);
  account("player", "player");
  stage.tap("loginBox/btn_login");
  // The other account has no lord on the chosen server and gets as far as the choice of a culture.
  // By now it has taken the place of the last account.
  untilShown("cultureView");
  const auto instantAgain = [&] {
    open();
    account("", "");
    stage.tap("loginBox/btn_register_fast");
  };
  instantAgain();
  // Loading without a culture view shows that the old lord was found, and not that a second
  // instant account was made.
  untilShown("loadingLayer");
  EXPECT_EQ(stage.client.settings.getLastAccount(), first);

  // With rs -1 the server no longer knows the remembered account. The same button must then make a
  // new one, which shows in a changed last account.
  server.order("answer", R"(/login {"rs": -1})");  // it is gone, with its world
  instantAgain();
  until([&] { return stage.client.settings.getLastAccount() != first; });
}

TEST_F(LoginTest, aLinkThatBreaksWhileTheCultureIsChosenLeadsBack) {
  open();
  account("", "");
  EXPECT_EQ(tipAfter("loginBox/btn_register_fast"), "Your account is ready.");
  stage.wait(0.5);
  stage.tap("Button_begin");
  untilShown("cultureView");
  // Turns the arrow's own origin into a place on the screen, which has to lie within the width of
  // 1280 and at a y beyond 360.
  const Vec2 arrow = stage.find("arrowAnim")->toScreen({});
  EXPECT_TRUE(arrow.x > 0 && arrow.x < 1280 && arrow.y > 360) << "it points at the one that is chosen";
  server.order("cut");
  untilShown("MessageBox");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  untilShown("loginView");
  until([] { return !loginState().servsers.empty(); });
  stage.wait(0.5);
  stage.tap("Button_begin");
  // No lord was made before the link broke, so the second start asks for the culture again.
  untilShown("cultureView");
}

TEST_F(LoginTest, aTickedBoxStartsByItselfAndIsRemembered) {
  stage.client.store.set("sdkLoginMode", true);
  open();
  untilShown("Node_start_treaty");
  EXPECT_FALSE(stage.shows("Button_begin"));
  EXPECT_EQ(stage.text("Button_begin_txt"), "Enter(5)");
  EXPECT_EQ(tipAfter("Button_begin_treaty"), "Please agree to the terms first.");
  stage.tap("checkBox_treaty");
  // tipAfter has let more than a second pass and the text still says 5: the countdown only runs
  // once the box is ticked.
  EXPECT_EQ(stage.text("Button_begin_txt"), "Enter(5)");
  stage.wait(3);
  // 5 less the 3 seconds waited leaves 2. The tick is not stored yet; that happens when the game
  // starts by itself.
  EXPECT_EQ(stage.text("Button_begin_txt"), "Enter(2)");
  EXPECT_FALSE(stage.client.settings.getBool("checkbox_treaty_click"));
  untilShown("cultureView");  // as a guest
  EXPECT_TRUE(stage.client.settings.getBool("checkbox_treaty_click"));
  EXPECT_TRUE(stage.client.settings.getLastAccount().starts_with("guest"));
}

TEST_F(LoginTest, whatAPhoneShows) {
  struct {
    const char* name;
    Platform platform;
    bool sdk;
    const char *region, *accountCentre;
    std::string_view shown;  // of: begin, notice, service, account
  } cases[] = {{"desktop", Platform::windows, false, "", "", "bna"},
               {"desktop, sdk", Platform::windows, true, "", "", ""},
               {"android", Platform::android, false, "1", "0", "bnsa"},
               {"android, sdk, region 1", Platform::android, true, "1", "", ""},
               {"android, sdk", Platform::android, true, "0", "0", "bn"},
               {"iphone", Platform::iphone, true, "", "", "bna"}};
  // All cases share one stage, so each sets platform, manifest and mode anew before it opens the
  // screen.
  for (const auto& phone : cases) {
    SCOPED_TRACE(phone.name);
    stage.client.phone.targetPlatform = phone.platform;
    stage.client.phone.manifest = {{"regiontype", phone.region},
                                   {"cn.kx.sdk.promoteid", phone.accountCentre}};
    stage.client.store.set("sdkLoginMode", phone.sdk);
    openLogin();
    std::string shown;
    // Letters are added in this fixed order, so the expected text must keep it too: begin and
    // notice alone give "bn".
    for (auto [name, letter] : {std::pair{"Button_begin", 'b'},
                                {"Button_Notice", 'n'},
                                {"Button_service", 's'},
                                {"Button_KXAcc", 'a'}})
      if (stage.shows(name)) shown += letter;
    EXPECT_EQ(shown, phone.shown);
    EXPECT_TRUE(stage.shows("btn_age_tip"));
  }
}

TEST_F(LoginTest, developersSignInAndChangePasswordsInTheirOwnBoxes) {
  stage.client.settings.setDevMode(true);
  open();
  untilShown("developBox");
  stage.wait(0.5);
  stage.tap("developBox/btn_modify");
  stage.wait(0.5);
  struct {
    const char *old, *fresh, *again, *tip;
  } cases[] = {{"player", "other one", "other two", "The new passwords differ."},
               {"wrong", "other one", "other one", "The password is wrong."},
               {"player", "player", "player", "The new password is the same as the old one."},
               {"player", "other one", "other one", "The change is saved."}};
  // The last case really changes the password and must stay last, because the ones before it rely
  // on "player" being the old one. The login below uses the new one.
  for (const auto& [old, fresh, again, tip] : cases) {
    stage.type("developFindBox/Node_1", "player");
    stage.type("developFindBox/Node_2", old);
    stage.type("developFindBox/Node_3", fresh);
    stage.type("developFindBox/Node_4", again);
    EXPECT_EQ(tipAfter("developFindBox/btn_modify"), tip);
  }
  stage.wait(0.5);
  stage.type("developBox/Node_1", "player");
  stage.type("developBox/Node_2", "other one");
  stage.tap("developBox/btn_login");
  untilShown("cultureView");
  EXPECT_EQ(parseJson(stage.client.settings.getLastServerList("player")).size(), 1u);
}

TEST_F(LoginTest, aPlayerWhomTheServerRefusesIsToldAndMayLogInAgain) {
  open();
  // The login is accepted, but the game server does not know the token "stale". So the refusal
  // comes one step later, over the game link.
  server.order(
      "answer",
      R"(/login {"rs": 1, "cn": {"sid": 1, "time": 1, "pid": 1, "gid": "g", "token": "stale", "account": "player"}})");
  account("player", "player");
  stage.tap("loginBox/btn_login");
  untilShown("MessageBox");
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");  // nothing covers it
  stage.wait(0.5);

  // From here on messages go to this function and not to the server. Whatever is sent is answered
  // at once with the alert "Full".
  gameConn().onSend = [](const Message&) {
    gameConn().receive(
        {MsgType::ERROR_ALERT, parseJson(R"({"alert": "PUBLIC_ALERT", "content": ["Full"]})")});
  };
  stage.tap("loginBox/btn_login");
  untilShown("MessageBox");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("MessageBox/msg"), "Full");
  stage.tap("MessageBox/btn_ok");
  stage.wait(0.5);
  server.order("cut");
  until([] { return !gameConn().isConnected(); });
  EXPECT_FALSE(stage.shows("tip"));  // about a network that is fine

  bool sent = false;
  gameConn().onSend = [&](const Message&) { sent = true; };  // and no answer comes
  stage.tap("loginBox/btn_login");
  until([&] { return sent; });
  // After 14 seconds the mask still waits, after 16 it has given up. The limit lies between the
  // two.
  stage.skip(14);
  EXPECT_TRUE(stage.shows("waitMask"));
  stage.skip(2);
  EXPECT_FALSE(stage.shows("waitMask"));
  EXPECT_EQ(stage.text("tip"), "The server can't be reached. Check your connection and try again.");
  // The function holds a reference to the local variable sent, so it must go before the test ends
  // and the stage is taken down.
  gameConn().onSend = {};
}
