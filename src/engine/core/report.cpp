/*
 * Writes lines to standard error and passes problems on to one replaceable handler as well.
 */
#include "engine/core/report.h"

#include <cstdio>
#include <cstdlib>

namespace {
std::function<void(const std::string&)> problemHandler;
}

// The length is given because a string_view need not end in a zero byte.
void sayLine(std::string_view line) { std::fprintf(stderr, "%.*s\n", int(line.size()), line.data()); }

void logLine(std::string_view line) {
  // Asked once, at the first call; setting the variable later changes nothing.
  static const bool wanted = std::getenv("GAME_LOG");
  if (wanted) sayLine(line);
}

void reportProblem(std::string_view problem) {
  sayLine(problem);
  if (problemHandler) problemHandler(std::string(problem));
}

void onProblem(std::function<void(const std::string&)> handler) { problemHandler = std::move(handler); }
