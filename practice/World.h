// What all lords of one server share: each other, the land, alliances, rankings. Every such thing is a part,
// which its features define and nobody else needs to know:
//
//   struct Alliances {
//     explicit Alliances(World& world);
//     std::map<int64_t, Alliance> all;
//   };
//   lord.world.part<Alliances>().all[id]
//
// A part is made when it is first asked for. What lasts of it when the server's release changes, its
// keep(Memory&) says (practice/Memory.h).
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "practice/Memory.h"
#include "practice/moment.h"
#include "protocol/Message.h"

class Lord;

class World {
 public:
  explicit World(int64_t sid) : sid(sid) {}
  World(const World&) = delete;
  ~World();

  const int64_t sid;         // the server's number
  std::vector<Lord*> lords;  // everybody, in the order in which they came
  /// Null for a number or a name that nobody has.
  Lord* lord(int64_t uid) const;
  Lord* lordNamed(std::string_view name) const;
  /// To all who play at the moment.
  void tell(MsgType type, const Value& content) const;

  template <class T>
  T& part() {
    std::shared_ptr<void>& part = parts_[typeid(T)];
    if (!part) {
      const auto made = std::make_shared<T>(*this);
      part = made;
      if constexpr (requires(Memory & memory) { made->keep(memory); })
        keep(typeid(T).name(), [one = made.get()](Memory& memory) { one->keep(memory); });
    }
    return *static_cast<T*>(part.get());
  }

  /// What all parts have at the moment.
  const Value& parts();
  /// The same and what all lords have, once everything that goes on is finished; and that again.
  Value handOver();
  void restore(const Value& left);

  /// What happens by itself, after so many milliseconds.
  void after(int64_t time, std::function<void()> what) {
    plans_.emplace(serverNow() + time, std::move(what));
  }
  /// When the next thing is due that somebody has begun, and all that is due by then.
  int64_t due() const;
  void poll(int64_t until = serverNow());

 private:
  using Keep = std::function<void(Memory& memory)>;
  /// Gives the part what it had, if there is something.
  void keep(const std::string& part, Keep how);

  std::map<std::string, Keep> keeps_;
  Value kept_ = Value::table();  // what each part had
  std::map<std::type_index, std::shared_ptr<void>> parts_;
  std::multimap<int64_t, std::function<void()>> plans_;  // by the server's time
};
