/*
 * Shows the gift packs of six activities with one class. refresh turns each giftData into a
 * GiftPack through cardOf and hands the whole list to packs_. The activity's id decides where the
 * gifts come from, whether an offer needs an end time, and whether the reset button is there.
 * Changes in the backpack cause a redraw, because the window shows how many reset items the player
 * owns.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/GiftPacks.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/countdown.h"
#include "common/blocks/itemTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

constexpr int64_t resetItem = 77;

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
  removeRedPoint(activityId);
  onClick("Image_Reset_Icon", [] { showItemTip(resetItem, 1); });
  onClick("Button_Reset", [this] { resetPacks(); });
  onMessage({MsgType::ROLE_BACKPACK_ITEM_CHANGE, MsgType::ROLE_BACKPACK_ITEM_REMOVE}, [this] { refresh(); });
}

void giftSubcell::refresh() {
  widget("reset").setVisible(activityId == ACTIVITY_ID_HOT_GIFT);
  setText("Text_Reset_Gem", me::formatThousands(double(getItemCount(resetItem))) + "/1");
  std::vector<GiftPack> cards;
  // The spring activity keeps its gifts in data of its own; the other five read giftPackData.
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
                .bonus = gift.type == withoutGems
                             ? engine().texts.get("tid91282")
                             : formatText("tid91281", me::formatThousands(gift.descGold.toNumber())),
                .discount = gift.descPercent ? gift.descPercent.toText() + "%" : ""};
  // A limit of 0 or less means no limit, except for the hot gifts, where it means none left. With
  // a limit of 3, a value of 2 leaves one pack and a value of 3 leaves none.
  const bool isUnlimited = gift.limit <= 0 && activityId != ACTIVITY_ID_HOT_GIFT,
             isLeft = isUnlimited || gift.value < gift.limit;
  if (isLimited()) {
    card.until = gift.time;
    // A spring pack without an end of its own runs until the whole activity ends.
    if (!card.until && isSpring()) card.until = data<newSpringGiftData>().time;
    // Without an end time a limited pack is not for sale, even if some are left.
    card.isForSale = isLeft && card.until;
    // Limited packs tell what remains, the others what is used up: with 2 of 5 taken, this text
    // gets 3, the one below gets 2 and 5.
    card.limit = isUnlimited ? engine().texts.get("tid91284")
                 : isLeft    ? formatText("tid91286", gift.limit - gift.value)
                             : engine().texts.get("tid90658");
  } else {
    card.isForSale = isLeft;
    card.limit =
        isUnlimited ? engine().texts.get("tid91284") : formatText("tid91285", gift.value, gift.limit);
  }
  return card;
}

void giftSubcell::resetPacks() {
  // Without a reset item the command is not sent, and a tip tells the player.
  if (getItemCount(resetItem) <= 0) return showTip(engine().texts.get("tid90109"));
  // Locked before the command leaves, so that a quick second tap does not send another.
  widget("Button_Reset").lockClicks(1);
  sendCommand(build::ROLE_REFRESH_LIMIT_PACKAGE());
}

const Activities<giftSubcell> panels{ACTIVITY_ID_HOT_GIFT,        ACTIVITY_ID_NEW_SPRING_GIFT,
                                     ACTIVITY_ID_VOYAGE_GIFT,     ACTIVITY_ID_VALUE_GIFT,
                                     ACTIVITY_ID_SEA_BATTLE_GIFT, ACTIVITY_ID_VALUE_GIFT_2};

}  // namespace
