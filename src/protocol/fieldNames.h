#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "protocol/Message.h"

/// Every command with the names of its fields.
struct CommandFields {
  MsgType type;
  std::string_view fields;
};
inline constexpr CommandFields allCommands[] = {
#define MESSAGE(name, number)
#define COMMAND(name, number, server, parameters, ...) {MsgType::name, #__VA_ARGS__},
#define OTHER_COMMAND(name, number, server, ...) {MsgType::name, #__VA_ARGS__},
#include "protocol/messages.def"
};
/// Null for what only servers say.
constexpr const CommandFields* findCommand(MsgType type) {
  const auto* known = std::ranges::find(allCommands, type, &CommandFields::type);
  return known == std::end(allCommands) ? nullptr : known;
}

/// Takes the first of several names from them: "id, index, typeid_", as messages.def has them.
inline std::string_view takeName(std::string_view& names) {
  const size_t end = std::min(names.find(','), names.size());
  std::string_view name = names.substr(0, end);
  if (name.ends_with('_')) name.remove_suffix(1);
  names.remove_prefix(std::min(end + 2, names.size()));
  return name;
}
