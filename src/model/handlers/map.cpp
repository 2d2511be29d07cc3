// Cells, lords, bosses and troops of the world map.
#include <set>
#include <unordered_map>

#include "model/Journey.h"
#include "model/families.h"
#include "model/mapGeometry.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/records/map.h"
#include "protocol/codes.h"

namespace {

using U = State;
using W = WorldMapData;

// Compared with the third value of a mini entry, which follows x and y.
constexpr int64_t MINIMAP_KIND_FORT = 4;

std::shared_ptr<overLordData> lord(const Value& entry) {
  return std::make_shared<overLordData>(overLordData{entry});
}

void putOne(const std::shared_ptr<mapCellData>& cell) {
  // A cell with a negative key is left out, so putMapCell can pass on every tile around a place
  // without checking it.
  if (const int64_t key = cell->getKey(); key >= 0) mapRecords().mapCellDatas.put(key, cell);
}

/// The cell of a point as it was sent, and the boss on it.
std::shared_ptr<mapCellData> cellOf(const Value& point) {
  auto cell = std::make_shared<mapCellData>(me::tileOf(point), point["type"].toInt(), point);
  // All three boss fields must be there; a land point with only some of them is stored without a
  // boss.
  if (cell->pointType == POINT_LAND && point.has("bossId") && point.has("bossTime") && point.has("bossHp")) {
    auto boss = std::make_shared<bossData>(bossData{point});
    cell->bossId = boss->bossId;
    // Filed under the key of the cell, which is how getBossData and bossGone find it again.
    mapRecords().bossDatas.put(cell->getKey(), boss);
  }
  return cell;
}

void view(const Value& c) {
  // The old limit is the fallback when max_line is not sent.
  state().maxMarchLines = c["max_line"].toInt(state().maxMarchLines);

  // Owners are gathered before the points, because each cell looks up its owner here to get its
  // buffs.
  std::unordered_map<int64_t, Value> owners;
  for (const Value& owner : c["list"].items()) {
    if (!owner.has("uid")) continue;
    const int64_t uid = owner["uid"].toInt();
    // An owner sent without a name makes no lord record, but still goes into owners for the sake
    // of the buffs.
    if (owner.has("name")) mapRecords().overLordDatas.put(uid, lord(owner));
    owners[uid] = owner;
  }

  for (const Value& point : c["plist"].items()) {
    auto cell = cellOf(point);
    if (auto owner = owners.find(cell->originUid); owner != owners.end()) {
      for (const Value& entry : owner->second["buffs"].items()) {
        auto buff = std::make_shared<heroSkillData>(heroSkillData{entry});
        buff->tm = Deadline::seconds(entry["tm"]);
        cell->buffs.push_back(buff);
      }
    } else if (cell->pointType == POINT_THRONE) {
      // Reached only if the list has no owner for the cell. The point itself then describes the
      // lord, filed under the ownerId that the constructor of the cell worked out.
      mapRecords().throneDatas.put(cell->ownerId, lord(point));
    } else if (cell->pointType == POINT_CITY && cell->origin == 1) {
      mapRecords().overLordDatas.put(cell->ownerId, lord(point));
    }
    putMapCell(cell);
  }

  // These forts get bare cells through putOne, so no parts are laid around them. It has to run
  // before the flist loop, whose full cells then replace the bare ones.
  for (const Value& point : c["mini"].items())
    if (point[2].toInt() == MINIMAP_KIND_FORT)
      putOne(std::make_shared<mapCellData>(Tile{point[0].toInt(), point[1].toInt()}, POINT_FORT));

  for (const Value& fort : c["flist"].items()) {
    putMapCell(std::make_shared<mapCellData>(me::tileOf(fort), POINT_FORT, fort));
    // Updates a fort that is already known; the message does not create fort records.
    if (auto known = mapRecords().fortDatas[me::tileToFortId(me::tileOf(fort))]) known->update(fort);
  }
}

void point(const Value& c) {
  auto cell = cellOf(c);
  W& world = mapRecords();

  if (c.has("uid")) {
    if (cell->pointType == POINT_CITY && cell->origin == 1) {
      // Such a city has no player behind it in the list, so its lord may be created from the
      // point. For other cells only a lord already known is updated.
      if (auto known = world.overLordDatas[cell->ownerId])
        known->update(c);
      else
        world.overLordDatas.put(cell->ownerId, lord(c));
    } else if (auto known = world.overLordDatas[cell->originUid]) {
      known->update(c);
    }
    if (auto known = world.throneDatas[cell->ownerId]; known && cell->pointType == POINT_THRONE)
      known->update(c);
  }

  // Must be read before putMapCell replaces the cell, or the old type would be lost.
  auto before = getCellData(cell->crood);
  // True only on the update in which a stronghold gives way to something else.
  cell->oldStronghold =
      before && before->pointType == POINT_STRONGHOLD && cell->pointType != POINT_STRONGHOLD;
  putMapCell(cell);

  // Keeps the player's own city position in step with what the map shows.
  if (cell->pointType == POINT_CITY && cell->originUid == state().uid) state().majorCityCrood = cell->crood;
}

void marches(const Value& c) {
  for (Value entry : c["list"].items()) {
    // An attack is shown a second longer, so that it arrives with the news of its battle.
    if (entry["status"].toInt() == TROOP_STATE_ATTACK)
      entry.set("countdown", entry["countdown"].toNumber() + 1000);
    if (!entry.has("leader")) entry.set("leader", 1);  // only rallies say who leads
  }
}

void fortScores(const Value& c) {
  // Scores matter only for a cell that is held and has capture data; others are ignored.
  const auto fort = mapRecords().mapCellDatas[me::tileToKey(me::tileOf(c))];
  if (!fort || !fort->capture) return;
  // Each score starts the countdown over at its full length. With a capTime of 60 it shows 60
  // seconds again, whatever was left.
  fort->capture->capCountDown = Deadline::seconds(fort->capture->capTime);
  fort->capture->addScore = c["addScore"].toInt();
}

void marchesEnd(const Value& c) {
  for (const Value& entry : c["list"].items()) mapRecords().troopData.remove(entry["id"].toInt());
}

/// Garrisons of the throne stand in its middle, wherever they came from.
void throneTroops(const Value& c) {
  // In other scenes the garrisons keep the target they came with.
  if (state().curSceneId != SCENE_WORLD) return;
  for (const Value& entry : c["list"].items())
    if (entry["status"].toInt() == TROOP_STATE_THRONE_STATIONED)
      mapRecords().troopData[entry["id"].toInt()]->throneTarget = THRONE_TILE;
}

/// Another record, so that others see that the place has changed.
mapCellData& renew(const mapCellData& cell) {
  // The returned record is already in the map, so callers change it in place, while holders of the
  // old one still see the old values.
  auto now = std::make_shared<mapCellData>(cell);
  mapRecords().mapCellDatas.put(cell.getKey(), now);
  return *now;
}

void bossGone(const Value& c) {
  const int64_t key = me::tileToKey(me::tileOf(c));
  mapRecords().bossDatas.remove(key);
  // A boss may go from a tile whose cell is no longer held; then only the boss record is removed.
  if (const auto cell = mapRecords().mapCellDatas[key]) renew(*cell).bossId = -1;
}

/// Troops that stay on a tile for one of these reasons.
std::shared_ptr<worldTroopData> troopOn(Tile tile, std::initializer_list<int64_t> states) {
  for (const auto& troop : mapRecords().troopData.all())
    if (troop->m_OriPoint == tile && std::ranges::find(states, troop->m_Status) != states.end()) return troop;
  return nullptr;
}

}  // namespace

void overLordData::update(const Value& entry) {
  // Lays the sent fields over the last known entry and rebuilds the record from the result, so
  // fields that are not sent keep their values. The uid is skipped because a record does not
  // change its owner.
  Value merged = c.copy();
  for (const auto& [key, value] : entry.fields())
    if (key != "uid") merged.set(key, value);
  // The merged entry still holds the protection as it was once sent, and rebuilding starts it
  // afresh: 600 seconds sent 200 seconds ago would read 600 again, not 400. The running deadline
  // is therefore put back unless a new one came.
  const Deadline protection = protectedTime;
  *this = overLordData{merged};
  if (!entry.has("protectedTime")) protectedTime = protection;
}

mapCellData::mapCellData(Tile crood, int64_t pointType, const Value& entry)
    : Record(entry), crood(crood), pointType(pointType) {
  // A throne is owned by its own fort id. A place with origin 1 gets the fort id negated, so tile
  // id 12 gives owner -12, which keeps the two apart.
  if (pointType == POINT_FORT || pointType == POINT_THRONE) fortId = me::tileToFortId(crood);
  if (pointType == POINT_THRONE)
    ownerId = fortId;
  else if (origin == 1)
    ownerId = -me::tileToFortId(crood);
  // Capture stays empty unless it was sent, and fortScores relies on that.
  if (const Value& sent = c["capture"])
    capture = {Deadline::seconds(sent["capCountDown"]), sent["capTime"].toInt(), sent["addScore"].toInt()};
  // Has to stay last, since the lines above read from the entry. Anything needed later must be
  // copied into a field first.
  c = {};  // there are thousands of cells
}

int64_t mapCellData::getKey() const { return me::tileToKey(crood); }
const Value& mapCellData::getDef() const { return getMapEventAt(crood); }

int64_t mapCellData::getOccState() const {
  // The fort record, if it has a family, outweighs the state sent with the cell, because it can be
  // updated without the cell.
  auto fort = getFortData();
  if (!fort || !fort->famdata) return occState;
  return fort->famdata->mine == 1 ? OCC_STATE_ALLIED : OCC_STATE_HOSTILE;
}

std::shared_ptr<const bossData> mapCellData::getBossData() const {
  return hasBoss() ? mapRecords().bossDatas[getKey()] : nullptr;
}

std::shared_ptr<const overLordData> mapCellData::getOverLordData() const {
  return mapRecords().overLordDatas[ownerId];
}

std::shared_ptr<const overLordData> mapCellData::getThroneData() const {
  return mapRecords().throneDatas[ownerId];
}

std::shared_ptr<const fortData> mapCellData::getFortData() const {
  // Parts carry the fortId of their middle, so each tile of a fort leads to the same record.
  // Thrones give null here and have getThroneFortData instead.
  const bool isFort = pointType == POINT_FORT || pointType == POINT_FORT_PART;
  return isFort ? mapRecords().fortDatas[fortId] : nullptr;
}

const Value& mapCellData::getFortDef() const {
  const bool isFort = pointType == POINT_FORT || pointType == POINT_FORT_PART;
  return getFortCfgRows()[isFort ? std::to_string(fortId) : ""];
}

std::shared_ptr<const fortData> mapCellData::getThroneFortData() const {
  const bool isThrone = pointType == POINT_THRONE || pointType == POINT_THRONE_PART;
  return isThrone ? mapRecords().fortDatas[fortId] : nullptr;
}

std::shared_ptr<const worldTroopData> mapCellData::getStationTroop() const {
  return troopOn(crood, {TROOP_STATE_STATIONED, TROOP_STATE_THRONE_STATIONED});
}
std::shared_ptr<const worldTroopData> mapCellData::getEventTroop() const {
  return troopOn(crood, {TROOP_STATE_EVENT_OCCUPY});
}
std::shared_ptr<const worldTroopData> mapCellData::getArchTroop() const {
  return troopOn(crood, {TROOP_STATE_DIGGING});
}

std::shared_ptr<const mapCellData> getCellData(Tile tile) {
  return worldMapData().mapCellDatas[me::tileToKey(tile)];
}

std::shared_ptr<const overLordData> getMyOverLordData() { return mapRecords().overLordDatas[state().uid]; }

// Stores a cell along with the tiles it covers. Forts, master cities and thrones take up more than
// one tile, and each surrounding tile gets a part cell that answers for the whole.
void putMapCell(std::shared_ptr<mapCellData> cell) {
  int64_t partType = POINT_UNKNOWN;
  std::vector<Tile> parts;
  if (cell->pointType == POINT_FORT) {
    partType = POINT_FORT_PART;
    parts = getNeighbourCells(cell->crood);
  } else if (cell->pointType == POINT_MASTER_CITY) {
    partType = POINT_MASTER_CITY_PART;
    parts = getNeighbourCells(cell->crood);
  } else if (cell->pointType == POINT_THRONE) {
    // Away from home, from CROSS_ACT_ALLIANCE_WAR_A upwards, the throne covers only its neighbour
    // tiles instead of radius 3. The test goes by the order of the event codes.
    const bool isSmall = journey().isAway() && journey().event() >= CROSS_ACT_ALLIANCE_WAR_A;
    partType = POINT_THRONE_PART;
    parts = isSmall ? getNeighbourCells(cell->crood) : getCellsInRadius3(cell->crood);
  }
  for (Tile tile : parts) {
    // Parts are made without an entry, so what they share with the middle is copied by hand. A new
    // field that should be seen on all tiles has to be added here.
    auto part = std::make_shared<mapCellData>(tile, partType);
    part->ownerId = cell->ownerId;
    part->occState = cell->occState;
    part->fortId = cell->fortId;
    part->fortPoint = cell->fortPoint;
    part->eventId = cell->eventId;
    part->etime = cell->etime;
    part->data = cell->data;
    part->wagon = cell->wagon;
    part->giveup = cell->giveup;
    putOne(part);
  }
  // Stored last, so that the middle wins if the tiles around should include it.
  putOne(cell);
}

void lookAtTile(Tile middle) { state().curMapCrood = middle; }
void forgetMarches() { mapRecords().troopData.clear(); }
void forgetMarch(int64_t id) { mapRecords().troopData.remove(id); }
void forgetCells() { mapRecords().mapCellDatas.clear(); }
void forgetCell(Tile tile) { mapRecords().mapCellDatas.remove(me::tileToKey(tile)); }

std::vector<Tile> forgetGuestsGone() {
  // A deadline that was never set does not count as over, so guests without an end time stay.
  const auto isOver = [](Deadline until) { return until.isKnown() && until.left() <= 0; };
  std::vector<Tile> places;
  // Returns the tiles it changed. A boss and a find on one tile can end together, and the tile is
  // still listed once.
  for (const auto& [key, cell] : mapRecords().mapCellDatas) {
    const auto boss = cell->getBossData();
    const bool bossLeaves = boss && isOver(boss->bossTime),
               findLeaves = cell->hasEvent() && isOver(cell->etime);
    if (!bossLeaves && !findLeaves) continue;
    places.push_back(cell->crood);
    // Works on a renewed record, so that those holding the old cell can notice the change.
    mapCellData& now = renew(*cell);
    if (bossLeaves) now.bossId = -1;
    if (findLeaves) now.eventId = 0;
  }
  return places;
}

void forgetCells(const std::vector<int64_t>& far) {
  auto& map = mapRecords();
  for (const int64_t key : far) {
    map.mapCellDatas.remove(key);
    map.bossDatas.remove(key);
  }
  // The player's own lord is kept even when no cell of his city is left, since getMyOverLordData
  // looks him up there.
  std::set<int64_t> present{state().uid};
  for (const auto& [key, cell] : map.mapCellDatas) present.insert(cell->ownerId);
  // Collected first and removed afterwards, because removing while walking the same map would
  // upset the loop.
  std::vector<int64_t> strangers;
  for (const auto& [uid, lord] : map.overLordDatas)
    if (!present.contains(uid)) strangers.push_back(uid);
  for (const int64_t uid : strangers) map.overLordDatas.remove(uid);
}

// The order within a row matters for marches: the entries are amended, merged into troopData, and
// only then can throneTroops find the records it changes.
Rules mapRules() {
  return {
      {MsgType::WORLD_MAP_VIEW, ofThisMap, view},
      {MsgType::WORLD_POINT, ofThisMap, point},
      {MsgType::WORLD_ARMY_DP, ofThisMap, marches, merge(&W::troopData, "list", "id"), throneTroops},
      {MsgType::WORLD_ARMY_DP_UPDATE, ofThisMap, marches, merge(&W::troopData, "list", "id"), throneTroops},
      {MsgType::WORLD_MAP_ARMY_REMOVE_TABLE, ofThisMap, marchesEnd},
      {MsgType::WORLD_BATTLE_INFO, ofThisMap, remove(&W::troopData, "id")},
      {MsgType::WORLD_MAP_ARMY_STATE, ofThisMap},
      {MsgType::MAP_BOSS_REMOVE, ofThisMap, bossGone},
      {MsgType::CROSS_FLAG_SCORE_OUTER_UPDATE, fortScores},
      {MsgType::WORLD_MAP_PATH, copy({{"notice", &U::needaskBattle}})},
      {MsgType::WORLD_MAP_DP_TRADINGPOST, copy({{"x", &U::stageX}, {"y", &U::stageY}})},
  };
}
