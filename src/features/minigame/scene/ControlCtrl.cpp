/*
 * Turns the touches on the field into lines and cuts. One finger is followed at a time: where it
 * lands decides between a line from a building and the start of a cut, moving it updates the line,
 * and lifting it asks the battle to make the line or to cut. Each gesture ends in letGo, which
 * clears what it held.
 */
#include "minigame/scene/ControlCtrl.h"

using namespace LineGame;

void ControlCtrl::init() {
  node().setManyTouches(true);
  node().onTouch([this](const TouchEvent& touch) {
    // The field may be scaled, so the point is converted into that of the battle before it is
    // compared with buildings.
    const Vec2 at = field_.node().fromScreen(touch.at);
    // A thumb that rests on the field keeps no other finger from drawing a line.
    if (touch.phase == TouchPhase::began && !source_ && (!cutFrom_ || sourceAt(at))) finger_ = touch.id;
    if (touch.id != finger_) return;
    switch (touch.phase) {
      case TouchPhase::began:
        return began(at);
      case TouchPhase::moved:
        return moved(at);
      case TouchPhase::ended:
        return ended(at);
      case TouchPhase::cancelled:
        return letGo();
    }
  });
}

// Null unless the player can start a line here: towers can't be a source. In the DEFAULT state
// lines can be drawn too, whereas cuts need PLAY.
BuildingCtrl* ControlCtrl::sourceAt(Vec2 at) const {
  const GAME_STATE state = game_.getState();
  BuildingCtrl* building = game_.getBuildingAt(at);
  const bool canDraw = building && building->isPlayers() && !building->type.isTower() &&
                       (state == GAME_STATE::PLAY || state == GAME_STATE::DEFAULT);
  return canDraw ? building : nullptr;
}

void ControlCtrl::began(Vec2 at) {
  // A finger on a building may take over from one that had begun a cut; that cut is dropped here.
  letGo();
  source_ = sourceAt(at);
  if (!source_) {
    if (game_.getState() == GAME_STATE::PLAY) cutFrom_ = at;
    return;
  }
  line_ = field_.drawLine();
  line_->setEnds(source_->getPosition(), at);
  sounds_.playEffect(source_->type.isMain()    ? soundFiles::MUSIC_EFFECT_CITY_CENTER
                     : source_->type.type == 2 ? soundFiles::MUSIC_EFFECT_CITY_TOWER
                                               : soundFiles::MUSIC_EFFECT_CITY_ABBEY);
}

// The source is no target for itself, so over it the line follows the finger instead of snapping.
BuildingCtrl* ControlCtrl::targetAt(Vec2 at) const {
  BuildingCtrl* building = game_.getBuildingAt(at);
  return building == source_ ? nullptr : building;
}

void ControlCtrl::moved(Vec2 at) {
  // A cut that was begun doesn't outlast the PLAY state.
  if (game_.getState() != GAME_STATE::PLAY) cutFrom_.reset();
  if (!source_) return;
  const BuildingCtrl *under = game_.getBuildingAt(at), *target = targetAt(at);
  line_->setEnds(source_->getPosition(), target ? target->getPosition() : at);
  // Asks about the building under the finger even if it is the source. Over open ground the line
  // stays blue.
  line_->setStyle(under && !GameMgr::canLink(*source_, under) ? DRAG_LINE_STYLE::GRAY
                                                              : DRAG_LINE_STYLE::BLUE);
}

void ControlCtrl::ended(Vec2 at) {
  constexpr std::string_view linked = "2026.mp3", gone = soundFiles::MUSIC_EFFECT_BUTTON;
  if (source_) {
    // It may have been lost meanwhile.
    const bool isLinked = source_->isPlayers() && game_.makeLine(*source_, targetAt(at));
    sounds_.playEffect(isLinked ? linked : gone);
  } else if (cutFrom_ && game_.getState() == GAME_STATE::PLAY) {
    // A tap cuts along two crossed diagonals, so that it meets a line whatever its direction. At
    // (100, 100) they run from (82, 82) to (118, 118) and from (82, 118) to (118, 82). A movement
    // of 12 or more cuts along its own way.
    constexpr double still = 12, reach = 18;  // a finger is wider than a line
    const Vec2 up{reach, reach}, down{reach, -reach};
    const bool isTap = (at - *cutFrom_).length() < still;
    // From a building that is not the player's to another one: a line that can't be drawn, and cuts none.
    const BuildingCtrl *from = game_.getBuildingAt(*cutFrom_), *to = game_.getBuildingAt(at);
    if (from && to && from != to) return letGo();
    const int cut = isTap ? game_.cutLines(at - up, at + up) + game_.cutLines(at - down, at + down)
                          : game_.cutLines(*cutFrom_, at);
    if (cut > 0) sounds_.playEffect(gone);
  }
  letGo();
}

// Can be called with nothing held, as began does before each gesture.
void ControlCtrl::letGo() {
  if (line_) line_->remove();
  line_ = nullptr;
  source_ = nullptr;
  cutFrom_.reset();
}
