// What the records of the player's state are made of.
#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "model/ById.h"
#include "model/CfgStore.h"
#include "protocol/Value.h"

/// Base of what is made from an entry of a message. The fields read their first values from the entry:
///   struct warningData : Record {
///     int64_t uid = c["uid"].toInt();
///     Deadline countTime{c["countTime"]};
///   };
/// `warningData{entry}` is then complete, and `warningData{}` holds the defaults.
class Record {
 public:
  Record(Value entry = {}) : c(std::move(entry)) {}
  const Value& told(std::string_view key) const { return c[key]; }

 protected:
  Value c;
};

/// One that stands for a configuration row: its name, picture and cost are in getDef().
template <CfgType kind>
class defData : public Record {
 public:
  /// Some entries name the row by another key.
  defData(Value entry = {}, std::string_view key = "defId")
      : Record(std::move(entry)), defId(c[key].toInt()) {}
  explicit defData(int64_t defId) : defId(defId) {}

  int64_t defId;
  /// Nothing where there is no such row.
  const Value& getDef() const { return cfgStore().row(kind, defId); }
};

/// An entry that takes the place of a known record. Of what makes the thing what it is, these keys, it may
/// leave out what has not changed.
template <class T>
Value completed(const Value& entry, const std::shared_ptr<T>& known,
                std::initializer_list<std::string_view> keys) {
  if (!known) return entry;
  Value whole = entry.copy();
  for (const std::string_view key : keys)
    if (!entry.has(key)) whole.set(key, known->told(key));
  return whole;
}

/// Records within a record: one of each entry of a list, in its order or by the entry's id.
template <class T>
std::vector<T> records(const Value& list) {
  std::vector<T> made;
  for (const Value& entry : list.items()) made.push_back(T{entry});
  return made;
}
template <class T>
ById<T> byId(const Value& list, std::string_view id) {
  ById<T> made;
  for (const Value& entry : list.items()) made.put(entry[id].toInt(), std::make_shared<T>(T{entry}));
  return made;
}
