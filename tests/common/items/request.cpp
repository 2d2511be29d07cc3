// Waiting for answers, and what costs gems.
#include "common/request.h"

#include "common/MessageBox.h"
#include "common/blocks/gems.h"
#include "engine/ui/CheckBox.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "tests/Stage.h"
#include "tests/journey.h"

namespace {

class window final : public View {
 public:
  using View::View;
};

/// What the servers do to somebody who waits.
struct ServerStage : Stage {
  // The refusal doesn't name the command it is about, so whoever waits has to work out whether it
  // is meant.
  void refuse() { receive(MsgType::ERROR_ALERT, R"({"alert": "GEM_NOT_ENOUGH", "alertType": 2})"); }
  bool masked() { return shows("waitMask"); }
};

}  // namespace

TEST(request, endsOnceWithItsAnswerOrAFailure) {
  using End = std::function<void(ServerStage&)>;
  // Each row has a name, what happens while the request waits, and what its callbacks must have
  // written by then. An empty log means that it is still waiting.
  for (const auto& [name, end, log] : std::vector<std::tuple<const char*, End, std::string>>{
           {"another message", [](ServerStage& s) { s.receive(MsgType::FAMILY_LIST); }, ""},
           {"an answer to others", [](ServerStage& s) { s.receive(MsgType::SHOP_INIT, R"({"shopId": 4})"); },
            ""},
           {"its answer", [](ServerStage& s) { s.receive(MsgType::SHOP_INIT, R"({"shopId": 5})"); }, "done"},
           {"a lost connection", [](ServerStage&) { gameConn().report(NET_EVT_ERROR); }, "failed"},
           {"no answer at all",
            [](ServerStage& s) {
              s.wait(16);
              EXPECT_EQ(s.takeProblems(), std::vector<std::string>{"nobody has answered SHOP_INIT"});
              EXPECT_TRUE(s.shows("tip"));
            },
            "failed"}}) {
    // A request with a button disables that button; one without puts up the mask. Just one of the
    // two happens.
    for (bool withButton : {false, true}) {
      SCOPED_TRACE(name);
      ServerStage stage;
      auto& view = stage.open<window>("zzlaaa.csb");
      Node& button = view.onClick("btn_ok", [] {});
      std::string heard;
      request(build::SHOP_INIT(5), ownerless([&](const Value&) { heard += "done"; }),
              {.fits = [](const Value& c) { return c["shopId"].toInt() == 5; },
               .button = withButton ? Weak<Node>(button) : nullptr,
               .failed = ownerless([&] { heard += "failed"; })});
      ASSERT_EQ(stage.sent.size(), 1u);
      EXPECT_EQ(stage.masked(), !withButton);
      EXPECT_EQ(button.enabled(), !withButton);
      end(stage);
      stage.receive(MsgType::FAMILY_LIST);
      EXPECT_EQ(heard, log);
      // With an empty log and no button the mask must still be up; once "done" or "failed" is
      // written it must be gone. The button follows the same rule.
      EXPECT_EQ(stage.masked(), !withButton && log.empty());
      EXPECT_EQ(button.enabled(), !withButton || !log.empty());
      if (log.empty()) continue;
      stage.receive(MsgType::SHOP_INIT, R"({"shopId": 5})");
      // A late answer and the time running out must not call anything again after the end.
      stage.wait(31);
      EXPECT_EQ(heard, log);
    }
  }
}

/// The server of an event goes with it.
TEST(request, nobodyWaitsForAServerThatIsGone) {
  ServerStage stage;
  // Away from home, the first request goes to the event's server and the second to the player's
  // own. The shutdown ends the wait for the first only.
  beAway();
  request(build::CROSS_SEVER_SCORE_RANK(1));
  request(build::SHOP_INIT(5));
  stage.receive(MsgType::CROSS_SEVER_SHUT_DOWN);
  EXPECT_TRUE(stage.masked()) << "the own server's answer comes";
  stage.receive(MsgType::SHOP_INIT);
  EXPECT_FALSE(stage.masked());
}

// The mask belongs to all waiting requests together; if the first answer removed it, the player
// could tap while the second is still open.
TEST(request, theMaskWaitsForTheLastOfSeveral) {
  ServerStage stage;
  request(build::FAMILY_LIST());
  request(build::SHOP_INIT(5));
  stage.receive(MsgType::FAMILY_LIST);
  EXPECT_TRUE(stage.masked());
  stage.receive(MsgType::SHOP_INIT);
  EXPECT_FALSE(stage.masked());
}

TEST(request, whatHappensMeanwhileLetsNobodyOrderTwice) {
  ServerStage stage;
  auto& view = stage.open<window>("zzlaaa.csb");
  view.onClick("btn_ok", [] { request(build::SHOP_INIT(5)); });
  // The place is kept because the next window comes from the same layout and has its button there
  // too.
  const Vec2 ok = view.widget("btn_ok").toScreen({10, 10});
  stage.tap(ok);
  stage.receive(MsgType::WORLD_CHAT_INFO, R"({"text": "hello"})");
  stage.tap(ok);
  // The mask isn't part of the window that asked: closing that window and opening another must not
  // let a tap through while SHOP_INIT is unanswered.
  view.close();
  stage.open<window>("zzlaaa.csb").onClick("btn_ok", [] { request(build::SHOP_INIT(6)); });
  stage.tap(ok);
  EXPECT_EQ(stage.sent.size(), 1u);
  stage.receive(MsgType::SHOP_INIT);
  stage.wait(0.3);
  stage.tap(ok);
  EXPECT_EQ(stage.sent.size(), 2u);
}

/// The answer may come between two quick taps.
TEST(request, theSameOrderIsGivenAgainOnlyAfterAGlance) {
  ServerStage stage;
  // Sends, is answered at once and waits 0.1 seconds, so no mask stands in the way of the next
  // call; .answer is needed because the reply has another type than the command.
  const auto order = [&](int amount) {
    request(build::EXPCHAGE_GEM(amount), {}, {.answer = MsgType::ROLE_GEM_UPDATE});
    stage.receive(MsgType::ROLE_GEM_UPDATE);
    stage.wait(0.1);
    return stage.sent.size();
  };
  EXPECT_EQ(order(100), 1u);
  // Same content 0.1 seconds later: it is dropped and the number sent stays 1. The same amount
  // passes again 0.5 seconds after it was first sent.
  EXPECT_EQ(order(100), 1u);
  EXPECT_EQ(order(1000), 2u) << "another one";
  stage.wait(0.2);
  EXPECT_EQ(order(100), 3u) << "he wants more";
}

TEST(request, aRefusalFreesThePlayerButNotTheAnswer) {
  for (bool withButton : {false, true}) {
    ServerStage stage;
    auto& view = stage.open<window>("zzlaaa.csb");
    Node& button = view.onClick("btn_ok", [] {});
    std::string heard;
    const auto ask = [&](const char* name) {
      request(build::SHOP_INIT(5), ownerless([&heard, name](const Value&) { heard += name; }),
              {.button = withButton ? Weak<Node>(button) : nullptr,
               .failed = ownerless([&] { heard += "failed "; })});
    };
    // Two refusals arrive for one request, but its failure is told once.
    ask("first ");
    stage.refuse();  // something else
    stage.refuse();
    EXPECT_EQ(heard, "failed ");
    EXPECT_FALSE(stage.masked());
    EXPECT_TRUE(button.enabled());
    ask("second ");
    stage.receive(MsgType::SHOP_INIT);
    EXPECT_EQ(heard, "failed second ") << "one answer is for one of them";
    // A refusal may have been about something else, so the request still takes its answer
    // afterwards: "failed" is followed by "third". The second SHOP_INIT finds nobody, not even the
    // first request, which was passed over when the second got its answer.
    ask("third ");
    stage.refuse();
    stage.receive(MsgType::SHOP_INIT);
    stage.receive(MsgType::SHOP_INIT);
    EXPECT_EQ(heard, "failed second failed third ") << "no later one is for the first";

    // After 31 seconds the refused request no longer takes an answer, so "last" isn't written, and
    // the failure isn't repeated either.
    ask("last ");
    stage.refuse();
    stage.wait(31);
    stage.receive(MsgType::SHOP_INIT);
    EXPECT_EQ(heard, "failed second failed third failed ") << "in the end it was this one";
  }
}

TEST(request, withoutAConnectionItFailsAtOnceAndLetsTheMaskOfReconnectingStand) {
  ServerStage stage;
  bool failed = false;
  request(build::FAMILY_LIST(), {}, {.failed = ownerless([&] { failed = true; })});
  gameConn().report(NET_EVT_RECONNECTING);
  EXPECT_TRUE(failed);
  // The failed request gives up its own hold on the mask, but reconnecting holds it as well.
  EXPECT_TRUE(stage.masked());

  failed = false;
  gameConn().onSend = nullptr;
  request(build::FAMILY_LIST(), {}, {.failed = ownerless([&] { failed = true; })});
  // Without a connection the failure comes on a later step and not inside the call, so the caller
  // can finish its own work first.
  EXPECT_FALSE(failed);
  stage.wait(0.1);
  EXPECT_TRUE(failed);
}

/// The link may break after the server has carried it out, and a second tap would order it again.
TEST(request, whoseOrderMayBeDoneIsToldToLook) {
  const auto order = build::PVP_BET(1, 2, 1, 1);
  const auto isTold = [](ServerStage& stage, Connection& connection, const std::function<void()>& meanwhile) {
    meanwhile();
    connection.report(NET_EVT_RECONNECTING);
    // The message has to wait until the link stands again; before that the player couldn't look at
    // anything.
    EXPECT_FALSE(stage.shows("MessageBox"));
    connection.report(NET_EVT_CONNECTED);
    // On the own server the sign-in must be answered too, while the cross server is ready once it
    // is connected.
    if (&connection == &gameConn()) stage.receive(MsgType::ROLE_INFO, R"({"opt": -1})");
    return stage.shows("MessageBox");
  };
  // Only an order whose fate is unknown brings the message. Questions and settings do no harm when
  // repeated, and a message that arrives after the order counts as a sign that it was heard.
  for (const auto& [name, meanwhile, expected] :
       std::vector<std::tuple<const char*, std::function<void(ServerStage&)>, bool>>{
           {"an order with an answer", [&](ServerStage&) { request(order); }, true},
           {"one without", [&](ServerStage&) { sendCommand(order); }, true},
           {"a question", [&](ServerStage&) { sendCommand(build::FAMILY_LIST()); }, false},
           {"a setting", [&](ServerStage&) { sendCommand(build::CHANGE_HEAD(1)); }, false},
           {"a sign-in after another break",
            [&](ServerStage&) { sendCommand(build::AUTH_SIGN_RELOGIN(Value::table())); }, false},
           {"an order that was heard",
            [&](ServerStage& stage) {
              sendCommand(order);
              stage.receive(MsgType::ROLE_GEM_UPDATE);
            },
            false}}) {
    SCOPED_TRACE(name);
    ServerStage stage;
    EXPECT_EQ(isTold(stage, gameConn(), [&] { meanwhile(stage); }), expected);
  }
  ServerStage stage;
  EXPECT_TRUE(isTold(stage, crossConn(), [&] { sendCommand(order, SERVER_CROSS); }));
}

TEST(request, whatAWindowAsksAnewIsRefusedToTheWindow) {
  ServerStage stage;
  auto& list = stage.open<window>("zzlaaa.csb");
  // Marked .later, this window stays open when its question is refused; the MessageBox below has
  // no such mark and closes.
  list.shows(build::SHOP_INIT(5), {}, {.later = true});
  stage.receive(MsgType::SHOP_INIT);
  winMgr::openOnce<MessageBox>([](MessageBox& box) { box.shows(build::FAMILY_LIST()); });
  stage.receive(MsgType::FAMILY_LIST);
  stage.wait(0.5);
  // A new sign-in makes the open windows ask their questions again. Refusals then go to them in
  // the order in which they asked: the list first, then the box.
  const auto mendLink = [&] {
    gameConn().report(NET_EVT_RECONNECTING);
    stage.receive(MsgType::ROLE_INFO, R"({"opt": -1})");
    stage.wait(0.1);
  };
  mendLink();
  stage.refuse();
  EXPECT_TRUE(list.life()) << "it has more to show";
  EXPECT_TRUE(stage.shows("MessageBox"));
  stage.refuse();
  EXPECT_FALSE(stage.shows("MessageBox")) << "what it was about is gone";
  EXPECT_FALSE(stage.shows("tip")) << "he has ordered nothing";

  mendLink();
  // After a touch, the refusal may belong to something the player did, so he is told of it.
  stage.tap(Vec2{5, 5});
  stage.refuse();
  EXPECT_TRUE(stage.shows("tip")) << "it may be his order";

  stage.receive(MsgType::SHOP_INIT);
  // By 61 seconds after its answer the window is due to ask again, but the player's order is still
  // open. Its question follows within 0.1 seconds of the refusal.
  stage.wait(59);
  stage.sent.clear();
  request(build::PVP_BET(1, 2, 1, 1));
  stage.wait(2);
  EXPECT_EQ(stage.sent.size(), 1u) << "the window asks nothing as long as he waits";
  stage.refuse();
  stage.wait(0.1);
  EXPECT_EQ(stage.sent.size(), 2u);
}

TEST(View, hearsMessagesAsLongAsItLasts) {
  ServerStage stage;
  auto& view = stage.open<window>("zzlaaa.csb");
  int heard = 0;
  view.onMessage(MsgType::ROLE_GEM_UPDATE, [&](const Value& c) {
    heard++;
    EXPECT_EQ(user().diamond, c["value"].toInt()) << "the player's state comes first";
  });
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 7})");
  stage.receive(MsgType::FAMILY_LIST);
  // Closing the window ends its listening, so the 8 isn't counted and heard stays 1.
  view.close();
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 8})");
  EXPECT_EQ(heard, 1);
}

TEST(gems, nothingIsSpentUnlessThePlayerAgrees) {
  ServerStage stage;
  change(user()).uid = 12;
  // 100 gems cover the price of 100 exactly, so the only question is whether he agrees, not an
  // exchange.
  change(user()).diamond = 100;
  int spent = 0;
  auto spend = [&] {
    spendGems(100, ownerless([&] { spent++; }));
    stage.wait(0.5);
  };
  spend();
  EXPECT_NE(stage.text("txt1").find("100"), std::string::npos);
  stage.tap("btn_cancel");
  EXPECT_EQ(spent, 0);
  spend();
  // Ticking this before agreeing spares him the question for the rest of the day. It holds for
  // this kind of cost and this uid only, as the steps below show.
  stage.tap("tips3");
  stage.tap("btn_ok");
  EXPECT_EQ(spent, 1);
  spend();
  EXPECT_EQ(spent, 2) << "he need not be asked again today";
  confirmFortGemCost(5, ownerless([&] { spent++; }));
  EXPECT_EQ(spent, 2) << "but of forts";
  change(user()).uid = 13;
  spend();
  EXPECT_EQ(spent, 2) << "and so must others";
  change(user()).uid = 12;
  // 86,400 seconds are one day.
  stage.skip(86'400);
  spend();
  EXPECT_EQ(spent, 2) << "the next day he is asked again";
  spendGems(0, ownerless([&] { spent++; }));
  EXPECT_EQ(spent, 3) << "nothing to ask about";
}

TEST(gems, missingOnesAreExchangedAndARefusalEndsIt) {
  ServerStage stage;
  change(user()).diamond = 100;
  // For a price of 300, 200 of the 250 paid gems have to be exchanged on top of the 100 he has.
  change(user()).paygem = 250;
  int spent = 0;
  auto spend = [&](int64_t price) {
    spendGems(price, ownerless([&] { spent++; }));
    stage.wait(0.5);
    if (stage.shows("costTxt1")) stage.tap("btn_ok");
  };
  spend(300);
  ASSERT_EQ(stage.sent.size(), 1u);
  EXPECT_EQ(stage.sent[0].t, MsgType::EXPCHAGE_GEM);
  EXPECT_EQ(stage.sent[0].c["num"], Value(200));
  EXPECT_TRUE(stage.masked());
  stage.refuse();
  EXPECT_FALSE(stage.masked());
  // Enough gems arrive, but the refusal has already ended the purchase, so nothing is spent.
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 300})");
  EXPECT_EQ(spent, 0);

  change(user()).diamond = 100;
  spend(300);
  // 100 and the exchanged 200 make 300; 105 falls short of the price, so the purchase keeps
  // waiting.
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 105})");
  EXPECT_EQ(spent, 0) << "a gift is not the exchange";
  stage.receive(MsgType::ROLE_GEM_UPDATE, R"({"value": 300})");
  EXPECT_EQ(spent, 1);

  std::string opened;
  stage.client.answer(Ask::openSingleActivityView, ownerless([&](int64_t) { opened = "store"; }));
  // He now has 300 and 250 paid gems, 550 together and one too few. No exchange is sent; agreeing
  // leads to the store instead.
  spend(551);
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_EQ(opened, "store");
  EXPECT_EQ(stage.sent.size(), 2u);
}

TEST(gems, aCommandIsSentOnceThePlayerHasAgreed) {
  ServerStage stage;
  // Cancelling must neither send the command nor count as an answer for later: the question has to
  // come up again each time before btn_ok sends it.
  for (const char* key : {"", "leaveToday"}) {
    stage.sent.clear();
    confirmThenSend("Leave?", build::FAMILY_LIST(), key);
    stage.wait(0.5);
    stage.tap("btn_cancel");
    stage.wait(0.5);
    EXPECT_TRUE(stage.sent.empty());
    confirmThenSend("Leave?", build::FAMILY_LIST(), key);
    stage.wait(0.5);
    stage.tap("btn_ok");
    EXPECT_EQ(stage.sent.size(), 1u);
    stage.receive(MsgType::FAMILY_LIST);
    stage.wait(0.5);
  }
}

TEST(gems, aQuestionMayBeGivenByItsId) {
  Stage stage;
  confirmThenSend("buffAlreadyAtWork"_text, build::FAMILY_LIST());
  // The box must show the text that the id stands for, not the id itself.
  EXPECT_EQ(stage.text("MessageBox/msg"), engine().texts.get("buffAlreadyAtWork"_text));
}

TEST(request, goesToTheServerThatTheCommandConcerns) {
  ServerStage stage;
  std::string home, cross;
  // Replacing both senders shows which connection each command takes. Only WORLD_MARK_LIST moves
  // to the cross server while he is away; the family list and the chat stay at home.
  gameConn().onSend = [&](const Message& command) { home += msgName(command.t) + " "; };
  crossConn().onSend = [&](const Message& command) { cross += msgName(command.t) + " "; };
  for (bool away : {false, true}) {
    if (away) beAway();
    sendCommand(build::WORLD_MARK_LIST());
    request(build::FAMILY_LIST());
    sendCommand(build::WORLD_CHAT_INFO("hello"));
  }
  EXPECT_EQ(home, "WORLD_MARK_LIST FAMILY_LIST WORLD_CHAT_INFO FAMILY_LIST WORLD_CHAT_INFO ");
  EXPECT_EQ(cross, "WORLD_MARK_LIST ");
}

TEST(request, whatOthersHaveChangedIsAskedAnewOnce) {
  ServerStage stage;
  stage.open<window>("zzlaaa.csb").shows(build::FAMILY_FORT_LIST());
  stage.receive(MsgType::FAMILY_FORT_LIST);
  // The list is answered and the record emptied, so a question found later can only come from the
  // updates.
  stage.sent.clear();
  stage.wait(1);
  EXPECT_FALSE(stage.hasSent(MsgType::FAMILY_FORT_LIST));
  for (int i = 0; i < 3; ++i) stage.receive(MsgType::WORLD_FORTRESS_FAMILY_UPDATE, R"({"x": 600, "y": 500})");
  stage.wait(1);
  // Three updates in a row are gathered into one question instead of three.
  EXPECT_EQ(std::ranges::count(stage.sent, MsgType::FAMILY_FORT_LIST, &Message::t), 1);
}
