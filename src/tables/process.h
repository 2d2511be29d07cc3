// What the server gives as the cause of a change.
#pragma once

#include <cstdint>

enum Process : int64_t {
  PROCESS_MONSTER = 3,
  PROCESS_ITEM = 11,
  PROCESS_RECHARGE = 12,
  PROCESS_GAIN = 19,
  PROCESS_RECOVERY = 58,
  PROCESS_RECHARGE_2 = 81,
  PROCESS_FOUND = 83,  // items by the way: a tip is enough
  PROCESS_EXP = 106,
  PROCESS_REWARD = 112,  // items that are shown as a reward, like the next three
  PROCESS_RECHARGE_ITEM = 131,
  PROCESS_REWARD_2 = 258,
  PROCESS_REWARD_3 = 263,
  PROCESS_REWARD_4 = 264,
  PROCESS_EXP_GAIN = 268  // experience, and items that are shown as a reward
};
