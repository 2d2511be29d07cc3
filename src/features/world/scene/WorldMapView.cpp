#include "world/scene/WorldMapView.h"

#include "common/MessageBox.h"
#include "common/sound/soundFiles.h"
#include "engine/ui/Image.h"
#include "hud/Hud.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/records/cross.h"
#include "model/state/map.h"
#include "protocol/build.h"
#include "world/march/MarchLines.h"
#include "world/march/MarchQueue.h"
#include "world/scene/CityMove.h"
#include "world/scene/MapCells.h"
#include "world/scene/MapEffects.h"
#include "world/scene/MapHud.h"
#include "world/scene/MapMarks.h"
#include "world/scene/MapRoads.h"
#include "world/scene/MapSky.h"
#include "world/scene/MapTaps.h"

WorldMapView::WorldMapView(Node& node) : SceneView(node, soundFiles::MUSIC_BACK_MAP) {}

WorldMapView* worldMap() { return viewAt<WorldMapView>(engine().scene().find("pWorldMap")); }

namespace {

/// Covers its tile, not the corners of the picture.
class Cursor final : public Image {
  using Image::Image;
  bool takes(Vec2 at) const override {
    return std::abs(at.x / size().width - 0.5) + std::abs(at.y / size().height - 0.5) <= 0.5;
  }
};

}  // namespace

void WorldMapView::init() {
  ground_ = &node().add(std::make_unique<MapGround>(), -1);
  ground_->onMove = own([this](Vec2 by) {
    for (MapPart* part : mapParts_) part->onMove(by);
  });
  ground_->onRest = own([this] {
    for (MapPart* part : mapParts_) part->onRest();
  });
  cursor_ = &ground_->layer(MapLayer::ground).make<Cursor>("cursor_green.png");
  cursor_->setName("cursor");
  cursor_->run(Action::pulse());
  addHud(*this);
  add<MapRoads>();
  add<MapMarks>();
  add<MapCells>();
  add<MapTaps>();
  add<MapHud>();
  add<MapEffects>();
  add<MapSky>();
  add<MarchLines>();
  add<MarchQueue>();
  add<CityMove>();
}

void WorldMapView::onEnter() {
  SceneView::onEnter();
  every(0, [this](double seconds, bool) {
    if (isHidden()) return;
    for (MapPart* part : mapParts_) part->onFrame(seconds);
  });
}

// ---------------------------------------------------------------- opening

/// Of the server that the player is on. Those of the cross server are small.
static std::string landFile() {
  if (!journey().isOnMap()) return "maps/map.tmx";
  return journey().isAt(CROSS_ACT_FLAG) ? "maps/flag.tmx" : "maps/netMap.tmx";
}

bool WorldMapView::showLand() {
  const std::string file = landFile();
  if (ground_->file() == file) return false;
  if (!ground_->file().empty())
    for (MapPart* part : mapParts_) part->onLeaveLand();
  ground_->showLand(file);
  for (MapPart* part : mapParts_) part->onNewLand();
  return true;
}

void WorldMapView::open(WorldOpening how) {
  sendCommand(build::WORLD_MARK_LIST());
  cloudsOpened_ = how.cloudsOpened;
  const bool isNewLand = showLand();
  const bool isFirst = !std::exchange(built_, true);
  if (isFirst) build();
  landKnown_ = how.landKnown;
  jumpTo(how.targetPos.value_or(Tile{user().x, user().y}), how.arrival);
  how.onArrival();
  constexpr double pause = 0.5;
  // Each land has a HUD of its own, also for who comes straight from another.
  if (!isFirst) return isHidden() || isNewLand ? comeBack(true, pause) : becomeReady(true);
  // Clouds cover the land until it has been painted for the first time, or nobody would see them give way.
  widget("Panel_Cloud").setVisible(true);
  after(pause, [this] { becomeReady(true); });
}

void WorldMapView::showScene() {
  if (!isHidden()) return;
  comeBack(false, 0);
  jumpTo(mapState().curMapCrood);
}

void WorldMapView::ready() { std::exchange(cloudsOpened_, {})(); }

/// The first answer about the land sets off what the player has come for.
void WorldMapView::heard(const Message& message) {
  SceneView::heard(message);
  if (message.t == MsgType::ROLE_INFO && message.c["opt"].toInt() == -1) lookAnew();
  if (message.t == MsgType::WORLD_MAP_VIEW) std::exchange(landKnown_, {})();
}

/// The player has signed in again after a broken link, and may have missed anything.
void WorldMapView::lookAnew() {
  forgetMarches();
  part<MapCells>().forgetAll();
  sendCommand(build::WORLD_MARK_LIST());
  for (MapPart* part : mapParts_) part->onShow();
  jumpTo(mapState().curMapCrood);
  openClouds();
}

void WorldMapView::closeClouds(Owned<void()> onClosed) {
  cloudsOpened_ = {};
  SceneView::closeClouds(std::move(onClosed));
}

// ---------------------------------------------------------------- moving about

static bool isOnLand(const TiledMap& land, Tile tile) {
  if (tile.x >= 0 && tile.y >= 0 && tile.x <= land.columns() && tile.y <= land.rows()) return true;
  showAlert("placeBeyondMap"_text);
  return false;
}

bool WorldMapView::jumpTo(Tile tile, Arrival arrival) {
  if (!isOnLand(ground_->land(), tile)) return false;
  ground_->centreOn(tile);
  setCursor(tile);
  part<MapCells>().requestArea(arrival);
  return true;
}

void WorldMapView::setCursor(Tile tile) { cursor_->setPosition(ground_->pointOf(tile)); }
