/*
 * Drives the mail window on a simulated client: a test feeds server messages in as JSON, lets
 * simulated time pass, taps and types in named widgets, and then checks the shown texts, the mail
 * state and the requests that went out. The fixture's open() asks for one kind of mail and plays
 * the server's answer to it, and the tests of the window build on that. Requests are compared as
 * exact JSON text, so the order of their fields counts as well. Where a request must be a new one,
 * the record of sent messages is cleared just before the step that should cause it.
 */
#include <fmt/format.h>

#include "engine/ui/Image.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/guide.h"
#include "model/records/mail.h"
#include "model/state/mail.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "task/task.h"
#include "tests/Stage.h"
#include "tests/journey.h"

namespace {

class Mails : public testing::Test {
 protected:
  Mails() {
    // The name matters further down: in the report test Aldric is the defender, and must turn up
    // on the player's own side.
    change(user()).uid = 42;
    change(user()).name = "Aldric";
    stage.wait(0.1);
  }
  /// Opens the window on a kind of mails that the server tells of.
  void open(int64_t type, std::string_view list, Connection& from = gameConn()) {
    // The window asks first and the list comes second, as with a real server. In the format string
    // doubled braces stand for single ones, so type 2 and the list "[]" give {"type": 2, "list":
    // []}.
    openMailOf(type);
    stage.receive(MsgType::ROLE_MAIL_INFO, fmt::format(R"({{"type": {}, "list": {}}})", type, list), from);
    stage.wait(0.5);
  }
  Stage stage;
};

// Listed from the newest (time 30) to the oldest (time 10), so uid 1 is cell 0 and uid 3 is cell
// 2. The first two carry gifts and the last has none, which is why the last can be deleted
// straight away.
constexpr const char* gifts = R"([
    {"uid": 1, "type": 2, "time": 30, "title": "Newest", "content": ["A"], "item": [[9001, 5]]},
    {"uid": 2, "type": 2, "time": 20, "title": "Middle", "content": ["B"], "item": [[9001, 7]]},
    {"uid": 3, "type": 2, "time": 10, "title": "Oldest", "content": ["C"]}])";

TEST_F(Mails, attachedItemsAreTakenFromTheMailThatTheAnswerNames) {
  open(MAILSYSTEM, gifts);
  // Nobody has tapped a mail yet: the newest one is shown by itself, and showing it already sends
  // the request for uid 1. While its gifts are not taken, the button to delete it stays away.
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_GET), R"({"uid":1,"type":2})");
  EXPECT_FALSE(stage.shows("Button_delete"));
  stage.tap("Button_goods");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_GET_ITEM), R"({"uid":1})");
  stage.tap("mailListCell[1]");  // before the answer
  // The answer is for mail 1 while mail 2 is on view. It has to be applied by its uid: if it went
  // to the shown mail, Button_goods would vanish and the gifts of mail 2 would look taken.
  stage.receive(MsgType::ROLE_MAIL_GET_ITEM, R"({"uid": 1})");
  EXPECT_EQ(stage.text("In_Title_label"), "Middle");
  EXPECT_TRUE(stage.shows("Button_goods"));
  EXPECT_EQ(mailState().mailList[2]->status, -1);
  stage.shot("mailview gifts");

  stage.tap("Button_goods_All");
  // The uids arrive as strings here, while other answers carry numbers, and both must find their
  // mail. Mail 1 was emptied before, so 2 is the last one with gifts: the button for all of them
  // goes, and the shown mail may now be deleted.
  stage.receive(MsgType::ROLE_MAIL_ALL_GET_ITEM, R"({"uids": ["2"]})");
  EXPECT_FALSE(stage.shows("Button_goods_All"));
  EXPECT_TRUE(stage.shows("Button_delete"));
}

TEST_F(Mails, onlyWhatTheServerHasToldOfIsCalledEmpty) {
  open(MAILSYSTEM, gifts);
  // The personal mails are asked for but not answered yet. An unknown list must not be shown as an
  // empty one, so the sign for "none" waits until the server has sent a list without entries.
  stage.tap("Button_personal");
  EXPECT_FALSE(stage.shows("bg_person/none"));
  stage.receive(MsgType::ROLE_MAIL_INFO, R"({"type": 1, "list": []})");
  EXPECT_TRUE(stage.shows("bg_person/none"));
}

TEST_F(Mails, theOneAboveFollowsADeletedMail) {
  open(MAILSYSTEM, gifts);
  stage.tap("mailListCell[2]");
  stage.tap("Button_delete");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_DELETE), R"({"uid":3})");
  // Mail 3 was the last cell, so the choice moves up to mail 2 and not past the end of the list.
  stage.receive(MsgType::ROLE_MAIL_DELETE, R"({"uid": 3})");
  EXPECT_EQ(stage.text("In_Title_label"), "Middle");
  // Mail 1 goes first although mail 2 is the one on view, then the shown one goes too. With
  // nothing left to choose, the detail pane must disappear.
  for (int uid : {1, 2}) stage.receive(MsgType::ROLE_MAIL_DELETE, fmt::format(R"({{"uid": {}}})", uid));
  EXPECT_FALSE(stage.shows("detail"));
}

TEST_F(Mails, whatCameMeanwhileIsNoNewsAfterwards) {
  open(MAILFIGHT, "[]");
  // News of the kind that is on view counts as seen once the window closes, so the hint goes out
  // for MAILFIGHT. News of another kind has not been seen, and the hint stays on for MAILSYSTEM.
  for (const auto& [type, isNews] : {std::pair{MAILFIGHT, false}, {MAILSYSTEM, true}}) {
    // Switched on by hand in both rounds, so that a hint that is off at the end can only have been
    // put out by what follows.
    change(mailState()).mailRedHintOn = true;
    stage.receive(MsgType::ROLE_MAIL_NEW, fmt::format(R"({{"list": [[{}, 1]]}})", int(type)));
    stage.tap("mailview/Button_cancel");
    stage.wait(0.1);
    EXPECT_EQ(mailState().mailRedHintOn, isNews);
    open(MAILFIGHT, "[]");
  }
}

TEST_F(Mails, whatIsReadGoesByTens) {
  std::string list;
  // All 25 mails are read. Mails 1 and 2 have status -1 and still hold gifts, mail 3 has -2, which
  // marks its gifts as taken, and the others never had any. So 23 may be deleted and two must
  // stay.
  for (int uid = 1; uid <= 25; uid++)
    list += fmt::format(R"({}{{"uid": {}, "type": 2, "time": {}, "status": {}, "item": {}}})",
                        uid > 1 ? "," : "", uid, uid, uid == 3 ? -2 : -1, uid <= 3 ? "[[9001, 5]]" : "[]");
  open(MAILSYSTEM, "[" + list + "]");
  stage.tap("Button_delete_read");
  stage.wait(0.5);
  stage.tap("msgBox/btn_ok");
  const auto asked = [&] { return std::ranges::count(stage.sent, MsgType::ROLE_MAIL_DELETE, &Message::t); };
  EXPECT_EQ(asked(), 10);
  // The bound is counted anew in each round, because answers let further requests out: ten are
  // under way at first, and the loop ends when no request is left unanswered, after 23 of them.
  for (int answered = 0; answered < asked(); answered++) {
    // The uids are gathered before the answer is played, as the answer may add to stage.sent,
    // which must not grow while it is being walked through.
    std::vector<Value> uids;
    for (const Message& message : stage.sent)
      if (message.t == MsgType::ROLE_MAIL_DELETE) uids.push_back(message.c["uid"]);
    stage.receive(MsgType::ROLE_MAIL_DELETE, fmt::format(R"({{"uid": {}}})", uids[size_t(answered)].toInt()));
  }
  EXPECT_EQ(mailState().mailList.size(), 2u);  // gifts that wait for him
  EXPECT_FALSE(stage.shows("Button_delete_read"));
}

TEST_F(Mails, anAnswerGoesToWhomItWasWritten) {
  // A line is made of three parts split by bars: 1 for the other person or 0 for the player
  // himself, a number that rises from line to line, and the text. The text may hold bars,
  // ampersands and colour marks of its own, so the split has to stop after the second bar and the
  // rest must appear as it was written.
  open(MAILPERSONAL, R"([
      {"uid": 5, "type": 1, "roleUid": 7, "time": 9, "source": "Ann", "sender": {"name": "Ann"}, "content": ["1|5|a | b & <txt0018,ff0000>colour&", "0|6|Yes"]},
      {"uid": 6, "type": 1, "time": 8, "source": "Bob", "sender": {"name": "Bob"}, "content": ["1|5|Hi"]}])");
  EXPECT_NE(stage.text("talk").find("a | b & <txt0018,ff0000>colour&"), std::string::npos);
  const auto iconOf = [this](const std::string& talk) {
    return static_cast<Image*>(stage.find(talk + "/In_mail_Icon"))->picture();
  };
  EXPECT_NE(iconOf("talkCell[0]"), iconOf("talkCell[1]"));  // he has answered one of them
  stage.type("Image_214", "Hello");
  // The draft belongs to the conversation and not to the text field: it is gone from sight at
  // Bob's and back at Ann's, where it is sent without being typed again.
  stage.tap("talkCell[1]");
  EXPECT_EQ(stage.text("Image_214"), "");  // that was not for Bob
  stage.tap("talkCell[0]");
  stage.tap("Button_62");
  EXPECT_EQ(stage.lastSent(MsgType::CHAT_MAIL), R"({"name":"Ann","title":"","content":"Hello"})");
  stage.sent.clear();
  // In these tests 557 is a refusal and 559 a success. The draft may be dropped on success alone,
  // since the player would otherwise have to write it all again.
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 557})");
  stage.wait(0.3);
  EXPECT_EQ(stage.text("Image_214"), "Hello");  // refused: nothing is lost
  stage.tap("Button_62");
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 559})");
  EXPECT_EQ(stage.text("Image_214"), "");
  stage.wait(1);
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_INFO), R"({"type":1,"isNew":0})");  // with his own line
  stage.shot("mailview talk");
  // The tap lands on Ann's line and leads to the player with roleUid 7, not to the mail's own uid
  // 5.
  stage.tap("talk/speechRow");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_VIEW_PLAYER_INFO), R"({"uid":7})");
}

TEST_F(Mails, aLongConversationShowsItsNewestLine) {
  open(MAILPERSONAL,
       R"([{"uid": 5, "type": 1, "source": "Ann", "content": ["1|5|Hi", "1|6|How are you?"]}])");
  // The new list drops the line numbered 5 and adds the one numbered 7. Both lists hold two lines,
  // so their count alone would not tell that something has changed.
  stage.receive(MsgType::ROLE_MAIL_INFO, R"(
      {"type": 1, "list": [{"uid": 5, "type": 1, "source": "Ann", "content": ["1|6|How are you?", "1|7|Are you there?"]}]})");
  stage.wait(0.1);
  EXPECT_NE(stage.text("talk").find("Are you there?"), std::string::npos);  // in place of the oldest one
}

TEST_F(Mails, whatIsWrittenElsewhereStandsAmongTheLetters) {
  open(MAILPERSONAL, R"([{"uid": 5, "type": 1, "status": -1, "source": "Ann", "content": ["1|5|Hi"]}])");
  stage.tap("mailview/Button_cancel");
  stage.wait(0.1);
  writeMailTo("Ann");
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 559})");
  // Cleared after the letter has been accepted, so the request found below must come from opening
  // the window again. The list kept from the first time lacks his new letter and cannot simply be
  // shown.
  stage.sent.clear();
  openMailOf(MAILPERSONAL);
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_INFO), R"({"type":1,"isNew":0})");
}

TEST_F(Mails, anOpenWindowAsksAnewAfterABrokenLink) {
  open(MAILFIGHT, R"([{"uid": 9, "type": 3, "status": -1, "content": {"rType": 1, "win": 1}}])");
  stage.sent.clear();
  // The window was open on reports when the link broke, so it is that kind, 3, which must be asked
  // for again without a tap from the player.
  stage.mendLink();
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_INFO), R"({"type":3,"isNew":0})");
}

TEST_F(Mails, theCrossServersMailsAreKeptApart) {
  open(MAILSYSTEM, gifts);
  stage.tap("Button_cancel");
  beAway();
  // The uid 1 is used on both servers for different mails. The lists must not be merged: exactly
  // one mail may be there, and its title must be the one from the cross server.
  open(MAILSYSTEM, R"([{"uid": 1, "type": 2, "title": "Far away", "content": ["A"]}])", crossConn());
  EXPECT_EQ(mailState().mailList.size(), 1u);
  EXPECT_EQ(stage.text("In_Title_label"), "Far away");
  stage.shot("mailview cross server");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_INFO), R"({"type":2,"isNew":0})");
  // Changing over empties the list at once, before an answer has come, so that mails of one server
  // never stand under the name of the other.
  stage.tap("Button_Cross_sever");
  EXPECT_TRUE(mailState().mailList.empty());
}

TEST_F(Mails, whoIsKnownFromTheCrossServerIsWrittenToThere) {
  beAway();
  openPlayerInfo(7, SERVER_CROSS);
  stage.receive(MsgType::ROLE_VIEW_PLAYER_INFO, R"({"name": "Ann"})", crossConn());
  stage.wait(0.5);
  stage.tap("Button_mail");
  stage.wait(0.5);
  stage.type("Image_1_0", "News");
  stage.type("Node_1", "All is well");
  std::vector<MsgType> there;
  // Hooked in right before the tap, so the record holds what the tap sends and nothing from
  // opening the windows. The comparison also fails if the letter goes out twice or over the other
  // connection.
  crossConn().onSend = [&](const Message& message) { there.push_back(message.t); };
  stage.tap("Button_send");
  EXPECT_EQ(there, std::vector{MsgType::CHAT_MAIL});
}

TEST_F(Mails, aReportOpensDownToTheUnits) {
  open(MAILFIGHT,
       R"([{"uid": 9, "type": 3, "status": 0, "content": {"x": 5, "y": 6, "rType": 2, "win": 1, "loseArmy": 3,
      "attacker": "Vilgard", "defender": "Aldric"}}])");
  // With rType 2 the player is the defender. His own side is on the left and is side_1 in the
  // report, so the defender's loss of 3 belongs there, and the attacker Vilgard is side_2.
  EXPECT_EQ(stage.text("mailReportCell[0]/left_name"), "Aldric");
  stage.tap("mailReportCell[0]");
  // A report comes in two parts: index 1 is the summary, index 2 the units, asked for when the
  // player goes deeper. The food of 70 appears as -70, for here the defender has been robbed of
  // it.
  stage.receive(
      MsgType::ROLE_MAIL_BATTTLE_REPORT,
      R"({"uid": 9, "index": 1, "food": 70, "atkHeros": [{"id": 1, "level": 3}], "attacker": {"lose": 12, "x": 40, "y": 50},
                    "defender": {"lose": 3, "loseAtkTrap": 17}})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("side_1/m_f_p_death_num"), "3");
  EXPECT_EQ(stage.text("m_f_c_food"), "-70");
  EXPECT_EQ(stage.text("side_2/m_f_p_name"), "Vilgard (40,50)");
  EXPECT_EQ(stage.text("side_1/natures/m_f_n_addNum"), "17");
  stage.shot("mailFightInfor");
  stage.tap("Button_m_f_Infor");
  stage.receive(
      MsgType::ROLE_MAIL_BATTTLE_REPORT,
      R"({"uid": 9, "index": 2, "attacker": [[101, 1, 2, 3, 4]], "defender": [[201, 5, 6, 7, 8], [101, 9, 0, 0, 0]]})");
  stage.wait(0.5);
  // The first number after a unit's id is how many are left. Unit 101 comes second in the
  // defender's list but takes the first cell, ahead of 201, so the cells do not keep the order of
  // the message.
  EXPECT_EQ(stage.text("Node_m_s_ourpar/m_s_i_cell[0]/m_s_i_surplus_num"), "9");

  stage.tap("mailFightDetail/Button_cancel");
  stage.tap("Button_m_f_Infor");
  // This time the attacker is missing and a further army stands with the defender. Its name is a
  // text id with an argument after the @, which has to be turned into readable words: here "Army
  // 2".
  stage.receive(MsgType::ROLE_MAIL_BATTTLE_REPORT, R"({"uid": 9, "index": 2, "defender": [[101, 9, 0, 0, 0]],
                    "gArmy": {"name": "tid90863@2", "army": [[201, 5, 6, 7, 8]]}})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Node_m_s_ourpar/converge_cell[0]/converge_name"), "Army 2");
}

TEST_F(Mails, aReportStaysWholeWhenTheListComesAnew) {
  constexpr const char* list = R"([{"uid": 9, "type": 3, "content": {"rType": 1}}])";
  const auto comeAnew = [&] {
    stage.receive(MsgType::ROLE_MAIL_INFO, fmt::format(R"({{"type": 3, "list": {}}})", list));
  };
  open(MAILFIGHT, list);
  stage.tap("mailReportCell[0]");
  // A new list falls between the question and its answer, and again between the summary and the
  // units. The mails in it hold no report, so what is already loaded or awaited for uid 9 has to
  // survive the exchange.
  comeAnew();
  stage.receive(MsgType::ROLE_MAIL_BATTTLE_REPORT, R"({"uid": 9, "index": 1, "attacker": {"lose": 12}})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("side_1/m_f_p_death_num"), "12");
  comeAnew();
  stage.tap("Button_m_f_Infor");
  stage.receive(MsgType::ROLE_MAIL_BATTTLE_REPORT,
                R"({"uid": 9, "index": 2, "attacker": [[101, 9, 0, 0, 0]]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Node_m_s_ourpar/m_s_i_cell[0]/m_s_i_surplus_num"), "9");
}

TEST_F(Mails, reportsTellWhatBecameOfThePlace) {
  struct {
    int rType, ft, damage, taken, loses;
    const char *shows, *side, *text;
  } const cases[] = {{1, 1, 0, 1, 1, "Land taken", "right", ""},
                     {1, 5, 640, 0, 1, "", "right", "Damage: 640"},
                     {2, 4, 1200, 1, 1, "Stronghold lost", "left", "Durability: -1,200"},
                     {3, 15, 9, 1, 1, "City taken", "right", "Durability: -9"},
                     {3, 1, 9, 1, 1, "", "right", ""},
                     {4, 15, 0, 1, 1, "City lost", "left", ""},
                     {2, 3, 5, 1, 0, "No soldiers lost", "left", "Durability: -5"}};
  for (const auto& [rType, ft, damage, taken, loses, shows, side, text] : cases) {
    open(MAILFIGHT,
         fmt::format(R"([{{"uid": 9, "type": 3, "content": {{"rType": {}, "ft": {}, "zm": {}, "tp": {},
        "loseArmy": {}}}}}])",
                     rType, ft, damage, taken, loses));
    EXPECT_EQ(stage.text("mailReportCell[0]/outcome"), shows) << rType << " " << ft;
    EXPECT_EQ(stage.text(fmt::format("mailReportCell[0]/{}_damage", side)), text) << rType << " " << ft;
  }
  // The place name may arrive as the word "nil", which stands for no name and must not reach the
  // screen.
  open(MAILFIGHT, R"([{"uid": 9, "type": 3, "content": {"rType": 1, "x": 5, "y": 6, "nm": "nil"}}])");
  EXPECT_EQ(stage.text("mailReportCell[0]").find("nil"), std::string::npos);
}

TEST_F(Mails, theTutorialShowsTheNewestReportAndTheWayBack) {
  using namespace guideHelper;
  change(user()).curSceneId = SCENE_CITY;
  startLessons();
  change(user()).scenePopupsReady = true;
  // There is no real city on this stage, so an empty node takes its name.
  stage.engine.scene().make<Node>().setName("mainCity");
  open(MAILFIGHT, R"([{"uid": 9, "type": 3, "status": 0, "content": {"rType": 1, "win": 1}}])");
  // Jumps straight to the lesson about reports instead of playing the ones before it.
  change(taskState()).guideIndex = guideReport + 2;
  stage.wait(1);
  EXPECT_TRUE(stage.shows("guideView/finger"));
  stage.tap("mailReportCell[0]");
  stage.receive(MsgType::ROLE_MAIL_BATTTLE_REPORT, R"({"uid": 9, "index": 1})");
  stage.wait(2.5);
  stage.tap("guideView");
  stage.tap("mailFightInfor/Button_cancel");
  stage.wait(0.5);
  // An assertion that ends the test here: the steps below make sense only if the lesson has moved
  // on to the way out of the window.
  ASSERT_EQ(getGuideIndex(), guideReport + 5);
  stage.tap("mailview/Button_cancel");
  stage.wait(3);
  stage.tap("guideView");
  EXPECT_EQ(getGuideIndex(), guide_End);
}

TEST_F(Mails, aLetterIsSentOnceItIsComplete) {
  writeMailTo("Ann");
  stage.wait(0.5);
  stage.tap("Button_send");
  EXPECT_FALSE(stage.hasSent(MsgType::CHAT_MAIL));
  stage.type("Image_1_0", "News");
  stage.type("Node_1", "All is well");
  stage.tap("Button_send");
  EXPECT_EQ(stage.lastSent(MsgType::CHAT_MAIL), R"({"name":"Ann","title":"News","content":"All is well"})");
  // After the refusal the form stays open with what was typed, so the next tap can send it again
  // as it is. The form closes only with the success below.
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 557})");
  stage.wait(0.3);
  EXPECT_TRUE(stage.shows("sendMailCell"));
  stage.tap("Button_send");
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 559})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("sendMailCell"));
}

}  // namespace
