#pragma once

#include <string>

#include "model/records/Record.h"
#include "model/time.h"

struct crossFightData : Record {
  Value server = c["server"], data = c["data"], begin = c["begin"], close = c["close"];
  std::string name;
};

struct crossPolicyData : Record {
  int64_t id = c["id"].toInt();
  std::string name = c["name"].toText(), des = c["des"].toText();
  int64_t status = c["status"].toInt();
  Value ext = c["ext"];
  bool join = c["join"].toBool();  // the player has signed up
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
