#pragma once

#include <memory>
#include <set>

#include "model/ById.h"
#include "model/time.h"
#include "protocol/Value.h"

struct bookAtlasData;
struct elevenShopData;
struct itemData;
struct packageData;
struct shopItemData;
struct shopLimitData;

/// Backpacks, shops and books.
struct ItemState {
  // By uid; a list may hold several of one kind.
  ById<itemData> pkg, materBackpack, metaRefitBackpack;  // the last two: for runes, for refitting ships
  std::shared_ptr<const itemData> strengthStone;
  int64_t zhaohuanItemNums = 0;  // items that summon a boss

  ById<ById<shopItemData>> shopList;  // by shop, then by the id of the goods
  ById<shopLimitData> shopLimit;      // by shop
  int64_t shopOfPoints = 0;           // whose points were told last
  std::shared_ptr<const elevenShopData> elevenShopInfos;
  Deadline elevenLeftTime;  // until the discount shop opens or closes
  std::shared_ptr<const ::packageData> packageData;

  ById<itemData> bookPkg, bookEquip;  // by uid
  std::set<int64_t> bookHand;         // menus that the player has
  int64_t bookHandId = 0;
  ById<bookAtlasData> bookAtlas;
  Value archRedPoints;  // tabs of the manual with something new

  Value shipRefixData, shipRefixBagData;
};
const ItemState& itemState();

/// Nothing about it is new any more.
void seeItem(int64_t uid);
/// They are seen once.
Value takeArchRedPoints();
void chooseBookMenu(int64_t menu);
