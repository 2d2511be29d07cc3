/*
 * Feeds the model with messages and checks what its listeners hear and when. A message changes the
 * state first and then goes to the listeners, while a PONG only sets a clock. Time passes by
 * wait() and skip() alone, which makes the countdowns exact.
 */
#include "model/UserDataModel.h"

#include "model/Ask.h"
#include "model/time.h"
#include "tests/journey.h"
#include "tests/model/ModelTest.h"

TEST_F(ModelTest, listenersHearOfAMessageOnceTheStateHasChanged) {
  std::string heard;
  model.addMsgListener(ownerless([&](const Message& m) {
    heard += m.t == MsgType::ROLE_OUT_INFO ? std::to_string(user.foodPer) : "other";
  }));
  receive(MsgType::ROLE_OUT_INFO, R"({"food": 12, "wood": "3"})");
  EXPECT_EQ(heard, "12");
  EXPECT_EQ(user.woodPer, 3);
  receive(MsgType::BOX_REMAKE);
  EXPECT_EQ(heard, "12other");
}

// The first message gives only "a": "b" is removed before its turn, and "c" joins too late. The
// second gives "a" and the one "c" that was there when it began.
TEST_F(ModelTest, listenersMayComeAndGoDuringAMessage) {
  std::string heard;
  uint64_t second = 0;
  model.addMsgListener(ownerless([&](const Message&) {
    heard += "a";
    model.removeMsgListener(second);
    model.addMsgListener(ownerless([&](const Message&) { heard += "c"; }));
  }));
  second = model.addMsgListener(ownerless([&](const Message&) { heard += "b"; }));
  receive(MsgType::BOX_REMAKE);
  EXPECT_EQ(heard, "a");
  receive(MsgType::BOX_REMAKE);
  EXPECT_EQ(heard, "aac");
}

TEST_F(ModelTest, pongSetsTheClockOfItsServer) {
  int heard = 0;
  model.addMsgListener(ownerless([&](const Message&) { ++heard; }));
  receive(MsgType::PONG, R"({"t": 1800000050000})");
  receive(MsgType::PONG, R"({"t": 1800000900000})", SERVER_CROSS);
  // A negative time is ignored: the clock goes on from 1800000050000 and shows 2 seconds more
  // below.
  receive(MsgType::PONG, R"({"t": -1})");
  EXPECT_EQ(heard, 0);
  wait(2);
  EXPECT_EQ(me::nowMs(), 1800000052000);
  beAway();
  EXPECT_EQ(me::nowMs(), 1800000902000);
}

TEST_F(ModelTest, countdownsStayRightWhateverTheClocksSay) {
  // Made before the clock jumps to another time and server. Both must still run down by the 2
  // seconds waited: 5000 to 3000 and 3000 to 1000. The huge span must not overflow into one that
  // is over.
  Deadline job(5000.0), moment = Deadline::at(double(me::nowMs()) + 3000), over, forever(1e300);
  receive(MsgType::PONG, R"({"t": 1900000000000})");
  beAway();
  wait(2);
  EXPECT_EQ(job.left(), 3000);
  EXPECT_EQ(moment.left(), 1000);
  skip(3600);  // the phone slept
  EXPECT_EQ(job.left(), 0);
  EXPECT_EQ(over.left(), 0);
  EXPECT_GT(forever.left(), 0);
}

TEST_F(ModelTest, messagesThatWaitArePlayedOneByOne) {
  std::vector<MsgType> heard;
  model.addMsgListener(ownerless([&](const Message& m) { heard.push_back(m.t); }));
  model.msgControlQueue = {{MsgType::ROLE_OUT_INFO, Value::table({{"food", 7}})}, {MsgType::BOX_REMAKE, {}}};
  model.playNextMsg();
  EXPECT_EQ(heard, std::vector{MsgType::ROLE_OUT_INFO});
  EXPECT_EQ(user.foodPer, 7);
  model.playNextMsg();
  // The queue is empty by now, and a further call does nothing.
  model.playNextMsg();
  EXPECT_EQ(heard.size(), 2u);
}

TEST_F(ModelTest, loggingOutForgetsThePlayerAndRestartsASecondLater) {
  receive(MsgType::ROLE_ORIGIN_UPDATE, R"({"x": 5, "y": 6})");
  // Logging out must drop this listener, or the message below fails the test.
  model.addMsgListener([](const Message&) { FAIL() << "still listens"; });
  model.logoutAndRestart();
  EXPECT_EQ(user.x, 0);
  receive(MsgType::BOX_REMAKE);
  wait(0.9);
  EXPECT_FALSE(host.asked.contains(Ask::restart));
  wait(0.2);
  EXPECT_TRUE(host.asked.contains(Ask::restart));
}
