/*
 * Shows packs as cards in a scrolling list, each with its price button and, where its sale ends, a
 * running countdown. show hands the packs to the list, which calls fill for each card; when a
 * countdown ends, the list is reloaded and fill judges the time afresh.
 */
#include "activity/blocks/GiftPacks.h"

#include <fmt/format.h>

#include "activity/blocks/offers.h"
#include "common/blocks/countdown.h"
#include "common/blocks/giftDetailCell.h"
#include "engine/ui/Image.h"

GiftPacks::GiftPacks(View& panel)
    : panel_(panel),
      packs_(panel, "ScrollView_Items", "Panel_item",
             [this](Row& card, const GiftPack& pack) { fill(card, pack); },
             {.empty = "nothingHereYet"_text}) {}

void GiftPacks::show(std::vector<GiftPack> packs) {
  constexpr size_t inView = 3;
  // The arrow hints at more cards, so it appears from the fourth pack on.
  panel_.widget("Image_Arrow").setVisible(packs.size() > inView);
  packs_.setRecords(std::move(packs));
}

void GiftPacks::fill(Row& card, const GiftPack& pack) {
  // A pack can be out of sale by its own flag or because its time is up. Both turn the card grey
  // and stop the button, but the second also puts "over" in place of the limit. Without an end
  // time a pack never counts as over.
  const bool isOver = pack.until && pack.until->left() <= 0, isForSale = pack.isForSale && !isOver;
  card.widget<Image>("Panel_sprite").setPicture(fmt::format("huodong_beijing_{}.png", pack.picture));
  card.widget("Panel_sprite").setGrey(!isForSale);
  card.setText("Text_title", pack.title);
  card.setText("Text_sale", pack.gems);
  card.setText("Text_Price", pack.worth);
  card.widget("Image_redLine").setVisible(!pack.worth.empty());
  card.setText("Text_Give", pack.bonus);
  card.setText("off_icon_txt", pack.discount);
  card.widget("off_icon").setVisible(!pack.discount.empty());
  card.setText("Text_limit", isOver ? "over"_text : pack.limit);
  card.widget("Text_time").setVisible(isForSale && pack.until);
  if (isForSale && pack.until)
    countDown(card.widget<Text>("Text_time"), *pack.until, {.onEnd = card.own([this] { packs_.reload(); })});
  // Copies the item id, so the tap does not depend on the record that filled the card.
  card.onClick("Button_detail", [item = pack.itemId] { showContents(contentsOf(item)); });
  showOffer(card, "Button_get", pack.offerId, isForSale);
}
