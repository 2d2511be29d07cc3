/*
 * Tests the chat window: its channels, unread marks, cooldowns, shared places and what a tap on a
 * line leads to. Lines arrive as server messages, and the player's own line also appears only when
 * the server sends it back under his uid. Most tests share a fixture with a lord who belongs to an
 * alliance. The two that need the web service for translating or checking text start a local
 * listener first, because the stage needs its port to be built.
 */
#include <fmt/format.h>

#include "common/phone/phoneCalls.h"
#include "engine/ui/ListView.h"
#include "lord/lord.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/records/tasks.h"
#include "model/state/alliance.h"
#include "model/state/chat.h"
#include "model/state/tasks.h"
#include "model/time.h"
#include "practice/Listener.h"
#include "protocol/codes.h"
#include "tests/workUntil.h"

namespace {

class Chat : public testing::Test {
 protected:
  // Lines from uid 42 count as the player's own. With an alliance set, its channel is open for
  // writing; the test about joining takes it away again before opening the window.
  Chat() {
    change(user()).uid = 42;
    change(user()).name = "Aldric";
    change(allianceState()).familyUid = 9;
  }
  void open() {
    openChat();
    stage.wait(0.5);
  }
  void say(int uid, std::string_view text, MsgType channel = MsgType::WORLD_CHAT_INFO) {
    // Doubled braces stand for single ones in fmt. The text goes into the JSON as it is, so a
    // quote or a backslash in it would break the message.
    stage.receive(channel, fmt::format(R"({{"uid": {}, "name": "N{}", "content": ["{}"]}})", uid, uid, text));
    stage.wait(0.4);
  }
  // The cast is to a reference, so a node of another kind throws and fails the test.
  ListView& lines() { return dynamic_cast<ListView&>(*stage.find("lines")); }
  Stage stage;
};

TEST_F(Chat, olderLinesStayInViewUntilThePlayerSpeaks) {
  for (int i = 0; i < 31; i++) say(7, fmt::format("line {}", i));
  open();
  EXPECT_TRUE(lines().atEnd());
  say(7, "new");
  EXPECT_TRUE(lines().atEnd());
  stage.drag("lines", {0, -300});
  stage.wait(1);
  // This reference is used again after the next line has come. It holds only as long as a new line
  // leaves the existing rows in place instead of building them anew.
  const Node& read = *lines().items()[20];
  const double before = read.toScreen({0, 0}).y;
  say(7, "unseen");
  EXPECT_NEAR(read.toScreen({0, 0}).y, before, 1);
  // 33 lines have been said by now, yet the list has 31 rows, and the one being read has not
  // moved.
  EXPECT_EQ(lines().items().size(), 31u);
  // Leaving the alliance changes the channels while he reads. Neither the sign for new lines nor
  // his place in the list may be lost by it.
  stage.receive(MsgType::FAMILY_UPDATA_INFO, R"({"familyUid": 0})");
  EXPECT_TRUE(stage.shows("newMsgText") && !lines().atEnd());
  say(42, "mine");
  EXPECT_TRUE(lines().atEnd());
}

TEST_F(Chat, everyChannelHasItsOwnCooldown) {
  open();
  stage.type("input", "Hello");
  stage.tap("Button_send");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_CHAT_INFO), R"({"text":"Hello","voice":{}})");
  // The button counts down from ten seconds in the world channel.
  EXPECT_TRUE(stage.text("Button_send").starts_with("10"));
  stage.tap("chat_union");
  // Both go out one right after the other: the alliance is not held up by the cooldown of the
  // world.
  for (const char* text : {"One", "Two"}) {
    stage.type("input", text);
    stage.tap("Button_send");
  }
  EXPECT_NE(stage.lastSent(MsgType::FAMLIY_CHAT_INFO).find("Two"), std::string::npos);
  stage.tap("closeBtn");
  stage.wait(5);
  open();
  // The cooldown outlives the window: 5 seconds closed and the half in open() leave about 4.5 of
  // the 10. The next 5 seconds use them up.
  EXPECT_FALSE(stage.text("Button_send").starts_with("Send"));
  stage.wait(5);
  EXPECT_TRUE(stage.text("Button_send").starts_with("Send"));
}

TEST_F(Chat, marksWhatWasSaidElsewhere) {
  open();
  say(7, "hello");  // he reads it at once
  EXPECT_FALSE(chatState().worldMsgUnread);
  say(7, "psst", MsgType::FAMLIY_CHAT_INFO);
  EXPECT_TRUE(stage.shows("chat_union/redpoint"));
  stage.tap("chat_union");
  EXPECT_FALSE(stage.shows("chat_union/redpoint"));
  EXPECT_FALSE(chatState().familyMsgUnread);
  EXPECT_NE(stage.text("lines").find("psst"), std::string::npos);
}

TEST_F(Chat, aPlaceOfTheMapIsShared) {
  openSharePosition({600, 7});
  stage.wait(0.5);
  stage.shot("sharePosView");
  stage.tap("share_btn_2");
  // Choosing a channel only puts the place into its input line; nothing is sent before the player
  // taps the button himself.
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("sharePosView"));
  EXPECT_EQ(stage.text("input"), "600,7");
  stage.tap("Button_send");
  EXPECT_EQ(stage.lastSent(MsgType::FAMLIY_CHAT_INFO), R"({"text":"600,7","voice":{}})");
  EXPECT_EQ(stage.text("input"), "");

  // The server sends the line back. "600,7" is recognised as a place in it, so a tap on the row
  // asks whether to go there.
  say(42, "600,7", MsgType::FAMLIY_CHAT_INFO);
  stage.tap("speechRow");  // his own line leads there
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("MessageBox"));
}

TEST_F(Chat, theHelpTakesItsPlaceUntilTheBackKey) {
  open();
  stage.tap("Button_Quesetion");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("weChatView"));
  EXPECT_TRUE(stage.shows("webHelpView"));
  // The first press closes the help and must not bring up the question about leaving the game as
  // well.
  askExitGame();
  EXPECT_FALSE(stage.shows("webHelpView") || stage.shows("MessageBox"));
}

TEST_F(Chat, aCallToArmsLeadsToTheRallies) {
  open();
  // The words come from the notice with this id, and the content only fills in the name and the
  // place.
  stage.receive(MsgType::WORLD_CHAT_INFO, R"({"uid": 0, "noticeId": 1002, "content": ["Ann", "9,9"]})");
  stage.wait(0.5);
  EXPECT_NE(stage.text("lines").find("Ann calls to a rally"), std::string::npos);
  stage.tap("speechRow");
  stage.wait(0.5);
  EXPECT_TRUE(stage.shows("Button_jh"));
  EXPECT_FALSE(stage.shows("Button_mail"));  // nobody has said it
}

TEST_F(Chat, whoJoinsAnAllianceReadsWhatItSays) {
  change(allianceState()).familyUid = 0;
  open();
  stage.tap("chat_union");
  EXPECT_TRUE(stage.shows("joinUnionBtn"));
  // The window is already open on the alliance channel, so the button for joining has to give way
  // without reopening it.
  stage.receive(MsgType::FAMILY_UPDATA_INFO, R"({"familyUid": 9, "familyName": "Tide", "familyDegree": 5})");
  EXPECT_FALSE(stage.shows("joinUnionBtn"));
  stage.receive(MsgType::FAMLIY_CHAT_INFO,
                R"({"uid": 7, "name": "Kenji of the Northern Marches", "head": 2, "vip": 12,
      "shorName": "TIDE", "degree": 1, "nationIcon": 3, "title": 101, "worldDegree": 6, "content": ["Welcome!"]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_worldDegree"), "Captain of the Guard");
  stage.shot("weChatView office");
}

TEST(ChatTranslation, staysWhileThePlayerLooksElsewhere) {
  // The listener holds this by reference, so a new value changes its next reply. It is declared
  // first in order to outlive the service and the stage.
  std::string answer = R"({"success": false, "result": "Too many"})";
  Listener service{[&](const Listener::Request& request) -> Listener::Reply {
    // The ampersand must be escaped in the request, or the query would end after "Hallo ".
    EXPECT_EQ(request.query.at("q"), "Hallo & gut");
    return {.body = answer};
  }};
  Stage stage{{.accountServerUrl = fmt::format("http://127.0.0.1:{}", service.port())}};
  stage.receive(MsgType::WORLD_CHAT_INFO, R"({"uid": 7, "content": ["Hallo & gut"]})");
  openChat();
  stage.wait(0.5);
  stage.tap("img_fanyi");
  workUntil(stage, service, [&] { return stage.shows("img_fanyi"); });  // refused: he may try again
  // The service returns HTML entities, which are turned back into & and < before the line is
  // shown. Switching channels builds the list again, and the translation must still be there.
  answer = R"({"success": true, "result": [{"dst": "Hello &amp; &lt;good&gt;"}]})";
  stage.tap("img_fanyi");
  workUntil(stage, service, [&] { return stage.text("txt_translate_state") == "Translated"; });
  stage.tap("chat_system");
  stage.tap("chat_world");
  EXPECT_NE(stage.text("lines").find("Hello & <good>"), std::string::npos);
}

TEST(ChatCheck, whatCouldNotBeCheckedIsNotLost) {
  std::string answer = R"({"rs": 0})";
  Listener service{[&](const Listener::Request&) -> Listener::Reply { return {.body = answer}; }};
  Stage stage{{.accountServerUrl = fmt::format("http://127.0.0.1:{}", service.port())}};
  // These settings turn the check on and are made before the window opens. Without them, as in the
  // tests above, a line is sent at once.
  stage.client.phone.targetPlatform = Platform::android;
  stage.client.phone.manifest["regiontype"] = "0";
  change(taskState()).newBtnIDs.insert(BTN_ID_TEXT_CHECK);
  openChat();
  stage.wait(0.5);
  stage.type("input", "Hallo");
  stage.tap("Button_send");
  // An answer without a checked text counts as a failure: he gets a tip, nothing is sent, and his
  // words stay in the input line.
  workUntil(stage, service, [&] { return stage.shows("tip"); });
  EXPECT_FALSE(stage.hasSent(MsgType::WORLD_CHAT_INFO));
  EXPECT_EQ(stage.text("input"), "Hallo");
  // The plus stands for a space, as in form encoding. What goes out is this checked text, not the
  // "Hallo" he typed.
  answer = R"({"cn": "Ha+ha"})";
  // Eleven seconds outlast the cooldown of ten.
  stage.wait(11);
  stage.tap("Button_send");
  workUntil(stage, service, [&] { return stage.hasSent(MsgType::WORLD_CHAT_INFO); });
  EXPECT_NE(stage.lastSent(MsgType::WORLD_CHAT_INFO).find("Ha ha"), std::string::npos);
}

TEST_F(Chat, aLoudspeakerTellsWhoSpeaks) {
  open();
  stage.tap("chat_trumpet");
  // Loudspeaker messages have short keys of their own, such as nm for name, ct for content and deg
  // for degree, so they cannot be read like other lines.
  stage.receive(MsgType::CROSS_CHAT_TRUMPET, R"({"uid": 7, "nm": "Ann", "sn": "S7", "shorName": "TIDE",
      "deg": 1, "worldDegree": 6, "ct": "Hear me!"})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_Alliance"), "S7[TIDE][Leader]");
  EXPECT_EQ(stage.text("Text_worldDegree"), "Captain of the Guard");
}

TEST_F(Chat, aLineGrowsOldWhileItIsShown) {
  open();
  stage.receive(MsgType::WORLD_CHAT_INFO,
                fmt::format(R"({{"uid": 7, "content": ["We meet now"], "date": {}}})", me::nowMs()));
  // 150 seconds are two and a half minutes, rounded down to 2. No new message comes meanwhile, so
  // the row has to renew its age by itself.
  stage.wait(150);
  EXPECT_EQ(stage.text("Text_status"), "2 min ago");
}

TEST_F(Chat, wordsAreNoMarkup) {
  open();
  // The text imitates the game's own markup for colours and pictures. It has to appear letter by
  // letter as it was typed.
  say(7, "<txt0118,ff0000>9,9& & <img0000,000000>logo.png&");
  EXPECT_NE(stage.text("lines").find("<img0000,000000>logo.png&"), std::string::npos);
  stage.shot("weChatView");
}

}  // namespace
