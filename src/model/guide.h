// How far the tutorial has come: one number, which the server keeps. What its steps show stands in
// task/lessons/lessons.cpp.
#pragma once

#include <cstdint>

/// Below 99 the main guide runs, at 99 none does, above it one that explains a single function. Step k of a
/// guide is its first number + k.
namespace guideHelper {

inline constexpr int64_t guide_End = 99, guideAllot = 110, guideConquest = 200, guideReport = 300,
                         guideExplore = 400, guideComArch = 500, guideGoToArch = 600, guideGoRelic = 700,
                         guideMiniGameFirst = 1001, guideMiniGameFirst_End = 1051, guideExperience = 1101,
                         guideExperienceWin = 1201, guideGuard = 1301;

int64_t getGuideIndex();
/// Tells the server, which does not keep it.
void setGuideIndex(int64_t index);
/// It can't go on, and waits for the next start.
void restGuide();
/// The server keeps it: the player goes on from there next time. Without an index, the current one.
void uploadGuideIndex(int64_t index = -1);

/// Whether a guide runs: nothing else comes up by itself.
bool runs();
/// Whether the player has just begun, and sees most buttons later.
bool isNewLord();

}  // namespace guideHelper
