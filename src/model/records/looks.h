#pragma once

#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "model/records/Record.h"
#include "model/time.h"

/// A city skin, a totem, an army adornment or a march skin. `defId` is the row of its first level.
struct skinData : defData<CfgType::SKIN_STRENGTHEN> {
  int64_t id = 0;          // CITY_SKIN row
  int64_t status = -1;     // not owned; 0 owned, 1 in use
  int64_t strengthen = 0;  // row of the level it has; of the first while not owned
  bool permanent = false;
  Deadline duration;  // of a look for a time
};

/// A buff of the whole city.
struct cityBuffData : defData<CfgType::CITY_BUFF> {
  cityBuffData(Value entry = {}) : defData(std::move(entry), "id") {}

  std::string stype = getDef()["stype"].toText();  // the property that it raises
  Deadline countDown{c["countDown"]};
};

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

enum ProtectType : int64_t { PROTECT_TYPE_NEG2 = -2, PROTECT_TYPE_0 = 0, PROTECT_TYPE_1, PROTECT_TYPE_2 };
