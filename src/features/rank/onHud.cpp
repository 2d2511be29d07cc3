/*
 * Binds "rank_Btn" to openLords, which opens the personal rankings from centre level 10 and shows
 * a tip below that.
 */
#include "common/notices/feedback.h"
#include "hud/Hud.h"
#include "rank/rank.h"
#include "rules/icons.h"
#include "tables/rankings.h"

static void openLords() {
  constexpr int64_t needed = 10;
  getCenterLevel() < needed ? showTip("rankingsOpenAtTownCentre"_text) : openRankings(RankType::PERSONAL);
}

static constexpr HudButton buttons[] = {{"rank_Btn", openLords}};
static const OnHud shown([](Hud& hud) { hud.bind(buttons); });
