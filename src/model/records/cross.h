#pragma once

#include "protocol/Value.h"

/// Where the player is, and where a message came from.
enum ServerKind : int64_t { SERVER_MAIN = 0, SERVER_CROSS = 1 };

/// The stay on the cross server.
struct CrossState {
  int64_t Cross_Sever_Status = SERVER_MAIN;
  int64_t cross_id = 0, crossId = 0;
  bool officeDegree = false;
};
