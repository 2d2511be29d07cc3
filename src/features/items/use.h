// How the player's items are used. Dialogs of a file each; here is what opens them.
#pragma once

#include "items/items.h"
#include "model/records/items.h"
#include "tables/goods.h"

using OwnItem = std::shared_ptr<const itemData>;

/// Uses it as its kind wants it: at once, as many as the player says, or what he chooses of its contents.
/// `used` hears how many, just before the order goes out.
void useItem(const OwnItem& item, Owned<void(int64_t count)> used = {});
void sendUse(const OwnItem& item, int64_t count);
/// What so many packs hold, as showRewardPopup takes it. `row`: of the pack.
Value packContents(const Value& row, int64_t count);
/// A buff of the city begins; the player is asked if it takes the place of one of its kind. With a price it
/// is bought as well.
void useCityBuff(int64_t itemId, double price = 0);
void openChoice(const OwnItem& item, Owned<void(int64_t count)> used);
