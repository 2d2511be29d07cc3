// Commands whose answer somebody waits for.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "common/winMgr.h"
#include "model/UserDataModel.h"

/// The answers that have this number under the key: {.fits = where("id", mail.id)}.
inline auto where(std::string_view key, int64_t number) {
  return ownerless([key, number](const Value& c) { return c[key].toInt() == number; });
}

/// How `request` waits for an answer.
struct Waiting {
  /// The type that answers; the command's own unless given.
  std::optional<MsgType> answer = {};
  /// Whether an answer of that type belongs to this command; any does unless given.
  Owned<bool(const Value& content)> fits = {};
  /// Only this button rests meanwhile. Without one the wait mask keeps all touches away.
  Weak<Node> button = nullptr;
  /// The server has refused something, the connection was lost, or nothing came in time.
  Owned<void()> failed = {};
  /// What follows the answer is unwelcome after a refusal.
  bool refusalEnds = false;
  std::optional<ServerKind> server = {};  // that of messages.def unless given
};

/// How `View::shows` asks. Where no answer comes, the window doesn't open.
struct Asking {
  // ---- as in Waiting
  std::optional<MsgType> answer = {};
  Owned<bool(const Value& content)> fits = {};
  Weak<Node> button = nullptr;
  /// The window opens at once, and goes on while the answer is on its way.
  bool later = false;
  /// Whoever opens the window has the answer already; it is asked for only when that is old.
  bool isKnown = false;
  std::optional<ServerKind> server = {};
};

/// Who waits: the player, keeping still or going on at once, or a window that looks whether what it shows is
/// still true.
enum class Asker { player, hastyPlayer, window };
/// Sends a command for `request` and the like. What it returns lasts as long as an answer may come.
Weak<Node> ask(const Message& command, Callback<void(const Value& content)> done, Waiting how, Asker asker);

/// Sends a command and waits. Whatever happens, the button or the mask is let go, and `done` or `failed` is
/// called once. A refusal does not say what it refuses: `failed` hears of it, but should the answer come all
/// the same, so does `done`.
///
///   request(build::MSG_ACHIEVENMENT_GET(id), own([this](const Value&) { refresh(); }));
void request(const Message& command, Owned<void(const Value& content)> done = {}, Waiting how = {});

/// Whether the player has ordered or asked for something that may still be refused.
bool isOrderPending();
/// A server has refused something, and doesn't say what: whoever waits hears of it. True if that is a window
/// that has asked anew, so that the player need not read why.
bool endRefused();

/// Asks first, and sends once the player has agreed. With a key he may choose not to be
/// asked again that day.
void confirmThenSend(const std::string& question, const Message& command, const std::string& notAgainKey = "",
                     Owned<void(const Value& content)> done = {}, Waiting how = {});
