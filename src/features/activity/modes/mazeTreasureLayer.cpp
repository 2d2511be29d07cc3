/*
 * Runs the board of a maze floor, where tiles are uncovered, the guardian is fought and the way on
 * opens. Taps only send requests; the handlers set in listen put the answers into floor_ and
 * finds_, and showTiles then draws the whole board from these two. What a tile shows and does is
 * decided in lookOf, so picture and tap change together. Items that came in by themselves wait in
 * gains_ until gain shows them together with the next reward.
 */
#include <fmt/format.h>

#include <map>

#include "activity/activity.h"
#include "activity/modes/maze.h"
#include "common/blocks/countdown.h"
#include "common/blocks/itemTips.h"
#include "common/blocks/rewards.h"
#include "common/blocks/rulesView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/effects.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/mail.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "tables/goods.h"
#include "world/world.h"

namespace {

// Six columns and 30 tiles make five rows.
constexpr int columns = 6, tiles = 30;

/// A floor of the maze: what lies below its tiles is uncovered one by one, until its guardian gives the way
/// free.
class mazeTreasureLayer final : public View {
 public:
  using View::View;

 private:
  // What a tile shows and what a tap on it does. The defaults describe a bare tile: no picture, no
  // glow, no action.
  struct Look {
    std::string picture = "";
    bool glows = false;
    Callback<void()> tap = {};
  };
  void init() override;
  void listen();
  void setFloor(const Value& floor);
  void showHead();
  void showPool(const Value& c);
  void showCounts();
  void showTiles();
  Look lookOf(int tile);
  Look lookOfFind(int64_t huntId);

  void dig(int tile);
  void opened(const Value& c);
  void fight(int64_t huntId);
  void fought(const Value& c);
  void gain(const Value& items);
  int64_t level() const { return floor_["curLevel"].toInt(); }

  Value floor_;                   // the content of MSG_MAZE_INIT, with what has changed since
  // The key is the tile number, counted from 1. A tile missing here is still covered, as long as
  // the floor has no exit yet.
  std::map<int, int64_t> finds_;  // MAZE_HUNT rows of the open tiles
  Deadline end_;
  Value gains_ = Value::list();  // came in by themselves, and are shown with the next ones
  std::vector<Node*> tiles_;
};

void mazeTreasureLayer::init() {
  closeOn({"btn_close"});
  for (int i = 0; i < tiles; ++i) {
    Node& tile = widget("Panel_1").add(cloneOf("item"));
    const double width = tile.size().width + 8, height = tile.size().height + 6;
    // Tiles are placed by their centres, row by row from the top, while y grows upwards. For i = 7
    // the column and the row are both 1, so the centre lies 1.5 widths from the left and 1.5
    // heights below the top edge. The division of i is a whole-number one and must stay so.
    tile.setPosition(
        {(i % columns + 0.5) * width, widget("Panel_1").size().height - (i / columns + 0.5) * height});
    // Tiles count from 1 in the messages, but from 0 in tiles_.
    tile.tag = i + 1;
    tiles_.push_back(&tile);
  }
  widget<Image>("normal_icon").setPicture(itemIcon(ITEM_MAZE_MAP));
  widget<Image>("senior_icon").setPicture(itemIcon(ITEM_SENIOR_MAZE_MAP));
  // The list inside floor_ is handed over, so boxes taken in that window count as taken when it is
  // opened again.
  onClick("btn_box", [this] { openFloorBoxes(floor_["levelReward"]); });
  onClick("btn_tili", openStaminaItems);
  for (const char* button : {"btn_normal", "btn_senior"}) onClick(button, openMazeMaps);
  onClick("Button_report", [] { openMailOf(MAZEBOSS); });
  onClick("btn_rule", [] { showRules("rulesOfMaze"_text); });
  // The way back asks for the floor below, whereas the door in lookOf asks for the present one.
  onClick("btn_swap_last", [this] { openFloorChoice(level() - 1, level()); });
  // The handlers are in place before the floor is requested, because the request carries none of
  // its own and its answer arrives through listen.
  listen();
  shows(build::MSG_MAZE_INIT());
  shows([this] { showCounts(); });
}

void mazeTreasureLayer::listen() {
  using enum MsgType;
  onMessage(MSG_MAZE_INIT, [this](const Value& c) { setFloor(c); });
  onMessage(MSG_MAZE_PLAY, [this](const Value& c) { opened(c); });
  onMessage(MAZE_FIGHT_RESULT, [this](const Value& c) { fought(c); });
  onMessage(MAZE_AUTO_USE_ITEM, [this](const Value& c) {
    // Only collected here; no popup opens until the next call of gain.
    for (const Value& item : c["items"].items()) gains_.push(item);
  });
  onMessage(MAZE_SWAP_FLOOR, [this](const Value& c) {
    // The exit is stored before the tiles are drawn, since it turns the board into bare tiles with
    // a single door.
    floor_.take(c, {"exitIndex"});
    showTiles();
    gain(c["allNotAutoUseItem"]);
  });
  onMessage(MAZE_SWAP_LAST_FLOOR, [this](const Value& c) { gain(c["allNotAutoUseItem"]); });
  onMessage(MAZE_PLAYER_WIN_MSG, [this](const Value& c) {
    showPool(c);
    // The news of a win updates the pool in any case, but the window opens only if an amount above
    // 0 was won.
    if (c["num"].toInt() > 0) openPoolWin(c);
  });
}

void mazeTreasureLayer::setFloor(const Value& floor) {
  // A copy, because later answers and a won fight write into floor_.
  floor_ = floor.copy();
  // A floor that is not open gets an empty deadline instead of its time.
  end_ = floor["isOpen"].toBool() ? Deadline(floor["time"]) : Deadline();
  // Finds of the former floor would otherwise lie open on the new one. The map is filled again
  // before showTiles reads it.
  finds_.clear();
  for (const Value& find : floor["drawList"].items()) finds_[int(find[0].toInt())] = find[1].toInt();
  showHead();
  showPool(floor);
  showTiles();
}

/// All of an item together; the rarest first, as their ids go.
void mazeTreasureLayer::gain(const Value& items) {
  std::map<int64_t, int64_t, std::greater<>> counts;
  // The exchange empties gains_ while reading it, so nothing is shown twice. With 2 of item 5
  // waiting and 3 of item 5 plus 1 of item 9 arriving, the popup lists 1 of item 9, then 5 of item
  // 5.
  for (const Value& list : {std::exchange(gains_, Value::list()), items})
    for (const Value& item : list.items()) counts[item[0].toInt()] += item[1].toInt();
  Value all = Value::list();
  for (const auto& [id, count] : counts) all.push(Value::list({id, count}));
  showRewardPopup(rewardList({all}));
}

// ---------------------------------------------------------------- beside the board

void mazeTreasureLayer::showHead() {
  // There is no way back from the first floor, nor from one whose guardian is beaten.
  widget("btn_swap_last").setVisible(level() >= 2 && !floor_["winBoss"].toBool());
  setText("title", formatPercent("treasureMazeFloor"_text, level()));
  setText("text_progress", fmt::format("{}/{}", level(), floor_["nextLevelRewardId"].toInt()));
  countDown(widget<Text>("txt_time"), end_,
            {.text = me::formatActTimeLeft, .onEnd = own([this] { setText("txt_time", "ended"_text); })});
}

/// Of a win, what was not told is not known.
void mazeTreasureLayer::showPool(const Value& c) {
  const std::string gem = itemIcon(c["poolType"].toInt());
  const auto amount = [](const Value& n) { return "x" + me::formatThousands(n.toNumber()); };
  widget<Image>("img_diamond_1").setPicture(gem);
  widget<Image>("img_diamond_2").setPicture(gem);
  // A message without the pool leaves the amount shown before, while the winner's fields are
  // hidden below if they are absent.
  if (c.has("pool")) setText("Text_c_1", amount(c["pool"]));
  setText("Text_c_2", amount(c["winnerNum"]));
  setText("Text_c_3", c["winnerName"].toText());
  setText("Text_c_4", me::formatDateTime(c["winTime"].toNumber()));
  widget("winner").setVisible(c.has("winnerName"));
  widget("win").setVisible(c.has("winnerNum"));
  widget("Text_c_4").setVisible(c.has("winTime"));
}

void mazeTreasureLayer::showCounts() {
  const auto show = [this](const char* text, int64_t count) { setText(text, me::formatThousands(count)); };
  show("tili_num", user().currentPower);
  show("normal_num", getItemCount(ITEM_MAZE_MAP));
  show("senior_num", getItemCount(ITEM_SENIOR_MAZE_MAP));
}

// ---------------------------------------------------------------- the board

void mazeTreasureLayer::showTiles() {
  const auto hints = floor_["forecast"].items();
  for (int tile = 1; tile <= tiles; ++tile) {
    Node& node = *tiles_[size_t(tile - 1)];
    const Look look = lookOf(tile);
    auto& icon = widgetBelow<Image>(node, "Goods_Icon");
    icon.setVisible(!look.picture.empty());
    if (!look.picture.empty()) icon.setPicture(look.picture);
    widgetBelow<Node>(node, "light").setVisible(look.glows);
    // Once there is an exit no tile is covered any more, even those that were never opened.
    const bool isCovered = !floor_["exitIndex"].toInt() && !finds_.contains(tile);
    widgetBelow<Node>(node, "cover").setVisible(isCovered);
    // A hint marks a tile only while it is covered; opening the tile removes the mark.
    widgetBelow<Node>(node, "img_tips")
        .setVisible(isCovered &&
                    std::ranges::count(hints, tile, [](const Value& hint) { return hint[0].toInt(); }) > 0);
    node.setTouchable(true);
    // Set on each drawing, so that a tile loses its old action when its state changes, for
    // instance from digging to showing an item.
    node.onClick(own(look.tap));
  }
}

/// Once the floor is done, only its exit is left.
mazeTreasureLayer::Look mazeTreasureLayer::lookOf(int tile) {
  // The level is read when the door is tapped, not when it is drawn.
  const Look door{"maze_door.png", true, [this] { openFloorChoice(level(), level()); }};
  // The order of these checks matters. An exit overrides all else; then come covered tiles, which
  // can be dug; then a beaten guardian, whose tile becomes the door; what is left shows its find.
  if (const int64_t exit = floor_["exitIndex"].toInt()) return exit == tile ? door : Look();
  const auto find = finds_.find(tile);
  if (find == finds_.end()) return {"", false, [this, tile] { dig(tile); }};
  const int64_t type = cfgStore().row(CfgType::MAZE_HUNT, find->second)["typeId"].toInt();
  constexpr int64_t boss = 3;
  if (floor_["winBoss"].toBool() && cfgStore().row(CfgType::MAZE_TYPE, type)["type"].toInt() == boss)
    return door;
  return lookOfFind(find->second);
}

mazeTreasureLayer::Look mazeTreasureLayer::lookOfFind(int64_t huntId) {
  enum Find : int64_t { item = 1, resource, boss, rare };
  // Two steps: the hunt row names a type, and the type row holds kind and icon.
  const Value& row = cfgStore().row(CfgType::MAZE_TYPE, cfgStore().row(CfgType::MAZE_HUNT, huntId)["typeId"]);
  const int64_t type = row["type"].toInt(), icon = row["icon"].toInt();
  // An open tile without an icon stays empty and does nothing.
  if (!icon) return {};
  // Kinds 3 and 4 glow. Of the four kinds, only the rare one has no tap: items and resources show
  // a tip, and the guardian starts the fight.
  Look look{itemIcon(icon), type == boss || type == rare};
  if (type == item || type == resource) look.tap = [icon] { showItemTip(icon); };
  if (type == boss) look.tap = [this, huntId] { fight(huntId); };
  return look;
}

static void playOnce(Node& tile, std::string_view anim, Callback<void()> done = {}) {
  auto& effect = tile.make<AnimNode>(anim);
  // The effect removes itself at its end and only then calls done, so what follows is drawn
  // without it.
  effect.setPins({});
  effect.play("", false);
  effect.onEnd([&effect, done] {
    effect.remove();
    done();
  });
}

void mazeTreasureLayer::dig(int tile) {
  Node& node = *tiles_[size_t(tile - 1)];
  playOnce(node, "sparkle");
  // The tile stays covered until the answer reaches opened; here only the sparkle plays.
  request(build::MSG_MAZE_PLAY(tile), {}, {.button = node});
}

void mazeTreasureLayer::opened(const Value& c) {
  floor_.take(c, {"forecast"});
  for (const Value& find : c["list"].items()) {
    const int tile = int(find[0].toInt());
    // Stored for any number, but the animation checks the range first, as it indexes into tiles_.
    finds_[tile] = find[1].toInt();
    // A single find already had its sparkle in dig; with several, each opened tile shows one.
    if (c["list"].size() > 1 && tile >= 1 && tile <= tiles) playOnce(*tiles_[size_t(tile - 1)], "sparkle");
  }
  // Drawn before the popup, so the open tiles lie ready beneath it.
  showTiles();
  gain(c["boxNotAutoUseItem"]);
}

void mazeTreasureLayer::fight(int64_t huntId) {
  // Opens the choice of troops with the hunt row of the guardian; the outcome comes back later
  // through fought.
  openExpedition({.status = TROOP_STATE_MAZE_HUNT,
                  .ori = {1, 1},
                  .tag = {1, 1},
                  .soldiers = soldierState().soldierData,
                  .mazeHuntId = huntId});
}

/// The smoke clears first.
void mazeTreasureLayer::fought(const Value& c) {
  const int64_t tile = c["index"].toInt();
  // A result without a valid tile is dropped whole, since there is no place for the smoke.
  if (tile < 1 || tile > tiles) return;
  // The answer is captured by value, because the callback runs only when the animation has ended,
  // long after this handler has returned.
  playOnce(*tiles_[size_t(tile - 1)], "ui_anim_zhandouyanwu", own([this, c] {
    if (!c["isWin"].toBool()) return showTip("guardianHasWon"_text);
    // Set before drawing: showHead then hides the way back, and lookOf turns the guardian's tile
    // into the door. After a defeat nothing is changed, so the guardian can be tapped again.
    floor_.set("winBoss", true);
    showHead();
    showTiles();
    gain(c["bossNotAutoUseItem"]);
  }));
}

}  // namespace

void openMaze() { winMgr::openOnce<mazeTreasureLayer>(); }
