// What the HUDs of the city and the map ask of the player's state.
#pragma once

#include <cstdint>
#include <memory>

#include "protocol/Value.h"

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

/// The LANGUAGE row; 0 stands for all languages.
Value getLanguageRow(int64_t id);
