#include "hud/Hud.h"
#include "protocol/build.h"
#include "troops/troops.h"

static constexpr HudButton buttons[] = {{"Image_army", awaitAnswer, build::CITY_ARMY_INFO}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene({MsgType::CITY_ARMY_INFO}, openArmy);
  hud.onScene(MsgType::MSG_GIFT_PUSH, [](const Value& c) {
    constexpr int64_t morePower = 2;
    if (c["status"].toInt() == 1 && c["type"].toInt() != morePower) openWoundedHint(c);
  });
});
