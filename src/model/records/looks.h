#pragma once

#include <string>
#include <utility>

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

/// A title that the lord may wear.
struct titleData : defData<CfgType::ROLE_TITLE> {
  titleData(Value entry = {}) : defData(std::move(entry), "id") {}

  bool permanent = c["duration"].toInt() == 0;
  Deadline duration{c["duration"]};
};

/// An artifact that the lord has.
struct artifactData : defData<CfgType::GOD_WEAPON> {
  artifactData(Value entry = {}) : defData(std::move(entry), "id") {}

  int64_t strengthen = c["strengthen"].toInt();  // GOD_WEAPON_STRENGTHEN row of its level
  int64_t breakId = c["breakId"].toInt();        // GOD_WEAPON_BREAK row of its stage
};

/// A buff of the whole city.
struct cityBuffData : defData<CfgType::CITY_BUFF> {
  cityBuffData(Value entry = {}) : defData(std::move(entry), "id") {}

  std::string stype = getDef()["stype"].toText();  // the property that it raises
  Deadline countDown{c["countDown"]};
};
/// A buff raises that property for now.
bool isBuffed(const std::string& property);

enum ProtectType : int64_t {
  PROTECT_TYPE_NEG2 = -2,
  PROTECT_TYPE_NONE = -1,
  PROTECT_TYPE_0 = 0,
  PROTECT_TYPE_1,
  PROTECT_TYPE_2
};
