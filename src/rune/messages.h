// What changes under the eyes of the player.
#pragma once

#include "common/View.h"
#include "protocol/Message.h"

inline constexpr auto runesChanged = {MsgType::RUNE_UPDATE, MsgType::RUNE_REMOVE, MsgType::RUNE_INFO};
inline constexpr auto materialsChanged = {MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE,
                                          MsgType::ROLE_BACKPACK_ITEM_REMOVE};
/// Food, wood, stone or gold.
inline constexpr auto resourcesChanged = {MsgType::ROLE_RESOURCE_UPDATE, MsgType::ROLE_GOLD_UPDATE,
                                          MsgType::ROLE_STONE_UPDATE, MsgType::ROLE_WOOD_UPDATE,
                                          MsgType::ROLE_FOOD_UPDATE};

/// Calls it after any of these: what a step costs, and whether it can be paid.
template <class F>
void onOwnedChanged(View& window, F f) {
  for (const auto& types : {runesChanged, materialsChanged, resourcesChanged}) window.onMessage(types, f);
}
