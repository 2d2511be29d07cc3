// Windows say once what they show, and stay true.
#include <gtest/gtest.h>

#include "common/MessageBox.h"
#include "common/Shown.h"
#include "model/PlayerData.h"
#include "model/State.h"
#include "protocol/build.h"
#include "tests/Stage.h"

namespace {

// The window adds nothing to View, so what these tests see comes from View itself and from the
// Shown of the client.
struct ShownTest : testing::Test {
  class window final : public View {
   public:
    using View::View;
  };
  window& opened() { return stage.open<window>("zzlaaa.csb"); }
  // Counts everything sent since stage.sent was last cleared, so a test that wants the requests of
  // one step clears it just before.
  int64_t sent(MsgType type) { return std::ranges::count(stage.sent, type, &Message::t); }

  Stage stage;
};

/// Asks for a list, and closes where there is nothing in it.
class listView final : public View {
 public:
  using View::View;
  // Grows with each fill and is never reset, so a window filled twice shows its text twice.
  std::string shown;

 private:
  void init() override {
    // The answer goes to the first function, which keeps the name, and the second writes it out.
    // The name has to be a member because a later change, say of diamonds, fills the window again
    // without a new answer.
    shows(build::FAMILY_LIST(), [this](const Value& c) {
      name_ = c["name"].toText();
      if (name_.empty()) close();
    });
    shows([this] { shown += name_ + std::to_string(user().diamond) + " "; });
  }
  std::string name_;
};

void openList() {
  winMgr::openOnce<listView>([](listView&) {}, {.layout = "zzlaaa.csb"});
}

}  // namespace

TEST_F(ShownTest, whatServersTellByThemselvesAnswersAsWell) {
  std::string shown;
  window& view = opened();
  const auto take = [&](const Value& c) { shown += toJson(c); };
  view.shows(build::FAMILY_LIST(), take);
  // Asked for type 1, so the message of type 2 below is not passed on, though it is of the same
  // MsgType.
  view.shows(build::WORLD_TASK_LIST(1), take);  // others may ask for those of another kind
  stage.receive(MsgType::FAMILY_LIST, R"({"name": "a"})");
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 1})");
  // A second list that nobody has asked for again. It reaches the window like the first.
  stage.receive(MsgType::FAMILY_LIST, R"({"name": "c"})");
  stage.receive(MsgType::WORLD_TASK_LIST, R"({"type": 2})");
  EXPECT_EQ(shown, R"({"name":"a"}{"type":1}{"name":"c"})");
}

TEST_F(ShownTest, whatThePlayerHasIsShownAsSoonAsItChanges) {
  window& view = opened();
  // Set before the window shows anything: the fill runs within shows() and writes "1 " at once.
  change(user()).diamond = 1;
  std::string shown;
  bool isAnew = false;
  const auto fill = [&] {
    shown += std::to_string(user().diamond) + " ";
    isAnew = stage.client.shown->isRefilling();
  };
  view.shows(fill);
  EXPECT_FALSE(isAnew);
  // The refill is known as such while it runs, unlike the first fill, so a window can keep what
  // the player has chosen in it.
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 7})");
  EXPECT_TRUE(isAnew) << "the player may have chosen something";
  stage.wait(0.1);
  EXPECT_EQ(shown, "1 7 ");
  // The same function given again fills at once, hence the second 7. That it did not add to the
  // first is seen further down, where one change gives a single "8 ".
  view.shows(fill);
  EXPECT_EQ(shown, "1 7 7 ") << "it takes the place of the first";

  shown.clear();
  // Changing the state alone fills nothing, and chat does not either. The news of the new name
  // brings the fill, which then shows the 8.
  change(user()).diamond = 8;
  stage.receive(MsgType::WORLD_CHAT_INFO, R"({"text": "hello"})");
  EXPECT_EQ(shown, "") << "others talk all the time";
  stage.client.events.post(News::lordRenamed);
  stage.wait(0.1);
  EXPECT_EQ(shown, "8 ");
  view.close();
  // A closed window is no longer filled, so the 9 does not appear.
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 9})");
  EXPECT_EQ(shown, "8 ");
}

TEST_F(ShownTest, aWindowOpensWithItsAnswer) {
  openList();
  EXPECT_TRUE(stage.shows("waitMask"));
  // Not the awaited answer, so the window stays away, but the value is kept: the single fill later
  // shows both "Ravens" and 7.
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 7})");
  EXPECT_FALSE(winMgr::getWindow<listView>());
  stage.receive(MsgType::FAMILY_LIST, R"({"name": "Ravens"})");
  // Weak, so that the last check can see the window gone after it has closed itself.
  const Weak<listView> view = winMgr::getWindow<listView>();
  ASSERT_TRUE(view);
  EXPECT_EQ(view->shown, "Ravens7 ") << "filled once";

  stage.sent.clear();
  // The window is already open and is not built a second time, but it asks its question again,
  // once.
  winMgr::openOnce<listView>();
  stage.wait(0.1);
  EXPECT_EQ(sent(MsgType::FAMILY_LIST), 1) << "what others do may never have been told";
  stage.receive(MsgType::FAMILY_LIST, R"({"name": ""})");
  EXPECT_FALSE(view) << "there is nothing to show any more";
}

TEST_F(ShownTest, whereNoAnswerComesNothingOpens) {
  // Three ways in which the wait ends without a list. After each, a late answer must not bring up
  // the window any more.
  for (const auto& [name, end] : std::initializer_list<std::pair<const char*, std::function<void()>>>{
           {"nothing to show", [&] { stage.receive(MsgType::FAMILY_LIST); }},
           {"a lost link", [&] { stage.mendLink(); }},
           {"silence", [&] { stage.wait(31), stage.takeProblems(); }}}) {
    SCOPED_TRACE(name);
    openList();
    end();
    stage.wait(0.1);
    stage.receive(MsgType::FAMILY_LIST, R"({"name": "Ravens"})");
    EXPECT_FALSE(winMgr::getWindow<listView>());
  }
  openList();
  // The mask goes so that the player can act, but the question stays open, and the list that
  // follows still opens the window.
  stage.receive(MsgType::ERROR_ALERT, R"({"alert": "GEM_NOT_ENOUGH", "alertType": 2})");
  EXPECT_FALSE(stage.shows("waitMask"));
  stage.receive(MsgType::FAMILY_LIST, R"({"name": "Ravens"})");
  EXPECT_TRUE(winMgr::getWindow<listView>()) << "something else was refused";
}

/// Else it would come up wherever he has gone meanwhile.
TEST_F(ShownTest, thePlayerStaysUntilTheWindowIsThere) {
  // No function is given for the answer, so nothing can close this window. The bare answer that
  // leaves listView shut opens it.
  winMgr::openOnce<window>(
      [](window& opened) { opened.shows(build::FAMILY_LIST(), {}, {.button = opened.widget("btn_ok")}); },
      {.layout = "zzlaaa.csb"});
  EXPECT_TRUE(stage.shows("waitMask"));
  stage.receive(MsgType::FAMILY_LIST);
  EXPECT_FALSE(stage.shows("waitMask"));
  EXPECT_TRUE(stage.shows("btn_ok"));
}

TEST_F(ShownTest, aQuestionIsAskedAnewOnceForAll) {
  std::string heard;
  const auto one = [&](const Value& c) { heard += "1" + c["name"].toText(); };
  const auto other = [&](const Value& c) { heard += "2" + c["name"].toText(); };
  // Two windows with the same question. Neither option brings up the mask, and one answer serves
  // both.
  opened().shows(build::FAMILY_LIST(), one, {.later = true});
  opened().shows(build::FAMILY_LIST(), other, {.isKnown = true});
  EXPECT_FALSE(stage.shows("waitMask"));
  stage.receive(MsgType::FAMILY_LIST, R"({"name": "a "})");
  EXPECT_EQ(heard, "1a 2a ");
  for (const auto& [event, happen] : std::initializer_list<std::pair<const char*, std::function<void()>>>{
           {"a mended link", [&] { stage.mendLink(); }},
           {"midnight", [&] { stage.skip(1800); }},
           {"a lost order", [&] {
              // An order that gets no answer within 16 seconds. What it has changed is unknown, so
              // the lists are asked for again.
              request(build::PVP_BET(1, 2, 1, 1));
              stage.receive(MsgType::PONG);
              stage.wait(16);
              stage.takeProblems();
            }}}) {
    SCOPED_TRACE(event);
    stage.sent.clear();
    heard.clear();
    happen();
    stage.wait(0.1);
    // Once and not twice, although two windows wait for it.
    EXPECT_EQ(sent(MsgType::FAMILY_LIST), 1);
    stage.receive(MsgType::FAMILY_LIST, R"({"name": "a "})");
    EXPECT_EQ(heard, "1a 2a ");
  }
}

/// Servers don't say what they refuse.
TEST_F(ShownTest, aRefusalIsAboutWhatThePlayerHasOrdered) {
  openList();
  stage.receive(MsgType::FAMILY_LIST, R"({"name": "Ravens"})");
  stage.wait(1);
  stage.sent.clear();
  const Message order = build::FAMILY_INVITE_ALL();
  // Each case names an order and the server it goes to, because the refusal has to come from that
  // same server.
  for (const auto& [name, give, server] :
       std::initializer_list<std::tuple<const char*, std::function<void()>, Connection*>>{
           {"he waits", [&] { request(order); }, &gameConn()},
           {"he chooses", [] { request(build::CHANGE_HEAD(1)); }, &gameConn()},
           {"he asks", [] { request(build::ROLE_VIEW_PLAYER_INFO(5)); }, &gameConn()},
           {"he goes on", [&] { sendCommand(order); }, &gameConn()},
           {"he is at an event", [&] { sendCommand(order, SERVER_CROSS); }, &crossConn()}}) {
    SCOPED_TRACE(name);
    give();
    // Makes the list stale while the order is still out. The new question must wait, or the
    // refusal could be taken as an answer to it.
    stage.client.shown->outdate();
    stage.wait(0.1);
    EXPECT_EQ(sent(MsgType::FAMILY_LIST), 0);
    stage.receive(MsgType::ERROR_ALERT, R"({"alert": "GEM_NOT_ENOUGH", "alertType": 2})", *server);
    EXPECT_FALSE(stage.shows("waitMask"));
    stage.wait(0.1);
    // The refusal settles the order, so the question held back goes out now. The window is still
    // there, as the refusal was not meant for it.
    EXPECT_EQ(sent(MsgType::FAMILY_LIST), 1);
    stage.receive(MsgType::FAMILY_LIST, R"({"name": "Ravens"})");
    EXPECT_TRUE(winMgr::getWindow<listView>());
    stage.sent.clear();
  }
}
