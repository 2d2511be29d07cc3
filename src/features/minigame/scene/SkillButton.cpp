/*
 * Shows the skill's power and lets the player drag from the button to a building to use it. A
 * touch goes through begin(), aim() and end(), and line_ is set only while such a drag is under
 * way. The skill's controller decides what is allowed and which buildings are targets.
 */
#include "minigame/scene/SkillButton.h"

#include <fmt/format.h>

#include "common/notices/feedback.h"

using namespace LineGame;

void SkillButton::init() {
  if (const SkillRow* row = skill_.getCfg()) widget<Image>("img_skill_icon").setPicture(row->icon + ".png");
  node().onTouch([this](const TouchEvent& touch) {
    if (touch.phase == TouchPhase::began && !begin()) return;
    // After a refused start there is no line, so the moves and the release that follow are
    // ignored.
    if (!line_) return;
    touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled
        ? end()
        : aim(field_.node().fromScreen(touch.at));
  });
  refresh();
}

Vec2 SkillButton::place() const {
  const Size size = node().size();
  return field_.node().fromScreen(node().toScreen({size.width / 2, size.height / 2}));
}

void SkillButton::refresh() {
  // Its lesson brings it in.
  node().setVisible(skill_.getCfg() && (!skill_.isSkillGuide() || skill_.isSkillGuideShown()));
  const int64_t power = skill_.getPower(), most = skill_.getPowerMax();
  const std::pair now{power, skill_.getCharges()};
  if (now == std::exchange(shown_, now)) return;
  power_.setFraction(double(power), double(most));
  setText("text_power", fmt::format("{}/{}", power, most));
  const bool isFull = most > 0 && power >= most;
  // The effect is for the first full power only. At a first 100/100 it appears, the next change
  // hides it, and a second 100/100 leaves it hidden.
  full_.setVisible(isFull && !hasBeenFull_);
  hasBeenFull_ |= isFull;
}

bool SkillButton::begin() {
  const GAME_STATE state = game_.getState();
  if (state != GAME_STATE::PLAY && !(state == GAME_STATE::SKILL && skill_.isSkillGuideShown())) return false;
  if (const TextId refusal = skill_.beginAim()) {
    showTip(refusal);
    return false;
  }
  targets_ = skill_.getSkillTargets();
  field_.showSkillTargets(targets_);
  line_ = field_.drawLine();
  return true;
}

void SkillButton::aim(Vec2 at) {
  BuildingCtrl* under = game_.getBuildingAt(at);
  // Anything but a listed target leaves target_ null, and the line then follows the finger instead
  // of snapping to a building.
  target_ = std::ranges::count(targets_, under) ? under : nullptr;
  line_->setEnds(place(), target_ ? target_->getPosition() : at);
}

void SkillButton::end() {
  line_->remove();
  line_ = nullptr;
  field_.hideSkillTargets();
  // Clears target_ as it is handed over, so the next drag does not start with an old target.
  const TextId refusal = skill_.endAim(std::exchange(target_, nullptr));
  if (refusal) showTip(refusal);
  refresh();
}
