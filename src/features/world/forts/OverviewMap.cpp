/*
 * Draws the whole world as a small diamond map with lands, forts, marks and thrones, and turns
 * touches into tiles. OverviewScale converts between tiles and points. init() sets the scale and
 * the fixed legend, then hands refresh() to shows(), which removes the signs of the last filling
 * and adds new ones. add() and addName() record what they make in signs_, and that list decides
 * what a refresh removes. Away from home small_ is set, which brings other pictures, sizes and
 * marks.
 */
#include "world/forts/OverviewMap.h"

#include <fmt/format.h>

#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "engine/ui/Image.h"
#include "engine/ui/Shape.h"
#include "kingdom/kingdom.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/kingdom.h"
#include "model/state/forts.h"
#include "model/state/kingdom.h"
#include "world/scene/MapMarks.h"

namespace {

// Names without a number follow the one before: lands is 11, times 12, marks 16 and foundMark 17.
// A new entry in between shifts them.
enum Z : int64_t {
  circles = 2,
  crossMarks = 5,
  names = 7,
  forts = 10,
  lands,  // not below the city and the forts beside which they lie
  times,
  trials = 13,
  chosen = 15,
  marks,
  foundMark
};

constexpr Color ownColour{57, 142, 182}, hostileColour{184, 61, 61};
constexpr int64_t rings = 5;

}  // namespace

// ---------------------------------------------------------------- places

Vec2 OverviewScale::pointOf(Tile tile) const {
  // Tile (0,0) lies at the top, x runs down to the right and y down to the left. The added 1 aims
  // at the middle of the tile. With 100 tiles and a size of 400 by 200, (0,0) is at (200,199) and
  // (99,0) at (398,100).
  const double all = 2 * double(tiles);
  return {size.width * (0.5 + double(tile.x - tile.y) / all),
          size.height * (1 - double(tile.x + tile.y + 1) / all)};
}

bool OverviewScale::covers(Vec2 point) const {
  // The map fills only the diamond inside its rectangle: the middle of an edge gives exactly 0.5
  // and still counts, a corner gives 1 and doesn't.
  return std::abs(point.x / size.width - 0.5) + std::abs(point.y / size.height - 0.5) <= 0.5;
}

Tile OverviewScale::tileAt(Vec2 point) const {
  // The reverse of pointOf. At (398,100) in a map of 400 by 200 with 100 tiles, down is 0.5 and
  // across 0.495, so the sum gives 99.5 and the difference 0.5, which is tile (99,0).
  const double down = 1 - point.y / size.height, across = point.x / size.width - 0.5;
  const auto nearest = [this](double part) {
    // On the lower edges the part reaches 1, which would be one tile too far without the clamp.
    return std::clamp<int64_t>(int64_t(std::floor(part * double(tiles))), 0, tiles - 1);
  };
  return {nearest(down + across), nearest(down - across)};
}

std::string ringName(int64_t ring) {
  constexpr TextId names[rings] = {"innerRing"_text, "secondRing"_text, "thirdRing"_text, "fourthRing"_text,
                                   "outerRing"_text};
  // Rings count from 1; another number gives an empty name.
  return ring >= 1 && ring <= rings ? names[ring - 1] : "";
}

// ---------------------------------------------------------------- what stands there

void OverviewMap::init() {
  small_ = journey().isAway();
  // Both small_ and scale_ have to be set before showLegend(), which reads them.
  scale_ = {map_.size(), me::getMapSize()};
  widget<Image>("map_bg").setPicture(!small_                          ? "overview_world.png"
                                     : journey().isAt(CROSS_ACT_FLAG) ? "overview_flags.png"
                                                                      : "overview_battle.png");
  map_.setTouchable(true);
  map_.onTouch(own([this](const TouchEvent& touch) { touched(touch); }));
  showLegend();
  // showLegend() makes its ring names with addName(), which records them in signs_. Without this
  // the first refresh would remove them, while the legend button still points to them.
  signs_.clear();  // it stays
  shows([this] { refresh(); });
}

void OverviewMap::refresh() {
  for (const Weak<Node>& sign : std::exchange(signs_, {})) sign->remove();
  // marks_ holds plain pointers to signs that have just been removed, so it is emptied along with
  // them.
  marks_.clear();
  addLands();
  addForts();
  addAllianceMarks();
  // The marks are new nodes of normal size, so the one that was pointed out has to be enlarged
  // again.
  pointOut(found_);
  if (small_) addCrossMarks();
  if (!small_ && fortState().show_throne_flag) {
    auto& throne = add("wangzuo_tubiao_wangzuo_xiao.png", THRONE_TILE, chosen, 40);
    throne.setTouchable(true);
    throne.onClick([] { jumpToWorldPosWithText(THRONE_TILE, "askGoToThrone"_text); });
  }
  add("waicheng_tubiao_zhucheng.png", {user().x, user().y}, crossMarks, 34);
}

Image& OverviewMap::add(const char* picture, Tile tile, int64_t z, double size) {
  auto& sign = map_.add(std::make_unique<Image>(picture), z);
  // Recorded so that the next refresh removes it.
  signs_.emplace_back(sign);
  sign.setSize({size, size});
  sign.setFits(true);
  sign.setPosition(scale_.pointOf(tile));
  return sign;
}

Text& OverviewMap::addName(const std::string& text, Tile tile, Vec2 offset, Color color) {
  auto& name =
      map_.add(std::make_unique<Text>(text, TextStyle{.size = 15, .bold = true, .outline = 1.5}), names);
  signs_.emplace_back(name);
  name.setColor(color);
  name.setPosition(scale_.pointOf(tile) + offset);
  return name;
}

/// The player's own and those of his alliance.
void OverviewMap::addLands() {
  auto& shape = map_.add(std::make_unique<Shape>(), lands);
  signs_.emplace_back(shape);
  // Half the width of a tile, but at least 3 so that a land stays visible: 400 wide with 100 tiles
  // would give 2 and becomes 3. The diamond is half as high as it is wide.
  const double half = std::max(scale_.size.width / double(scale_.tiles) / 2, 3.0);
  const auto draw = [&](const Value& points, Color color) {
    for (const Value& point : points.items()) {
      const Vec2 at = scale_.pointOf({point[0].toInt(), point[1].toInt()});
      shape.addPolygon(
          {at - Vec2{half, 0}, at + Vec2{0, half / 2}, at + Vec2{half, 0}, at - Vec2{0, half / 2}}, color);
    }
  };
  draw(fortState().allianceplot, {53, 121, 255});
  draw(fortState().plotData, {255, 226, 80});
}

void OverviewMap::addForts() {
  for (const auto& [id, fort] : worldMapData().fortDatas) addFort(*fort);
}

void OverviewMap::addFort(const fortData& fort) {
  const Tile tile = fort.getFortPoint();
  // There may be no state for a fort, so the uses below check for it first.
  const auto state = fortState().fortWorldData[fort.id];
  const bool isHeld = state && state->vType != 0, isOwn = isHeld && state->mine == 1;
  // An own fort that is being given up has its own picture and a countdown below it.
  const bool isLeft = isOwn && state->giveup.left() > 0;
  const char* picture = isLeft                       ? "yaosai_tubian_fangqi.png"
                        : isOwn                      ? "yaosai_tubian_lianmeng_xiao.png"
                        : isHeld && state->mine == 0 ? "yaosai_tubian_dieren_xiao.png"
                                                     : "yaosai_tubian_weizhan_xiao.png";
  // On the home map the size tells who holds the fort: 20 for an own one, 13 for one held by
  // others and 8 for a free one.
  add(picture, tile, forts, small_ ? 34 : isOwn ? 20 : isHeld ? 13 : 8);
  if (isLeft) {
    Text& time = addName("", tile, {0, -15}, COLOR_RED);
    time.setZ(times);
    countDown(time, state->giveup);
  }
  // The live state goes before the value that comes with the fort.
  if ((state ? state->start : fort.start) == 1)
    add("shenjiang_kaiqi.png", tile, trials, 24).setY(scale_.pointOf(tile).y + 12);
  // What follows, the flag and the name, is only for the map of CROSS_ACT_FLAG.
  if (!small_ || !journey().isAt(CROSS_ACT_FLAG) || !state) return;
  if (state->duoqiIcon) {
    auto& flag =
        add(fmt::format("waicheng_yaosai_duoqi_s{}.png", state->duoqiIcon.toText()).c_str(), tile, forts, 60);
    flag.setY(scale_.pointOf(tile).y + 26);
  }
  addName(state->name, tile, {0, -24},
          state->mine == 1   ? ownColour
          : state->mine == 0 ? hostileColour
                             : COLOR_WHITE);
}

void OverviewMap::addAllianceMarks() {
  // The marks belong to the world map, so there are none to show while it doesn't exist.
  if (!worldMap()) return;
  for (const auto& [id, mark] : worldMap()->part<MapMarks>().ofAlliance()) {
    auto& sign =
        add(fmt::format("alliance_map_mark_{}.png", std::clamp<int64_t>(mark.type, 0, 3) + 1).c_str(),
            mark.tile, marks, 30);
    sign.setTouchable(true);
    sign.onClick([tile = mark.tile] { openAllianceMark(tile); });
    // The pointer is good only until the next refresh, which removes the sign.
    marks_[id] = &sign;
  }
}

void OverviewMap::addCrossMarks() {
  for (const Value& throne : user().throne_plot.items()) {
    const Tile tile = me::tileOf(throne);
    add("wangzuo_tubiao_wangzuo_xiao.png", tile, forts, 46);
    addName(textOrTid(throne["name"]), tile, {0, -30},
            throne["my"].toInt() == 1 ? Color{248, 230, 108} : Color{249, 238, 210});
  }
  for (const auto& [key, mark] : kingdomState().markKingPos) {
    const Tile tile{mark->x, mark->y};
    auto& sign = add(mark->mine ? "map_tag1.png" : "map_tag2.png", tile, crossMarks, 34);
    sign.setTouchable(true);
    sign.onClick([tile] { openKingMark(tile); });
  }
  for (const Value& battle : fortState().battleList.items()) {
    const Tile tile = me::tileOf(battle);
    const int64_t kind = battle["num"].toInt();
    auto& sign = add("map_battle.png", tile, crossMarks + 1, 38);
    sign.setTouchable(true);
    sign.onClick([tile, kind] {
      // Kind 2 is a fort and 3 a throne; other numbers count as land.
      TextId name = kind == 2   ? "battleForFort"_text
                    : kind == 3 ? "battleForThrone"_text
                                : "battleForLand"_text;
      jumpToWorldPosWithText(tile, formatText("askGoTo"_text, name));
    });
  }
}

// ---------------------------------------------------------------- the player

void OverviewMap::choose(Tile tile) {
  // The pin is part of the layout and not in signs_, so it outlives a refresh.
  Node& pin = widget("fort_current");
  pin.setZ(chosen);
  pin.setVisible(true);
  pin.setPosition(scale_.pointOf(tile));
}

void OverviewMap::pointOut(std::optional<Tile> mark) {
  // Kept for refresh(), which calls this again with it. Without a mark, all signs return to their
  // normal size and layer.
  found_ = mark;
  for (const auto& [id, sign] : marks_) {
    const bool isIt = mark && id == me::tileToFortId(*mark);
    sign->setScale(isIt ? 1.5 : 1);
    sign->setZ(isIt ? foundMark : marks);
  }
}

/// While the finger moves, the place is above it, where it can be seen.
void OverviewMap::touched(const TouchEvent& touch) {
  constexpr double drag = 10, above = 40;
  // Beyond 10 from where it began, a touch is a drag and picks with each move; its end picks
  // nothing. A shorter touch picks once when it ends, at the point where it started.
  const bool isDrag = (touch.at - touch.start).length() > drag;
  if (touch.phase != (isDrag ? TouchPhase::moved : TouchPhase::ended)) return;
  const Vec2 point = map_.fromScreen(isDrag ? touch.at + Vec2{0, above} : touch.start);
  if (scale_.covers(point)) onPick(scale_.tileAt(point));
}

/// What the signs mean, and the rings of forts around the throne.
void OverviewMap::showLegend() {
  widget("Button_press").setVisible(!small_);
  Node& legend = widget("Node_map_infor");
  legend.setVisible(false);
  auto& shape = map_.add(std::make_unique<Shape>(), circles);
  shape.setVisible(false);
  std::vector<Node*> shown{&legend, &shape};
  for (int64_t ring = 1; ring <= rings; ring++) {
    // Integer steps towards the edge: with 1000 tiles the rings lie 100, 200, 300, 400 and 500
    // tiles from the throne. The x of the throne serves for both axes, so it has to lie on the
    // diagonal of the map.
    const int64_t away = scale_.tiles / 2 * ring / rings, low = THRONE_TILE.x - away,
                  high = THRONE_TILE.x + away;
    const Vec2 top = scale_.pointOf({low, low}), right = scale_.pointOf({high, low}),
               bottom = scale_.pointOf({high, high}), left = scale_.pointOf({low, high});
    // The first corner comes again at the end to close the ring.
    shape.addLine({top, right, bottom, left, top}, 2, {255, 240, 190, 170});
    Text& name = addName(ringName(ring), {high, high}, {0, 16}, COLOR_GOLD);
    name.setZ(trials);
    name.setVisible(false);
    shown.push_back(&name);
  }
  onClick("Button_press", [shown] {
    // The parts start hidden and are flipped together, so they stay in step. They are held by
    // plain pointers and must live as long as the button.
    for (Node* part : shown) part->setVisible(!part->visible());
  });
}
