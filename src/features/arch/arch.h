// Archaeology: relic books are made of what armies dig up.
#pragma once

#include <cstdint>
#include <memory>
#include <set>

#include "engine/core/lifetime.h"

struct itemData;

/// The books that can be made and raised.
void openArchaeology();
/// What it shows when it is opened next.
void openBookNext(int64_t menu, int64_t book);

/// A place for one book item: what the lord wears himself, or what is in one of his hero plans.
struct LordSlot {
  int64_t useType = 0;                   // of the items that fit
  int64_t position = 0;                  // from 1
  std::shared_ptr<const itemData> worn;  // what is there now
  std::set<int64_t> taken;               // uids that can't be chosen
  int64_t plan = 0;                      // from 1; 0: he wears it himself
  /// For places elsewhere: hears what goes there, by its uid; 0 for nothing.
  Owned<void(int64_t uid)> chosen = {};
};
/// The player chooses what goes there.
void openLordSlot(const LordSlot& slot);
