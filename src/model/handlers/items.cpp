// Backpacks, shops and books.
#include "model/Ask.h"
#include "model/constants.h"
#include "model/families.h"
#include "model/itemQueries.h"
#include "protocol/codes.h"
#include "tables/goods.h"
#include "tables/process.h"

namespace {

using U = State;

// ---- backpack

void summonItems(const Value&) { state().zhaohuanItemNums = getItemCount(ITEM_SUMMON); }

// The use type in the item's row picks the bag, and whatever has no bag of its own goes to pkg.
// The item needs its defId before it comes here.
ById<itemData>& backpackOf(const itemData& item) {
  switch (item.getDef()["useType"].toInt()) {
    case USE_RUNE_MATERIAL:
    case USE_STRENGTH_STONE:
      return state().materBackpack;
    case USE_REFIT_MATERIAL:
    case USE_REFIT_MATERIAL_2:
      return state().metaRefitBackpack;
  }
  return state().pkg;
}

// Puts the item in place of any with the same uid. The two special stones lie in pkg too, as one
// shared record, so a change to it shows in both bags.
std::shared_ptr<itemData> store(const Value& entry) {
  U& u = state();
  auto item = std::make_shared<itemData>(itemData{entry});
  backpackOf(*item).put(item->uid, item);
  if (item->defId == REFINING_STONE || item->defId == LUCKY_STONE)
    u.pkg.put(item->uid, item);  // materials that are used as well
  // A shortcut to the strength stone stored last; itemGone must clear it along with the bags.
  if (item->getDef()["useType"].toInt() == USE_STRENGTH_STONE) u.strengthStone = item;
  return item;
}

void backpack(const Value& c) {
  for (const Value& entry : c["list"].items()) store(entry);
}

void itemChanged(const Value& c) {
  const Value& entry = c["iteminfo"];
  std::shared_ptr<itemData> before;
  // The change doesn't say which bag the item is in, so all three are searched. This has to come
  // before store(), which replaces the record.
  for (auto* items : {&state().pkg, &state().materBackpack, &state().metaRefitBackpack})
    if (auto known = (*items)[entry["uid"].toInt()]) before = known;
  auto item = store(completed(entry, before, {"defId", "count"}));
  // Something unknown until now is new. A known item keeps its mark, so a mere change of number
  // neither sets nor clears it.
  item->isnew = !before || before->isnew;
  // From 5 to 8 gives 3, from 5 to 2 gives -3, and an item that wasn't there counts in full.
  item->incremental = item->count - (before ? before->count : 0);
  if (c["processValue"].toInt() == PROCESS_RECHARGE_ITEM) host().ask(Ask::closePayView);
}

void itemGone(const Value& c) {
  U& u = state();
  const int64_t uid = c["uid"].toInt();
  // Removed from every bag, because there is just the uid to go by and some stones lie in two of
  // them.
  for (auto* items : {&u.pkg, &u.materBackpack, &u.metaRefitBackpack}) items->remove(uid);
  if (u.strengthStone && u.strengthStone->uid == uid) u.strengthStone = nullptr;
}

// ---- shops

/// Some shops take only one thing, whatever their goods say.
std::optional<int64_t> currencyOf(int64_t shopId) {
  // An empty result means that the shop has no rule of its own, and putGoods then keeps the
  // currency that the goods name.
  switch (shopId) {
    case SHOP_BOAT:
    case SHOP_SHIP:
      return SELL_GEM;
    case SHOP_ALLIANCE:
      return SELL_CONTRIBUTION;
    case SHOP_CITY_SKIN:
      return SELL_ITEM;
    case SHOP_PAYGEM:
      return SELL_PAYGEM;
    case SHOP_TURNPLATE:
      return SELL_TURNPLATE;
    case SHOP_LIMIT_EXCHANGE:
    case SHOP_DIGORE:
      return SELL_SCORE;
  }
  return {};
}

// Adds to what the shop holds and replaces goods with the same id, but removes nothing; a caller
// that wants a fresh list drops the shop first. Even an empty list makes the shop exist, and
// stockChanged looks at that.
void putGoods(int64_t shopId, const Value& list) {
  auto& shops = state().shopList;
  if (!shops[shopId]) shops.put(shopId, std::make_shared<ById<shopItemData>>());
  for (const Value& row : list.items()) {
    auto goods = std::make_shared<shopItemData>(row);
    goods->shopId = shopId;
    goods->sellType = currencyOf(shopId).value_or(goods->sellType);
    shops[shopId]->put(goods->id, goods);
  }
}

void shop(const Value& c) {
  if (!c.has("shopId")) return;
  U& u = state();
  const int64_t id = c["shopId"].toInt();
  // The old goods go first, so those no longer on sale don't stay behind when putGoods adds the
  // new ones.
  u.shopList.remove(id);
  if (id == SHOP_SHIP) u.shopList.remove(SHOP_BOAT);  // one of the two is there, see stockChanged
  if (id == SHOP_BOAT) u.shopList.remove(SHOP_SHIP);
  if (id == SHOP_SHIP || c.has("score"))
    u.shopLimit.put(id, std::make_shared<shopLimitData>(shopLimitData{c}));
  // Remembered for stockChanged, whose messages may bring points without saying for which shop.
  if (c.has("score")) u.shopOfPoints = id;
  if (id == SHOP_TURNPLATE) u.turnplateScore = c["score"].toInt(u.turnplateScore);
  if (id == SHOP_ELEVEN) read(u.elevenShopInfos, c);
  putGoods(id, c["list"]);
}

// Lays the discount goods over those already in the shop. It shares SHOP_ELEVEN with shop(), but
// doesn't empty it.
void discountShop(const Value& c) { putGoods(SHOP_ELEVEN, c["list"]); }

void bought(const Value& c) {
  if (!c.has("defId") || !c.has("amount")) return;
  const int64_t times = c["amount"].toInt();
  int64_t each = 1;
  auto shop = state().shopList[c["shopId"].toInt()];
  // Goods may be sold in packs: buying 3 times a pack of 10 tells 30. An amount below 1, or goods
  // that aren't in the list, count as one piece each time.
  if (auto good = shop ? (*shop)[c["id"].toInt()] : nullptr) {
    good->buyed += times;
    each = std::max<int64_t>(good->amount, 1);
  }
  host().showTip(host().text("boughtItems"_text, {cfgStore().row(CfgType::ETC, c["defId"])["name"].toText(),
                                                  std::to_string(times * each)}));
}

/// Some say which shop it is; else it is the one whose points were told last, or the one of the two for
/// warships that is there.
void stockChanged(const Value& c) {
  U& u = state();
  const int64_t ofPoints = u.shopOfPoints ? u.shopOfPoints : SHOP_TURNPLATE;
  // With a score but no shopId it is the shop of shopOfPoints, or the turnplate's before any was
  // told. With neither it is SHOP_BOAT if that one is listed, else SHOP_SHIP.
  const int64_t id = c["shopId"].toInt(c.has("score")          ? ofPoints
                                       : u.shopList[SHOP_BOAT] ? SHOP_BOAT
                                                               : SHOP_SHIP);
  const auto shop = u.shopList[id];
  // SHOP_SHIP counts its purchases for the shop as a whole, so its goods are passed over and only
  // the limit below changes.
  if (auto goods = shop && id != SHOP_SHIP ? (*shop)[c["id"].toInt()] : nullptr) {
    goods->buyed = c["buyed"].toInt(goods->buyed);
    goods->tote = c["tote"].toInt(goods->tote);
  }
  // A shop has a limit here if shop() made one for it. Fields that the message lacks keep their
  // values.
  if (const auto all = u.shopLimit[id]) {
    all->buyed = c["buyed"].toInt(all->buyed);
    all->score = c["score"].toInt(all->score);
  }
  if (id == SHOP_TURNPLATE) u.turnplateScore = c["score"].toInt(u.turnplateScore);
  // The discounts can be missing if their shop hasn't been told yet, so both conditions are needed
  // before the writes.
  if (const auto discounts = writable(u.elevenShopInfos); id == SHOP_ELEVEN && discounts) {
    discounts->comsumeAgio = c["consumeAgio"].toNumber(discounts->comsumeAgio);
    discounts->comsume = c["consume"].toNumber(discounts->comsume);
  }
}

// Other activities in the list are passed over, and a list without this one leaves the time as it
// was.
void discountShopTime(const Value& c) {
  constexpr int64_t mysticalShip = 18;  // the activity
  for (const Value& entry : c["list"].items())
    if (entry["id"].toInt() == mysticalShip) state().elevenLeftTime = Deadline(entry["time"]);
}

// ---- books

std::shared_ptr<itemData> storeBook(const Value& entry) {
  constexpr int64_t equipped = 2;
  U& u = state();
  auto item = std::make_shared<itemData>(itemData{entry});
  // A book is either worn or in the bag. It is put in one map and taken out of the other, so a
  // change of locValue moves it: with 2 it goes to bookEquip, with anything else to bookPkg.
  const bool worn = item->locValue == equipped;
  (worn ? u.bookEquip : u.bookPkg).put(item->uid, item);
  (worn ? u.bookPkg : u.bookEquip).remove(item->uid);
  return item;
}

void books(const Value& c) {
  for (const Value& entry : c["list"].items()) storeBook(entry);
}

void bookChanged(const Value& c) {
  // Counted before storeBook changes the maps; afterwards the old number is lost and incremental
  // couldn't be worked out.
  const int64_t uid = c["iteminfo"]["uid"].toInt(), before = getBookPkgCount(uid);
  // The known book can be in either map, and the worn one is asked first.
  const auto worn = state().bookEquip[uid], known = worn ? worn : state().bookPkg[uid];
  auto item = storeBook(completed(c["iteminfo"], known, {"defId", "count", "level"}));
  item->incremental = item->count - before;
  // A book that is now worn needs no tip offering it any more.
  if (state().bookEquip[item->uid]) host().ask(Ask::closeNewBookItemTip, item->uid);

  // An army that digs sends its finds home, where the map tells them itself; the number as a text tells them
  // from other causes.
  if (c["processValue"].text() == std::to_string(TROOP_STATE_DIGGING) && state().curSceneId == SCENE_CITY)
    host().ask(Ask::floatText, item->getDef()["name"].toText() + " x" + std::to_string(item->incremental));
}

void bookFound(const Value& c) {
  const Value& entry = c["iteminfo"];
  const int64_t useType = cfgStore().row(CfgType::ETC, entry["defId"])["useType"].toInt();
  // The range takes in both ends and rests on the order of the constants. A use type added between
  // the two would get the tip as well.
  if (useType >= USE_CROWN && useType <= USE_HERO_CARD) host().ask(Ask::newBookItemTip, entry["uid"].toInt());
}

// The message brings the whole set, so menus that it leaves out are gone. BOOK_MENU_ADD adds
// single ones later.
void bookMenus(const Value& c) {
  state().bookHand.clear();
  for (const Value& id : c["menu"].items()) state().bookHand.insert(id.toInt());
}

// An entry with the same id is replaced, which is how BOOK_ADD opens a book that the atlas listed
// as closed.
void addBook(int64_t id, int64_t open) {
  state().bookAtlas.put(id, std::make_shared<bookAtlasData>(bookAtlasData{id, open}));
}

void atlas(const Value& c) {
  state().bookAtlas.clear();
  for (const Value& entry : c["list"].items()) addBook(entry["id"].toInt(), entry["open"].toInt());
}

}  // namespace

// Takes off the mark that itemChanged would otherwise carry over from one change to the next.
void seeItem(int64_t uid) {
  for (auto* bag : {&state().pkg, &state().materBackpack})
    if (const auto item = (*bag)[uid]) item->isnew = item->redPoint = false;
}
// The points are handed out once: a second call gets an empty value until BOOK_INIT or
// BOOK_COMPOUND brings new ones.
Value takeArchRedPoints() { return std::exchange(state().archRedPoints, {}); }
void chooseBookMenu(int64_t menu) { state().bookHandId = menu; }

// The order within a rule matters. The bags are emptied before backpack fills them, and
// summonItems comes last because it counts what is in them. strengthStone is reset with the bags,
// since store() sets it again only if such a stone is listed.
Rules itemRules() {
  return {
      {MsgType::ROLE_BACKPACK_ITEM,
       beginAnew(&U::pkg, &U::materBackpack, &U::metaRefitBackpack, &U::strengthStone), backpack,
       summonItems},
      {MsgType::ROLE_BACKPACK_ITEM_ADD, itemChanged, summonItems},
      {MsgType::ROLE_BACKPACK_ITEM_CHANGE, itemChanged, summonItems},
      {MsgType::ROLE_BACKPACK_ITEM_REMOVE, itemGone, summonItems},
      {MsgType::SHOP_INIT, shop},
      {MsgType::SHOP_BUY, bought},
      {MsgType::SHOP_BUY_AMOUNT, stockChanged},
      {MsgType::ELEVEN_SHOP, keep(&U::elevenShopInfos), discountShop},
      {MsgType::ELEVEN_SHOP_CD, discountShopTime},
      {MsgType::PACKAGE_UPDATE, keep(&U::packageData)},
      {MsgType::ROLE_BOOK_ITEM, beginAnew(&U::bookPkg, &U::bookEquip), books},
      {MsgType::ROLE_BOOK_ITEM_ADD, bookChanged, bookFound},
      {MsgType::ROLE_BOOK_ITEM_CHANGE, bookChanged},
      {MsgType::ROLE_BOOK_ITEM_REMOVE, remove(&U::bookPkg, "uid")},
      {MsgType::BOOK_INIT, bookMenus, atlas,
       copy({{"menuId", &U::bookHandId}, {"bookTech", &U::archRedPoints}})},
      {MsgType::BOOK_MENU_ADD, [](const Value& c) { state().bookHand.insert(c["id"].toInt()); }},
      {MsgType::BOOK_ADD, [](const Value& c) { addBook(c["id"].toInt(), 1); }},
      {MsgType::BOOK_COMPOUND, copy({{"bookTech", &U::archRedPoints}})},
      {MsgType::MSG_SHIP_REFIT, keep(&U::shipRefixData)},
      {MsgType::MSG_SHIP_REFIT_BAG, copy({{"shipArmours", &U::shipRefixBagData}})},
  };
}
