// What activities sell for money.
#pragma once

#include <cstdint>
#include <string>

#include "common/View.h"
#include "model/state/payments.h"

/// The button that buys an offer of paymentState().recharge, with its price. It rests while the offer is not
/// there yet, and once there is none any more. For fillings: prices may come later than what they are for.
///
///   showOffer(row, "Button_get", pack.rid, pack.value < pack.limit);
void showOffer(View& view, std::string_view button, int64_t offerId, bool isForSale = true);

/// What an offer takes off the price, "30%", by lists like "7,30;301,50"; empty where it says nothing of it.
std::string discountOf(const Value& clientShow, int64_t offerId);
