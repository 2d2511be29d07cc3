/*
 * Binds seven buttons of the HUD to the functions that open their windows; the four allotBtn
 * entries each choose their own resource.
 */
#include "hud/Hud.h"
#include "items/items.h"

static constexpr HudButton buttons[] = {
    {"bagBtn", openBackpack},
    {"Image_vip_g", openVipView},
    {"allotBtn_food", [] { openResources("food"); }},
    {"allotBtn_wood", [] { openResources("wood"); }},
    {"allotBtn_stone", [] { openResources("stone"); }},
    {"allotBtn_gold", [] { openResources("gold"); }},
    {"elevenBtn", openDiscountShop},
};

static const OnHud shown([](Hud& hud) { hud.bind(buttons); });
