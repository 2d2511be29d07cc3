#pragma once

#include <functional>
#include <vector>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

/// What screens tell each other. What a server tells is heard as a message.
enum class News {
  redPoints,  // something new has been looked at, or is there; use onRedPoints
  work,       // what there is to do in the city, without a word from the server
  bindingOffered,
  chatRead,
  cityReady,   // nothing covers the city any more
  itemChosen,  // item id, in the tip of a pack
  lordRenamed,
  noticesChanged,
  powerChanged,  // {oldFap, newFap}
  serverChosen,  // server id
  shipChosen,
  warningsGone,
  warningsSeen,
  // ---- what lessons wait for
  firstTrialWon,
  stretchWon,
  // ---- what somebody else is to do
  buyOffer,         // offer id
  showRuneShop,     // tab
  closeActivities,  // another window opens in their place
  closeAlliance,    // he has left it
  closeChat
};

class Events {
 public:
  using Listener = Owned<void(const Value& data)>;

  /// Listens until the listener's maker ends; views use their `onEvent`.
  void listen(News what, Listener listener);
  /// Tells every listener at once, in the order of listening. One that ends meanwhile is not called.
  void post(News what, const Value& data = {});

 private:
  struct Entry {
    News what;
    Listener listener;
  };
  std::vector<Entry> entries_;
};
