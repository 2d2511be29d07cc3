// What the steps of all guides are put together from.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/core/lifetime.h"

class Node;

namespace guideHelper {

/// What moves a step on.
enum class By {
  itself,    // a tap on what it shows, or the window that it leads to
  window,    // one opens
  question,  // one opens, with a control to go on with
  job,       // it begins or ends
  map,       // the world map is shown
  lesson,    // one has been read; it goes on itself
};

/// To the next step.
void goOn();
/// Skips it if the guide has moved on meanwhile.
Callback<void()> ifStillHere(Callback<void()> f);
/// Once the player has seen what he has done.
void later(Callback<void()> f, double seconds = 0.8);
void say(int64_t dialog);
/// The guide ends if there is no such control.
void mustUse(Node* control, Callback<void()> onTap = {});
/// Brings a building into view and points at something of it.
void mustUseAt(Node& building, std::string_view control, Callback<void()> onTap = {});
/// Of the scene that is shown.
Node* hudButton(std::string_view name);
/// Of the options of a building.
Node* optionButton(std::string_view option);

// ---- the guides that each explain a function, after the main guide
void taskStepByOpt(bool job, Node* control);
/// The player is back in the city, or has just signed in.
void resumeTaskGuide();

}  // namespace guideHelper
