#pragma once

#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "model/time.h"
#include "protocol/Value.h"

struct cityBuffData;
struct skinData;

/// How the lord and the city look, titles, buffs and protection.
struct LooksState {
  // In use: ids of SKIN_STRENGTHEN rows; 0 or nothing for none.
  Value adornment, totem, armyAdornment, armySkin;
  bool showTotem = false;
  // Every look there is, by its CITY_SKIN row.
  ById<skinData> citySkinDatas, citySkinTotemDatas, citySkinArmyDatas, citySkinMarchDatas;

  Value head, image;
  Value title, title_list;

  Deadline protectedTime;
  int64_t protectedType = 0;  // a ProtectType

  /// By the property that they raise, then by the `type` of their row. Some may have run out.
  ById<ById<cityBuffData>, std::string> Role_Buff;
  std::vector<std::shared_ptr<cityBuffData>> buff_list_building_up;  // those on building
};
