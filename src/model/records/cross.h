#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "model/records/Record.h"
#include "model/time.h"

/// Where the player is, and where a message came from.
enum ServerKind : int64_t { SERVER_MAIN = 0, SERVER_CROSS = 1 };

/// Cross-server activities, each with a map of its own: `crossId`.
enum CrossActivity : int64_t {
  CROSS_ACT_NETBATTLE = 1,
  CROSS_ACT_PVP = 2,  // played from the own server
  CROSS_ACT_FLAG = 3,
  CROSS_ACT_ALLIANCE_WAR_A = 5,
  CROSS_ACT_ALLIANCE_WAR_B = 6,
  CROSS_ACT_ALLIANCE_WAR_C = 7,
};

struct crossFightData : Record {
  Value server = c["server"], data = c["data"], begin = c["begin"], close = c["close"];
  std::string name;
};

struct crossPolicyData : Record {
  int64_t id = c["id"].toInt();
  std::string name = c["name"].toText(), des = c["des"].toText();
  int64_t status = c["status"].toInt();
  Value ext = c["ext"];
  Deadline time{c["time"]};
};

struct crossThroneOccupyData : Record {
  std::string mstShortName = c["mstShortName"].toText(), mstName = c["mstName"].toText();
  std::string shortName = c["shortName"].toText(), name = c["name"].toText();
  Value win = c["win"];
};

/// A server in the result of a contest.
struct crossThroneEndData : Record {
  int64_t id = c["id"].toInt();
  std::string shortName = c["sn"].toText(), name = c["nm"].toText();
  std::string mstShortName = c["mstSn"].toText(), mstName = c["mstNm"].toText();  // empty: it has no master
  int64_t score = c["sc"].toInt();
};

/// A player in the score ranks, at the place that the list gives.
struct rankItemData : Record {
  Value item = c["item"];
  int64_t uid = item[0].toInt(), score = item[1].toInt();
  std::string rname = item[2].toText(), Severid = item[3].toText(), SeverName = item[4].toText();
  int64_t level = item[5].toInt();
};

/// The stay on the cross server.
struct CrossState {
  int64_t Cross_Sever_Status = SERVER_MAIN;
  int64_t cross_st = 0, cross_id = 0;  // the event that the own server tells of
  Deadline cross_time;                 // until it ends, if that was told
  int64_t crossId = 0;                 // a CrossActivity
  struct Home {
    int64_t UserX, UserY, lansize, Maxlansize;
  };
  std::optional<Home> Cross_Sever_User;  // what the player goes back to

  bool officeDegree = false;  // holds an office, and may set marks
  int64_t degUseVoice = 0;    // rank from which one may speak
  Value throne_plot;          // thrones of the map: list of {x, y, name, my}
  bool movecity_canable = false;
  Deadline movecity_cd;  // the city may be moved for so long

  std::vector<std::shared_ptr<crossFightData>> CrossSeverRank;
  std::vector<std::shared_ptr<rankItemData>> CrossScoreRank;
  std::vector<std::shared_ptr<crossPolicyData>> Cross_PolicyData_Military;
  std::shared_ptr<crossThroneOccupyData> Cross_Throne_Occupy;
  std::vector<std::shared_ptr<crossThroneEndData>> Cross_Throne_End;
  Value crossSaleList;  // lots of the auction
};
