/*
 * Fills two panels of the warships window: what a new ship costs to build, and a ship's ammunition
 * with the price of a refill. Each show call stores what the buttons act on later, so it has to
 * come before they are pressed. Stock is counted while drawing, and a button goes by the result of
 * the last drawing.
 */
#include "ship/warship/panels.h"

#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "ship/cells.h"
#include "ship/ship.h"

/// What a type is built of, and how much of it.
static Amount timberOf(int64_t type) { return Amount(newShip(type)["needItem"]); }

// ---------------------------------------------------------------- building

void BuildPanel::init() {
  for (const char* name : {"image_ship_icon", "btn_ship_more"})
    onClick(name, [this] { openWaysToGet(timber_); });
  onClick("btn_build_ship", [this] { build(); });
}

void BuildPanel::show(int64_t type) {
  type_ = type;
  const Amount timber = timberOf(type);
  timber_ = timber.item;
  const int64_t owned = getItemCount(timber_);
  hasTimber_ = owned >= timber.count;
  widget<Image>("image_ship_icon").setPicture(itemIcon(timber_));
  setText("text_debris_name", cfgStore().row(CfgType::ETC, timber_)["name"].toText());
  showStock(*this, "text_debris_num", "load_bar_debris", owned, timber.count);
  // Only the resources in costs_ decide whether the button is enabled. Missing timber leaves it
  // enabled, so that build can tell the player what is lacking.
  me::setBtnEnabled(widget("btn_build_ship"), costs_.show(neededResources(newShip(type))));
}

void BuildPanel::build() {
  if (!hasTimber_) return showTip("tooLittleTimberForShip"_text);
  request(build::MSG_WARSHIP_BUILD(type_), {}, {.answer = MsgType::MSG_WARSHIP_UPDATE});
}

// ---------------------------------------------------------------- ammunition

void AmmunitionPanel::init() {
  onClick("btn_reset", [this] {
    // Switches between paying with the ship's timber and with the resource named by
    // restoreResType; showCost then works out price, stock and refusal afresh.
    payWithItem_ = !payWithItem_;
    showCost();
  });
  onClick("im_resource_bg", [this] {
    // The tip describes the timber, so there is nothing to tell while a resource is the means of
    // payment.
    if (!payWithItem_) return;
    const Value& row = cfgStore().row(CfgType::ETC, timberOf(ship_->type).item);
    showDescTips(widget("im_resource_bg"), row["describe"].toText());
  });
  onClick("btn_select", [this] {
    // An empty whyNot_ means that a refill is possible; otherwise it holds the text that explains
    // the refusal.
    if (!whyNot_.empty()) return showTip(whyNot_);
    refillAmmunition(ship_->type);
  });
}

void AmmunitionPanel::show(const Ship& ship) {
  ship_ = ship;
  HaveNeedBar(*this, {.text = "text_durable", .bar = "loadbar_durable"})
      .show(ship->nowFire, ship->baseShipCfg["endure"].toInt());
  showCost();
}

void AmmunitionPanel::showCost() {
  const int64_t item = payWithItem_ ? timberOf(ship_->type).item : runeState().restoreResType;
  // In timber a refill costs a flat 1, however much is missing; in resources it costs the
  // endurecost of the ship's row.
  const int64_t cost = payWithItem_ ? 1 : ship_->baseShipCfg["endurecost"].toInt(),
                owned = getItemCount(item);
  // Being full comes before being poor: at nowFire 800 of 800 the player hears that it is full,
  // even if he owns nothing. Owning exactly the cost is enough.
  whyNot_ = ship_->nowFire >= ship_->baseShipCfg["endure"].toInt() ? "ammunitionAlreadyFull"_text
            : owned >= cost                                        ? ""
            : payWithItem_                                         ? "tooLittleTimber"_text
                                                                   : "tooFewResources"_text;
  widget<Image>("sp_resource_icon").setPicture(itemIcon(item));
  setText("text_resource_num", me::formatShortNumber(cost));
  widget("text_resource_num").setColor(owned < cost ? COLOR_RED : COLOR_BEIGE);
  setText("text_res_num", payWithItem_ ? formatText("youHave"_text, me::formatThousands(owned)) : "");
}
