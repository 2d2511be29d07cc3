// What all lords of one server share: each other, the land, alliances, rankings. Every such thing is a part,
// which its features define and nobody else needs to know:
//
//   struct Alliances {
//     explicit Alliances(World& world);
//     std::map<int64_t, Alliance> all;
//   };
//   lord.world.part<Alliances>().all[id]
//
// A part is made when it is first asked for.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <typeindex>
#include <vector>

#include "practice/moment.h"
#include "protocol/Message.h"

class Lord;

class World {
 public:
  explicit World(int64_t sid) : sid(sid) {}
  World(const World&) = delete;
  ~World() {
    for (auto& [type, part] : parts_) part.reset();  // while they end they may still ask for others
  }

  const int64_t sid;         // the server's number
  std::vector<Lord*> lords;  // everybody, in the order in which they came
  /// Null for a number that nobody has.
  Lord* lord(int64_t uid) const;
  /// To all who play at the moment.
  void tell(MsgType type, const Value& content) const;

  template <class T>
  T& part() {
    std::shared_ptr<void>& part = parts_[typeid(T)];
    if (!part) part = std::make_shared<T>(*this);
    return *static_cast<T*>(part.get());
  }

  /// What happens by itself, after so many milliseconds.
  void after(int64_t time, std::function<void()> what) {
    plans_.emplace(serverNow() + time, std::move(what));
  }
  /// When the next thing is due that somebody has begun, and all that is due now.
  int64_t due() const;
  void poll();

 private:
  std::map<std::type_index, std::shared_ptr<void>> parts_;
  std::multimap<int64_t, std::function<void()>> plans_;  // by the server's time
};
