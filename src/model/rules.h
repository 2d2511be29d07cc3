// What the messages do to the player's state, as tables: a rule for each type with one step or several. Steps
// that only store are made here; the others are plain functions of the content.
//
//   Rules resourceRules() {
//     return {
//         {MsgType::ROLE_PROTECT_FOOD_UPDATE, copy({{"value", &State::protectFood}})},
//         {MsgType::CITY_UPDATE, update({{"maxFood", &State::maxFood}}), workers},
//         {MsgType::CITY_TAX_INFO, take(&State::taxInfo)},
//     };
//   }
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "model/ById.h"
#include "model/Host.h"
#include "model/Journey.h"
#include "model/State.h"
#include "model/WorldMapData.h"
#include "protocol/Message.h"

/// A function of a message's content and, if it asks for that, of the server that speaks. It may return
/// false: then nobody else hears of the message.
class Step {
 public:
  template <class F>
  requires std::is_invocable_v<F&, Value&> Step(F f)
      : Step([f = std::move(f)](Value& c, ServerKind) mutable { return f(c); }) {}
  template <class F>
  requires std::is_invocable_v<F&, Value&, ServerKind> Step(F f) {
    if constexpr (std::is_same_v<std::invoke_result_t<F&, Value&, ServerKind>, bool>)
      run_ = std::move(f);
    else
      run_ = [f = std::move(f)](Value& c, ServerKind from) mutable { return f(c, from), true; };
  }
  bool operator()(Value& c, ServerKind from) const { return run_(c, from); }

 private:
  std::function<bool(Value& c, ServerKind from)> run_;
};

/// Goes before the steps of what a server tells of its map: nobody hears of home's while the player is on
/// another one. Each map is asked for anew as it opens.
inline bool ofThisMap(const Value&, ServerKind from) { return from != SERVER_MAIN || !journey().isAway(); }

struct Rule {
  template <class... S>
  Rule(MsgType type, S... steps) : type(type), steps{Step(std::move(steps))...} {}

  MsgType type;
  std::vector<Step> steps;
};
using Rules = std::vector<Rule>;

/// What a field belongs to.
template <class Family>
auto& holder() {
  if constexpr (std::is_base_of_v<Family, WorldMapData>)
    return mapRecords();
  else
    return state();
}

/// Gives a field the value of its type; records and countdowns are made from it.
template <class T>
void read(T& field, const Value& value) {
  if constexpr (std::is_same_v<T, bool>)
    field = value.toBool();
  else if constexpr (std::is_same_v<T, int64_t>)
    field = value.toInt();
  else if constexpr (std::is_same_v<T, double>)
    field = value.toNumber();
  else if constexpr (std::is_same_v<T, std::string>)
    field = value.toText();
  else
    field = T{value};
}
template <class T>
void read(std::shared_ptr<const T>& field, const Value& value) {
  field = std::make_shared<T>(T{value});
}

/// A record that is held by pointer, for the rules to change: everybody else only reads it.
template <class T>
std::shared_ptr<T> writable(const std::shared_ptr<const T>& record) {
  return std::const_pointer_cast<T>(record);
}

/// A key of the content and the field that takes its value.
class Field {
 public:
  template <class Family, class T>
  Field(std::string_view key, T Family::*field)
      : key_(key), read_([=](const Value& c) { read(holder<Family>().*field, c[key]); }) {}
  void operator()(const Value& c) const { read_(c); }
  bool isIn(const Value& c) const { return c.has(key_); }

 private:
  std::string_view key_;
  std::function<void(const Value& c)> read_;
};

/// Every field takes the value of its key; a key that isn't sent leaves the field empty.
inline Step copy(std::vector<Field> fields) {
  return [fields = std::move(fields)](const Value& c) {
    for (const Field& field : fields) field(c);
  };
}

/// The same for a message that may tell only some of it: a key that isn't sent has not changed.
inline Step update(std::vector<Field> fields) {
  return [fields = std::move(fields)](const Value& c) {
    for (const Field& field : fields)
      if (field.isIn(c)) field(c);
  };
}

/// The field takes the whole content: itself where it is a Value, a record made from it otherwise.
template <class Family, class T>
Step keep(T Family::*field) {
  return [=](const Value& c) { read(holder<Family>().*field, c); };
}

/// The same for what is told bit by bit: a key that isn't sent has not changed.
template <class Family>
Step take(Value Family::*field) {
  return [=](const Value& c) {
    for (const auto& [key, value] : c.fields()) (holder<Family>().*field).set(key, value);
  };
}

template <class Family, class T>
Step set(T Family::*field, std::type_identity_t<T> value) {
  return [=](const Value&) { holder<Family>().*field = value; };
}

/// A record of each entry of a list, under the entry's id; the other records stay.
template <class Family, class T>
Step merge(T Family::*records, std::string_view list, std::string_view id) {
  return [=](const Value& c) {
    using Record = typename T::Record;
    for (const Value& entry : c[list].items())
      (holder<Family>().*records).put(entry[id].toInt(), std::make_shared<Record>(Record{entry}));
  };
}

/// A record of the whole content, under its id.
template <class Family, class T>
Step put(T Family::*records, std::string_view id) {
  return [=](const Value& c) {
    using Record = typename T::Record;
    (holder<Family>().*records).put(c[id].toInt(), std::make_shared<Record>(Record{c}));
  };
}

/// `merge` without the records that were there.
template <class Family, class T>
Step refill(T Family::*records, std::string_view list, std::string_view id) {
  return [=, fill = merge(records, list, id)](Value& c, ServerKind from) {
    (holder<Family>().*records).clear();
    fill(c, from);
  };
}

/// Before a list to which the server only adds: its first message after the player has signed in again begins
/// it anew, as what was used up meanwhile is gone. Until then, and if none comes, he keeps what he had.
template <class... Family, class... T>
Step beginAnew(T Family::*... lists) {
  return [=, told = int64_t{0}](const Value&) mutable {
    if (std::exchange(told, state().signIns) != state().signIns) ((state().*lists = {}), ...);
  };
}

/// One record for each entry of a list, in its order, in place of those that were there.
template <class Family, class T>
Step refill(std::vector<std::shared_ptr<const T>> Family::*records, std::string_view list) {
  return [=](const Value& c) {
    (holder<Family>().*records).clear();
    for (const Value& entry : c[list].items())
      (holder<Family>().*records).push_back(std::make_shared<T>(T{entry}));
  };
}

/// The record whose id stands under the key goes; or all of them, where there is a list of ids.
template <class Family, class T>
Step remove(T Family::*records, std::string_view key) {
  return [=](const Value& c) {
    const Value& ids = c[key];
    if (ids.kind() != Value::Kind::list) (holder<Family>().*records).remove(ids.toInt());
    for (const Value& id : ids.items()) (holder<Family>().*records).remove(id.toInt());
  };
}

/// Puts an entry in place of the one with its id in a list that is kept as it was sent. False: there is none.
inline bool replaceById(Value& list, const Value& entry, std::string_view id = "id") {
  for (size_t i = 0; i < list.size(); ++i)
    if (list[i][id].number() == entry[id].number()) return list.set(i, entry), true;
  return false;
}

/// A step for some of the numbers that a key may have:
/// choose("type", {{{0}, all}, {{1, 2}, one}, {{}, other}})
struct Case {
  std::vector<int64_t> numbers;  // none: all that remain
  Step step;
};
inline Step choose(std::string_view key, std::vector<Case> cases) {
  return [=](Value& c, ServerKind from) {
    const auto number = c[key].number();
    for (const Case& one : cases) {
      if (one.numbers.empty()) return one.step(c, from);
      for (int64_t n : one.numbers)
        if (number == double(n)) return one.step(c, from);
    }
    return true;
  };
}

inline Step tip(TextId text) {
  return [=](const Value&) { host().showTip(host().text(text)); };
}

/// Asks with the whole content, or with nothing.
inline Step ask(const Question<void(Value)>& what) {
  return [&what](const Value& c) { host().ask(what, c); };
}
inline Step ask(const Question<void()>& what) {
  return [&what](const Value&) { host().ask(what); };
}
