// What became of battles and scouts.
#pragma once

#include "engine/map/Tile.h"
#include "mail/mails/Mailbox.h"

/// The whole report of a battle, once it has come.
void openBattleReport(const Mailbox& box, const Mail& report);
/// What each side had and lost, unit by unit.
void openBattleDetails(const Mailbox& box, const Mail& report);
/// What scouts have seen.
void openSpyReport(const Mailbox& box, const Mail& report);

/// What `ft` of a report says: what was fought over.
enum Prize : int64_t {
  LAND = 1,
  CITY = 3,
  STRONGHOLD,
  GENERAL,
  GENERALS_FORT,
  GENERAL_RALLY = 10,
  CITY_RALLY = 15
};

/// Where it happened: a place of the map, or of one of the activities.
std::string placeOf(const mailData& report, int64_t box);
/// Whether the player was on the attacking side, which then stands on the left.
inline bool attacked(const mailData& report) { return report.rType == 1 || report.rType == 3; }
/// Whether such battles are fought on the world map.
inline bool isOnMap(const Mailbox& box) { return box.type <= MAILINFORTION || box.type == MAILRESIST; }
/// Brings the player there, if he is on that server.
void goToReport(const Mailbox& box, Tile tile);
