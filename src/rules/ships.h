// What warships are worth and what may be done with them, without widgets.
#pragma once

#include <vector>

#include "model/records/runes.h"

using Ship = std::shared_ptr<const shipData>;

/// So many of an item, as tables have it: "3111:24". Of several the first one.
struct Amount {
  explicit Amount(const Value& cell);
  int64_t item = 0, count = 0;
};

// ---- their types, from 1 on
int64_t shipTypes();
/// SHIP_DATA row of a new ship.
const Value& newShip(int64_t type);
/// SHIP_SKILL rows of the first level, by `order`: one for each skill that such a ship can learn.
std::vector<Value> skillsOf(int64_t type);

// ---- a ship of the player's
int64_t shipPower(const shipData& ship);
/// All the experience that the next level takes; also at the top.
inline bool isTrained(const shipData& ship) { return ship.nowExp >= ship.maxExp; }
/// It has to be broken through before it can rise.
bool isAtCap(const shipData& ship);
/// SHIP_DATA row behind the next cap that holds it back; nothing once all are broken.
Value nextBreakthrough(const shipData& ship);
bool canBreakThrough(const shipData& ship, const Value& next);

/// In percent, that a voyage (SHIP_EXPEDITION row) brings its extra reward.
double extraRewardChance(const shipData& ship, const Value& voyage);

/// What a technology has learned between two of its records.
int64_t gainedExperience(const warshipTechData& before, const warshipTechData& now);

// ---- parts that refit a ship
struct ShipPart {
  int64_t id, defId;  // SHIP_REFIX_SKILL row
  bool isUsed;

  const Value& getDef() const { return cfgStore().row(CfgType::SHIP_REFIX_SKILL, defId); }
};
/// Of one type, those on ships first, the latest before the others.
std::vector<ShipPart> shipParts(int64_t type);
/// Spare parts of the first level.
int64_t spareParts(int64_t quality);
