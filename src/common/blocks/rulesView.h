#pragma once

#include <string>

/// What a game or an event is about, in a window of its own. "#n" begins a new line.
void showRules(const std::string& text);
