/*
 * Leads the player through the first lesson as a chain of steps. The battle reports lines made and
 * removed, buildings reinforced and captured; each report may move the step on or back, and
 * setStep then sets the finger and the text. begin must come before STEP1, and `second` and
 * `enemy` exist only from STEP4 on.
 */
#include "rules/lineBattle/GuideMgr.h"

#include "rules/lineBattle/GameMgr.h"

namespace LineGame {

void GuideMgr::begin() {
  game_.addBuilding(home);
  game_.addBuilding(neutral);
}

// Both buildings must have been placed already.
void GuideMgr::show(int64_t from, int64_t to) {
  finger_ = {game_.getBuildingById(from)->getPosition(), game_.getBuildingById(to)->getPosition()};
}

void GuideMgr::setStep(STEP step) {
  step_ = step;
  finger_ = {};
  switch (step) {
    case STEP1:
      show(home, neutral);
      text_ = "tutorialDrawLine"_text;
      break;
    case STEP3: {  // across the middle of the line
      show(home, neutral);
      const auto [from, to] = *finger_;
      const Vec2 middle = (from + to) * 0.5, way = to - from;
      // A stroke at right angles to the line, 100 to each side of its middle. From (0,0) to
      // (200,0) it runs from (100,100) to (100,-100).
      const Vec2 across = Vec2{-way.y, way.x} * (100 / way.length());
      finger_ = {middle + across, middle - across};
      text_ = "tutorialCutLine"_text;
      break;
    }
    case STEP4:
      game_.addBuilding(second);
      game_.addBuilding(enemy);
      // The step is still STEP4 here, so lineConfirmed only adds the enemy's line back and moves
      // no step.
      game_.makeLine(*game_.getBuildingById(second), game_.getBuildingById(enemy));
      return setStep(STEP5);
    case STEP5:
      show(second, home);
      text_ = "tutorialHelpBuildings"_text;
      break;
    case STEP7:
      return setStep(STEP8);
    case STEP8:
      if (!game_.getBuildingById(home)->hasLineTo(*game_.getBuildingById(enemy))) show(home, enemy);
      text_ = "tutorialAttackEnemy"_text;
      break;
    case STEP10:
      text_ = {};
      break;
    default:
      break;  // the text stays
  }
}

bool GuideMgr::canSendSoldiers(const BuildingCtrl& building) const {
  // Home holds its soldiers back until the player has cut the line.
  return step_ != STEP3 || building.pos.id != home;
}

void GuideMgr::lineConfirmed(BuildingCtrl& source, BuildingCtrl& target) {
  if (source.pos.id == second && target.pos.id == enemy) game_.makeLine(target, &source);
  if (step_ == STEP1 && target.pos.id == neutral) setStep(STEP2);
  if (step_ == STEP5 && target.pos.id == home) setStep(STEP6);
  // Who only attacks from beside the enemy is no stronger than he is, and needs the hand all the more.
  if (step_ == STEP8 && source.pos.id == home && target.pos.id == enemy) setStep(STEP9);
}

void GuideMgr::lineRemoved(const DragLineCtrl& line) {
  if (line.source.pos.id == second && line.target.pos.id == enemy)
    if (const DragLineCtrl* back = line.target.getLineTo(line.source)) line.target.removeLine(*back);
  switch (step_) {
    case STEP2:
      // If the line goes before the building is won, the player has to draw it again.
      if (line.target.pos.id == neutral && !line.target.isPlayers()) setStep(STEP1);
      break;
    case STEP3:
      return setStep(STEP4);
    case STEP6:
      if (line.target.pos.id == home && line.target.getLevel() < 2) setStep(STEP5);
      break;
    case STEP8:
    case STEP9:
      return setStep(STEP8);
    default:
      break;
  }
}

void GuideMgr::reinforced(const BuildingCtrl& building) {
  if ((step_ == STEP5 || step_ == STEP6) && building.pos.id == home && building.getLevel() >= 2)
    setStep(STEP7);
}

void GuideMgr::captured(const BuildingCtrl& building, const BuildingCtrl& by) {
  // If the line has already gone there is nothing to cut, and STEP3 is passed over.
  if (building.pos.id == neutral) setStep(by.hasLineTo(building) ? STEP3 : STEP4);
  // STEP9 is the only step in which checkGameOver decides anything.
  if (building.pos.id == enemy) setStep(STEP9);
}

}  // namespace LineGame
