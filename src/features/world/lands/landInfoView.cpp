/*
 * Shows the player's land in a list that tick boxes filter by level, with strongholds as a group
 * of their own. setLands turns the server's answer into lands_ and brings the groups in shown_ up
 * to date; refresh then copies the lands of ticked groups into the table. A change of a tick only
 * runs refresh and asks the server for nothing. From a row he can give land up, take that back, or
 * jump to the tile.
 */
#include <fmt/format.h>

#include <cmath>
#include <map>

#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "world/world.h"

namespace {

constexpr int64_t strongholds = 0;  // where others have the land's level

struct Land {
  Tile tile;
  std::string name;
  // The group is what the filter and the sorting use, the level is what the row shows. They differ
  // for a stronghold: on land of level 4 it has group 0 and level 4.
  int64_t group, level;
  int64_t pstatus = 0;  // 1: being given up
  Deadline time;
};

/// All land that the player holds, by level.
class landInfoView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void setLands(const Value& lands);
  void refresh();
  void fill(Row& row, const Land& land);
  void giveUp(const Land& land);

  std::vector<Land> lands_;
  // True if the group is ticked. Being a map, it also gives the boxes their order: strongholds
  // first, then levels upward.
  std::map<int64_t, bool> shown_;  // groups
  TableList<Land> rows_{*this, "Node_lands", "landCell",
                        [this](Row& row, const Land& land) { fill(row, land); }};
  GridList<int64_t> groups_{*this, "node_table", "totalCell", [this](Row& row, const int64_t& group) {
                              row.setText("totalName", group == strongholds
                                                           ? "aStronghold"_text
                                                           : getLvPrefix() + std::to_string(group));
                              auto& box = row.widget<CheckBox>("checkBox");
                              box.setChecked(shown_[group]);
                              // The group is copied into the handler, since the parameter is a
                              // reference into records that setRecords replaces.
                              box.onChanged(own([this, group = int64_t(group)](bool on) {
                                shown_[group] = on;
                                refresh();
                              }));
                            }};
};

void landInfoView::init() {
  closeOn({"fixLayout", "Button_cancel"});
  auto& all = widget<CheckBox>("selectAllCheck");
  all.setChecked(true);
  all.onChanged(own([this](bool on) {
    for (auto& [group, isShown] : shown_) isShown = on;
    // The boxes read shown_ only when their rows are filled, so they must be drawn again to follow
    // the common tick.
    groups_.reload();
    refresh();
  }));
  shows(build::ROLE_MAP_LAND_INFO(), [this](const Value& c) { setLands(c["list"]); });
}

void landInfoView::setLands(const Value& lands) {
  lands_.clear();
  for (const Value& entry : lands.items()) {
    const Tile tile = me::tileOf(entry);
    const Value& def = getMapEventAt(tile);
    // Type 1 is a stronghold, whose name comes with the entry; other land takes its name from the
    // map's definition of the tile.
    const bool isHold = entry["type"].toInt() == 1;
    const int64_t level = def["landlv"].toInt(), group = isHold ? strongholds : level;
    lands_.push_back({.tile = tile,
                      .name = (isHold ? entry : def)["name"].toText(),
                      .group = group,
                      .level = level,
                      .pstatus = entry["pstatus"].toInt(),
                      .time = Deadline::seconds(entry["time"])});
    // A group that is already there keeps the player's tick; only a new one starts ticked.
    shown_.try_emplace(group, true);
  }
  // Groups whose last land is gone lose their box. Should such a group return, it starts ticked
  // again.
  std::erase_if(shown_, [this](const auto& entry) {
    return std::ranges::find(lands_, entry.first, &Land::group) == lands_.end();
  });
  // Stable, so that within a group the lands keep the order in which the server sent them.
  std::ranges::stable_sort(lands_, {}, &Land::group);
  std::vector<int64_t> groups;
  for (const auto& [group, isShown] : shown_) groups.push_back(group);
  groups_.setRecords(std::move(groups));
  refresh();
}

void landInfoView::refresh() {
  std::vector<Land> shown;
  std::ranges::copy_if(lands_, std::back_inserter(shown),
                       [this](const Land& land) { return shown_[land.group]; });
  widget("nothing").setVisible(shown.empty());
  // An empty table has two causes with different texts: he holds no land at all, or the groups he
  // holds are unticked.
  setText("nothing", lands_.empty() ? "noLandYet"_text : "tickLevelOfLand"_text);
  rows_.setRecords(std::move(shown));
}

void landInfoView::fill(Row& row, const Land& land) {
  const bool isGivenUp = land.pstatus == 1;
  row.setText("landName", land.name);
  row.setText("landLv", getLvPrefix() + std::to_string(land.level));
  row.setText("landCo", fmt::format("({},{})", land.tile.x, land.tile.y));
  // Whole tiles, rounded down: a distance of 12.8 shows as 12.
  row.setText("land_distance",
              fmt::format("{}", std::floor(marchDistance(land.tile, user().majorCityCrood))));
  row.widget("img_mask").setVisible(row.index % 2 == 0);
  row.widget("Button_X").setVisible(land.pstatus == 0);
  row.widget("Button_Cancel").setVisible(isGivenUp);
  row.widget("Text_XTime").setVisible(isGivenUp);
  if (isGivenUp) countDown(row.widget<Text>("Text_XTime"), land.time);

  // The handlers hold copies of the land or its tile, because the records behind the row are
  // replaced by the next refresh.
  row.onClick("Button_X", [this, land] { giveUp(land); });
  row.onClick("Button_Cancel",
              [tile = land.tile] { sendCommand(build::WORLD_MAP_DROP_POINT_CANCEL(tile.x, tile.y)); });
  row.onClick("Button_Point", [tile = land.tile] { jumpToWorldPos(tile); });
}

// Only a stronghold asks for confirmation; for other land the order goes out at once.
void landInfoView::giveUp(const Land& land) {
  const Message order = build::WORLD_MAP_DROP_POINT(land.tile.x, land.tile.y, {});
  land.group == strongholds ? confirmThenSend("askGiveUpThisStronghold"_text, order) : sendCommand(order);
}

}  // namespace

void openLands() { winMgr::openOnce<landInfoView>(); }
