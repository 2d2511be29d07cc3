// What the player owns and buys.
#pragma once

#include <cstdint>
#include <string_view>

void openBackpack();
void openVipView();
/// "food", "wood", "stone" or "gold": items that give it.
void openResources(std::string_view kind);
void openShop();
/// The alliance's goods, at the prices of a building with that BUILDING row.
void openAllianceShop(int64_t buildingRow);
/// What user().elevenShopInfos offers.
void openDiscountShop();
/// Items that shorten what runs on the plot.
void openSpeedUp(int64_t plot);
/// Items that restore stamina; what user().shopList has to raise an army's size.
void openStaminaItems();
void openArmyBuffs();
void openMonthCards();
/// Starts the purchase of an offer of user().recharge. RECHARGE follows once it is paid.
void buyOffer(int64_t id);
