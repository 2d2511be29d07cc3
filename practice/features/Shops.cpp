// What the shops sell, and how much of it each lord has bought.
#include <cmath>
#include <map>
#include <sstream>
#include <vector>

#include "practice/Feature.h"
#include "practice/features/Items.h"
#include "practice/features/Shops.h"
#include "practice/tables.h"
#include "tables/activities.h"
#include "tables/formulas.h"
#include "tables/shops.h"

namespace {

enum SellType : int64_t { gems = 1, contribution = 2, token = 4, paidGems = 5, points = 6 };
constexpr int64_t general = 1;

// One offer in one shop. The same item may be on sale in several shops, each with its own price
// and limit.
struct Ware {
  int64_t shop, item, sellType, price, limit = 0;  // 0: as many as he likes
  int64_t amount = 1;                              // in one purchase
  // `price` is what he pays now; the former one is worked out as price / factor, so 48 at 0.8 was
  // 60.
  double factor = 1;                               // below 1: it has been dearer
  int64_t vip = 0, forAll = 0;                     // who may buy it, and how many there are in all
};

}  // namespace

// Translates a number from the "gainType" column into a shop; 0 if it names none of these.
int64_t shopOf(int64_t way) {
  constexpr std::pair<int64_t, int64_t> shops[] = {
      {3, SHOP_STONE},           {7, SHOP_VIP},       {9, SHOP_CITY_SKIN}, {11, SHOP_DIGORE},
      {12, SHOP_LIMIT_EXCHANGE}, {14, SHOP_ALLIANCE}, {15, SHOP_BOAT}};
  const auto shop = std::ranges::find(shops, way, &std::pair<int64_t, int64_t>::first);
  return shop == std::end(shops) ? 0 : shop->second;
}

int64_t& pointsFor(const Lord& lord, int64_t shop) {
  // Counts only when the lord has no entry for this shop yet; try_emplace leaves an existing score
  // alone. The result refers to the stored score, so callers can change it in place.
  const int64_t atFirst = lord.isOld() ? 2000 : 0;
  return lord.world.part<Merchants>().points[&lord].try_emplace(shop, atFirst).first->second;
}

namespace {

/// Their place is the id of the goods.
std::vector<Ware> makeWares() {
  // show() tells the index plus 1 as the id and sell() reckons back. A ware put in the middle
  // shifts the ids of those behind it, which is why purchases are remembered by shop and item.
  std::vector<Ware> wares;
  const auto add = [&](int64_t shop, int64_t sellType,
                       std::initializer_list<std::pair<int64_t, int64_t>> goods, int64_t limit = 0) {
    for (const auto& [item, price] : goods)
      wares.push_back({.shop = shop, .item = item, .sellType = sellType, .price = price, .limit = limit});
  };
  add(general, gems,
      {{202, 20}, {203, 150}, {212, 20}, {213, 150}, {222, 25}, {223, 180}, {232, 30}, {233, 220}});
  add(general, gems, {{311, 60}, {312, 90}, {313, 50}, {316, 25}, {104, 60}, {105, 380}});
  // These prices come from the item table and not from a number here.
  for (const int64_t buff : {331, 332})  // which cost the same wherever they begin
    add(SHOP_ARMY, gems, {{buff, row("etc", buff)["diamondPrice"].toInt()}});
  add(SHOP_HORN, gems, {{73, 40}, {ITEM_SUMMON, 60}});
  add(SHOP_STONE, gems, {{2100, 30}});
  add(SHOP_ALLIANCE, contribution,
      {{101, 20}, {102, 80}, {103, 200}, {301, 150}, {302, 600}, {80, 100}, {322, 900}}, 10);
  add(SHOP_ALLIANCE, contribution,
      {{ITEM_RECALL, 60},
       {ITEM_SPEED_UP, 120},
       {ITEM_MOVE_CITY, 1500},
       {ITEM_RENAME, 800},
       {ITEM_GIFT_RESET, 300}},
      3);
  add(SHOP_BOAT, gems, {{1211, 30}, {1212, 120}}, 5);
  add(SHOP_SHIP, gems, {{1211, 30}, {1212, 120}, {1213, 400}});
  add(SHOP_TURNPLATE, points, {{104, 40}, {302, 120}, {303, 400}, {1203, 250}, {80, 30}}, 5);
  add(SHOP_CITY_SKIN, token, {{959, 5}, {331, 8}, {303, 30}}, 5);
  add(SHOP_LIMIT_EXCHANGE, token, {{104, 20}, {303, 100}, {885, 15}}, 10);
  add(SHOP_DIGORE, token, {{103, 200}, {302, 1000}, {80, 240}}, 10);
  add(SHOP_PAYGEM, paidGems,
      {{303, 180}, {105, 220}, {106, 600}, {204, 900}, {234, 1200}, {312, 50}, {1203, 160}});
  add(SHOP_MAZE, gems, {{338, 20}, {339, 90}});
  constexpr double cheaper = 0.8;  // than anywhere else
  // The level rises with each ware: the first asks for VIP level 1, the eighth for level 8.
  for (int64_t level = 0; const auto& [item, sellType, price] :
                          std::initializer_list<std::array<int64_t, 3>>{{102, gems, 4},
                                                                        {301, paidGems, 8},
                                                                        {104, gems, 48},
                                                                        {302, paidGems, 56},
                                                                        {105, gems, 304},
                                                                        {303, paidGems, 144},
                                                                        {106, gems, 800},
                                                                        {1204, paidGems, 640}})
    wares.push_back({.shop = SHOP_VIP,
                     .item = item,
                     .sellType = sellType,
                     .price = price,
                     .limit = 3,
                     .factor = cheaper,
                     .vip = ++level});
  for (const auto& [item, price] : std::initializer_list<std::pair<int64_t, int64_t>>{
           {103, 12}, {104, 48}, {302, 56}, {303, 144}, {1203, 128}, {80, 80}})
    wares.push_back({.shop = SHOP_ELEVEN,
                     .item = item,
                     .sellType = gems,
                     .price = price,
                     .limit = 10,
                     .amount = item == 80 ? 20 : 1,
                     .factor = cheaper,
                     .forAll = item == 303 ? 500 : 100'000});
  // Whatever says that a shop has it is there.
  for (const Value& item : rows("etc").items())
    for (std::istringstream ways(item["gainType"].toText()); ways; ways.ignore()) {
      // Reads one number and then skips one character, so "3,7" gives 3 and 7. A text that is
      // empty or doesn't start with a number leaves `way` unread, the shop at 0, and ends the
      // loop.
      int64_t way = 0;
      const int64_t shop = ways >> way ? shopOf(way) : 0, id = item["id"].toInt();
      // Wares listed by hand above take precedence. A second entry of the same item in a shop
      // would also share its count in bought_.
      if (!shop ||
          std::ranges::any_of(wares, [&](const Ware& one) { return one.shop == shop && one.item == id; }))
        continue;
      // An item without a quality counts as 1. Prices grow with its square: quality 3 costs 18, or
      // 360 in SHOP_DIGORE. In the VIP shop these wares ask for level 1.
      const int64_t quality = item["quality"].toInt(1);
      const bool takesTokens = shop == SHOP_CITY_SKIN || shop == SHOP_DIGORE || shop == SHOP_LIMIT_EXCHANGE;
      wares.push_back({.shop = shop,
                       .item = id,
                       .sellType = takesTokens             ? token
                                   : shop == SHOP_ALLIANCE ? contribution
                                                           : gems,
                       .price = (shop == SHOP_DIGORE ? 40 : 2) * quality * quality,  // armies dig a lot
                       .limit = shop == SHOP_STONE ? 0 : 50,                         // which shows none
                       .vip = shop == SHOP_VIP});
    }
  return wares;
}
const std::vector<Ware>& allWares() {
  // Built on the first call and left unchanged from then on, so ids and references to wares hold
  // as long as the program runs.
  static const std::vector<Ware> wares = makeWares();
  return wares;
}

// A sale runs through sell(): check, price, payment, count, goods, and last the new stock. Counts
// of the day are kept here, but the points and what was spent in the discount shop lie in the
// world's Merchants.
class Shops final : public Feature {
 public:
  explicit Shops(Lord& owner) : Feature(owner) {
    if (lord.isOld()) lord.give({{EXCHANGE_POINTS, 2000}});
    on(MsgType::SHOP_INIT, [this](const Value& c) { show(c["shopId"].toInt()); });
    on(MsgType::SHOP_BUY, &Shops::sell);
  }
  void signIn() override {
    if (!lord.goesOn) show(general);  // it would take the goods from another shop that he looks at
    tellDiscountShop();
  }
  void newDay() override {
    // This makes the limits daily ones. What he has spent in the discount shop is not reset here.
    bought_.clear();
    tellDiscountShop();  // it may have opened anew
  }

 private:
  void tellDiscountShop() const {
    // Once no time is left, nothing is told.
    if (const int64_t left = leftUntil(lord.world.part<Merchants>().until[&lord]))
      lord.tell(MsgType::ELEVEN_SHOP_CD,
                {{"list", Value::list({Value::table({{"id", ACTIVITY_ID_MYSTICAL_SHIP}, {"time", left}})})}});
  }
  /// What the shop takes besides gems; 0: points of its own.
  static int64_t currencyOf(int64_t shop) {
    // Shops without a currency here, such as SHOP_DIGORE and SHOP_TURNPLATE, fall back on
    // pointsFor() in take() and scoreOf().
    return shop == SHOP_ALLIANCE         ? CONTRIBUTION
           : shop == SHOP_CITY_SKIN      ? ITEM_MARBLE
           : shop == SHOP_LIMIT_EXCHANGE ? int64_t(EXCHANGE_POINTS)
                                         : 0;
  }
  int64_t scoreOf(int64_t shop) const {
    return currencyOf(shop) ? lord.owned(currencyOf(shop)) : pointsFor(lord, shop);
  }
  static bool hasScore(int64_t shop) {
    return shop == SHOP_ALLIANCE || shop == SHOP_TURNPLATE || shop == SHOP_LIMIT_EXCHANGE ||
           shop == SHOP_DIGORE;
  }
  /// In the discount shop each piece makes the next one cheaper, and a market bargains with the alliance's.
  int64_t priceOf(const Ware& ware, int64_t count) const {
    if (ware.shop == SHOP_ALLIANCE) {
      // Each piece is rounded up before it is multiplied: 15 at 90 percent is 13.5, thus 14, and
      // three cost 42. Without a bonus from the market the full price holds.
      Bonuses market;
      market.addAll(lord.building(lord.plotOf("market"))["ext"]);
      const double percent = market.all().contains("price") ? market["price"] : 100;
      return count * int64_t(std::ceil(double(ware.price) * percent / 100));
    }
    if (ware.shop != SHOP_ELEVEN) return count * ware.price;
    // Runs ahead on a copy, because each piece raises the sum that the next discount depends on.
    // If discountFor() gave 0.9, a ware of 48 that once cost 60 would come to 43.2, thus 44.
    // spent_ itself must not have been raised for this sale yet.
    auto spent = double(spent_);
    for (int64_t i = 0; i < count; ++i)
      spent += std::ceil(std::ceil(double(ware.price) / ware.factor) * ware.factor * discountFor(spent));
    return int64_t(spent) - spent_;
  }

  void show(int64_t shop) {
    Value list = Value::list();
    // Goes by index, since that becomes the id.
    for (size_t i = 0; i < allWares().size(); ++i) {
      const Ware& ware = allWares()[i];
      if (ware.shop != shop) continue;
      const int64_t useType = row("etc", ware.item)["useType"].toInt();
      Value price = ware.price;
      // Wares for tokens are told as a pair, what is taken and how much of it; the others as a
      // plain number.
      if (ware.sellType == token)
        price = Value::list({shop == SHOP_CITY_SKIN ? ITEM_MARBLE : EXCHANGE_POINTS, ware.price});
      // "itemtype" carries the VIP level where a ware asks for one. "tote" drops by 20 for each of
      // his own purchases: 3 bought out of 100,000 show 99,940.
      list.push(Value::table({{"id", int64_t(i) + 1},
                              {"itemDefId", ware.item},
                              {"sellType", ware.sellType},
                              {"price", price},
                              {"limit", ware.limit},
                              {"buyed", boughtOf(ware)},
                              {"itemtype", ware.vip ? ware.vip : useType},
                              {"amount", ware.amount},
                              {"sort", int64_t(i)},
                              {"agio", ware.factor},
                              {"agioBefore", std::ceil(double(ware.price) / ware.factor)},
                              {"worldMax", ware.forAll},
                              {"tote", ware.forAll - 20 * boughtOf(ware)}}));
    }
    Value content = Value::table({{"shopId", shop}, {"list", list}});
    if (shop == SHOP_ELEVEN) {
      content.set("time", leftUntil(lord.world.part<Merchants>().until[&lord]));
      content.set("comsumeAgio", discountFor(double(spent_)));
      content.set("comsume", spent_);
    }
    // This shop has one limit over all its wares, so count and limit are told for the shop as a
    // whole.
    if (shop == SHOP_SHIP) {
      content.set("buyed", ofShips());
      content.set("limit", mostForShips);
    }
    if (hasScore(shop)) content.set("score", scoreOf(shop));
    lord.tell(MsgType::SHOP_INIT, content);
  }

  void sell(const Value& c) {
    // An id of 0 becomes -1 and then, without a sign, a huge number, so the test of the size below
    // catches it too.
    const auto at = size_t(c["defId"].toInt() - 1);
    const int64_t count = c["buyAmount"].toInt();
    // The shop must match as well, so a ware can't be bought under another shop's name. A count
    // below 1 would turn the price around.
    if (at >= allWares().size() || allWares()[at].shop != c["shopId"].toInt() || count <= 0)
      return lord.refuse("ITEM_NOT_ENOUGH");
    const Ware& ware = allWares()[at];
    if (ware.vip > lord.vipLevel) return lord.refuse("VIP_LEVEL_NOT_ENOUGH");
    // Counts purchases, not pieces: with a limit of 5 and 3 bought, 2 more pass and 3 don't,
    // whatever ware.amount is.
    if ((ware.limit > 0 && boughtOf(ware) + count > ware.limit) ||
        (ware.shop == SHOP_SHIP && ofShips() + count > mostForShips))
      return lord.refuse("THAN_LIMIT_SHOP");
    const int64_t price = priceOf(ware, count);
    // Nothing has been changed so far, so a failed payment leaves counts and goods as they were.
    if (!take(ware, price)) return;
    boughtOf(ware) += count;
    // Counted a second time, for the limit that the ship wares share.
    if (ware.shop == SHOP_SHIP) ofShips() += count;
    if (c["use"].toBool())
      applyItems(lord, ware.item, count * ware.amount);
    else
      lord.give({{ware.item, count * ware.amount}});
    lord.tell(MsgType::SHOP_BUY,
              {{"shopId", ware.shop}, {"id", c["defId"]}, {"defId", ware.item}, {"amount", count}});
    // Must follow the payment once for each sale, as it also books the price in the discount shop.
    tellStock(ware, at, price);
  }

  bool take(const Ware& ware, int64_t price) {
    if (ware.sellType == gems) return lord.pay({{GEMS, price}});
    if (ware.sellType == paidGems) return lord.pay({{PAID_GEMS, price}});
    // Contribution and tokens that are items in his possession are paid like any other item; what
    // remains is taken from the shop's own points.
    if (const int64_t currency = currencyOf(ware.shop)) return lord.pay({{currency, price}});
    int64_t& score = pointsFor(lord, ware.shop);
    if (score < price) return lord.refuse("POINT_NOTENOUGHT"), false;
    score -= price;
    return true;
  }

  void tellStock(const Ware& ware, size_t at, int64_t price) {
    Value stock = Value::table({{"shopId", ware.shop}, {"id", int64_t(at) + 1}, {"buyed", boughtOf(ware)}});
    if (ware.shop == SHOP_SHIP) stock.set("buyed", ofShips());
    if (ware.shop == SHOP_ELEVEN) {
      // Raised only here, after priceOf() has used the old sum. The discount told below is thus
      // the one for his next piece.
      spent_ += price;
      stock.set("tote", ware.forAll - 20 * boughtOf(ware));
      stock.set("consumeAgio", discountFor(double(spent_)));
      stock.set("consume", spent_);
    }
    if (hasScore(ware.shop)) stock.set("score", scoreOf(ware.shop));
    lord.tell(MsgType::SHOP_BUY_AMOUNT, stock);
  }

  // Makes an entry of 0 when there is none, so a ware that he never bought reads as 0.
  int64_t& boughtOf(const Ware& ware) { return bought_[{ware.shop, ware.item}]; }
  // Stored beside the wares under item 0, which no ware may therefore use in this shop.
  int64_t& ofShips() { return bought_[{SHOP_SHIP, 0}]; }

  void keep(Memory& memory) override { memory("today", bought_); }
  static constexpr int64_t mostForShips = 20;              // of all wares together
  std::map<std::pair<int64_t, int64_t>, int64_t> bought_;  // by shop and item: places move between releases
  // Lives in the world's Merchants, so keep() above doesn't list it.
  int64_t& spent_ = lord.world.part<Merchants>().spent[&lord];
};

const Registered<Shops> shops;

}  // namespace
