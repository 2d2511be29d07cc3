// What screens need of the servers besides the game's own connection.
#pragma once

#include <string>
#include <string_view>

#include "engine/net/Http.h"
#include "protocol/Value.h"

namespace me {

/// Asks a web address for JSON. Anything else that comes back, or nothing in time, is a failure. Dropping the
/// result ends the request, so a view keeps it: request_ = me::httpGetJson(url, ...).
[[nodiscard]] HttpRequest httpGetJson(const std::string& url, Owned<void(const Value& reply)> onOk,
                                      Owned<void()> onFail = {});

/// An address from the account server made complete: it may come without "http://", or with blanks around it.
std::string prepareServerUrl(std::string_view address);

/// The connection was lost during play, or the server does not take the player back: over everything else the
/// player may try again or sign in anew.
void showNetInterrupt();
void hideNetInterrupt();

}  // namespace me
