/*
 * Draws soldiers and arrows straight from the state of the battle, with no node for each. ArmyView
 * keeps a hidden figure for each look, camp and direction and draws it again at the place of each
 * soldier that shares it. ArrowsView does the same with one picture, turned and moved by the
 * transform of the canvas.
 */
#include "minigame/scene/ArmyView.h"

#include <fmt/format.h>

#include <algorithm>
#include <numbers>

#include "engine/core/Engine.h"

using namespace LineGame;

constexpr int64_t cavalry = 2;
static int64_t kindOf(const TroopCtrl& troop) { return troop.soldier.model1 / 100; }

mAnimation& ArmyView::figure(const TroopCtrl& troop) {
  const int64_t direction = mAnimation::calcDirection(troop.from, troop.to);
  mAnimation*& known = figures_[{troop.soldier.model1, troop.camp, direction}];
  if (!known) {
    // Armour like that of soldiers of rank 3, 6 and 5 tells the sides apart: blue, red and orange.
    static constexpr int ranks[] = {3, 6, 5};
    // Camp 1 takes rank 3, camp 2 rank 6 and camp 3 rank 5. The clamp keeps the index inside the
    // table for other values: camp 0 looks like camp 1.
    const auto side = size_t(std::clamp<int64_t>(troop.camp, 1, 3) - 1);
    known = &make<mAnimation>(fmt::format("bing_soldier_{}_{}", kindOf(troop), ranks[side]));
    known->setScale(kindOf(troop) == cavalry ? 0.66 : 0.58);
    // Hidden, so that the figure does not also appear by itself as a child; draw shows it just for
    // its own visits.
    known->setVisible(false);
    known->playAction(ACTION_MOVE, int(direction));
  }
  return *known;
}

void ArmyView::draw(Canvas& canvas) {
  struct Soldier {
    Vec2 at;
    mAnimation* figure;
  };
  std::vector<Soldier> all;
  for (const auto& troop : game_.getTroops()) {
    mAnimation& looks = figure(*troop);
    const double room = kindOf(*troop) == cavalry ? 2.8 : 1;
    // The offset depends on the id alone, so a soldier keeps his place in the crowd from frame to
    // frame. Id 2 gives 74 % 25 - 12 = 12 and 106 % 19 - 9 = 2; cavalry stretches that to 33.6 and
    // 5.6.
    for (const UnitCtrl& unit : troop->units()) {
      // A crowd rather than one on top of the other; where they fight they are closer.
      const Vec2 beside{double(unit.id * 37 % 25 - 12), double(unit.id * 53 % 19 - 9)};
      if (unit.hp > 0) all.push_back({unit.at + beside * room, &looks});
    }
  }
  // The highest y comes first, so that soldiers further down cover those behind them. Being
  // stable, the sort doesn't swap soldiers at the same height.
  std::ranges::stable_sort(all, std::greater(), [](const Soldier& s) { return s.at.y; });
  for (const auto& [at, figure] : all) {
    figure->setPosition(at);
    figure->setVisible(true);
    figure->visit(canvas);
    figure->setVisible(false);
  }
}

void ArrowsView::draw(Canvas& canvas) {
  const PicturePtr arrow = engine().pictures.get("gongjian.png");
  const Size size = arrow->size;
  const Affine field = canvas.state.transform;
  for (const BulletCtrl& bullet : game_.getBullets()) {
    if (!bullet.isFlying()) continue;
    const double angle = -bullet.rotation() * std::numbers::pi / 180, cos = std::cos(angle),
                 sin = std::sin(angle);
    const Vec2 at = bullet.position();
    canvas.state.transform = field * Affine{cos, sin, -sin, cos, at.x, at.y};
    canvas.picture(*arrow, {-size.width / 2, -size.height / 2, size.width, size.height});
  }
  // Each arrow has replaced the transform, so that of the field is put back.
  canvas.state.transform = field;
}
