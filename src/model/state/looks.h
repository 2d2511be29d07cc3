#pragma once

#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "model/time.h"
#include "protocol/Value.h"

struct artifactData;
struct cityBuffData;
struct skinData;
struct titleData;

/// How the lord and the city look, titles, buffs and protection.
struct LooksState {
  // In use: ids of SKIN_STRENGTHEN rows; 0 or nothing for none.
  Value adornment, totem, armyAdornment, armySkin;
  bool showTotem = false;
  // Every look there is, by its CITY_SKIN row.
  ById<skinData> citySkinDatas, citySkinTotemDatas, citySkinArmyDatas, citySkinMarchDatas;

  Value head, image;
  Value title;                                               // ROLE_TITLE row; 0 for none
  std::vector<std::shared_ptr<const titleData>> title_list;  // those that he has, in the server's order
  ById<artifactData> artifacts;                              // those that he has, by GOD_WEAPON row

  Deadline protectedTime;
  int64_t protectedType = 0;  // a ProtectType

  /// By the property that they raise, then by the `type` of their row. Some may have run out.
  ById<ById<cityBuffData>, std::string> Role_Buff;
  std::vector<std::shared_ptr<const cityBuffData>> buff_list_building_up;  // those on building
};
const LooksState& looksState();
