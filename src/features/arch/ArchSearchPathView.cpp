/*
 * Asks the server where a find can be dug up around a tile and lists the answers, so that the
 * player can jump to one of them on the map. openSites picks the tile to search from and hands it
 * to the window, whose query fills the list through show and fill. The window keeps the find that
 * was asked for, because the rows mark it among the other finds of a place.
 */
#include <fmt/format.h>

#include <algorithm>

#include "arch/windows.h"
#include "common/MessageBox.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/state/map.h"
#include "model/text.h"
#include "protocol/build.h"
#include "protocol/codes.h"

namespace {

/// Places where a find lies in the ground, the nearest first.
class ArchSearchPathView final : public View {
 public:
  using View::View;
  void setFind(int64_t find, Tile from) {
    // The find is stored before the query goes out, since the rows compare with it when the answer
    // is shown.
    find_ = find;
    shows(build::MSG_ARCH_ITEM_SEARCH(find, from.x, from.y), [this](const Value& c) { show(c["list"]); });
  }

 private:
  void init() override { closeOn({"btn_close", "fixLayout"}); }
  void show(const Value& sites);
  void fill(Row& row, const Value& site);
  void go(Tile tile);

  int64_t find_ = 0;
  TableList<Value> sites_{*this,
                          "layout_table",
                          "layout_cell",
                          [this](Row& row, const Value& site) { fill(row, site); },
                          {.empty = "noSiteKnown"_text}};
};

void ArchSearchPathView::show(const Value& sites) {
  sites_.setRecords(sites.toVector());
  fitToRows(widget("img_bg"), sites_.table(), {820, 680}, 820);
}

void ArchSearchPathView::fill(Row& row, const Value& site) {
  const Tile tile{site["x"].toInt(), site["y"].toInt()};
  row.setText(
      "text_name",
      fmt::format("{}   ({},{})", cfgStore().row(CfgType::MAP_EVENT_DATA, site["defId"])["name"].toText(),
                  tile.x, tile.y));
  row.widget("text_status").setVisible(!site["occ"].toBool());
  row.widget("text_status1").setVisible(site["nearest"].toBool());
  row.widget("text_status2").setVisible(site["mostProb"].toBool());
  row.setText("text_distance", formatText("distanceIs"_text, site["dist"]));
  const std::string boss = site["boss"].toText();
  row.setText("text_event",
              formatText("onGuardIs"_text, boss.empty() ? "noneYet"_text : textOrTid(site["boss"])));

  // Each find becomes a pair of id and count 1 for the reward row. The count says nothing here, so
  // the cells hide it below.
  Value finds = Value::list();
  for (const Value& find : site["ms"].items()) finds.push(Value::list({find, 1}));
  RewardRow(row, "panel_list",
            {.scale = 0.56,
             .each =
                 [this](ItemCell& cell, int64_t find) {
                   cell.showCount(false);
                   if (find != find_) return;
                   auto& frame = cell.node().make<Image>("beibao_xuanzhong_guang.png");
                   frame.setPins({.edges = Pins::left | Pins::right | Pins::top | Pins::bottom});
                 }})
      .show(finds);
  row.onClick("btn_go", [this, tile] { go(tile); });
}

// Tiles run from 0 to size - 1 on both axes: on a map of size 1200, 1199 passes and 1200 is
// refused with a message.
void ArchSearchPathView::go(Tile tile) {
  const int64_t size = me::getMapSize();
  if (std::min(tile.x, tile.y) < 0 || std::max(tile.x, tile.y) >= size)
    return void(showOkBox("placeBeyondMap"_text));
  if (!canEnterWorldMap()) return;
  gotoTile(tile);
}

}  // namespace

void openSites(int64_t find) {
  const PlayerData& u = user();
  if (journey().isAway()) return showTip("cantDigOnOtherWorlds"_text);
  // From the city the search starts at the lord's own city, elsewhere at the tile that the map is
  // at.
  const Tile from = u.curSceneId == SCENE_CITY ? u.majorCityCrood : mapState().curMapCrood;
  winMgr::openOnce<ArchSearchPathView>([&](ArchSearchPathView& window) { window.setFind(find, from); });
}
