// The kinds of marches: how the map, the queue and the pop-ups show each, and how the player calls it back.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/ui/TextId.h"

struct worldTroopData;

struct MarchKind {
  enum Order {
    recall,       // turns round, after a question
    recallTeam,   // the same for a whole rally, which costs an item or gems; its leader's
    leaveThrone,  // the same for a garrison, after a question; its leader's
    speedUp,      // an item or gems
    viewTeam,
    none,
  };
  enum Place { target, origin, rally, defence };  // what the queue says of where it is
  enum Way { walks, stays, gathers, waits };      // `gathers` shows the way to come, the last two no army

  int64_t status;  // a TroopState
  int icon;
  Order order = recall;
  Place place = target;
  Way way = walks;
  bool team = false;  // its armies are those of a rally
  TextId send;        // what the button says that sends it

  std::string picture() const;  // "troop_state_33.png"
};

/// A march of a kind that nobody knows can be called back.
const MarchKind& marchKind(int64_t status);

/// Whether the player may give the order that belongs to the kind.
bool mayOrder(const worldTroopData& march);
