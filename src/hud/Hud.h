#pragma once

#include <span>

#include "common/Scene.h"

/// A button that opens a window.
struct HudButton {
  std::string_view widget;
  void (*open)();
  bool isUnderCross = false;  // of windows: a tap too many that was meant for one does nothing
};

/// Where features put what they have on the HUD of the city and the map.
class Hud final : public ScenePart {
 public:
  using ScenePart::onScene, ScenePart::scene;
  using ScenePart::ScenePart;

  /// The table has to last.
  void bind(std::span<const HudButton> buttons);
  void bind(std::string_view name, Callback<void(Node&)> tap);

  /// A sign that draws the player to something.
  void mark(std::string_view name, bool (*isShown)());

 private:
  void init() override;

  std::vector<std::pair<Node*, bool (*)()>> marks_;
  double closed_ = 0;  // when a window was open last
};

/// A feature tells the HUD by a constant what it has there; the HUD knows none by name.
///
///   constexpr HudButton buttons[] = {{"bagBtn", openBackpack}};
///   const OnHud shown([](Hud& hud) {
///     hud.bind(buttons);
///     hud.mark("arch_hint", canMakeBook);
///     hud.scene().add<BuffButtons>();  // a ScenePart, for what needs more
///   });
class OnHud {
 public:
  explicit OnHud(void (*add)(Hud& hud)) { all().push_back(add); }
  static std::vector<void (*)(Hud&)>& all();
};

/// Puts together what the HUDs of the city and the map have in common, on a scene whose layout includes
/// "hudShared". What only one of them has is up to a part of that scene, which finds this one by
/// `scene().part<Hud>()`.
void addHud(SceneView& scene);
