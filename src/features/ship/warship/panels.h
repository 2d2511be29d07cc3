// What the window of the warships shows of a type, each on a part of its layout.
#pragma once

#include "common/blocks/RequirementList.h"
#include "rules/ships.h"

/// What a new ship takes, and the order to build it.
class BuildPanel final : public View {
 public:
  using View::View;
  void show(int64_t type);

 private:
  void init() override;
  void build();

  int64_t type_ = 0, timber_ = 0;
  bool hasTimber_ = false;
  RequirementList costs_{*this, "list_cost"};
};

/// Ammunition, what a refill costs, and the order for it.
class AmmunitionPanel final : public View {
 public:
  using View::View;
  void show(const Ship& ship);

 private:
  void init() override;
  void showCost();

  Ship ship_;
  bool payWithItem_ = false;
  TextId whyNot_;  // no refill
};
