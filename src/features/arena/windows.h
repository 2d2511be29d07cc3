// The windows of the arena, for each other.
#pragma once

#include "arena/arena.h"
#include "protocol/Value.h"

struct PvpSlotInfo;
class Row;

/// The matches of the stages before the bracket, as "matchRow" in a layout. `isFought`: at this moment;
/// `canOpen`: a tap on the score leads to the reports.
void fillMatch(Row& row, const Value& match, bool isFought, bool canOpen);

/// `history`: those of the tournament before.
void openSchedule(bool history);
void openRecords(bool history);
void openOwnReports(bool history);
void openReportsOf(const Value& match);
/// `versus`: "vs" of PVP_INFO.
void openBets(int64_t group, const Value& match, const Value& versus);
void openPlayerDetail(const PvpSlotInfo& player);

struct FormationAccess {
  bool isOpen = false;      // it may be changed
  bool isSignedUp = false;  // and then counts at once
};
void openFormation(FormationAccess access);
