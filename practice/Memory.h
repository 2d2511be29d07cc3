// What everybody has, for a new release of the server. It never carries out what was ordered by other rules:
// the old one leaves all that lasts, and the new one begins from there (practice/PracticeServer.h). A class
// says once what that is; then it is written, or read:
//
//   void keep(Memory& memory) override { memory("cards", cards_)("rests", rests_); }
//
// What is not there stays as it is, so releases may know different names. What goes on is finished before.
#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "protocol/Value.h"

class Lord;
class World;

class Memory {
 public:
  /// `all`: a table.
  Memory(const World& world, Value& all, bool reads) : reads(reads), world_(world), all_(all) {}
  const bool reads;
  bool has(std::string_view name) const { return all_.has(name); }

  template <class T>
  Memory& operator()(std::string_view name, T& thing) {
    if (!reads)
      all_.set(name, written(thing));
    else if (has(name))
      read(thing, Value(all_[name]));
    return *this;
  }

 private:
  template <class T>
  static constexpr bool keeps = requires(T& thing, Memory& memory) {
    thing.keep(memory);
  };

  template <class T>
  Value written(T& thing) const {
    if constexpr (keeps<T>) {
      Value own = Value::table();
      Memory memory(world_, own, false);
      thing.keep(memory);
      return own;
    } else if constexpr (std::is_pointer_v<std::remove_cv_t<T>>) {
      return uidOf(thing);
    } else if constexpr (std::is_enum_v<T>) {
      return int64_t(thing);
    } else if constexpr (std::convertible_to<T, Value>) {
      return thing;
    } else if constexpr (requires { thing.x + thing.y; }) {
      return Value::list({thing.x, thing.y});
    } else if constexpr (requires { thing.second; }) {
      return Value::list({written(thing.first), written(thing.second)});
    } else if constexpr (requires { thing.has_value(); }) {
      return thing ? Value::list({written(*thing)}) : Value::list();
    } else {
      Value list = Value::list();
      for (auto& one : thing) list.push(written(one));
      return list;
    }
  }

  template <class T>
  void read(T& thing, Value from) const {
    if constexpr (keeps<T>) {
      Memory memory(world_, from, true);
      thing.keep(memory);
    } else if constexpr (std::is_pointer_v<T>) {
      thing = lordOf(from.toInt());
    } else if constexpr (std::is_same_v<T, Value>) {
      thing = from.copy();
    } else if constexpr (std::is_same_v<T, std::string>) {
      thing = from.toText();
    } else if constexpr (std::is_same_v<T, bool>) {
      thing = from.toBool();
    } else if constexpr (std::is_floating_point_v<T>) {
      thing = from.toNumber();
    } else if constexpr (std::is_enum_v<T> || std::is_arithmetic_v<T>) {
      thing = T(from.toInt());
    } else if constexpr (requires { thing.x + thing.y; }) {
      thing = {from[0].toInt(), from[1].toInt()};
    } else if constexpr (requires { thing.second; }) {
      read(thing.first, from[0]);
      read(thing.second, from[1]);
    } else if constexpr (requires { thing.has_value(); }) {
      thing.reset();
      if (from.size()) read(thing.emplace(), from[0]);
    } else if constexpr (requires { typename T::key_type; }) {
      thing.clear();
      for (const Value& item : from.items()) {
        Entry<typename T::value_type> one{};
        read(one, item);
        if constexpr (std::is_pointer_v<typename T::value_type>) {
          if (!one) continue;
        } else if constexpr (std::is_pointer_v<typename T::key_type>) {
          if (!one.first) continue;
        }
        thing.insert(std::move(one));
      }
    } else {
      if constexpr (requires { thing.resize(1); } && std::default_initializable<typename T::value_type>)
        thing.resize(from.size());
      for (size_t i = 0; i < std::size(thing) && i < from.size(); ++i) read(thing[i], from[i]);
    }
  }

  /// What a map or a set holds, without `const`.
  template <class T>
  struct EntryOf {
    using Type = T;
  };
  template <class Key, class T>
  struct EntryOf<std::pair<const Key, T>> {
    using Type = std::pair<Key, T>;
  };
  template <class T>
  using Entry = typename EntryOf<T>::Type;

  static int64_t uidOf(const Lord* lord);
  Lord* lordOf(int64_t uid) const;

  const World& world_;
  Value& all_;
};
