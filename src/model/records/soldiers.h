#pragma once

#include <map>
#include <string>
#include <utility>

#include "model/ById.h"
#include "model/records/Record.h"
#include "model/time.h"

/// So many soldiers of one kind.
struct soldierNumData : defData<CfgType::CFG_SOLDIER> {
  soldierNumData(int64_t defId, int64_t num) : defData(defId), num(num) {}

  int64_t num;
  int64_t oid = 0;        // the order they came from
  bool idisable = false;  // wounded, in an army that is out
};

struct woundedSoldierData : defData<CfgType::CFG_SOLDIER> {
  woundedSoldierData(int64_t defId, int64_t num, int64_t total = 0)
      : defData(defId), num(num), total(total) {}

  int64_t num;
  int64_t total;  // of these, are being healed
};

/// Wounded soldiers that a hospital heals.
struct treatJobData : Record {
  int64_t bid = c["bid"].toInt();    // plot
  int64_t time = c["time"].toInt();  // milliseconds of the whole job
  Deadline countdown{c["time"].toNumber() - c["ptime"].toNumber()};
  ById<woundedSoldierData> army;
  int64_t signIns = 0;  // when the server told of it
};

/// Soldiers that a barrack trains.
struct trainData : defData<CfgType::CFG_SOLDIER> {
  trainData(Value entry = {});
  /// `ms`: of one soldier. `left`: what the soldier in hand still takes.
  void train(int64_t count, int64_t ms, double left);

  int64_t num = 0;     // not trained yet; 0 once the job is over
  int64_t time = 0;    // milliseconds of one soldier; of the whole job if it is a promotion
  Deadline countdown;  // until all are trained
  int64_t buildIndex;  // plot
  int64_t stype;       // 1: a promotion
  int64_t oid;
};

/// What a barrack may train.
struct trainViewData : Record {
  trainViewData(Value content = {});

  int64_t buildIndex = c["bindex"].toInt();
  int64_t tnum = c["tranum"].toInt();  // most at once
  int64_t totalNum = c["totalNum"].toInt();
  int64_t wonderMax = c["wonderMax"].toInt(), curWonder = c["curWonder"].toInt();
  ById<soldierNumData> list;  // `num`: microseconds that one takes
};

/// The city's army in numbers.
struct CityArmyInfo : Record {
  int64_t soliderNum = c["soliderNum"].toInt();
  int64_t atkTrap = c["atkTrap"].toInt(), totalAtkTrap = c["totalAtkTrap"].toInt();
  int64_t toops = c["toops"].toInt(), totalToops = c["totalToops"].toInt();
  int64_t desableSoliderNum = c["desableSoliderNum"].toInt();
  int64_t totalDesableSoliderNum = c["totalDesableSoliderNum"].toInt();
  int64_t outArmyNum = c["outArmyNum"].toInt(), outDisableNum = c["outDisableNum"].toInt();
  int64_t wonderMax = c["wonderMax"].toInt(), curWonder = c["curWonder"].toInt();
  int64_t normalMax = c["normalMax"].toInt(), curNormal = c["curNormal"].toInt();
};

/// An army outside the city or in a stronghold.
struct soldierOutData : Record {
  soldierOutData(Value entry = {});

  int64_t id = c["id"].toInt(), index = c["index"].toInt();
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
  std::string name = c["name"].toText();  // of the stronghold
  ById<soldierNumData> army, disable;     // fit and wounded
};

/// An army as the player saved it.
struct armyTeam : Record {
  armyTeam(Value entry = {});

  int64_t teamId = c["id"].toInt();
  int64_t shipType = c["ship"].toInt();            // 0: none
  int64_t maxArmyType = c["maxArmyType"].toInt();  // the kind that most are of; 0 for an empty team
  std::map<int64_t, int64_t> army;                 // how many of each soldier
};

/// Healing that the cross server offers for a while.
struct crossQuickTreatData : Record {
  bool show = c["show"].toBool();
  int64_t cid = c["cid"].toInt(), times = c["times"].toInt();
  Deadline countdown = Deadline::seconds(c["countdown"]);
};

struct guardPatrolData : Record {
  int64_t status = c["status"].toInt();
  int64_t times = c["times"].toInt(), max = c["max"].toInt();
  Deadline countdown = Deadline::seconds(c["countdown"]);
};

/// The soldiers in the city by the `bigType` of their row.
std::map<int64_t, ById<soldierNumData>> getSoldiersByBigType();
/// Guards walk by kind, the best of a kind first: they are sorted by this.
std::pair<int64_t, int64_t> guardOrder(int64_t soldierId);
