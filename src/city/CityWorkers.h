#pragma once

#include <set>
#include <vector>

#include "city/CityPart.h"
#include "city/farmerMoudle.h"

/// The workers: those who plant, mine and chop around the city, and a pool from which buildings and resource
/// spots take theirs. Also the order in which things on the ground cover each other.
class CityWorkers final : public CityPart {
 public:
  using CityPart::CityPart;

  void showPeasantPlant();
  void showMinerWork();
  void showWoodWork();

  /// A worker who has nothing to do; null when all are busy. He belongs to the city.
  farmerMoudle* getIdleFarmer();
  /// Those who work on the plot stop and wait to be taken again.
  void releaseFarmers(int64_t plot);

  /// Where workers come from and go to.
  Vec2 crowds() const;
  /// The way of the city's walkers to a plot, through the waypoints of the ground.
  std::vector<Vec2> pathTo(int64_t plot) const;

  // Farms, quarries and lumber camps, which say so when they take their data.
  std::set<int64_t> foodBuildingToftId, stoneBuildingToftId, woodBuildingToftId;

  void onSecond() override;

 private:
  void init() override;
};
