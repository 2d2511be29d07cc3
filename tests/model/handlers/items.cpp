/*
 * Follows items from the server's messages into the backpacks, the shops and the books, and then
 * asks the queries about them. The fixture's table decides by useType where an item belongs and
 * what it is good for. Messages give the new total of a stack, never the gain, so gains are worked
 * out against the record held before. Shop goods have ids of their own, apart from the items they
 * sell.
 */
#include "model/Ask.h"
#include "model/itemQueries.h"
#include "model/records/techs.h"
#include "protocol/codes.h"
#include "tests/change.h"
#include "tests/model/ModelTest.h"

namespace {

class ItemTest : public ModelTest {
 protected:
  ItemTest() {
    rows(
        "etc",
        R"([{"id": 1, "useType": 112, "useEffect": 60, "name": "Hour"}, {"id": 2, "useType": 3, "useEffect": 5},
      {"id": 3, "useType": 3, "useEffect": 50}, {"id": 80, "useType": 124}, {"id": 124, "useType": 124, "icon": "dust"},
      {"id": 125, "useType": 125}, {"id": 136, "useType": 136}, {"id": 268}, {"id": 400, "useType": 5, "name": "Relic"}])");
  }
  // The count is what the stack holds afterwards; a uid seen before changes that stack, a new one
  // adds another.
  void add(int64_t uid, int64_t defId, int64_t count, std::string_view process = "0") {
    receive(MsgType::ROLE_BACKPACK_ITEM_ADD,
            toJson(Value::table(
                {{"processValue", process},
                 {"iteminfo", Value::table({{"uid", uid}, {"defId", defId}, {"count", count}})}})));
  }
};

template <class T>
std::vector<int64_t> ids(const T& items) {
  std::vector<int64_t> ids;
  for (const auto& item : items) ids.push_back(item->defId);
  return ids;
}

using Ids = std::vector<int64_t>;

}  // namespace

TEST_F(ItemTest, everyItemHasItsBackpack) {
  // The item 125 also shows up as strengthStone and 268 as zhaohuanItemNums, so the removals below
  // have to reset these along with the backpacks.
  receive(MsgType::ROLE_BACKPACK_ITEM,
          R"({"list": [{"uid": 1, "defId": 1, "count": 3}, {"uid": 2, "defId": 80, "count": 4},
      {"uid": 3, "defId": 125, "count": 5}, {"uid": 4, "defId": 136, "count": 6}, {"uid": 5, "defId": 268, "count": 7}]})");
  EXPECT_EQ(user.pkg.size(), 3u);
  EXPECT_EQ(user.materBackpack.size(), 2u);
  EXPECT_EQ(user.strengthStone->count, 5);
  EXPECT_EQ(getItemCount(136), 6);
  EXPECT_EQ(user.zhaohuanItemNums, 7);

  // Nothing has uid 99; removing it must do no harm.
  for (int uid : {1, 2, 3, 4, 5, 99})
    receive(MsgType::ROLE_BACKPACK_ITEM_REMOVE, toJson(Value::table({{"uid", uid}})));
  EXPECT_TRUE(user.pkg.empty() && user.materBackpack.empty() && user.metaRefitBackpack.empty());
  EXPECT_FALSE(user.strengthStone);
  EXPECT_EQ(user.zhaohuanItemNums, 0);
}

TEST_F(ItemTest, changesTellWhatIsNewAndHowMuchCame) {
  receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [{"uid": 1, "defId": 124, "count": 3}]})");
  // The stack goes from 3 to 5, so 2 came and it is not new. The next uid is a new stack, where
  // all 4 count as gained, and together they make 9.
  add(1, 124, 5);
  add(2, 124, 4);
  EXPECT_FALSE(user.materBackpack[1]->isnew);
  EXPECT_EQ(user.materBackpack[1]->incremental, 2);
  EXPECT_TRUE(user.materBackpack[2]->isnew);
  EXPECT_EQ(user.materBackpack[2]->incremental, 4);
  EXPECT_EQ(getMaterialInfo(124).nums, 9);
  EXPECT_EQ(getMaterialInfo(124).icon, "item_dust.png");
  add(5, 268, 4);
  // The number follows the new total, down from 4 to 3, and the process value 131 closes the pay
  // view.
  add(5, 268, 3, "131");
  EXPECT_EQ(user.zhaohuanItemNums, 3);
  EXPECT_EQ(host.asked[Ask::closePayView].size(), 1u);
}

TEST_F(ItemTest, shopsKeepTheirGoodsAndCountWhatIsBought) {
  receive(MsgType::SHOP_INIT,
          R"({"shopId": 12, "buyed": 3, "limit": 9, "list": [{"id": 7, "itemDefId": 3, "buyed": 1}]})");
  EXPECT_EQ(user.shopLimit[12]->limit, 9);
  receive(MsgType::SHOP_INIT,
          R"({"shopId": 1, "list": [{"id": 5, "itemDefId": 3}, {"id": 6, "itemDefId": 1, "amount": 20}]})");
  EXPECT_EQ(ids(getShopGoods(12)), (Ids{3}));
  // The goods come in the order of the items here, 1 before 3, though their own ids 5 and 6 run
  // the other way.
  EXPECT_EQ(ids(getShopGoods(1)), (Ids{1, 3}));
  receive(MsgType::SHOP_INIT, R"({"shopId": 12, "list": [{"id": 8, "itemDefId": 1}]})");
  EXPECT_EQ(ids(getShopGoods(12)), (Ids{1})) << "what is no longer sold is gone";

  // The good is sold 20 at a time, so buying 4 brings 80 items, while buyed counts the 4. The
  // message after it has no amount and must neither count nor give a tip.
  receive(MsgType::SHOP_BUY, R"({"shopId": 1, "id": 6, "defId": 1, "amount": 4})");
  receive(MsgType::SHOP_BUY, R"({"shopId": 1, "id": 6})");
  EXPECT_EQ((*user.shopList[1])[6]->buyed, 4);
  EXPECT_EQ(host.tips, Lines{"boughtItems(Hour, 80)"});
}

TEST_F(ItemTest, everyShopTakesItsCurrency) {
  // Each purse gets 10, the line just below stocks ten pieces of item 2, and so 10 can be paid but
  // 11 cannot.
  user.diamond = user.paygem = user.turnplateScore = change(*user.allianceGivenData).gongxian = 10;
  add(1, 2, 10);
  auto good = [](int sellType, const Value& price) {
    return shopItemData(Value::table({{"sellType", sellType}, {"price", price}}));
  };
  for (int sellType : {SELL_GEM, SELL_CONTRIBUTION, SELL_PAYGEM, SELL_TURNPLATE}) {
    EXPECT_TRUE(good(sellType, "10").canAfford()) << sellType;
    // The price is for one piece: 11 pieces at 1 cost more than the 10 at hand.
    EXPECT_FALSE(good(sellType, 1).canAfford(11)) << sellType;
  }
  // Of the four refusals only two offer to recharge, one with 0 and one with 1.
  EXPECT_EQ(toJson(host.asked[Ask::askGoRecharge]), "[0,1]");
  // Here the price is a pair of item and count, checked against the backpack.
  EXPECT_TRUE(good(SELL_ITEM, Value::list({2, 10})).canAfford());
  EXPECT_FALSE(good(SELL_ITEM, Value::list({2, 11})).canAfford());
  EXPECT_FALSE(good(3, 0).canAfford());
}

TEST_F(ItemTest, itemsAreFoundByUse) {
  for (int64_t id : {1, 2, 3}) add(id, id, 1);
  // The items made for use 3 come first, the stronger before the weaker (50, then 5), and the
  // general one of type 112 last.
  EXPECT_EQ(ids(getSpeedUpItems(3)), (Ids{3, 2, 1}));
  EXPECT_EQ(ids(getSpeedUpItems(112)), Ids{1});

  receive(MsgType::SHOP_INIT, R"({"shopId": 1, "list": [{"id": 5, "itemDefId": 3, "itemtype": 3},
      {"id": 6, "itemDefId": 9, "itemtype": 3}, {"id": 7, "itemDefId": 8, "itemtype": 3}, {"id": 8, "itemDefId": 4, "itemtype": 152}]})");
  receive(MsgType::SHOP_INIT, R"({"shopId": 13, "list": [{"id": 5, "itemDefId": 10, "itemtype": 3}]})");
  EXPECT_EQ(ids(getUseTypeItems(3).etc), (Ids{2, 3}));
  // Item 3 is already in the bag and is not offered again from the shop, and item 10 of shop 13 is
  // left out.
  EXPECT_EQ(ids(getUseTypeItems(3).shop), (Ids{8, 9}));
  EXPECT_EQ(ids(getUseTypeItems(152).shop), Ids{4});
}

TEST_F(ItemTest, booksMoveBetweenBagAndHand) {
  const std::string found = R"({"processValue": "48", "iteminfo": {"uid": 1, "defId": 400, "count": 3}})";
  receive(MsgType::ROLE_BOOK_ITEM, R"({"list": [{"uid": 1, "defId": 400, "count": 1}]})");
  receive(MsgType::ROLE_BOOK_ITEM_ADD, found);
  EXPECT_FALSE(host.asked.contains(Ask::floatText));  // neither the city nor the map is there
  EXPECT_EQ(toJson(host.asked[Ask::newBookItemTip]), "[1]");

  user.curSceneId = SCENE_CITY;
  // Puts the stack back to 1, so that the same change to 3 is again a gain of 2, this time with a
  // scene where the text can float.
  receive(MsgType::ROLE_BOOK_ITEM, R"({"list": [{"uid": 1, "defId": 400, "count": 1}]})");
  receive(MsgType::ROLE_BOOK_ITEM_CHANGE, found);
  EXPECT_EQ(toJson(host.asked[Ask::floatText]), R"(["Relic x2"])");

  // A locValue means the book is in hand: it must leave the bag, and the tip about the new book
  // closes.
  receive(MsgType::ROLE_BOOK_ITEM_CHANGE,
          R"({"iteminfo": {"uid": 1, "defId": 400, "count": 3, "locValue": 2, "level": 4}})");
  EXPECT_TRUE(user.bookPkg.empty());
  // The books in hand are kept by uid, 1, and not by the locValue 2.
  EXPECT_EQ(user.bookEquip[1]->level, 4);
  EXPECT_EQ(toJson(host.asked[Ask::closeNewBookItemTip]), "[1]");
}

TEST_F(ItemTest, recipesCountWhatIsInTheBagAndInHand) {
  rows("book", R"([{"id": 50, "bookId": 1, "recipe": "400:2,401:1"},
                   {"id": 51, "bookId": 1, "recipe": "400:2,402:1"},
                   {"id": 52, "bookId": 1, "recipe": "403:2"},
                   {"id": 53, "bookId": 1, "recipe": "400:2", "num": 1},
                   {"id": 401, "bookId": 1, "recipe": "400:2", "num": 1}])");
  receive(MsgType::ROLE_BOOK_ITEM, R"({"list": [
      {"uid": 1, "defId": 400, "count": 5}, {"uid": 2, "defId": 401, "count": 3, "locValue": 2},
      {"uid": 3, "defId": 403, "count": 5}, {"uid": 4, "defId": 403, "count": 1, "locValue": 3}]})");
  // The scarcest ingredient decides, rounded down. Recipe 50 gets min(5 / 2, 3 / 1) = 2, with 401
  // counted in hand; 51 lacks 402. For 52 the 1 in hand counts, not the 5 in the bag, and 1 / 2 is
  // 0. With num 1, book 53 can still be made, but 401 is already owned and gives 0.
  EXPECT_EQ(bookRecipeNums(1), (std::map<int64_t, int64_t>{{50, 2}, {51, 0}, {52, 0}, {53, 2}, {401, 0}}));
}

TEST_F(ItemTest, theTopLevelKeepsItsExperience) {
  rows("level", R"([{"id": 1, "exp": 10}, {"id": 2, "exp": 20}])");
  // The answer is the exp of the row above, 20 for level 1. Level 2 has no row above it and keeps
  // its own.
  EXPECT_EQ(getNextLevelExp(1), 20);
  EXPECT_EQ(getNextLevelExp(2), 20);
}
