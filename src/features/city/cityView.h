#pragma once

#include "city/CityPart.h"

class mapLayer;

/// The city: the ground with all that stands and walks on it, and the HUD over it. It lives from the end of
/// loading to the end of the run.
class cityView final : public SceneView {
 public:
  explicit cityView(Node& node);

  mapLayer& maplayer() const { return *maplayer_; }
  /// Plots, building objects, spots and walkers stand on it; widgets of the ground are found below the map.
  Node& buildLayer() const { return *buildLayer_; }

  bool isCity() const override { return true; }
  void showScene(bool clouds = true);

 private:
  void init() override;
  void ready() override;
  void heard(const Message& message) override;
  void buildCity();

  mapLayer* maplayer_ = nullptr;
  Node* buildLayer_ = nullptr;
};

/// Null before the end of loading.
cityView* mainCity();
