// What the windows about the alliance's technologies share.
#pragma once

#include <string_view>

#include "common/View.h"
#include "tables/goods.h"

/// Members give the resource of the present quarter of an hour.
const Resource& resourceOfNow();

/// What a gift or a speed-up adds to the player's contribution.
int64_t contributionFor(const Value& row);
/// The leader and the vice chiefs decide what is studied.
bool decidesOnTechs();

/// Whether the alliance studies it now.
bool isAllianceStudying(int64_t techid);

bool isRecommended(int64_t techid);
/// Shows on "Image_recomendTag" whether the alliance recommends it, and lets those who may change that.
void showRecommendation(View& window, int64_t techid, bool mayChange);
