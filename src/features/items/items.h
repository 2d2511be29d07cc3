// What the player owns and buys.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"
#include "model/state/items.h"
#include "model/state/payments.h"
#include "protocol/Value.h"

class View;
struct Requirement;
struct itemData;
struct rechargeData;
struct shopItemData;

// ---- what he owns
void openBackpack();
/// With the item chosen that a task asks for.
void openBackpackAt(int64_t itemId);
/// The player says how many of an item of his to use; `use` does it, or the item's own order goes out.
void askHowMany(const std::shared_ptr<const itemData>& item, Owned<void(int64_t count)> use = {});
/// Takes some of it apart.
void openBreak(const std::shared_ptr<const itemData>& item);
/// All ways to get an item.
void openWaysToGet(int64_t itemId, Owned<void()> onClosed = {});

// ---- resources and time
/// "food", "wood", "stone" or "gold": items that give it.
void openResources(std::string_view kind);
/// What the resources are for: 1 a building on the plot, 2 a technology.
struct ResourceTarget {
  Value type = {}, id = {};
};
/// The same for something that costs `needs`, a table or row with these fields: what is missing can be filled
/// up at once.
void openResources(std::string_view kind, const Value& needs, ResourceTarget target = {});
/// What a row costs, each with the way to more of it; common/blocks/RequirementList.h shows them.
std::vector<Requirement> neededResources(const Value& row, const ResourceTarget& target = {});
/// The same for items and resources, "959:20,9001:5000".
std::vector<Requirement> neededItems(std::string_view price);
/// The way to more of one of them. In the city alone everything can be had.
void getMore(int64_t item, int64_t count);
/// Items that shorten what runs on the plot.
void openSpeedUp(int64_t plot);

// ---- shops
/// What paid gems buy.
void openShop();
/// The alliance's goods; a better market makes them cheaper.
void openAllianceShop();
void openVipShop();
/// What itemState().elevenShopInfos offers.
void openDiscountShop();
/// A shop that takes points or tokens of its own: that of the treasure strip, the city's looks, the mine war
/// or the limited exchange.
void openScoreShop(int64_t shopId);
/// Goods that are needed where the player is: for warships (SHOP_BOAT, SHOP_SHIP), horns or strengthening
/// stones.
void openQuickShop(int64_t shopId);
/// Items of one kind, owned or for sale: VIP time (1) and points (2), stamina, maps of the maze, buffs for
/// armies.
void openVipItems(int page);
void openStaminaItems();
void openMazeMaps();
void openArmyBuffs();
/// The player says how many he wants.
void openBuy(const std::shared_ptr<const shopItemData>& goods);

// ---- VIP and money
void openVipView();
void openMonthCards();
/// All gem packs.
void openRecharge();
std::vector<std::shared_ptr<const rechargeData>> gemPacks();
/// Four offers at hand.
void openPayShop();
/// A gem pack on a card of the layout "gemPack", which sells it.
void showGemPack(View& card, const rechargeData& pack);
/// Starts the purchase of an offer of paymentState().recharge. RECHAGE_RESULT follows once it is paid.
void buyOffer(int64_t id);
/// Purchases go on where they were; asked for at the start of the game.
void answerWithPayments();

/// A bid for a lot of the cross-server auction. `price`: the highest one so far.
void openBid(const std::string& itemName, int64_t price, const Value& lot);
