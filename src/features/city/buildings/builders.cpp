// The places around a building, and the workers who come to it and leave it.
#include "city/CityWorkers.h"
#include "city/buildings/buildingObj.h"
#include "city/cityView.h"
#include "common/Client.h"
#include "common/me.h"
#include "engine/core/Action.h"
#include "model/constants.h"
#include "model/mapGeometry.h"

// ---------------------------------------------------------------- places

/// The first digit of the plot's number says it.
int buildingObj::plotSize() const {
  // Drops digits from the right until the first one is left: 3012 becomes 301, then 30, then 3.
  int64_t size = plot_;
  while (size >= 10) size /= 10;
  // Plots whose number begins with 8 are the exception: they count as size 2.
  return size == 8 ? 2 : int(size);
}

// `right` and `up` are shares of the plot, counted from the node's position: 0 and 0.5 give the
// middle of the left side, 0.5 and 0.5 the middle of the plot.
static Vec2 placeOn(const buildingObj& building, double right, double up) {
  const Size ground = buildingObj::plotUnit * building.plotSize();
  return building.node().position() + Vec2{ground.width * right, ground.height * up};
}

Vec2 buildingObj::getWorkPoint() const { return placeOn(*this, 0.5, 0.5); }
Vec2 buildingObj::getLeftPoint() const { return placeOn(*this, 0, 0.5) + Vec2{-20, 0}; }
Vec2 buildingObj::getRightPoint() const { return placeOn(*this, 1, 0.5) + Vec2{20, 0}; }
Vec2 buildingObj::getTopPoint() const { return placeOn(*this, 0.5, 1) + Vec2{0, 20}; }
Vec2 buildingObj::getBottomPoint() const { return placeOn(*this, 0.5, 0) + Vec2{0, -20}; }

Vec2 buildingObj::getNearestCorner(Vec2 to) const {
  return std::ranges::min({getLeftPoint(), getRightPoint(), getTopPoint(), getBottomPoint()}, {},
                          [to](Vec2 corner) { return (corner - to).length(); });
}

/// On the edge of the plot, at an angle seen from its middle.
static Vec2 placeAround(const buildingObj& building, double angle) {
  const Size ground = buildingObj::plotUnit * building.plotSize();
  return me::pointOnEllipse(building.getWorkPoint(), ground.width / 2, ground.height / 2, angle);
}

/// To the corner of the plot where the street ends.
static std::vector<Vec2> pathTo(const buildingObj& building, const CityWorkers& workers) {
  std::vector<Vec2> path = workers.pathTo(building.getToftId());
  // The corner is the one nearest to the end of the street, or to the crowds if there is no
  // street. It is added in both cases, so the path has at least one point, which sendFarmerHome()
  // relies on.
  path.push_back(building.getNearestCorner(path.empty() ? workers.crowds() : path.back()));
  return path;
}

// ---------------------------------------------------------------- builders

static int64_t atMost(int64_t most, int64_t n, const std::string& type) {
  // Towers and doors take one worker at most: with `most` 3 and `n` 5 they get 1, other types 3.
  // For zero or less the callers' loops do not start.
  const bool small = type == BUILDING_TYPE_TOWER || type == BUILDING_TYPE_DOOR;
  return std::min(n, small ? 1 : most);
}

void buildingObj::walkBuilders(int64_t n, std::string_view action) {
  client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_WORKER);
  auto& workers = city_.part<CityWorkers>();
  const std::vector<Vec2> path = pathTo(*this, workers);
  for (int64_t i = 0; i < atMost(3, n, type()); i++) {
    std::vector<Vec2> way = path;
    // Three workers end at the angles 180, 224 and 268, each at a place of his own on the edge.
    way.push_back(placeAround(*this, 180 + 44 * double(i)));
    workers.callFarmer(plot_, std::move(way), getWorkPoint(), action);
  }
}

// Unlike walkBuilders() this makes no sound and leaves the street out: the path is just a place on
// the edge. Five workers get the angles 180, 225, 270, 315 and 360.
void buildingObj::placeBuilders(int64_t n, std::string_view action) {
  for (int64_t i = 0; i < atMost(5, n, type()); i++)
    city_.part<CityWorkers>().callFarmer(plot_, {placeAround(*this, 180 + 45 * double(i))}, getWorkPoint(),
                                         action);
}

// ---------------------------------------------------------------- those who only pass by

/// He is gone at the end of his way.
static void passBy(cityView& city, Vec2 from, std::vector<Vec2> path) {
  client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_WORKER);
  auto& farmer = city.buildLayer().make<farmerMoudle>();
  farmer.setPosition(from);
  farmer.setWalkingSpeed(double(40 + me::randomInt(20)));  // so that they do not walk inside each other
  farmer.moveByPath(std::move(path), [&farmer] { farmer.remove(); });
}

// The sign gives the direction: 3 brings three farmers to the middle of the plot, -3 sends three
// away from it, 0 does nothing. The clamp comes before std::abs, as the lowest int64_t has no
// positive counterpart.
void buildingObj::walkFarmers(int64_t n) {
  constexpr double distance = 180;
  const int64_t most = MAX_CITY_FARMERS, count = std::abs(std::clamp(n, -most, most));
  for (int64_t i = 0; i < count; i++) {
    const Vec2 away = me::pointOnCircle(getLeftPoint(), distance, double(160 + me::randomInt(40)));
    n > 0 ? passBy(city_, away, {getWorkPoint()}) : passBy(city_, getWorkPoint(), {away});
  }
}

// The way in, turned round: from the corner of the plot back along the street, then on to a random
// place near the crowds, so that farmers do not all end on one spot.
void buildingObj::sendFarmerHome() {
  const auto& workers = city_.part<CityWorkers>();
  std::vector<Vec2> path = pathTo(*this, workers);
  std::ranges::reverse(path);
  const Vec2 door = path.front();
  path.push_back(me::pointOnCircle(workers.crowds() - Vec2{20, 20}, 60, double(36 + me::randomInt(10))));
  passBy(city_, door, std::move(path));
}
