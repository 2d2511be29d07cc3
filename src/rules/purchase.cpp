/*
 * Works out prices, limits and order messages for goods, with the differences between shops kept
 * in one small table. shopOf() finds the row that limits, captions, orders and tips depend on.
 * Prices start from exactPrice(), which applies the alliance's market rate or the discount shop's
 * factor. Goods of the ship shop that the player already owns and can use take a path of their
 * own: usableOnShip() is asked first, and a result above 0 bypasses limits and payment.
 */
#include "rules/purchase.h"

#include <algorithm>
#include <cmath>

#include "model/Host.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/state/items.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/formulas.h"

namespace {

enum Limit { none, ofGoods, ofAllPlayers, ofShop };

struct Shop {
  int64_t id;
  Limit limit = none;
  bool usesAtOnce = false;  // what can be used at all
  bool tellsWhy = true;     // or the question about gems says enough
};
// Values left out take the defaults of Shop: SHOP_BOAT does not use at once and does give a reason
// when payment fails.
constexpr Shop shops[] = {{SHOP_ALLIANCE, ofGoods},
                          {SHOP_ELEVEN, ofAllPlayers, false, false},
                          {SHOP_BOAT, ofGoods},
                          {SHOP_SHIP, ofShop},
                          {SHOP_VIP, ofGoods, true, false},
                          {SHOP_TURNPLATE, ofGoods},
                          {SHOP_CITY_SKIN, ofGoods},
                          {SHOP_LIMIT_EXCHANGE, ofGoods, true},
                          {SHOP_DIGORE, ofGoods},
                          {SHOP_PAYGEM, none, true, false}};
// Stands for shops without a row. Its id is no shop's id, so take the id from the goods.
constexpr Shop others{0, none, true};

const Shop& shopOf(const shopItemData& goods) {
  const Shop* known = std::ranges::find(shops, goods.shopId, &Shop::id);
  return known == std::end(shops) ? others : *known;
}

double discountFactor() { return itemState().elevenShopInfos ? itemState().elevenShopInfos->comsumeAgio : 1; }

/// Before it is rounded for the player.
double exactPrice(const shopItemData& goods) {
  // This price is rounded up for each piece: a cost of 15 at rate 90 gives 13.5, so 14, and ten
  // pieces cost 140, not 135.
  if (goods.shopId == SHOP_ALLIANCE) return std::ceil(goods.cost() * marketRate() / 100);
  return goods.shopId == SHOP_ELEVEN ? goods.cost() * discountFactor() : goods.cost();
}

/// What he has too little of.
std::string lackFor(const shopItemData& goods) {
  switch (goods.sellType) {
    case SELL_GEM:
      return "notEnoughGems"_text;
    case SELL_PAYGEM:
      return "notEnoughPaidGems"_text;
    case SELL_CONTRIBUTION:
      return "tooLittleContribution"_text;
    case SELL_ITEM:
      return tooLittleOf(goods.price[0].toInt());
  }
  return "tooFewPoints"_text;
}

}  // namespace

double marketRate() {
  constexpr double full = 100;
  for (const auto& [plot, building] : buildingState().building) {
    const Value& row = building->getDef();
    if (row["type"].text() != BUILDING_TYPE_MARKET) continue;
    const std::string ext = row["ext"].toText();  // "load:900,trade:1,price:90"
    // The rate is found by position and not by name: the third part, "price:90", gives 90. With
    // fewer parts the full 100 applies. The first market in the list decides.
    const auto parts = me::splitStr(ext, ',');
    const auto rate = me::splitStr(parts.size() > 2 ? parts[2] : "", ':');
    return rate.size() > 1 ? Value(rate[1]).toNumber(full) : full;
  }
  return full;
}

double priceOf(const shopItemData& goods) { return std::ceil(exactPrice(goods)); }

double priceOf(const shopItemData& goods, int64_t count) {
  if (goods.shopId != SHOP_ELEVEN || !itemState().elevenShopInfos) return exactPrice(goods) * double(count);
  // Bounds the loop; for a larger count the total stays that of 100'000 pieces.
  constexpr int64_t enough = 100'000;
  double spent = itemState().elevenShopInfos->comsume, total = 0;
  for (int64_t i = 0; i < std::min(count, enough); ++i) {
    // The discount depends on what has been spent, and each rounded price is added before the next
    // is worked out. The total is therefore not one price times the count.
    const double price = std::ceil(goods.agioBefore * goods.agio * discountFor(spent));
    total += price;
    spent += price;
  }
  return total;
}

std::optional<int64_t> leftOf(const shopItemData& goods) {
  const int64_t left = goods.limit - goods.buyed;
  const auto all = itemState().shopLimit[goods.shopId];
  switch (shopOf(goods).limit) {
    case ofGoods:
      // A limit of 0 means unlimited, except in the VIP shop, where it leaves nothing to buy.
      if (goods.limit > 0 || goods.shopId == SHOP_VIP) return left;
      break;
    case ofAllPlayers:
      // The player's own remainder and the stock for all players both apply, and the smaller one
      // counts.
      return std::min(left, goods.tote);
    case ofShop:
      if (all) return all->limit - all->buyed;
      break;
    case none:
      break;
  }
  return {};
}

bool isForSale(const shopItemData& goods) {
  // Comes before the other tests, since items already owned can be used even when the offer has
  // ended or is sold out.
  if (usableOnShip(goods)) return true;
  const bool isOver = goods.isTimed && goods.countdown.left() == 0;
  const bool isReserved = goods.shopId == SHOP_VIP && user().vip < goods.itemtype;
  return !isOver && !isReserved && leftOf(goods).value_or(1) > 0;
}

int64_t mostOf(const shopItemData& goods) {
  if (const int64_t usable = usableOnShip(goods)) return usable;
  const double price = priceOf(goods), owned = double(goods.getOwnedCurrency().value_or(0));
  const int64_t affordable = price > 0 ? Value(owned / price).toInt() : 1;
  // With 300 owned and a price of 100 he can afford 3; if 2 are left the result is 2, and if 0 are
  // left it is still 1. The price is that of one piece now, even in the discount shop.
  return std::max<int64_t>(1, std::min(affordable, leftOf(goods).value_or(affordable)));
}

bool canPay(const shopItemData& goods) {
  if (goods.canAfford(priceOf(goods))) return true;
  // Shops whose row has tellsWhy off get false without a tip.
  if (shopOf(goods).tellsWhy) host().showTip(lackFor(goods));
  return false;
}

int64_t usableOnShip(const shopItemData& goods) {
  const bool isUsable = goods.shopId == SHOP_SHIP && goods.getDef()["isUse"].toInt() == 1;
  // The count also serves as a yes or no: 0 means that the goods must be bought.
  return isUsable ? getItemCount(goods.defId) : 0;
}

TextId purchaseCaption(const shopItemData& goods) {
  if (usableOnShip(goods)) return "use"_text;
  if (goods.sellType == SELL_ITEM) return "exchange"_text;
  return shopOf(goods).usesAtOnce && goods.getDef()["isUse"].toInt() ? "buyAndUse"_text : "buy"_text;
}

Message purchaseOrder(const shopItemData& goods, int64_t count) {
  if (usableOnShip(goods)) return build::MSG_SHIP_EXP_BUY(runeState().curSelectShipType, goods.defId, count);
  // Sends the item's own isUse value, or 0 where the shop does not use goods at once.
  const int64_t use = shopOf(goods).usesAtOnce ? goods.getDef()["isUse"].toInt() : 0;
  return build::SHOP_BUY(goods.shopId, goods.id, count, use);
}
