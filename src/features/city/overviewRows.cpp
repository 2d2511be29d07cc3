/*
 * Builds the list of what the player could do at his buildings. overviewRows() walks through the
 * sections in table order, isListed() drops plots with nothing to show, and fill() writes the
 * state of the rows that remain. It leans on isBusy() for buildings with timed work and on allow()
 * for allowances. A row starts without status or end and with isWork false, so an early return
 * leaves it as a plain way to the building.
 */
#include "city/overviewRows.h"

#include <fmt/format.h>

#include "city/buildings/optionMenu.h"
#include "model/PlayerData.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/records/tasks.h"
#include "model/state/buildings.h"
#include "model/state/runes.h"
#include "model/state/soldiers.h"
#include "model/state/tasks.h"

namespace {

struct Section {
  std::string_view icon;
  TextId name;
  OverviewRow::Kind kind;
  std::vector<int64_t> plots;
};

const std::vector<Section> sections = {
    {"overview1.png", "taxes"_text, OverviewRow::tax, {PLOT_CENTRE}},
    {"overview2.png", "theRunes"_text, OverviewRow::runeSearch, {PLOT_ALTAR}},
    {"overview3.png",
     "soldiers"_text,
     OverviewRow::training,
     {PLOT_BARRACKS, PLOT_STABLES, PLOT_ARCHERS, PLOT_SIEGE_WORKSHOP, PLOT_WONDER, PLOT_GATE}},
    {"overview4.png",
     "research"_text,
     OverviewRow::research,
     {PLOT_SMITHY, PLOT_ACADEMY, PLOT_CASTLE, PLOT_WATCHTOWER}},
    {"overview5.png", "hospital"_text, OverviewRow::treatment, {PLOT_HOSPITAL}},
    {"overview6.png", "heroes"_text, OverviewRow::heroLevels, {PLOT_HEROES}},
    {"overview7.png", "guards"_text, OverviewRow::guardPatrol, {PLOT_GUARDS}},
    {"overview8.png", "warships"_text, OverviewRow::sailing, {PLOT_HARBOUR}},
};

bool isListed(OverviewRow::Kind kind, int64_t plot) {
  constexpr int64_t soldiersFrom = 6;  // level of a wonder
  // Sailing is judged by the ships alone, so its row appears even if the harbour has no building
  // on record.
  if (kind == OverviewRow::sailing) return !runeState().warshipData.empty();
  const auto building = buildingState().building[plot];
  if (!building) return false;
  if (kind == OverviewRow::tax) return taskState().newBtnIDs.contains(BTN_ID_TAX);
  // A wonder at level 5 is left out, one at level 6 is listed; the other plots just need a
  // building.
  return plot != PLOT_WONDER || building->getDef()["level"].toInt() >= soldiersFrom;
}

void wait(OverviewRow& row, TextId status, Deadline until) {
  row.status = status;
  row.until = until;
}

/// Whether the building does anything.
bool isBusy(OverviewRow& row) {
  const PlotWork work = workOn(row.plot);
  const auto training = soldierState().produceSoldierData[row.plot];
  const bool isMade = row.plot == PLOT_WONDER || row.plot == PLOT_SIEGE_WORKSHOP;
  switch (work.state) {
    case BUILD_STATE_NORMAL:
      return false;
    case BUILD_STATE_CHANGE:
      row.status = "converting"_text;
      break;
    case BUILD_STATE_TRAIN:
    case BUILD_STATE_MAKE:
      row.status = isMade ? "building"_text : training->stype == 1 ? "upgrading"_text : "training"_text;
      break;
    case BUILD_STATE_STUDY:
      row.status = "researching"_text;
      break;
    case BUILD_STATE_TREAT:
      row.status = "nowHealing"_text;
      break;
    default:
      row.status = "upgrading"_text;
  }
  row.until = work.until;
  return true;
}

/// So much of an allowance is used up. Before the server has told it, the row only leads to the building.
void allow(OverviewRow& row, int64_t used, int64_t most) {
  if (most <= 0) return;
  // 3 of 5 gives "3/5" and isWork true; 5 of 5 gives "5/5", isWork false and the status that it is
  // done.
  row.count = fmt::format("{}/{}", used, most);
  row.isWork = used < most;
  if (!row.isWork) row.status = "doneForToday"_text;
}

void fill(OverviewRow& row) {
  const PlayerData& u = user();
  switch (row.kind) {
    case OverviewRow::header:
      return;
    case OverviewRow::training:
      // isBusy() stands first because it also writes the row's status and end; the gate gets those
      // too, but is not flagged as work.
      row.isWork = !isBusy(row) && row.plot != PLOT_GATE;
      return;
    case OverviewRow::research:
      row.isWork = !isBusy(row) && hasOption(buildingState().building[row.plot]->getDef(), BTN_STUDY);
      return;
    case OverviewRow::treatment:
      // The result is dropped: healing shows its status and end, but isWork stays false even when
      // the hospital is idle.
      isBusy(row);
      return;
    case OverviewRow::tax:
      return allow(row, u.taxInfo["newFreeCount"].toInt() + u.taxInfo["newPayCount"].toInt(),
                   u.taxInfo["maxCount"].toInt());
    case OverviewRow::runeSearch: {
      const auto search = runeState().runeNormalSearch;
      if (!search) return;
      allow(row, search->freeNum, search->free);
      // Searches are left, but the next free one has to wait: the count gives way to the time that
      // remains.
      if (!row.isWork || search->freeTime.left() == 0) return;
      row.isWork = false;
      row.count.clear();
      return wait(row, "freeAgainIn"_text, search->freeTime);
    }
    case OverviewRow::heroLevels:
      allow(row, u.lilian_upgradLv, u.lilian_upgradMax);
      // With a maximum of 0 allow() returns before it sets anything, and this line still flags the
      // row.
      row.isWork |= u.lilian_upgradMax == 0;
      return;
    case OverviewRow::guardPatrol: {
      constexpr int64_t patrolling = 1;
      const auto patrol = soldierState().guard_patrol_info;
      if (!patrol) return;
      // A patrol whose time has run out counts as over, even if its status still says patrolling;
      // then the allowance is shown.
      if (patrol->status == patrolling && patrol->countdown.left() > 0)
        return wait(row, "onPatrol"_text, patrol->countdown);
      return allow(row, patrol->times, patrol->max);
    }
    case OverviewRow::sailing:
      allow(row, runeState().shipSailData->taskTm, runeState().shipSailData->taskMax);
      if (!row.isWork) return;
      // An allowance alone is not enough: with 1 of 3 used and no ship ready, the row keeps "1/3"
      // but is not flagged.
      row.isWork = std::ranges::any_of(
          runeState().warshipData, [](const auto& entry) { return entry.second->status == shipData::ready; });
      if (!row.isWork) row.status = "allAtSea"_text;
  }
}

}  // namespace

std::vector<OverviewRow> overviewRows() {
  std::vector<OverviewRow> rows;
  for (const Section& section : sections) {
    int place = 0;
    for (const int64_t plot : section.plots) {
      if (!isListed(section.kind, plot)) continue;
      // The header comes with the first listed plot, so an empty section leaves no trace. place
      // counts listed plots: without barracks, the stables get 0.
      if (place == 0) rows.push_back({.name = section.name, .icon = section.icon});
      rows.push_back({.kind = section.kind, .plot = plot, .place = place++});
      fill(rows.back());
    }
  }
  return rows;
}
