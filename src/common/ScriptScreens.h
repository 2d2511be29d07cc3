#pragma once

#include <concepts>
#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

/// What scripts open by name to look at it: `open place 613 489`. Whose it is tells it by a constant:
///
///   static const ScriptScreens screens{{"mazeMaps", openMazeMaps}};
class ScriptScreens {
 public:
  struct Screen {
    template <std::invocable Open>
    Screen(std::string_view name, Open open) : name(name), open([open](std::string_view) { open(); }) {}
    template <std::invocable<std::string_view> Open>
    Screen(std::string_view name, Open open) : name(name), open(open) {}

    std::string_view name;
    std::function<void(std::string_view with)> open;  // the rest of the line
  };

  ScriptScreens(std::initializer_list<Screen> screens) {
    all().insert(all().end(), screens.begin(), screens.end());
  }
  /// False if nobody has such a screen.
  static bool open(std::string_view name, std::string_view with);

 private:
  static std::vector<Screen>& all();
};
