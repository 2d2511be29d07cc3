// Everything that costs gems asks the player first.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/lifetime.h"

/// Does what costs gems once the player has agreed to the price. Where he has too few, he may exchange paid
/// gems for the missing ones; nothing is done if the server refuses that.
///
///   spendGems(price, own([this] { finishNow(); }));
void spendGems(int64_t price, Owned<void()> action);

// ---- its two halves, and the question of forts
void confirmGemCost(int64_t price, Owned<void()> action);
void confirmFortGemCost(int64_t price, Owned<void()> action);
/// `price` is the full one; what the player lacks is exchanged.
void confirmExchangeGems(int64_t price, Owned<void()> action);

/// Shows the way to more gems. 1: to paid ones, from the store; others are exchanged for those.
void askGoRecharge(int64_t kind);

/// Does it at once if the player has chosen not to be asked again today. `key` is where that is kept.
void confirmOnceADay(const std::string& key, const std::string& text, Owned<void()> action);
/// The same with nothing to decide: tells it, unless the player has chosen not to hear it again today.
void tellOnceADay(const std::string& key, const std::string& text);

// ---- and for choices that ask in their own way
bool isSilencedToday(const std::string& key);
void silenceToday(const std::string& key);
