#pragma once

#include <initializer_list>
#include <string_view>

#include "common/View.h"

class cityView;

/// The order in which the city is put together once the player's data have arrived.
enum class BuildStep {
  guards,
  crowds,
  planters,
  miners,
  woodcutters,
  buildings,
  spots,
  soldiers,
  jobs,
  research,
  treatment,
  buffs,
  hud,
};

/// One concern of the city: its buildings, its workers, the values of the HUD. It is a view on the city's own
/// node, so it finds every widget of the HUD and of the ground, and it ends with the city. In `init` it says
/// what it does when:
///
///   onBuild(BuildStep::buildings, "initBuilding", [this] { initBuilding(); });
///   onCity(MsgType::CITY_BUILDING_STRUCT, [this](const Value& c) { onBuildingStruct(c); });
class CityPart : public View {
 public:
  CityPart(Node& node, cityView& city) : View(node), city_(city) {}

  /// Each second while the city is shown.
  virtual void onSecond() {}
  /// The city gives way to the world map.
  virtual void onHide() {}
  /// It is back; what changed meanwhile has been heard by nobody here.
  virtual void onShow() {}

 protected:
  cityView& city() const { return city_; }  // its other parts: city().part<CityWorkers>()

  /// Runs each time the city is built from the player's data.
  void onBuild(BuildStep step, std::string_view name, Callback<void()> f);
  /// Hears messages only while the player sees the city. Afterwards the wait mask goes.
  void onCity(MsgType type, Callback<void(const Value& c)> f);
  void onCity(std::initializer_list<MsgType> types, Callback<void(const Value& c)> f);
  void onCity(std::initializer_list<MsgType> types, Callback<void()> f);

 private:
  cityView& city_;
};
