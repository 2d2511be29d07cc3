/*
 * Mirrors the known marches as lines, walking armies and target flags on the map. Messages lead to
 * follow(), which compares lines_ with worldMapData(), drops what ended or changed its way, adds
 * what is new and then sets the flags. Every frame place() moves the armies by the clock, and
 * creates or removes their nodes as they enter or leave the view. Every second overdue marches are
 * counted, and the server is asked about them. The ways themselves are drawn by one node that
 * reads lines_ and plan_.
 */
#include "world/march/MarchLines.h"

#include <set>

#include "common/Client.h"
#include "common/request.h"
#include "engine/anim/AnimNode.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/map.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/march/marchKinds.h"
#include "world/march/MarchOperationNode.h"
#include "world/march/march.h"
#include "world/march/troopMartix.h"

/// Draws all ways at once, as far as they are in view.
class MarchLines::Ways final : public Node {
 public:
  explicit Ways(const MarchLines& lines) : lines_(lines) {}

 private:
  void draw(Canvas& canvas) override {
    for (const auto& [id, line] : lines_.lines_)
      if (line.isShown())
        drawWay(canvas, line.way, line.march->occ, marchKind(line.march->m_Status).way == MarchKind::gathers);
    // The plan is drawn like a way of the player's own, with creeping arrows.
    drawWay(canvas, lines_.plan_, 1, true);
  }

  /// Arrows along the way; those of a plan creep forward.
  void drawWay(Canvas& canvas, std::span<const Vec2> way, int64_t whose, bool planned) const {
    constexpr double gap = 54;
    const Affine toScreen = canvas.state.transform;
    // The clip is brought back into map coordinates, where the way's points are, so that arrows
    // out of view can be skipped.
    const Rect view = toScreen.inverse().bounds(canvas.clip());
    const Canvas::State before = canvas.state;
    const Picture& arrow = *(whose == 1 ? own_ : whose == 0 ? allied_ : others_);
    // The offset grows by 50 a second and wraps at the gap, where the pattern looks the same
    // again, so no jump is seen.
    double from = planned ? std::fmod(engine().now() * 50, gap) : 0;
    for (size_t leg = 0; leg + 1 < way.size(); leg++) {
      const Vec2 along = way[leg + 1] - way[leg];
      const double length = along.length();
      if (length <= 0) continue;
      const auto [first, last] = seen(way[leg], along, view);
      const Vec2 step = along * (1 / length);
      // Starts at the first arrow in view without leaving the pattern: with from at 10 and the
      // view beginning at 200, four gaps are skipped and the first arrow is at 226.
      for (double at = from + std::ceil(std::max(first * length - from, 0.0) / gap) * gap;
           at < std::min(last, 1.0) * length; at += gap) {
        const Vec2 place = way[leg] + step * at;
        // The unit step serves as the rotation, so the arrow points along the leg, and place moves
        // it there.
        canvas.state.transform = toScreen * Affine{step.x, step.y, -step.y, step.x, place.x, place.y};
        canvas.picture(arrow,
                       {-arrow.size.width / 2, -arrow.size.height / 2, arrow.size.width, arrow.size.height});
      }
      from = gap - std::fmod(length - from, gap);
    }
    canvas.state = before;
  }

  /// The part of a line within the view, as fractions; nothing if the second is smaller.
  static std::pair<double, double> seen(Vec2 start, Vec2 along, const Rect& view) {
    // Each axis narrows the range in turn. A line from x = 0 to 100 in a view from 20 to 60 keeps
    // 0.2 to 0.6; minmax makes this work for lines that run backwards too. A line parallel to an
    // axis can't be divided by its zero length there: it is either inside or wholly out, marked by
    // -1.
    double first = 0, last = 1;
    const auto cut = [&](double at, double by, double low, double high) {
      if (by == 0) return at < low || at > high ? void(last = -1) : void();
      const auto [in, out] = std::minmax({(low - at) / by, (high - at) / by});
      first = std::max(first, in);
      last = std::min(last, out);
    };
    cut(start.x, along.x, view.x, view.right());
    cut(start.y, along.y, view.y, view.top());
    return {first, last};
  }

  const MarchLines& lines_;
  const PicturePtr own_ = engine().pictures.get("troop_path_bright.png"),
                   allied_ = engine().pictures.get("troop_path_blue.png"),
                   others_ = engine().pictures.get("troop_path_red.png");
};

void MarchLines::init() {
  map().ground().layer(MapLayer::paths).add(std::make_unique<Ways>(*this));
  onBuild(hudStep, "march lines", [this] { follow(); });
  onScene(MsgType::WORLD_ARMY_DP, [this](const Value& c) {
    for (const Value& entry : c["list"].items()) {
      const int64_t status = entry["status"].toInt();
      const MarchKind::Way way = marchKind(status).way;
      const bool stands = way == MarchKind::stays || way == MarchKind::waits;
      // Only the player's own new marches on their way out sound. This has to be asked before
      // follow(), which adds them to lines_ and would make them look known.
      if (entry["uid"].toInt() == user().uid && status != TROOP_STATE_RETURN && !stands &&
          !lines_.contains(entry["id"].toInt()))
        client().sounds.playEffect(soundFiles::MUSIC_EFFECT_GO_TO_BATTLE);
    }
    follow();
  });
  onScene({MsgType::WORLD_ARMY_DP_UPDATE, MsgType::WORLD_MAP_ARMY_REMOVE_TABLE, MsgType::WORLD_BATTLE_INFO},
          [this] { follow(); });
  onScene(MsgType::WORLD_ARMY_INFO, openArmyInfo);
  onScene(MsgType::WORLD_MAP_ARMY_STATE, [this](const Value& c) {
    constexpr int64_t ended = 0;
    if (lines_.contains(c["id"].toInt()) && c["rm"].toInt() == ended) forgetMarch(c["id"].toInt());
    follow();
  });
}

/// Which marches there are now, and which of them are drawn.
void MarchLines::follow() {
  std::erase_if(lines_, [](auto& entry) {
    auto& [id, line] = entry;
    const auto now = worldMapData().troopData[id];
    if (now && isSameWay(*now, *line.march)) return false;
    // The army's node lives in a map layer, not in the line, so erasing the line alone would leave
    // it on the map.
    if (line.army) line.army->node().remove();
    return true;
  });
  int64_t others =
      std::ranges::count_if(lines_, [](const auto& entry) { return entry.second.march->uid != user().uid; });
  constexpr int64_t moreOnTheWayOut = 50;
  for (const auto& [id, march] : worldMapData().troopData) {
    const MarchKind::Way way = marchKind(march->m_Status).way;
    if (way == MarchKind::stays || way == MarchKind::waits || lines_.contains(id)) continue;
    const bool own = march->uid == user().uid;
    // The limit holds for other players' marches only, and returning ones reach it sooner: with
    // maxMarchLines at 20, a returning march is left out once 20 others are shown, one going out
    // only at 70.
    const int64_t most = user().maxMarchLines + (march->m_Status == TROOP_STATE_RETURN ? 0 : moreOnTheWayOut);
    if (!own && others >= most) continue;
    const std::vector<Tile> tiles = wayOf(*march);
    // A way that leaves the current land even by one tile isn't drawn.
    if (!std::ranges::all_of(tiles, [this](Tile tile) { return map().ground().land().has(tile); })) continue;
    constexpr double delay = 1.2;
    Line& line = lines_[id] = {.march = march, .shownAt = engine().now() + (march->delay > 0 ? delay : 0)};
    others += !own;
    for (const Tile tile : tiles) line.way.push_back(map().ground().pointOf(tile));
  }
  setFlags();
  // The menu of a staying army goes away once its march is gone or no longer goes the same way.
  if (!options_) return;
  const auto now = worldMapData().troopData[optionsOf_->m_TroopId];
  if (!now || !isSameWay(*now, *optionsOf_)) options_->remove();
}

void MarchLines::clear() {
  if (options_) options_->remove();
  for (auto& [id, line] : lines_)
    if (line.army) line.army->node().remove();
  // With lines_ empty, setFlags() finds no targets and takes the flags away as well.
  lines_.clear();
  plan_.clear();
  setFlags();
}

/// One flag for each tile that armies march to.
void MarchLines::setFlags() {
  // The set joins armies with the same target into one flag. Returning armies get none.
  std::set<int64_t> targets;
  for (const auto& [id, line] : lines_)
    if (line.march->m_Status != TROOP_STATE_RETURN && marchKind(line.march->m_Status).way == MarchKind::walks)
      targets.insert(me::tileToKey(line.march->m_TagPoint));
  std::erase_if(flags_, [&](auto& entry) {
    if (targets.contains(entry.first)) return false;
    if (entry.second) entry.second->remove();
    return true;
  });
  for (const int64_t key : targets) {
    if (flags_.contains(key)) continue;
    auto& flag = map().ground().layer(MapLayer::troops).make<AnimNode>("ui_anim_zhanlingqizhi_01");
    flag.setPosition(map().ground().pointOf(me::keyToTile(key)) - Vec2{0, 20});
    flag.setScale(0.8);
    flag.play("down", false);
    // The flag drops in once and then idles in a loop.
    flag.onEnd([&flag] { flag.play("idle2", true); });
    flags_[key] = flag;
  }
}

void MarchLines::onFrame(double) {
  for (auto& [id, line] : lines_) place(line);
}

/// Where the clock says, if the player looks there.
void MarchLines::place(Line& line) {
  constexpr double reach = 160;  // of what belongs to an army
  const bool walks = line.isShown() && marchKind(line.march->m_Status).way == MarchKind::walks;
  const WayPoint now = alongWay(line.way, progressOf(*line.march));
  const Rect view = map().ground().view();
  // The margin keeps an army until its whole picture has left the view, since only its centre is
  // tested.
  const bool seen = now.at.x > view.x - reach && now.at.x < view.right() + reach &&
                    now.at.y > view.y - reach && now.at.y < view.top() + reach;
  if (!walks || !seen) {
    if (line.army) line.army->node().remove();
    return;
  }
  if (!line.army) {
    Node& army = map().ground().layer(MapLayer::troops).add(engine().layouts.load("troopMartix"));
    line.army = viewOn<troopMartix>(army, line.march);
  }
  line.army->node().setPosition(now.at);
  // leg must have an end point after it, so a drawn way needs at least two points.
  line.army->turn(line.way[now.leg], line.way[now.leg + 1]);
}

void MarchLines::onSecond() {
  constexpr int patience = 2;
  for (auto& [id, line] : lines_)
    if (line.march->countdown.left() > 0)
      line.overdue = 0;
    else if (++line.overdue == patience)
      sendCommand(build::WORLD_MAP_ARMY_STATE(id));
}

void MarchLines::plan(std::vector<Tile> way) {
  // An empty way simply removes the plan.
  plan_.clear();
  for (const Tile tile : way) plan_.push_back(map().ground().pointOf(tile));
}

void MarchLines::visit(std::shared_ptr<const worldTroopData> march) {
  const MarchKind& kind = marchKind(march->m_Status);
  if (const auto line = lines_.find(march->m_TroopId); line != lines_.end() && kind.way == MarchKind::walks) {
    map().jumpTo(map().ground().land().tileAt(alongWay(line->second.way, progressOf(*march)).at));
    // The army may have been out of view until the jump and so have no node yet. Placing it now,
    // not on the next frame, makes it there for its menu.
    place(line->second);
    if (line->second.army) line->second.army->showMarchOpt();
    return;
  }
  const Tile place = placeOf(*march);
  if (!map().jumpTo(place) || kind.way != MarchKind::stays) return;
  auto options = makeView<MarchOperationNode>();
  options->setData(march);
  options->node().setPosition(map().ground().pointOf(place));
  options_ =
      map().ground().layer(MapLayer::labels).add(options.release(), std::numeric_limits<int64_t>::max());
  // Kept so that follow() can tell whether the menu still fits the march.
  optionsOf_ = march;
}
