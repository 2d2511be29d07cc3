// Tasks, and the tutorial that leads a new player.
#pragma once

#include <cstdint>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

class Node;

void openTasks();
void openChapterTasks();
void openWorldTasks();
/// What a finished chapter brings, then its follower; each goes on with what waits for its end.
/// `rewards` as showRewardPopup takes them.
void openChapterReward(int64_t chapter, const Value& rewards);
void openChapterTitle(int64_t chapter);
/// Brings the player to where a task is done. `row`: of TASK_LIST or CAPHTER_TASK.
void goToTask(const Value& row);

/// How far the tutorial has come. Below 99 the main guide runs, at 99 none does, above one that explains a
/// single function.
namespace guideHelper {

inline constexpr int64_t guide_End = 99, guideAllot = 110, guideConquest = 200, guideReport = 300,
                         guideExplore = 400, guideComArch = 500, guideGoToArch = 600, guideGoRelic = 700,
                         guideShowLandTime = 901, guideMiniGameFirst = 1001, guideMiniGameFirst_End = 1051,
                         guideExperience = 1101, guideExperienceWin = 1201, guideGuard = 1301;

int64_t getGuideIndex();
/// Tells the server, which does not keep it.
void setGuideIndex(int64_t index);
/// The server keeps it: the player goes on from there next time. Without an index, the current one.
void uploadGuideIndex(int64_t index = -1);
/// What a step waited for has happened.
void nextStepByOpt(bool upload = false, Node* next = nullptr);
void nextTaskStep(Node* next = nullptr);
void resumeGuide();
void endGuide();
bool isMainGuideDone();
bool isTaskGuideOff();
bool isMiniGameGuideOff();
/// Whether one runs, so that maps don't scroll.
bool runs();

/// Keeps touches away between two steps.
void showWaitMask();
void removeWaitLayer();
/// Points at a control in whatever window it is. With `forced` nothing else can be touched until the next
/// step; else it is a hint, which goes with the next tap.
void pointAt(Node& control, bool forced = false);
/// Points at the button of the line battle, once in a player's life.
void showMiniGameSecondGuide(Node& button);
/// Points at a control in whatever window it is. With `forced` nothing else can be touched until the next
/// step; else it is a hint, which goes with the next tap.
void pointAt(Node& control, bool forced = false);
/// Takes away what points at a control.
void closeGuide();

}  // namespace guideHelper
