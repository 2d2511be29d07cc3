/*
 * Binds the army button to its window and answers pushed gifts of status 1, except type 2, with
 * the wounded hint.
 */
#include "hud/Hud.h"
#include "troops/troops.h"

static constexpr HudButton buttons[] = {{"Image_army", openArmy}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene(MsgType::MSG_GIFT_PUSH, [](const Value& c) {
    constexpr int64_t morePower = 2;
    if (c["status"].toInt() == 1 && c["type"].toInt() != morePower) openWoundedHint(c);
  });
});
