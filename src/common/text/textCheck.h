// What players write passes a check before others read it, where the game has one.
#pragma once

#include <string>

#include "engine/net/Http.h"

/// Goes on once the name may be used; the player is told if it can't. Dropping the result ends the check.
[[nodiscard]] HttpRequest checkName(const std::string& name, Owned<void()> then);
/// The same for a text. What nobody should say is taken out of it.
[[nodiscard]] HttpRequest checkText(const std::string& text, Owned<void(const std::string& clean)> then);
