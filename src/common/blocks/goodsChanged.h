// What tells that the player owns more or less than before.
#pragma once

#include "common/View.h"
#include "protocol/Message.h"

inline constexpr auto bagChanged = {MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM_CHANGE,
                                    MsgType::ROLE_BACKPACK_ITEM_REMOVE};
/// Relic books, and the finds that they are made of.
inline constexpr auto booksChanged = {MsgType::ROLE_BOOK_ITEM, MsgType::ROLE_BOOK_ITEM_ADD,
                                      MsgType::ROLE_BOOK_ITEM_CHANGE, MsgType::ROLE_BOOK_ITEM_REMOVE};
/// Food, wood, stone or gold, the stores for them, and the buildings that much else needs.
inline constexpr auto resourcesChanged = {MsgType::ROLE_RESOURCE_UPDATE,
                                          MsgType::ROLE_GOLD_UPDATE,
                                          MsgType::ROLE_STONE_UPDATE,
                                          MsgType::ROLE_WOOD_UPDATE,
                                          MsgType::ROLE_FOOD_UPDATE,
                                          MsgType::CITY_UPDATE,
                                          MsgType::CITY_BUILDING_STRUCT_FINISH,
                                          MsgType::CITY_BUILDING_UPLEVEL_FINISH};

/// Calls it after any of these: what something costs, and whether it can be paid.
template <class F>
void onGoodsChanged(View& window, F f) {
  for (const auto& types : {bagChanged, resourcesChanged}) window.onMessage(types, f);
}
