// The buttons of the functions that open as the player gets on, and of activities, on the HUDs of the city
// and the world map.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"

class Node;

/// The button of a function (a ButtonId) on the HUD that is shown; null where it has none.
Node* getFunctionButton(int64_t id);
/// Shows the buttons of all functions that are open. A HUD does so once it is built.
void refreshUnlockedButtons();

/// Shows that a function has opened: its sign appears in the middle of the HUD and moves to its button, if it
/// has one, which can be used from then on. Nothing else takes touches meanwhile.
void playUnlockAnim(int64_t buttonId, Node& hud, Node* button, Callback<void()> onDone = {});

/// Shows the button of an activity for as long as that runs, with the time left in its "Text_btn_Name".
void activityButtonCountdown(Node& button, int64_t activityId, Callback<void()> onEnd = {});

/// Functions open by the player's state.
void answerWithFunctionButtons();
