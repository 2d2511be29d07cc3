// Marches of the player: the windows that send, hurry and call back his armies.
#pragma once

#include <memory>
#include <optional>
#include <string>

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
  Value path = {};                // content of WORLD_MAP_PATH, where the server was asked for the way

  std::shared_ptr<bastionData> from = nullptr, to = nullptr;  // strongholds between which soldiers move
  std::optional<int64_t> room = {};                           // left at a rally or an ally
  int64_t waitTime = 0, teamId = 0;  // of a rally: minutes until it leaves, and its id
  Deadline countdown = {};           // until the rally that is joined leaves
  bool onBoss = false;               // that rally's aim
  Value hero = {};                   // of a hero's level: {isWin, revert, revertGem}
  Value ore = {};                    // to dig for ore: {groupId, index}
  int64_t mazeHuntId = 0;
};

/// The player marches to `order.tag`. From where is asked first, if he has soldiers in strongholds; then the
/// server finds the way, and the player chooses who goes.
void startMarch(MarchOrder order);
/// He chooses who goes from `order.ori`, and sends them off. Nothing else opens meanwhile.
void openExpedition(MarchOrder order);

/// A rally against the tile: how long it waits for others, then who goes. `status`: TROOP_STATE_RALLY_WAIT,
/// on the throne TROOP_STATE_RALLY_WAIT_3.
void openRallyTime(Tile target, int64_t status);
/// Helps an ally in whose city so many reinforcements stand, alone or together with others.
void openReinforcement(Tile city, int64_t now, int64_t most);

/// The items that call a rally back and that hurry an army.
inline constexpr int64_t ITEM_RECALL = 71, ITEM_SPEED_UP = 72;
/// Lets the player pay with such an item or with gems. Hurrying armies, he may choose gems for the whole day.
void payForMarch(int64_t item, Callback<void(bool useGem)> action);

/// Who marches there. `army`: the content of WORLD_ARMY_INFO.
void openArmyInfo(const Value& army);
/// The army of that number, to be saved for later marches.
void openArmyFormation(int64_t teamId);
/// The sign of a saved army by the kind that most of it are (`maxArmyType`).
std::string armyTeamIcon(int64_t kind);

/// Every kind of march from the player's city, for scripts.
void openMarchShowcase();
