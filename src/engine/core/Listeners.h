#pragma once

#include <cstdint>
#include <map>
#include <utility>

#include "engine/core/lifetime.h"

/// Functions that hear of something. One that is removed meanwhile is not called, one that is added meanwhile
/// hears of the next.
template <class T>
class Listeners {
 public:
  uint64_t add(Owned<void(T)> listener) {
    listeners_.emplace(++lastKey_, std::move(listener));
    return lastKey_;
  }
  void remove(uint64_t key) { listeners_.erase(key); }
  void clear() { listeners_.clear(); }
  void tell(T what) const {
    const auto last = lastKey_;
    for (auto at = listeners_.begin(); at != listeners_.end() && at->first <= last;) {
      const auto [key, listener] = *at;
      listener(what);
      at = listeners_.upper_bound(key);
    }
  }

 private:
  std::map<uint64_t, Callback<void(T)>> listeners_;
  uint64_t lastKey_ = 0;
};
