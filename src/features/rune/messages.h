// What changes under the eyes of the player.
#pragma once

#include "common/blocks/goodsChanged.h"

/// All of them are told anew after a broken link.
inline constexpr auto runesChanged = {MsgType::RUNE_UPDATE, MsgType::RUNE_REMOVE, MsgType::RUNE_INFO,
                                      MsgType::RUNE_BACKPACK};
inline constexpr auto materialsChanged = bagChanged;

/// Altars decide what can be made, and how strong runes may get.
inline constexpr MsgType altarChanged = MsgType::CITY_BUILDING_UPLEVEL_FINISH;

/// Calls it after any of these: what a step costs, and whether the player can take it.
template <class F>
void onOwnedChanged(View& window, F f) {
  window.onMessage(runesChanged, f);
  window.onMessage(altarChanged, f);
  onGoodsChanged(window, f);
}
