// Events, offers and gifts.
#pragma once

#include <cstdint>

#include "protocol/Message.h"
#include "tables/activities.h"
#include "tables/rankings.h"

void openActivities(int64_t group, int64_t activityId = 0);
/// The recharge offers, with one of them chosen if it is given.
void openOffers(int64_t activityId = 0);
void openPushedGifts(const Value& gifts);
/// All that there are; the list changes at midnight.
void openGiftList();
/// `offer`: one that the server has advertised.
void openTimeGifts(const Value& offer = {});
/// What the server advertises, one after the other; each is shown once.
void openActivityPopups();
/// What the places of a contest win, on some pages. `type`: a PrizeType.
void openContestPrizes(int64_t type, bool hasMore = true);
/// What the player's vigour is, as ACTIVITY_VIGOUR_INFO or CITY_TAX_DETAIL asks.
void openVigour(const Inquiry& question);
/// Who digs in a mine of the mine war.
void openMine(int64_t category, int64_t index);
void openKingRoad();
void openMaze();
void openSharing();
void openHolyLand();
