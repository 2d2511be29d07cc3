/*
 * Checks the rules of buying, which are how many of a ware can be had, what they cost, whether
 * they are for sale and which order is sent, and then the shop windows that use them. ShopTest
 * gives the player a known sum of each currency, and goods reads a single ware out of a real
 * SHOP_INIT answer. The rules look at the player's state when they are called, so one ware can
 * give another result after the bag or the clock has changed. The windows follow the same answers,
 * and a new one refreshes a shop that is already open.
 */
#include "rules/purchase.h"

#include "engine/ui/ScrollView.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/records/techs.h"
#include "model/state/activities.h"
#include "model/state/alliance.h"
#include "model/state/items.h"
#include "model/state/techs.h"
#include "tests/Stage.h"

namespace {

struct ShopTest : testing::Test {
  Stage stage;
  // The limits in the tests follow from these sums: 950 diamonds, 99 paygem, a score of 60, 950
  // gongxian and 25 Tokens, which are item 2.
  ShopTest() {
    stage.rows("etc", R"([{"id": 1, "name": "Hammer", "isUse": 1}, {"id": 2, "name": "Token"},
                          {"id": 3, "name": "Drum", "useType": 122}, {"id": 4, "name": "Shield", "useType": 122}])");
    PlayerData& u = change(user());
    u.diamond = 950;
    u.paygem = 99;
    change(activityState()).turnplateScore = 60;
    u.vip = 3;
    change(*techState().allianceGivenData).gongxian = 950;
    stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 2, "count": 25}]})");
  }
  /// The only goods of a shop; `more` are fields of the answer.
  std::shared_ptr<const shopItemData> goods(int64_t shop, const std::string& fields,
                                            const std::string& more = "") {
    // The fields go into the ware, while more goes beside the list, where a shop keeps what holds
    // for all its wares.
    stage.receive(MsgType::SHOP_INIT, R"({"shopId": )" + std::to_string(shop) + more +
                                          R"(, "list": [{"id": 7, "itemDefId": 1, )" + fields + "}]}");
    // The caller shares the record, so it lives on when the next answer replaces the list.
    return (*itemState().shopList[shop])[7];
  }
};

// The most is what the currency allows, cut by what is left of the limit. 950 diamonds at 100 give
// 9; the alliance allows 950 / 300 = 3, but 5 - 4 = 1 once four are bought. A price of [2, 10] is
// paid with item 2, so 25 Tokens give 2. SHOP_DIGORE counts the score of its own answer, 80 / 10 =
// 8. The result is at least 1, even when 99 paygem don't reach 100, and a price of 0 must not end
// in a division.
TEST_F(ShopTest, everyShopHasItsPriceItsLimitAndItsOrder) {
  struct {
    int64_t shop;
    const char *fields, *more;
    int64_t most;
    double total;  // of two
    const char* order;
  } cases[] = {
      {1, R"("sellType": 1, "price": 100)", "", 9, 200, R"({"shopId":1,"defId":7,"buyAmount":2,"use":1})"},
      {SHOP_ALLIANCE, R"("price": 300, "limit": 5, "buyed": 2)", "", 3, 600,
       R"({"shopId":4,"defId":7,"buyAmount":2,"use":0})"},
      {SHOP_ALLIANCE, R"("price": 300, "limit": 5, "buyed": 4)", "", 1, 600,
       R"({"shopId":4,"defId":7,"buyAmount":2,"use":0})"},
      {SHOP_PAYGEM, R"("price": 100)", "", 1, 200, R"({"shopId":18,"defId":7,"buyAmount":2,"use":1})"},
      {SHOP_VIP, R"("sellType": 5, "price": 10, "limit": 30)", "", 9, 20,
       R"({"shopId":13,"defId":7,"buyAmount":2,"use":1})"},
      {SHOP_TURNPLATE, R"("price": 10, "limit": 30)", "", 6, 20,
       R"({"shopId":14,"defId":7,"buyAmount":2,"use":0})"},
      {SHOP_CITY_SKIN, R"("price": [2, 10], "limit": 30)", "", 2, 20,
       R"({"shopId":15,"defId":7,"buyAmount":2,"use":0})"},
      {SHOP_DIGORE, R"("price": [9018, 10], "limit": 30)", R"(, "score": 80)", 8, 20,
       R"({"shopId":17,"defId":7,"buyAmount":2,"use":0})"},
      {SHOP_MAZE, R"("sellType": 4, "price": [2, 5])", "", 5, 10,
       R"({"shopId":19,"defId":7,"buyAmount":2,"use":1})"},
      {SHOP_ELEVEN, R"("sellType": 1, "price": 99, "agio": 0.8, "agioBefore": 1000, "limit": 9, "tote": 4)",
       R"(, "comsumeAgio": 0.85)", 4, 1588, R"({"shopId":9,"defId":7,"buyAmount":2,"use":0})"},
      {SHOP_ELEVEN, R"("sellType": 1, "price": 12, "agio": 1, "agioBefore": 12, "limit": 99, "tote": 99)",
       R"(, "comsumeAgio": 0.97)", 79, 24, R"({"shopId":9,"defId":7,"buyAmount":2,"use":0})"},
      {1, R"("sellType": 1, "price": 0)", "", 1, 0, R"({"shopId":1,"defId":7,"buyAmount":2,"use":1})"},
  };
  for (const auto& c : cases) {
    const auto one = goods(c.shop, c.fields, c.more);
    EXPECT_EQ(mostOf(*one), c.most) << "shop " << c.shop;
    // The price is worked out for two in each case, even where fewer can be had, so priceOf
    // doesn't look at the limit.
    EXPECT_EQ(priceOf(*one, 2), c.total) << "shop " << c.shop;
    EXPECT_EQ(toJson(purchaseOrder(*one, 2).c), c.order);
  }
  // The shop's discount is rounded up in its favour: 99 times 0.85 is 84.15 and costs 85.
  EXPECT_EQ(priceOf(*goods(SHOP_ELEVEN, R"("price": 99)", R"(, "comsumeAgio": 0.85)")), 85);
}

TEST_F(ShopTest, whatIsReservedOrGoneIsNotForSale) {
  // The player has VIP level 3, so a ware of itemtype 4 is kept from him. A limit of 0 means none
  // in the VIP shop but no limit in the alliance's, and SHOP_PAYGEM sells on after 5 of 1. In
  // SHOP_ELEVEN the tote, the common stock, decides too.
  struct {
    int64_t shop;
    const char* fields;
    bool isForSale;
  } cases[] = {{SHOP_VIP, R"("limit": 3, "buyed": 2, "itemtype": 3)", true},
               {SHOP_VIP, R"("limit": 3, "buyed": 2, "itemtype": 4)", false},
               {SHOP_VIP, R"("limit": 3, "buyed": 3)", false},
               {SHOP_VIP, R"("limit": 0)", false},
               {SHOP_ALLIANCE, R"("limit": 0)", true},
               {SHOP_ELEVEN, R"("limit": 3, "tote": 0)", false},
               {SHOP_PAYGEM, R"("limit": 1, "buyed": 5)", true}};
  for (const auto& c : cases) EXPECT_EQ(isForSale(*goods(c.shop, c.fields)), c.isForSale) << c.fields;
  // The countdown is in seconds. The same record is asked before and after it ends, so the clock
  // is read on each call.
  const auto offer = goods(SHOP_VIP, R"("limit": 3, "countdown": 2)");
  EXPECT_TRUE(isForSale(*offer));
  stage.skip(3);
  EXPECT_FALSE(isForSale(*offer));
}

TEST_F(ShopTest, theShipShopUsesWhatThePlayerHas) {
  // This shop has one limit for all its wares, told beside the list, of which 5 - 3 = 2 are left.
  const auto bought = goods(SHOP_SHIP, R"("price": 50)", R"(, "limit": 5, "buyed": 3)");
  EXPECT_EQ(mostOf(*bought), 2);
  EXPECT_EQ(purchaseOrder(*bought, 2).t, MsgType::SHOP_BUY);
  // Two stacks of the ware's item count together, 3 + 4 = 7, and they take the place of the shop's
  // limit.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM,
                R"({"list": [{"uid": 8, "defId": 1, "count": 3}, {"uid": 9, "defId": 1, "count": 4}]})");
  EXPECT_EQ(mostOf(*bought), 7);
  EXPECT_TRUE(isForSale(*goods(SHOP_SHIP, R"("price": 50)", R"(, "limit": 5, "buyed": 5)"))) << "his own";
  // What the player has is used and not bought: another message, with the item's defId 1 in place
  // of the ware's id 7.
  EXPECT_EQ(toJson(purchaseOrder(*bought, 2).c), R"({"type":1,"defId":1,"num":2})");
}

TEST_F(ShopTest, buffsThatThePlayerHasAreNotForSaleAsWell) {
  // Three Drums in the bag, and a Drum among the two wares. It has to appear once, ahead of the
  // Shield, so there is no third cell.
  stage.receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 8, "defId": 3, "count": 3}]})");
  openArmyBuffs();
  EXPECT_EQ(stage.lastSent(MsgType::SHOP_INIT), R"({"shopId":5})");
  stage.receive(MsgType::SHOP_INIT, R"({"shopId": 5, "list": [{"id": 1, "itemDefId": 3, "itemtype": 122},
                                                              {"id": 2, "itemDefId": 4, "itemtype": 122}]})");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("a_shop_cell_bg[0]/a_s_goods_name"), "Drum");
  EXPECT_EQ(stage.text("a_shop_cell_bg[1]/a_s_goods_name"), "Shield");
  EXPECT_FALSE(stage.shows("a_shop_cell_bg[2]"));
}

TEST(LowShop, theLastWareStaysInPlaceWhenOneIsBought) {
  // A low screen, so that twenty wares don't fit and the list can be scrolled.
  Stage stage({}, 590);
  openScoreShop(SHOP_TURNPLATE);
  // Sends the whole list again with another number bought, as the server does after a purchase.
  const auto tell = [&stage](int bought) {
    Value list = Value::list();
    for (int ware = 1; ware <= 20; ++ware)
      list.push(
          Value::table({{"id", ware}, {"itemDefId", 101}, {"price", 10}, {"limit", 9}, {"buyed", bought}}));
    stage.receive(MsgType::SHOP_INIT, toJson(Value::table({{"shopId", SHOP_TURNPLATE}, {"list", list}})));
    stage.wait(0.5);
  };
  tell(0);
  // The reference is used again after the second answer, so the refresh has to keep this very view
  // and not build a new one.
  auto& wares = dynamic_cast<ScrollView&>(*stage.find("scoreShop/Node_tab"));
  wares.scrollToPercent(100);
  tell(1);
  EXPECT_TRUE(wares.atEnd());
}

TEST_F(ShopTest, aPurchaseIsChosenAndSent) {
  change(allianceState()).familyUid = 5;
  openAllianceShop();
  EXPECT_EQ(stage.lastSent(MsgType::SHOP_INIT), R"({"shopId":4})");
  goods(SHOP_ALLIANCE, R"("price": 300, "limit": 5)");
  // The first request is forgotten, so the check after mendLink needs a second one: an open shop
  // must ask again for its wares.
  stage.sent.clear();
  stage.mendLink();  // the answer is lost
  EXPECT_EQ(stage.lastSent(MsgType::SHOP_INIT), R"({"shopId":4})");
  goods(SHOP_ALLIANCE, R"("price": 300, "limit": 5)");
  stage.wait(0.5);
  stage.shot("allianceshop");
  stage.tap("Button_buy");
  stage.wait(0.5);
  stage.tap("BackpackBuy/maxBtn");
  // The button chooses the most that can be paid, 950 / 300 = 3, though the limit would allow 5.
  // Three cost 900.
  EXPECT_EQ(stage.text("BackpackBuy/Text_diamondNum"), "900");
  stage.shot("BackpackBuy");
  stage.tap("BackpackBuy/btn_ok");
  EXPECT_EQ(stage.lastSent(MsgType::SHOP_BUY), R"({"shopId":4,"defId":7,"buyAmount":3,"use":0})");

  // One less than the price of 300. The open shop shows the new sum, and the next tap ends in a
  // tip before any amount can be chosen.
  stage.receive(MsgType::FAMILY_TECH_GIVEN, R"({"gongxian": 299})");  // too little for one
  stage.wait(0.5);
  EXPECT_EQ(stage.text("allianceshop/Text_1"), "299");
  stage.tap("Button_buy");
  EXPECT_TRUE(stage.shows("tip"));
  EXPECT_FALSE(stage.shows("BackpackBuy"));
}

}  // namespace
