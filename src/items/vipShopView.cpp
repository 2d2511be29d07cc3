/*
 * Offers the items of one use type, the player's own before those for sale, and uses or buys the
 * one chosen. open() asks the server for the shop first and shows the window once the answer is
 * there. take() only sends commands; the list is rebuilt when the resulting backpack messages
 * arrive.
 */
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/UserDataModel.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/records/items.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What the player lacks: his own items that give it, then those for sale.
class vipShopView final : public View {
 public:
  using View::View;
  void show(int64_t useType, int64_t shop, std::string_view title);

 private:
  /// An item of the player's, or goods.
  struct Offer {
    // Exactly one of the two is set. getDef() relies on it, as it reads `goods` whenever `own` is
    // null.
    std::shared_ptr<itemData> own;
    std::shared_ptr<shopItemData> goods;
    const Value& getDef() const { return own ? own->getDef() : goods->getDef(); }
  };
  void init() override;
  void refresh();
  void fill(Row& row, const Offer& offer);
  void take(const Offer& offer);

  int64_t useType_ = 0, shop_ = 0;
  GridList<Offer> offers_{*this,
                          "Image_tableView",
                          "recourceItem",
                          [this](Row& row, const Offer& offer) { fill(row, offer); },
                          {.empty = "tid36000"}};
};

void vipShopView::init() {
  closeOn({"fixLayout", "close"});
  // Any change to the backpack rebuilds the whole list, so counts and used-up items need no
  // handling of their own.
  onMessage({MsgType::ROLE_BACKPACK_USE, MsgType::ROLE_BACKPACK_ITEM_ADD, MsgType::ROLE_BACKPACK_ITEM,
             MsgType::ROLE_BACKPACK_ITEM_REMOVE, MsgType::ROLE_BACKPACK_ITEM_CHANGE},
            [this] { refresh(); });
}

void vipShopView::show(int64_t useType, int64_t shop, std::string_view title) {
  useType_ = useType;
  shop_ = shop;
  setText("title", formatText(title));
  refresh();
}

void vipShopView::refresh() {
  std::vector<Offer> offers;
  const UseTypeItems items = getUseTypeItems(useType_);
  for (const auto& own : items.etc) offers.push_back({.own = own});
  for (const auto& goods : items.shop) offers.push_back({.goods = goods});
  offers_.setRecords(std::move(offers));
}

// Owned items show how many there are and a button to use them; goods show the amount sold and the
// price.
void vipShopView::fill(Row& row, const Offer& offer) {
  const Value& def = offer.getDef();
  const bool own = bool(offer.own);
  viewOn<ItemCell>(row.widget("item"))
      .setItem(def["id"].toInt(), own ? offer.own->count : offer.goods->amount);
  row.setText("Text_title", def["name"].toText());
  row.setText("Text_desc", def["describe"].toText());
  row.widget("price").setVisible(!own);
  row.widget<Button>("Button_use").setTitle(formatText(own ? "tid90726" : "tid90728"));
  row.onClick("Button_use", [this, offer] { take(offer); });
  // An owned item has no `goods`, so the lines on the price must not be reached with one.
  if (own) return;
  row.widget<Image>("Image_diamond").setPicture(offer.goods->getCostIcon());
  row.setText("Text_diamondNum", me::formatThousands(offer.goods->price.toNumber()));
}

// In SHOP_ARMY the same command serves owned items and goods, by `defId`. Elsewhere an owned item
// is used by its `uid`, one at a time, and goods are bought singly by their shop id.
void vipShopView::take(const Offer& offer) {
  if (offer.own && shop_ == SHOP_ARMY) return sendCommand(build::USE_CITY_BUFF_ITEM(offer.own->defId));
  if (offer.own) return sendCommand(build::ROLE_BACKPACK_USE(offer.own->uid, 1));
  if (!offer.goods->canAfford()) return;
  // Built beforehand and copied into the callback, so what is sent doesn't depend on the row or
  // the window still being there.
  const Message order = shop_ == SHOP_ARMY
                            ? build::USE_CITY_BUFF_ITEM(offer.goods->defId)
                            : build::SHOP_BUY(shop_, offer.goods->id, 1, offer.getDef()["isUse"]);
  spendGems(offer.goods->price.toInt(), [order] { sendCommand(order); });
}

// `title` is kept as a view until the answer arrives, so it must outlive the request; both callers
// pass literals.
void open(int64_t useType, int64_t shop, std::string_view title) {
  request(build::SHOP_INIT(shop), [=](const Value&) {
    winMgr::openOnce<vipShopView>([=](vipShopView& window) { window.show(useType, shop, title); });
  });
}

}  // namespace

void openStaminaItems() { open(120, 3, "tid90759"); }
void openArmyBuffs() { open(122, SHOP_ARMY, "tid90762"); }
