#include <fmt/format.h>

#include "mail/mail.h"
#include "model/UserDataModel.h"
#include "model/records/mail.h"
#include "protocol/codes.h"
#include "task/task.h"
#include "tests/Stage.h"

namespace {

class Mails : public testing::Test {
 protected:
  Mails() {
    user().uid = 42;
    user().name = "Aldric";
  }
  /// Opens the window on a kind of mails that the server tells of.
  void open(int64_t type, std::string_view list, Connection& from = gameConn) {
    openMailOf(type);
    stage.receive(MsgType::ROLE_MAIL_INFO, fmt::format(R"({{"type": {}, "list": {}}})", type, list), from);
    stage.wait(0.5);
  }
  Stage stage;
};

constexpr const char* gifts = R"([
    {"uid": 1, "type": 2, "time": 30, "title": "Newest", "content": ["A"], "item": [[9001, 5]]},
    {"uid": 2, "type": 2, "time": 20, "title": "Middle", "content": ["B"], "item": [[9001, 7]]},
    {"uid": 3, "type": 2, "time": 10, "title": "Oldest", "content": ["C"]}])";

TEST_F(Mails, attachedItemsAreTakenFromTheMailThatTheAnswerNames) {
  open(MAILSYSTEM, gifts);
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_GET), R"({"uid":1,"type":2})");
  EXPECT_FALSE(stage.shows("Button_delete"));
  stage.tap("Button_goods");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_GET_ITEM), R"({"uid":1})");
  stage.tap("mailListCell[1]");  // before the answer
  stage.receive(MsgType::ROLE_MAIL_GET_ITEM, R"({"uid": 1})");
  EXPECT_EQ(stage.text("In_Title_label"), "Middle");
  EXPECT_TRUE(stage.shows("Button_goods"));
  EXPECT_EQ(user().mailList[2]->status, -1);
  stage.shot("mailview gifts");

  stage.tap("Button_goods_All");
  stage.receive(MsgType::ROLE_MAIL_ALL_GET_ITEM, R"({"uids": ["2"]})");
  EXPECT_FALSE(stage.shows("Button_goods_All"));
  EXPECT_TRUE(stage.shows("Button_delete"));
}

TEST_F(Mails, theOneAboveFollowsADeletedMail) {
  open(MAILSYSTEM, gifts);
  stage.tap("mailListCell[2]");
  stage.tap("Button_delete");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_MAIL_DELETE), R"({"uid":3})");
  stage.receive(MsgType::ROLE_MAIL_DELETE, R"({"uid": 3})");
  EXPECT_EQ(stage.text("In_Title_label"), "Middle");
  for (int uid : {1, 2}) stage.receive(MsgType::ROLE_MAIL_DELETE, fmt::format(R"({{"uid": {}}})", uid));
  EXPECT_FALSE(stage.shows("detail"));
}

TEST_F(Mails, anAnswerGoesToWhomItWasWritten) {
  open(MAILPERSONAL, R"([
      {"uid": 5, "type": 1, "roleUid": 7, "time": 9, "source": "Ann", "sender": {"name": "Ann"}, "content": ["1|5|a | b & <txt0018,ff0000>c&", "0|6|Yes"]},
      {"uid": 6, "type": 1, "time": 8, "source": "Bob", "sender": {"name": "Bob"}, "content": ["1|5|Hi"]}])");
  EXPECT_NE(stage.text("talk").find("a | b & <txt0018,ff0000>c&"), std::string::npos);
  stage.type("Image_214", "Hello");
  stage.tap("Button_62");
  EXPECT_EQ(stage.lastSent(MsgType::CHAT_MAIL), R"({"name":"Ann","title":"","content":"Hello"})");
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 557})");
  EXPECT_EQ(stage.text("Image_214"), "Hello");  // refused: nothing is lost
  stage.tap("Button_62");
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 559})");
  EXPECT_EQ(stage.text("Image_214"), "");
  stage.shot("mailview talk");
  stage.tap("talk/speechRow");
  EXPECT_EQ(stage.lastSent(MsgType::ROLE_VIEW_PLAYER_INFO), R"({"uid":7})");
}

TEST_F(Mails, theCrossServersMailsAreKeptApart) {
  open(MAILSYSTEM, gifts);
  stage.tap("Button_cancel");
  user().Cross_Sever_Status = SERVER_CROSS;
  userDataModel().addCrossMsgListener();
  open(MAILSYSTEM, R"([{"uid": 1, "type": 2, "title": "Far away", "content": ["A"]}])", crossConn);
  EXPECT_EQ(user().mailList.size(), 1u);
  EXPECT_EQ(stage.text("In_Title_label"), "Far away");
  stage.tap("Button_Cross_sever");
  EXPECT_TRUE(user().mailList.empty());
}

TEST_F(Mails, aReportOpensDownToTheUnits) {
  open(MAILFIGHT,
       R"([{"uid": 9, "type": 3, "status": 0, "content": {"x": 5, "y": 6, "rType": 2, "win": 1, "loseArmy": 3,
      "attacker": "Vilgard", "defender": "Aldric"}}])");
  EXPECT_EQ(stage.text("mailReportCell[0]/left_name"), "Aldric");
  stage.tap("mailReportCell[0]");
  stage.receive(MsgType::ROLE_MAIL_BATTTLE_REPORT,
                R"({"uid": 9, "index": 1, "food": 70, "attacker": {"lose": 12, "x": 40, "y": 50},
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
  EXPECT_EQ(stage.text("Node_m_s_ourpar/m_s_i_cell[0]/m_s_i_surplus_num"), "9");
}

TEST_F(Mails, theTutorialShowsTheNewestReportAndTheWayBack) {
  using namespace guideHelper;
  user().curSceneId = SCENE_CITY;
  user().guideIndex = guideReport + 1;
  open(MAILFIGHT, R"([{"uid": 9, "type": 3, "status": 0, "content": {"rType": 1, "win": 1}}])");
  ASSERT_EQ(getGuideIndex(), guideReport + 2);
  stage.tap("mailReportCell[0]");
  stage.receive(MsgType::ROLE_MAIL_BATTTLE_REPORT, R"({"uid": 9, "index": 1})");
  stage.wait(2.5);
  stage.tap("guideView");
  stage.tap("mailFightInfor/Button_cancel");
  stage.wait(0.5);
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
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 557})");
  EXPECT_TRUE(stage.shows("sendMailCell"));
  stage.tap("Button_send");
  stage.receive(MsgType::CHAT_MAIL, R"({"alertId": 559})");
  stage.wait(0.1);
  EXPECT_FALSE(stage.shows("sendMailCell"));
}

}  // namespace
