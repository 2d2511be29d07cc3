#pragma once

#include "common/effects/mAnimation.h"

enum FarmerJob {
  FARMER_JOB_FOOD = 1,
  FARMER_JOB_WOOD,
  FARMER_JOB_STONE,
  FARMER_JOB_FREE = 5,
  FARMER_JOB_WORK
};

/// A worker on the city's ground: a man or a woman, as it happens.
class farmerMoudle final : public mAnimation {
 public:
  farmerMoudle();

  int64_t workToftId = -1;  // the plot that he works for
  Vec2 homePoint;           // where he waits, or strolls around
  FarmerJob farmerJob = FARMER_JOB_WORK;
  int woodPointId = 0;  // of a woodcutter: whose tree he fells, 1 to 4

  void moveTo(Vec2 target, Callback<void()> onArrive = {}, std::string_view action = ACTION_MOVE) override;
  /// He stops at once, goes home and hides, free to be taken again.
  void resetFarmer();
};
