/*
 * Checks how refusals and notices from the server reach the player. The number in the message,
 * alertType for a refusal or id for a notice, decides whether host shows a box, a tip or something
 * else, and host records what it was asked. Some notices also depend on the scene the user is in.
 */
#include "model/Ask.h"
#include "protocol/codes.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, aRefusalIsShownAsTheServerWantsAndToldToNobodyElse) {
  int heard = 0;
  model.addMsgListener(ownerless([&](const Message&) { ++heard; }));
  struct Case {
    std::string content;
    Lines tips, boxes;
    bool isRallyFull = false;
  };
  // Without an alertType, or with 1, the text goes into a box; 2 gives a red tip. With 3, a known
  // alert is shown only if it has content to fill in, while an unknown one shows its bare name. 4
  // stays silent.
  for (const Case& c : {
           Case{R"({"alert": "PUBLIC_ALERT"})", {}, {"didNotWork"}},
           {R"({"alert": "PUBLIC_MSG", "content": ["tid1@7"]})", {}, {"resolved tid1@7"}},
           {R"({"alert": "GEM_NOT_ENOUGH", "alertType": 1})", {}, {"notEnoughGems"}},
           {R"({"alert": "GEM_NOT_ENOUGH", "alertType": 2})", {"ff0000 notEnoughGems"}, {}},
           {R"({"alert": "TEAM_THAN_MAX", "alertType": 2})", {"ff0000 rallyIsFull"}, {}, true},
           {R"({"alert": "GEM_NOT_ENOUGH", "alertType": 3})", {}, {}},
           {R"({"alert": "GEM_NOT_ENOUGH", "alertType": 3, "content": [5]})",
            {"ffffff notEnoughGems(5)"},
            {}},
           {R"({"alert": "NEWS_TO_US", "alertType": 3})", {"ffffff NEWS_TO_US"}, {}},
           {R"({"alert": "GEM_NOT_ENOUGH", "alertType": 4})", {}, {}},
       }) {
    // Cleared for each case, so that nothing shown for the one before can satisfy the checks.
    host.tips = host.boxes = {};
    host.asked.clear();
    receive(MsgType::ERROR_ALERT, c.content);
    EXPECT_EQ(host.tips, c.tips) << c.content;
    EXPECT_EQ(host.boxes, c.boxes) << c.content;
    EXPECT_EQ(host.asked.contains(Ask::refreshRally), c.isRallyFull) << c.content;
  }
  // Refusals end in the alert handler, so general message listeners do not hear of them.
  EXPECT_EQ(heard, 0);
}

TEST_F(ModelTest, signedInElsewhereLeadsBackToTheLogin) {
  receive(MsgType::ERROR_ALERT, R"({"alert": "OTHER_LOGIN", "alertType": 1})");
  EXPECT_EQ(host.boxes, Lines{"loggedInOnAnotherDevice"});  // without Cancel
  // The way back to the login waits until the box is answered.
  EXPECT_FALSE(host.asked.contains(Ask::loadBackMenu));
  host.answerBox(true);
  EXPECT_TRUE(host.asked.contains(Ask::loadBackMenu));
}

TEST_F(ModelTest, theNumberOfANoticeSaysWhereItIsShown) {
  // The #38 marks are cut out together with the spaces around them, which leaves single spaces
  // between the words.
  receive(MsgType::ROLE_NOTICE, R"({"id": 10000, "txt": ["#38 Peace #38 #38 at last"]})");
  EXPECT_EQ(toJson(host.asked[Ask::pushNotice]), R"(["Peace at last"])");
  receive(MsgType::ROLE_NOTICE, R"({"id": 97})");
  EXPECT_TRUE(host.asked.contains(Ask::playWordEffect));
  // The last of these has no id at all and must be ignored as well.
  for (const char* silent : {R"({"id": 98})", R"({"id": 199})", R"({"id": 1000})", "{}"})
    receive(MsgType::ROLE_NOTICE, silent);
  EXPECT_FALSE(host.asked.contains(Ask::addInforNotice));
  receive(MsgType::ROLE_NOTICE, R"({"id": 540})");
  EXPECT_EQ(host.asked[Ask::showNoticeWithCfg].size(), 1u);
}

TEST_F(ModelTest, noticesOfTheMapBecomeTipsOutsideTheCity) {
  user.curSceneId = SCENE_CITY;
  receive(MsgType::ROLE_NOTICE, R"({"id": 12, "txt": ["a"]})");
  EXPECT_EQ(toJson(host.asked[Ask::addInforNotice]), R"([[12,["a"]]])");
  // Longer than the delay of the tip tested below, so a tip wrongly started in the city would have
  // shown by now.
  wait(1);
  EXPECT_FALSE(host.asked.contains(Ask::showNoticeTips));

  user.curSceneId = SCENE_WORLD;
  receive(MsgType::ROLE_NOTICE, R"({"id": 12, "txt": ["a"]})");
  // The tip is delayed: it has not come after 0.5 seconds but is there after 0.7.
  wait(0.5);
  EXPECT_FALSE(host.asked.contains(Ask::showNoticeTips));
  wait(0.2);
  EXPECT_EQ(toJson(host.asked[Ask::showNoticeTips]), R"([{"id":12,"txt":["a"]}])");
}

TEST_F(ModelTest, itemsHandedOutAreNamed) {
  rows("etc", R"([{"id": 9001, "name": "Food"}, {"id": 9002, "name": "Wood"}])");
  // Item 1 has no row in etc and gets no tip. Ids and amounts sent as text work like numbers.
  receive(MsgType::GLOBAL_TIPS_POPITEM, R"({"items": [[9001, 5], [1, 1], ["9002", "7"]]})");
  EXPECT_EQ(host.tips, (Lines{"youReceivedItems(Food, 5)", "youReceivedItems(Wood, 7)"}));
}
