/*
 * Reports moments of play to the phone's own side through `Phone::call`, and turns the store's
 * replies into plain results. Most reports go out and are forgotten, while a store request passes
 * a callback whose text is parsed as JSON before the caller's `done` hears of it. The rest handles
 * the player's return, the back key and a delayed restart.
 */
#include "common/phone/phoneCalls.h"

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/winMgr.h"
#include "model/Journey.h"
#include "protocol/build.h"

// On other phones the call is not even recorded, and the result is empty.
static std::string callApple(std::string_view method, Value arguments) {
  Phone& phone = client().phone;
  return phone.isApple() ? phone.call({std::string(method), "", {std::move(arguments)}, {}}) : "";
}

void sdkAnalyticsInit() { callApple("umnengInit", Value::table({{"url", ""}})); }
void sdkOnRegister(const Value& account) { callApple("onRegister", Value::table({{"account", account}})); }
void sdkOnLogin(const Value& account) { callApple("onLogin", Value::table({{"account", account}})); }

void sdkOnCreateRole(const Value& name) {
  if (client().phone.isApple())
    callApple("onCreateRole", Value::table({{"name", name}}));
  else
    client().sdk.reportEvent(name.toText());
}

void sdkOnPay(const Value& account, const Value& orderId, const Value& amount, const Value& currencyType,
              const Value& payType) {
  callApple("onPay", Value::table({{"account", account},
                                   {"orderId", orderId},
                                   {"amount", amount},
                                   {"currencyType", currencyType},
                                   {"payType", payType}}));
}

std::string getIdfa() {
  const std::string answer = callApple("getIDFA", Value::table({{"url", "1"}}));
  return answer.empty() ? "NAN" : answer;
}

// Unlike `callApple`, this doesn't check the platform, so that a desktop's scripted answers get
// through. Where no answer comes, `done` never runs.
static void callStore(const char* method, const std::string& productId, Owned<void(const Value&)> done) {
  client().phone.call(
      {method, "", {productId, 1}, ownerless([done](const std::string& text) { done(parseJson(text)); })});
}

void requestProducts(const std::string& productId, Owned<void(bool)> done) {
  constexpr int64_t success = 1000;
  callStore("requestProducts", productId,
            ownerless([done](const Value& answer) { done(answer["code"].toInt() == success); }));
}

void requestPayment(const std::string& productId, Owned<void(bool, const std::string&)> done) {
  callStore("requestPayment", productId, ownerless([done](const Value& answer) {
              done(answer["success"].toBool(), answer["receipt"].toText());
            }));
}

void restartAppLater() {
  engine().timers.after(2.2, [] { client().sdk.restartApp(); });
}

void onShareReturn() {
  // The id is taken out and 0 left in its place, so a second return doesn't report the same share
  // again.
  if (const int64_t promotion = std::exchange(client().phone.sharePromotionId, 0))
    sendCommand(build::POPULARIZE_SKIP_TIME(promotion, 1));
}

void askExitGame() {
  constexpr std::string_view help = "webHelpView";
  if (winMgr::getWindow(help)) return winMgr::removeWindowByName(help);
  // The key does nothing while a box is open, so that questions don't pile up.
  if (MessageBox::isAnyOpen()) return;
  confirmThen("askLeaveGame"_text, [] {
    // Apple's phones let no app end itself.
    if (!client().phone.isApple()) client().leave(false);
  });
}
