#pragma once

#include <optional>
#include <string>

#include "engine/map/Tile.h"
#include "model/Host.h"
#include "model/formatText.h"
#include "model/records/Record.h"
#include "model/time.h"

/// One side of a rally.
struct rallySideData : Record {
  std::string family = c["family"].toText(), leader = c["leader"].toText();
  int64_t player = c["player"].toInt(), playerMaxNum = c["playerMaxNum"].toInt();
  Value playerList = c["playerList"];      // names
  int64_t attackId = c["teamId"].toInt();  // of the attackers
  std::string camp = c["camp"].toText();
};

/// Several players' armies that gather at a leader and then march on one target.
struct rallyTeamData : Record {
  int64_t warType = 0;  // 1: by the player's alliance, 0: against it
  int64_t teamId = c["teamId"].toInt();
  std::string name = host().resolveTextByMode(c["name"], c["language"].toInt() == 1);  // of the target
  int64_t status = c["status"].toInt();                                                // a TroopState
  Deadline countTime{c["countTime"]};
  Value time = c["time"];
  int64_t centerId = c["centerId"].toInt();  // BUILDING row of a city's centre
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
  rallySideData attacker{c["attacker"]};
  std::optional<rallySideData> defener;
  int64_t ConergeType = c["tp"].toInt();  // 0: on a city, 1: on the throne, 2: on a boss
  bool isJoin = c["isJoin"].toBool();     // the player takes part
  int64_t bossId = c["bossId"].toInt();
};

/// The rally that the player looks at.
struct rallyQueueData : Record {
  int64_t teamId = c["teamId"].toInt();
  int64_t status = c["status"].toInt();
  Deadline countTime{c["countTime"]};
  double totalTime = c["time"].toNumber() / 1000;  // seconds
  int64_t targetCenterId = c["targetCenterId"].toInt();
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
  int64_t leaderX = c["ox"].toInt(), leaderY = c["oy"].toInt();  // where it gathers
  std::string familyName = c["familyName"].toText(), leaderName = c["leaderName"].toText();
  int64_t soliderNum = c["soliderNum"].toInt(), maxSoliderNum = c["maxSoliderNum"].toInt();
  int64_t room() const { return maxSoliderNum - soliderNum; }
  int64_t playerNum = c["playerNum"].toInt(), maxPlayerNum = c["maxPlayerNum"].toInt();
  int64_t ConergeType = c["tp"].toInt();
  /// Of a player; the throne and beasts are named by the id of a text.
  std::string targetName = ConergeType == 0 ? c["targetName"].toText() : textOrTid(c["targetName"]);
  std::string camp = c["camp"].toText();
  int64_t bossType = c["bossType"].toInt();
};

/// An army in a rally, or one that reinforces a city.
struct rallyArmyData : Record {
  int64_t armyId = c["armyId"].toInt(), status = c["status"].toInt();
  Deadline counttime{c["counttime"]};
  Value army = c["army"];                 // list of [soldier id, count]
  std::string name = c["name"].toText();  // of its lord
  int64_t shipId = c["shipId"].toInt();
  Value city = c["ctiy"];
  int64_t fightPower = c["fightPower"].toInt();
};

/// Everything about one army that supports the player.
struct convergeAidData : Record {
  int64_t armyId = c["armyId"].toInt(), status = c["status"].toInt();
  Deadline counttime{c["counttime"]};
  Value time = c["time"], army = c["army"];
  std::string name = c["name"].toText();
  int64_t shipId = c["shipId"].toInt();
  Value desable = c["desable"], source = c["source"], flag = c["flag"], index = c["index"];
  Tile point{c["x"].toInt(), c["y"].toInt()};
};

struct teamHistoryData : Record {
  Value win = c["win"], rType = c["rType"], time = c["time"], attacker = c["attacker"],
        defener = c["defener"];
};

struct defensHistoryData : Record {
  std::string name = c["name"].toText();
  int64_t num = c["num"].toInt();
  Value time = c["time"];
};

/// Somebody marches on the player.
struct warningData : Record {
  int64_t uid = c["uid"].toInt();
  std::string name = host().resolveTextByMode(c["name"], c["language"].toInt() == 1);
  std::string family = c["family"].toText(), shorName = c["shorName"].toText();
  Value time = c["time"];
  int64_t ox = c["ox"].toInt(), oy = c["oy"].toInt(), x = c["x"].toInt(), y = c["y"].toInt();  // from, to
  int64_t status = c["status"].toInt();  // 50, 88 and 2000 only scout
  Value city = c["city"];                // there if it goes to the city
  Deadline countTime{c["countTime"]};    // until they arrive
};
