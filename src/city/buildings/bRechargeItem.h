#pragma once

#include "common/View.h"
#include "model/records/payments.h"

struct rechargeData;

/// A gem pack that the player can buy.
class bRechargeItem final : public View {
 public:
  using View::View;

  void initWithData(const rechargeData& pack);
};
