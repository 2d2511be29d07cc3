// Previews of what the server will charge or grant. Times are seconds.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "tables/goods.h"

// ---- gems

/// Gems for one unit when so many are bought at once.
double getGemPrice(int64_t kind, double amount);

/// The resources that the player has.
Stock ownedStock();

/// What is to be had at once: getFinishNowGems({.stock = stockOf(row), .time = 60, .index =
/// PRICE_BUILD_TIME}).
struct PriceRequest {
  Stock stock{};
  double time = 0;
  int64_t index = 0;  // PriceKind of the time
  int64_t tech = 1;   // what speeds building up: 0 nothing, 1 the lord's bonus, 2 that of strongholds too
};

/// Gems for the time and for what the player lacks, with fractions: callers round up. `freeTaken`: the time
/// is already without what the lord builds for free.
double getFinishNowGems(const PriceRequest& request, bool freeTaken = false);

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
