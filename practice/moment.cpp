#include "practice/moment.h"

#include <exception>
#include <utility>

#include "engine/core/report.h"

static int64_t now = 0;
int64_t serverNow() { return now; }
void setServerNow(int64_t time) { now = time; }

std::mt19937& serverChance() {
  static std::mt19937 chance;
  return chance;
}

Verdict& verdict() {
  static Verdict verdict;
  return verdict;
}

Steps& steps() {
  static Steps steps;
  return steps;
}

void carryOut(const std::function<void()>& step) {
  Steps& all = steps();
  const int64_t number = ++all.last, outer = std::exchange(all.running, number);
  if (!all.leftOut.contains(number)) try {
      step();
    } catch (const std::exception& problem) {
      all.problems.insert(problem.what());
      sayLine(std::string("practice: ") + problem.what());
    }
  all.running = outer;
}
