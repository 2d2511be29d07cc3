#pragma once

#include <map>
#include <set>
#include <vector>

#include "city/CityPart.h"
#include "city/farmerMoudle.h"

/// The workers: those who plant, mine and chop around the city, and a pool from which buildings and resource
/// spots take theirs. Also the order in which things on the ground cover each other.
class CityWorkers final : public CityPart {
 public:
  using CityPart::CityPart;

  /// A worker who has nothing to do; null when all are busy. He belongs to the city.
  farmerMoudle* getIdleFarmer();
  /// He comes along the way and works at its end, turned to the middle of the plot; with a way of one point
  /// he is there at once. When all are busy, nobody comes.
  void callFarmer(int64_t plot, std::vector<Vec2> way, Vec2 middle, std::string_view action);
  /// Those who work on the plot stop and wait to be taken again.
  void releaseFarmers(int64_t plot);
  bool areAt(int64_t plot) const;

  /// Where workers come from and go to.
  Vec2 crowds() const;
  /// One of the waypoints on the ground.
  Vec2 pathPoint(int64_t number) const;
  /// The way of the city's walkers to a plot, through the waypoints of the ground.
  std::vector<Vec2> pathTo(int64_t plot) const;

  // Farms, quarries and lumber camps, which say so when they take their data.
  std::set<int64_t> foodBuildingToftId, stoneBuildingToftId, woodBuildingToftId;

  void onSecond() override;

 private:
  /// To a building with a load, and back.
  struct Trip {
    std::vector<Vec2> there, back;
  };

  void init() override;
  void addGroup(FarmerJob job);
  farmerMoudle& addFarmer(FarmerJob job, Vec2 home);
  void work(farmerMoudle& farmer);
  void beActive(farmerMoudle& farmer);
  Trip tripOf(const farmerMoudle& farmer) const;
  Trip woodTripRoutes(const farmerMoudle& farmer) const;
  void showWorkPath(std::vector<Vec2> path, int64_t plot);
  void removeWorkPath(int64_t plot);
  void sortBuildLayerDepth();
  void fixMovingWorkerDepth();

  // They live as long as the city.
  std::vector<farmerMoudle*> farmers_, workFarmers_;
  std::map<int64_t, Node*> workPaths_;  // the marked ways, by plot
};
