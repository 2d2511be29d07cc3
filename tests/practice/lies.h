// What a liar sends.
#pragma once

#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "folders.h"
#include "protocol/Message.h"
#include "protocol/fieldNames.h"

/// Orders that the scripts of demo/ give, a line each: CITY_GET_RESOURCE {"index":10002}
inline std::vector<Message> sampleOrders() {
  std::vector<Message> orders;
  // Replaces the last part of the path: /src/practice becomes /src/tests/practice/orders.txt.
  // Without the file the list stays empty, and then lie() has nothing to draw from.
  std::ifstream in(std::filesystem::path(PRACTICE_DIR).replace_filename("tests/practice/orders.txt"));
  // The name ends at the first blank, the rest of the line is the content. An unknown name throws
  // at value().
  for (std::string name, content; in >> name && std::getline(in, content);)
    orders.push_back({msgNamed(name).value(), parseJson(content)});
  return orders;
}

/// Orders that a player gives, with some of it changed, and any command of the table: with what is in the
/// game, with numbers that were heard somewhere and may be somebody else's, with senseless ones, and with
/// less or more than belongs there.
class Liar {
 public:
  explicit Liar(uint32_t seed) : chance_(seed) {
    for (const Message& order : samples_) learn(order.c);
  }

  Message lie() {
    // Two of three lies are altered samples, the third is made up from the command table.
    if (below(3)) {
      const Message& sample = samples_[below(samples_.size())];
      Message lie{sample.t, sample.c.copy()};
      for (const auto& [name, known] : sample.c.fields())
        if (!below(sample.c.size())) lie.c.set(name, value(name));
      return lie;
    }
    return lie(allCommands[below(std::size(allCommands))]);
  }
  Message lie(const CommandFields& command) {
    Message lie{command.type};
    for (std::string_view names = command.fields; !names.empty();)
      if (const std::string_view name = takeName(names); below(20)) lie.c.set(name, value(name));
    if (!below(200)) lie.c.set("gift", 1);
    return lie;
  }
  /// The numbers in what somebody was told.
  void hear(const Value& told) {
    // Keeps single numbers other than 0; tables and lists are searched below, the first 20 parts
    // of each.
    if (told.size() == 0 && told.number()) {
      constexpr size_t most = 5000;
      if (heard_.size() < most) heard_.push_back(told);
      // Once 5000 are kept, a new number takes the place of a random one, so fresh ones get in and
      // the store stays bounded.
      heard_[below(heard_.size())] = told;
    }
    for (const Value& part : told.items().first(std::min<size_t>(told.size(), 20))) hear(part);
  }
  // From 0 to end - 1, and end must not be 0. As a condition, below(3) holds two times in three
  // and !below(3) once.
  size_t below(size_t end) { return chance_() % end; }

 private:
  void learn(const Value& content) {
    for (const auto& [name, value] : content.fields()) {
      // Nested fields are filed under their own name, wherever they stood.
      if (!name.empty()) known_[std::string(name)].push_back(value);
      if (value.size()) learn(value);
    }
    if (content.kind() == Value::Kind::list)
      for (const Value& one : content.items()) learn(one);
  }
  Value value(std::string_view name) {
    static const Value senseless[] = {0,
                                      1,
                                      2,
                                      3,
                                      -1,
                                      0.5,
                                      1'000'000'000,
                                      int64_t(1) << 31,
                                      int64_t(1) << 62,
                                      std::numeric_limits<int64_t>::min(),
                                      std::numeric_limits<int64_t>::max(),
                                      1e300,
                                      true,
                                      "",
                                      "1",
                                      "x,y|0:1",
                                      std::string(5001, 'x'),
                                      Value::list({1, 1}),
                                      Value::table({{"id", 1}})};
    const auto known = known_.find(name);
    // A known name gets a sample in 2/3 of all cases, something heard in 1/4 and something
    // senseless in 1/12. An unknown one never gets a sample.
    if (known == known_.end() || !below(3))
      return below(4) && !heard_.empty() ? heard_[below(heard_.size())]
                                         : senseless[below(std::size(senseless))];
    Value sample = known->second[below(known->second.size())];
    if (sample.kind() != Value::Kind::list || below(3)) return sample;
    Value list = Value::list();
    for (const Value& one : sample.items()) {
      // A copy, so that the samples in known_ stay as they were.
      Value other = one.copy();
      for (const auto& [part, value] : one.fields())
        if (!part.empty() && !below(3)) other.set(part, this->value(part));
      list.push(other);
      // One entry in five comes twice, which finds out who checks entries singly but pays for them
      // together.
      if (!below(5)) list.push(other);
    }
    return list;
  }

  const std::vector<Message> samples_ = sampleOrders();
  std::mt19937 chance_;
  // std::less<> lets find() take a string_view as it is.
  std::map<std::string, std::vector<Value>, std::less<>> known_;  // by field
  std::vector<Value> heard_;
};
