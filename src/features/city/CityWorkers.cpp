/*
 * Runs two separate sets of workers and decides what covers what on the build layer. farmers_ work
 * by themselves: addGroup places them, work starts their job, and a timer calls beActive, which
 * may send them elsewhere or on a trip to a building. workFarmers_ is a pool that grows on demand:
 * callFarmer takes one for a plot and releaseFarmers lets go of all who are there. Once a second
 * the depth is sorted anew, then corrected for walkers.
 */
#include "city/CityWorkers.h"

#include <fmt/format.h>

#include "city/CityBuildings.h"
#include "city/buildings/buildingObj.h"
#include "city/cityView.h"
#include "city/mapLayer.h"
#include "city/resMoudle.h"
#include "common/me.h"
#include "engine/core/Action.h"
#include "engine/draw/Canvas.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/mapGeometry.h"
#include "model/text.h"

namespace {

/// Those who work around the city by themselves.
struct Group {
  FarmerJob job;
  std::string_view building;  // what they work for
  int most;                   // that come at once
  std::string_view floor;
  // Not used for woodcutters, whose place is that of their tree; hence the 0 in the table.
  double spread;  // around the floor's place
  std::string_view action;
  double speed;
};
constexpr Group groups[] = {
    {FARMER_JOB_FOOD, BUILDING_TYPE_FOOD, 4, "floor_food", 100, ACTION_PLANT, 1},
    {FARMER_JOB_STONE, BUILDING_TYPE_STONE, 3, "floor_stone", 80, ACTION_MINING, 0.5},
    {FARMER_JOB_WOOD, BUILDING_TYPE_LUMBER, 4, "floor_wood", 0, ACTION_WOOD, 1},
};
// Only for the three jobs in the table. The result of find is dereferenced unchecked, so a worker
// of the pool must not come here.
const Group& groupOf(FarmerJob job) { return *std::ranges::find(groups, job, &Group::job); }

/// From which side a tree is felled.
constexpr Direction towardsTree[] = {DIR_RIGHT, DIR_LEFT, DIR_UP_RIGHT, DIR_UP};

// The plots must not be empty. randomInt counts from 1, hence the -1; std::next also serves a
// std::set, which has no index.
template <class Plots>
int64_t anyOf(const Plots& plots) {
  return *std::next(plots.begin(), me::randomInt(int64_t(plots.size())) - 1);
}

/// Arrows that creep along a way.
class WorkPath final : public Node {
 public:
  explicit WorkPath(std::vector<Vec2> points)
      : points_(std::move(points)), arrow_(engine().pictures.get("img_path0.png")) {}

 private:
  void draw(Canvas& canvas) override {
    constexpr double gap = 50;  // also the way of a second
    const Affine ground = canvas.state.transform;
    // Grows from 0 to 50 within each second and then falls back to 0. Since the arrows are 50
    // apart, each then stands where the next one was, and the jump is not seen.
    const double moved = std::fmod(engine().now(), 1) * gap;
    const Size size = arrow_->size;
    for (size_t i = 1; i < points_.size(); i++) {
      const Vec2 way = points_[i] - points_[i - 1];
      const double length = way.length();
      // Starting from the remainder makes the arrows reach the end of the stretch just as the
      // second ends. With a length of 120 they stand at 20 and 70, half a second later at 45 and
      // 95. A stretch of length 0 never enters the loop, so the division below is never by zero.
      for (double at = std::fmod(length, gap) + moved; at < length; at += gap) {
        const Vec2 along = way * (1 / length), place = points_[i - 1] + along * at;
        // The unit vector of the way becomes the picture's x axis and its perpendicular the y
        // axis, so the arrow points along the way. Each arrow starts from the saved ground
        // transform; otherwise the turns and shifts would add up.
        canvas.state.transform = ground * Affine{along.x, along.y, -along.y, along.x, place.x, place.y};
        canvas.picture(*arrow_, {{-size.width / 2, -size.height / 2}, size});
      }
    }
  }

  const std::vector<Vec2> points_;
  const PicturePtr arrow_;
};

}  // namespace

void CityWorkers::init() {
  // The player's data may arrive again; those who are there stay.
  const auto group = [this](int step, std::string_view name, FarmerJob job) {
    onBuild(step, name, [this, job] {
      if (std::ranges::find(farmers_, job, &farmerMoudle::farmerJob) == farmers_.end()) addGroup(job);
    });
  };
  group(BuildStep::planters, "showPeasantPlant", FARMER_JOB_FOOD);
  group(BuildStep::miners, "showMinerWork", FARMER_JOB_STONE);
  group(BuildStep::woodcutters, "showWoodWork", FARMER_JOB_WOOD);
  // Each new farm, quarry or lumber camp brings more.
  onScene(MsgType::CITY_BUILDING_STRUCT_FINISH, [this](const Value& c) {
    const std::string_view type = cfgStore().row(CfgType::BUILDING, c["defId"])["type"].text();
    // Unlike the build steps, this does not ask whether the group is there already, so each
    // finished building adds workers to it.
    for (const FarmerJob job : {FARMER_JOB_FOOD, FARMER_JOB_STONE, FARMER_JOB_WOOD})
      if (groupOf(job).building == type) addGroup(job);
  });
  onBuild(BuildStep::hud, "sortBuildLayerDepth", [this] { sortBuildLayerDepth(); });
}

// ---------------------------------------------------------------- planting, mining, felling trees

void CityWorkers::addGroup(FarmerJob job) {
  const Group& group = groupOf(job);
  if (!hasBuildingLevel(group.building, 1)) return;
  const Vec2 floor = city().maplayer().widget(group.floor).position();
  // The list is local, so no two woodcutters of one call share a tree. The group's most for wood
  // must not exceed these four, or anyOf would be given an empty list.
  std::vector<int> trees{1, 2, 3, 4};
  // The number is drawn once, from 1 to most.
  for (int64_t left = me::randomInt(group.most); left > 0; left--) {
    int tree = 0;
    Vec2 home = me::randomPointAround(floor, group.spread);
    if (job == FARMER_JOB_WOOD) {
      tree = anyOf(trees);
      std::erase(trees, tree);
      home = city().maplayer().widget(fmt::format("wood_{}", tree)).position();
    }
    farmerMoudle& farmer = addFarmer(job, home);
    farmers_.push_back(&farmer);
    // 0 means no tree; work() relies on it to choose the direction.
    farmer.woodPointId = tree;
    farmer.playAction(ACTION_IDLE, int(me::randomInt(DIR_DOWN_RIGHT)));
    work(farmer);
    // The period, 11 to 20 seconds, is drawn for each worker, so a group does not set off in step.
    engine().timers.every(
        double(10 + me::randomInt(10)), -1, [this, &farmer](double, bool) { beActive(farmer); }, farmer);
  }
}

farmerMoudle& CityWorkers::addFarmer(FarmerJob job, Vec2 home) {
  auto& farmer = city().buildLayer().make<farmerMoudle>();
  farmer.farmerJob = job;
  farmer.homePoint = home;
  farmer.setPosition(home);
  return farmer;
}

void CityWorkers::work(farmerMoudle& farmer) {
  const Group& group = groupOf(farmer.farmerJob);
  farmer.setSpeed(group.speed);
  // Trees count from 1 and the table from 0: at tree 3 he faces towardsTree[2], DIR_UP_RIGHT.
  farmer.playAction(group.action, farmer.woodPointId ? towardsTree[farmer.woodPointId - 1] : 0);
}

/// Now and then a worker looks for another place, or brings away what he has got.
void CityWorkers::beActive(farmerMoudle& farmer) {
  if (farmer.getActionName() != groupOf(farmer.farmerJob).action) return;  // still on his way
  const auto goOn = [this, &farmer] { work(farmer); };
  // One time in two he only changes place. A woodcutter stays at his tree instead, since his
  // direction and his routes depend on it.
  if (me::randomInt(2) == 1) {
    if (farmer.farmerJob != FARMER_JOB_WOOD)
      farmer.moveTo(me::randomPointNear(farmer.homePoint, 100, 100), goOn);
    return;
  }
  Trip trip = tripOf(farmer);
  farmer.moveThereAndBack(std::move(trip.there), std::move(trip.back), goOn, ACTION_CGOLD);
}

/// A place in front of a building, as seen from somewhere; none if nothing stands on the plot.
static std::optional<Vec2> pointNearBuilding(const cityView& city, Vec2 from, int64_t plot) {
  const buildingObj* building = city.part<CityBuildings>().at(plot);
  if (!building) return {};
  const Node& picture = building->icon();
  // The picture's centre is brought into the coordinates of the building's parent, so that it can
  // be compared with the worker's position.
  const Vec2 way = building->node().toParent()(picture.box().centre()) - from;
  const double distance = way.length();
  if (distance == 0) return from;
  // Stops short of the centre by the picture's width less 100. For a width of 300 and a distance
  // of 500 the factor is (500 - 200) / 500 = 0.6, so he halts after 300. The distance of 0 is
  // caught above because it is the divisor.
  return from + way * ((distance - (picture.size().width - 100)) / distance);
}

/// Nobody to go to: an empty one.
CityWorkers::Trip CityWorkers::tripOf(const farmerMoudle& farmer) const {
  if (farmer.farmerJob == FARMER_JOB_WOOD) return woodTripRoutes(farmer);
  const bool food = farmer.farmerJob == FARMER_JOB_FOOD;
  const auto& plots = food ? foodBuildingToftId : stoneBuildingToftId;
  if (plots.empty()) return {};
  const int64_t plot = anyOf(plots);
  const buildingObj* building = city().part<CityBuildings>().at(plot);
  // A farm still being built has nothing to fetch, so this trip is dropped; another plot may be
  // drawn next time.
  if (food && building && building->getState() == BUILD_STATE_STRUCT) return {};
  const auto goal = pointNearBuilding(city(), farmer.position(), plot);
  return goal ? Trip{{*goal}, {farmer.position()}} : Trip{};
}

/// Around what stands between the trees and the lumber camps.
CityWorkers::Trip CityWorkers::woodTripRoutes(const farmerMoudle& farmer) const {
  constexpr int64_t camp1 = 200001, camp2 = 200002, camp3 = 200003, camp4 = 200004;
  if (woodBuildingToftId.empty()) return {};
  const Vec2 start = farmer.position();
  const auto goal = [this](int64_t plot, Vec2 from) { return pointNearBuilding(city(), from, plot); };
  const auto corner = [&](std::string_view name) {
    // The map's widget holds an offset from where the worker stands, not a place on the ground.
    return start + city().maplayer().widget(name).position();
  };
  switch (farmer.woodPointId) {
    case 1: {
      int64_t plot = anyOf(woodBuildingToftId);
      // From the first tree nobody goes to camp 3: 200003 % 10 is 3, so 200002 is taken instead.
      // If nothing stands there, the trip is empty.
      if (plot % 10 == 3) plot--;
      const auto camp = goal(plot, start);
      if (!camp) return {};
      if (plot != camp4) return {{*camp}, {start}};
      // The fourth camp is approached and left by way of a point beside it; the others are reached
      // in a straight line.
      const Vec2 aside = *camp + Vec2{50, -100};
      return {{aside, *camp}, {aside, start}};
    }
    case 2: {
      const Vec2 a = corner("woodPath2_1");
      // The goal is reckoned from the last corner, not from the tree, so he stops on the side from
      // which he arrives.
      if (const auto camp = goal(camp2, a)) return {{a, *camp}, {a, start}};
      if (const auto camp = goal(camp1, start)) return {{*camp}, {start}};
      return {};
    }
    case 3: {
      if (const auto camp = goal(camp3, start)) return {{*camp}, {start}};
      const Vec2 a = corner("woodPath3_1"), b = corner("woodPath3_2");
      // Without camp 3 he goes around by two corners to camp 2, or else to camp 1, and passes the
      // corners in reverse on the way back.
      auto camp = goal(camp2, b);
      if (!camp) camp = goal(camp1, b);
      return camp ? Trip{{a, b, *camp}, {b, a, start}} : Trip{};
    }
    default: {
      const Vec2 a = corner("woodPath4_1"), b = corner("woodPath4_2");
      const auto camp = goal(camp1, b);
      // If camp 1 is missing he turns round at the second corner, so this tree still gives a trip.
      return {{a, b, camp.value_or(b)}, {b, a, start}};
    }
  }
}

// ---------------------------------------------------------------- the pool

farmerMoudle* CityWorkers::getIdleFarmer() {
  // A parked worker is taken before a new one is made.
  const auto parked = std::ranges::find(workFarmers_, FARMER_JOB_FREE, &farmerMoudle::farmerJob);
  if (parked != workFarmers_.end()) {
    farmerMoudle& farmer = **parked;
    farmer.farmerJob = FARMER_JOB_WORK;
    // callFarmer may have asked for him to be hidden at PLOT_CENTRE, so he is made visible before
    // he is used again.
    farmer.setVisible(true);
    farmer.playAction(ACTION_IDLE);
    return &farmer;
  }
  if (workFarmers_.size() > MAX_CITY_FARMERS) return nullptr;
  constexpr double ring = 37;
  // A new worker starts on a ring of 37 around the crowds, facing its middle. That place becomes
  // his homePoint, from which callFarmer later draws the marked way.
  farmerMoudle& farmer =
      addFarmer(FARMER_JOB_WORK, me::pointOnCircle(crowds(), ring, double(me::randomInt(360))));
  farmer.playAction(ACTION_IDLE, mAnimation::calcDirection(farmer.position(), crowds()));
  workFarmers_.push_back(&farmer);
  return &farmer;
}

void CityWorkers::callFarmer(int64_t plot, std::vector<Vec2> way, Vec2 middle, std::string_view action) {
  farmerMoudle* farmer = getIdleFarmer();
  if (!farmer) return;
  // Set before he sets out, so areAt counts him and releaseFarmers reaches him while he is still
  // walking.
  farmer->workToftId = plot;
  // The action is copied into a string because this may run only on arrival, when the caller's
  // text behind the view may be gone.
  const auto begin = [=, this, action = std::string(action)] {
    farmer->faceTo(middle);
    farmer->playAction(action);
    if (plot == PLOT_CENTRE) farmer->hideWhenFacingUp();  // into it
    removeWorkPath(plot);
  };
  if (way.size() == 1) {
    farmer->setPosition(way.front());
    begin();
  } else {
    farmer->moveByPath(way, begin);
    // The home point is only for the arrows; the walk above is started with the way as it was
    // given. This has to come after it, since the list is changed here and then moved away.
    way.insert(way.begin(), farmer->homePoint);
    showWorkPath(std::move(way), plot);
  }
}

void CityWorkers::releaseFarmers(int64_t plot) {
  for (farmerMoudle* farmer : workFarmers_)
    if (farmer->workToftId == plot) farmer->resetFarmer();
  // Those released may not have arrived yet, in which case begin has not removed the marks.
  removeWorkPath(plot);
}

bool CityWorkers::areAt(int64_t plot) const {
  return std::ranges::count(workFarmers_, plot, &farmerMoudle::workToftId) > 0;
}

// ---------------------------------------------------------------- ways

Vec2 CityWorkers::crowds() const { return city().maplayer().widget("crowds").position(); }

Vec2 CityWorkers::pathPoint(int64_t number) const {
  mapLayer& map = city().maplayer();
  return map.widgetBelow(map.widget("path"), fmt::format("paht_p{}", number)).position();
}

std::vector<Vec2> CityWorkers::pathTo(int64_t plot) const {
  // The two halves of the plot number are not padded: 200003 gives bPace200_3.
  const Value& row = cfgStore().row(CfgType::CITY_PATH, user().countryId,
                                    fmt::format("bPace{}_{}", plot / 1000, plot % 1000));
  std::vector<Vec2> path;
  for (std::string_view number : me::splitStr(row["path"].text(), ','))
    path.push_back(pathPoint(Value(number).toInt()));
  return path;
}

/// Once for all who walk there.
void CityWorkers::showWorkPath(std::vector<Vec2> path, int64_t plot) {
  // A new plot gets a null entry here, which is filled below. If a way is already marked, the new
  // one is dropped.
  Node*& shown = workPaths_[plot];
  if (!shown) shown = &city().maplayer().widget("floor").make<WorkPath>(std::move(path));
}

void CityWorkers::removeWorkPath(int64_t plot) {
  // extract takes the entry out and yields an empty handle if there was none, so further calls for
  // the same plot do nothing. The first to arrive therefore removes the marks for all.
  if (const auto path = workPaths_.extract(plot)) path.mapped()->remove();
}

// ---------------------------------------------------------------- what covers what

void CityWorkers::onSecond() {
  // Must come first: the correction for walkers starts from the depth that buildings get here.
  sortBuildLayerDepth();
  fixMovingWorkerDepth();
}

static void putAt(Node& node, int64_t z) {
  if (node.z() != z) node.setZ(z);
}

/// What stands farther down covers what is behind it. Resource spots stay below all.
void CityWorkers::sortBuildLayerDepth() {
  std::vector<std::pair<double, Node*>> order;
  const std::string_view spot = className<resMoudle>();
  for (const auto& child : city().buildLayer().children())
    if (child->visible() && child->name() != spot)
      order.emplace_back(child->position().y + child->box().height / 4, child.get());
  // The highest on the screen comes first and gets depth 1. A node at 300 with height 80 counts as
  // 320 and lies behind one at 310 with height 20, which counts as 315. Equal ones keep the order
  // of the layer, so they do not swap places every second.
  std::ranges::stable_sort(order, std::greater(), &std::pair<double, Node*>::first);
  int64_t z = 0;
  for (const auto& [y, node] : order) putAt(*node, ++z);

  // Builders work at the walls: always in front of their own building, never of one that covers it.
  for (farmerMoudle* farmer : workFarmers_)
    if (const buildingObj* site = city().part<CityBuildings>().at(farmer->workToftId);
        site && farmer->getActionName() == ACTION_BUILD)
      farmer->setZ(site->node().z());
}

/// Who walks behind a building is as high on the screen as its picture.
void CityWorkers::fixMovingWorkerDepth() {
  city().part<CityBuildings>().each([this](buildingObj& building) {
    const Rect box = building.node().box();
    const bool flat = building.getState() == BUILD_STATE_STRUCT;
    for (farmerMoudle* farmer : farmers_)
      if (farmer->getActionName() == ACTION_MOVE && box.contains(farmer->position())) {
        // A building under construction never hides a walker. Otherwise his height against the
        // work point decides: at 120 with the work point at 150 he is in front, so beside a
        // building of depth 7 he gets 8, and behind it 6. Where several boxes contain him, the
        // last building visited decides.
        const bool inFront = flat || farmer->position().y < building.getWorkPoint().y;
        putAt(*farmer, building.node().z() + (inFront ? 1 : -1));
      }
  });
}
