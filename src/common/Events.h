#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

/// Events by name, with which screens tell each other what happened ("BUILD_OVERVIEW_UPDATE").
class Events {
 public:
  using Listener = Owned<void(const Value& data)>;

  /// Listens until the listener's maker ends; views use their `onEvent`.
  void listen(std::string_view name, Listener listener);
  /// Tells every listener at once, in the order of listening. One that ends meanwhile is not called.
  void post(std::string_view name, const Value& data = {});

 private:
  struct Entry {
    std::string name;
    Listener listener;
  };
  std::vector<Entry> entries_;
};
