// Tasks, and the tutorial that leads a new player.
#pragma once

#include "model/guide.h"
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

/// The tutorial. How far it has come is part of the player's state (model/guide.h); here is what moves it on.
namespace guideHelper {

/// A screen says that something has happened for which a step may wait; the main guide goes on only if its
/// step does.
///   nextStepByOpt(true)             a building job has begun or is finished
///   nextStepByOpt()                 a shop or a menu has opened
///   nextStepByOpt(false, &button)   a question has opened, which this button confirms
void nextStepByOpt(bool job = false, Node* control = nullptr);
/// Shows the present step of the main guide.
void nextMainStep(Node* control = nullptr);
/// The staged battle is over: the adviser says a word, and the guide goes on.
void wonFirstBattle();
/// Its last step is done, or the rest makes no sense.
void finishMainGuide();
/// The same for a guide that explains a single function. `control` is what the step is about, where a window
/// knows it.
void nextTaskStep(Node* control = nullptr);
/// A window that such a guide leads through says that it is shown, or closed: the guide goes on if it has
/// waited for that at this step.
///   goOnFrom(guideComArch + 4, &widget("img_1"))   the next step is about this control
void goOnFrom(int64_t step, Node* control = nullptr);
/// The city is shown: the guide goes on where it was.
void resumeGuide();
/// Sets the player free where the guide can't go on. None runs until the next start.
void endGuide();

/// Points at a control in whatever window it is. With `forced` nothing else can be touched until the next
/// step; else it is a hint, which goes with the next tap.
void pointAt(Node& control, bool forced = false);
/// Points at the button of the line battle, once in a player's life.
void showMiniGameSecondGuide(Node& button);
/// Takes away what points at a control.
void closeGuide();

/// Keeps touches away between two steps. If the next one does not come within some seconds, the guide ends.
void showWaitMask();
void removeWaitLayer();

}  // namespace guideHelper
