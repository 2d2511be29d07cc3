#pragma once

#include "protocol/Value.h"

/// Offers, month cards, pushed gifts and red packets.
struct PaymentState {
  int64_t monthType = 0;
  int64_t hongBao_State = 1, hongBao_openState = 0;
};
