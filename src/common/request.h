// Commands whose answer somebody waits for.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "common/winMgr.h"
#include "model/UserDataModel.h"
#include "protocol/Connection.h"

/// The answers that have this number under the key: {.fits = where("id", mail.id)}.
inline auto where(std::string_view key, int64_t number) {
  return ownerless([key, number](const Value& c) { return c[key].toInt() == number; });
}

/// How the game waits for an answer.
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
  /// The window opens at once, and goes on while the answer is on its way.
  bool later = false;
  /// Whoever opens the window has the answer already; it is asked for only when that is old.
  bool isKnown = false;
  std::optional<ServerKind> server = {};  // that of messages.def unless given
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

/// A server has refused something, and doesn't say what: whoever waits hears of it. True if that is a window
/// that has asked anew, so that the player need not read why.
bool endRefused();

/// What is shown may be old: a broken link is mended, or a new day may have begun.
void onOutdated(View& window, Owned<void()> f);

/// Asks for what a window shows: `fill` gets the answer, or `onMessage` hears it. What happens while the link
/// is broken is never told, nor is all that midnight brings: so the newest question of each kind is asked
/// anew then, and what it shows stays if that is refused. The same happens when others have changed what it
/// is about (`changes` in request.cpp). `fill` leaves alone what the player has chosen: it finds that again
/// by what it is, not by its row.
///
///   askFor(*this, build::MSG_TITLE_LIST());
void askFor(View& window, const Inquiry& question, Owned<void(const Value& content)> fill = {},
            Waiting how = {});
/// Whether `fill` is called for a window that has asked by itself. Lists stay where they are scrolled to
/// then.
bool fillsAnew();
/// Opens a window when the answer is there; one that is open already gets the new content. It asks anew as
/// with `askFor`.
///
///   openOnReply<rankView>(build::FAMILY_LIST(),
///                         [](rankView& window, const Value& content) { window.setRanks(content["list"]); });
///
/// One that reads the player's state needs no filling.
template <class T>
void openOnReply(const Inquiry& question, Owned<void(T& window, const Value& content)> fill = {},
                 Waiting how = {}) {
  if (T* open = winMgr::getWindow<T>(); open && !fill) return winMgr::bringToFront(open->node(), me::Z_POPUP);
  winMgr::openOnce<T>([=](T& window) {
    if (!fill) return window.shows(question, {}, how);
    window.shows(
        question, [=, &window](const Value& content) { fill(window, content); }, how);
  });
}

/// Asks first, and sends once the player has agreed. With a key he may choose not to be
/// asked again that day.
void confirmThenSend(const std::string& question, const Message& command, const std::string& notAgainKey = "",
                     Owned<void(const Value& content)> done = {}, Waiting how = {});
