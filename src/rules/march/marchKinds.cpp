/*
 * Holds one constant table row for each march status, with the icon, the player's order and what
 * is told of the enemy. marchKind() searches the table and falls back to a default row, so callers
 * need no check for a status it lacks. placeOf() and mayOrder() take one column of that row and
 * combine it with the march's own record. The odds column points to the small functions at the
 * top, which judge the target cell and accept null for it.
 */
#include "rules/march/marchKinds.h"

#include <algorithm>

#include "model/records/kingdom.h"
#include "model/records/map.h"
#include "model/state/alliance.h"
#include "model/state/kingdom.h"
#include "protocol/codes.h"

namespace {

using K = MarchKind;

// ---- what is known of those who await a march

bool isHostile(const mapCellData* target) { return target && target->occState == OCC_STATE_HOSTILE; }

K::Odds nobody(const mapCellData*) { return K::hidden; }
// Null counts as free land here. A land cell with any occupant, or a cell of another type, gives
// unknown.
K::Odds onLand(const mapCellData* target) {
  const bool isFree = !target || (target->pointType == POINT_LAND && target->occState == OCC_STATE_NONE);
  return isFree ? K::known : K::unknown;
}
// The fight is tested first, so guards that fight are known even where the occupant is hostile.
// Null passes both tests and ends as hidden.
K::Odds atEvent(const mapCellData* target) {
  if (target && isFight(*target)) return K::known;
  return isHostile(target) ? K::unknown : K::hidden;
}
// Null is not hostile and therefore gives known, while ofBosses() gives unknown for it.
K::Odds ofPlunder(const mapCellData* target) { return isHostile(target) ? K::unknown : K::known; }
K::Odds ofBosses(const mapCellData* target) {
  constexpr int64_t runeGuardian = 4;
  // A cell may carry no boss record, and the pointer has to be tested before getDef(). Both a
  // missing cell and a missing boss end as unknown.
  const auto boss = target ? target->getBossData() : nullptr;
  return boss && boss->getDef()["type"].toInt() == runeGuardian ? K::known : K::unknown;
}
K::Odds onThrone(const mapCellData*) { return isThroneOurs() ? K::hidden : K::unknown; }

// Fields that a row leaves out take the defaults of MarchKind: TROOP_STATE_ARCH_DONE names only
// status and icon, so it can be recalled, walks to its target and has null odds. The initializers
// must keep the order in which the struct declares its fields, or the table does not compile. The
// search stops at the first match, so a second row with the same status would have no effect.
constexpr MarchKind kinds[] = {
    {.status = TROOP_STATE_RETURN, .icon = 28, .order = K::speedUp, .peaceful = true},
    {.status = TROOP_STATE_EXPLORE, .icon = 31, .send = "setOut"_text, .odds = atEvent},
    {.status = TROOP_STATE_ATTACK, .icon = 33, .send = "march"_text, .odds = onLand, .conquers = true},
    {.status = TROOP_STATE_STATION,
     .icon = 33,
     .send = "station"_text,
     .odds = nobody,
     .peaceful = true,
     .full = "allyHasNoMoreRoom"_text},
    {.status = TROOP_STATE_STATIONED, .icon = 29, .place = K::origin, .way = K::stays},
    {.status = TROOP_STATE_EVENT_OCCUPY, .icon = 27, .place = K::origin, .way = K::stays},
    {.status = TROOP_STATE_ARCH,
     .icon = 32,
     .send = "dig"_text,
     .form = K::digs,
     .stamina = K::ofDigs,
     .odds = nobody,
     .peaceful = true},
    {.status = TROOP_STATE_DIGGING, .icon = 32, .place = K::origin, .way = K::stays},
    {.status = TROOP_STATE_ARCH_DONE, .icon = 50},
    {.status = TROOP_STATE_MOBILIZE,
     .icon = 33,
     .send = "moveIn"_text,
     .form = K::transfers,
     .odds = nobody,
     .peaceful = true,
     .full = "strongholdHasNoMoreRoom"_text},
    {.status = TROOP_STATE_MOBILIZE_BACK,
     .icon = 27,
     .send = "callBack"_text,
     .form = K::transfers,
     .odds = nobody,
     .peaceful = true},
    {.status = TROOP_STATE_ATTACK_BOSS,
     .icon = 33,
     .send = "campaignAgainst"_text,
     .stamina = K::ofBoss,
     .odds = ofBosses},
    {.status = TROOP_STATE_RALLY_WAIT,
     .icon = 30,
     .order = K::viewTeam,
     .place = K::rally,
     .way = K::gathers,
     .team = true,
     .company = K::callsRally},
    {.status = TROOP_STATE_RALLY_JOINED, .icon = 52, .order = K::recallTeam, .team = true},
    {.status = TROOP_STATE_RALLY_CAPTAIN, .icon = 27},
    {.status = TROOP_STATE_REINFORCE,
     .icon = 53,
     .send = "join"_text,
     .company = K::helps,
     .odds = nobody,
     .full = "allyHasNoMoreRoom"_text},
    {.status = TROOP_STATE_RALLY_MARCH,
     .icon = 51,
     .order = K::none,
     .send = "join"_text,
     .company = K::joinsRally,
     .full = "rallyHasNoMoreRoom"_text},
    {.status = TROOP_STATE_RALLY_WAIT_2,
     .icon = 30,
     .order = K::viewTeam,
     .place = K::rally,
     .way = K::waits,
     .team = true},
    {.status = TROOP_STATE_DEFEND, .icon = 54, .place = K::defence, .way = K::stays, .company = K::helps},
    {.status = TROOP_STATE_FORT_TRIAL, .icon = 33},
    {.status = TROOP_STATE_OCCUPY, .icon = 33, .send = "moveIn"_text, .odds = onThrone},
    {.status = TROOP_STATE_THRONE_STATIONED,
     .icon = 29,
     .order = K::leaveThrone,
     .way = K::stays,
     .team = true},
    {.status = TROOP_STATE_RALLY_WAIT_3,
     .icon = 30,
     .order = K::viewTeam,
     .place = K::rally,
     .way = K::gathers,
     .team = true,
     .company = K::callsRally},
    {.status = TROOP_STATE_RALLY_JOINED_2, .icon = 52, .order = K::recallTeam},
    {.status = TROOP_STATE_RALLY_125, .icon = 27, .team = true},
    {.status = TROOP_STATE_RALLY_MARCH_2,
     .icon = 51,
     .order = K::none,
     .team = true,
     .send = "join"_text,
     .company = K::joinsRally,
     .full = "rallyHasNoMoreRoom"_text},
    {.status = TROOP_STATE_HERO_LEVEL, .icon = 27, .stamina = K::ofLevel, .offMap = true},
    {.status = TROOP_STATE_PLUNDER, .icon = 33, .send = "setOut"_text, .odds = ofPlunder},
    {.status = TROOP_STATE_DIGORE, .icon = 27, .offMap = true},
    {.status = TROOP_STATE_MAZE_HUNT, .icon = 27, .stamina = K::ofLevel, .offMap = true},
};

}  // namespace

// The number is the icon and not the status, so kinds can share a picture: attack and station both
// use 33.
std::string MarchKind::picture() const { return "troop_state_" + std::to_string(icon) + ".png"; }

// The reference points into static storage, either a table row or the fallback, and may be kept.
const MarchKind& marchKind(int64_t status) {
  // Whoever gets this row reads -1 and not the status asked for. Its order is the default recall,
  // which mayOrder() allows.
  static constexpr MarchKind unknown{.status = -1, .icon = 27};
  const auto known = std::ranges::find(kinds, status, &MarchKind::status);
  return known == std::end(kinds) ? unknown : *known;
}

bool isFight(const mapCellData& event) {
  // The definition is read only if the cell has an event; without one the type stays 0.
  const int64_t type = event.hasEvent() ? event.getEventDef()["type"].toInt() : 0;
  return type == EVENT_BANDITS || type == EVENT_GUARDED_ITEM;
}

bool isThroneOurs() {
  const auto& throne = kingdomState().throne_create;
  // The alliance is compared by name, so membership is tested first: without it, two empty names
  // could match. The throne record may be null too.
  return throne && allianceState().familyUid > 0 && throne->FamilyName == allianceState().familyName;
}

Tile placeOf(const worldTroopData& march) {
  // Of the rows only TROOP_STATE_DEFEND has the place `defence`; for it the army stands at the
  // march's target point. Other kinds, unknown ones included, give the point of origin.
  return marchKind(march.m_Status).place == K::defence ? march.m_TagPoint : march.m_OriPoint;
}

bool mayOrder(const worldTroopData& march) {
  const K::Order order = marchKind(march.m_Status).order;
  const bool leads = march.leader > 0;
  // Orders for a whole team need a leader above 0. A march in TROOP_STATE_RALLY_JOINED with leader
  // 0 gives false, with leader 1 true; TROOP_STATE_RALLY_MARCH has no order and gives false for
  // both.
  return order == K::recallTeam || order == K::leaveThrone ? leads : order != K::none;
}
