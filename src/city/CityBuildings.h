#pragma once

#include <map>

#include "city/CityPart.h"
#include "engine/core/Node.h"

class buildingObj;

/// The buildings on their plots. Plots are numbered by size and place: 4001 is "bPace4_1".
class CityBuildings final : public CityPart {
 public:
  using CityPart::CityPart;

  /// Null where nothing stands.
  buildingObj* at(int64_t plot) const;
  /// The first one of that type; null if there is none.
  buildingObj* ofType(std::string_view type) const;
  const std::map<int64_t, Weak<buildingObj>>& buildingMoudles() const { return buildings_; }
  /// Calls it for each building.
  template <class F>
  void each(F f) const {
    auto all = buildings_;  // f may remove one
    for (auto& [plot, building] : all)
      if (building) f(*building);
  }

  /// The node that marks the plot; null once a building is finished there.
  Node* getCroundworkById(int64_t plot) const;
  /// Where a building of that row could stand; 0 if there is no room.
  int64_t findFreeGwork(const Value& def) const;
  /// A construction was called off.
  void removeBuilding(int64_t plot);

  void onHide() override;

 private:
  void init() override;

  std::map<int64_t, Weak<buildingObj>> buildings_;
};
