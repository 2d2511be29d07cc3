#pragma once

#include <vector>

#include "common/View.h"
#include "model/state/ranks.h"

/// Keeps the red point of a widget up to date: the child "redpoint", or one that is made in its upper right
/// corner.
///
///   RedPoint(*this, "payBtn");                                                            // by the player's
///   state RedPoint(*this, "relicBtn", [] { return hasFreeRuneSlot(); }, {"BUILD_OVERVIEW_UPDATE"});
class RedPoint {
 public:
  /// Looks anew at each of the local events.
  RedPoint(View& window, std::string_view widget, Callback<bool()> shown = {},
           const std::vector<std::string_view>& events = {"UI_RED_POINT"});

  static void set(Node& widget, bool on);
};

/// Whether anything has a point that is shown at the button of that name.
bool hasRedPoint(std::string_view button);
/// It has been looked at. `tell`: the server should know.
void removeRedPoint(const Value& id, bool tell = true);
