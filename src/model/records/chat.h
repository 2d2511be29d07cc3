#pragma once

#include <string>

/// The last lines of each channel.
struct ChatState {
  std::string chat_draft;
};
