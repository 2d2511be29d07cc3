/*
 * Lists the player's own marches on the HUD, with a count of free ones. Map and property messages
 * lead to refresh(), which collects the marches anew and hands them to the rows. A tap on a row
 * passes the march to MarchLines, and unfold() switches between the small and the large panel.
 */
#include "world/march/MarchQueue.h"

#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/formatText.h"
#include "model/records/map.h"
#include "model/records/resources.h"
#include "world/march/MarchLines.h"
#include "world/march/troopLineItem.h"

void MarchQueue::init() {
  View& panel = viewOn<View>(widget("btnPanel").add(engine().layouts.load("MarchQueue")));
  rows_ = std::make_unique<TableList<Troop>>(
      panel, "troopLine_Node", "troopLineItem",
      [](Row& row, const Troop& march) {
        row.node().setName("troopLineItem");  // the lower one too
        viewOn<troopLineItem>(row.node()).setData(march);
      },
      TableList<Troop>::Options{
          .tap = [this](Row&, const Troop& march) { scene().part<MarchLines>().visit(march); },
          .kind = [this](const Troop&) { return isCompact() ? "troopLineItem2" : "troopLineItem"; }});
  onClick("btn_detail_open", [this] { unfold(!unfolded_); });
  onBuild(hudStep, "marches", [this] { refresh(); });
  onScene({MsgType::WORLD_ARMY_DP, MsgType::WORLD_ARMY_DP_UPDATE, MsgType::WORLD_MAP_ARMY_REMOVE_TABLE,
           MsgType::WORLD_MAP_ARMY_STATE, MsgType::WORLD_BATTLE_INFO, MsgType::ROLE_PROPERTY_UPDATE},
          [this] { refresh(); });
}

/// Unfolded, or on a low screen where two don't fit as they are.
bool MarchQueue::isCompact() const {
  // Two rows of 70 and a gap of 4 need 144; a lower table with more than one march takes the
  // compact rows.
  constexpr double two = 2 * 70 + 4;
  return unfolded_ || (rows_->records().size() > 1 && rows_->table().size().height < two);
}

void MarchQueue::refresh() {
  std::vector<Troop> own;
  for (const auto& [id, march] : worldMapData().troopData)
    if (march->uid == user().uid) own.push_back(march);
  // The largest tm comes first, and equal ones keep their order, so rows don't swap places between
  // refreshes.
  std::ranges::stable_sort(own, std::greater(), &worldTroopData::tm);
  const int64_t count = std::ssize(own), total = user().propertyValue["TroopsAdd"].toInt();
  widget("Image_TroopLine_Bg").setVisible(count > 0);
  const bool isLow = rows_->table().size().height < 3 * 70;
  // The button appears when more marches exist than fit, and stays while unfolded, or the panel
  // couldn't be folded again.
  widget("btn_detail_open").setVisible(count > (isLow ? 2 : 3) || unfolded_);
  setText("Text_Troop_lines", formatText("marchesOfFree"_text, std::max<int64_t>(total - count, 0), total));
  // A march more or less begins at the top.
  rows_->setRecords(own, std::ssize(rows_->records()) == count ? std::nullopt : std::optional(0));
}

void MarchQueue::unfold(bool on) {
  constexpr double aboveTheTasks = 246, aboveTheButtons = 154, besideTheTasks = 84, overTheTasks = 44;
  unfolded_ = on;
  Node& panel = widget("Image_TroopLine_Bg");
  // Existing pins are copied so that only bottom and left change.
  Pins pins = panel.pins() ? *panel.pins() : Pins();
  pins.at.bottom = on ? aboveTheButtons : aboveTheTasks;
  pins.at.left = on ? overTheTasks : besideTheTasks;
  panel.setPins(pins);
  widgetBelow(panel, "back").setVisible(on);
  widget("btn_detail_open").setRotation(on ? 90 : 0);
  // The kind of row depends on unfolded_, so the rows are set again after it changed.
  refresh();
}
