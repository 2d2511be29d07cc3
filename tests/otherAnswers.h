#pragma once

#include <algorithm>
#include <cstdlib>

#include "protocol/Value.h"

/// Twelve of whatever a list holds, and names as long as players choose them.
inline Value overfull(const Value& value, std::string_view key = "") {
  if (value.kind() == Value::Kind::text && (key == "name" || key.ends_with("Name")))
    return "Emperor Maximilian";
  if (value.kind() != Value::Kind::table && value.kind() != Value::Kind::list) return value;
  Value copy = value.copy();
  if (value.kind() == Value::Kind::table) {
    for (const auto& [field, entry] : value.fields()) copy.set(field, overfull(entry, field));
    return copy;
  }
  for (size_t i = 0; i < value.size(); ++i) copy.set(i, overfull(value[i]));
  if (value.size() > 0 && std::ranges::all_of(value.items(), [](const Value& one) { return one.size() > 1; }))
    while (copy.size() < 12) copy.push(copy[copy.size() % value.size()]);
  return copy;
}

/// The answer as the variable ANSWERS wants it, "full" or "empty", for pictures of windows that hold more or
/// less than the tests give them.
inline Value asWanted(const Value& answer) {
  static const char* variable = std::getenv("ANSWERS");
  static const std::string_view wanted = variable ? variable : "";
  if (wanted == "full") return overfull(answer);
  if (wanted != "empty" || !answer.size()) return answer;
  if (answer.kind() == Value::Kind::list) return Value::list();
  Value copy = answer.copy();
  for (const auto& [key, field] : answer.fields()) copy.set(key, asWanted(field));
  return copy;
}
