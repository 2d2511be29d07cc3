/*
 * Opens the marches that involve allies: reinforcing a city, stationing there, and calling a
 * rally. Both kinds of help go through marchFromMap(), which checks that somebody can march,
 * brings the player to the map and hands the order to startMarch(). A rally first asks how long it
 * waits and then goes straight to openExpedition(), with the player's own city as its origin.
 */
#include <fmt/format.h>

#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "rules/march/origins.h"
#include "shell/shell.h"
#include "world/march/march.h"

namespace {

/// Armies set out from the map, with nothing in front of it.
void marchFromMap(MarchOrder order) {
  // An empty text means that nothing prevents a march.
  if (const TextId why = whyNobodyMarches(); !why.empty()) return showTip(why);
  // From the city the map has to load first. The order is copied into the callback, because this
  // call has returned by the time the clouds open.
  if (user().curSceneId == SCENE_CITY)
    return openWorldLoading(
        {.targetPos = order.tag, .cloudsOpened = ownerless([order] { startMarch(order); })});
  winMgr::removeAllWindows();
  startMarch(std::move(order));
}

/// Help for an ally.
class convergeAid final : public View {
 public:
  using View::View;
  void setTarget(Tile city, int64_t now, int64_t most);

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
};

// Both buttons close the window before they go on, and work with the numbers known when it was
// opened, which the lambdas hold by value.
void convergeAid::setTarget(Tile city, int64_t now, int64_t most) {
  widget<Bar>("LoadingBar_army").setFraction(double(now), double(most));
  setText("Text_2", fmt::format("{}/{}", me::formatThousands(now), me::formatThousands(most)));
  onClick("Button_Zhujun", [this, city, now, most] {
    close();
    stationAtAlly(city, now, most);
  });
  // With 420 of 500 places taken, up to 80 may join. At 0 or below the player gets a tip and no
  // march starts.
  onClick("Button_Jihuo", [this, city, room = most - now] {
    close();
    if (room <= 0) return showTip("allyHasNoMoreRoom"_text);
    marchFromMap({.status = TROOP_STATE_REINFORCE, .tag = city, .room = room});
  });
}

/// How long a rally waits.
class convergeTime final : public View {
 public:
  using View::View;
  void setTarget(Tile target, int64_t status);

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
};

void convergeTime::setTarget(Tile target, int64_t status) {
  int number = 0;
  // Buttons are numbered from 1 in this order: Button_time_1 waits 5 minutes, Button_time_4 waits
  // 30. The title and the order use the same value, so they can't differ.
  for (const int64_t minutes : {5, 10, 20, 30}) {
    const std::string name = fmt::format("Button_time_{}", ++number);
    widget<Button>(name).setTitle(formatText("minutes"_text, minutes));
    onClick(name, [this, target, status, minutes] {
      close();
      // Soldiers and origin are read at the tap, not when the window opens.
      openExpedition({.status = status,
                      .ori = {user().x, user().y},
                      .tag = target,
                      .soldiers = soldierState().soldierData,
                      .waitTime = minutes});
    });
  }
}

}  // namespace

void openReinforcement(Tile city, int64_t now, int64_t most) {
  winMgr::openOnce<convergeAid>([&](convergeAid& window) { window.setTarget(city, now, most); });
}

void stationAtAlly(Tile city, int64_t now, int64_t most) {
  MarchOrder order{.status = TROOP_STATE_STATION, .tag = city};
  // If the city is full, `room` keeps its default, so neither 0 nor a negative number gets into
  // the order.
  if (most > now) order.room = most - now;  // whether a full city takes more is up to the server
  marchFromMap(std::move(order));
}

void openRallyTime(Tile target, int64_t status) {
  winMgr::openOnce<convergeTime>([&](convergeTime& window) { window.setTarget(target, status); });
}
