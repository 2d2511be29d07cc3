#pragma once

#include <deque>
#include <map>
#include <vector>

#include "city/CityPart.h"
#include "city/soldierMoudle.h"

/// Soldiers at their ease in the city, and the guards on their round.
class CityCrowds final : public CityPart {
 public:
  using CityPart::CityPart;

  /// A soldier comes out of the building where he was trained and joins his kind.
  void addTrainedSoldier(int64_t plot, int64_t soldierId);
  /// The crowds appear anew, one kind after the other.
  void showSoldierCrowds();
  void checkShowGuards();

  void onHide() override;
  void onShow() override { checkShowGuards(); }

 private:
  void init() override;
  void showNextSoldierCrowd();
  Vec2 placeOf(int64_t kind) const;
  Vec2 placeIn(int64_t kind) const;
  soldierMoudle& add(const Value& def, Vec2 at);
  std::vector<int64_t> guards() const;
  void walkRound(soldierMoudle& guard);

  std::map<int64_t, std::deque<soldierMoudle*>> crowdQueues_;  // by kind, the oldest first
  std::deque<std::pair<int64_t, int64_t>> pendingSoldiers_;    // who are still to appear, and how many
  Timer next_;

  std::vector<soldierMoudle*> guardWalkers_;
  std::vector<Vec2> round_;
  bool guardsWalk_ = false;  // they were seen setting out
  int64_t roundStart_ = 0;   // where they are met later
};
