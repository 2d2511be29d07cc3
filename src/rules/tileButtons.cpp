/*
 * Decides which buttons a map tile offers, in two steps. tileFacts reads the map and the player's
 * state into a plain TileFacts, and tileButtons derives the list from that record alone. There the
 * kind of place picks one of the functions for cities, forts, thrones, bosses, land or
 * strongholds, and the buttons that several places share are appended after it. The order of the
 * pushes is the order on the screen, so moving a step moves a button.
 */
#include "rules/tileButtons.h"

#include <algorithm>

#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/mapGeometry.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/records/kingdom.h"
#include "model/records/tasks.h"
#include "model/state/heroes.h"
#include "model/state/items.h"
#include "model/state/kingdom.h"
#include "model/state/soldiers.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"
#include "rules/alliance.h"
#include "rules/icons.h"
#include "rules/march/marchKinds.h"

namespace {

using enum TileOption;
using Buttons = std::vector<TileButton>;

bool isCity(const TileFacts& f) { return f.point == POINT_CITY || f.point == POINT_CITY_PART; }
bool isFort(const TileFacts& f) { return f.point == POINT_FORT || f.point == POINT_FORT_PART; }
bool isThrone(const TileFacts& f) { return f.point == POINT_THRONE || f.point == POINT_THRONE_PART; }

Buttons onCity(const TileFacts& f) {
  const TextId assault = f.border ? conquerCaption : attackCaption;
  // This list serves the player's own city. The other cases return lists of their own, without the
  // home button.
  Buttons b{{home}};
  switch (f.owner) {
    case OCC_STATE_OWN:
      // Healing that runs hides the plain treat button, even if more soldiers are wounded.
      if (f.healing) b.push_back({fastTreat});
      if (!f.healing && f.wounded) b.push_back({treat});
      if (f.cross) b.push_back({leaveCross});
      return b;
    case OCC_STATE_ALLIED:
      // Tested before `lordPoint`, so a city where the player's help stands offers both
      // reinforcing and a look at that help, whoever lives there.
      if (f.ownHelp) return {{station}, {reinforce}, {ownHelp}};
      return {{station}, {f.lordPoint ? ownLand : reinforce}};
    case OCC_STATE_HOSTILE:
      // Such a city on the cross server can't be attacked by a single army unless it touches land
      // of the player's side.
      if (f.cross && f.lordPoint && !f.border) return {{rally}, {spy}};
      return {{attack, assault}, {rally}, {spy}};
    case OCC_STATE_LX:
      return f.cross ? Buttons{{station}} : Buttons{{station}, {exile}};
    case OCC_STATE_LXM:
      return {{attack, f.border && !f.captive ? borderCityCaption : attackCaption}, {spy}};
  }
  return {};
}

Buttons onFort(const TileFacts& f) {
  // Every owner state except allied ends here, so the lines below may assume a fort of the
  // player's side.
  if (f.owner != OCC_STATE_ALLIED) return {{attackFort}, {spy}};
  Buttons b;
  if (f.trial != TileFacts::noTrial) b.push_back({f.trial == TileFacts::trialRests ? clearTrial : trial});
  if (!f.cross) b.push_back({general});
  b.push_back({f.givenUp ? keepFort : giveUpFort});
  return b;
}

Buttons onThrone(const TileFacts& f) {
  // Away from the cross server the throne shows its full set once something goes on there, and
  // nothing before.
  if (!f.cross) return f.throne ? Buttons{{occupyThrone}, {strategy}, {throneRecords}, {kingdom}} : Buttons{};
  Buttons b;
  if (f.owner == OCC_STATE_ALLIED || f.owner == OCC_STATE_HOSTILE) b = {{occupyThrone}, {rallyThrone}};
  if (f.captive) b.push_back({leaveCross});  // others leave at their city
  return b;
}

Buttons onBoss(const TileFacts& f) {
  switch (f.boss) {
    case BOSS_ELITE:
    case BOSS_GREAT_ELITE:
      return {{attackElite}};
    case BOSS_OF_RUNES:
      // The tile under this boss can itself be conquered, so hostile land next to the player's
      // side gets an attack on the land between the two buttons for the boss.
      if (f.near && f.owner == OCC_STATE_HOSTILE) return {{attackBoss}, {attack, conquerCaption}, {spy}};
      return {{attackBoss}, {spy}};
    case BOSS_INVADER:
      return {{invasion}};
    case BOSS_FOR_RALLIES:
    case BOSS_FOR_GREAT_RALLIES:
      return {{rally}};
    case BOSS_OF_FESTIVAL:
      return {{attackBoss, "driveOff"_text}, {useFestivalItem}};
  }
  // Boss types without a case of their own can simply be attacked.
  return {{attackBoss}};
}

Buttons onLand(const TileFacts& f) {
  const TextId assault = f.near ? conquerCaption : attackCaption;
  switch (f.owner) {
    case OCC_STATE_OWN:
      if (f.event) return {{explore}, {ownLand}};
      // An event on the tile was handled above and hides digging. Digging is also left out on the
      // cross server.
      return f.mayDig && !f.cross ? Buttons{{ownLand}, {dig}} : Buttons{{ownLand}};
    case OCC_STATE_ALLIED:
      if (f.event) return {{explore}};
      return f.mayDig && !f.cross ? Buttons{{dig}} : Buttons{};
    case OCC_STATE_HOSTILE:
      if (!f.event) return {{attack, assault}, {spy}};
      // Plundering the event needs no border, but conquering the land does.
      return f.near ? Buttons{{attack, assault}, {plunder}, {spy}} : Buttons{{plunder}, {spy}};
    case OCC_STATE_LXM:
      return {{attack, assault}, {spy}};
    case OCC_STATE_LX:
      return f.event ? Buttons{{explore}} : Buttons{};
    case OCC_STATE_ZS:
      return f.event ? Buttons{{attack, attackCaption}} : Buttons{};
  }
  // Owner states without a case above arrive here. Where nobody can hold land there is nothing to
  // conquer, so the list stays empty.
  return f.landless ? Buttons{} : Buttons{{attack, conquerCaption}, {spy}};  // nobody's
}

Buttons onStronghold(const TileFacts& f) {
  if (f.owner == OCC_STATE_OWN) {
    if (f.hold == TileFacts::noHold) return {};
    // Troops can be recalled only if some are inside; the other two buttons need just a finished
    // stronghold.
    return f.hold == TileFacts::heldEmpty ? Buttons{{holdInfo}, {mobilize}}
                                          : Buttons{{holdInfo}, {mobilize}, {recall}};
  }
  const bool isHostile = f.owner == OCC_STATE_HOSTILE || f.owner == OCC_STATE_LXM;
  return isHostile && f.near ? Buttons{{attack, conquerCaption}} : Buttons{};
}

/// Not in cities, which have rules of their own.
bool mayStation(const TileFacts& f) {
  // Allied land closes to a player whose city is held, while his own land and that of OCC_STATE_LX
  // stay open. A boss on the tile or a town centre of too low a level forbids stationing
  // everywhere.
  const bool isOpen =
      f.owner == OCC_STATE_OWN || f.owner == OCC_STATE_LX || (f.owner == OCC_STATE_ALLIED && !f.captive);
  return isOpen && f.boss < 0 && f.maySettle;
}

void addMarks(const TileFacts& f, Buttons& b) {
  b.push_back({share});
  // One mark of either kind turns the button into unmark. It is greyed out if the mark is the
  // alliance's alone and the player doesn't lead, since he may not remove it.
  if (f.ownMark || f.allianceMark)
    b.push_back({unmark, "", f.ownMark || f.leads});
  else
    b.push_back({mark});
  if (f.cross) b.push_back({kingMark, "landmark"_text});
}

}  // namespace

std::vector<TileButton> tileButtons(const TileFacts& f) {
  // An unusable tile gets no buttons at all, not even those for sharing and marking.
  if (!f.usable) return {};
  Buttons b;
  if (isThrone(f)) {
    b = onThrone(f);
    if (f.cross) addMarks(f, b);
    // The throne leaves early, so stationing, summoning and giving up are not offered there.
    return b;
  }
  const bool isLand = f.point == POINT_LAND, isHold = f.point == POINT_STRONGHOLD;
  // These tests exclude each other, as each compares `point` with other values. A kind of point
  // that none of them knows keeps an empty list and still gets the shared buttons below.
  if (isCity(f)) b = onCity(f);
  if (isFort(f)) b = onFort(f);
  if (isHold) b = onStronghold(f);
  // A boss replaces the buttons of the land under it, so the player's own tile loses `ownLand`
  // while a boss stands there.
  if (isLand) b = f.boss >= 0 ? onBoss(f) : onLand(f);

  if (!isCity(f) && mayStation(f)) b.push_back({station});
  const bool isOwn = f.owner == OCC_STATE_OWN;
  if (isLand && isOwn && (f.boss < 0 || f.boss == BOSS_OF_RUNES) && f.maySummon && !f.cross)
    b.push_back({summon});
  if (isOwn && (isLand || isHold)) {
    // Land already being given up offers to keep it whatever else holds. The limits on `warFree`
    // and on the two bosses apply only to starting to give it up.
    if (f.givenUp)
      b.push_back({keep});
    else if (!f.warFree && f.boss != BOSS_OF_RUNES && f.boss != BOSS_INVADER)
      b.push_back({giveUp});
  }
  addMarks(f, b);
  return b;
}

// ---------------------------------------------------------------- the facts

Tile originOf(Tile tile) {
  const auto cell = getCellData(tile);
  if (!cell) return tile;
  // A city counts by its corner with the greatest x and y, so a part looks one step up in each
  // direction: from (4,7) it tries (5,7), (4,8) and (5,8).
  const Tile around[] = {{tile.x + 1, tile.y}, {tile.x, tile.y + 1}, {tile.x + 1, tile.y + 1}};
  const auto find = [](const auto& tiles, int64_t point, auto same) -> std::optional<Tile> {
    for (const Tile at : tiles)
      if (const auto other = getCellData(at); other && other->pointType == point && same(*other)) return at;
    return {};
  };
  switch (cell->pointType) {
    case POINT_CITY_PART:
      // Cities may stand side by side, so the owner must match too, or a part could be taken for a
      // neighbour's city. If no origin is found, the tile itself is returned.
      return find(around, POINT_CITY, [&](const mapCellData& city) { return city.ownerId == cell->ownerId; })
          .value_or(tile);
    case POINT_FORT_PART:
      return find(getNeighbourCells(tile), POINT_FORT, [](const mapCellData&) { return true; })
          .value_or(tile);
    case POINT_THRONE_PART:
      // The throne has one known place, which serves when its centre is not among the loaded
      // cells.
      return find(getCellsInRadius3(tile), POINT_THRONE, [](const mapCellData&) { return true; })
          .value_or(THRONE_TILE);
  }
  return tile;
}

/// A city covers four tiles, and any of them may lie next to land of the player's side.
static bool touchesOwnLand(Tile city) {
  // Mirrors the search in originOf: from the origin the other three tiles lie one step down in x,
  // in y and in both. The argument must therefore be the origin.
  for (const Tile at : {city, Tile{city.x - 1, city.y}, {city.x, city.y - 1}, {city.x - 1, city.y - 1}})
    if (isNearOwnLand(at)) return true;
  return false;
}

static bool hasHelpAt(Tile city) {
  return std::ranges::any_of(worldMapData().troopData, [city](const auto& entry) {
    // A march aims at the origin of a city, so comparing it with some other part of the city would
    // miss it.
    const worldTroopData& march = *entry.second;
    return march.uid == user().uid && march.m_TagPoint == city &&
           marchKind(march.m_Status).company == MarchKind::helps;
  });
}

TileFacts tileFacts(Tile tile) {
  constexpr int64_t settlesFrom = 7;
  const bool cross = journey().isAway();
  // What concerns the player is filled in first, so it is complete even when the function returns
  // early for a tile without cell data.
  TileFacts f{.near = isNearOwnLand(tile),
              .captive = isCityHeld(),
              .cross = cross,
              .landless = cross && user().Maxlansize <= 0,
              .leads = leadsAlliance(),
              .maySettle = getCenterLevel() >= settlesFrom,
              .mayDig = taskState().newBtnIDs.contains(BTN_ID_ARCH),
              .maySummon = itemState().zhaohuanItemNums > 0,
              .wounded = soldierState().wounded_soldier["dis"].toBool() &&
                         soldierState().wounded_soldier["abbey"].toBool(),
              .healing = soldierState().revertingSoldiers.size() + soldierState().revertingSoldiers_c.size() +
                             soldierState().revertingSoldiers_f.size() >
                         0};

  const auto cell = getCellData(tile);
  const Value& land = getMapEventAt(tile);
  if (!cell) {
    // Without a cell the map must say 1 outright. With a cell, further down, a missing value
    // counts as usable and just an explicit 0 blocks the tile.
    f.usable = land["isTaken"].toInt() == 1;
    return f;
  }
  f.point = cell->pointType;
  f.owner = cell->getOccState();
  // What stands there counts, not the ground under it: a camp on the cross server may lie on a road.
  f.usable = isThrone(f) || isFort(f) || isCity(f) || land["isTaken"].toInt(1) != 0;
  f.lordPoint = cell->origin == 1;
  // The flag alone is not enough: once the time has run out, the tile no longer counts as being
  // given up.
  f.givenUp = cell->isGivingUp() && cell->gtime.left() > 0;
  f.warFree = cell->pstatus == 2;
  if (const auto boss = cell->getBossData()) f.boss = boss->bossType;
  f.event = cell->hasEvent();
  if (isThrone(f) && kingdomState().throne_create) f.throne = kingdomState().throne_create->Thronr_type;
  if (isCity(f)) {
    // The tapped tile may be any part, but both checks below expect the origin. `near` still
    // speaks of the tapped tile alone.
    const Tile city = originOf(tile);
    f.border = touchesOwnLand(city);
    f.ownHelp = hasHelpAt(city);
  }
  if (isFort(f)) {
    // Replaces the value set above, because a fort has a countdown of its own.
    f.givenUp = cell->giveup.left() > 0;
    if (const auto fort = cell->getFortData(); fort && fort->start == 1)
      f.trial = heroState().fortheroRankList->cd.left() > 0 ? TileFacts::trialRests : TileFacts::trialRuns;
  }
  // A stronghold under construction leaves `noHold`, and onStronghold then offers its owner no
  // buttons of its own.
  if (const auto hold = worldMapData().bastionData[cell->strongHoldId];
      hold && hold->state != bastionData::beingBuilt)
    f.hold = hold->getBastionSoldierNum() > 0 ? TileFacts::heldWithSoldiers : TileFacts::heldEmpty;
  return f;
}
