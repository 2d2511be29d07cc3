/*
 * Fills one card with either an item of the player's or the goods of a shop, and gives its button
 * the matching action. showWare chooses between showOwn and showGoods, which share showItem for
 * name, picture and description. Cards can be filled again with another ware, so both paths set or
 * hide the parts that the other one uses.
 */
#include "items/goodsCard.h"

#include "common/blocks/ItemCell.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/text.h"
#include "rules/purchase.h"

namespace {

void showItem(Row& card, const Value& row, int64_t defId, int64_t count) {
  auto& cell = viewOn<ItemCell>(card.widget("item"), ItemCell::Widgets{.tip = "Button_bg"});
  cell.setItem(defId, count);
  // A count of 0 or less is not written on the picture.
  cell.showCount(count > 0);
  card.setText("a_s_goods_name", row["name"].toText());
  constexpr int most = 100;  // the rest can be read after a tap
  constexpr double height = 80;
  auto& details = card.widget<Text>("a_s_goods_details");
  details.setText(cutTextWidth(row["describe"].toText(), most));
  // Back to 20 before measuring, as an earlier ware may have left the card at 16; the smaller size
  // is used only if the text is taller than the space.
  details.setFontSize(20);
  if (details.size().height > height) details.setFontSize(16);
}

std::string written(int64_t number) { return me::formatThousands(number); }

/// How often it may be bought, or what it takes.
std::string limitText(const shopItemData& goods) {
  // In the VIP shop itemtype is the level needed, and too low a level hides how many are left.
  if (goods.shopId == SHOP_VIP && user().vip < goods.itemtype)
    return formatText("fromVip"_text, goods.itemtype);
  // An empty result means there is no limit to tell of; the ship shop shows none in any case.
  const auto left = leftOf(goods);
  if (!left || goods.shopId == SHOP_SHIP) return "";
  if (goods.shopId == SHOP_ALLIANCE) return formatText("leftIs"_text, written(*left));
  // A limit of 10 with 3 bought reads as 7 of 10.
  return formatText("leftOfLimit"_text, written(goods.limit - goods.buyed), written(goods.limit));
}

void showPrice(Row& card, const shopItemData& goods) {
  const bool isPaid = !usableOnShip(goods);
  // Goods that can be used on the ship show no price, and so no reduction either.
  card.widget("price").setVisible(isPaid);
  card.widget<Image>("currenty_icon2").setPicture(goods.getCostIcon());
  card.setText("buy_num", me::formatThousands(priceOf(goods)));
  // Struck through, with what is taken off.
  const bool isCheaper = isPaid && goods.cost() < goods.agioBefore;
  card.widget("before").setVisible(isCheaper);
  card.widget("Image_limit_bg").setVisible(isCheaper);
  if (!isCheaper) return;
  card.setText("buy_before", me::formatThousands(goods.agioBefore));
  // An agio of 0.7 reads "-30%"; rounding removes the tail that 1 - 0.7 leaves in floating point.
  card.setText("Text_sale", "-" + me::formatNumber(std::round(100 * (1 - goods.agio))) + "%");
}

void showGoods(Row& card, const std::shared_ptr<const shopItemData>& goods) {
  // How many can be used on the ship, if any, takes the place of the amount sold at once.
  const int64_t usable = usableOnShip(*goods);
  showItem(card, goods->getDef(), goods->defId, usable ? usable : goods->amount);
  showPrice(card, *goods);
  card.setText("a_s_goods_limit", limitText(*goods));
  // A worldMax of 0 means no limit shared by all players; the text is emptied so that none stays
  // from an earlier ware.
  card.setText("a_s_goods_limit_server",
               goods->worldMax > 0
                   ? formatText("leftForAll"_text, written(goods->tote), written(goods->worldMax))
                   : "");

  auto& time = card.widget<Text>("text_countdown");
  const bool runs = goods->countdown.left() > 0;
  time.setVisible(runs);
  // When the time is up the whole card is drawn again, which hides the countdown and sets the
  // button anew. The callback holds the goods themselves, so they outlive a change of the list.
  if (runs)
    countDown(
        time, goods->countdown,
        {.text =
             [](double seconds) { return formatPercent("endsInTime"_text, me::formatActTimeLeft(seconds)); },
         .onEnd = card.own([&card, goods] { showGoods(card, goods); })});

  auto& button = card.widget<Button>("Button_buy");
  button.setPictures("button_green.png", "button_green_pressed.png");
  button.setTitle(purchaseCaption(*goods));
  me::setBtnEnabled(button, isForSale(*goods));
  button.onClick([goods] {
    const bool isBuff = goods->getDef()["useType"].toInt() == USE_BUFF && goods->shopId == SHOP_ARMY;
    // The price is checked at the tap and not when the card is drawn; goods usable on the ship
    // skip the check.
    if (!usableOnShip(*goods) && !canPay(*goods)) return;
    // Buffs of the army shop take effect directly at the price of one; other goods go on to the
    // window that asks how many.
    isBuff ? useCityBuff(goods->defId, priceOf(*goods)) : openBuy(goods);
  });
}

void showOwn(Row& card, const OwnItem& item) {
  showItem(card, item->getDef(), item->defId, item->count);
  // Clears what showGoods may have left on the card, since an owned item has neither price nor
  // limit nor countdown.
  for (const char* part : {"price", "before", "Image_limit_bg", "text_countdown"})
    card.widget(part).setVisible(false);
  for (const char* text : {"a_s_goods_limit", "a_s_goods_limit_server"}) card.setText(text, "");
  auto& button = card.widget<Button>("Button_buy");
  button.setPictures("button_gold.png", "button_gold_pressed.png");
  button.setTitle("use"_text);
  button.onClick([item] {
    // A buff is used singly and without a price, as it is already owned; for other items the
    // player is asked how many.
    item->getDef()["useType"].toInt() == USE_BUFF ? useCityBuff(item->defId) : askHowMany(item);
  });
}

}  // namespace

// An owned item takes precedence. Without one, goods must be set, because showGoods dereferences
// it.
void showWare(Row& card, const Ware& ware) {
  ware.item ? showOwn(card, ware.item) : showGoods(card, ware.goods);
}
