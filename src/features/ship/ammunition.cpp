/*
 * Refills a ship's ammunition in two requests. The first fetches an offer; if it needs anything,
 * the player is asked about the price, and his consent sends type and amount from the offer back.
 */
#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "ship/ship.h"

static void refill(const Value& offer) {
  request(build::MSG_WARSHIP_FILL_FIRE(offer["type"], offer["addEndure"], true),
          [](const Value& c) { showTip(formatText("ammunitionRefilled"_text, c["ship_revert_value"])); });
}

void refillAmmunition(int64_t shipType) {
  request(build::MSG_SHIP_BL(shipType), [](const Value& offer) {
    if (offer["needNum"].toInt() <= 0) return showTip("ammunitionIsFull"_text);
    const std::string price = me::formatThousands(offer["needNum"].toNumber());
    const Value& item = cfgStore().row(CfgType::ETC, offer["sourceId"])["name"];
    // The offer is copied into the callback, as the player may answer long after this reply was
    // handled.
    confirmThen(formatText("askRefillAmmunition"_text, price, item), ownerless([offer] { refill(offer); }));
  });
}
