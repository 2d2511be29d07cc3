// The way to where a task is done: "upBuilding:center", "studyTech:college|1,501|2,501".
#include <cmath>
#include <map>
#include <optional>

#include "alliance/alliance.h"
#include "city/city.h"
#include "common/Scene.h"
#include "common/Ways.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "items/items.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/WorldMapData.h"
#include "model/constants.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/records/map.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "rules/tileButtons.h"
#include "rune/rune.h"
#include "task/task.h"
#include "troops/troops.h"
#include "world/world.h"

namespace {

/// What stands behind the colon, between "|".
using Parts = std::vector<std::string>;

std::string part(const Parts& parts, size_t index) { return index < parts.size() ? parts[index] : ""; }
int64_t number(const Parts& parts, size_t index) { return Value(part(parts, index)).toInt(); }

bool isInCity() { return user().curSceneId == SCENE_CITY; }

/// A hand at a button of the HUD: the way is the player's to go.
void pointAtHud(std::string_view button) {
  winMgr::removeAllWindows();  // they would cover it
  const Node* scene = engine().scene().find(isInCity() ? "mainCity" : "pWorldMap");
  Node* found = scene ? scene->find(button) : nullptr;
  if (found && found->visible()) return hintAt(*found);
  if (journey().isAway()) showTip("notDuringServerBattle"_text);  // there is no search
}

/// Out to the map, and there to the search.
void pointAtMap(const Parts&) { pointAtHud(isInCity() ? "battleBtn" : "rune_Btn"); }

/// On the map, to the nearest such tile that is known, and to what can be done there; else to the search.
void openNearest(const Parts& parts, bool (*isMeant)(const TileFacts& facts)) {
  const auto away = [home = user().majorCityCrood](Tile tile) {
    return std::hypot(tile.x - home.x, tile.y - home.y);
  };
  std::optional<Tile> nearest;
  for (const auto& [key, cell] : worldMapData().mapCellDatas)
    if (isMeant(tileFacts(cell->crood)) && (!nearest || away(cell->crood) < away(*nearest)))
      nearest = cell->crood;
  nearest ? openWorldTile(*nearest) : pointAtMap(parts);
}
void openRival(const Parts& parts) {
  openNearest(parts, [](const TileFacts& facts) {
    return facts.point == POINT_CITY && facts.owner == OCC_STATE_HOSTILE && !facts.lordPoint;
  });
}
/// Where nothing keeps him from digging and building.
void openOwnLand(const Parts& parts) {
  openNearest(parts, [](const TileFacts& facts) {
    return facts.point == POINT_LAND && facts.owner == OCC_STATE_OWN && !facts.event && facts.boss < 0;
  });
}

/// Nobody can set out for that; the map at least shows who comes.
void awaitAttack(const Parts& parts) {
  if (isInCity()) pointAtMap(parts);
  showTip("howToWinDefence"_text);
}

// ---------------------------------------------------------------- in the city

void build(const Parts& parts) {
  const std::string type = part(parts, 0);
  const int64_t count =
      buildingState().buildingTypeNum[type].toInt() + countBuildingDateLine(type, BUILD_STATE_STRUCT);
  if (count >= std::max<int64_t>(number(parts, 1), 1)) return void(focusBuildingOfType(type));
  openBuildShop(type);
}

void train(const Parts& parts) {
  const std::string type = part(parts, 0);
  const auto openAt = [soldier = number(parts, 1)](Node* building) {
    if (building) openTraining(building->tag, soldier);
  };
  // The building is known once the view rests on it.
  auto found = std::make_shared<Weak<Node>>();
  const auto then = ownerless([found, openAt] { openAt(found->get()); });
  *found = type == "any"
               ? focusBuildingOfTypes({BUILDING_TYPE_BARRACK, BUILDING_TYPE_RANGE, BUILDING_TYPE_HORSE,
                                       BUILDING_TYPE_SIEGE, BUILDING_TYPE_WONDER},
                                      then)
               : focusBuildingOfType(type, then);
}

/// Who has only the lowest kinds has nothing to promote them to: the building comes first.
void promote(const Parts& parts) {
  const std::string type = part(parts, 0);
  const bool isPossible = std::ranges::any_of(buildingState().building, [&](const auto& one) {
    const Value& def = one.second->getDef();
    const Value kinds = parsePairs(def["show"].text());
    return def["type"].text() != BUILDING_TYPE_DOOR && (type == "any" || def["type"].text() == type) &&
           std::ranges::count_if(kinds.items(), [](const Value& kind) { return kind[1].toInt() <= 0; }) > 1;
  });
  isPossible ? train(parts) : openBuildingUpgrade(type == "any" ? std::string(BUILDING_TYPE_BARRACK) : type);
}

/// Of "1,150101", "2,250101", ... what is for the player's culture.
int64_t techOf(const Parts& parts) {
  int64_t tech = 0;
  for (const std::string& text : parts)
    if (const auto pair = me::splitStr(text, ','); pair.size() > 1)
      if (Value(pair[0]).toInt() == user().countryId) tech = Value(pair[1]).toInt();
  return tech;
}

void openTech(const std::string& type, int64_t techid) {
  if (type == BUILDING_TYPE_TOWER) return void(focusBuildingOfType(type, openFlags));
  auto found = std::make_shared<Weak<Node>>();
  *found = focusBuildingOfType(type, ownerless([found, techid] {
                                 if (*found) openResearch((*found)->tag, techid);
                               }));
}

/// What is to be studied is named by its TECH_UPDATE row, what is to be raised by its `techid`.
void study(const Parts& parts) {
  openTech(part(parts, 0), cfgStore().row(CfgType::TECH_UPDATE, techOf(parts))["techid"].toInt());
}
void raiseTech(const Parts& parts) { openTech(part(parts, 0), techOf(parts)); }

/// Anything, or what is asked for.
void harvest(const Parts& parts) {
  const Resource* wanted = findResource(number(parts, 0));
  focusHarvestBuilding(wanted ? wanted->field : "");
}

void heal(const Parts&) { focusBuildingOfType(BUILDING_TYPE_ABBEY, openHospital); }

/// Runes are searched for without an altar, too; guardians only fight who has one.
bool hasAltar() { return buildingState().buildingTypeNum[BUILDING_TYPE_ALTAR].toInt() > 0; }
void searchRunes(const Parts&) {
  hasAltar() ? void(openBuildingMenuOfType(BUILDING_TYPE_ALTAR)) : openRuneSearch();
}
void findGuardians(const Parts&) {
  if (hasAltar()) return openWorldSearch(SEARCH_GUARDIANS);
  isInCity() ? void(openBuildShop(std::string(BUILDING_TYPE_ALTAR))) : pointAtHud("homeBtn");
}

// ---------------------------------------------------------------- everywhere

/// The plot with the most to shorten by speed-ups of that sort; 0 if there is none.
int64_t longestWork(int64_t speedUps) {
  int64_t longest = 0;
  double most = 0;
  const auto compare = [&](const auto& plots) {
    for (const auto& [plot, one] : plots) {
      const PlotWork work = workOn(plot);
      const bool fits = speedUps == BUILD_STATE_COMMON || speedUps == work.state;
      if (const double left = work.left() - work.free; fits && left > most) longest = plot, most = left;
    }
  };
  compare(buildingState().building);
  compare(buildingState().buildingDateLine);  // what is still being built
  return longest;
}

/// The backpack has no use for speed-ups.
void useItem(const Parts& parts) {
  const int64_t item = number(parts, 0);
  const int64_t sort = cfgStore().row(CfgType::ETC, item)["useType"].toInt();
  if (sort >= BUILD_STATE_COMMON && sort <= BUILD_STATE_MAKE) {
    if (const int64_t plot = longestWork(sort)) return openSpeedUp(plot);
    showTip("speedUpsNeedWork"_text);
  }
  item ? openBackpackAt(item) : openBackpack();
}

/// Those that depend on where the player is, or on more than the name.
struct TaskWay {
  void (*inCity)(const Parts& parts);
  void (*onMap)(const Parts& parts) = [](const Parts&) { pointAtHud("homeBtn"); };
};
TaskWay everywhere(void (*go)(const Parts& parts)) { return {go, go}; }

const TaskWay* wayOf(std::string_view key) {
  static const std::map<std::string_view, TaskWay> ways{
      {"battleByRoad", {pointAtMap, [](const Parts&) { pointAtHud("fortBtn"); }}},
      {"buildStation", {pointAtMap, openOwnLand}},
      {"detect", {pointAtMap, [](const Parts&) { openWorldSearch(SEARCH_EVENTS); }}},
      {"dig", {pointAtMap, openOwnLand}},
      {"event", {pointAtMap, [](const Parts&) { openWorldSearch(SEARCH_MONSTERS); }}},
      {"pillage", {pointAtMap, openRival}},
      {"pvpCenterVic", {pointAtMap, openRival}},
      {"pvpDefVic", everywhere(awaitAttack)},
      {"pvpKillNum", {pointAtMap, openRival}},
      {"capLand", {pointAtMap, [](const Parts&) { openWorldSearch(SEARCH_EVENTS); }}},

      {"collect", {[](const Parts&) { focusResourcePoint(); }}},
      {"creBuilding", {build}},
      {"dailyBuilding", {[](const Parts&) { openAnyUpgrade(); }}},
      {"dailyTech", {[](const Parts&) { focusStudyBuilding(); }}},
      {"farmerAllot", {[](const Parts&) { openAllotment(); }}},
      {"gather", {harvest}},
      {"help", {heal}},
      {"relicComp", {[](const Parts&) { openBuildingMenuOfType(BUILDING_TYPE_ALTAR); }}},
      {"relicSearch", {searchRunes}},
      {"soldierUpLevel", {promote}},
      {"studyTech", {study}},
      {"taxation", {[](const Parts&) { openBuildingMenuOfType(BUILDING_TYPE_CENTER); }}},
      {"tradeArmy", {train}},
      {"upBuilding", {[](const Parts& parts) { openBuildingUpgrade(part(parts, 0)); }}},
      {"upBuildNum", {[](const Parts& parts) { focusBuildingForLevel(part(parts, 0), number(parts, 1)); }}},
      {"upTech", {raiseTech}},

      {"explore", everywhere([](const Parts&) { openWorldSearch(SEARCH_BARBARIANS); })},
      {"relicFight", everywhere(findGuardians)},
      {"itemUse", everywhere(useItem)},
      {"joinUnions", everywhere([](const Parts&) { openAlliance(); })},
      {"unionHelp", everywhere([](const Parts&) { openAllianceHelp(); })},
  };
  const auto way = ways.find(key);
  return way == ways.end() ? nullptr : &way->second;
}

}  // namespace

void goToTask(const Value& row) {
  const std::string place = row["comConType"].toText();
  const auto words = me::splitStr(place, ':');
  if (words.empty()) return;
  if (const Way* way = Ways::find(words[0])) return way->go();
  const TaskWay* way = wayOf(words[0]);
  if (!way) return;
  Parts parts;
  if (words.size() > 1)
    for (const std::string_view text : me::splitStr(words[1], '|')) parts.emplace_back(text);
  (isInCity() ? way->inCity : way->onMap)(parts);
}
