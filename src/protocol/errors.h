// Why the server refuses a command: it says so by a name, the player reads a text.
#pragma once

#include <span>
#include <string_view>

#include "engine/ui/TextId.h"

struct ErrorText {
  std::string_view name;
  TextId text;
};

/// Sorted by name. Misspelt names are the server's own.
extern const std::span<const ErrorText> errorCodeTexts;

/// "notEnoughGems"_text for "GEM_NOT_ENOUGH"; none for a name that has no text, which is shown as it stands.
TextId errorTextId(std::string_view name);
