#include "engine/core/report.h"

#include <cstdio>

namespace {
std::function<void(const std::string&)> problemHandler;
}

void logLine(std::string_view line) { std::fprintf(stderr, "%.*s\n", int(line.size()), line.data()); }

void reportProblem(std::string_view problem) {
  logLine(problem);
  if (problemHandler) problemHandler(std::string(problem));
}

void onProblem(std::function<void(const std::string&)> handler) { problemHandler = std::move(handler); }
