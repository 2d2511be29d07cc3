// What stands on the world map, and whose it is.
#pragma once

#include <cstdint>

/// What stands on a tile.
enum PointType : int64_t {
  POINT_UNKNOWN = -1,
  POINT_LAND = 0,  // may carry a boss, an event or a defence, and may be owned
  POINT_CITY = 100,
  POINT_STATION = 101,
  POINT_CITY_PART = 102,  // the cells around its own one
  POINT_FORT = 103,
  POINT_FORT_PART = 104,
  POINT_THRONE = 106,
  POINT_THRONE_PART = 107,
  POINT_STRONGHOLD = 110,
  POINT_MASTER_CITY = 115,
  POINT_MASTER_CITY_PART = 116,
};

/// Whose it is, as the player sees it.
enum OccState : int64_t {
  OCC_STATE_NONE = 0,
  OCC_STATE_HOSTILE = 1,
  OCC_STATE_OWN = 2,
  OCC_STATE_ALLIED = 4,
  OCC_STATE_LXM = 5,
  OCC_STATE_LX = 6,  // a captive
  OCC_STATE_ZS = 7,
};

/// The `type` of a boss's row.
enum BossType : int64_t {
  BOSS_RAIDERS = 0,
  BOSS_PACK = 1,
  BOSS_ELITE = 2,
  BOSS_GREAT_ELITE = 3,
  BOSS_OF_RUNES = 4,
  BOSS_INVADER = 7,
  BOSS_BEAST = 8,
  BOSS_FOR_RALLIES = 9,
  BOSS_OF_FESTIVAL = 10,
  BOSS_FOR_GREAT_RALLIES = 16,
};

/// The `type` of an event's row, where armies have to fight for it.
enum EventType : int64_t { EVENT_BANDITS = 5, EVENT_GUARDED_ITEM = 6 };
