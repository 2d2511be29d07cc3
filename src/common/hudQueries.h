// What the HUDs of the city and the map ask of the player's state.
#pragma once

#include <cstdint>
#include <memory>

#include "model/ById.h"
#include "protocol/Value.h"

struct skinData;
struct taskData;

/// The task of the chapter to show: one to be claimed, else one that runs; nothing if there is none.
Value getCurChapterTask();
/// The task that the player is advised to do; null without a city or a task.
std::shared_ptr<taskData> pickCommendTask();

/// Without traps.
int64_t countArmySoldiers();

// ---- red points
bool isRuneFreeSearchReady();
/// A slot of the active plan is empty, and there is a rune for it.
bool hasFreeRuneSlot();
bool hasNewItemOfUseType130();
/// The player has got something that unlocks or strengthens one of them.
bool skinsHaveRedPoint(const ById<skinData>& skins);

/// Whether to offer binding the account, once for each of certain levels of the town centre.
bool showGoogleBindBtn();

/// The LANGUAGE row; 0 stands for all languages.
Value getLanguageRow(int64_t id);
