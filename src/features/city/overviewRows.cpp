#include "city/overviewRows.h"

#include <fmt/format.h>

#include "city/buildings/optionMenu.h"
#include "model/PlayerData.h"
#include "model/records/buildings.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/records/tasks.h"
#include "model/techMgr.h"

namespace {

struct Section {
  std::string_view icon;
  TextId name;
  OverviewRow::Kind kind;
  std::vector<int64_t> plots;
};

enum Plot : int64_t { gate = 5001, watchtower = 1001, wonder = 8001, siegeWorkshop = 4003 };

const std::vector<Section> sections = {
    {"overview1.png", "tid90913"_text, OverviewRow::tax, {4001}},
    {"overview2.png", "tid90914"_text, OverviewRow::runeSearch, {3007}},
    {"overview3.png",
     "tid90915"_text,
     OverviewRow::training,
     {3001, 3002, 3003, siegeWorkshop, wonder, gate}},
    {"overview4.png", "tid90916"_text, OverviewRow::research, {3004, 4004, 4002, watchtower}},
    {"overview5.png", "tid90917"_text, OverviewRow::treatment, {3005}},
    {"overview6.png", "tid90918"_text, OverviewRow::heroLevels, {1088}},
    {"overview7.png", "tid90919"_text, OverviewRow::guardPatrol, {3008}},
    {"overview8.png", "tid90920"_text, OverviewRow::sailing, {3006}},
};

bool isListed(OverviewRow::Kind kind, int64_t plot) {
  const PlayerData& u = user();
  constexpr int64_t soldiersFrom = 6;  // level of a wonder
  if (kind == OverviewRow::sailing) return !u.warshipData.empty();
  const auto building = u.building[plot];
  if (!building) return false;
  if (kind == OverviewRow::tax) return u.newBtnIDs.contains(BTN_ID_TAX);
  return plot != wonder || building->getDef()["level"].toInt() >= soldiersFrom;
}

void wait(OverviewRow& row, TextId status, Deadline until) {
  row.status = status;
  row.until = until;
}

/// Whether the building is being upgraded or converted.
bool isRebuilt(OverviewRow& row) {
  const auto job = user().buildingDateLine[row.plot];
  if (job) wait(row, job->state == BUILD_STATE_CHANGE ? "tid90921"_text : "tid90922"_text, job->countdown);
  return job != nullptr;
}

/// So much of an allowance is used up. Before the server has told it, the row only leads to the building.
void allow(OverviewRow& row, int64_t used, int64_t most) {
  if (most <= 0) return;
  row.count = fmt::format("{}/{}", used, most);
  row.isWork = used < most;
  if (!row.isWork) row.status = "tid90927"_text;
}

void fill(OverviewRow& row) {
  const PlayerData& u = user();
  switch (row.kind) {
    case OverviewRow::header:
      return;
    case OverviewRow::training: {
      const auto training = u.produceSoldierData[row.plot];
      if (!training || training->num <= 0) {
        row.isWork = !isRebuilt(row) && row.plot != gate;
        return;
      }
      const bool isMade = row.plot == wonder || row.plot == siegeWorkshop;
      return wait(row,
                  isMade                 ? "tid90923"_text
                  : training->stype == 1 ? "tid90922"_text
                                         : "tid90924"_text,
                  training->countdown);
    }
    case OverviewRow::research:
      if (const auto tech = techMgr::getResearchingTech(row.plot))
        return wait(row, "tid90925"_text, tech->countdown);
      row.isWork = !isRebuilt(row) && hasOption(u.building[row.plot]->getDef(), BTN_STUDY);
      return;
    case OverviewRow::treatment:
      for (const auto* pool : {&u.revertingSoldiers, &u.revertingSoldiers_c, &u.revertingSoldiers_f})
        if (const auto healing = (*pool)[row.plot]) return wait(row, "tid90926"_text, healing->countdown);
      isRebuilt(row);
      return;
    case OverviewRow::tax:
      return allow(row, u.taxInfo["newFreeCount"].toInt() + u.taxInfo["newPayCount"].toInt(),
                   u.taxInfo["maxCount"].toInt());
    case OverviewRow::runeSearch: {
      const auto search = u.runeNormalSearch;
      if (!search) return;
      allow(row, search->freeNum, search->free);
      if (!row.isWork || search->freeTime.left() == 0) return;
      row.isWork = false;
      row.count.clear();
      return wait(row, "tid90928"_text, search->freeTime);
    }
    case OverviewRow::heroLevels:
      allow(row, u.lilian_upgradLv, u.lilian_upgradMax);
      row.isWork |= u.lilian_upgradMax == 0;
      return;
    case OverviewRow::guardPatrol: {
      constexpr int64_t patrolling = 1;
      const auto patrol = u.guard_patrol_info;
      if (!patrol) return;
      if (patrol->status == patrolling && patrol->countdown.left() > 0)
        return wait(row, "tid90593"_text, patrol->countdown);
      return allow(row, patrol->times, patrol->max);
    }
    case OverviewRow::sailing:
      allow(row, u.shipSailData->taskTm, u.shipSailData->taskMax);
      if (!row.isWork) return;
      row.isWork = std::ranges::any_of(
          u.warshipData, [](const auto& entry) { return entry.second->status == shipData::ready; });
      if (!row.isWork) row.status = "tid90929"_text;
  }
}

}  // namespace

std::vector<OverviewRow> overviewRows() {
  std::vector<OverviewRow> rows;
  for (const Section& section : sections) {
    int place = 0;
    for (const int64_t plot : section.plots) {
      if (!isListed(section.kind, plot)) continue;
      if (place == 0) rows.push_back({.name = section.name, .icon = section.icon});
      rows.push_back({.kind = section.kind, .plot = plot, .place = place++});
      fill(rows.back());
    }
  }
  return rows;
}
