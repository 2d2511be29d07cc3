// Mails to other players.
#pragma once

#include <string>

#include "engine/net/Http.h"

/// To whom, and by which server.
struct Addressee {
  std::string name;  // empty: the player says it
  bool alliance = false, cross = false;
};
void writeLetter(const Addressee& to);

/// Its words pass a check first. The player is told what became of it; `sent` is called if it went out.
/// Dropping the result ends the check.
[[nodiscard]] HttpRequest sendLetter(const Addressee& to, const std::string& title, const std::string& text,
                                     Owned<void()> sent);
