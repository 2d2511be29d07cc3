/*
 * Fills the card of one gem pack from its record and starts the purchase when it is tapped.
 */
#include "city/buildings/bRechargeItem.h"

#include <fmt/format.h>

#include "common/text/formatText.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/records/payments.h"

void bRechargeItem::initWithData(const rechargeData& pack) {
  widget<Image>("icon").setPicture(fmt::format("shangcheng_tubi_zuanshi_{}.png", pack.icon.toText()));
  setText("name", std::to_string(pack.kxgold));
  setText("rmbNum", pack.rmb);
  const int64_t times = pack.limit.toInt();
  widget("xiangou").setVisible(times > 0);
  // With a limit of 3 both marks show; with no limit and a kxgive of 50 this one shows alone; with
  // neither, both are hidden.
  widget("giveBg").setVisible(times > 0 || pack.kxgive > 0);
  setText("give", times > 0 ? formatText("tid90902", pack.limitgivegold.toInt(), times)
                            : formatText("tid90903", pack.kxgive));
  // The id is copied, so that a later tap does not depend on the record; the lock keeps a double
  // tap from buying twice.
  onClick("bHall", [&button = widget("bHall"), id = pack.id] {
    button.lockClicks(1);
    buyOffer(id);
  });
}
