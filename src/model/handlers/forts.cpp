// Forts, strongholds and the roads between forts.
#include <algorithm>
#include <map>

#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/families.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "model/records/map.h"
#include "model/records/soldiers.h"
#include "model/text.h"

namespace {

using U = State;
using W = WorldMapData;

// Messages name a fort by its tile, while the records are keyed by fort id. Handlers that look in
// fortDatas with a raw message go through here.
int64_t fortIdOf(const Value& c) { return me::tileToFortId(me::tileOf(c)); }

// Forts are added or replaced one by one and nothing is cleared, so a fort that the message leaves
// out keeps its record.
void fortMap(const Value& c) {
  for (const Value& entry : c["list"].items()) {
    auto fort = std::make_shared<fortWorldItem>(fortWorldItem{entry});
    state().fortWorldData.put(fort->id, fort);
  }
}

/// All that it holds now: the player may be in another one, or have missed that some were lost.
void allianceForts(const Value& c) {
  // Every fort is first taken as not held. A fort that the list leaves out, or lists without mine
  // = 1, thus ends with occ 0.
  for (const auto& fort : mapRecords().fortDatas.all()) fort->occ = 0;
  for (const Value& entry : c["list"].items())
    if (auto fort = mapRecords().fortDatas[fortIdOf(entry)]) {
      // The value is taken for each known fort in the list, even one that isn't the player's own;
      // occ needs mine = 1 as well.
      fort->occValue = entry["occValue"].toInt();
      if (entry["mine"].toInt() == 1) fort->occ = 1;
    }
}

// A change and not a whole list: forts that aren't named keep their occ, unlike in allianceForts.
void fortsTaken(const Value& c) {
  for (const Value& entry : c["list"].items())
    if (auto fort = mapRecords().fortDatas[fortIdOf(entry)]) fort->occ = entry["occ"].toInt();
}

// The start is kept in two records, the one built from the tables and the one for the world map.
// Each is looked up by itself, since one may exist without the other.
void trialBegan(const Value& c) {
  const int64_t id = fortIdOf(c), start = c["st"].toInt();
  if (auto fort = mapRecords().fortDatas[id]) fort->start = start;
  if (auto known = state().fortWorldData[id]) known->start = start;
}

// Brings one fort up to date in three places: the world map's item, the table's record and the map
// cell. Each is looked up on its own, so the order of earlier messages doesn't matter.
void fortChanged(const Value& c) {
  auto item = std::make_shared<fortWorldItem>(fortWorldItem{c});
  if (auto known = state().fortWorldData[item->id]) {
    // The item is built from the message alone, so the icon must be carried over before the copy
    // below overwrites the known one. The copy goes into the existing object, so whoever shares it
    // sees the new values.
    item->duoqiIcon = known->duoqiIcon;
    *known = *item;
  } else {
    state().fortWorldData.put(item->id, item);
  }
  if (auto fort = mapRecords().fortDatas[item->id]) {
    // update() leaves giveup and occ alone, so both are set separately after it.
    fort->update(c);
    fort->giveup = item->giveup;
    fort->occ = c["mine"].toInt();
  }
  const Tile at{item->x, item->y};
  // On the map the cell is built anew from the message. Elsewhere only a cell that is already
  // known gets its state and giveup changed, and an unknown tile stays unknown.
  if (journey().isOnMap()) return putMapCell(std::make_shared<mapCellData>(at, POINT_FORT, c));
  if (const auto known = getCellData(at)) {
    // The change is made in a copy that then goes through putMapCell, so the cell that others may
    // hold isn't altered under them.
    auto now = std::make_shared<mapCellData>(*known);
    now->occState = c["state"].toInt();
    now->giveup = item->giveup;
    putMapCell(now);
  }
}

// The whole record is replaced, with nothing kept from the one before. The server that sent the
// message picks the set, not the place where the player is now.
void strongholdChanged(const Value& c, ServerKind from) {
  journey().strongholds(from).put(c["strongHoldId"].toInt(), std::make_shared<bastionData>(bastionData{c}));
}

void strongholdGone(const Value& c, ServerKind from) {
  journey().strongholds(from).remove(c["strongHoldId"].toInt());
}

void strongholds(const Value& c, ServerKind from) {
  // Cleared first, so strongholds missing from the list are gone afterwards, and an empty list
  // leaves none.
  journey().strongholds(from).clear();
  for (const Value& one : c["list"].items()) strongholdChanged(one, from);
}

}  // namespace

// Away from home the name goes through textOrTid, as it may stand for a text and not be one
// itself. At home it is taken as it was told.
std::string holderName(const Value& told) { return journey().isAway() ? textOrTid(told) : told.toText(); }

// The row depends on where the player is now, because getFortCfgRows picks the table. The same id
// can give other values after a journey, so don't hold the reference across one.
const Value& fortData::getDef() const { return getFortCfgRows()[std::to_string(id)]; }
Tile fortData::getFortPoint() const { return me::fortIdToTile(id); }
// Whole division by the region's size of 50 tiles: a fort at 120, 75 lies in region 2, 1.
Tile fortData::getRegionCell() const { return {getFortPoint().x / 50, getFortPoint().y / 50}; }

void fortData::update(const Value& entry) {
  // Emptied first, so a message without a name leaves the fort with no holder and not with the
  // last one.
  famdata.reset();
  if (entry.has("name")) famdata = {holderName(entry["name"]), entry["mine"].toInt(), entry["camp"].toText()};
  oType = entry["type"].toInt();
  dtime = Deadline(entry["countDown"]);
  start = entry["start"].toInt();
  defense = entry["defense"].toInt();
  srcDefense = entry["srcDefense"].toInt();
  npc = entry["npc"];
  srcNpc = entry["srcNpc"];
  focc = entry["focc"].toInt();
  // The hero keeps its value when the message has none. The fields above have no such fallback, so
  // a message must bring them all.
  heroId = entry["heroId"].toInt(heroId);
}

// The level picks the row, and being away picks the table, so a level has its own row on each
// side.
const Value& bastionData::getDef() const {
  const bool isCross = journey().isAway();
  return cfgStore().row(isCross ? CfgType::CROSS_STRONG_HOLD : CfgType::BASTION_DATA, strongHoldLv);
}

// An army is a list of pairs of soldier id and number: [[1, 100], [4, 50]] gives 150.
int64_t bastionData::getBastionSoldierNum() const {
  int64_t sum = 0;
  for (const Value& soldiers : army.items()) sum += soldiers[1].toInt();
  return sum;
}

// Kinds with a number of zero or less are left out, so a caller can take each entry as soldiers
// that are there.
ById<soldierNumData> bastionData::getArmyMap() const {
  ById<soldierNumData> map;
  for (const Value& soldiers : army.items())
    if (const int64_t id = soldiers[0].toInt(), num = soldiers[1].toInt(); num > 0)
      map.put(id, std::make_shared<soldierNumData>(id, num));
  return map;
}

void forgetStrongholds() { mapRecords().bastionData.clear(); }
// Changes the name in place; an id that isn't known is ignored.
void renameStronghold(int64_t id, const std::string& name) {
  if (const auto hold = mapRecords().bastionData[id]) hold->name = name;
}

// Soldiers at home count by their number, those in strongholds by whether the army has entries at
// all.
bool hasSoldiers() {
  return std::ranges::any_of(state().soldierData, [](const auto& entry) { return entry.second->num > 0; }) ||
         std::ranges::any_of(mapRecords().bastionData,
                             [](const auto& entry) { return entry.second->army.size() > 0; });
}

// Home has one table. Away, the flag contest has a table of its own and the other contests share
// one.
const Value& getFortCfgRows() {
  if (!journey().isAway()) return cfgStore()[CfgType::FORTDATA];
  return cfgStore()[journey().isAt(CROSS_ACT_FLAG) ? CfgType::NETBATTLE_FLAG_FORTDATA
                                                   : CfgType::NETBATTLE_FORTDATA];
}

// Builds the forts from the table for the place where the player is now, so it has to run again
// once that changes. All records are new: holders, occ and timers are gone until the messages
// bring them again.
void initFortDatas() {
  W& world = mapRecords();
  world.fortDatas.clear();
  world.fortDesc.clear();

  std::map<std::string, int64_t> heroes;  // the first of each type
  for (const Value& hero : cfgStore()[CfgType::HERO].items())
    if (hero["level"].toInt() == 1) heroes.emplace(hero["herotype"].toText(), hero["id"].toInt());

  for (const Value& row : getFortCfgRows().items()) {
    auto fort = std::make_shared<fortData>(row["id"].toInt());
    if (auto hero = heroes.find(row["herotype"].toText()); hero != heroes.end())
      fort->heroDefId = hero->second;
    // The column lists guards with commas between them, and only their number counts: three names
    // give 3. With none the fort shows "-". Both the present and the original number start from
    // it, until update() brings the real ones.
    const size_t guards = me::splitStr(row["capNpc"].text(), ',').size();
    fort->npc = fort->srcNpc = guards ? Value(guards) : Value("-");
    world.fortDatas.put(fort->id, fort);

    // "Speed:0.1,Carry:0.2" and "12:March speed:10%|13:Load:20%"
    const Value grants = parsePairs(row["ext"].text());
    const auto texts = me::splitStr(row["desc"].text(), '|');
    // The first text belongs to the first grant, and so on, up to the end of the shorter list. In
    // the example above, "Speed" gets "March speed:+", the middle part of its text. A grant that
    // an earlier fort has described already keeps those words.
    for (size_t i = 0; i < std::min(grants.size(), texts.size()); ++i)
      if (const auto parts = me::splitStr(texts[i], ':'); parts.size() > 1)
        world.fortDesc.try_emplace(grants[i][0].toText(), FortData::Bonus{std::string(parts[1]) + ":+"});
  }
}

// Needs the forts of initFortDatas with their occ already told, as well as the place of the main
// city. It starts from empty lists, so it can run again after any of these change.
void buildFortRoads() {
  constexpr int64_t FORT_ROAD_STEP = 50;
  W& world = mapRecords();
  world.sortFortDatas.clear();
  world.lineSegmentDatas.clear();

  const auto road = [&](Tile a, Tile b) {
    // A key met before gives back the segment made then, with its state, so going over the same
    // road twice neither doubles nor resets it.
    const int64_t key = me::segmentKey(a, b);
    auto segment = world.lineSegmentDatas[key];
    if (!segment)
      world.lineSegmentDatas.put(key, segment = std::make_shared<lineSegmentData>(lineSegmentData{key}));
    return segment;
  };
  for (const auto& fort : world.fortDatas.all()) {
    const Tile at = fort->getFortPoint();
    // Kept on the fort because the sort at the end goes by it.
    fort->dis = marchDistance(state().majorCityCrood, at);
    world.sortFortDatas.push_back(fort);
    for (Tile way : {Tile{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
      // Held at zero, so that a road doesn't leave the map: from x = 30 a step of -50 ends at 0
      // and not at -20.
      const Tile next{std::max<int64_t>(0, at.x + way.x * FORT_ROAD_STEP),
                      std::max<int64_t>(0, at.y + way.y * FORT_ROAD_STEP)};
      auto segment = road(at, next);
      // The state is raised here and not lowered, so a segment reached again from a fort that
      // isn't held stays marked. The order of the forts thus makes no difference.
      if (fort->occ == 1) segment->state = 1;
    }
  }
  // The post is told as exactly two points, and the road between them is marked as held whoever
  // has the forts. Anything else than two points means no such road.
  if (const Value& post = world.postFortData; post.size() == 2)
    road({post[0]["x"].toInt(), post[0]["y"].toInt()}, {post[1]["x"].toInt(), post[1]["y"].toInt()})->state =
        1;
  // Nearest to the main city first. Forts at equal distance may come in either order.
  std::ranges::sort(world.sortFortDatas, {}, [](const auto& fort) { return fort->dis; });
}

// The post that buildFortRoads reads comes with WORLD_FORTRESS_INIT. The list of the alliance's
// forts is kept as it came and also spread over the fort records by allianceForts.
Rules fortRules() {
  return {
      {MsgType::WORLD_FORTRESS_INIT, copy({{"point", &U::plotData},
                                           {"mpoint", &U::allianceplot},
                                           {"battleList", &U::battleList},
                                           {"show", &U::show_throne_flag},
                                           {"post", &W::postFortData}})},
      {MsgType::WORLD_FORTRESS_FAMILY_INIT, fortMap},
      {MsgType::FAMILY_FORT_LIST, keep(&U::fort_data), allianceForts},
      {MsgType::WORLD_FORTRESS_UPDATE, update({{"drillCount", &U::drillCount}}), fortsTaken},
      {MsgType::WORLD_FORTRESS_FAMILY_UPDATE, ofThisMap, fortChanged},
      {MsgType::WORLD_FORT_HERO_OPEN, trialBegan},
      {MsgType::WORLD_STRONG_HOLD_UPDATE, strongholdChanged},
      {MsgType::WORLD_STRONG_HOLD_REMOVE, strongholdGone},
      {MsgType::WORLD_STRONG_HOLD_LIST, strongholds},
  };
}
