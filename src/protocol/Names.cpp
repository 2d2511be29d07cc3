/*
 * Builds trees of the field names that tables may have, in test builds only, and checks lookups
 * and whole values against them. The preprocessor turns the field lists of answers.def into text,
 * and the first call of namesOf parses them all. Each level of nested tables is a Names of its
 * own.
 */
#include "protocol/Names.h"

#ifndef NDEBUG

#include <algorithm>

#include "engine/core/report.h"

namespace {

constexpr std::string_view anyName = "*";

const std::map<std::string_view, std::string_view>& records() {
  static const std::map<std::string_view, std::string_view> records{
#define RECORD(name, ...) {#name, #__VA_ARGS__},
#define ANSWER(...)
#include "protocol/answers.def"
  };
  return records;
}

std::map<MsgType, Names> readAnswers() {
  std::map<MsgType, Names> answers;
#define RECORD(...)
#define ANSWER(type, ...) answers.try_emplace(MsgType::type, #type).first->second.add(#__VA_ARGS__);
#include "protocol/answers.def"
  return answers;
}

}  // namespace

// A type without an answer gets an empty entry when first asked for, so any field expected of it
// is reported. References stay valid, as a map does not move its entries.
const Names& namesOf(MsgType type) {
  static auto answers = readAnswers();
  return answers.try_emplace(type, msgName(type)).first->second;
}

Names& Names::field(std::string_view name) {
  const auto at = fields_.find(name);
  return at != fields_.end() ? at->second
                             : fields_.emplace(name, Names(whose_ + "/" + std::string(name))).first->second;
}

std::string_view Names::add(std::string_view names) {
  // With "list[id, price], endTime", the nested call adds id and price to list and returns ",
  // endTime", where this loop goes on. A record named in angle brackets adds its fields at the
  // current level.
  Names* last = this;
  while (!names.empty()) {
    const size_t end = std::min(names.find_first_of(", []{}<>"), names.size());
    const std::string_view name = names.substr(0, end);
    const char mark = end < names.size() ? names[end] : ' ';
    names.remove_prefix(std::min(end + 1, names.size()));
    if (mark == '>')
      add(records().at(name));
    else if (!name.empty())
      last = &field(name);
    if (mark == '[' || mark == '{') names = last->add(names);
    if (mark == ']' || mark == '}') break;
  }
  return names;
}

void Names::addThoseOf(const Value& value) {
  // Entries of a list have empty names, so the fields of all its rows gather in one set.
  for (const auto& [name, entry] : value.fields()) (name.empty() ? *this : field(name)).addThoseOf(entry);
}

void Names::expect(std::string_view name) const {
  if (!inside(name)) reportProblem(whose_ + " has no field " + std::string(name));
}

void Names::expectThoseOf(const Value& value) const {
  for (const auto& [name, entry] : value.fields()) {
    if (!name.empty()) expect(name);
    if (const Names* names = name.empty() ? this : inside(name)) names->expectThoseOf(entry);
  }
}

const Names* Names::inside(std::string_view field) const {
  auto at = fields_.find(field);
  if (at == fields_.end()) at = fields_.find(anyName);
  return at == fields_.end() ? nullptr : &at->second;
}

#endif
