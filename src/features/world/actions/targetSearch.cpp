/*
 * Lets the player pick a kind of target and lists up to three that the server finds near the
 * current place on the map; a tap on one leads there. setPage() asks which kinds are on offer,
 * setTypes() fills the grid and picks the first target, and select() shows it and calls search().
 * Answers come back as messages to showFound(), not to the request itself. A timer repeats the
 * search when the map has been moved. The level last searched for is kept in the client's store,
 * apart for each target.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/Ways.h"
#include "common/blocks/AmountPicker.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/state/map.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "shell/shell.h"
#include "world/actions/actions.h"
#include "world/scene/WorldMapView.h"
#include "world/world.h"

namespace {

/// What can be looked for. The server has numbers of its own for it.
struct Target {
  // `id` is the client's number, used for pictures, the store and the selection; `serverNo` goes
  // out with the search and comes back as the answer's type. A maxLv of 1 means there is no level
  // to choose.
  int64_t id, maxLv, serverNo;
  TextId name;
};
constexpr int64_t runeGuards = 4, mapEvents = 10;
// Pages count from 1 along this table, so its order decides what openTargetSearch() starts with:
// page 2 is runeGuards.
constexpr Target always[] = {
    // in the order of SearchPage
    {2, 1, -2, "barbarians"_text},
    {runeGuards, 30, 4, "runeGuardians"_text},
    {mapEvents, 10, -8, "mapEvents"_text},
    {5, 1, -3, "food"_text},
    {6, 1, -5, "wood"_text},
    {7, 1, -6, "stone"_text},
    {8, 1, -7, "gold"_text},
    {9, 1, -4, "treasures"_text},
};
/// These only while the server says so.
constexpr Target atTimes[] = {
    {100, 1, 1, "legions"_text}, {101, 1, 8, "beasts"_text}, {1, 1, 0, "monsters"_text}};

// A row of the result, its texts already formatted; the tile is kept for the jump.
struct Found {
  Tile tile;
  std::string name, army, distance;
};

class find_rune_boos final : public View {
 public:
  using View::View;
  void setPage(int64_t page) {
    shows(build::MSG_RUNE_FIND_GUARD_INIT(),
          [this, page](const Value& c) { setTypes(c["types"], c["runeLv"], page); });
  }

 private:
  void init() override;
  void setTypes(const Value& types, const Value& runeLevel, int64_t page);
  void select(int index);
  void show(int index);
  void search();
  void showFound(const Value& c);
  // Target 4 stores its level under "defaultSearchType4Lv".
  static std::string levelKey(const Target& target) {
    return fmt::format("defaultSearchType{}Lv", target.id);
  }

  GridList<Target> targets_{
      *this,
      "Panel_Right",
      "rightCell",
      [](Row& row, const Target& target) {
        row.widget<Image>("icon").setPicture(fmt::format("search_type_{}.png", target.id));
        row.setText("label", target.name);
        row.widget("selected").setVisible(row.selected);
      },
      {.tap = [this](Row& row, const Target&) { select(row.index); },
       .key = [](const Target& target) { return Value(target.id); }}};
  TableList<Found> found_{*this,
                          "Panel_Left",
                          "leftCell",
                          [](Row& row, const Found& found) {
                            row.setText("Text_Name", found.name);
                            row.setText("Text_Info1", found.army);
                            row.setText("Text_Info2", fmt::format("({},{})", found.tile.x, found.tile.y));
                            row.setText("Text_Info3", found.distance);
                          },
                          {.tap = [this](Row&, const Found& found) {
                            // Copied before close(), as the record belongs to the list of the
                            // closing window.
                            const Tile tile = found.tile;
                            close();
                            // In the city there is no map to jump on yet, so the world is loaded
                            // with the tile as its destination. Both ways arrive with the same
                            // purpose.
                            if (user().curSceneId == SCENE_CITY)
                              openWorldLoading({.targetPos = tile, .arrival = Arrival::lookForBosses});
                            else
                              worldMap()->jumpTo(tile, Arrival::lookForBosses);
                          }}};
  AmountPicker level_{*this,
                      {.slider = "Slider_worker", .rounding = AmountPicker::Rounding::down},
                      [this](int64_t level) { setText("Text_EditBox", std::to_string(level)); }};
  Tile searchedAt_;
};

void find_rune_boos::init() {
  closeOn({"close"});
  onClick("btn_ok", [this] {
    // The level is remembered only when the player searches with this button; moving the slider
    // and then choosing another target forgets it.
    client().store.set(levelKey(targets_.selection()), level_.count());
    client().store.flush();
    search();
  });
  // Answers are taken here because search() gives its request no handler.
  onMessage(MsgType::MSG_RUNE_FIND_GUARD, [this](const Value& c) { showFound(c); });
  // The map can be dragged meanwhile, and must be seen for it; what is near changes with it.
  widget("fixLayout").onTouch(own([this](const TouchEvent& event) {
    constexpr double tapReach = 8;
    Node& window = widget("bg");
    // Touches that begin on the visible window are left to it.
    if (window.visible() && window.covers(event.start)) return;
    // Once the window is hidden, the touch stays a drag, even if the finger returns to within 8 of
    // its start.
    const bool isDrag = !window.visible() || (event.at - event.start).length() > tapReach;
    // Hidden for as long as the drag lasts, and back when it ends or is cancelled.
    window.setVisible(!isDrag || event.phase == TouchPhase::ended || event.phase == TouchPhase::cancelled);
    // A touch beside the window that hardly moved closes it, but not if it was cancelled.
    if (event.phase == TouchPhase::ended && !isDrag) close();
  }));
  every(1, [this](double, bool) {
    // search() notes the place it asked about, so a map at rest causes no further requests. Map
    // events are left out and are searched for only by choice or by button.
    if (targets_.selection().id != mapEvents && mapState().curMapCrood != searchedAt_) search();
  });
}

void find_rune_boos::setTypes(const Value& types, const Value& runeLevel, int64_t page) {
  std::vector<Target> targets(std::begin(always), std::end(always));
  for (const Value& number : types.items())
    if (const auto* extra = std::ranges::find(atTimes, number.toInt(), &Target::serverNo);
        extra != std::end(atTimes))
      targets.push_back(*extra);
  // Counted before the list is moved away.
  const int64_t count = std::ssize(targets);
  targets_.setRecords(std::move(targets));
  setText("runeLv", runeLevel.toText());
  // Only the first answer picks a target; later ones leave the player's choice alone. The page is
  // brought into range: with 8 targets, 0 gives index 0 and 99 gives index 7.
  if (targets_.selected() < 0) select(int(std::clamp<int64_t>(page, 1, count) - 1));
}

// Showing and searching are kept apart because showFound() needs the first alone: searching from
// there would answer each result with a new request.
void find_rune_boos::select(int index) {
  show(index);
  search();
}

void find_rune_boos::show(int index) {
  targets_.select(targets_.records()[size_t(index)].id);
  targets_.table().scrollToRow(index);
  const Target chosen = targets_.selection();
  // Targets without levels have no search button either; choosing them is enough to start the
  // search.
  const bool hasLevels = chosen.maxLv > 1;
  for (const char* name : {"lvNode", "btn_ok"}) widget(name).setVisible(hasLevels);
  widget("runeLvTips").setVisible(chosen.id == runeGuards);
  widget("kinds").setVisible(chosen.id == mapEvents);
  // The range comes before the level, because the slider may still have the range of the previous
  // target. Where nothing is stored, the level is 1.
  level_.setRange(1, chosen.maxLv);
  level_.set(client().store.whole(levelKey(chosen), 1));
  setText("Text_EditBox", std::to_string(level_.count()));
  setText("Text_maxWorker", fmt::format("/{}", chosen.maxLv));
}

void find_rune_boos::search() {
  std::string kinds;
  for (int box = 1; box <= 4; box++)
    if (widget<CheckBox>(fmt::format("CheckBox_{}", box)).checked())
      kinds += (kinds.empty() ? "" : ",") + std::to_string(box + 1);
  // Noted before the request goes out; the timer compares the map with it.
  searchedAt_ = mapState().curMapCrood;
  shows(build::MSG_RUNE_FIND_GUARD(level_.count(), targets_.selection().serverNo, searchedAt_.x,
                                   searchedAt_.y, kinds),
        {}, {.later = true});
}

void find_rune_boos::showFound(const Value& c) {
  const auto& targets = targets_.records();
  const int64_t type = c["type"].toInt();
  const auto answered = std::ranges::find(targets, type, &Target::serverNo);
  // An answer about a target that is not on offer is dropped.
  if (answered == targets.end()) return;
  // If the answer is about another target than the selected one, the selection follows the answer.
  if (const auto index = int(answered - targets.begin()); index != targets_.selected()) show(index);

  constexpr size_t most = 3;
  constexpr int64_t ofMap = -8;
  // The type decides which table the defId belongs to: -8 reads MAP_EVENT_DATA, other negative
  // numbers such as -3 read MAP_RAND_EVENT_DATA, and 0 and above read BOSS_DATA.
  const CfgType kind = type == ofMap ? CfgType::MAP_EVENT_DATA
                       : type < 0    ? CfgType::MAP_RAND_EVENT_DATA
                                     : CfgType::BOSS_DATA;
  std::vector<Found> found;
  for (const Value& entry : c["list"].items()) {
    // The first three are kept, in the order the server sent them.
    if (found.size() == most) break;
    found.push_back(
        {.tile = me::tileOf(entry),
         .name = fmt::format("[Lv.{}] {}", entry["lv"].toInt(),
                             cfgStore().row(kind, entry["defId"])["name"].toText()),
         .army = me::formatThousands(entry["npc"].toInt()),
         .distance = formatText("tilesAway"_text, fmt::format("{:.1f}", entry["len"].toNumber()))});
  }
  widget("leftNotFind").setVisible(found.empty());
  found_.setRecords(std::move(found));
}

}  // namespace

void openTargetSearch(int64_t page) {
  winMgr::openOnce<find_rune_boos>([page](find_rune_boos& search) { search.setPage(page); });
}

static TextId whyNotNow() { return journey().isAway() ? "notDuringServerBattle"_text : ""; }

// This way leads through loading the world, and the search opens only on arrival, since it looks
// around the place where the map stands.
static const Ways ways{{"relicsearch",
                        [] { openWorldLoading({.onArrival = [] { openTargetSearch(SEARCH_GUARDIANS); }}); },
                        whyNotNow, true}};
