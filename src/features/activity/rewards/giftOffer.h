#pragma once

#include <memory>
#include <vector>

#include "common/View.h"
#include "model/time.h"

/// An offer that the server makes this player for a while.
struct GiftOffer {
  enum Status : int64_t { pushed = 1, ended = 2, bought = 3 };  // all others are on sale

  explicit GiftOffer(const Value& c) : id(c["id"].toInt()), isRead(c["read"].toBool()) { take(c); }
  /// What a message leaves out has not changed.
  void take(const Value& c) {
    status = c["status"].toInt(status);
    if (c.has("countdown")) until = Deadline(c["countdown"]);
    if (c.has("lpd")) pack = c["lpd"];
  }

  int64_t id, status = 0;
  Deadline until;
  bool isRead;
  Value pack;
};

using GiftOfferPtr = std::shared_ptr<GiftOffer>;

/// Those of a list. The one that the player looks at stays when it is gone, but can't be bought any more: so
/// he doesn't buy another one.
std::vector<GiftOfferPtr> giftOffers(const Value& list, const GiftOfferPtr& shown);

/// Shows the price, the contents and the time left on a node with the widgets of "giftOffer". `rechargeId`:
/// what is bought.
void showGiftOffer(View& body, const GiftOfferPtr& offer, int64_t rechargeId);
