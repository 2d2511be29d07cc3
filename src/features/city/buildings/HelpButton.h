#pragma once

#include <set>

#include "common/View.h"

/// What the button over a building can be for. Of several the first one shows.
enum class HelpRole {
  free,        // finishes the running job
  expedition,  // to another server
  captive,     // the city has been taken
  helpAll,     // others of the alliance ask for help
  help,        // asks the alliance for help
  events,      // news at the watchtower
};

/// The one button over a building that serves many ends.
class HelpButton final : public View {
 public:
  using View::View;

  void want(HelpRole role, bool on);
  bool wants(HelpRole role) const { return wanted_.contains(role); }
  bool isWanted() const { return !wanted_.empty(); }
  /// What a tap does now; only while it shows.
  HelpRole role() const { return *wanted_.begin(); }

 private:
  std::set<HelpRole> wanted_;
};

/// A button that wobbles while it can be seen.
void showShaking(Node& button, bool on);
