// The lists of those who lead and of what their places win, by the numbers under which they are asked for.
#pragma once

#include <cstdint>

/// WORLD_RANK_LIST; of the mines ACTIVITY_DIGORE_RANK.
struct RankType {
  enum : int64_t {
    PERSONAL = 1,
    ALLIANCE = 2,
    PLUNDER = 3,
    PVPSCORE = 4,
    PROMITION_SINGLE = 5,  // a stage of the timed contest
    PROMITION_TOTAL = 6,
    PROMITION_HISTORY = 7,
    PROMITION_NEWYEAR = 8,
    PROMITION_NEWYEARTOTAL = 9,
    PROMITION_MEDAL = 10,
    PROMITION_MEDALTOTAL = 11,
    CROSS_SCORE_RANK = 12,
    ACHIEVEMENT = 13,
    PAY_RANK = 14,
    COST_RANK = 15,
    BOSS_ACT_FAMILY_RANK = 16,
    HERO_LEVEL_RANK = 17,
    HERO_LEVEL_RANK_OF_ALL = 18,  // servers
    RESIST_INVASION_RANK = 19,
    NET_PAY_RANK = 21,
    NET_COST_RANK = 22,
    NETBATTLE_PERSON = 101,
    NETBATTLE_SERVER = 102,
    DIGORE_MERITS = 103,
    DIGORE_ATTACKED = 104,
    DIGORE_ATTACKERS = 105,
    DIGORE_SCORE_RANK = 201,  // these two are pages of the client, with the lists of the mines
    DIGORE_ENEMY_RANK = 202,
    FAMILY_BARBARIAN_BOSS_RANK = 1110,
  };
};

/// ACTIVITY_LIMIT_REWARDS.
struct PrizeType {
  enum : int64_t {
    STAGE = 1,  // of the timed contest
    CONTEST = 2,
    NEWYEAR_STAGE = 3,
    NEWYEAR = 4,
    MEDAL_STAGE = 5,
    MEDAL = 6,
    PAY = 9,
    COST = 10,
    BOSS = 11,
    RESIST_INVASION = 12,
    NET_PAY = 15,
    NET_COST = 16,
    UPPER_MINES = 17,
    MIDDLE_MINES = 18,
    LOWER_MINES = 19,
    POWER = 20,
    ARENA = 21,  // and the two that follow, for its divisions
    SHIP_DAILY = 21,
    SHIP_SEASON = 22,
    STRONGEST_LORD = 24,
    WAVES = 55,  // of an invasion; ACTIVITY_RESISTINVASION_REWARDS tells them
  };
};
