#pragma once

#include <string>
#include <vector>

#include "model/ById.h"
#include "model/records/Record.h"
#include "model/time.h"
#include "tables/goods.h"

enum ThroneState : int64_t { THRONE_CLOSED, THRONE_CONTESTED, THRONE_HELD, THRONE_HAS_KING };

/// The contest for the throne.
struct throneData : Record {
  int64_t Thronr_type = c["st"].toInt();                                // a ThroneState
  std::string fsn = c["fsn"].toText(), FamilyName = c["fnm"].toText();  // who holds it
  int64_t PeopleHeart = c["sc"].toInt(), PeopleHeartM = c["msc"].toInt();
  Deadline tm{c["tm"]};               // the king's term
  std::string xy = c["xy"].toText();  // what the king declares
  std::string kingName = c["kingName"].toText();
  Value list = c["list"];  // of {id, curs}
};

struct throneMoraleItem : Record {
  std::string fsn = c["fsn"].toText(), FamilyName = c["fnm"].toText();
  int64_t PeopleHeart = c["sc"].toInt();
  int64_t myf = c["myf"].toInt(1);  // 0: the player's own alliance
};

struct throneMoraleData : Record {
  int64_t Thronr_type = c["st"].toInt(), PeopleHeartM = c["msc"].toInt();
  std::string fnm = c["fnm"].toText();
  int64_t myScore = c["myScore"].toInt(), myRank = c["myRank"].toInt();
  std::vector<throneMoraleItem> list = records<throneMoraleItem>(c["list"]);
};

struct throneStrategyItem : Record {
  int64_t defId = c["defId"].toInt();  // THRONE_STRATEGY row
  Value value = c["value"];
  Deadline strgCD{c["strgCD"]};
};

struct throneStrategyData : Record {
  int64_t type = c["type"].toInt();
  Deadline countdown{c["countdown"]};
  std::vector<throneStrategyItem> Strategy = records<throneStrategyItem>(c["list"]);
};

struct kingdomOfficer : Record {
  int64_t degree = c["degree"].toInt();  // 1: the king; KINGDOM_OFFICER row
  int64_t uid = c["uid"].toInt();
  std::string name = c["name"].toText(), shortName = c["shortName"].toText();
  int64_t fightPower = c["fightPower"].toInt();
  Value wigth = c["wigth"];
};

/// What KINGDOM_TYPE_DETAIL is about, and the tabs of the kingdom's window.
enum KingdomType : int64_t { type_officer = 1, type_foundation, type_nationalPolicy, type_militaryPolicy };

/// The court.
struct kingdomOfficerData : Record {
  ById<kingdomOfficer> list = byId<kingdomOfficer>(c["list"], "degree");
  int64_t kingId = 0, myDegree = 0;  // 0: none
  Deadline countDown = Deadline::seconds(c["countDown"]);
  Deadline autoCountDown = Deadline::seconds(c["autoCountDown"]);  // until somebody becomes king
  std::string kingWorlds = c["kingWorlds"].toText();
  bool updateAble = c["updateAble"].toBool();  // the player may change these words
  bool identity = c["identity"].toBool();
  Value defs = c["defs"];  // list of {id, buffId}
};

/// The treasury.
struct kingdomFoundationData : Record {
  Stock stock = stockOf(c);
  int64_t crystal = c["crystal"].toInt(), contribute = c["contribute"].toInt();
  Value exHistory = c["exHistory"];  // list of texts, the latest last
  int64_t type = type_foundation;
  int64_t salary = c["salary"].toInt();  // 1: the player may draw it
};

struct kingdomPolicy : Record {
  int64_t defId = c["defId"].toInt();                      // KINGDOM_POLICY row
  Deadline countdown = Deadline::seconds(c["countdown"]);  // until it may be published again
  Deadline dTime = Deadline::seconds(c["dTime"]);          // while it is in force
  Stock stock = stockOf(c);
  int64_t gem = c["gem"].toInt();
};

struct kingdomPolicyData : Record {
  int64_t crystal = c["crystal"].toInt();
  ById<kingdomPolicy> list = byId<kingdomPolicy>(c["list"], "defId");
};

/// A mark of the court that everybody sees.
struct kingMark : Record {
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
  std::string familyName = c["familyName"].toText(), playerName = c["playerName"].toText(),
              txt = c["txt"].toText();
  bool mine = c["mine"].toBool();
};
