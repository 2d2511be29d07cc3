// Who leads in a contest, and what the places win. The layout includes "standings".
#pragma once

#include "activity/blocks/RankList.h"
#include "common/blocks/ranking.h"

/// Shows the ranking of that type once the server has told it; the button rests until then. `own` finds the
/// player's place in the list.
void askRanks(View& panel, std::string_view button, RankList& ranks, int64_t type,
              Callback<int64_t(const Value& list)> own);
/// The place of a lord or an alliance; 0 if it has none.
int64_t placeOf(int64_t id, const Value& list);

void askPrizes(View& panel, std::string_view button, PrizeList& prizes, int64_t type);

/// Items that can be won, without saying how many.
void showPreview(View& panel, std::string_view where, const Value& itemIds);
