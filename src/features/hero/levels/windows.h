// The windows over the board of the trials.
#pragma once

#include "rules/trials.h"

/// About a stage, and the way to fight it.
void openTrialStage(const Value& stage, const TrialRun& run);
/// What a sweep has brought: the content of MSG_HEROLEVEL_SAODANG_RESULT.
void openSweepResult(const Value& c);
/// The board with the player's present run.
void openTrialBoard();
