// What the player owns and buys.
#pragma once

#include <cstdint>
#include <string_view>

void openBackpack();
void openVipView();
/// "food", "wood", "stone" or "gold": items that give it.
void openResources(std::string_view kind);
void openShop();
/// What user().elevenShopInfos offers.
void openDiscountShop();
/// Items that shorten what runs on the plot.
void openSpeedUp(int64_t plot);
void openMonthCards();
