/*
 * Makes offers from a list and shows one of them on a node. Drawing starts with an offer that can
 * be bought and then either runs a countdown or closes the offer with a reason, at once or when
 * the time runs out. The records are shared, so a window can change one and have it drawn again.
 */
#include "activity/rewards/giftOffer.h"

#include "activity/blocks/offers.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/blocks/giftDetailCell.h"
#include "common/me.h"
#include "model/formatText.h"
#include "model/text.h"

static void end(View& body, int64_t rechargeId, TextId why) {
  constexpr Color grey{127, 127, 127};
  // Comes first, or a countdown that still runs could write over the reason.
  stopCountdown(body.widget<Text>("text_time"));
  body.setText("text_time", why);
  body.widget("text_price").setColor(grey);
  showOffer(body, "btn_buy", rechargeId, false);
}

static void fill(View& body, const GiftOffer& offer, int64_t rechargeId) {
  const Value& pack = offer.pack;
  body.setText("text_discount", pack["descPercent"].toText() + "%");
  body.setText("text_coin_num", formatText("someGems"_text, me::formatThousands(pack["kxgold"].toNumber())));
  body.setText("text_price", "$" + pack["descPrice"].toText());
  // Takes back the grey that end() may have left, as the same body can show another offer later.
  body.widget("text_price").setColor({});
  RewardRow(body, "panel_tb", {.scale = 0.72}).show(contentsOf(pack["itemId"].toInt()));
  body.onClick("Button_Cell_Tips", [item = pack["itemId"].toInt()] { showContents(contentsOf(item)); });
  showOffer(body, "btn_buy", rechargeId);

  // Asked before the time, so that a bought offer still says so after its deadline.
  if (offer.status == GiftOffer::bought) return end(body, rechargeId, "bought"_text);
  if (offer.status == GiftOffer::ended || offer.until.left() <= 0)
    return end(body, rechargeId, "offerIsOver"_text);
  // A limit of 3 adds a space and the words for 3 left to the time; 0 or less adds nothing.
  const int64_t limit = pack["limit"].toInt();
  const std::string left = limit > 0 ? " " + formatText("someLeft"_text, limit) : "";
  countDown(body.widget<Text>("text_time"), offer.until,
            {.text = [left](double seconds) { return me::formatActTimeLeft(seconds) + left; },
             .onEnd = body.own([&body, rechargeId] { end(body, rechargeId, "offerIsOver"_text); })});
}

std::vector<GiftOfferPtr> giftOffers(const Value& list, const GiftOfferPtr& shown) {
  std::vector<GiftOfferPtr> offers;
  for (const Value& c : list.items()) offers.push_back(std::make_shared<GiftOffer>(c));
  // If the list has the id, its new record replaces the old one. Otherwise the old one goes to the
  // end, as ended unless it was bought.
  if (shown && std::ranges::count(offers, shown->id, &GiftOffer::id) == 0) {
    if (shown->status != GiftOffer::bought) shown->status = GiftOffer::ended;
    offers.push_back(shown);
  }
  return offers;
}

void showGiftOffer(View& body, const GiftOfferPtr& offer, int64_t rechargeId) {
  // The captured pointer keeps the offer alive for as long as this function is held.
  body.shows([=, &body] { fill(body, *offer, rechargeId); });
}
