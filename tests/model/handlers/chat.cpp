/*
 * Sends chat messages to the model and checks the lists, unread flags and host requests that
 * follow. Whole records and single live lines end up in the same lists, so most tests mix the two.
 * A line counts as unread by who wrote it, and as new by comparing it with what the list already
 * holds. The flags stay set until something resets them, which the tests do by hand where the
 * player would have read the channel.
 */
#include "model/records/chat.h"
#include "model/Ask.h"
#include "model/time.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, aChannelKeepsItsLastLines) {
  for (int i = 1; i <= 32; ++i) receive(MsgType::WORLD_CHAT_INFO, R"({"uid": )" + std::to_string(i) + "}");
  ASSERT_EQ(user.msgWorldInfo.size(), 31u);
  EXPECT_EQ(user.msgWorldInfo.front()->uid, 2);
  EXPECT_EQ(user.msgWorldInfo.back()->uid, 32);
}

TEST_F(ModelTest, linesOfOthersAreMarkedUnread) {
  // These lines carry no uid, so the name alone tells his own line from another's.
  user.name = "Ada";
  receive(MsgType::WORLD_CHAT_INFO, R"({"name": "Ada"})");
  EXPECT_FALSE(user.worldMsgUnread);
  receive(MsgType::GET_CHAT_RECORD,
          R"({"familyList": [{"name": "Bo"}], "broadList": [{"nm": "Cy", "tp": 13}]})");
  EXPECT_FALSE(user.worldMsgUnread);
  EXPECT_TRUE(user.familyMsgUnread);
  EXPECT_EQ(user.familyMsgTime, me::nowMs());

  user.familyMsgUnread = false;  // read
  receive(MsgType::FAMLIY_CHAT_INFO, R"({"name": "Bo"})");
  EXPECT_TRUE(user.familyMsgUnread);
  // Clearing a channel has to drop its unread flag too, or the mark would point at an empty list.
  receive(MsgType::MSG_WORLD_CHAT_CLEAR, R"({"type": 2})");  // he has left the alliance
  EXPECT_FALSE(user.familyMsgUnread);
}

TEST_F(ModelTest, onlyALiveTrumpetIsAnnounced) {
  receive(MsgType::GET_CHAT_RECORD, R"({"broadList": [{"nm": "Cy", "ct": "Hi"}]})");
  EXPECT_FALSE(host.asked.contains(Ask::showNoticeByTp));
  receive(MsgType::CROSS_CHAT_TRUMPET, R"({"nm": "Cy", "fsn": "", "ct": "Hi", "tp": 13})");
  EXPECT_EQ(host.asked[Ask::showNoticeByTp].size(), 1u);
  ASSERT_EQ(user.msgTrumpetInfo.size(), 2u);
  EXPECT_EQ(user.msgTrumpetInfo[1]->content, "Hi");
  EXPECT_EQ(user.msgTrumpetInfo[1]->familyName, "noAlliance");
}

TEST_F(ModelTest, aRecordTellsOnlyWhatIsNew) {
  receive(MsgType::FAMLIY_CHAT_INFO, R"({"uid": 7, "name": "Bo", "date": 5000, "content": ["Hi"]})");
  user.familyMsgUnread = false;  // read
  const char* record = R"({"familyList": [{"uid": 7, "name": "Bo", "date": 5000, "content": ["Hi"]}],
                           "broadList": [{"uid": 8, "nm": "Cy", "date": 6000, "ct": "Ho"}]})";
  // The family line is already known from the live message and the trumpet from the first round,
  // so neither list grows and nothing turns unread.
  for (int signIn = 0; signIn < 2; signIn++) receive(MsgType::GET_CHAT_RECORD, record);
  EXPECT_EQ(user.msgFamilyInfo.size(), 1u);
  EXPECT_EQ(user.msgTrumpetInfo.size(), 1u);
  EXPECT_FALSE(user.familyMsgUnread);
  // Sender and text are the same, but the date is 7000 instead of 5000, which makes it another
  // line.
  receive(MsgType::GET_CHAT_RECORD,
          R"({"familyList": [{"uid": 7, "name": "Bo", "date": 7000, "content": ["Hi"]}]})");
  EXPECT_EQ(user.msgFamilyInfo.size(), 2u);
}

TEST_F(ModelTest, channelsAreClearedAllOrOne) {
  // Each digit is the size of one list, in the order world, family, camp, trumpet. Type 0 empties
  // the first three and leaves the trumpets, 1, 2 and 4 empty one list each, and 5 empties none.
  for (auto [type, left] :
       {std::pair{"0", "0001"}, {"1", "0111"}, {"2", "1011"}, {"4", "1101"}, {"5", "1111"}}) {
    user.msgWorldInfo.clear();
    user.msgFamilyInfo.clear();
    user.msgCampInfo.clear();
    user.msgTrumpetInfo.clear();
    receive(MsgType::GET_CHAT_RECORD, R"({"worldList": [{}], "familyList": [{}], "broadList": [{}]})");
    receive(MsgType::CROSS_CHAT_RECORD, R"({"campList": [{}]})");
    receive(MsgType::MSG_WORLD_CHAT_CLEAR, R"({"type": )" + std::string(type) + "}");
    std::string sizes;
    for (size_t size : {user.msgWorldInfo.size(), user.msgFamilyInfo.size(), user.msgCampInfo.size(),
                        user.msgTrumpetInfo.size()})
      sizes += std::to_string(size);
    EXPECT_EQ(sizes, left) << type;
  }
}
