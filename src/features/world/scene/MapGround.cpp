/*
 * Holds the land and its layers in one node, moving_, and shifts that with the player's finger, at
 * a jump or over time. Each shift goes through moveTo(), which then hands the difference to
 * onMove, so that others can follow. Longer drags and finished travels end in onRest, short
 * touches in onTap. showLand() must have run before a place is asked for, as land_ is null until
 * then.
 */
#include "world/scene/MapGround.h"

#include "common/me.h"
#include "engine/core/Engine.h"

namespace {

/// What lies beyond the edge of the land.
class Beyond final : public Node {
 public:
  explicit Beyond(const MapGround& ground) : ground_(ground) { setAnchor({0, 0}); }

 private:
  void draw(Canvas& canvas) override {
    const Rect view = ground_.view();
    // The land is a diamond without dents, so four corners on it mean that the whole view is, and
    // nothing needs drawing.
    const auto isLand = [this](Vec2 corner) { return ground_.land().has(ground_.land().tileAt(corner)); };
    if (isLand({view.x, view.y}) && isLand({view.right(), view.y}) && isLand({view.x, view.top()}) &&
        isLand({view.right(), view.top()}))
      return;
    const Size size = picture_->size;
    // Starting at a multiple of the picture's size keeps the pattern still while the view moves.
    // floor() also rounds down below zero: with a width of 256 and a view from -300, the first
    // column is at -512.
    for (double x = std::floor(view.x / size.width) * size.width; x < view.right(); x += size.width)
      for (double y = std::floor(view.y / size.height) * size.height; y < view.top(); y += size.height)
        canvas.picture(*picture_, {x, y, size.width, size.height});
  }

  const MapGround& ground_;
  const PicturePtr picture_ = engine().pictures.get("map_bg.jpg");
};

}  // namespace

MapGround::MapGround() {
  setName("mapGround");
  setPins({.widthPart = 1, .heightPart = 1});
  setTouchable(true);
  moving_ = &make<Node>();
  moving_->setAnchor({0, 0});
  moving_->setLifts(true);
  moving_->add(std::make_unique<Beyond>(*this), -2);
  for (Node*& layer : layers_) {
    layer = &moving_->make<Node>();
    layer->setAnchor({0, 0});
  }
}

void MapGround::showLand(const std::string& file) {
  if (file == file_) return;
  // Must be taken out before spare_ is filled again below. Going from A to B and back reuses A and
  // leaves B as the spare; a third land pushes the older spare out.
  std::unique_ptr<Node> next = file == spareFile_ ? std::move(spare_) : TiledMap::load(file);
  if (!next) next = std::make_unique<TiledMap>(1, 1);  // a broken file has been reported
  if (land_) spare_ = land_->detach();
  spareFile_ = std::exchange(file_, file);
  land_ = &moving_->add(std::unique_ptr<TiledMap>(static_cast<TiledMap*>(next.release())), -1);

  // From below. Only the small lands of the cross server have all of them.
  static constexpr const char* sheets[] = {"floor1", "floor", "gaodi", "wujian", "hill", "tree", "block"};
  // A missing sheet uses up its number too, so floor1 is at -7 and block at -1 on each land.
  for (int64_t z = -std::ssize(sheets); const char* sheet : sheets) {
    if (TileLayer* layer = land_->layer(sheet)) layer->setZ(z);
    z++;
  }
  if (TileLayer* below = land_->layer("floor1")) below->setVisible(false);
  const auto layer = [this](const char* name) -> TileLayer* {
    TileLayer* found = land_->layer(name);
    // A land without the layer gets an added one, so that floor() and tints() have something to
    // point to.
    return found ? found : &land_->addLayer(name, -1);
  };
  floor_ = layer("floor");
  tints_ = layer("block");
  tints_->setOpacity(150);
}

// ---------------------------------------------------------------- places

Rect MapGround::view() const {
  const Size screen = me::screenSize();
  const Vec2 corner = moving_->fromScreen({});
  return {corner.x, corner.y, screen.width, screen.height};
}

// ---------------------------------------------------------------- moving

void MapGround::moveTo(Vec2 position) {
  const Vec2 by = position - moving_->position();
  moving_->setPosition(position);
  onMove(by);
}

/// The land never leaves the middle of the screen.
bool MapGround::moveBy(Vec2 by) {
  // Pushing the land one way shows what lies the other way: from a centre at x 500, a push of 40
  // leads to 460. A step that would leave the land is refused whole.
  if (!land_->has(land_->tileAt(view().centre() - by))) return false;
  moveTo(moving_->position() + by);
  return true;
}

void MapGround::centreOn(Tile tile) {
  // A travel still running would pull the land away again at its next turn.
  stopTravel();
  const Size screen = me::screenSize();
  moveTo(Vec2{screen.width / 2, screen.height / 2} - pointOf(tile));
}

void MapGround::travelTo(Tile tile, double seconds) {
  stopTravel();
  const Vec2 from = view().centre(), way = pointOf(tile) - from;
  const double begin = engine().now();
  travel_ = engine().timers.every(
      0, -1,
      [this, from, way, begin, seconds](double, bool) {
        // Goes by the clock, not by the number of turns: 0.5 of 2 seconds is a quarter of the way.
        // With zero seconds the first turn arrives.
        const double part = seconds > 0 ? std::min(1.0, (engine().now() - begin) / seconds) : 1;
        const Size screen = me::screenSize();
        moveTo(Vec2{screen.width / 2, screen.height / 2} - (from + way * part));
        if (part < 1) return;
        stopTravel();
        onRest();
      },
      *this);
}

void MapGround::stopTravel() { engine().timers.stop(std::exchange(travel_, {})); }

void MapGround::sizeChanged() {
  if (land_) centreOn(centre());
}

// ---------------------------------------------------------------- fingers

/// A finger that moves no further has tapped.
static constexpr double tapReach = 30;

bool MapGround::scrollsAlong(bool) const { return true; }

void MapGround::dragBegan() {
  stopTravel();
  dragged_ = {};
  hasDragged_ = false;
}

void MapGround::dragMoved(Vec2 by) {
  dragged_ = dragged_ + by;
  // Steps that moveBy() refuses at the edge count as well.
  hasDragged_ |= dragged_.length() > tapReach;
  moveBy(by);
}

void MapGround::dragEnded(Vec2) {
  if (hasDragged_) onRest();
}

void MapGround::touched(const TouchEvent& event) {
  if (event.phase == TouchPhase::began) hasDragged_ = false;
  hasDragged_ |= (event.at - event.start).length() > tapReach;
  // A finger that went 40 points out and came back to 5 is no tap, because hasDragged_ stays set
  // until the next touch or drag begins.
  if (event.phase == TouchPhase::ended && !hasDragged_) onTap(tileAt(event.at));
}
