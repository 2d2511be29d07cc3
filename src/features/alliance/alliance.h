// The player's alliance, or the way into one.
#pragma once

#include "protocol/Value.h"

/// Its hall, or the list to choose from.
void openAlliance();
/// `invitation`: the content of FAMILY_REQUEST_LIST.
void openAllianceInvitation(const Value& invitation);
/// Who asks for help, and who helps the player.
void openAllianceHelp();
/// What it researches.
void openAllianceTechs();
void openAlliancePolicies();

/// The alliance invites the player to move his city to its land.
void openAllianceCityMove();
/// He has done so. `result`: the content of ROLE_FAMILY_MOVE_CITY.
void openAllianceCityMoved(const Value& result);
/// What such a move is, or that there was one without the player. `move`: the content of
/// ROLE_COMPEL_MOVE_CITY.
void openAllianceCityMoveTips(const Value& move = {});
/// The city is taken, and its captor wants to be paid.
void openRansom();
