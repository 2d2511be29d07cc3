/*
 * Sends clouds and a bird over the land, at most one of each at a time. A single repeating timer
 * looks at the weak references cloud_ and bird_, and sends another only when the last has gone.
 * Hiding the map stops the timer and removes whatever is flying.
 */
#include "world/scene/MapSky.h"

#include "common/effects/flyAnimation.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"

static constexpr int64_t overAll = 200'000'000;  // a z above battles

void MapSky::look() {
  constexpr double often = 60;
  // Both init and onShow come here, so the former timer has to stop, or two would run side by
  // side.
  engine().timers.stop(timer_);
  timer_ = every(often, [this](double, bool) {
    if (!cloud_ && me::randomInt(37) <= 6) sendCloud();
    if (!bird_) sendBird();
  });
}

void MapSky::onHide() {
  engine().timers.stop(timer_);
  for (Weak<Node>* flying : {&cloud_, &bird_})
    if (*flying) (*flying)->remove();
}

void MapSky::sendCloud() {
  MapGround& ground = map().ground();
  const Tile at = ground.centre();
  const Tile way{me::randomInt(9), me::randomInt(9)};
  const double length = std::hypot(way.x, way.y);
  const Vec2 from = ground.pointOf({at.x - way.x / 2, at.y - way.y / 2}),
             by = ground.pointOf(way) - ground.pointOf({0, 0});
  auto& cloud =
      ground.layer(MapLayer::troops).add(std::make_unique<Image>("waicheng_yun_jiazai_2.png"), overAll);
  cloud.setPosition(from);
  cloud.setOpacity(0);
  // A way of (3,4) has length 5, so come is 16 and go is 4. The cloud moves for 20, and meanwhile
  // fades in for 2, stays for 14 and fades out for 4.
  const double come = 3.2 * length, go = 0.8 * length;
  cloud.run(Action::moveBy(come + go, by));
  cloud.run(Action::sequence(
      {Action::fadeTo(2, 255), Action::delay(come - 2), Action::fadeTo(go, 0), Action::removeSelf()}));
  cloud_ = cloud;
}

/// From one side of the city to the other and back, until it has had enough.
void MapSky::sendBird() {
  const Tile home = user().majorCityCrood;
  const int64_t side = me::randomInt(2) == 1 ? 1 : -1;
  const Tile way{side * (2 + me::randomInt(5)), 2 + me::randomInt(5)};
  auto& bird = map().ground().layer(MapLayer::troops).add(std::make_unique<flyAnimation>("ying_fx"), overAll);
  const Tile from{home.x - way.x, home.y - way.y};
  bird.setPosition(map().ground().pointOf(from));
  bird_ = bird;
  // Twice the way leads across the city: with home at (100,100) and a way of (3,4) it flies from
  // (97,96) to (103,104).
  flyOn(bird, from, {2 * way.x, 2 * way.y});
}

void MapSky::flyOn(flyAnimation& bird, Tile from, Tile by) {
  constexpr int64_t near = 4;
  const Tile to{from.x + by.x, from.y + by.y}, home = user().majorCityCrood;
  bird.moveTo(map().ground().pointOf(to), own([this, &bird, to, by, home] {
                // A bird landing 3 and 2 tiles from home turns back, while one landing 5 and 2
                // tiles away is removed.
                const bool isNear = std::abs(to.x - home.x) < near && std::abs(to.y - home.y) < near;
                isNear ? flyOn(bird, to, {-by.x, -by.y}) : bird.remove();
              }),
              "dh");
}
