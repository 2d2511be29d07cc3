/*
 * Answers questions about the player's goods by combining the bags and shops in itemState, the
 * amounts in user() and the configuration tables. Each answer is worked out anew at the call, so
 * it shows the state of that moment and has to be asked for again after a change. Bags are keyed
 * by stack number while tables and prices speak of item ids, so amounts are found by going through
 * the stacks. For a price, canAfford compares the cost with getOwnedCurrency, and it may also ask
 * the host to offer a recharge.
 */
#include "model/itemQueries.h"
#include "model/Ask.h"
#include "model/constants.h"
#include "model/records/techs.h"

#include <algorithm>

#include "model/Host.h"
#include "model/PlayerData.h"
#include "model/state/activities.h"
#include "model/state/items.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "tables/goods.h"

namespace {

// Adds up the stacks, as several with different uids may hold the same item.
int64_t count(const ById<itemData>& items, int64_t defId) {
  int64_t sum = 0;
  for (const auto& [uid, item] : items)
    if (item->defId == defId) sum += item->count;
  return sum;
}

/// How often a recipe has its part. No stack of books makes up for another, whether in the bag or in hand.
int64_t timesOfPart(int64_t defId, int64_t need) {
  // The smallest stack decides: with 2 needed, stacks of 5 and 3 give 2 and 1, so the result is 1.
  // No stack at all gives 0. `need` must not be 0, as it divides.
  std::optional<int64_t> times;
  for (const auto* books : {&itemState().bookPkg, &itemState().bookEquip})
    for (const auto& [uid, book] : *books)
      if (book->defId == defId) times = std::min(times.value_or(INT64_MAX), book->count / need);
  return times.value_or(0);
}

int64_t useTypeOf(const itemData& item) { return item.getDef()["useType"].toInt(); }

Items ownedOf(int64_t useType) {
  Items items;
  for (const auto& [uid, item] : itemState().pkg)
    if (useTypeOf(*item) == useType) items.push_back(item);
  return items;
}

void sortByItem(auto& list) {
  std::ranges::stable_sort(list, {}, [](const auto& item) { return item->defId; });
}

}  // namespace

std::string itemIcon(int64_t defId) {
  // An item without an icon gets item_9898.png.
  return "item_" + cfgStore().row(CfgType::ETC, defId)["icon"].toText("9898") + ".png";
}

int64_t getItemCount(int64_t defId) {
  const PlayerData& u = user();
  // These ids are amounts in the player's data and not stacks, so they are answered before any bag
  // is searched.
  switch (defId) {
    case FOOD:
      return u.food;
    case WOOD:
      return u.wood;
    case STONE:
      return u.stone;
    case GOLD:
      return u.gold;
    case GEMS:
      return u.diamond;
    case PAID_GEMS:
      return u.paygem;
  }
  // The use type tells which bag to count in, as refit materials have their own. The contents of
  // materBackpack are not counted here but in getMaterialInfo.
  const int64_t useType = cfgStore().row(CfgType::ETC, defId)["useType"].toInt();
  return count(useType == USE_REFIT_MATERIAL || useType == USE_REFIT_MATERIAL_2
                   ? itemState().metaRefitBackpack
                   : itemState().pkg,
               defId);
}

std::string tooLittleOf(int64_t defId) {
  return host().text("tooLittleOfIt"_text, {cfgStore().row(CfgType::ETC, defId)["name"].toText()});
}

// The bags are tried in this order and the first hit is returned. Books are not among them;
// getBookPkgCount looks those up.
std::shared_ptr<const itemData> findItem(int64_t uid) {
  for (const auto* bag : {&itemState().pkg, &itemState().materBackpack, &itemState().metaRefitBackpack})
    if (auto item = (*bag)[uid]) return item;
  return nullptr;
}

int64_t getBookPkgCount(int64_t uid) {
  auto item = itemState().bookPkg[uid];
  return item ? item->count : 0;
}

MaterialInfo getMaterialInfo(int64_t defId) {
  return {itemIcon(defId), cfgStore().row(CfgType::ETC, defId)["name"].toText(),
          count(itemState().materBackpack, defId)};
}

Goods getShopGoods(int64_t shopId) {
  Goods goods;
  if (auto shop = itemState().shopList[shopId])
    for (const auto& [id, good] : *shop) goods.push_back(good);
  sortByItem(goods);
  return goods;
}

// Maps for the maze are never listed as owned, so the shops' offers of them all remain. For other
// uses an offer is left out if the player has that item already. The VIP shop is skipped, and an
// item that two shops sell appears twice.
UseTypeItems getUseTypeItems(int64_t useType) {
  UseTypeItems items;
  if (useType != USE_MAZE_MAP) items.etc = ownedOf(useType);
  for (const auto& [id, shop] : itemState().shopList) {
    if (id == SHOP_VIP) continue;
    for (const auto& [row, good] : *shop)
      if (good->itemtype == useType &&
          !std::ranges::count(items.etc, good->defId, [](const auto& own) { return own->defId; }))
        items.shop.push_back(good);
  }
  sortByItem(items.etc);
  sortByItem(items.shop);
  return items;
}

Value boxContents(const Value& item) {
  const std::string all = item["useEffect"].toText();
  if (item["useType"].toInt() != USE_CULTURE_CHOICE) return parsePairs(all);
  const auto cultures = me::splitStr(all, '|');
  // Cultures count from 1 and the parts from 0: with countryId 2, "a|b|c" gives b. A countryId of
  // 0 wraps to a huge index, which fails the size check and gives an empty box.
  const auto own = size_t(user().countryId - 1);
  return parsePairs(own < cultures.size() ? cultures[own] : "");
}

// The two groups are sorted separately, so an item for all jobs comes after the special ones even
// if it is stronger. When USE_SPEED_UP itself is asked for, the second group is left out, or its
// items would appear twice.
Items getSpeedUpItems(int64_t useType) {
  auto strongestFirst = [](int64_t type) {
    Items items = ownedOf(type);
    std::ranges::stable_sort(items, std::greater(),
                             [](const auto& item) { return item->getDef()["useEffect"].toNumber(); });
    return items;
  };
  Items items = strongestFirst(useType);
  if (useType != USE_SPEED_UP)
    for (auto& item : strongestFirst(USE_SPEED_UP)) items.push_back(item);
  return items;
}

std::map<int64_t, int64_t> bookRecipeNums(int64_t menu) {
  std::map<int64_t, int64_t> nums;
  for (const Value& book : cfgStore()[CfgType::BOOK].items()) {
    if (book["bookId"].toInt() != menu) continue;
    const Value parts = parsePairs(book["recipe"].text());
    // Starts at the maximum so that the first part sets the number. If the parts allow 2 and 1,
    // the recipe can be made once; a recipe without parts gives 0 instead of the maximum.
    int64_t times = parts.size() ? INT64_MAX : 0;
    for (const Value& part : parts.items())
      times = std::min(times, timesOfPart(part[0].toInt(), std::max<int64_t>(1, part[1].toInt())));
    const int64_t id = book["id"].toInt();
    const bool isUnique = book["num"].toInt() == 1;
    // timesOfPart with a need of 1 serves here as a test of ownership, in the bag or in hand.
    nums[id] = isUnique && timesOfPart(id, 1) ? 0 : times;
  }
  return nums;
}

int64_t getNextLevelExp(int64_t level) {
  const Value& next = cfgStore().row(CfgType::LEVEL, level + 1);
  return (next ? next : cfgStore().row(CfgType::LEVEL, level))["exp"].toInt();
}

// Empty means a sellType that isn't known here, which differs from owning 0. For SELL_ITEM the
// first element of price is the id of the item paid with.
std::optional<int64_t> shopItemData::getOwnedCurrency() const {
  switch (sellType) {
    case SELL_GEM:
      return user().diamond;
    case SELL_CONTRIBUTION:
      return techState().allianceGivenData->gongxian;
    case SELL_ITEM:
      return getItemCount(price[0].toInt());
    case SELL_PAYGEM:
      return user().paygem;
    case SELL_TURNPLATE:
      return activityState().turnplateScore;
    case SELL_SCORE:
      return itemState().shopLimit[shopId] ? itemState().shopLimit[shopId]->score : 0;
  }
  return {};
}

// `other` replaces the normal cost, for instance for another amount. Having exactly the cost is
// enough, and an unknown currency fails even at cost 0. The recharge request passes 0 for gems and
// 1 for paygem.
bool shopItemData::canAfford(std::optional<double> other) const {
  const auto owned = getOwnedCurrency();
  if (owned && double(*owned) >= other.value_or(cost())) return true;
  if (sellType == SELL_GEM) host().ask(Ask::askGoRecharge, 0);
  if (sellType == SELL_PAYGEM) host().ask(Ask::askGoRecharge, 1);
  return false;
}

std::string shopItemData::getCostIcon() const {
  switch (sellType) {
    case SELL_GEM:
      return "gongyong_tubiao_zuanshi.png";
    case SELL_CONTRIBUTION:
      return "ziyuan_anniu_gongxianzhi.png";
    case SELL_ITEM:
    case SELL_SCORE:
      return itemIcon(price[0].toInt());
    case SELL_PAYGEM:
      return "yuanbao.png";
    case SELL_TURNPLATE:
      return "turnplateScore.png";
  }
  return {};
}
