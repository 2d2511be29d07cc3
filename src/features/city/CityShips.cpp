/*
 * Rebuilds the ships on the city's water from runeState() and activityState() when a message, an
 * answer or a build step says that these may have changed. refreshWarships empties each berth it
 * finds and lets addWarship make the cell anew, so a cell carries nothing over from one refresh to
 * the next. The event ship is handled apart: updateActivityShip touches it only when its presence
 * differs from the state.
 */
#include "city/CityShips.h"

#include <fmt/format.h>

#include "activity/activity.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/request.h"
#include "engine/core/Action.h"
#include "engine/ui/Image.h"
#include "model/Ask.h"
#include "model/records/activities.h"
#include "model/records/buildings.h"
#include "model/state/activities.h"
#include "model/state/runes.h"
#include "protocol/build.h"
#include "ship/ship.h"

void CityShips::init() {
  using enum MsgType;
  onScene({MSG_WARSHIP_INIT, MSG_WARSHIP_UPDATE, MSG_WARSHIP_STATUS, MSG_SHIP_EXPEDITION_UPDATE},
          [this] { refreshWarships(); });
  onScene({MSG_WARSHIP_UPDATE}, [] {
    const auto isNew = [](const auto& ship) { return ship.second->isNew; };
    if (std::ranges::any_of(runeState().warshipData, isNew)) wordEffect("texiao_zhi_jianzao.png");
  });
  onScene({ACTIVITY_BUTTON_SHOW}, [this] { updateActivityShip(); });
  client().answer(Ask::voyagesOver, own([this] { refreshWarships(); }));
  onBuild(BuildStep::hud, "refreshWarships", [this] { refreshWarships(), updateActivityShip(); });
}

/// 0: it is still at sea, or was not sent.
static int64_t finishedTaskOf(const shipData& ship) {
  for (const auto& [id, task] : runeState().shipSailData->taskData)
    if (task->shipId == ship.type && task->taskStatus == shipTaskData::finished) return id;
  return 0;
}

void CityShips::refreshWarships() {
  for (const auto& [type, ship] : runeState().warshipData) {
    Node* berth = city().maplayer().optional(fmt::format("warship_{}", type));
    if (!berth) continue;
    berth->removeChildren();
    // A ship at sea is drawn only when one of its tasks is finished, so that its reward can be
    // collected at the berth. Id 0 stands for no such task and counts as false below.
    const int64_t task = ship->status == shipData::atSea ? finishedTaskOf(*ship) : 0;
    if (ship->status == shipData::onGuard || ship->status == shipData::ready || task)
      addWarship(*berth, *ship, task);
  }
}

void CityShips::addWarship(Node& berth, const shipData& ship, int64_t finishedTask) {
  Node& cell = berth.add(city().maplayer().cloneOf("warship_cell"));
  const Value& def = ship.baseShipCfg;
  auto& picture = widgetBelow(cell, "cell_icon").make<AnimNode>("anim_zhanjian_0" + def["icon"].toText());
  picture.setPins({});
  picture.play("animation2");
  widgetBelow(cell, "Button_cell").onClick([type = ship.type] { openWarships(type); });
  // Without the test of maxExp, a ship with 0 of 0 would count as strong enough.
  const bool strongEnough = ship.maxExp > 0 && ship.nowExp >= ship.maxExp;
  widgetBelow(cell, "cell_up")
      .setVisible(strongEnough && hasBuildingAboveLevel(BUILDING_TYPE_BOAT, def["lv"].toInt()));

  Node& reward = widgetBelow(cell, "Button_reward");
  reward.setVisible(finishedTask != 0);
  if (!finishedTask) return;
  reward.run(
      Action::forever(Action::sequence({Action::moveBy(1.5, {0, 30}), Action::moveBy(1.5, {0, -30})})));
  // Hidden before the request goes out, so a second tap cannot send it again. On failure the
  // berths are rebuilt, and the button returns if the task still counts as finished.
  reward.onClick(own([this, &reward, finishedTask] {
    reward.setVisible(false);
    request(build::NSG_SHIP_EXPEDITION_REWARD(finishedTask), {},
            {.failed = own([this] { refreshWarships(); })});
  }));
}

/// It rocks on the waves as long as its event runs.
void CityShips::updateActivityShip() {
  Node& place = city().maplayer().widget("activityShipNode");
  const bool runs = activityState().activity_buttons_show[ACTIVITY_ID_MYSTICAL_SHIP] != nullptr;
  // Leaves when the place already fits: event on and a ship there (true != false), or event off
  // and nothing there (false != true). So a ship that is already rocking is not started anew.
  if (runs != place.children().empty()) return;
  if (!runs) return place.removeChildren();
  auto& ship = place.make<Image>("activityShip.png");
  ship.setName("activityShip");
  // From -2, turning by 4 and back swings it evenly between -2 and 2.
  ship.setRotation(-2);
  ship.run(Action::forever(
      Action::sequence({Action::rotateBy(2.5, 4, Ease::inOut), Action::rotateBy(2.5, -4, Ease::inOut)})));
  ship.onClick([] { openActivities(offerGroup, ACTIVITY_ID_MYSTICAL_SHIP); });
}
