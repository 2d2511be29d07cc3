#include <set>

#include "common/notices/feedback.h"
#include "common/request.h"
#include "hud/Hud.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/icons.h"
#include "tables/rankings.h"

static void askForLords() {
  constexpr int64_t needed = 10;
  if (getCenterLevel() < needed) return showTip("rankingsOpenAtTownCentre"_text);
  request(build::WORLD_RANK_LIST(int64_t(RankType::PERSONAL)));
}

static constexpr HudButton buttons[] = {{"rank_Btn", askForLords}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene({MsgType::MSG_ACHIEVENMENT_INIT}, openAchievements);
  hud.onScene(MsgType::WORLD_RANK_LIST, [](const Value& c) {
    using T = RankType;
    static const std::set<int64_t> shownElsewhere{T::PROMITION_NEWYEAR,
                                                  T::PROMITION_NEWYEARTOTAL,
                                                  T::CROSS_SCORE_RANK,
                                                  T::PAY_RANK,
                                                  T::COST_RANK,
                                                  T::BOSS_ACT_FAMILY_RANK,
                                                  T::HERO_LEVEL_RANK,
                                                  T::HERO_LEVEL_RANK_OF_ALL,
                                                  T::RESIST_INVASION_RANK,
                                                  T::NET_PAY_RANK,
                                                  T::NET_COST_RANK,
                                                  T::FAMILY_BARBARIAN_BOSS_RANK};
    if (const int64_t type = c["typeId"].toInt(); !shownElsewhere.contains(type)) openRankings(type);
  });
});
