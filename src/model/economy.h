// Previews of what the server will charge or grant. Times are seconds.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "tables/formulas.h"

// ---- gems

/// Gems for one unit when so many are bought at once.
double getGemPrice(int64_t kind, double amount);

/// The resources that the player has.
Stock ownedStock();
/// How many of something he can pay for with them, but at least one.
double maxAffordable(const PriceRequest& one);

/// Gems for the time and for what the player lacks, with fractions. `freeTaken`: the time is already without
/// what the lord builds for free.
double getFinishNowGems(PriceRequest price, bool freeTaken = false);
/// The same as it is asked, whole.
int64_t gemsFor(const PriceRequest& price, bool freeTaken = false);

// ---- times and output

/// What a property of the lord makes of a time.
double getPropertyFactor(std::string_view key);

double getBuildTimeByWorkers(double n, const Value& buildingRow);
int64_t getOutputByWorkers(double n, const Value& buildingRow);
/// Research in a building of that row.
double getTechTime(const Value& techRow, const Value& buildingRow, double n);
/// Research in the building that has begun it. `type`: of that building.
double getTechTimeByWorkers(const Value& techRow, double n, std::string_view type = {});

// ---- runes

/// A bonus of a rune as screens write it: the LORD_INFO name of `k`, then `v` and `unit`.
struct RuneAptAttr {
  int64_t id;  // RUNE_PROPERTY row
  std::string k, v, unit;
};
std::vector<RuneAptAttr> getRuneAptAttrs(int64_t runeLevel, const Value& aptitudeIds);

std::vector<Value> getAltarBuildingRows();
/// The level of runes that an altar allows; nothing for an unknown row.
Value getAltarExtLevel(int64_t buildingId);
