// What the rows of the game's tables come to: times, output and prices. The client foretells with them what
// the servers reckon with. `faster` and the like are the lord's bonuses from LORD_INFO, as fractions. Times
// are seconds.
#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "engine/map/Tile.h"
#include "tables/goods.h"

// ---- gems

/// Gems for one unit when so many are bought at once. "60:2,3600:1": up to 60 at 2 each, all else at 1.
double gemsForOne(const Value& brackets, double amount);

/// What something takes: priceOf(row, 60, PRICE_BUILD_TIME).
struct PriceRequest {
  Stock stock{};
  double time = 0;
  int64_t index = 0;  // PriceKind of the time
  int64_t tech = 1;   // what speeds building up: 0 nothing, 1 the lord's bonus, 2 that of strongholds too
};
PriceRequest priceOf(const Value& row, double seconds = 0, PriceKind kind = PRICE_JOB_TIME);
PriceRequest operator*(PriceRequest one, double count);
/// Gems to have it at once, with fractions: for the time, and for what is lacking. `prices` gives the
/// brackets of a PriceKind.
double gemsAtOnce(const PriceRequest& price, const Stock& owned, const Value& (*prices)(int64_t kind));
/// What is asked in the end.
int64_t wholeGems(double gems);
/// Of so many seconds of building, those that gems have to pay for.
double secondsToPay(double seconds, double faster, double free);

/// What the discount shop takes off, the more the lord has spent there.
double discountFor(double spent);

// ---- work

/// The value for n workers on the line through (a, va) and (b, vb), also beyond them.
double lerpByWorkers(double n, double a, double b, double va, double vb);

/// `building`: the row that is built.
double secondsToBuild(const Value& building, double workers, double faster);
/// Of a field in an hour.
int64_t outputOf(const Value& building, double workers);
/// `building`: the row of the one that studies it.
double secondsToStudy(const Value& tech, const Value& building, double workers, double faster);
/// Of the alliance. `shorter`: the lord's "GuildTechTime".
double secondsOfAllianceStudy(const Value& tech, double shorter);
/// What a gift to such a technology, or help with its study, counts. `more`: the lord's "LianMengMetalAdd".
int64_t contributionFor(const Value& tech, double more);
/// One soldier or trap. A promotion takes as much longer as the better one does.
double secondsToTrain(const Value& soldier, const Value& building, double workers, double faster);

// ---- the wounded and the dead

/// Of so many soldiers whose training costs that. `part`: of which healing takes one.
PriceRequest priceToHeal(const PriceRequest& training, double count, double part, double cheaper,
                         double faster);
/// Gems for so many of a kind, before the lord's discount.
double gemsToRevive(const Value& soldier, double count);

// ---- runes

/// What an appended bonus (RUNE_PROPERTY row) has grown to at a level of its rune: {"Speed", 0.034}. Nothing
/// for a row that makes no sense.
std::pair<std::string, double> appendedBonus(const Value& row, double level);

// ---- marches

/// `slowest`: the "speed" of the slowest soldier.
double secondsToMarch(double tiles, double slowest, double faster);

/// The GameConstant with the stamina that a fight against it takes; 0: what that kind of march takes.
int64_t staminaOfBoss(const Value& boss);

// ---- forts

/// Whether the city is so near that the fort's hero helps it.
bool isHelpedFrom(Tile fort, Tile city);

// ---- voyages

/// Gems to have a ship back at once: a third of what such a time of building costs. `each`: of a second.
int64_t gemsToReturn(double each, int64_t seconds);

/// In percent, that one (SHIP_EXPEDITION row) brings its extra reward to such a ship.
double extraRewardChance(const Value& voyage, int64_t shipType, double power);

// ---- battles

/// Of soldiers as messages list them, [[101, 20]], without any bonus. `soldier` gives the row of an id.
double strengthOf(const Value& army, const Value& (*soldier)(int64_t id));
