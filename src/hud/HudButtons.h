#pragma once

#include <span>

#include "common/Scene.h"

/// What a tap opens, with what the server has answered if it was asked before.
class Opening {
 public:
  constexpr Opening(void (*open)()) : plain_(open) {}
  constexpr Opening(void (*open)(const Value& answer)) : filled_(open) {}
  template <class F>
  constexpr Opening(F open) : Opening(+open) {}
  void operator()(const Value& answer) const { plain_ ? plain_() : filled_(answer); }

 private:
  void (*plain_)() = nullptr;
  void (*filled_)(const Value&) = nullptr;
};

/// The answer opens the window, whoever has asked for it.
inline void awaitAnswer() {}

/// A button that opens a window.
struct HudButton {
  std::string_view widget;
  Opening open;
  Message (*ask)() = nullptr;  // a command to send first; the button rests until the answer
};

/// What the buttons of the HUD do.
class HudButtons final : public ScenePart {
 public:
  using ScenePart::ScenePart;

  /// Further buttons, which only one of the scenes has. The table has to last.
  void bind(std::span<const HudButton> buttons);
  void bind(std::string_view name, Callback<void(Node&)> tap);

 private:
  void init() override;
  void openRuneMenu();
  void initRedPackets();
};
