/*
 * Opens the first registered screen of a given name.
 */
#include "common/ScriptScreens.h"

#include <algorithm>

std::vector<ScriptScreens::Screen>& ScriptScreens::all() {
  // Made on first use, so registrations during static initialisation find it.
  static std::vector<Screen> screens;
  return screens;
}

bool ScriptScreens::open(std::string_view name, std::string_view with) {
  const auto screen = std::ranges::find(all(), name, &Screen::name);
  if (screen == all().end()) return false;
  screen->open(with);
  return true;
}
