// What the lord has put on: the tabs of his page.
#pragma once

#include <array>

#include "lord/page/LordPlace.h"

/// Five places for book items, each of a kind of its own. `badge` hears whether one could be filled.
class equipTab final : public View {
 public:
  equipTab(Node& node, Callback<void(bool canFill)> badge) : View(node), badge_(std::move(badge)) {}

 private:
  void init() override;
  void fillEquipTab();

  Callback<void(bool)> badge_;
  LordPlaces places_{*this};
};

/// Plans of five heroes each, of which one is in force.
class heroPlanTab final : public View {
 public:
  heroPlanTab(Node& node, Callback<void(bool canFill)> badge) : View(node), badge_(std::move(badge)) {}
  /// `counts`: the content of MSG_STATISTICS, which has the plan in force.
  void setStatistics(const Value& counts);

 private:
  void init() override;
  void fillHeroPlanTab();
  void fillPlanList();
  void showPlanList(bool on);
  void choosePlan(int64_t plan);
  void setHeroes(int64_t plan, const Value& uids);

  Callback<void(bool)> badge_;
  LordPlaces places_{*this};
  int64_t shown_ = 1, active_ = 1;   // plans, from 1
  std::array<int64_t, 5> heroes_{};  // of the plan that is shown, by uid; 0 where there is none
};

/// All artifacts there are, one at a time.
class artifactTab final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showArtifact();

  size_t position_ = 0;
};
