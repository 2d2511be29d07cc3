// What screens need of the servers besides the game's own connection.
#pragma once

#include <string>
#include <string_view>

#include "engine/net/Http.h"
#include "protocol/Value.h"

namespace me {

/// Asks a web address for JSON. Anything else that comes back, or nothing in time, is a failure. Dropping the
/// result ends the request, so a view keeps it: request_ = me::httpGetJson(url, ...).
[[nodiscard]] HttpRequest httpGetJson(const std::string& url, Callback<void(const Value& reply)> onOk,
                                      Callback<void()> onFail = {});

/// An address from the account server made complete: it may come without "http://", or with blanks around it.
std::string prepareServerUrl(std::string_view address);

/// The server has not taken the player back after a lost connection: over everything else it offers to sign
/// in anew, until it is hidden.
void showNetInterrupt();
void hideNetInterrupt();

}  // namespace me
