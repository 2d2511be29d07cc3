/*
 * Drives the controls laid over the city: it binds taps to windows or map moves, and copies values
 * from the player's state into texts, icons and marks. init wires the buttons once; refresh then
 * redoes the display from the current state and can run again at any time. Fires are the
 * exception, as they react just to a change, and the weather is chosen once at the start.
 * Buildings are reached through CityBuildings, which may not have them yet, so lookups by type are
 * checked.
 */
#include "city/CityHud.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/city.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/userSettings.h"
#include "engine/ui/Button.h"
#include "hud/Hud.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/state/buildings.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "rules/alliance.h"
#include "rules/icons.h"
#include "shell/shell.h"
#include "troops/troops.h"

/// Who rests in the city; small cities have nothing to show.
static void openCamp() {
  constexpr int64_t needed = 6;
  if (getCenterLevel() >= needed) openArmy();
}

static constexpr HudButton peopleButtons[] = {
    {"icon_farmer", openAllotment},     {"Button_Troop", openArmy},    {"soldierInfoBtn1", openCamp},
    {"soldierInfoBtn2", openCamp},      {"soldierInfoBtn3", openCamp}, {"soldierInfoBtn4", openCamp},
    {"soldierInfoBtn5", openAllotment},
};

/// Buildings of a type fill a store.
struct StoreTip {
  std::string_view button, type;
};
// The button is named after the goods, the type after the building: wood belongs to "lumber". The
// order here is also the order on screen.
static constexpr StoreTip storeTips[] = {
    {"btn_tip_food", "food"}, {"btn_tip_wood", "lumber"}, {"btn_tip_stone", "stone"}};

void CityHud::init() {
  auto& hud = city().part<Hud>();
  hud.bind(peopleButtons);
  hud.bind("battleBtn", [this](Node&) { goToWorld(); });
  hud.bind("buildBtn", [this](Node&) {
    openBuildShop();
    // The flag is cleared before the refresh, which reads it again to hide the red mark.
    client().settings.setNewBuildingPageFlag(0, 0);
    refreshNewBuildings();
  });
  for (const StoreTip& tip : storeTips)
    onClick(tip.button, [this, type = tip.type] {
      if (buildingObj* building = city().part<CityBuildings>().ofType(type))
        city().maplayer().focusNode(building->node());
    });

  onBuild(BuildStep::hud, "setTroopFlag", [this] { setTroopFlag(getEra()); });
  shows([this] { refresh(); });
  showSeasonEffect();
}

void CityHud::refresh() {
  refreshValues();
  refreshNewBuildings();
  callToAlliance();
  updateResFullTips();
  refreshUnlockEntry();
  refreshFires();
}

// ---------------------------------------------------------------- values

void CityHud::refreshValues() {
  const PlayerData& u = user();
  setText("farmer", me::formatThousands(u.idlefarmer) + "/" + me::formatThousands(u.maxfarmer));
  widget("farmer").setColor(u.idlefarmer > 0 ? COLOR_LIGHT_GREEN : COLOR_RED);
  const auto [x, y] = u.majorCityCrood;
  // The pair (0,0) stands for having no place on the map and shows as "(-,-)".
  setText("coord", x == 0 && y == 0 ? "(-,-)" : fmt::format("({},{})", x, y));
}

void CityHud::setTroopFlag(int64_t era) {
  widget<Button>("Button_Troop").setPictures(fmt::format("tiem_flag{}.png", era));
}

void CityHud::refreshNewBuildings() {
  widget("newBuilding_red_hint").setVisible(client().settings.getNewBuildingPageFlag(0) == 1);
}

void CityHud::updateResFullTips() {
  auto isFull = [](std::string_view type) { return user().resource_full_building.contains(type); };
  constexpr double apart = 50;
  // Full stores close up without gaps, because x moves on by 50 only for an icon that is shown.
  // With food and stone full, food stands at 0 and stone at 50, while wood is hidden.
  double x = 0;
  for (const StoreTip& tip : storeTips) {
    widget(tip.button).setVisible(isFull(tip.type));
    if (isFull(tip.type)) widget(tip.button).setPosition({std::exchange(x, x + apart), 0});
  }
  city().part<CityBuildings>().each([&](buildingObj& building) {
    // Other buildings are left alone, so a circle shown for another reason isn't touched here.
    if (std::ranges::count(storeTips, building.type(), &StoreTip::type))
      building.setFullCircleVisible(isFull(building.type()));
  });
}

/// The tower has a button for the rallies of the alliance.
void CityHud::callToAlliance() {
  buildingObj* tower = city().part<CityBuildings>().ofType("tower");
  if (tower) isRallyCalled() ? tower->showGainBtn() : tower->hideGainBtn();
}

void CityHud::refreshUnlockEntry() {
  // If the task state names no row, `next` counts as false and the prompt is hidden.
  const Value& next = cfgStore().row(CfgType::UNLOCK_FUNC_PROMPT, taskState().unlock_func_id);
  widget("unlockPrompt").setVisible(bool(next));
  setText("unlockName", next["name"].toText());
}

void CityHud::goToWorld() {
  // The clouds close first and the world loads in the callback, so the change happens behind them.
  if (journey().mayOpenMap()) city().closeClouds([] { openWorldLoading(); });
}

// ---------------------------------------------------------------- fires and weather

void CityHud::refreshFires() {
  const bool burns = buildingState().showfire;
  // Returns unless the state has changed, since refresh runs often and would otherwise start the
  // burning animations anew.
  if (std::exchange(burns_, burns) == burns) return;
  for (int i = 1; i <= 11; i++)
    if (auto* fire = optional<AnimNode>(fmt::format("fire{}", i))) {
      // All fires that the layout has become visible together, but their animations start one by
      // one: fire3 waits 3, fire11 waits 11. This keeps them from flickering in step.
      fire->setVisible(burns);
      if (burns) after(i, [fire] { fire->play(); });
    }
}

void CityHud::showSeasonEffect() {
  auto show = [&](std::string_view anim, void (effectAni::*play)(), Pins place) {
    auto effect = std::make_unique<effectAni>(anim);
    effect->setPins(place);
    (effect.get()->*play)();
    node().add(std::move(effect), -1);  // over the ground
  };
  // Look 1 is rain, which is already in the layout and is switched on or off. Looks 2 and 3 each
  // create an effect of their own, and other values show nothing.
  const int64_t look = user().cityLookIndex;
  widget("Particle_Rain").setVisible(look == 1);
  if (look == 2) show("scene_city_season_2-3", &effectAni::playSeason2, {});
  if (look == 3)
    show("scene_city_season_3_3", &effectAni::playSeason3,
         {.edges = Pins::top, .at = {.top = 20}, .offset = {70, 0}});
}
