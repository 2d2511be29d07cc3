#pragma once

#include <map>

#include "model/ById.h"
#include "model/records/Record.h"
#include "model/time.h"

struct runeData : defData<CfgType::RUNE_DATA> {
  int64_t id = c["id"].toInt();
  int64_t glv = c["glv"].toInt();  // RUNE_STRENGTH row
  Value aptPro = c["aptPro"];
  Value apt = c["apt"];  // list of RUNE_PROPERTY ids
  int64_t star = c["star"].toInt(), fight = c["fight"].toInt();
  Value lock = c["lock"];
  int64_t plan = c["plan"].toInt(), index = c["index"].toInt();  // where it is worn
  int64_t awakeTimes = c["awakeTimes"].toInt();
  int64_t runeSkillId = c["runeSkillId"].toInt();          // 0: not awakened
  int64_t nextRuneSkillId = c["nextRuneSkillId"].toInt();  // rolled, and not yet taken
  bool isnew = false;                                      // not looked at yet
};

/// A pool to draw runes from.
struct runeSearchData : Record {
  int64_t free = c["free"].toInt(), freeNum = c["freeNum"].toInt();  // free draws, and those taken
  Deadline freeTime = Deadline::seconds(c["freeTime"]);              // until the next one
};

struct shipData : defData<CfgType::SHIP_DATA> {
  enum : int64_t { withArmy = 1, onGuard, ready, atSea };

  int64_t type = c["type"].toInt();
  int64_t status = c["staus"].toInt();
  int64_t nowExp = c["exp"].toInt(), nowFire = c["endure"].toInt();
  int64_t overfull = c["overfull"].toInt();  // the highest cap of levels that was broken
  Value baseShipCfg = getDef();
  int64_t maxExp = cfgStore().row(CfgType::SHIP_DATA, baseShipCfg["nextid"])["exp"].toInt();  // 0: at the top
  std::map<int64_t, Value> skills;  // SHIP_SKILL rows by their `order`
  bool isNew = false;

  shipData(Value entry = {});
};

struct warshipTechData {
  Value cfg;  // SHIP_TECH row
  int64_t exp;
};

/// An expedition.
struct shipTaskData : Record {
  enum : int64_t { waiting, sailing, finished };

  int64_t taskId = c["id"].toInt(), shipId = c["sd"].toInt();
  int64_t taskStatus = c["st"].toInt();
  int64_t taskStatusOld = taskStatus;  // before the last change
  Deadline leftTime{c["tm"]};

  /// Gems that finish it now.
  int64_t tprice() const;
};

struct ShipSailData : Record {
  int64_t taskTm = c["tm"].toInt(), taskMax = c["max"].toInt();
  Value taskFs = c["fs"];
  ById<shipTaskData> taskData = byId<shipTaskData>(c["list"], "id");
};
