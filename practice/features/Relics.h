#pragma once

#include "practice/Land.h"

/// His army has dug so many times at `site`. `ground`: a "map_event_data" row, which says what lies there.
void digUp(Lord& lord, const Value& ground, int64_t digs, Tile site = {});
/// Finds that he has come by otherwise.
void addRelic(Lord& lord, int64_t id, int64_t count);
/// The card of one of his heroes, as ROLE_BOOK_ITEM tells it; nothing for one that he hasn't got.
Value heroOf(Lord& lord, int64_t uid);
/// What he does where he goes along, whether he is worn or not.
void grantHero(Lord& lord, int64_t uid, Bonuses& grant);
