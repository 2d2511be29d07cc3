/*
 * Takes purchases from the offer to the receipt, with a local server for the payment pages and a
 * phone whose store answers as told. An order passes through fixed steps: the game server is asked
 * whether it may be bought, the payment server opens an order, the store takes the money, and the
 * receipt is reported to the payment server. Until that report is answered, the order stays in a
 * stored list, which pending reads. The tests disturb this path with late, doubled, missing and
 * refusing answers. PayTest plays it on an iPhone, and AndroidPayTest replaces the platform, the
 * order and the page for the receipt.
 */
#include <fmt/format.h>

#include "common/userSettings.h"
#include "items/items.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "practice/Listener.h"
#include "protocol/Connection.h"
#include "tests/workUntil.h"

namespace {

/// A payment server that answers what it is told to.
struct PayTest : testing::Test {
  std::map<std::string, std::string> pages;  // by path, below /pelko-pay/
  std::vector<std::string> asked;            // path and query
  // Notes each request before it answers, so a test that sees the request in asked can't take it
  // that the reply has arrived. A path without a page gets a 503. The two containers are declared
  // first because the handler uses them.
  Listener server{[this](const Listener::Request& request) -> Listener::Reply {
    const std::string path = request.path.substr(std::string_view("/pelko-pay/").size());
    std::string all = path;
    for (const auto& [key, value] : request.query) all += " " + key + "=" + value;
    asked.push_back(all);
    const auto page = pages.find(path);
    return page == pages.end() ? Listener::Reply{503} : Listener::Reply{.body = page->second};
  }};
  // Comes after the server because its settings need the port.
  Stage stage{{.accountServerUrl = fmt::format("http://127.0.0.1:{}", server.port())}};
  Phone& phone = stage.client.phone;

  // The gid has an ampersand on purpose: it travels in addresses, where a bare one would end the
  // value.
  PayTest() {
    phone.targetPlatform = Platform::iphone;
    answerWithPayments();
    stage.receive(MsgType::RECHARGE, R"({"list": [{"id": 3, "gid": "gems&3", "rmb": "$1", "kxgold": 60}]})");
    pages["kxCommonorder"] = R"({"orderId": "7-1", "payMode": 1, "itemId": "gems&3", "id": 3})";
    pages["apple/buyverify"] = R"({"rs": 1})";
  }
  template <class Done>
  void until(Done done) {
    // The network answers in its own time, so the tests work until something holds instead of
    // waiting a set while.
    workUntil(stage, server, std::move(done));
  }
  // Plays the first step: the request for offer 3 must go out, and the empty answer is the leave
  // to open the order.
  void buy() {
    buyOffer(3);
    EXPECT_EQ(stage.lastSent(MsgType::RECHARGE_CHECK), R"({"rid":3})");
    stage.receive(MsgType::RECHARGE_CHECK);
  }
  bool hasAsked(std::string_view path) const {
    return std::ranges::any_of(asked, [&](const std::string& one) { return one.starts_with(path); });
  }
  std::string pending() const { return stage.client.settings.getPayOrderList(); }
};

TEST_F(PayTest, aReceiptIsReportedUntilItIsAnswered) {
  phone.answers["requestPayment"] = R"({"success": true, "receipt": "a&b=c"})";
  // An answer that doesn't settle the order. It has to stay in the list to be reported again.
  pages["apple/buyverify"] = "busy";
  buy();
  until([&] { return hasAsked("apple/buyverify"); });
  // The server reads the receipt as the store gave it, so its & and = were escaped on the way.
  EXPECT_EQ(asked.back(), "apple/buyverify orderId=7-1 receipt=a&b=c");
  EXPECT_NE(pending(), "");

  // Gives the busy answer time to arrive before the notes are cleared and the page is changed.
  stage.wait(0.2);
  asked.clear();
  pages["apple/buyverify"] = R"({"rs": 1})";
  // Long enough for the next try. Exactly one more request is expected, after which the list is
  // empty.
  stage.wait(20);
  until([&] { return pending().empty(); });
  EXPECT_EQ(asked.size(), 1u);
}

TEST_F(PayTest, twoOrdersKeepTheirReceipts) {
  // Without a prepared answer the call stays open, and the test can answer it when it likes.
  phone.answers.erase("requestPayment");  // the store takes its time
  buy();
  until([&] { return !phone.calls.empty() && phone.calls.back().method == "requestPayment"; });
  // A copy, because the second purchase adds to the calls and back() will then be another one.
  const Phone::Call first = phone.calls.back();
  pages["kxCommonorder"] = R"({"orderId": "7-2", "payMode": 1, "itemId": "gems&3", "id": 3})";
  stage.wait(31);  // the wait mask gives up
  buy();
  until([&] { return phone.calls.size() == 4; });
  // Order 7-2 is the current one by now. The receipt must go to 7-1, for which this call was made.
  first.answer(R"({"success": true, "receipt": "late"})");
  until([&] { return hasAsked("apple/buyverify"); });
  EXPECT_EQ(asked.back(), "apple/buyverify orderId=7-1 receipt=late");
}

TEST_F(PayTest, whatIsPaidWhileTheGameBeginsAnewIsReported) {
  phone.answers.erase("requestPayment");
  buy();
  until([&] { return !phone.calls.empty() && phone.calls.back().method == "requestPayment"; });
  // Takes away what is on the overlay and sets up the payments once more. The open call of the
  // store belongs to the time before, and its answer still has to find order 7-1.
  stage.engine.overlay().removeChildren();  // as a run ends
  answerWithPayments();
  phone.calls.back().answer(R"({"success": true, "receipt": "late"})");
  until([&] { return hasAsked("apple/buyverify"); });
  EXPECT_EQ(asked.back(), "apple/buyverify orderId=7-1 receipt=late");
}

TEST_F(PayTest, anAnswerThatComesTwiceOpensOneOrder) {
  phone.answers["requestPayment"] = R"({"success": true, "receipt": "r"})";
  buy();
  stage.receive(MsgType::RECHARGE_CHECK);
  until([&] { return hasAsked("apple/buyverify"); });
  // The first doubled answer came while the order was being opened, and this one comes after it
  // was paid. Neither may open another.
  stage.receive(MsgType::RECHARGE_CHECK);
  stage.wait(1);
  EXPECT_EQ(std::ranges::count_if(asked, [](auto& one) { return one.starts_with("kxCommonorder"); }), 1);
}

TEST_F(PayTest, nothingIsReportedOfWhatWasNotPaid) {
  phone.answers["requestPayment"] = R"({"success": false})";
  buy();
  until([&] { return stage.shows("tip"); });
  // A report would go out within this second, so its absence means something.
  stage.wait(1);
  EXPECT_FALSE(hasAsked("apple/buyverify"));
  EXPECT_EQ(pending(), "");
}

TEST_F(PayTest, someEditionsHaveOtherWaysToPay) {
  // With this id stored, a view with the ways to pay comes before the store.
  stage.client.store.set("wechatAppId", std::string("wx1"));
  buy();
  stage.wait(0.5);
  stage.shot("payView");
  stage.tap("payView/wechatBtn");
  // Stops the test here if there is no call, since back() of an empty list is undefined.
  ASSERT_FALSE(phone.calls.empty());
  EXPECT_NE(toJson(phone.calls.back().arguments[0]).find("/pelko-pay/weixin/unifiedorder?"),
            std::string::npos);
  // The arrival of the paid gems closes the view, whichever way was used.
  stage.receive(MsgType::ROLE_PAYGEM_UPDATE, R"({"value": 60, "process": 12})");
  EXPECT_FALSE(stage.shows("payView"));
}

TEST_F(PayTest, aFewOffersAreAtHand) {
  openPayShop();
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("payShopView/Button_1"));  // isn't sold
  // The shop takes the same first step as buyOffer and asks the server about offer 3.
  stage.tap("payShopView/Button_3/bHall");
  EXPECT_EQ(stage.lastSent(MsgType::RECHARGE_CHECK), R"({"rid":3})");
}

// The constructor of PayTest runs first, so the values set here replace its platform and its order
// page. The page for the receipt answers in plain words and not in JSON.
struct AndroidPayTest : PayTest {
  AndroidPayTest() {
    phone.targetPlatform = Platform::android;
    pages["kxCommonorder"] =
        R"({"orderId": "7-1", "payMode": 9, "id": 3, "goodsID": 5, "goodsAmount": 1, "appOrder": "A1"})";
    pages["google/result"] = "success";
  }
  /// Purchases that the store was asked for.
  std::vector<Phone::Call> purchases() const {
    std::vector<Phone::Call> found;
    for (const Phone::Call& call : phone.calls)
      if (call.method == "OOo") found.push_back(call);
    return found;
  }
  static constexpr const char* paid = R"({"purchaseToken": "t/1", "cpid": "c", "productId": "p"})";
};

TEST_F(AndroidPayTest, aSilentStoreIsAskedOnceMoreForTheSameOrder) {
  buy();
  until([&] { return purchases().size() == 1; });
  // After some forty seconds without a word the server is told of the delay. The record names
  // appOrder A1 and goodsID 5, and its token is empty because nothing has been paid.
  stage.wait(41);
  EXPECT_EQ(stage.lastSent(MsgType::GOOGLE_PAY_DELAY_RECORD),
            R"({"type":1,"orderId":"A1","payId":5,"token":""})");
  stage.wait(120);
  const auto calls = purchases();
  // Two calls after 161 seconds: the store is asked again once and not over and over. Equal
  // arguments show that it is the same order, so the player can't be charged for two.
  ASSERT_EQ(calls.size(), 2u);
  EXPECT_EQ(calls[0].arguments, calls[1].arguments);

  // One is paid: the other one's end cancels nothing.
  calls[0].answer(paid);
  // The second call ends as cancelled after the first was paid. Telling the server to cancel now
  // would take back a paid order.
  calls[1].answer("20000");
  until([&] { return pending().empty(); });
  EXPECT_FALSE(stage.hasSent(MsgType::RECHARGE_CANCEL));
  // The 13 characters are the length of google/result.
  EXPECT_EQ(asked.back().substr(0, 13), "google/result");
}

TEST_F(AndroidPayTest, aCancelledPurchaseIsToldToTheServer) {
  // This answer in place of a purchase means that the player gave up. The server hears of it and
  // no receipt is reported.
  phone.answers["OOo"] = "20000";
  buy();
  until([&] { return stage.hasSent(MsgType::RECHARGE_CANCEL); });
  until([&] { return stage.shows("MessageBox"); });
  EXPECT_FALSE(hasAsked("google/result"));
}

TEST_F(AndroidPayTest, aPurchaseThatIsRefusedIsReportedOnce) {
  pages["google/result"] = "fail";
  phone.answers["OOo"] = paid;
  buy();
  until([&] { return hasAsked("google/result"); });
  // A clear refusal settles the order as much as a success does, so it leaves the list. An unclear
  // answer would keep it there.
  until([&] { return pending().empty(); });
}

TEST_F(AndroidPayTest, theStoreKnowsThePrices) {
  // The store sends a list of strings that are JSON themselves. GoodsID is matched with the gid
  // and not with the id, so the price goes to offer 1: 650 hundredths become 6.5. Offer 2 has no
  // match and keeps its text.
  phone.answers["OOOoO"] = R"(["{\"GoodsID\": 3, \"ShownMoney\": 650}"])";
  stage.receive(MsgType::RECHARGE,
                R"({"list": [{"id": 1, "gid": "3", "rmb": "old"}, {"id": 2, "gid": "4", "rmb": "kept"}]})");
  stage.receive(MsgType::ROLE_INFO, "{}");
  stage.client.poll();
  EXPECT_EQ(paymentState().recharge[1]->rmb, "￥6.5");
  EXPECT_EQ(paymentState().recharge[2]->rmb, "kept");
}

}  // namespace
