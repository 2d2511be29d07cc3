// What the shops take for their goods, how much of them a player may have, and how he orders it.
#pragma once

#include "engine/ui/TextId.h"
#include "model/records/items.h"
#include "protocol/Message.h"

/// Of one, as it is for this player at this moment.
double priceOf(const shopItemData& goods);
/// Of several: the discount shop goes down with its price as it sells.
double priceOf(const shopItemData& goods, int64_t count);

/// Percent of its prices that the alliance asks of a player with such a market.
double marketRate();

/// Purchases that the shop still allows; nothing where it sets no limit.
std::optional<int64_t> leftOf(const shopItemData& goods);
/// Whether this player can have it now, if he pays, or has it already and may use it.
bool isForSale(const shopItemData& goods);
/// How many he can pay and may have. It is 1 at least: the server has the last word.
int64_t mostOf(const shopItemData& goods);
/// Whether he can pay one. If not, he is told so, or asked whether he wants more gems.
bool canPay(const shopItemData& goods);

/// The ship shop lets a warship use what the player has already: how many of it.
int64_t usableOnShip(const shopItemData& goods);

/// The text on the button: buy, buy and use, exchange or use.
TextId purchaseCaption(const shopItemData& goods);
Message purchaseOrder(const shopItemData& goods, int64_t count);
