// The places around a building, and the workers who come to it and leave it.
#include "city/buildings/buildingObj.h"

// ---------------------------------------------------------------- places

/// The first digit of the plot's number says it.
int buildingObj::plotSize() const {
  // Plot 3005 is divided down to 3 and measures 3 units a side; a first digit of 8 means 2 units
  // instead.
  int64_t size = plot_;
  while (size >= 10) size /= 10;
  return size == 8 ? 2 : int(size);
}

static Vec2 placeOn(const buildingObj& building, double right, double up) {
  const Size ground = buildingObj::plotUnit * building.plotSize();
  return building.node().position() + Vec2{ground.width * right, ground.height * up};
}

Vec2 buildingObj::getWorkPoint() const {
  // Plot 1001 measures one unit, so its middle lies at (49, 25) from the node, and the shift puts
  // the work point at (149, 5), beyond the right edge of the ground.
  const Vec2 middle = placeOn(*this, 0.5, 0.5);
  return plot_ == 1001 ? middle + Vec2{100, -20} : middle;
}
Vec2 buildingObj::getLeftPoint() const { return placeOn(*this, 0, 0.5) + Vec2{-20, 0}; }
Vec2 buildingObj::getRightPoint() const { return placeOn(*this, 1, 0.5) + Vec2{20, 0}; }
Vec2 buildingObj::getTopPoint() const { return placeOn(*this, 0.5, 1) + Vec2{0, 20}; }
Vec2 buildingObj::getBottomPoint() const { return placeOn(*this, 0.5, 0) + Vec2{0, -20}; }

Vec2 buildingObj::getNearestCorner(Vec2 to) const {
  // At equal distance the first in this list wins.
  return std::ranges::min({getLeftPoint(), getRightPoint(), getTopPoint(), getBottomPoint()}, {},
                          [to](Vec2 corner) { return (corner - to).length(); });
}

void buildingObj::walkBuilders(int64_t, std::string_view) {}
void buildingObj::placeBuilders(int64_t, std::string_view) {}
void buildingObj::walkFarmers(int64_t) {}
void buildingObj::sendFarmerHome() {}
