// How the player's items are used. Dialogs of a file each; here is what opens them.
#pragma once

#include "items/items.h"
#include "model/records/items.h"

enum UseType : int64_t {
  USE_PACK = 100,
  USE_VIP_POINTS = 106,
  USE_VIP_TIME = 107,
  USE_STAMINA = 120,
  USE_BUFF = 122,
  USE_QUIET = 123,  // nothing is shown of what it brings
  USE_SHIP_EXP = 126,
  USE_CHOICE = 132,
  USE_CULTURE_CHOICE = 139,
  USE_ONE_BY_ONE = 148,
  USE_MAZE_MAP = 152
};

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
