/*
 * Keeps the places shown on the world map in line with the state. When the map comes to rest a
 * request goes out, and its answer runs through draw(), which lets go of far places and then calls
 * update() tile by tile; messages about single places end in update() or remove(). Cells are made
 * in update() alone, so cells_ holds at most one per tile. Those dropped in bulk are hidden at
 * once and destroyed later by a timer.
 */
#include "world/scene/MapCells.h"

#include "common/Client.h"
#include "common/sound/soundFiles.h"
#include "engine/core/Job.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/state/map.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/march/marchKinds.h"
#include "rules/placePictures.h"
#include "world/actions/tileMenu.h"
#include "world/scene/cells/kinds.h"

void MapCells::init() {
  using enum MsgType;
  onScene(WORLD_MAP_VIEW, [this](const Value& c) { work(draw(c)); });
  onScene(WORLD_POINT, [this](const Value& c) { onPoint(c, false); });
  onScene(WORLD_FORTRESS_FAMILY_UPDATE, [this](const Value& c) { onPoint(c, true); });
  onScene({WORLD_FORT_HERO_OPEN}, [this](const Value& c) { update(me::tileOf(c)); });
  onScene(MSG_WORLD_REMOVE, [this](const Value& c) { remove(me::tileOf(c)); });
  onScene({WORLD_THRONE_STRATEGY_START, WORLD_THRONE_CREATE}, [this] { update(THRONE_TILE); });
  onScene({WORLD_ARMY_DP, WORLD_ARMY_DP_UPDATE, WORLD_MAP_ARMY_REMOVE_TABLE, WORLD_MAP_ARMY_STATE,
           WORLD_BATTLE_INFO},
          [this] { troopsChanged_ = true; });
  onScene(CROSS_FLAG_SCORE_OUTER_UPDATE, [this](const Value& c) { update(me::tileOf(c)); });
  onScene(MAP_BOSS_REMOVE, [this](const Value& c) { update(me::tileOf(c)); });
  onEvent(News::lordRenamed, [this] { update({user().x, user().y}); });
}

// ---------------------------------------------------------------- asking

void MapCells::requestArea(Arrival arrival) {
  constexpr double rest = 0.4;
  lookAtTile(map().ground().centre());
  // Each call throws away the wait before it, so a request goes out only after 0.4 seconds without
  // a new one.
  engine().timers.stop(request_);
  request_ = after(rest, [this, arrival] { ask(arrival); });
}

void MapCells::onRest() {
  requestArea();
  soundNearForts();
}

void MapCells::ask(Arrival arrival) {
  using enum Arrival;
  // Emptied first, because onPoint() takes a filled request_ to mean that a question is about to
  // go out.
  request_ = {};
  const int64_t scene = user().curSceneId;
  if (scene != SCENE_WORLD && scene != SCENE_CROSS_WORLD) return;
  const Tile at = mapState().curMapCrood;
  // In SCENE_WORLD a march replaces the question; in the cross world it asks like a plain look.
  if (arrival == march && scene == SCENE_WORLD) return marchToPoint(at);
  sendCommand(build::WORLD_MAP_VIEW(at.x, at.y, takeMapViewOpt(),
                                    int(arrival == lookForBosses && scene == SCENE_WORLD)),
              scene == SCENE_CROSS_WORLD ? SERVER_CROSS : SERVER_MAIN);
}

// ---------------------------------------------------------------- the answer

/// A few places a frame, so that the land goes on moving.
Job MapCells::draw(Value answer) {
  constexpr int perFrame = 10;
  forgetFar(answer);
  int drawn = 0;
  for (const char* list : {"plist", "flist"})
    for (const Value& point : answer[list].items()) {
      const Tile tile = me::tileOf(point);
      update(tile);
      if (const auto cell = getCellData(tile)) updateAround(*cell);
      // Counts the places listed, not the tiles around them. The state may change during the
      // pause, so each turn looks its cell up anew.
      if (++drawn % perFrame == 0) co_await nextFrame;
    }
}

/// A fort, a throne and a master city cover the tiles around their own one.
void MapCells::updateAround(const mapCellData& cell) {
  if (cell.pointType == POINT_THRONE)
    for (const Tile part : getCellsInRadius3(cell.crood)) update(part);
  if (cell.pointType == POINT_FORT || cell.pointType == POINT_MASTER_CITY)
    for (const Tile part : getNeighbourCells(cell.crood)) update(part);
}

void MapCells::update(Tile tile) {
  const auto cell = getCellData(tile);
  // A tile the state doesn't know is left as it is, cell and tint included; taking things away is
  // up to remove().
  if (!cell) return;
  const int64_t key = me::tileToFortId(tile);
  tint(tile, cell->getOccState());
  const auto shown = cells_.find(key);
  if (shown != cells_.end()) {
    // A cell that still fits is kept and refreshed. Otherwise it goes, and the last line of the
    // method puts a fitting one in its place.
    if (isWorthACell(*cell) && fits(*shown->second, *cell)) return shown->second->refresh();
    shown->second->leave();
    shown->second->close();
    cells_.erase(shown);
  }
  if (isWorthACell(*cell)) cells_[key] = &makeMapCell(map(), *cell);
}

void MapCells::onPoint(const Value& c, bool alsoForts) {
  const Tile tile = me::tileOf(c);
  const auto cell = getCellData(tile);
  if (!cell) return;
  const mapCellBase* before = at(tile);
  // Must be settled before update(), which may close the very cell that before points to.
  const bool isNew = !before || !fits(*before, *cell);
  if (alsoForts || cell->pointType != POINT_FORT) update(tile);
  updateAround(*cell);
  // Who lives there is told only to those who ask about the land.
  const bool isStrange = cell->originUid > 0 && cell->originUid == cell->ownerId && !cell->getOverLordData();
  // A waiting request is left alone: starting it again for each message would push it back by
  // another 0.4 seconds.
  if (isStrange && !request_) requestArea();
  if (auto* station = dynamic_cast<stationMapCell*>(at(tile));
      station && isNew && cell->originUid == user().uid)
    station->playBuilt();
}

void MapCells::remove(Tile tile) {
  const int64_t key = me::tileToFortId(tile);
  // The rest is cleared here rather than through update(), which does nothing where the state has
  // no record.
  forgetCell(tile);
  tint(tile, OCC_STATE_NONE);
  const auto shown = cells_.find(key);
  if (shown == cells_.end()) return;
  shown->second->leave();
  shown->second->close();
  cells_.erase(shown);
}

mapCellBase* MapCells::at(Tile tile) const {
  const auto shown = cells_.find(me::tileToFortId(tile));
  return shown == cells_.end() ? nullptr : shown->second;
}

/// Names fade before they reach the counters at the upper edge and the buttons at the lower one.
void MapCells::fadeNames() const {
  constexpr double counters = 52, buttons = 110, way = 24;
  const Rect view = map().ground().view();
  for (const auto& name : map().ground().layer(MapLayer::labels).children()) {
    // Full strength is reached 24 points away from either bar. With a view from 0 to 640, a name
    // at 576 is 12 points under the counters' edge at 588 and gets 255 * 12 / 24, about 127.
    const double y = name->position().y;
    name->setOpacity(255 * std::min(view.top() - counters - y, y - view.y - buttons) / way);
  }
}

/// Once all that a message has changed is known: places show who stays there.
void MapCells::onFrame(double) {
  fadeNames();
  if (!std::exchange(troopsChanged_, false)) return;
  std::set<int64_t> now;
  for (const auto& [id, troop] : worldMapData().troopData)
    if (marchKind(troop->m_Status).way == MarchKind::stays) now.insert(me::tileToFortId(troop->m_OriPoint));
  std::set<int64_t> all = now;
  // Old and new places are both updated, so that one the troops have left changes too: with A and
  // B before and B and C now, all three are updated, and garrisons_ keeps B and C.
  all.merge(std::exchange(garrisons_, now));
  for (const int64_t place : all) update(me::fortIdToTile(place));
}

/// Monsters and finds leave once their time is over, also where the server doesn't say so.
void MapCells::onSecond() {
  for (const Tile tile : forgetGuestsGone()) {
    update(tile);
    if (tileMenuPlace() == tile) openTileMenu(tile);
  }
}

// ---------------------------------------------------------------- forts, the throne and the edge

/// Bells ring where the map comes to rest.
void MapCells::soundNearForts() const {
  std::vector<Tile> tiles = getNeighbourCells(mapState().curMapCrood);
  tiles.push_back(mapState().curMapCrood);
  const bool isNear = std::ranges::any_of(tiles, [](Tile tile) {
    const auto cell = getCellData(tile);
    return cell && (cell->pointType == POINT_FORT || cell->pointType == POINT_THRONE);
  });
  if (isNear) client().sounds.playEffect(soundFiles::MUSIC_EFFECT_CITY_ABBEY);
}

void MapCells::showLandmarks() {
  constexpr int64_t near = 14;  // in tiles; a screen is half as wide
  const Tile middle = map().ground().centre();
  const auto isNear = [middle](Tile tile) {
    return std::abs(tile.x - middle.x) <= near && std::abs(tile.y - middle.y) <= near;
  };
  const auto put = [&](Tile tile, int64_t pointType) {
    if (!isNear(tile) || at(tile)) return;
    const auto known = getCellData(tile);
    // A bare record of place and type gives update() something to go by before the server has told
    // of it; a record of the right type stays, with all it knows.
    if (!known || known->pointType != pointType) putMapCell(std::make_shared<mapCellData>(tile, pointType));
    update(tile);
  };
  if (worldMapData().fortDatas.empty()) initFortDatas();
  for (const auto& [id, fort] : worldMapData().fortDatas) put(fort->getFortPoint(), POINT_FORT);
  if (user().curSceneId == SCENE_WORLD) put(THRONE_TILE, POINT_THRONE);
}

void MapCells::onMove(Vec2) {
  constexpr int64_t apart = 4;
  const Tile middle = map().ground().centre();
  // With 14 tiles searched and at most 3 drifted since, places within 11 tiles of the middle have
  // been looked at before the next search is due.
  if (std::abs(middle.x - landmarksAt_.x) < apart && std::abs(middle.y - landmarksAt_.y) < apart) return;
  landmarksAt_ = middle;
  showLandmarks();
}

/// A red line around the land.
void MapCells::showBorder() {
  class Border final : public Node {
   public:
    explicit Border(const TiledMap& land) {
      setAnchor({0, 0});
      const Size tile = land.tileSize();
      const int64_t right = land.columns() - 1, bottom = land.rows() - 1;
      // The outer tips of the corner tiles: left, top, right, bottom. pointOf() gives the middle
      // of a tile, hence the half tile added outwards.
      corners_ = {land.pointOf({0, bottom}) - Vec2{tile.width / 2, 0},
                  land.pointOf({0, 0}) + Vec2{0, tile.height / 2},
                  land.pointOf({right, 0}) + Vec2{tile.width / 2, 0},
                  land.pointOf({right, bottom}) - Vec2{0, tile.height / 2}};
      corners_[4] = corners_[0];
    }

   private:
    void draw(Canvas& canvas) override { canvas.line(corners_, 3, {255, 0, 0}); }
    std::array<Vec2, 5> corners_;
  };
  Node& ground = map().ground().layer(MapLayer::ground);
  // The layer outlives the land, so the border of the land before would stay on it.
  if (Node* before = ground.find("border")) before->remove();
  ground.add(std::make_unique<Border>(map().ground().land()), -1).setName("border");
}

// ---------------------------------------------------------------- tints

static int tintNumber(int64_t occState) { return 1000 + int(occState); }

void MapCells::tint(Tile tile, int64_t occState) {
  TileLayer& tints = map().ground().tints();
  const int64_t key = me::tileToFortId(tile);
  if (tintPicture(occState).empty()) {
    // Only what was tinted here is reset; other tiles of the layer are left as they are.
    if (tinted_.erase(key)) tints.reset(tile);
    return;
  }
  tints.setNumber(tile, tintNumber(occState));
  tinted_.insert(key);
}

// ---------------------------------------------------------------- forgetting

/// Also in the player's state: who crosses the whole land meets more than a million tiles.
void MapCells::forgetFar(const Value& answer) {
  constexpr int64_t usualDistance = 20, usualCount = 300, kept = 3;
  const double distance = double(answer["distance"].toInt(usualDistance));
  const Tile middle = mapState().curMapCrood;
  // Shown cells go only when there are too many, and then only those beyond the distance. With the
  // usual numbers and 301 cells, one 21 tiles away goes and one 20 away stays.
  if (cells_.size() > size_t(answer["max_cell_nums"].toInt(usualCount)))
    std::erase_if(cells_, [&](const auto& shown) {
      if (marchDistance(shown.second->tile(), middle) <= distance) return false;
      release(*shown.second);
      return true;
    });

  const auto isFar = [&](Tile tile) { return marchDistance(tile, middle) > distance * kept; };
  std::vector<int64_t> far;
  // Records last three times as far, 60 tiles by default, and longer if still shown or the
  // player's own. The keys are gathered first, as forgetting would change the map under the loop.
  for (const auto& [key, cell] : worldMapData().mapCellDatas)
    if (isFar(cell->crood) && !at(cell->crood) && cell->originUid != user().uid) far.push_back(key);
  // These keys are those of mapCellDatas and need keyToTile(); cells_ and tinted_ go by
  // tileToFortId().
  for (const int64_t key : far) tint(me::keyToTile(key), OCC_STATE_NONE);
  forgetCells(far);
  startRelease();
}

// The caller must also take the cell out of cells_, which holds bare pointers and owns nothing.
void MapCells::release(mapCellBase& cell) {
  cell.hide();
  releaseList_.emplace_back(cell.node());
}

/// Hidden at once, destroyed a few at a time; more of them where the player hurries over the land.
void MapCells::startRelease() {
  if (releaseList_.empty() || release_) return;
  release_ = every(0.2, [this](double, bool) {
    // A tenth each turn but at least 11: of 300 waiting nodes 30 go, then 27 of the 270 left.
    for (size_t i = std::max<size_t>(11, releaseList_.size() / 10); i > 0 && !releaseList_.empty(); i--) {
      if (releaseList_.back()) releaseList_.back()->remove();
      releaseList_.pop_back();
    }
    // Emptying release_ lets the next startRelease() begin a new timer; while one runs, it takes
    // new entries along.
    if (releaseList_.empty()) engine().timers.stop(std::exchange(release_, {}));
  });
}

void MapCells::hideAll() {
  work({});
  for (const auto& [key, cell] : cells_) release(*cell);
  cells_.clear();
  startRelease();
  for (const int64_t key : std::exchange(tinted_, {})) map().ground().tints().reset(me::fortIdToTile(key));
  // Far from the whole land, so the next move looks for forts and the throne again.
  landmarksAt_ = {-1000, -1000};
}

void MapCells::forgetAll() {
  hideAll();
  forgetCells();
}

void MapCells::onNewLand() {
  // Pictures are given to each land anew, under the numbers that tint() sets: a state of value 2
  // has 1002.
  for (const int64_t state :
       {OCC_STATE_HOSTILE, OCC_STATE_OWN, OCC_STATE_ALLIED, OCC_STATE_LXM, OCC_STATE_LX, OCC_STATE_ZS})
    map().ground().land().setPicture(tintNumber(state), tintPicture(state));
  showBorder();
}
