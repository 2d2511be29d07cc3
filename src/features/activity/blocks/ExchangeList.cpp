/*
 * Fills one card for each exchange with the item, what it costs and how often it can still be had.
 * Callers build the Exchange records, with costOf for prices paid in items, and pass them to
 * setRecords; the cards decide nothing about the rules of the exchange beyond what the record
 * says.
 */
#include "activity/blocks/ExchangeList.h"

#include "common/blocks/ItemCell.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"

static void fill(Row& card, const Exchange& exchange) {
  viewOn<ItemCell>(card.widget("item"), ItemCell::Widgets{.count = "", .tip = "Button_bg"})
      .setItem(exchange.itemId, 1);
  card.setText("Text_name", cfgStore().row(CfgType::ETC, exchange.itemId)["name"].toText());
  Node& price = card.widget("price");
  for (const Exchange::Cost& cost : exchange.price) {
    auto& part = viewOn<View>(price.add(card.cloneOf("cost")));
    part.widget<Image>("icon").setPicture(cost.picture);
    // Each cost is coloured by itself, so the player sees which one he is short of. An amount of 0
    // counts as covered.
    part.widget("amount").setColor(cost.owned >= cost.amount ? COLOR_WHITE : Color::hex("ff6b5c"));
    part.setText("amount", cost.amount > 0 ? me::formatShortNumber(cost.amount) : "");
  }
  // One line serves both numbers, and enoughFor goes before left. With left at -1 and enoughFor at
  // 0 it stays empty.
  card.setText("Text_left",
               exchange.enoughFor > 0 ? formatText("enoughFor"_text, me::formatThousands(exchange.enoughFor))
               : exchange.left > 0    ? formatText("leftIs"_text, me::formatThousands(exchange.left))
                                      : "");
  card.widget("Image_got").setVisible(exchange.left == 0);
  Node& button = card.onClick("Button_get", exchange.take);
  // Tests for 0 exactly, since -1 means no limit and must keep the button.
  button.setVisible(exchange.left != 0);
  me::setBtnEnabled(button, exchange.isPossible);
}

ExchangeList::ExchangeList(View& panel)
    : GridList(panel, "exchanges", "exchange", fill, {.empty = "nothingHereYet"_text}) {}

// The pair is item id, then amount: [9001, 500] costs 500 of item 9001. The stock is read now, so
// records have to be built anew after it changes.
Exchange::Cost costOf(const Value& pair) {
  return {itemIcon(pair[0].toInt()), pair[1].toInt(), getItemCount(pair[0].toInt())};
}
