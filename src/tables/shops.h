// The server's shops.
#pragma once

#include <cstdint>

// Names the shops by their numbers, which leave gaps such as 3, 6 and 7, so each is written out.
enum ShopId : int64_t {
  SHOP_TWO = 2,
  SHOP_ALLIANCE = 4,
  SHOP_ARMY = 5,
  SHOP_HORN = 8,
  SHOP_ELEVEN = 9,
  SHOP_STONE = 10,
  SHOP_BOAT = 11,
  SHOP_SHIP = 12,
  SHOP_VIP = 13,
  SHOP_TURNPLATE = 14,
  SHOP_CITY_SKIN = 15,
  SHOP_LIMIT_EXCHANGE = 16,
  SHOP_DIGORE = 17,
  SHOP_PAYGEM = 18,
  SHOP_MAZE = 19,
};
