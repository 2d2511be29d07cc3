/*
 * Carries out what the player picks in the menu of a map tile. chooseTileOption() finds the tile's
 * origin, cell and stronghold, then hands over to one helper per option, which checks the
 * conditions, asks if need be, and sends a command, starts a march or opens a window. The bool
 * that comes back through all helpers decides whether the menu stays: false after a refusal or an
 * open question, true otherwise. Most troop orders pass through march(), which holds the common
 * checks.
 */
#include "world/actions/tileActions.h"

#include "activity/activity.h"
#include "common/MessageBox.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "hero/hero.h"
#include "items/items.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/mapGeometry.h"
#include "model/records/activities.h"
#include "model/records/alliance.h"
#include "model/records/buildings.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/records/kingdom.h"
#include "model/records/looks.h"
#include "model/records/runes.h"
#include "model/records/soldiers.h"
#include "model/state/heroes.h"
#include "model/state/kingdom.h"
#include "model/state/runes.h"
#include "model/state/soldiers.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "rules/alliance.h"
#include "rules/march/marchKinds.h"
#include "rules/march/origins.h"
#include "shell/shell.h"
#include "tables/goods.h"
#include "troops/troops.h"
#include "world/actions/actions.h"
#include "world/actions/tileMenu.h"
#include "world/lands/lands.h"
#include "world/rally/rally.h"
#include "world/scene/MapMarks.h"

namespace {

using enum TileOption;

// Gives the tip and the false together, so that a check can end its caller in one statement.
bool refuse(const std::string& why) {
  showTip(why);
  return false;
}

/// The options stay open until he is sure.
bool askThenSend(TextId question, const Message& order) {
  // The order is copied into the callback because the answer comes after this function has
  // returned. The callback also closes the menu itself, since the false below has told the caller
  // to keep it open.
  confirmThen(question, ownerless([order] {
                sendCommand(order);
                closeTileMenu();
              }));
  return false;
}

// True means that the order was accepted, not that troops have left: the question about the shield
// may still be open, and go runs only after it.
bool march(Tile target, int64_t status) {
  if (const TextId why = whyNobodyMarches(); !why.empty()) return refuse(why);
  const auto go = ownerless([target, status] { startMarch({.status = status, .tag = target}); });
  const auto cell = getCellData(target);
  const bool isHostile = cell && cell->getOccState() == OCC_STATE_HOSTILE;
  // With these three orders the shield matters only on a hostile tile. An attack on unowned land
  // goes at once, while any other order that endsProtection() names asks there too. A tile without
  // cell data counts as not hostile.
  const bool harmsOnlyFoes =
      status == TROOP_STATE_EXPLORE || status == TROOP_STATE_ATTACK || status == TROOP_STATE_EVENT_OCCUPY;
  if (endsProtection(int(status)) && (isHostile || !harmsOnlyFoes))
    withoutShield(go, isHostile);
  else
    go();
  return true;
}

bool attackTile(Tile tile) {
  // With LandNumAdd at 10, the lesson comes at 10 lands and not at 9. It takes the place of the
  // attack, and true lets the options go.
  if (user().showLandTips && user().lansize >= user().propertyValue["LandNumAdd"].toInt()) {
    landTipsShown();
    openLandLesson();
    return true;
  }
  // Only a tile with cell data can be at peace; bare land passes straight on to march().
  if (const auto cell = getCellData(tile); cell && cell->isWarFree()) return refuse("landIsAtPeace"_text);
  return march(tile, TROOP_STATE_ATTACK);
}

bool attackBossAt(Tile tile) {
  const auto cell = getCellData(tile);
  const auto boss = cell ? cell->getBossData() : nullptr;
  // Only rune bosses have conditions of their own. The altar must exist in a state other than
  // BUILD_STATE_STRUCT, and the boss may be as high as the rune level but not higher: at level 5 a
  // boss of 5 passes and one of 6 is refused.
  if (boss && boss->bossType == BOSS_OF_RUNES) {
    if (!hasBuildingNotInState(BUILDING_TYPE_ALTAR, BUILD_STATE_STRUCT)) return refuse("needRuneAltar"_text);
    if (boss->getDef()["level"].toInt() > runeState().Rune_Create_info_level)
      return refuse(formatText("runeLevelTooLowForGuardian"_text, runeState().Rune_Create_info_level));
  }
  return march(tile, TROOP_STATE_ATTACK_BOSS);
}

/// With others of the alliance.
bool callRally(Tile target, int64_t status, bool isHostile = false) {
  // The same check for marching as in march(), repeated because a rally does not go through it:
  // the time of the rally is chosen first, in openRallyTime().
  if (isCityHeld()) return refuse("captiveCantCallRally"_text);
  if (const TextId why = whyNobodyMarches(); !why.empty()) return refuse(why);
  withoutShield(ownerless([target, status] { openRallyTime(target, status); }), isHostile);
  return true;
}

bool rallyAt(Tile tile) {
  const auto cell = getCellData(tile);
  if (!cell) return true;
  // A boss can be rallied against without an owner. Anything else needs an owner whose city has no
  // master yet.
  if (!cell->hasBoss()) {
    const auto owner = cell->getOverLordData();
    if (!owner) return refuse("nobodyLivesHere"_text);
    if (owner->hasCityMaster()) return refuse("cityAlreadyTaken"_text);
  }
  return callRally(tile, TROOP_STATE_RALLY_WAIT, cell->getOccState() == OCC_STATE_HOSTILE);
}

void reinforceCity(Tile city) {
  const auto cell = getCellData(city);
  const auto owner = cell ? cell->getOverLordData() : nullptr;
  if (!owner) return;
  // The shield is settled before the request goes out, and the window opens only with the answer,
  // as it needs the present and the greatest number of soldiers. The uid is copied, so the
  // callback does not depend on the cell still being there.
  withoutShield(ownerless([city, uid = owner->uid] {
    request(build::WORLD_CITY_TEAM_VIEW(uid), ownerless([city](const Value& c) {
              openReinforcement(city, c["nowSolider"].toInt(), c["maxSoliderNum"].toInt());
            }));
  }));
}

bool stationAt(Tile tile) {
  const Tile city = originOf(tile);
  const TileFacts facts = tileFacts(city);
  // Only an ally's city without lordPoint takes the way over the request; for every other place
  // this is a plain march to the tile that was passed in, not to its origin.
  const bool isAllys = facts.point == POINT_CITY && facts.owner == OCC_STATE_ALLIED && !facts.lordPoint;
  const auto owner = isAllys ? getCellData(city)->getOverLordData() : nullptr;
  if (!owner) return march(tile, TROOP_STATE_STATION);
  // This branch does not reach march(), so the check has to be made here, before asking for the
  // room left in the city.
  if (const TextId why = whyNobodyMarches(); !why.empty()) return refuse(why);
  request(build::WORLD_CITY_TEAM_VIEW(owner->uid), ownerless([city](const Value& c) {
            stationAtAlly(city, c["nowSolider"].toInt(), c["maxSoliderNum"].toInt());
          }));
  return true;
}

void viewOwnHelp(Tile city) {
  // Opens the first march found that is the player's own, goes to this city and counts as help.
  // With none, nothing opens.
  for (const auto& [id, march] : worldMapData().troopData)
    if (march->uid == user().uid && march->m_TagPoint == city &&
        marchKind(march->m_Status).company == MarchKind::helps)
      return openHelpDetails(id);
}

// ---------------------------------------------------------------- the hospital

void hurryHospital() {
  // The return inside the inner loop ends it all at the first job found. The lists are searched in
  // this order, so a job in revertingSoldiers comes up only if the other two are empty; with no
  // job at all nothing opens.
  for (const auto* jobs : {&soldierState().revertingSoldiers_c, &soldierState().revertingSoldiers_f,
                           &soldierState().revertingSoldiers})
    for (const auto& [plot, job] : *jobs) return openSpeedUp(plot);
}

// ---------------------------------------------------------------- forts

void openTrialAgain(Tile fort) {
  const Value& hero = cfgStore().row(CfgType::HERO, heroState().fortheroRankList->id);
  // Only the fort and the hero type are kept for later. The time left is read afresh when the
  // callback runs, so that a cooldown which ended behind the open question costs no request.
  const auto clear = ownerless([fort, type = hero["herotype"]] {
    const auto again = [fort] { march(fort, TROOP_STATE_FORT_TRIAL); };
    if (heroState().fortheroRankList->cd.left() <= 0) return again();  // he has waited instead of answering
    // The march waits for the answer, because until then the cooldown still stands.
    request(build::WORLD_FORT_CLEAR_TIME(type), ownerless([again](const Value&) { again(); }));
  });
  const int64_t price = hero["coldtimeprice"].toInt();
  // A price of 0 skips the question and clears at once.
  price > 0 ? confirmFortGemCost(price, clear) : clear();
}

bool orderFort(bool leave, Tile fort) {
  // Both orders are for leaders only. Giving up asks first and leaves the menu open; calling it
  // off is sent at once.
  if (!leadsAlliance()) return refuse("onlyLeadersOfYourAlliance"_text);
  if (leave) return askThenSend("askGiveUpAllianceFort"_text, build::WORLD_FORTRESS_GIVEUP(fort.x, fort.y));
  sendCommand(build::WORLD_FORTRESS_GIVEUP_CALCLE(fort.x, fort.y));
  return true;
}

// ---------------------------------------------------------------- marks

void markTile(Tile tile) {
  // A leader must first choose between his own mark and one for the alliance; others have just the
  // one kind. The command takes a list of places, here with a single entry.
  if (leadsAlliance()) return openMarkChoice(tile);
  sendCommand(build::WORLD_MARK_ADD(Value::list({Value::table({{"x", tile.x}, {"y", tile.y}})})));
}

void unmarkTile(Tile tile) {
  const TileFacts facts = markedTileFacts(tile);
  // Two marks that the player may both remove need a choice. After this line at most one of the
  // commands below is sent: a leader with only the alliance mark sends ofAlliance, a member who
  // sees both sends ofPlayer, and a member who sees only the alliance mark sends nothing.
  if (facts.ownMark && facts.allianceMark && facts.leads) return openUnmarkChoice(tile);
  constexpr int ofPlayer = 0, ofAlliance = 1;
  if (facts.allianceMark && facts.leads) sendCommand(build::WORLD_MARK_DELETE(tile.x, tile.y, ofAlliance));
  if (facts.ownMark) sendCommand(build::WORLD_MARK_DELETE(tile.x, tile.y, ofPlayer));
}

bool markForKing(Tile tile) {
  // Without an office the window opens only where markKingPos already has a mark.
  if (!user().officeDegree && !kingdomState().markKingPos[me::tileToKey(tile)])
    return refuse("onlyOfficersCanSetMarks"_text);
  openKingMark(tile);
  return true;
}

// ---------------------------------------------------------------- strongholds

bool recallSoldiers(const std::shared_ptr<const bastionData>& hold) {
  if (const TextId why = whyNobodyMarches(); !why.empty()) return refuse(why);
  // The march runs from the stronghold to the player's own position and takes the whole army that
  // stands there, hence fromCity is false and the soldiers come from the hold.
  if (hold)
    openExpedition({.status = TROOP_STATE_MOBILIZE_BACK,
                    .ori = hold->point,
                    .tag = {user().x, user().y},
                    .soldiers = hold->getArmyMap(),
                    .fromCity = false,
                    .from = hold});
  return true;
}

bool useFestivalItemAt(Tile tile) {
  if (getItemCount(ITEM_FIRECRACKER) < 1) return refuse(tooLittleOf(ITEM_FIRECRACKER));
  sendCommand(build::MSG_WORLD_ATTACK_NIANSHOU(tile.x, tile.y));
  return true;
}

}  // namespace

// Without an open world map the facts stay as tileFacts() gave them. Both sets of marks are keyed
// by the fort id of the tile, so lookups must use the same conversion.
TileFacts markedTileFacts(Tile tile) {
  TileFacts facts = tileFacts(tile);
  if (WorldMapView* map = worldMap()) {
    const auto& marks = map->part<MapMarks>();
    facts.ownMark = marks.ownMarks().contains(me::tileToFortId(tile));
    facts.allianceMark = marks.ofAlliance().contains(me::tileToFortId(tile));
  }
  return facts;
}

bool chooseTileOption(TileOption option, Tile tile) {
  // Cities and forts cover several tiles. Orders for the whole place use the origin, while those
  // for a single piece of land use the tile that was touched.
  const Tile origin = originOf(tile);
  const auto cell = getCellData(tile);
  // Null for a tile without cell data; holdInfo and recall then open nothing.
  const auto hold = cell ? worldMapData().bastionData[cell->strongHoldId] : nullptr;
  switch (option) {
    case home:
      worldMap()->closeClouds([] { openCityLoading(); });
      return true;
    case attack:
      return attackTile(tile);
    case attackFort:
      return march(origin, TROOP_STATE_ATTACK);
    case rally:
      return rallyAt(tile);
    case spy:
      sendCommand(build::WORLD_MAP_SPY(tile.x, tile.y));
      return true;
    case plunder:
      return march(tile, TROOP_STATE_PLUNDER);
    case explore:
      return march(tile, TROOP_STATE_EXPLORE);
    case dig:
      return march(tile, TROOP_STATE_ARCH);
    case station:
      // A part of a fort is sent on as the fort's origin. For cities stationAt() looks up the
      // origin itself.
      return stationAt(cell && cell->pointType == POINT_FORT_PART ? origin : tile);
    case reinforce:
      reinforceCity(origin);
      return true;
    case ownHelp:
      viewOwnHelp(origin);
      return true;
    case exile:
      openExile(tile);
      return true;
    case ownLand:
      openOwnLand(tile);
      return true;
    case summon:
      sendCommand(build::MAP_ZHAOHUAN_SHANGDUI(tile.x, tile.y, ITEM_SUMMON));
      return true;
    case attackBoss:
      return attackBossAt(tile);
    case attackElite:
      // Elites share the march status of bosses, but the land's peace protects them, which
      // attackBossAt() does not ask about.
      if (cell && cell->isWarFree()) return refuse("landIsAtPeace"_text);
      return march(tile, TROOP_STATE_ATTACK_BOSS);
    case useFestivalItem:
      return useFestivalItemAt(tile);
    case invasion:
      openActivities(eventGroup, ACTIVITY_ID_RESIST_INVASION_2);
      return true;
    case holdInfo:
      if (hold) openStronghold(hold);
      return true;
    case mobilize:
      // Goes to startMarch() directly, because the stronghold has to travel along as the target
      // and march() has no parameter for it.
      startMarch({.status = TROOP_STATE_MOBILIZE, .tag = tile, .to = hold});
      return true;
    case recall:
      return recallSoldiers(hold);
    case general:
      openFortGeneral(me::tileToFortId(origin));
      return true;
    case trial:
      return march(origin, TROOP_STATE_FORT_TRIAL);
    case clearTrial:
      openTrialAgain(origin);
      return true;
    case treat:
      openHospital();
      return true;
    case fastTreat:
      hurryHospital();
      return true;
    case occupyThrone:
      // The reigning king stops this only at home. On a journey the first test fails and the
      // throne record is not read at all.
      if (!journey().isAway() && kingdomState().throne_create->Thronr_type == THRONE_HAS_KING)
        return refuse("kingReigns"_text);
      return march(origin, TROOP_STATE_OCCUPY);
    case rallyThrone:
      // Does not use rallyAt(), whose demand for an owner or a boss is not made of the throne. The
      // separate status marks the rally as one for it.
      return callRally(origin, TROOP_STATE_RALLY_WAIT_3);
    case strategy:
      openThroneStrategy();
      return true;
    case throneRecords:
      openThroneRecord();
      return true;
    case kingdom:
      openKingdom();
      return true;
    case leaveCross:
      sendCommand(build::CROSS_SEVER_ONEXIT());
      return true;
    case share:
      openSharePosition(tile);
      return true;
    case mark:
      markTile(tile);
      return true;
    case unmark:
      unmarkTile(tile);
      return true;
    case TileOption::kingMark:
      return markForKing(tile);
    case giveUp:
      return askThenSend("askGiveUpLand"_text, build::WORLD_MAP_DROP_POINT(tile.x, tile.y, {}));
    case keep:
      sendCommand(build::WORLD_MAP_DROP_POINT_CANCEL(tile.x, tile.y));
      return true;
    case giveUpFort:
    case keepFort:
      return orderFort(option == giveUpFort, origin);
  }
  // Every case above returns, so only a value without a case gets here.
  return true;
}
