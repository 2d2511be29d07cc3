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

/// What an item is for: the `useType` of its ETC row.
enum UseType : int64_t {
  // ---- the lord wears them, or carries the tools from 1 to 4
  USE_CROWN = 5,
  USE_RING,
  USE_BREASTPLATE,
  USE_HELMET,
  USE_BOOTS,
  USE_HERO_CARD,  // he has five
  // ---- from the backpack
  USE_PACK = 100,
  USE_RELIC_MATERIAL = 102,
  USE_VIP_POINTS = 106,
  USE_VIP_TIME,
  USE_GOLD,
  USE_FOOD,
  USE_WOOD,
  USE_STONE,
  USE_SPEED_UP,  // any job; the next four are for some, see BuildingStateKey
  USE_COMPANION = 119,
  USE_STAMINA,
  USE_BUFF = 122,
  USE_QUIET,  // nothing is shown of what it brings
  USE_RUNE_MATERIAL,
  USE_STRENGTH_STONE,
  USE_SHIP_EXP,
  USE_CITY_LOOK = 130,
  USE_CHOICE = 132,
  USE_RUNE,
  USE_REFIT_MATERIAL = 136,
  USE_REFIT_MATERIAL_2,
  USE_SOLDIERS,
  USE_CULTURE_CHOICE,     // "1:5,2:5|3:5": each culture has its own
  USE_SEALED_GOLD = 142,  // for the vaults, which are safe from raiders
  USE_SEALED_FOOD,
  USE_SEALED_WOOD,
  USE_SEALED_STONE,
  USE_ONE_BY_ONE = 148,
  USE_MAZE_MAP = 152  // only sold: a maze uses it up
};

/// What the price of an amount goes by: a GameConstant, brackets.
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
