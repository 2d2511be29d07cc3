#pragma once

#include <map>
#include <vector>

#include "city/CityPart.h"
#include "common/View.h"
#include "engine/core/Timers.h"
#include "protocol/Message.h"

class mapLayer;

/// The city: the ground with all that stands and walks on it, and the HUD over it. It lives from the end of
/// loading to the end of the run; while the world map is shown, it hides.
///
/// What happens in it is the business of its parts (CityPart.h). This puts them together and tells them when
/// the player's data are there, when a second has passed, and when the city hides and comes back.
class cityView final : public View {
 public:
  using View::View;

  mapLayer& maplayer() const { return *maplayer_; }
  /// Plots, building objects, spots and walkers stand on it; widgets of the ground are found below the map.
  Node& buildLayer() const { return *buildLayer_; }
  template <class T>
  T& part() const {
    for (CityPart* part : parts_)
      if (auto* found = dynamic_cast<T*>(part)) return *found;
    throw std::logic_error("the city lacks a part");
  }

  void hideScene();
  void showScene(bool clouds = true);
  bool isHidden() const { return !node().visible(); }

  void closeClouds(Callback<void()> onClosed = {});
  void openClouds(Callback<void()> onOpen = {});

 private:
  friend class CityPart;
  void init() override;
  template <class T>
  void add() {
    parts_.push_back(&viewOn<T>(node(), *this));
  }
  void onEnter() override;
  void onExit() override;
  void onRevMsg(const Message& message);
  void buildCity();
  void listen();
  void stopListening();
  void startTick();
  /// The clouds open, or have never been there; from now on windows may come up by themselves.
  void becomeReady(bool clouds);
  void playCityMusic();
  void pauseCityMusic();

  mapLayer* maplayer_ = nullptr;
  Node* buildLayer_ = nullptr;
  std::vector<CityPart*> parts_;
  struct Step {
    std::string_view name;
    Callback<void()> run;
  };
  std::multimap<BuildStep, Step> steps_;
  std::multimap<MsgType, Callback<void(const Value&)>> routes_;
  uint64_t listener_ = 0;
  Timer tick_;
  int music_ = -1;
};

/// Null before the end of loading.
cityView* mainCity();
