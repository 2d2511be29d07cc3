#pragma once

#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "model/time.h"
#include "protocol/Value.h"

struct monthWeekData;
struct popularizeItemData;
struct rechargeData;

/// Offers, month cards, pushed gifts and red packets.
struct PaymentState {
  ById<rechargeData> recharge;
  std::vector<std::shared_ptr<const monthWeekData>> monthWeekInfos;
  int64_t monthType = 0;
  ById<popularizeItemData> popularizeData;

  // Buttons of offers that end.
  Deadline limitGiftBtnPush, limitTimeGiftBtnPush;
  Value limitTimeGiftBtnRead;

  int64_t hongBao_openState = 0;  // 1 while packets rain
  int64_t hongBao_State = 1;      // 1: the next rain is shown
  int64_t hongBao_ID = 0;
  int64_t hongBao_nums = 0;  // gems of the last rain
  std::string hongBao_name, hongBao_union;
};
const PaymentState& paymentState();

/// What the phone's store asks for an offer.
void setStorePrice(int64_t offer, const std::string& price);
/// They fall no more, unless the server says so anew.
void forgetHongBao();
/// Whether the next rain of red packets is shown without asking.
void showNextHongBao(bool on);
