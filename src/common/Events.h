#pragma once

#include <any>
#include <cstdint>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/lifetime.h"

/// A piece of news, and the types of what it carries.
template <class... A>
struct NewsOf {};

/// What screens tell each other. What a server tells is heard as a message.
namespace News {
inline constexpr NewsOf<> work{};       // what there is to do in the city, without a word from the server
inline constexpr NewsOf<> cityReady{};  // nothing covers the city any more
inline constexpr NewsOf<int64_t> itemChosen{};  // in the tip of a pack
inline constexpr NewsOf<> lordRenamed{};
inline constexpr NewsOf<> noticesChanged{};
inline constexpr NewsOf<int64_t, int64_t> powerChanged{};  // from, to
inline constexpr NewsOf<int64_t> serverChosen{};
inline constexpr NewsOf<> shipChosen{};
inline constexpr NewsOf<> warningsSeen{};
// ---- what lessons wait for
inline constexpr NewsOf<> firstTrialWon{};
inline constexpr NewsOf<> stretchWon{};
// ---- what somebody else is to do
inline constexpr NewsOf<int64_t> buyOffer{};
inline constexpr NewsOf<int64_t> showRuneShop{};  // a tab
inline constexpr NewsOf<> closeActivities{};      // another window opens in their place
inline constexpr NewsOf<> closeAlliance{};        // he has left it
inline constexpr NewsOf<> closeChat{};
}  // namespace News

class Events {
 public:
  /// Listens until the listener's maker ends; views use their `onEvent`.
  template <class... A>
  void listen(const NewsOf<A...>& what, std::type_identity_t<Owned<void(A...)>> listener) {
    std::erase_if(entries_, [](const Entry& entry) { return !entry.life; });
    entries_.push_back({&what, listener.life(), std::move(listener)});
  }
  /// Tells every listener at once, in the order of listening. One that ends meanwhile is not called.
  template <class... A>
  void post(const NewsOf<A...>& what, std::type_identity_t<A>... with) {
    ++posted_;
    const std::vector<Entry> all = entries_;  // a listener may add others
    for (const Entry& entry : all)
      if (entry.what == &what) std::any_cast<const Owned<void(A...)>&>(entry.listener)(with...);
  }
  /// How much news there has been.
  int64_t posted() const { return posted_; }

 private:
  struct Entry {
    const void* what;
    Life life;  // the listener's
    std::any listener;
  };
  std::vector<Entry> entries_;
  int64_t posted_ = 0;
};
