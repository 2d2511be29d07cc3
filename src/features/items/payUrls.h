// Requests to the payment server. They hold receipts and tokens, so they never go into a log line.
#pragma once

#include <string>
#include <string_view>

#include "model/records/payments.h"

namespace payUrls {

/// Opens an order for an offer; empty for a way to pay that nobody knows.
std::string order(int64_t payMode, const rechargeData& offer);
/// Where other apps of the phone pay an order.
std::string alipay(const payOrder& order);
std::string wechat(const payOrder& order);
/// What the stores say once the player has paid. Each may be sent again until it is answered.
std::string appleReceipt(const payOrder& order, std::string_view receipt);
std::string googleResult(const Value& purchase);
/// The token that such a result carries.
std::string purchaseToken(std::string_view googleResult);

}  // namespace payUrls

/// Lets the player choose between the ways to pay, for what he has asked to buy.
void openPayMethods();
