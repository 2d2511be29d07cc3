// Marches of the player: the windows that send, hurry and call back his armies.
#pragma once

#include <string>

#include "rules/march/MarchOrder.h"
#include "tables/goods.h"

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
/// Alone, with as many as find room there.
void stationAtAlly(Tile city, int64_t now, int64_t most);

/// Lets the player pay with such an item or with gems. Hurrying armies, he may choose gems for the whole day.
void payForMarch(int64_t item, Owned<void(bool useGem)> action);

/// Who marches there. `army`: the content of WORLD_ARMY_INFO.
void openArmyInfo(const Value& army);
/// The army of that number, to be saved for later marches.
void openArmyFormation(int64_t teamId);
/// The sign of a saved army by the kind that most of it are (`maxArmyType`).
std::string armyTeamIcon(int64_t kind);
