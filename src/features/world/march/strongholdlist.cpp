/*
 * Takes a march order from the wish to go somewhere to the window where the army is put together.
 * startMarch() refuses with a tip, goes straight to setOut() when there is no choice of origin, or
 * opens a window that lists the origins. In that window select() is the one way to change the
 * origin: it marks the row, plans the line on the map and lists the soldiers there. The order
 * waits in order_ until the button passes it to setOut() with the selected origin. The same window
 * also shows an army that is already out; then no origin is selected, and refreshes leave it
 * alone.
 */
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/records/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "rules/march/marchKinds.h"
#include "rules/march/origins.h"
#include "rules/soldierNames.h"
#include "world/march/MarchLines.h"
#include "world/march/march.h"
#include "world/world.h"

namespace {

/// Who goes to allies, which finds the way by itself.
bool isRally(const MarchOrder& order) {
  const auto company = marchKind(order.status).company;
  return company == MarchKind::joinsRally || company == MarchKind::helps;
}

/// The player knows from where; what remains is the way, which rallies and transfers find by themselves.
void setOut(MarchOrder order, const MarchOrigin& from) {
  // The origin's part of the order is filled in here, so whatever the caller left in these fields
  // is overwritten.
  order.ori = from.tile;
  order.soldiers = from.soldiers;
  order.fromCity = !from.stronghold;
  if (order.status == TROOP_STATE_MOBILIZE) order.from = from.stronghold;
  // An order that already has its "to", or that goes to allies, needs no path from the server and
  // opens at once.
  if (order.to || isRally(order)) return openExpedition(std::move(order));
  const auto [ori, tag] = std::pair(order.ori, order.tag);
  // The answer comes after this function has returned, and the window may be closed by then. So
  // the callback holds its own copy of the order and belongs to no window.
  request(build::WORLD_MAP_PATH(ori.x, ori.y, tag.x, tag.y, order.status),
          ownerless([order](const Value& path) {
            MarchOrder known = order;
            known.path = path;
            openExpedition(std::move(known));
          }));
}

/// From where an army sets out, and who is there.
class strongholdlist final : public View {
 public:
  using View::View;
  void setOrder(MarchOrder order);
  void showArmyInfo(const Value& army);

 private:
  void init() override;
  void onEnter() override { showHud(false); }
  void onExit() override;
  static void showHud(bool on);
  // The city has no stronghold and gets key 0, which relies on no stronghold having the id 0. The
  // key finds the same origin again after the records have been replaced.
  static Value keyOf(const MarchOrigin& origin) { return origin.stronghold ? origin.stronghold->id : 0; }
  void select(const MarchOrigin& origin);
  void showSoldiers(std::vector<soldierNumData> soldiers);
  TextId caption() const;

  MarchOrder order_;
  TableList<MarchOrigin> origins_{
      *this,
      "Right_stor_cell_Node",
      "Right_stor_cell",
      [](Row& row, const MarchOrigin& origin) {
        row.widget<Image>("R_tronsfer_icon")
            .setPicture(origin.stronghold ? "judian_tubiao_judian_judian.png"
                                          : "waicheng_tubiao_zhucheng.png");
        row.setText("R_tromnsfer_name", origin.name);
        row.setText("R_tromnsfer_distance", fmt::format("{:.1f}", origin.distance));
        row.setText("R_tronsfer_num", me::formatThousands(origin.count));
        row.widget("selected").setVisible(row.selected);
      },
      {.tap = [this](Row&, const MarchOrigin& origin) { select(origin); }, .key = keyOf}};
  TableList<soldierNumData> soldiers_{
      *this, "Next_Node", "ArmyCell", [](Row& row, const soldierNumData& soldiers) {
        const Value& def = soldiers.getDef();
        row.widget<Image>("N_army_icon").setPicture(cfgRowIcon(def));
        row.setText("N_army_name", def["name"].toText());
        row.setText("text_type", soldierSmallTypeNames(def["smallType"].toInt()));
        row.setText("N_army_num", me::formatThousands(soldiers.num));
      }};
};

void strongholdlist::init() {
  closeOn({"fixLayout"});
  shows([this] {
    // showArmyInfo() fills no origins, so nothing is selected there and the army's soldiers stay
    // on show.
    if (origins_.selected() < 0) return;  // it shows an army that is out
    origins_.setRecords(originsOf(order_));
    const auto& origins = origins_.records();
    // If the chosen origin is gone from the new records, the best one takes its place. Otherwise
    // it is selected again, so that its soldiers and distance are drawn anew.
    select(origins_.selected() < 0 ? origins[bestOrigin(origins)] : origins_.selection());
  });
  onClick("Button_mobilize", [this] {
    // Both are copied before close(), because they belong to the window and setOut() needs them
    // afterwards.
    const MarchOrigin from = origins_.selection();
    const MarchOrder order = order_;
    close();
    setOut(order, from);
  });
}

/// The window takes its place on the map.
void strongholdlist::showHud(bool on) {
  // Without a map, or with a hidden one, there is nothing to make room on, and the parts keep
  // their state.
  if (WorldMapView* map = worldMap(); map && !map->isHidden())
    for (const char* part : {"ui_bar", "btnPanel", "mapPanel"}) map->widget(part).setVisible(on);
}

void strongholdlist::onExit() {
  showHud(true);
  // An empty plan takes back the line that select() drew to the target.
  if (WorldMapView* map = worldMap()) map->part<MarchLines>().plan({});
}

void strongholdlist::setOrder(MarchOrder order) {
  order_ = std::move(order);
  const bool rally = isRally(order_);
  widget("Next_bg").setVisible(!rally);
  if (rally) {
    // With the strip beside it hidden, the list is let go from the right edge. Clearing that one
    // bit keeps the other edges: pinned left and right, it stays pinned left.
    Node& list = widget("Right_bg");
    Pins centred = list.pins() ? *list.pins() : Pins();
    centred.edges &= uint8_t(~Pins::right);
    list.setPins(centred);
  }
  if (WorldMapView* map = worldMap(); map && !rally) map->jumpTo(order_.tag);
  setText("text_title_btn", formatText(caption()));
  auto origins = originsOf(order_);
  // The index is worked out before the vector is moved into the table, since nothing can be read
  // from it afterwards.
  const size_t best = bestOrigin(origins);
  origins_.setRecords(std::move(origins));
  select(origins_.records()[best]);
}

TextId strongholdlist::caption() const {
  // Occupying a throne that is already ours is in effect sending help, so the button says so.
  if (order_.status == TROOP_STATE_OCCUPY && isThroneOurs()) return "reinforceIt"_text;
  const TextId known = marchKind(order_.status).send;
  return known.empty() ? "march"_text : known;
}

void strongholdlist::select(const MarchOrigin& origin) {
  origins_.select(keyOf(origin));
  // For a rally no line is planned, because its way is not the straight one from this origin to
  // the tag.
  if (WorldMapView* map = worldMap(); map && !isRally(order_))
    map->part<MarchLines>().plan({origin.tile, order_.tag});
  setText("Strong_name", origin.name);
  setText("strong_distance", fmt::format("{} {:.1f}", "distanceLabel"_text, origin.distance));
  std::vector<soldierNumData> soldiers;
  for (const auto& row : ArmyChoice(origin.soldiers).rows) soldiers.push_back(row);
  showSoldiers(std::move(soldiers));
}

void strongholdlist::showSoldiers(std::vector<soldierNumData> soldiers) {
  int64_t count = 0;
  // The sum is taken before the vector is moved into the table: 300 of one kind and 1200 of
  // another give 1500.
  for (const auto& kind : soldiers) count += kind.num;
  setText("Army_num", me::formatThousands(count));
  widget("not_army").setVisible(soldiers.empty());
  soldiers_.setRecords(std::move(soldiers), 0);
}

void strongholdlist::showArmyInfo(const Value& army) {
  for (const char* name : {"Right_bg", "Button_mobilize", "strong_distance"}) widget(name).setVisible(false);
  setText("Strong_name", "marchingArmy"_text);
  std::vector<soldierNumData> soldiers;
  // Each entry is a pair, first the kind of soldier and then how many there are.
  for (const Value& kind : army["army"].items()) soldiers.emplace_back(kind[0].toInt(), kind[1].toInt());
  showSoldiers(std::move(soldiers));
}

}  // namespace

void startMarch(MarchOrder order) {
  // An empty text means that somebody can march; otherwise the reason is shown and the order is
  // dropped.
  if (const TextId why = whyNobodyMarches(); !why.empty()) return showTip(why);
  const auto origins = originsOf(order);
  // With a single origin there is nothing to choose, so the window is skipped.
  if (origins.size() < 2) return setOut(std::move(order), origins[bestOrigin(origins)]);
  winMgr::openOnce<strongholdlist>([&](strongholdlist& window) { window.setOrder(order); });
}

void openArmyInfo(const Value& army) {
  winMgr::openOnce<strongholdlist>([&](strongholdlist& window) { window.showArmyInfo(army); });
}

void marchToPoint(Tile tile) {
  // A fort covers many tiles; its own one counts.
  if (const auto cell = getCellData(tile); cell && cell->pointType == POINT_FORT_PART) tile = cell->fortPoint;
  startMarch({.status = TROOP_STATE_STATION, .tag = tile});
}
