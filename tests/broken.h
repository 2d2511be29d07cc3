/*
 * Damages a value for tests: each value, the outermost included, has a chance of one in twelve to
 * be replaced whole, and otherwise its parts are tried in turn.
 */
#pragma once

#include <random>

#include "protocol/Value.h"

/// A copy in which some things are missing or of the wrong kind.
inline Value broken(const Value& value, std::mt19937& random) {
  static const Value wrong[] = {{},          true,        -1, INT64_MAX,     INT64_MIN,     -1e300,
                                "tid90001@", "9001:5,:,", "", Value::list(), Value::table()};
  if (random() % 12 == 0) return wrong[random() % std::size(wrong)];
  // The loops walk the original and write only to this copy.
  Value copy = value.copy();
  if (value.kind() == Value::Kind::table)
    for (const auto& [key, field] : value.fields()) copy.set(key, broken(field, random));
  if (value.kind() == Value::Kind::list)
    for (size_t i = 0; i < value.size(); ++i) copy.set(i, broken(value[i], random));
  return copy;
}
