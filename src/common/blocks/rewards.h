// What the player has just received.
#pragma once

#include <optional>

#include "engine/core/geometry.h"
#include "engine/core/lifetime.h"
#include "protocol/Value.h"

class Client;
class Node;

/// Shows a list of {defId, itemNum, is_rune} over everything, as many at a time as fit; a tap leads to the
/// next ones. Lists that come meanwhile wait for their turn. `done` is called once nothing is left; `shown`
/// for each item as it appears. `from`: the point of the screen that they fly out of.
void showRewardPopup(const Value& rewards, Owned<void()> done = {},
                     Owned<void(Node& item, int index)> shown = {}, std::optional<Vec2> from = {});
/// Goes on to the next ones or closes, as a tap does.
void showNextRewards();

/// Items rise from the middle of the screen, one after the other: [[9001, 500], [9008, 10]].
void flyRewardIcons(const Value& pairs);

/// Turns up drawn runes, a list of their entries, one with each tap.
void playCardDrawAnim(const Value& runes, Owned<void()> done = {});
/// One rune for a moment.
void showSingleCard(const Value& rune);

/// The player's state asks for all of these.
void answerWithRewards(Client& client);
