// The player's alliance, or the way into one.
#pragma once

#include "protocol/Value.h"

/// Its hall, or the list to choose from.
void openAlliance();
/// `invitation`: the content of FAMILY_REQUEST_LIST.
void openAllianceInvitation(const Value& invitation);
void openAllianceCityMove();
void openCaptives();
/// The city is taken, and its captor wants to be paid.
void openRansom();
