#pragma once

#include "city/requirements.h"
#include "city/workers/WorkerPicker.h"
#include "common/View.h"
#include "engine/ui/Button.h"

/// What a new building or the next level of one takes and brings, and the orders to build it: with workers
/// and time, or at once for gems.
class buildLevelUpLayer final : public View {
 public:
  using View::View;

  /// `row`: BUILDING row of the level to be reached. `shopId`: what the build shop sells, for a new building.
  void setBuilding(int64_t plot, const Value& row, int64_t shopId = 0);

 private:
  void init() override;
  void refresh();
  void showWorkers();
  bool isOrdered() const;
  int64_t price() const;
  void orderNow();
  void order(bool atOnce);
  void send(bool atOnce, bool endsShield = false);

  Value row_;
  int64_t plot_ = 0, shopId_ = 0;
  bool canBuildNow_ = false, canBuild_ = false, isFree_ = false;

  Button& normal_ = widget<Button>("optBtn_lvup");
  Button& instant_ = widget<Button>("optBtn_imme");
  WorkerPicker workers_{*this,
                        {.slider = "Slider_farmer",
                         .most = "maxfarmer_num",
                         .plus = "",
                         .minus = "",
                         .rounding = AmountPicker::Rounding::down},
                        [this] { showWorkers(); }};
  RequirementList needs_{*this, "nlist_1"}, costs_{*this, "nlist_2"};
};
