#include "hud/Hud.h"
#include "items/items.h"
#include "model/constants.h"
#include "protocol/build.h"

static constexpr HudButton buttons[] = {
    {"bagBtn", openBackpack},
    {"Image_vip_g", openVipView},
    {"allotBtn_food", [] { openResources("food"); }},
    {"allotBtn_wood", [] { openResources("wood"); }},
    {"allotBtn_stone", [] { openResources("stone"); }},
    {"allotBtn_gold", [] { openResources("gold"); }},
    {"elevenBtn", awaitAnswer, [] { return build::SHOP_INIT(SHOP_ELEVEN); }},
};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene(MsgType::SHOP_INIT, [](const Value& c) {
    if (c["shopId"].toInt() == SHOP_ELEVEN) openDiscountShop();
  });
});
