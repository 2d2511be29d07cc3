#pragma once

#include <string>
#include <vector>

#include "common/blocks/ClaimButton.h"

/// A reward at a step of the way. A tap claims it, or shows what is in it.
struct Chest {
  std::string caption;  // what it takes
  ClaimState state = ClaimState::locked;
  Value items;  // [[9001, 500], [9008, 10]]
  Message claim;
};

/// Chests along a bar, as far apart as there are steps. The layout includes "chestBar".
///
///   ChestBar(*this).show(chests, stepsReached(points, goals));
class ChestBar {
 public:
  explicit ChestBar(View& panel) : panel_(panel) {}

  /// `reached`: the part of the bar that is full.
  void show(const std::vector<Chest>& chests, double reached);

 private:
  View& panel_;
};

/// How much of such a bar a value fills: the steps are equally long there, whatever lies between the goals.
double stepsReached(double value, const std::vector<double>& goals);
