// What the player owns and what the shops sell.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "model/records/items.h"

using Items = std::vector<std::shared_ptr<const itemData>>;
using Goods = std::vector<std::shared_ptr<const shopItemData>>;

std::string itemIcon(int64_t defId);

/// What a box holds, [[item, count]]; of those that have something else for each culture, the player's own.
Value boxContents(const Value& item);

/// How many the player has of an item. Resources and gems have ids too.
int64_t getItemCount(int64_t defId);
/// What he reads who needs more of it.
std::string tooLittleOf(int64_t defId);
/// The stack of that number, whichever bag it lies in; null if the player has none.
std::shared_ptr<const itemData> findItem(int64_t uid);
/// Of a book item in the bag.
int64_t getBookPkgCount(int64_t uid);

struct MaterialInfo {
  std::string icon, name;
  int64_t nums;
};
MaterialInfo getMaterialInfo(int64_t defId);

/// Everything that a shop sells, by item.
Goods getShopGoods(int64_t shopId);

/// What has a use: owned, and of what isn't owned, for sale. By item.
struct UseTypeItems {
  Items etc;
  Goods shop;
};
UseTypeItems getUseTypeItems(int64_t useType);

/// The player's items that speed one kind of job up, then those for all; the strongest first.
Items getSpeedUpItems(int64_t useType);

/// How often each relic book of a menu can be made now. Of a unique one there is no second.
std::map<int64_t, int64_t> bookRecipeNums(int64_t menu);

/// Experience that the next level takes; at the top, the last one's.
int64_t getNextLevelExp(int64_t level);
