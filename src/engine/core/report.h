// One line per event for developers, and one place that hears of mistakes in resources and code.
#pragma once

#include <functional>
#include <string>
#include <string_view>

/// A line on standard error that whoever started the program should read.
void sayLine(std::string_view line);

/// The same for developers, such as "MessageBox onEnter": only where GAME_LOG is set. Never a password or a
/// token.
void logLine(std::string_view line);

/// Something that a developer must mend: a missing widget, a broken layout. The game goes on with a stand-in;
/// tests fail.
void reportProblem(std::string_view problem);

/// Who hears of problems besides the log; tests set it. An empty function takes it back.
void onProblem(std::function<void(const std::string&)> handler);
