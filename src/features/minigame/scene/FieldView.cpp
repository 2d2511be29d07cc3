/*
 * Builds the battlefield and keeps it in step with the battle. The land, the dusk, the mask and
 * the views of soldiers and arrows are made once in init. Each refresh then adds views for new
 * buildings with their roads, updates all buildings, and matches the drawn lines with those of the
 * battle by id. Events become short sounds or effects. What covers what is settled by the z values
 * alone, which the choice of a skill's target changes for a while.
 */
#include "minigame/scene/FieldView.h"

#include <fmt/format.h>

#include <numbers>

#include "common/me.h"
#include "engine/anim/AnimNode.h"
#include "engine/map/TiledMap.h"
#include "engine/ui/Image.h"
#include "minigame/scene/ArmyView.h"

using namespace LineGame;

// What covers what. A building in front covers those behind it.
constexpr int64_t zLand = -20, zDusk = -15, zRoad = -10, zMarker = -2, zLine = -1, zArmy = 2000,
                  zArrows = 2100, zMask = 2200, zTarget = 2300, zDrawn = 5000, zEffect = 6000;
// A building further down gets the higher value: y 300 gives 700, y 100 gives 900. While y stays
// within 1000 of zero, buildings lie above the lines and below the army.
static int64_t depthOf(const BuildingCtrl& building) { return 1000 - int64_t(building.getPosition().y); }

void FieldView::init() {
  constexpr double high = 660;  // below that the field is shown smaller, so that the HUD covers nothing
  const Size screen = me::screenSize();
  // A screen 528 high gives 0.8; higher ones than 660 don't enlarge the field.
  const double scale = std::min(1.0, screen.height / high);
  node().setScale(scale);
  if (auto land =
          TiledMap::load(fmt::format("config/linegame/{}_{}.tmx", game_.getMap().mapname, params_.region))) {
    land->setAnchor({0.5, 0.5});
    // Makes a tile of the map as wide as one of the battle, so that the land fits the points of
    // the buildings.
    land->setScale(field_tile.width / land->tileSize().width);
    node().add(std::move(land), zLand);
  }
  // The woods around lie in the dusk, so that the eye finds the field.
  auto& dusk = node().add(std::make_unique<Image>("line_dusk.png"), zDusk);
  // Divided by the scale, because the node shrinks its children: at 0.8 a height of 528 becomes
  // 660, plus 40 to spare.
  dusk.setSize({screen.width / scale, screen.height / scale + 40});
  // Stays hidden until targets are shown. It lies above army and arrows, but below the buildings
  // lifted by zTarget.
  auto mask = std::make_unique<Image>();
  mask->setSize({4000, 4000});
  mask->setFill(Color{0, 0, 0, 136});
  mask->setVisible(false);
  mask_ = &node().add(std::move(mask), zMask);
  node().add(std::make_unique<ArmyView>(game_), zArmy);
  node().add(std::make_unique<ArrowsView>(game_), zArrows);
  node().setLifts(true);  // garrisons can be read whoever walks there
  refresh();
}

// ---------------------------------------------------------------- what stands there

void FieldView::refresh() {
  // The lesson brings some later.
  while (buildings_.size() < game_.getBuildings().size()) {
    // Views are matched with buildings by index, so this relies on the battle only appending to
    // its list.
    const BuildingCtrl& building = *game_.getBuildings()[buildings_.size()];
    Node& made = node().add(engine().layouts.load("BuildingView"), depthOf(building));
    buildings_.push_back(&viewOn<BuildingView>(made, building, params_));
    addRoads(building);
  }
  for (BuildingView* building : buildings_)
    if (building->refresh()) {
      sounds_.playEffect(soundFiles::MUSIC_EFFECT_CITY_HOUSE);
      playOnce("levelup", building->getCtrl().getPosition() + Vec2{0, 40}, 0.5);
    }
  showLines();
}

void FieldView::addRoads(const BuildingCtrl& building) {
  // Roads lead only to buildings that come earlier in the list, so each pair gets a single road:
  // the third building looks at the first and the second.
  for (const auto& other : game_.getBuildings()) {
    if (other.get() == &building) return;  // those after it have not been shown yet
    // A connection in either direction is enough for a road.
    if (!GameMgr::isConnected(building, *other) && !GameMgr::isConnected(*other, building)) continue;
    const Vec2 from = building.getPosition(), way = other->getPosition() - from;
    Image& road = node().add(std::make_unique<Image>("mini_game_line_road.png"), zRoad);
    road.setAnchor({0, 0.5});
    road.setSize({way.length(), road.size().height});
    road.setPosition(from);
    road.setRotation(-std::atan2(way.y, way.x) * 180 / std::numbers::pi);
  }
}

void FieldView::showLines() {
  // Views of lines that still exist move from lines_ to now; what is left in lines_ has ended.
  // With 1 and 2 shown and 2 and 3 in the battle, 2 moves over, 3 is made and 1 is removed.
  std::map<int64_t, DragLineView*> now;
  for (const auto& building : game_.getBuildings())
    for (const auto& line : building->getLines()) {
      DragLineView*& view = now[line->id];
      if (const auto known = lines_.find(line->id); known != lines_.end()) {
        view = known->second;
        lines_.erase(known);
      } else {
        view = &node().add(std::make_unique<DragLineView>(), zLine);
        // The ends are set only here, as a line keeps its buildings for as long as it keeps its
        // id.
        view->setEnds(building->getPosition(), line->target.getPosition());
        if (line->isSkillLine) view->blink();
      }
      const auto style = line->style();
      // A line without a style is hidden but keeps its view, so it can appear again without being
      // made anew.
      view->setVisible(style.has_value());
      if (style) view->setStyle(*style);
    }
  for (const auto& [id, gone] : lines_) gone->remove();
  lines_ = std::move(now);
}

DragLineView& FieldView::drawLine() { return node().add(std::make_unique<DragLineView>(true), zDrawn); }

// Targets rise above the mask and everything else stays below it: a depth of 700 becomes 3000,
// over the mask at 2200. An empty list hides the mask and puts all buildings back to their own
// depth.
void FieldView::showSkillTargets(const std::vector<BuildingCtrl*>& targets) {
  mask_->setVisible(!targets.empty());
  node().setLifts(targets.empty());
  for (BuildingView* building : buildings_) {
    const bool isTarget = std::ranges::count(targets, &building->getCtrl());
    building->node().setZ(depthOf(building->getCtrl()) + (isTarget ? zTarget : 0));
  }
}

// ---------------------------------------------------------------- what happens there

void FieldView::playOnce(std::string_view anim, Vec2 at, double scale, double opacity) {
  AnimNode& effect = node().add(std::make_unique<AnimNode>(anim), zEffect);
  effect.setPosition(at);
  effect.setScale(scale);
  effect.setOpacity(opacity);
  // Played once without a loop, the effect removes itself at its end; otherwise each fight would
  // leave a node behind.
  effect.onEnd([&effect] { effect.remove(); });
  effect.play("", false);
}

void FieldView::show(const Event& event) {
  switch (event.kind) {
    case Event::captured:
      return sounds_.playEffect(soundFiles::MUSIC_EFFECT_CITY_BUILD_UPGRADE);
    case Event::fell:
      // Many can fall at once, so more of these may overlap than of the other sounds.
      return sounds_.playEffect("atk.mp3", 4);
    case Event::fight:
      return playOnce("ui_anim_zhandouyanwu", event.at, 0.3, 153);
    case Event::hit:
      return playOnce("ui_anim_zhandouyanwu", event.at, 0.2, 153);
    case Event::shot:
      return sounds_.playEffect("gongbing_attack1.mp3");
    case Event::linked:
      return sounds_.playEffect("2026.mp3");
    case Event::cast:
      return sounds_.playEffect(event.skill == SKILL_INFANTRY  ? "bubing_attack3.mp3"
                                : event.skill == SKILL_CAVALRY ? "train_qibing.mp3"
                                                               : "pearl_normalAtk.mp3");
  }
}

void FieldView::playCurrentMarker() {
  const auto own = std::ranges::find(game_.getBuildings(), CAMP_PLAYER, [](auto& b) { return b->getCamp(); });
  // Without a building of the player there is nothing to point at.
  if (own == game_.getBuildings().end()) return;
  Image& ring = node().add(std::make_unique<Image>("line_marker.png"), zEffect);
  ring.setSize({250, 160});  // lies around the building
  // Begins ten times as large and shrinks while it moves to the building.
  ring.setScale(10);
  const Action blink = Action::sequence({Action::fadeTo(0.3, 0), Action::fadeTo(0.3, 255)});
  // The ring flies above everything for 1 second, then drops below the buildings, so that it seems
  // to lie on the ground around the player's. Two blinks of 0.6 and a fade of 0.2 follow, 2.4
  // seconds in all, and it removes itself.
  ring.run(Action::sequence({Action::parallel({Action::moveTo(1, (*own)->getPosition(), Ease::inOut),
                                               Action::scaleTo(1, 1, Ease::inOut)}),
                             Action::call([&ring] { ring.setZ(zMarker); }), blink, blink,
                             Action::fadeTo(0.2, 0), Action::removeSelf()}));
}
