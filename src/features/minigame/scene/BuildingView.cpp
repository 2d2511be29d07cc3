/*
 * Shows one building of the battle. Each refresh compares camp, level and garrison with what was
 * shown last and returns at once if they are equal. A new garrison changes only the number; a new
 * camp or level also renews picture, flag, stars and range.
 */
#include "minigame/scene/BuildingView.h"

#include <fmt/format.h>

#include <numbers>

#include "model/PlayerData.h"
#include "rules/lineBattle/GameMgr.h"

using namespace LineGame;

void BuildingView::init() {
  node().setName(fmt::format("building_{}", building_.pos.id));
  node().setPosition(building_.getPosition());
  node().setTouchable(true);
  node().setSwallows(false);  // the field knows what a finger there means
  picture_.setAnchor(building_.type.anchor);
  refresh();
}

// The first call finds level 0 and -1 units in shown_, so it draws everything but doesn't report
// growth. A level that falls isn't reported either.
bool BuildingView::refresh() {
  const Shown now{building_.getCamp(), building_.getLevel(), building_.getUnitCount()};
  if (now == shown_) return false;
  // Stored before showCamp runs, which reads camp and level from shown_.
  const Shown before = std::exchange(shown_, now);
  count_.setText(double(now.units));
  if (now.camp != before.camp || now.level != before.level) showCamp();
  return before.level > 0 && now.level > before.level;
}

void BuildingView::showCamp() {
  const int64_t camp = shown_.camp;
  const int64_t own = user().countryId,
                culture = camp == CAMP_PLAYER ? own : building_.game.getMap().enemyciv;
  // Cultures 1 to 5 have their own pictures; any other value falls back to 1.
  const auto& pictures = building_.type.model[size_t(culture >= 1 && culture <= 5 ? culture : 1)];
  // Levels count from 1, the list from 0: level 3 takes pictures[2]. A level beyond the end of the
  // list keeps the picture that is there.
  if (pictures.size() >= size_t(shown_.level))
    picture_.setPicture(pictures[size_t(shown_.level - 1)] + ".png");
  picture_.setScale(map_scale * building_.type.scale);
  // The height of the picture above its anchor, so picture and scale must be set before. A height
  // of 200, a scale of 0.5 and an anchor at 0.25 give 75, and the badge sits 69 above the
  // position.
  const double top = picture_.size().height * picture_.scaleY() * (1 - building_.type.anchor.y);
  badge_.setY(picture_.position().y + top - 6);

  const CampColors& colors = campColors(camp);
  const int64_t country = params_.getCampCountry(camp);
  flag_.setPicture(fmt::format("qizi_{:02}.png", country > 0 ? country : 6));
  back_.setColor(colors.badge);
  levels_.removeChildren();
  for (int64_t level = 1; level <= building_max_level; ++level)
    levels_.make<Image>("zhenying_2.png").setColor(level <= shown_.level ? colors.bright : colors.dark);
  showRange();
}

/// How far a tower shoots.
void BuildingView::showRange() {
  // Cleared first, as a building without arrows must lose its circle, and one that changed hands
  // gets another colour.
  if (range_) range_->clear();
  const ArrowCtrl* arrows = building_.getArrowCtrl();
  if (!arrows) return;
  if (!range_) range_ = &node().add(std::make_unique<Shape>(), -2);
  range_->setPosition(picture_.position());
  constexpr int corners = 100;
  std::vector<Vec2> circle;
  for (int i = 0; i < corners; ++i) {
    const double angle = 2 * std::numbers::pi * i / corners;
    circle.push_back(Vec2{std::cos(angle), std::sin(angle)} * arrows->range());
  }
  const Color color = building_.isPlayers() ? Color{0, 160, 233} : Color{204, 66, 44};
  range_->addPolygon(circle, color.withAlpha(0.1));
  // The first point again closes the outline; the filled polygon above did without it.
  circle.push_back(circle.front());
  range_->addLine(circle, 2, color);
}
