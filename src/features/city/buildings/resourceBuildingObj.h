#pragma once

#include "city/buildings/buildingObj.h"

/// A farm, lumber camp or quarry. After a while it offers what it has produced.
class resourceBuildingObj final : public buildingObj {
 public:
  using buildingObj::buildingObj;

  bool isResBuilding() const override { return true; }
  void refresh() override;

  /// After a while, unless there is a job; a wait that runs begins anew.
  void showGainBtn() override;
  /// Ends the wait; a button that shows stays.
  void hideGainBtn() override;
  void collectResource(Callback<void()> done) override;
  /// A ring around the button: the store is full.
  void setFullCircleVisible(bool on) override;
  void collectBeforeUpgrade() override;
  void playHarvestEffect() override;

 private:
  struct Kind;

  void init() override;
  void harvest();
  const Kind& kind() const;

  Timer wait_;
};
