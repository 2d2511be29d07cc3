#pragma once

#include <string>

#include "engine/map/Tile.h"
#include "model/time.h"
#include "protocol/Value.h"

/// The lord.
struct RoleState {
  int64_t uid = 0;
  std::string name, faceIcon, source;
  int64_t sid = 0;  // number of the server
  int64_t countryId = 1;
  int64_t lv = 1, exp = 0;
  int64_t grade = 110;  // fight power
  int64_t lilian_upgradLv = 0, lilian_upgradMax = 0;

  int64_t vip = 0, vipExp = 0, todayExp = 0;
  Deadline vipTime;        // VIP is active until then
  Value vip_buys;          // levels whose pack was bought today
  bool iget_free = false;  // took today's free gift
  bool vipshow = false;    // shows the badge

  int64_t currentPower = 0, maxPower = 0;  // stamina; the maximum without getMaxPower()'s bonus
  Deadline recover;                        // the next point of stamina

  int64_t x = 0, y = 0;                    // tile of the city
  Tile majorCityCrood;                     // the same
  int64_t movecity = 0, movecity_num = 0;  // moves left

  int64_t foodPer = 0, woodPer = 0, stonePer = 0;  // output of the city

  int64_t isGuide = 0;
  bool closeMiniGame = true;
  bool showLandTips = false;
  bool bindingReward = false;
  Value updateName;  // 1 or nothing: the next change of name is free
  Deadline mergeCountdown;
};

/// Stamina with the lord's bonus: what the bars show as full.
int64_t getMaxPower();
void chooseCulture(int64_t country);
/// `next`: what the next change costs, as `updateName`.
void renameLord(const std::string& name, const Value& next);
void landTipsShown();
