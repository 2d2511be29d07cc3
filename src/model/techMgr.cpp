/*
 * Answers questions about technologies by joining two sources: rows of the configuration tables,
 * one per technology and level, and the records in state() of what the player or the alliance has.
 * The city's records are kept by row id, so one technology can have several, while the alliance's
 * are kept by techid, one for each. The trees are built from the first-level rows, taking the
 * existing record where there is one and a placeholder where there is none. unlockTechViews()
 * works on the tree that was filled last, so one of the functions that fill techTypeDatas has to
 * run before it.
 */
#include "model/techMgr.h"

#include <algorithm>

#include "model/PlayerData.h"
#include "model/State.h"
#include "model/economy.h"
#include "model/records/buildings.h"
#include "model/text.h"

namespace {

// Returns the first match in table order. Without one it returns a shared empty Value, so callers
// can read ["id"] from the result directly and get 0.
const Value& find(CfgType kind, int64_t techid, int64_t level, int64_t countryId = 0) {
  static const Value none;
  for (const Value& row : cfgStore()[kind].items())
    if (row["techid"].toInt() == techid && row["level"].toInt() == level &&
        (countryId == 0 || row["countryId"].toInt() == countryId))
      return row;
  return none;
}

// Stays 0 for a techid that has no rows, and looks at the rows of all cultures.
int64_t highestLevel(CfgType kind, int64_t techid) {
  int64_t highest = 0;
  for (const Value& row : cfgStore()[kind].items())
    if (row["techid"].toInt() == techid) highest = std::max(highest, row["level"].toInt());
  return highest;
}

// The levels asked for are ignored: "21001:3" yields the id of the level 1 row of 21001. A need
// without such a row is left out, so the result can be shorter than the list of needs.
std::vector<int64_t> needIds(CfgType kind, const Value& row) {
  std::vector<int64_t> ids;
  for (auto [techid, level] : techMgr::parseTechNeeds(row["needtekId"]))
    if (const Value& first = find(kind, techid, 1)) ids.push_back(first["id"].toInt());
  return ids;
}

// These two take records of the city and of the alliance alike, as both have getDef().
int64_t techidOf(const auto& tech) { return tech.getDef()["techid"].toInt(); }
int64_t levelOf(const auto& tech) { return tech.getDef()["level"].toInt(); }

/// The player's record of a technology: what is being researched, or else the highest level.
std::shared_ptr<const techData> ownTech(int64_t techid, bool researchFirst) {
  std::shared_ptr<const techData> best;
  for (const auto& [id, tech] : state().techServerDatas) {
    if (techidOf(*tech) != techid) continue;
    // Wins at once, whatever its level. Without researchFirst, a row under research competes by
    // level like the others.
    if (researchFirst && tech->lockStatus == TECH_TECHING) return tech;
    if (!best || levelOf(*tech) > levelOf(*best)) best = tech;
  }
  return best;
}

/// First levels of what the player's culture may research in a type of building.
std::vector<Value> firstLevels(std::string_view type) {
  std::vector<Value> rows;
  for (const Value& row : cfgStore()[CfgType::TECH_UPDATE].items())
    if (row["type"].text() == type && row["level"].toInt() == 1 &&
        row["countryId"].toInt() == user().countryId)
      rows.push_back(row);
  return rows;
}

// The key is defId as it is now, so a view's defId must be final before it is added.
void addView(std::shared_ptr<const techData> view) { state().techTypeDatas.put(view->defId, view); }

}  // namespace

namespace techMgr {

// "21001:3,21005:1" becomes {21001: 3, 21005: 1}. If a techid occurs twice, the last level counts.
// An empty text gives no needs, which the callers treat as fulfilled.
std::map<int64_t, int64_t> parseTechNeeds(const Value& text) {
  std::map<int64_t, int64_t> needs;
  const Value pairs = parsePairs(text.text());
  for (const Value& pair : pairs.items()) needs[pair[0].toInt()] = pair[1].toInt();
  return needs;
}

int64_t getTechId(int64_t techid, int64_t level, int64_t countryId) {
  return find(CfgType::TECH_UPDATE, techid, level, countryId)["id"].toInt();
}
int64_t getMaxTechLevel(int64_t techid) { return highestLevel(CfgType::TECH_UPDATE, techid); }
std::vector<int64_t> getTechNeedIds(const Value& row) { return needIds(CfgType::TECH_UPDATE, row); }

// Rows still under research don't count: with level 3 finished and level 4 in research the answer
// is 3.
int64_t getTechLevel(int64_t techid) {
  int64_t level = 0;
  for (const auto& [id, tech] : state().techServerDatas)
    if (tech->lockStatus != TECH_TECHING && techidOf(*tech) == techid)
      level = std::max(level, levelOf(*tech));
  return level;
}
bool isTechReached(int64_t techid, int64_t level) { return getTechLevel(techid) >= level; }

// The result is the shared techTypeDatas itself, so the next call for another type replaces its
// content.
const ById<techData>& getTechViewsByType(std::string_view type) {
  state().techTypeDatas.clear();
  for (const Value& row : firstLevels(type)) {
    auto own = ownTech(row["techid"].toInt(), false);
    addView(own ? own : std::make_shared<techData>(row["id"].toInt(), TECH_UNUSED));
  }
  return state().techTypeDatas;
}

const ById<techData>& initTechTypeDatas(std::string_view type) {
  state().techTypeDatas.clear();
  for (const Value& row : firstLevels(type)) {
    auto own = ownTech(row["techid"].toInt(), true);
    // A copy, unlike in getTechViewsByType(), because the view's defId and lockStatus may change
    // below and the player's own record must keep its values.
    auto view =
        own ? std::make_shared<techData>(*own) : std::make_shared<techData>(row["id"].toInt(), TECH_UNUSED);
    // With level 4 in research the view shows the row of level 3 but keeps the status
    // TECH_TECHING. At level 1 there is nothing below, so the view keeps its row.
    if (view->lockStatus == TECH_TECHING && levelOf(*view) > 1)
      if (int64_t below = getTechId(techidOf(*view), levelOf(*view) - 1, user().countryId))
        view->defId = below;
    addView(view);
  }
  unlockTechViews();
  return state().techTypeDatas;
}

// Only views that are still TECH_UNUSED are tested, so a second call returns just what has been
// unlocked since. Needs are compared with the player's records and not with the views, so
// unlocking one view never unlocks another. A technology without needs is unlocked at once.
ById<techData> unlockTechViews() {
  ById<techData> unlocked;
  for (const auto& view : state().techTypeDatas.all()) {
    if (view->lockStatus != TECH_UNUSED) continue;
    const auto needs = parseTechNeeds(view->getDef()["needtekId"]);
    if (!std::ranges::all_of(needs, [](const auto& need) { return isTechReached(need.first, need.second); }))
      continue;
    view->lockStatus = TECH_UNLOCKED;
    unlocked.put(view->defId, view);
  }
  return unlocked;
}

std::shared_ptr<const techData> getStudiedTech(int64_t techid) {
  for (const auto& [id, tech] : state().techServerDatas)
    if (tech->lockStatus == TECH_TECHING && techidOf(*tech) == techid) return tech;
  return nullptr;
}

std::shared_ptr<const techData> getResearchingTech(int64_t plot) {
  for (const auto& [id, tech] : state().techServerDatas)
    if (tech->buildIndex == plot && tech->lockStatus == TECH_TECHING) return tech;
  return nullptr;
}

// Falls back to the first record found for the plot, which need not be the one of the highest
// level.
std::shared_ptr<const techData> getResearchTech(int64_t plot) {
  if (auto researching = getResearchingTech(plot)) return researching;
  for (const auto& [id, tech] : state().techServerDatas)
    if (tech->buildIndex == plot) return tech;
  return nullptr;
}

const Value& getResearchTechDef(int64_t plot) {
  auto tech = getResearchTech(plot);
  return cfgStore().row(CfgType::TECH_UPDATE, tech ? tech->defId : 0);
}

// Depends on curToftid, the plot chosen last: the building there and its workers go into the time.
// Without a building on it the row's plain time1 is used.
double getResearchTime(const Value& row) {
  auto building = state().building[state().curToftid];
  return building ? getTechTime(row, building->getDef(), double(building->worker)) : row["time1"].toNumber();
}

// Looks the record up anew for each removal instead of removing while iterating over the
// container. Views of the plot go back to TECH_UNUSED, so the next unlockTechViews() tests their
// needs again.
void removeResearchAt(int64_t plot) {
  while (auto tech = getResearchingTech(plot)) state().techServerDatas.remove(tech->defId);
  for (const auto& view : state().techTypeDatas.all())
    if (view->buildIndex == plot && view->lockStatus == TECH_TECHING) view->lockStatus = TECH_UNUSED;
}

int64_t getFamilyTechId(int64_t techid, int64_t level) {
  return find(CfgType::TECH_FAMILY, techid, level)["id"].toInt();
}

// A record in another state than researching or used gives 0, although the alliance has one.
int64_t getFamilyTechCurId(int64_t techid) {
  auto tech = state().familyTechServerDatas[techid];
  return tech && (tech->lockStatus == TECH_TECHING || tech->lockStatus == TECH_USED) ? tech->defId : 0;
}

int64_t getMaxFamilyTechLevel(int64_t techid) { return highestLevel(CfgType::TECH_FAMILY, techid); }

std::vector<int64_t> getFamilyTechNeedIds(int64_t techid) {
  return needIds(CfgType::TECH_FAMILY, find(CfgType::TECH_FAMILY, techid, 1));
}

// The record names the level being worked on unless it is TECH_USED, so one level is taken off:
// level 4 in research gives 3, level 1 gives 0.
int64_t getFamilyTechLevel(int64_t techid) {
  auto tech = state().familyTechServerDatas[techid];
  return tech ? levelOf(*tech) - (tech->lockStatus != TECH_USED) : 0;
}
bool isFamilyTechReached(int64_t techid, int64_t level) { return getFamilyTechLevel(techid) >= level; }

// 0 is ruled out first because getFamilyTechCurId() also answers 0 for none, and the two would
// compare as equal. A row under research counts as active.
bool isFamilyTechActive(int64_t defId) {
  return defId != 0 &&
         getFamilyTechCurId(cfgStore().row(CfgType::TECH_FAMILY, defId)["techid"].toInt()) == defId;
}

bool isFamilyTechRequiredBy(int64_t needed, int64_t techid) {
  return parseTechNeeds(find(CfgType::TECH_FAMILY, techid, 1)["needtekId"]).contains(needed);
}

// Needs familyTechServerDatas to be up to date, as both the records and the unlocking come from
// it. The alliance's own records are put into the tree without being copied, so a change to one
// shows in both places.
const ById<familyTechData>& initFamilyTechDatas() {
  for (const Value& row : cfgStore()[CfgType::TECH_FAMILY].items()) {
    if (row["level"].toInt() != 1) continue;
    const int64_t techid = row["techid"].toInt();
    auto tech = state().familyTechServerDatas[techid];
    if (!tech) {
      const auto needs = parseTechNeeds(row["needtekId"]);
      const bool unlocked = std::ranges::all_of(
          needs, [](const auto& need) { return isFamilyTechReached(need.first, need.second); });
      tech = std::make_shared<familyTechData>(row["id"].toInt(), unlocked ? TECH_UNLOCKED : TECH_UNUSED);
    }
    state().familyTechDatas.put(techid, tech);
  }
  return state().familyTechDatas;
}

}  // namespace techMgr
