#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/map/Tile.h"
#include "model/Host.h"
#include "model/records/Record.h"
#include "model/time.h"
#include "tables/places.h"

/// When a guest leaves; one without a time stays.
inline Deadline endOfStay(const Value& ms) { return ms.toNumber() > 0 ? Deadline(ms) : Deadline(); }

struct fortData;
struct heroSkillData;
struct worldTroopData;

/// Who holds a city, a lord point or a throne.
struct overLordData : Record {
  int64_t uid = c["uid"].toInt();
  std::string name = c["name"].toText();
  int64_t centerId = c["centerId"].toInt();  // BUILDING row of the town centre
  std::string familyName = c["familyName"].toText(), shorName = c["shorName"].toText();
  int64_t nationIcon = c["nationIcon"].toInt();
  int64_t roadLen = c["roadLen"].toInt();
  Deadline protectedTime{c["protectedTime"]};
  int64_t protectedType = c["protectedType"].toInt(-1);  // a ProtectType; -1: none
  int64_t cityDefense = c["cityDefense"].toInt(), cityMaxDefense = c["cityMaxDefense"].toInt();
  std::string cityMasterName = c["cityMasterName"].toText();  // whose captive the lord is
  int64_t cityMasterState = c["cityMasterState"].toInt();
  int64_t origin = c["origin"].toInt();
  int64_t type = c["type"].toInt(-1);
  int64_t isInCross = c["isInCross"].toInt();
  std::string camp = c["camp"].toText(), masterCamp = c["masterCamp"].toText();

  bool isProtected() const { return protectedType >= 0; }
  bool hasCityMaster() const { return !cityMasterName.empty(); }
  /// Takes over what the entry has, but never another `uid`.
  void update(const Value& entry);
};

/// A boss on a tile.
struct bossData : Record {
  int64_t bossId = c["bossId"].toInt();
  Deadline bossTime = endOfStay(c["bossTime"]);
  int64_t bossHp = c["bossHp"].toInt(), bossType = c["bossType"].toInt();
  std::string bossUn = host().resolveTextByMode(c["bossUn"], c["language"].toInt() == 1);  // who called it
  bool fk = c["fk"].toBool();  // gives the `extReward` of its row
  Value view = c["view"], bossChange = c["bossChange"];
  Deadline lockTime = Deadline::seconds(c["lockTime"]);

  const Value& getDef() const { return cfgStore().row(CfgType::BOSS_DATA, bossId); }
};

/// One tile of the map, as far as the server has told of it.
struct mapCellData : Record {
  /// `entry`: the point as it was sent.
  mapCellData(Tile crood, int64_t pointType, const Value& entry = {});

  Tile crood;
  int64_t pointType;
  int64_t ownerId = c["uid"].toInt();    // a player; of thrones the fort id, of lord points its negative
  int64_t originUid = c["uid"].toInt();  // the player in any case
  int64_t occState = c["state"].toInt();
  int64_t origin = c["origin"].toInt(-1);  // 1: a lord point, a city that no player owns
  int64_t fortId = 0;                      // of forts, thrones and their parts
  Tile fortPoint{c["px"].toInt(-1), c["py"].toInt(-1)};
  std::vector<std::shared_ptr<const heroSkillData>> buffs;  // of the owner

  int64_t eventId = c["eventId"].toInt();  // 0: none
  Deadline etime = endOfStay(c["etime"]);
  Value data = c["data"];  // what the event holds
  int64_t wagon = c["wagon"].toInt();
  int64_t bossId = -1;

  int64_t pstatus = c.has("time") ? c["pstatus"].toInt() : 0;  // 1: being given up, 2: war-free
  Deadline gtime = Deadline::seconds(c["time"]);               // until that ends
  Deadline giveup{c["giveup"]};                                // of a fort: until it is left

  std::string cityMasterName = c["cityMasterName"].toText(), masterCamp = c["masterCamp"].toText();
  bool show = c["show"].toBool();
  int64_t title = c["title"].toInt();
  int64_t adornment = c["adornment"].toInt(), totem = c["totem"].toInt();
  bool showTotem = c["showTotem"].toBool();
  int64_t cityDestroy = c["cityDestroy"].toInt(), ffrDestroy = c["ffrDestroy"].toInt();
  int64_t throneStatus = c["throneStatus"].toInt();

  int64_t devId = c["devId"].toInt();  // a defence: DEFENSE_EVENT row
  Deadline devTime{c["devTime"]};
  Value devOwner = c["devOwner"], devPect = c["devPect"];
  int64_t devAdornment = c["devAdornment"].toInt();

  int64_t strongHoldId = c["strongHoldId"].toInt(), strongHoldLv = c["strongHoldLv"].toInt();
  int64_t strongHoldType = c["strongHoldType"].toInt();
  std::string strongHoldName = c["strongHoldName"].toText();
  int64_t strongHoldNew = c["strongHoldNew"].toInt();    // 1: being built
  int64_t strongHoldDef = c["strongHoldDef"].toInt(-1);  // -1: not known
  Deadline strongHoldtime = Deadline::seconds(c["strongHoldtime"]);
  int64_t strongDestroy = c["strongDestroy"].toInt();
  int64_t oldStronghold = 0;  // 1: a stronghold stood here before

  struct Capture {
    Deadline capCountDown;  // until the next points
    int64_t capTime;        // seconds between them
    int64_t addScore;
  };
  std::optional<Capture> capture;  // of a fort that earns points

  int64_t getKey() const;
  int64_t getOccState() const;
  /// The land: its name, level and kind.
  const Value& getDef() const;

  bool hasEvent() const { return eventId > 0; }
  const Value& getEventDef() const { return cfgStore().row(CfgType::MAP_RAND_EVENT_DATA, eventId); }
  bool hasDefenseEvent() const { return devId > 0; }
  const Value& getDefenseEventDef() const { return cfgStore().row(CfgType::DEFENSE_EVENT, devId); }
  bool hasBoss() const { return bossId > 0; }
  std::shared_ptr<const bossData> getBossData() const;
  bool isGivingUp() const { return pstatus == 1; }
  bool isWarFree() const { return pstatus == 2 && gtime.left() > 0; }

  std::shared_ptr<const overLordData> getOverLordData() const;
  std::shared_ptr<const overLordData> getThroneData() const;
  /// Of forts and their parts only.
  std::shared_ptr<const fortData> getFortData() const;
  const Value& getFortDef() const;
  /// Of thrones and their parts only.
  std::shared_ptr<const fortData> getThroneFortData() const;

  /// Troops that stay here: a garrison, collectors of the event, archaeologists.
  std::shared_ptr<const worldTroopData> getStationTroop() const;
  std::shared_ptr<const worldTroopData> getEventTroop() const;
  std::shared_ptr<const worldTroopData> getArchTroop() const;
};

/// Troops on the way, or where they stay.
struct worldTroopData : Record {
  int64_t m_TroopId = c["id"].toInt();
  int64_t m_Status = c["status"].toInt();  // a TroopState
  Tile m_OriPoint{c["ox"].toInt(), c["oy"].toInt()}, m_TagPoint{c["x"].toInt(), c["y"].toInt()};
  Value m_Paths = c["list"];                  // the way between them
  std::optional<Tile> throneTarget;           // of a garrison of the throne
  double time = c["time"].toNumber() / 1000;  // seconds that the way takes
  Deadline countdown{c["countdown"]};         // until they are there
  double speed = c["speed"].toNumber();
  int64_t delay = c["delay"].toInt();  // not 0: shown a little later

  int64_t uid = c["uid"].toInt();  // negative: monsters
  std::string name = c["name"].toText(), familyName = c["familyName"].toText(),
              shorName = c["shorName"].toText();
  int64_t power = c["power"].toInt(), degree = c["degree"].toInt();
  Value hero = c["hero"];  // list of {id, level}
  int64_t leader = c["leader"].toInt(), teamUid = c["teamUid"].toInt(), teamSlot = -1;
  int64_t occ = c["type"].toInt();          // whose they are, as the player sees it
  int64_t queueTag = c["index"].toInt(-1);  // place in the player's queue
  int64_t tm = c["tm"].toInt();             // orders that queue
  int64_t adornment = c["adornment"].toInt(), armyAdornment = c["armyAdornment"].toInt();
  int64_t armySkin = c["armySkin"].toInt();
  Value pet = c["pet"];

  double archBookTime = c["archBookTime"].toNumber() / 1000;  // seconds that a find takes

  // ---- of collectors
  double cTotalData = c["cTotalData"].toNumber(), cData = c["cData"].toNumber();  // cData: had at first
  double cSpeed = c["cSpeed"].toNumber();                                         // a second
  Deadline collected = Deadline::seconds(cSpeed > 0 ? (cTotalData - cData) / cSpeed : 0);
  /// What they have still to collect.
  double getLeftData() const {
    return cSpeed > 0 ? double(collected.left()) / 1000 * cSpeed : cTotalData - cData;
  }
};

/// Null where the server has told of nothing.
std::shared_ptr<const mapCellData> getCellData(Tile tile);
/// The player, as others see them on the map.
std::shared_ptr<const overLordData> getMyOverLordData();

/// Puts a fort, a throne or a master city on the map, with the cells around it that belong to it.
void putMapCell(std::shared_ptr<mapCellData> cell);
