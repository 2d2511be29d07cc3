// What travels between the client and its servers, and the type table.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "protocol/Value.h"

enum class MsgType : int {
#define MESSAGE(name, number) name = number,
#define COMMAND(name, number, ...) name = number,
#include "protocol/messages.def"
};

/// Which server takes a command: the player's own, the one whose map he is on, or that of a cross-server
/// event.
enum class TakenBy { home, map, cross };
TakenBy takerOf(MsgType command);
/// Whether it changes something, and more when it comes twice.
bool isOrder(MsgType command);

constexpr int PROTOCOL_VERSION = 1;

struct Message {
  MsgType t;
  Value c = Value::table();  // the content
  int v = PROTOCOL_VERSION;

  bool operator==(const Message& other) const = default;
};

/// A command that changes nothing, so that a window may ask it anew.
struct Inquiry : Message {};

/// The content is a copy of the fields, which shares what lists and tables are in them.
Message makeMsg(MsgType type, const Value& fields = {});

/// One text frame, {"t": 259, "v": 1, "c": {}}, and back. What is no message gives nothing and says why.
std::string toJson(const Message& message);
std::optional<Message> readMessage(std::string_view json, std::string* error = nullptr);

/// For logs and scripts. A type that is not in the table is named by its number.
std::string msgName(MsgType type);
std::optional<MsgType> msgNamed(std::string_view name);
