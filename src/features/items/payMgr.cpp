// Money for gems: the game server allows it, the payment server opens an order, the phone's store takes the
// money, and the payment server hears of it until it has answered. Only the game server gives what was paid
// for.
#include <map>

#include "common/AtStart.h"
#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/phone/phoneCalls.h"
#include "common/request.h"
#include "common/userSettings.h"
#include "items/items.h"
#include "items/payUrls.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// An order, from its opening to the end of its last answer.
struct Purchase {
  payOrder order;
  Value reply;  // of the payment server
  bool isPaid = false;
};
using PurchasePtr = std::shared_ptr<Purchase>;

/// Its node hangs above all scenes and ends with the run.
class payMgr final : public View {
 public:
  using View::View;

  /// That of the present run. The store answers when the player is done there, and the game may have begun
  /// anew meanwhile.
  static Weak<payMgr> present();

 private:
  void init() override;
  void buy(int64_t offerId);
  void pay(int64_t payMode);
  void opened(const Value& reply);
  void payByOrderMode(const PurchasePtr& purchase);
  void payApple(const PurchasePtr& purchase);

  void appleAnswered(const PurchasePtr& purchase, bool paid, const std::string& receipt);

  void startStorePurchase(const PurchasePtr& purchase);
  void storeAnswered(const PurchasePtr& purchase, const std::string& answer);
  void askSilentStoreAgain();

  // ---- what the payment server has not answered yet; kept over restarts
  std::vector<std::string> unreported() const;
  void keep(const std::vector<std::string>& urls);
  void report(const std::string& url);
  void reportAll();
  void reported(const std::string& url, const HttpReply& reply);

  void loadProducts(int tries);
  /// False if the store has no price yet for something that it sells.
  bool applyProductPrices() const;

  std::shared_ptr<const rechargeData> offer_;
  std::vector<Value> products_;  // of the phone's store
  HttpRequest ordering_;
  WaitToken waiting_;                             // for the payment server or the store
  std::map<std::string, HttpRequest> reporting_;  // by url
  PurchasePtr silent_;                            // the store has not answered it yet
  double silentSince_ = 0;
};

Weak<payMgr> payMgr::present() { return viewAt<payMgr>(engine().overlay().find("payMgr")); }

void payMgr::init() {
  node().setName("payMgr");
  client().answer(Ask::pay, own([this](int64_t mode) {
                    // Editions for countries with other ways to pay let the player choose.
                    const bool hasChoice =
                        client().phone.isApple() && !client().store.text("wechatAppId").empty();
                    if (hasChoice && mode == PAY_MODE_COMMON_ORDER)
                      openPayMethods();
                    else
                      pay(mode);
                  }));
  client().answer(Ask::initStoreProducts, own([this] { loadProducts(3); }));
  client().answer(Ask::closePayView, [] { winMgr::removeWindowByName("payView"); });
  onEvent(News::buyOffer, [this](int64_t id) { buy(id); });
  every(20, [this](double, bool) { reportAll(); });
  every(10, [this](double, bool) { askSilentStoreAgain(); });
}

// ---------------------------------------------------------------- the order

/// The answer asks for `pay`.
void payMgr::buy(int64_t offerId) {
  const auto offer = paymentState().recharge[offerId];
  if (!offer) return;
  offer_ = offer;
  request(build::RECHARGE_CHECK(offerId));
}

void payMgr::pay(int64_t payMode) {
  if (!offer_) return;
  const std::string url = payUrls::order(payMode, *offer_);
  // The game server's answer, which may come again, is good for one order.
  if (payMode == PAY_MODE_COMMON_ORDER || payMode == PAY_MODE_COMMON_ORDER_REGION) offer_ = nullptr;
  if (payMode == PAY_MODE_ALIPAY || payMode == PAY_MODE_WECHAT) {
    if (client().phone.isApple()) client().phone.openStore(url);
    return;
  }
  waiting_ = showWaitMask();
  ordering_ = me::httpGetJson(url, own([this](const Value& reply) { opened(reply); }), own([this] {
                                waiting_ = nullptr;
                                showTip("purchaseFailed"_text);
                              }));
}

void payMgr::opened(const Value& reply) {
  waiting_ = nullptr;
  const auto purchase = std::make_shared<Purchase>(Purchase{payOrder{reply}, reply});
  if (purchase->order.orderId.empty() && reply["appOrder"].toText().empty())
    return showTip("purchaseFailed"_text);  // nobody could say later what was paid for
  if (purchase->order.payMode != PAY_MODE_APPLE || client().phone.isAndroid())
    return payByOrderMode(purchase);
  showTip("askingStore"_text);
  waiting_ = showWaitMask();
  requestProducts(purchase->order.itemId, own([this, purchase](bool found) {
                    waiting_ = nullptr;
                    found ? payByOrderMode(purchase) : showTip("storeSellsNothingNow"_text);
                  }));
}

void payMgr::payByOrderMode(const PurchasePtr& purchase) {
  const Phone& phone = client().phone;
  const auto openApp = [&](const char* method, const std::string& url) {
    if (phone.isApple()) client().phone.call({method, "", {Value::table({{"url", url}})}, {}});
  };
  switch (purchase->order.payMode) {
    case PAY_MODE_APPLE:
      return phone.isAndroid() ? void() : payApple(purchase);
    case PAY_MODE_ALIPAY:
      return openApp("alipayOrder", payUrls::alipay(purchase->order));
    case PAY_MODE_WECHAT:
      return openApp("wxpayOrder", payUrls::wechat(purchase->order));
    case PAY_MODE_COMMON_ORDER:
    case PAY_MODE_COMMON_ORDER_REGION:
      silent_ = purchase;
      silentSince_ = engine().now();
      return startStorePurchase(purchase);
  }
}

// ---------------------------------------------------------------- Apple's store

void payMgr::payApple(const PurchasePtr& purchase) {
  waiting_ = showWaitMask();
  requestPayment(purchase->order.itemId, ownerless([purchase](bool paid, const std::string& receipt) {
                   if (const auto now = present()) now->appleAnswered(purchase, paid, receipt);
                 }));
}

void payMgr::appleAnswered(const PurchasePtr& purchase, bool paid, const std::string& receipt) {
  waiting_ = nullptr;
  if (!paid) return showTip("purchaseFailed"_text);
  report(payUrls::appleReceipt(purchase->order, receipt));
}

// ---------------------------------------------------------------- Android's store

/// What the store wants to know, besides what it has said about the product itself.
static Value storeOrder(const Value& reply, const Value& product) {
  Value order = product ? product.copy() : Value::table();
  order.set("GoodsID", reply["goodsID"].toNumber());
  order.set("GoodsAmount", reply["goodsAmount"].toNumber());
  for (const auto& [key, from] :
       std::initializer_list<std::pair<const char*, const char*>>{{"AppReqTime", "appReqTime"},
                                                                  {"AppOrder", "appOrder"},
                                                                  {"AppOrderSign", "appOrderSign"},
                                                                  {"AppExtendData", "appExtendData"},
                                                                  {"PayChannelPattern", "payChannelPattern"},
                                                                  {"NotifyUrl", "notifyUrl"}})
    order.set(key, reply[from]);
  order.set("UserUid", user().uid);
  return order;
}

static void tellOfDelay(const Value& reply, int64_t type, const std::string& token) {
  sendCommand(build::GOOGLE_PAY_DELAY_RECORD(type, reply["appOrder"], reply["goodsID"], token));
}

void payMgr::startStorePurchase(const PurchasePtr& purchase) {
  Value product;
  for (const Value& one : products_)
    if (one["GoodsID"].number() && one["GoodsID"].number() == purchase->reply["goodsID"].number())
      product = one;
  const Value order = storeOrder(purchase->reply, product);
  client().sdk.startPurchase(toJson(order), ownerless([purchase](const std::string& answer) {
                               if (const auto now = present()) now->storeAnswered(purchase, answer);
                             }));
}

void payMgr::storeAnswered(const PurchasePtr& purchase, const std::string& answer) {
  constexpr double cancelled = 20000;
  if (silent_ == purchase) silent_ = nullptr;
  if (Value(answer).number() == cancelled) {
    // Of an order that was asked for twice, the other one may have been paid.
    if (purchase->isPaid) return;
    sendCommand(build::RECHARGE_CANCEL());
    return void(after(0, [] { showOkBox("purchaseCancelled"_text); }));
  }
  tellOfDelay(purchase->reply, 2, answer);
  const Value paid = parseJson(answer);
  if (paid.kind() != Value::Kind::table) return;
  purchase->isPaid = true;
  report(payUrls::googleResult(paid));
}

/// Once more, for the same order: the store then says what has become of it.
void payMgr::askSilentStoreAgain() {
  constexpr double patience = 30;
  if (!silent_ || engine().now() - silentSince_ <= patience) return;
  const PurchasePtr purchase = std::exchange(silent_, nullptr);
  tellOfDelay(purchase->reply, 1, "");
  startStorePurchase(purchase);
}

// ---------------------------------------------------------------- what was paid

std::vector<std::string> payMgr::unreported() const {
  const std::string all = client().settings.getPayOrderList();
  std::vector<std::string> urls;
  for (const std::string_view url : me::splitStr(all, '\n')) urls.emplace_back(url);
  return urls;
}

void payMgr::keep(const std::vector<std::string>& urls) {
  std::string all;
  for (const std::string& url : urls) all += (all.empty() ? "" : "\n") + url;
  client().settings.setPayOrderList(all);
}

void payMgr::report(const std::string& url) {
  auto urls = unreported();
  if (std::ranges::find(urls, url) == urls.end()) {
    urls.push_back(url);
    keep(urls);
  }
  if (!reporting_.contains(url))
    reporting_[url] =
        engine().http.get(url, own([this, url](const HttpReply& reply) { reported(url, reply); }));
}

void payMgr::reportAll() {
  for (const std::string& url : unreported()) report(url);
}

/// Without an answer it is reported again later.
void payMgr::reported(const std::string& url, const HttpReply& reply) {
  reporting_.erase(url);
  if (!reply) return;
  const std::string token = payUrls::purchaseToken(url);
  const Value result = parseJson(reply.body)["rs"];
  const bool isAccepted = token.empty() ? result.number() == 1 : reply.body == "success";
  const bool isPage = reply.body.starts_with('<');  // of a network that wants a sign-in; no answer
  const bool isRefused = token.empty() ? result.number() == 0 : !isAccepted && !isPage;
  if (!isAccepted && !isRefused) return;
  auto urls = unreported();
  std::erase(urls, url);
  keep(urls);
  if (isRefused) return void(showOkBox("paymentUnconfirmed"_text));
  // The game server says when it has arrived.
  token.empty() ? showTip("purchaseSuccessful"_text) : client().sdk.consumePurchase(token);
}

// ---------------------------------------------------------------- prices of Android's store

void payMgr::loadProducts(int tries) {
  client().sdk.queryProducts(own([this, tries](const std::string& answer) {
    constexpr double pause = 5;
    const bool isError = Value(answer).toNumber() > 0;
    const Value list = isError ? Value() : parseJson(answer);
    if (list.kind() == Value::Kind::list) {
      products_.clear();
      for (const Value& product : list.items()) products_.push_back(parseJson(product.text()));
    }
    if ((isError || !applyProductPrices()) && tries > 1)
      after(pause, [this, tries] { loadProducts(tries - 1); });
  }));
}

bool payMgr::applyProductPrices() const {
  const bool isRegional = client().phone.getMetaData("regiontype") == "1";
  for (const auto& [id, offer] : paymentState().recharge)
    for (const Value& product : products_) {
      const auto number = product[isRegional ? "ProductID" : "GoodsID"].number();
      if (!number || number != Value(offer->gid).number()) continue;
      const Value& price = product[isRegional ? "OSPayPrice" : "ShownMoney"];
      if (price.toText().empty()) return false;
      setStorePrice(id, isRegional ? price.toText() : "￥" + Value(price.toNumber() / 100).toText());
    }
  return true;
}

}  // namespace

void answerWithPayments() { viewOn<payMgr>(engine().overlay().make<Node>()); }
void buyOffer(int64_t id) { client().events.post(News::buyOffer, id); }

static const AtStart payments(answerWithPayments);
