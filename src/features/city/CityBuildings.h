#pragma once

#include <map>
#include <set>

#include "city/CityPart.h"
#include "engine/core/Node.h"

class buildingObj;

/// The buildings on their plots, and what the server says of them. Plots are numbered by size and place: 4001
/// is "bPace4_1".
class CityBuildings final : public CityPart {
 public:
  using CityPart::CityPart;

  /// Null where nothing stands.
  buildingObj* at(int64_t plot) const;
  /// The first one of that type; null if there is none.
  buildingObj* ofType(std::string_view type) const;
  /// Calls it for each building; it may remove some.
  template <class F>
  void each(F f) const {
    const auto all = buildingMoudles_;
    for (auto& [plot, building] : all)
      if (building) f(*building);
  }

  /// The node that marks the plot; null if the ground has no such plot.
  Node* getCroundworkById(int64_t plot) const;
  /// Where a building of that row could stand; 0 if there is no room.
  int64_t findFreeGwork(const Value& def) const;
  /// The plot is free again.
  void removeBuilding(int64_t plot);

  /// Brings the town centre into the middle of the screen.
  void showTownCentre();
  void hideAllHelpBtns();

 private:
  void init() override;
  void onSecond() override;
  void onShow() override;
  void initPlots();
  void listenToJobs();
  void listenToWork();
  void answerForBuildings();

  /// Shows what the player's state says of the plot: a building, its work and its builders, who walk there if
  /// a job `begins`. Null if nothing stands there.
  buildingObj* refresh(int64_t plot, bool begins = false);
  void refreshAll();
  void refreshBuildingData();
  /// Null if the ground has no such plot.
  buildingObj* putUp(int64_t plot);
  void showTowerShortcuts(buildingObj& tower);
  void refreshFire();
  void updateMiniGameButton();

  // ---- what the server says of building jobs
  void onBuildingStruct(int64_t plot);
  void onStructFinish(const Value& c);
  void onBuildingUplevel(int64_t plot, bool atOnce);
  void onUplevelFinish(const Value& c);
  void onFarmerChange(const Value& list);
  void startChangeWonder(int64_t plot, bool atOnce);
  buildingObj* finish(const Value& c, std::string_view sound);
  void sendNewWorkers(buildingObj& house, int64_t count);
  void playAbbeyEffect();

  std::map<int64_t, Weak<buildingObj>> buildingMoudles_;
  struct Plot {
    int64_t range, index;
    Weak<Node> node;
    bool used = false;
  };
  std::map<int64_t, Plot> plots_;
  bool isCentred_ = false;
};
