#pragma once

#include "model/records/buildings.h"

/// What is going on at a plot: it is built, or the building works.
struct PlotWork {
  int64_t state = BUILD_STATE_NORMAL;  // a BuildingStateKey
  Deadline until;
  double whole = 0;  // seconds that it takes in all; 0 where nobody tells
  double free = 0;   // with so few seconds left it may be finished for nothing

  double left() const { return double(until.left()) / 1000; }
};
PlotWork workOn(int64_t plot);

/// The player sends for what the building has produced, or has got it.
void collect(int64_t plot);
