#include "tables/formulas.h"

#include <cmath>
#include <sstream>

double gemsForOne(const Value& brackets, double amount) {
  if (amount <= 0) return 0;
  std::istringstream in(brackets.toText());
  double upTo = 0, price = 0;
  for (char mark; in >> upTo >> mark >> price && amount > upTo;) in >> mark;
  return price;
}

double lerpByWorkers(double n, double a, double b, double va, double vb) {
  return a == b ? va : va - (va - vb) * (n - a) / (b - a);
}

/// The same with the bounds and values of rows.
static double lerp(double n, const Value& bounds, const char* a, const char* b, const Value& values,
                   const char* va, const char* vb) {
  return lerpByWorkers(n, bounds[a].toNumber(), bounds[b].toNumber(), values[va].toNumber(),
                       values[vb].toNumber());
}

double secondsToBuild(const Value& row, double workers, double faster) {
  return lerp(workers, row, "farmer", "maxfarmer", row, "time", "time2") / (1 + faster);
}

int64_t outputOf(const Value& row, double workers) {
  return Value(std::floor(1.2 * lerp(workers, row, "infarmer", "inmaxfarmer", row, "out1", "out2"))).toInt();
}

double secondsToStudy(const Value& tech, const Value& building, double workers, double faster) {
  return lerp(workers, building, "infarmer", "inmaxfarmer", tech, "time1", "time2") / (1 + faster);
}

double secondsToMarch(double tiles, double slowest, double faster) {
  return std::floor(tiles * 240 / (slowest * 5 * (1 + faster)));
}
