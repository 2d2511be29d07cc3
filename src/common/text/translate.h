#pragma once

#include <string>

#include "engine/net/Http.h"

/// Puts a player's text into the language of the game. If that fails the player is told why, and `failed` may
/// put back what stood there. Dropping the result ends it.
///
///   translation_ = translate(notice, own([this](const std::string& text) { setText("notice", text); }));
[[nodiscard]] HttpRequest translate(const std::string& text, Owned<void(const std::string& text)> done,
                                    Owned<void()> failed = {});
