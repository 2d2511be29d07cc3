/*
 * Builds the addresses that the payment code requests and reads one value back out of them;
 * nothing is sent here. Each builder gives a path and its pairs to payUrl, which joins them to the
 * server's base address. purchaseToken looks for a key that googleResult writes, so both must keep
 * the same name for it.
 */
#include "items/payUrls.h"

#include <initializer_list>
#include <utility>

#include "common/Client.h"
#include "engine/net/url.h"
#include "model/PlayerData.h"

namespace {

using Query = std::initializer_list<std::pair<std::string_view, Value>>;

// The exchange yields '?' once and '&' from then on, so the pairs a=1 and b=2 give ?a=1&b=2. Only
// values are escaped; a path or key must already be fit for a URL.
std::string payUrl(std::string_view path, Query query) {
  std::string url = client().store.text("payServerUrl", client().options.accountServerUrl);
  url.append("/pelko-pay/").append(path);
  char separator = '?';
  for (const auto& [key, value] : query)
    url.append({std::exchange(separator, '&')}).append(key).append("=").append(urlEncode(value.toText()));
  return url;
}

}  // namespace

namespace payUrls {

std::string order(int64_t payMode, const rechargeData& offer) {
  const PlayerData& u = user();
  switch (payMode) {
    case PAY_MODE_APPLE:
      return payUrl("appstore", {{"source", u.source},
                                 {"sid", u.sid},
                                 {"uid", u.uid},
                                 {"itemId", offer.gid},
                                 {"id", offer.id},
                                 {"bid", payMode}});
    case PAY_MODE_ALIPAY:
    case PAY_MODE_WECHAT:
      return payUrl(
          payMode == PAY_MODE_ALIPAY ? "alipay" : "weixin/unifiedorder",
          {{"source", u.source}, {"sid", u.sid}, {"uid", u.uid}, {"itemId", offer.gid}, {"id", offer.id}});
    case PAY_MODE_COMMON_ORDER:
    // Both modes share one path and differ in the mode value alone. A phone without a regiontype
    // sends kxtype 0.
    case PAY_MODE_COMMON_ORDER_REGION: {
      const std::string region = client().phone.getMetaData("regiontype");
      return payUrl("kxCommonorder", {{"source", u.source},
                                      {"sid", u.sid},
                                      {"uid", u.uid},
                                      {"itemId", offer.gid},
                                      {"id", offer.id},
                                      {"mode", payMode},
                                      {"kxtype", region.empty() ? "0" : region}});
    }
  }
  return "";
}

std::string alipay(const payOrder& order) { return payUrl("alipayto", {{"orderId", order.orderId}}); }

std::string wechat(const payOrder& order) {
  return payUrl("weixin/pay", {{"orderId", order.orderId}, {"appid", client().store.text("wechatAppId")}});
}

std::string appleReceipt(const payOrder& order, std::string_view receipt) {
  return payUrl("apple/buyverify", {{"orderId", order.orderId}, {"receipt", receipt}});
}

std::string googleResult(const Value& purchase) {
  return payUrl("google/result", {{"purchaseToken", purchase["purchaseToken"]},
                                  {"cpid", purchase["cpid"]},
                                  {"productId", purchase["productId"]},
                                  {"token", purchase["token"]},
                                  {"packageName", purchase["packageName"]}});
}

// Returns an empty text if the key is absent, which is how payMgr::reported tells an Apple receipt
// from a Google result. If the token is the last pair, find gives npos and substr takes all that
// is left. For example, purchaseToken=a%2Fb&cpid=7 gives a/b.
std::string purchaseToken(std::string_view url) {
  constexpr std::string_view key = "purchaseToken=";
  const size_t at = url.find(key);
  if (at == url.npos) return "";
  const std::string_view rest = url.substr(at + key.size());
  return urlDecode(rest.substr(0, rest.find('&')));
}

}  // namespace payUrls
