/*
 * Shows the packs of several gift activities as cards, each with its worth, discount and a line on
 * how often it can be bought. A refresh picks the list of the activity and turns each gift into a
 * card. Two of the activities judge a pack by time and count, the others by count alone. Hot gifts
 * also offer a reset, which is asked of the server and needs an item.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/GiftPacks.h"
#include "common/blocks/itemTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/goods.h"

namespace {

/// Packs on sale: some for a while, others so many times.
class giftSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override;
  void refresh() override;
  GiftPack cardOf(const giftData& gift) const;
  void resetPacks();
  /// Sold while their time lasts, and one by one afterwards.
  bool isLimited() const {
    return activityId == ACTIVITY_ID_HOT_GIFT || activityId == ACTIVITY_ID_NEW_SPRING_GIFT;
  }
  bool isSpring() const { return activityId == ACTIVITY_ID_NEW_SPRING_GIFT; }

  GiftPacks packs_{*this};
};

void giftSubcell::init() {
  isRead_ = true;
  onClick("Image_Reset_Icon", [] { showItemTip(ITEM_GIFT_RESET, 1); });
  onClick("Button_Reset", [this] { resetPacks(); });
}

void giftSubcell::refresh() {
  widget("reset").setVisible(activityId == ACTIVITY_ID_HOT_GIFT);
  setText("Text_Reset_Gem", me::formatThousands(getItemCount(ITEM_GIFT_RESET)) + "/1");
  std::vector<GiftPack> cards;
  // Spring gifts have a record of their own; all the other activities here read giftPackData.
  for (const giftData& gift : isSpring() ? data<newSpringGiftData>().rewarder : data<giftPackData>().rewarder)
    cards.push_back(cardOf(gift));
  packs_.show(std::move(cards));
  if (isSpring()) showTimeLeft(data<newSpringGiftData>().time);
}

GiftPack giftSubcell::cardOf(const giftData& gift) const {
  constexpr int64_t withoutGems = 13;
  GiftPack card{.picture = gift.bg,
                .itemId = gift.itemId,
                .offerId = gift.rid,
                .title = cfgStore().row(CfgType::ETC, gift.itemId)["name"].toText(),
                .gems = me::formatThousands(gift.kxgold.toNumber()),
                .worth = gift.descPrice.toText(),
                .bonus = gift.type == withoutGems ? "itemsOnly"_text
                                                  : formatText("withGemsOnTop"_text,
                                                               me::formatThousands(gift.descGold.toNumber())),
                .discount = gift.descPercent ? gift.descPercent.toText() + "%" : ""};
  // A limit of 0 or less means no limit, except for hot gifts, where nothing is left then. With a
  // limit of 3, a value of 2 leaves one more and a value of 3 leaves none.
  const bool isUnlimited = gift.limit <= 0 && activityId != ACTIVITY_ID_HOT_GIFT,
             isLeft = isUnlimited || gift.value < gift.limit;
  if (isLimited()) {
    card.until = gift.time;
    // A spring pack without a valid time of its own takes the time of the whole activity. A hot
    // gift has no such fallback and is then not for sale.
    if (!card.until && isSpring()) card.until = data<newSpringGiftData>().time;
    card.isForSale = isLeft && card.until;
    // The order counts. "over" is for packs that are left but out of time, and it comes before the
    // unlimited ones because those can run out of time too. A pack that is used up reads as
    // bought, whatever its time. With limit 5 and value 2, 3 are left.
    card.limit = isLeft && !card.isForSale ? "over"_text
                 : isUnlimited             ? "asOftenAsYouLike"_text
                 : isLeft                  ? formatText("timesLeft"_text, gift.limit - gift.value)
                                           : "bought"_text;
  } else {
    card.isForSale = isLeft;
    // Here the text counts up: 2 of 5 bought, not 3 left.
    card.limit = isUnlimited ? "asOftenAsYouLike"_text : formatText("boughtOf"_text, gift.value, gift.limit);
  }
  return card;
}

void giftSubcell::resetPacks() {
  if (getItemCount(ITEM_GIFT_RESET) <= 0) return showTip(tooLittleOf(ITEM_GIFT_RESET));
  // Locked before the command goes out, so that a quick second tap doesn't ask for another reset.
  // Nothing is changed here; the cards change at a later refresh.
  widget("Button_Reset").lockClicks(1);
  sendCommand(build::ROLE_REFRESH_LIMIT_PACKAGE());
}

const Activities<giftSubcell> gift{ACTIVITY_ID_HOT_GIFT,        ACTIVITY_ID_NEW_SPRING_GIFT,
                                   ACTIVITY_ID_VOYAGE_GIFT,     ACTIVITY_ID_VALUE_GIFT,
                                   ACTIVITY_ID_SEA_BATTLE_GIFT, ACTIVITY_ID_VALUE_GIFT_2};

}  // namespace
