// What the code itself knows of all goods. Client, practice server and the makers of tables mean the same by
// it.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "engine/ui/TextId.h"
#include "protocol/Value.h"

/// ETC rows. What is no item of the backpack has one as well.
enum GoodsId : int64_t {
  FOOD = 9001,
  WOOD = 9002,
  STONE = 9003,
  GOLD = 9004,
  STAMINA = 9005,  // recovers by itself
  EXPERIENCE = 9006,
  GEMS = 9008,
  CONTRIBUTION = 9012,  // to the alliance
  PAID_GEMS = 9017,
  EXCHANGE_POINTS = 9018,

  ITEM_MOVE_CITY = 69,
  ITEM_RECALL = 71,    // calls a rally back
  ITEM_SPEED_UP = 72,  // hurries an army
  ITEM_HORN = 73,
  ITEM_GUARD_BADGE = 75,
  ITEM_GIFT_RESET = 77,  // renews the packs on sale
  REFINING_STONE = 80,
  ITEM_FIRECRACKER = 173,
  ITEM_SUMMON = 268,  // calls a caravan to his land
  ITEM_MARBLE = 274,  // pays for how the city looks
  ITEM_DRAW_TICKET = 327,
  ITEM_HONOUR_RESET = 328,
  ITEM_RENAME = 329,
  ITEM_MAZE_MAP = 338,
  ITEM_SENIOR_MAZE_MAP = 339,
  LUCKY_STONE = 885,
  BRONZE_HONOUR = 959,  // they pay for honour technologies
  SILVER_HONOUR,
  GOLD_HONOUR,
  STAR_IRON = 2802,  // raises artifacts
  HEARTWOOD,
};

/// What the price of an amount goes by: a CFG_CONST row of brackets.
enum PriceKind : int64_t {
  PRICE_BUILD_TIME = 1,
  PRICE_JOB_TIME = 2,  // training, healing and all else that takes time
  PRICE_TECH_TIME = 3,
  PRICE_FOOD = 4,
  PRICE_WOOD = 5,
  PRICE_STONE = 6,
  PRICE_GOLD = 7
};

/// What fields yield and the stores keep.
struct Resource {
  GoodsId id;
  std::string_view name;  // in messages, and as a column of prices
  PriceKind price;        // of what is lacking
  TextId text;            // what players call it
  std::string_view picture;
  std::string_view field;  // the type of its buildings, and its place on the HUD
};
inline constexpr std::array<Resource, 4> resources = {
    {{FOOD, "food", PRICE_FOOD, "food"_text, "gongyong_tubiao_liangshi.png", "food"},
     {WOOD, "wood", PRICE_WOOD, "wood"_text, "gongyong_tubiao_mucai.png", "lumber"},
     {STONE, "stone", PRICE_STONE, "stone"_text, "gongyong_tubiao_shitou.png", "stone"},
     {GOLD, "gold", PRICE_GOLD, "gold"_text, "gongyong_tubiao_jingbi.png", "gold"}}};
/// Null for other goods.
constexpr const Resource* findResource(int64_t id) {
  return id >= FOOD && id <= GOLD ? &resources[size_t(id - FOOD)] : nullptr;
}

/// So much of each of them, in their order.
using Stock = std::array<double, resources.size()>;
/// What a message tells or a row costs.
Stock stockOf(const Value& c);
