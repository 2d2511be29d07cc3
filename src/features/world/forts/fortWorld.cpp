/*
 * Lists forts, the player's own places or the alliance's marks on three tabs, and keeps a chosen
 * tile in step between the list, the overview map and two coordinate fields. Taps on the map,
 * typed numbers and the throne button end in setTile, which stores the tile and writes it back to
 * the fields and the map; jump then goes there. refresh fills the open page anew and redraws the
 * details of a selected fort. Its fort values come from the live state where that has an entry,
 * and from the fort's own record otherwise.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/soldiers.h"
#include "model/state/forts.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/ArmyChoice.h"
#include "rules/icons.h"
#include "world/actions/actions.h"
#include "world/forts/OverviewMap.h"
#include "world/scene/MapMarks.h"

namespace {

/// All forts, what the player holds and what his alliance has marked, beside a map of the whole land.
class fortWorld final : public View {
 public:
  using View::View;

 private:
  // The order must match the buttons given to tabs_, because the tab's index is compared with
  // these values and cast to and from int.
  enum Page { ofLand, ofPlayer, ofAlliance };
  // One row of any page. The page is part of it, so that a tap can be handled without asking which
  // tab is open.
  struct Place {
    Page page;
    Tile tile;
    std::string name, icon;
    // Set for the rows of allForts alone; elsewhere null, which also tells fill and showName that
    // there is no ring, guard or state to show.
    std::shared_ptr<const fortData> fort = nullptr;
    int64_t soldiers = 0;
    bool isNew = false;
  };

  void init() override;
  void refresh();
  void showPage(int page);
  static std::vector<Place> allForts();
  static std::vector<Place> ownPlaces();
  static std::vector<Place> allianceMarks();
  static void fill(Row& row, const Place& place);
  void choose(const Place& place);
  void showName(const Place& place);
  void showFort(const fortData& fort);

  void setTile(Tile tile);
  // The part is a pointer to Tile::x or Tile::y, so that one method serves both fields.
  void typed(TextField& field, int64_t Tile::*part);
  void jump();

  // What jump goes to. Change it through setTile, or the fields and the map will show another
  // place.
  Tile tile_;
  OverviewMap& map_ = viewOn<OverviewMap>(widget("overview"));
  TabBar tabs_{*this, {"Button_tab_system", "Button_tab_myself", "Button_tab_alliance"}, [this](int page) {
                 showPage(page);
               }};
  TableList<Place> places_{
      *this,
      "Table_Node",
      "fort_cell",
      fill,
      {.tap = [this](Row&, const Place& place) { choose(place); },
       .empty = "nothingIsMarkedYet"_text,
       .key =
           [](const Place& place) {
             // The page goes into the key so that a fort and a mark on the same tile stay
             // different rows. choose builds the same text to select a row, so the two formats
             // must change together.
             return Value(fmt::format("{} {}", int(place.page), me::tileToFortId(place.tile)));
           }}};
  TextField &x_ = widget<TextField>("Image_10"), &y_ = widget<TextField>("Image_11");
};

void fortWorld::init() {
  closeOn({"close", "fixLayout"});
  // A tile tapped on the map need not hold anything from the list. The selection is cleared too,
  // since refresh would otherwise go on writing the details of the fort chosen before.
  map_.onPick = own([this](Tile tile) {
    setTile(tile);
    places_.select({});
    for (const char* part : {"fort_name_bg", "fort_detail_bg"}) widget(part).setVisible(false);
  });
  for (auto [field, part] : {std::pair{&x_, &Tile::x}, {&y_, &Tile::y}}) {
    field->setNumeric(true);
    field->onEvent(own([this, field = field, part = part](TextField::Event event) {
      const bool types = event == TextField::Event::began || event == TextField::Event::changed;
      field->setTextColor(types ? COLOR_WHITE : Color::hex("67ff02"));
      // The number is judged only when the input is finished; while he types, a half-written one
      // such as the 1 of 150 must not be corrected.
      if (event == TextField::Event::returned) typed(*field, part);
    }));
  }
  onClick("fort_Button_skip", [this] { jump(); });
  onClick("landInfoBtn", [] { openLands(); });
  onClick("Button_throne", [this] { setTile(THRONE_TILE); }).setVisible(!journey().isAway());
  tabs_.select(ofLand);
  shows(build::WORLD_FORTRESS_INIT(), {},
        {.answer = MsgType::WORLD_FORTRESS_FAMILY_INIT, .isKnown = true});  // the server tells it seldom
  shows([this] { refresh(); });
  // front is valid because ownPlaces begins with the city even if there are no strongholds.
  showName(ownPlaces().front());
  widget("fort_detail_bg").setVisible(false);
  // Without a world map there is no ground to take the centre of, so the start is the player's
  // city.
  setTile(worldMap() ? worldMap()->ground().centre() : user().majorCityCrood);
}

void fortWorld::refresh() {
  setText("landNum",
          fmt::format("{}/{}", user().lansize,
                      journey().isAway() ? user().Maxlansize : user().propertyValue["LandNumAdd"].toInt()));
  tabs_.setBadge(ofAlliance, worldMap() && worldMap()->part<MapMarks>().hasUnread());
  showPage(tabs_.selected());
  // The records have just been replaced, but a selected fort may have new defense or guards, so
  // its panel is written again. Rows without a fort have nothing to update there.
  if (const auto fort = places_.selection().fort) showFort(*fort);
}

// ---------------------------------------------------------------- places

void fortWorld::showPage(int page) {
  places_.setRecords(page == ofLand ? allForts() : page == ofPlayer ? ownPlaces() : allianceMarks(), 0);
}

/// The weakest first, and of these the nearest.
std::vector<fortWorld::Place> fortWorld::allForts() {
  // The first half of the file name; the row's icon and ".png" complete it. The flag battle has
  // its own set of pictures.
  const std::string pictures =
      journey().isAt(CROSS_ACT_FLAG) ? "waicheng_yaosai_duoqi_f" : "waicheng_yaosai_shijie_";
  std::vector<Place> places;
  for (const auto& [id, fort] : worldMapData().fortDatas) {
    const Value& row = fort->getDef();
    places.push_back({.page = ofLand,
                      .tile = fort->getFortPoint(),
                      .name = row["name"].toText(),
                      .icon = pictures + row["icon"].toText() + ".png",
                      .fort = fort});
  }
  // The pair compares the level first and the distance only between equals: level 3 at 12 tiles
  // comes before level 3 at 40, and both before level 5 at 2. Full ties keep the order of
  // fortDatas.
  std::ranges::stable_sort(places, {}, [](const Place& place) {
    return std::pair(place.fort->getDef()["capNpcLv"].toInt(),
                     marchDistance(user().majorCityCrood, place.tile));
  });
  return places;
}

/// The city, then the strongholds.
std::vector<fortWorld::Place> fortWorld::ownPlaces() {
  // The city must stay first, as init takes the front of this list without a check.
  std::vector<Place> places{{.page = ofPlayer,
                             .tile = user().majorCityCrood,
                             .name = user().name,
                             .icon = "waicheng_tubiao_zhucheng.png",
                             .soldiers = countArmySoldiers()}};
  for (const auto& [id, hold] : worldMapData().bastionData)
    places.push_back({.page = ofPlayer,
                      .tile = hold->point,
                      .name = hold->name,
                      .icon = "judian_tubiao_judian_judian.png",
                      .soldiers = hold->getBastionSoldierNum()});
  return places;
}

std::vector<fortWorld::Place> fortWorld::allianceMarks() {
  std::vector<Place> places;
  if (!worldMap()) return places;
  // The type is clamped before it picks a picture, so the names run from alliance_mark_tab_1 to
  // alliance_mark_tab_4: type 0 gives 1, and a type of 7 gives 4. A mark without a name gets a
  // general one.
  for (const auto& mark : MapMarks::newestFirst(worldMap()->part<MapMarks>().ofAlliance()))
    places.push_back(
        {.page = ofAlliance,
         .tile = mark.tile,
         .name = mark.name.empty() ? "landmark"_text : mark.name,
         .icon = fmt::format("alliance_mark_tab_{}.png", std::clamp<int64_t>(mark.type, 0, 3) + 1),
         .isNew = !mark.read});
  return places;
}

static std::string ringOf(const fortData& fort) { return ringName(fort.getDef()["huan"].toInt()); }

void fortWorld::fill(Row& row, const Place& place) {
  row.self<Image>().setPicture(row.selected ? "ui_wmap_cell_choose.png" : "ui_wmap_cell.png");
  row.widget<Image>("fort_cell_icon").setPicture(place.icon);
  row.widget("fort_cell_icon").setScale(place.fort ? 2.1 : 1);  // there is much land around its walls
  row.setText("fort_cell_name", place.name);
  row.setText("fort_cell_pos", fmt::format("({},{})", place.tile.x, place.tile.y));
  row.setText("fort_cell_huan", place.fort ? ringOf(*place.fort) : "");
  row.widget("army").setVisible(place.soldiers > 0);
  row.setText("army_num", me::formatShortNumber(place.soldiers));
  row.widget("redpoint").setVisible(place.isNew);
  // A fort without a state, or with a value of mine other than 0 or 1, keeps the white name, as do
  // the city, strongholds and marks.
  const auto state = place.fort ? fortState().fortWorldData[place.fort->id] : nullptr;
  row.widget("fort_cell_name")
      .setColor(state && state->mine == 1   ? Color{98, 178, 222}
                : state && state->mine == 0 ? Color{230, 96, 88}
                                            : COLOR_WHITE);
}

void fortWorld::choose(const Place& chosen) {
  const Place place = chosen;  // the list may be filled anew
  places_.select(fmt::format("{} {}", int(place.page), me::tileToFortId(place.tile)));
  widget("fort_name_bg").setVisible(place.page != ofAlliance);
  widget("fort_detail_bg").setVisible(place.page == ofLand);
  map_.pointOut(place.page == ofAlliance ? std::optional(place.tile) : std::nullopt);
  if (place.page == ofAlliance) return sendCommand(build::FAMILY_MARK_VIEW(place.tile.x, place.tile.y, 0));
  setTile(place.tile);
  showName(place);
  if (place.fort) showFort(*place.fort);
}

/// With the hero who guards a fort, or the place itself.
void fortWorld::showName(const Place& place) {
  // A place without a fort asks for row 0; when the row found is empty, the place's own icon
  // stands in for the hero's.
  const Value& hero = cfgStore().row(CfgType::HERO, place.fort ? place.fort->heroDefId : 0);
  widget<Image>("image_hero").setPicture(hero ? heroHeadIcon(hero["icon"]) : place.icon);
  setText("fortress_name", place.fort ? place.name + " - " + ringOf(*place.fort) : place.name);
}

void fortWorld::showFort(const fortData& fort) {
  const auto known = fortState().fortWorldData[fort.id];
  const std::string holder = known ? known->name : "";
  // Current and full defense are taken from the same source, so that the percentage does not mix
  // live and recorded values.
  const double defense = double(known ? known->defense : fort.defense),
               whole = double(known ? known->srcDefense : fort.srcDefense);
  const Value &guards = known ? known->npc : fort.npc, &all = known ? known->srcNpc : fort.srcNpc;
  setText("fortress_alianceName", holder.empty() ? "heldByNobodyYet"_text : holder);
  // Rounded up, so that a fort with any defense left does not read 0%: 1 of 3000 shows 1%. If the
  // full defense is 0, the division is skipped and 0% is shown.
  setText("fortress_durable", fmt::format("{}%", whole > 0 ? std::ceil(defense * 100 / whole) : 0));
  setText("fortress_level", guards.toText("1") + "/" + all.toText("1"));
}

// ---------------------------------------------------------------- the way there

void fortWorld::setTile(Tile tile) {
  tile_ = tile;
  x_.setText(std::to_string(tile.x));
  y_.setText(std::to_string(tile.y));
  map_.choose(tile);
}

// Input that is no number leaves tile_ as it was. The setTile at the end also runs then, and puts
// the last good number back into the field.
void fortWorld::typed(TextField& field, int64_t Tile::*part) {
  const auto number = Value(field.text()).number();
  if (!field.text().empty() && !number) showTip("onlyNumbers"_text);
  if (number) {
    // The highest coordinate is the map's size less one. With a size of 600, typing 700 gives a
    // tip and 599, and typing 0 gives a tip and 1.
    const int64_t wanted = Value(*number).toInt(), last = me::getMapSize() - 1;
    if (wanted > last) showTip(formatText("landEndsAt"_text, last));
    if (wanted < 1) showTip("coordinatesBeginAtOne"_text);
    tile_.*part = std::clamp<int64_t>(wanted, 1, last);
  }
  setTile(tile_);
}

void fortWorld::jump() {
  const Tile tile = tile_;
  // The window stays open when there is no world map or the jump is refused, so the chosen tile is
  // not lost.
  if (worldMap() && worldMap()->jumpTo(tile)) close();
}

}  // namespace

void openFortList() { winMgr::openOnce<fortWorld>(); }
