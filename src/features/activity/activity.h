// Events, offers and gifts.
#pragma once

#include <cstdint>

#include "protocol/Value.h"

/// Each group has a button of its own.
enum ActivityGroup : int64_t { eventGroup = 1, shopGroup, festivalGroup, offerGroup = 99 };
void openActivities(int64_t group, int64_t activityId = 0);
/// The recharge offers, with one of them chosen if it is given.
void openOffers(int64_t activityId = 0);
void openPushedGifts(const Value& gifts);
void openTimeGifts(const Value& gifts, int64_t id);
/// What the server advertises, one after the other; each is shown once.
void openActivityPopups();
/// What the places of a contest win, on some pages. `type`: as ACTIVITY_LIMIT_REWARDS counts them. 1 a stage
/// of the contest in stages, 2 all of it; 3 and 4 of the new year, 5 and 6 of the medals, 17 to 19 of the
/// mines.
void openContestPrizes(int64_t type, bool hasMore = true);
/// What the player's vigour is, by the content of ACTIVITY_VIGOUR_INFO or CITY_TAX_DETAIL.
void openVigour(const Value& points);
/// Who digs in a mine of the mine war.
void openMine(int64_t category, int64_t index);
void openKingRoad();
void openMaze();
void openSharing();
/// `pass`: the content of MSG_HOLELAND_INFO.
void openHolyLand(const Value& pass);
