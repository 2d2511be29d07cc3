#include <set>

#include "common/notices/feedback.h"
#include "common/request.h"
#include "hud/Hud.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/icons.h"

static void askForLords() {
  constexpr int64_t needed = 10, lords = 1;
  if (getCenterLevel() < needed) return showTip("rankingsOpenAtTownCentre"_text);
  request(build::WORLD_RANK_LIST(lords));
}

static constexpr HudButton buttons[] = {{"rank_Btn", askForLords}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.onScene({MsgType::MSG_ACHIEVENMENT_INIT}, openAchievements);
  hud.onScene(MsgType::WORLD_RANK_LIST, [](const Value& c) {
    static const std::set<int64_t> shownElsewhere{8, 9, 12, 14, 15, 16, 17, 18, 19, 21, 22, 1110};
    if (const int64_t type = c["typeId"].toInt(); !shownElsewhere.contains(type)) openRankings(type);
  });
});
