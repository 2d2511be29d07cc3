#pragma once

#include <string_view>

#include "engine/core/lifetime.h"

struct crossPolicyData;

/// What an event across servers offers at the moment: nothing where there is no action.
struct Offer {
  TextId phase;  // what the time runs towards
  Callback<void()> history, ranks, rewards, rules, enter;
  TextId enterCaption = "goIn"_text;
  bool isJoined = false, isOver = false;
};
Offer offerOf(const crossPolicyData& event);
