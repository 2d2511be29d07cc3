// What the rows of the game's tables come to: times, output and prices. The client foretells with them what
// the servers reckon with. `faster` and the like are the lord's bonuses from LORD_INFO, as fractions. Times
// are seconds.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

// ---- gems

/// What the price of an amount goes by: a CFG_CONST row of brackets.
enum PriceKind : int64_t {
  PRICE_BUILD_TIME = 1,
  PRICE_JOB_TIME = 2,  // training, healing and all else that takes time
  PRICE_TECH_TIME = 3,
  PRICE_FOOD = 4,
  PRICE_WOOD = 5,
  PRICE_STONE = 6,
  PRICE_GOLD = 7
};

/// Gems for one unit when so many are bought at once. "60:2,3600:1": up to 60 at 2 each, all else at 1.
double gemsForOne(const Value& brackets, double amount);

// ---- work

/// The value for n workers on the line through (a, va) and (b, vb), also beyond them.
double lerpByWorkers(double n, double a, double b, double va, double vb);

/// `building`: the row that is built.
double secondsToBuild(const Value& building, double workers, double faster);
/// Of a field in an hour.
int64_t outputOf(const Value& building, double workers);
/// `building`: the row of the one that studies it.
double secondsToStudy(const Value& tech, const Value& building, double workers, double faster);

// ---- marches

/// `slowest`: the "speed" of the slowest soldier.
double secondsToMarch(double tiles, double slowest, double faster);
