/*
 * Opens a placeholder window for each of these functions, given by a window name and a text id.
 * Parameters such as the plot or the offer are unnamed because they have no influence on it.
 */
#include "items/items.h"

#include "common/placeholder.h"

void openBackpack() { openPlaceholder("backpackView", "tid08112"); }
void openVipView() { openPlaceholder("vipView", "tid08113"); }
void openResources(std::string_view) { openPlaceholder("recourceView", "tid08114"); }
void openShop() { openPlaceholder("shopView", "tid08115"); }
void openAllianceShop(int64_t) { openPlaceholder("allianceshop", "tid93712"); }
void openDiscountShop() { openPlaceholder("elevenShopView", "tid08116"); }
void openSpeedUp(int64_t) { openPlaceholder("speedUpView", "tid08117"); }
void buyOffer(int64_t) { openPlaceholder("payView", "tid08235"); }
