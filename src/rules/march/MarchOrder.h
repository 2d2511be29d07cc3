#pragma once

#include <memory>
#include <optional>

#include "engine/map/Tile.h"
#include "model/ById.h"
#include "model/time.h"
#include "protocol/Value.h"

struct bastionData;
struct soldierNumData;

/// What the player wants before he has chosen who goes.
struct MarchOrder {
  int64_t status = 0;  // a TroopState
  Tile ori, tag;
  ById<soldierNumData> soldiers;  // who may go
  bool fromCity = true;           // they are those at home, not in a stronghold
  Value path = {};                // content of WORLD_MAP_PATH, where the server was asked for the way

  std::shared_ptr<const bastionData> from = nullptr, to = nullptr;  // strongholds between which soldiers move
  std::optional<int64_t> room = {};                                 // left at a rally or an ally
  int64_t waitTime = 0, teamId = 0;  // of a rally: minutes until it leaves, and its id
  Deadline countdown = {};           // until the rally that is joined leaves
  bool onBoss = false;               // that rally's aim
  Value hero = {};                   // of a hero's level: {isWin, revert, revertGem}
  Value ore = {};                    // to dig for ore: {groupId, index}
  int64_t mazeHuntId = 0;
};
