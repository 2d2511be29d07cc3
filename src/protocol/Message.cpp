/*
 * Turns messages into JSON text frames and back, and tells a command's name, which server takes it
 * and whether it is an order. The table and the cases of isOrder are both generated from
 * messages.def, with its macros defined anew before each include, so both follow the rows there.
 * Lookups go through the table in order and stop at the first match.
 */
#include "protocol/Message.h"

#include <algorithm>
#include <limits>

namespace {

constexpr struct {
  std::string_view name;
  MsgType type;
  TakenBy taker = TakenBy::home;
} msgTypes[] = {
#define MESSAGE(name, number) {#name, MsgType::name},
#define COMMAND(name, number, server, ...) {#name, MsgType::name, TakenBy::server},
#define OTHER_COMMAND(name, number, server, ...) {#name, MsgType::name, TakenBy::server},
#include "protocol/messages.def"
};

}  // namespace

Message makeMsg(MsgType type, const Value& fields) { return {type, fields ? fields.copy() : Value::table()}; }

std::string toJson(const Message& message) {
  return toJson(Value::table({{"t", int(message.t)}, {"v", message.v}, {"c", message.c}}));
}

std::optional<Message> readMessage(std::string_view json, std::string* error) {
  std::string broken;
  const Value envelope = parseJson(json, &broken);
  // A broken text parses to nothing and a missing type reads as -1, so both end in the refusal
  // below, as does a number too large for an int.
  const auto type = envelope["t"].toInt(-1);
  if (type < 0 || type > std::numeric_limits<int>::max()) {
    if (error) *error = broken.empty() ? "it has no type" : broken;
    return {};
  }
  Message message{MsgType(type), envelope["c"], int(envelope["v"].toInt())};
  if (!message.c.size()) message.c = Value::table();  // some peers write an empty table as an empty list
  return message;
}

TakenBy takerOf(MsgType command) {
  const auto* row = std::ranges::find(msgTypes, command, [](const auto& row) { return row.type; });
  return row != std::end(msgTypes) ? row->taker : TakenBy::home;
}

bool isOrder(MsgType command) {
  using enum MsgType;
  // Answered before the generated cases, which therefore cannot make orders of them.
  if (command == AUTH_SIGN_LOGIN || command == AUTH_SIGN_RELOGIN) return false;
  switch (command) {
#define MESSAGE(name, number)
#define COMMAND(name, ...) case name:
#define OTHER_COMMAND COMMAND
// Inquiries and settings expand to no case here and so fall through to the default.
#define INQUIRY(name, ...)
#define SETTING(name, ...)
#include "protocol/messages.def"
    return true;
    default:
      return false;
  }
}

std::string msgName(MsgType type) {
  const auto* row = std::ranges::find(msgTypes, type, [](const auto& row) { return row.type; });
  return row != std::end(msgTypes) ? std::string(row->name) : std::to_string(int(type));
}

std::optional<MsgType> msgNamed(std::string_view name) {
  const auto* row = std::ranges::find(msgTypes, name, [](const auto& row) { return row.name; });
  if (row == std::end(msgTypes)) return {};
  return row->type;
}
