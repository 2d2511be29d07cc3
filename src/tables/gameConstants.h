#pragma once

#include <cstdint>

/// Numbers and short texts that the makers of the game set: rows of CFG_CONST. The first ones are those of a
/// PriceKind.
enum GameConstant : int64_t {
  DEFENCE_BY_DISTANCE = 17,
  STAMINA_FOR_HERO = 20,  // and for a dig
  LOAD_OF_DIG = 21,
  STAMINA_RECOVERY = 23,
  PRICES_OF_ALLIANCE_NAMES = 27,
  PRICES_OF_LORD_NAME = 28,
  PRICE_OF_RECALL = 31,
  PRICE_OF_SPEED = 32,
  STAMINA_FOR_BOSS = 34,
  STAMINA_FOR_EVENT = 36,
  PARTS_FOR_HEALING = 43,
  STAMINA_FOR_DRAGON = 44,
  VIP_FOR_TEAMS = 46,
  PRICES_OF_CROSS_MOVES = 59,
  TIME_IN_FLAG_BATTLE = 62,
  QUICK_TREATMENT = 63,
  DRAGON_CALLS = 66,
  STAMINA_FOR_TYRANT = 72,
  HOLY_LAND_LEVELS = 73,
  GEMS_FOR_BINDING = 74,
  LEVELS_FOR_BINDING = 75,
  LAND_GIFT_AFTER = 76,
  FORECAST_STEPS = 77,
};
