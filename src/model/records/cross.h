#pragma once

#include <optional>

#include "protocol/Value.h"

/// Where the player is, and where a message came from.
enum ServerKind : int64_t { SERVER_MAIN = 0, SERVER_CROSS = 1 };

/// Values of `crossId`.
enum CrossActivity : int64_t { CROSS_ACT_NETBATTLE = 1, CROSS_ACT_FLAG = 3 };

/// The stay on the cross server.
struct CrossState {
  int64_t Cross_Sever_Status = SERVER_MAIN;
  int64_t cross_id = 0, crossId = 0;
  bool officeDegree = false;
};

/// How many tiles the map has that the player is on; nothing where there is none. Tiles count from 0.
std::optional<int64_t> getMapSizeX();
std::optional<int64_t> getMapSizeY();
