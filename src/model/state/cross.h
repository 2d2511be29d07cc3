#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "model/time.h"
#include "protocol/Value.h"

struct crossFightData;
struct crossPolicyData;
struct crossThroneEndData;
struct crossThroneOccupyData;
struct rankItemData;

/// Where the player is, and where a message came from.
enum ServerKind : int64_t { SERVER_MAIN = 0, SERVER_CROSS = 1 };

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
