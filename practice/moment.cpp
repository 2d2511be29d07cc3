/*
 * Keeps the server's clock, luck and verdict each in one shared place, and numbers the steps that
 * carryOut runs.
 */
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
  // Two steps at time 5000 become {5000, 1} and {5000, 2}. One that is left out still takes its
  // number, so the later ones keep theirs.
  all.last = {now, all.last.time == now ? all.last.number + 1 : 1};
  const Moment outer = std::exchange(all.running, all.last);
  if (!all.leftOut.contains(all.running)) try {
      step();
    } catch (const std::exception& problem) {
      all.problems.insert(problem.what());
      sayLine(std::string("practice: ") + problem.what());
    }
  all.running = outer;
}
