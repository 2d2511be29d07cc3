#pragma once

#include "common/View.h"
#include "model/state/ranks.h"
#include "protocol/Message.h"

/// Keeps the red point of a widget up to date: the child "redpoint", or one that is made in its upper right
/// corner.
///
///   RedPoint(*this, "payBtn");                                           // by what the server has told
///   RedPoint(*this, "relicBtn", [] { return hasFreeRuneSlot(); });
class RedPoint {
 public:
  /// Looks anew whenever something has been looked at, begun or finished.
  RedPoint(View& window, std::string_view widget, Callback<bool()> shown = {});

  static void set(Node& widget, bool on);
};

/// Whether anything has a point that is shown at the button of that name.
bool hasRedPoint(std::string_view button);
/// It has been looked at. `tell`: the server should know.
void removeRedPoint(const Value& id, bool tell = true);
