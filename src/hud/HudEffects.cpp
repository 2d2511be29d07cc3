/*
 * Plays three independent effects over the HUD, started by server messages and by a change of
 * power. Rewards and battle reports can come faster than they can be shown, so both wait in
 * queues: a timer empties the one, and the end of each animation fetches the next from the other.
 * The power effect has no queue and keeps no state.
 */
#include "hud/HudEffects.h"

#include "common/Client.h"
#include "common/blocks/rewards.h"
#include "common/effects/flyAway.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/records/tasks.h"
#include "protocol/Message.h"
#include "tables/notices.h"

void HudEffects::init() {
  onScene(MsgType::TASK_COMPLETE, [this](const Value& c) { onTaskComplete(c["defId"].toInt()); });
  onEvent(News::powerChanged, [this](int64_t from, int64_t to) {
    // A gain that comes while the scene is hidden is skipped, not saved for later, and a loss
    // shows nothing.
    if (!scene().isHidden() && to > from) playPowerUp();
  });
  onScene(MsgType::ROLE_NOTICE, [this](const Value& c) {
    const int64_t id = c["id"].toInt();
    if (id != NOTICE_REPORT_OF_DEFEAT && id != NOTICE_REPORT_OF_VICTORY) return;
    mailTipQueue_.push_back(id == NOTICE_REPORT_OF_VICTORY);
    // A tip on screen fetches the next one itself when it ends, so starting one here would cut it
    // short.
    if (!widget("mailTips").visible()) showNextMailTip();
  });
}

/// One after the other, the last of the list first.
void HudEffects::onTaskComplete(int64_t defId) {
  // For rewards A, B and C, C flies at once, B after 0.5 seconds and A after 1. Weekly and daily
  // tasks return early and leave a running series untouched.
  constexpr double apart = 0.5;
  const Value& task = cfgStore().row(CfgType::TASK_LIST, defId);
  if (const int64_t type = task["type"].toInt(); type == TASK_OF_WEEK || type == TASK_OF_DAY) return;
  const auto awards = task["awardProps"].items();
  awards_.assign(awards.rbegin(), awards.rend());
  const auto flyNext = [this] {
    flyRewardIcons(Value::list({awards_.front()}));
    awards_.pop_front();
  };
  // The old timer still counts the rewards of the earlier task. Left running, it could take from a
  // queue that is already empty. What had not yet flown of that task is dropped.
  engine().timers.stop(rewardTimer_);
  if (awards_.empty()) return;
  flyNext();
  if (!awards_.empty())
    rewardTimer_ = every(
        apart, [flyNext](double, bool) { flyNext(); }, int(awards_.size()));
}

/// From the banner that tells of it, once that has come to rest.
void HudEffects::playPowerUp() {
  constexpr double wait = 2.1, seconds = 0.3, gap = 120, bannerHeight = 170;
  Node& label = widget("grade");
  const Size screen = me::screenSize();
  const Vec2 banner{screen.width / 2, screen.height / 2 + bannerHeight};
  const Vec2 way = node().fromScreen(widget("daodao_1").toScreen({})) - banner;
  // A piece of the way 120 long, cut off at both ends: on a way of 600 the comet starts at 120 and
  // stops at 480.
  const Vec2 aside = way * (gap / way.length());
  auto comet = std::make_unique<AnimNode>("fap_up");
  // Turns radians into degrees with the sign reversed: a way along x gives 0, one straight up
  // gives -90.
  comet->setRotation(-std::atan2(way.y, way.x) * 180 / M_PI);
  comet->play("lan");
  const Action arrive = Action::call(own([&label] {
    // The scales are absolute, so repeated gains leave the label at 1.2 and do not let it grow.
    label.run(Action::sequence({Action::scaleTo(0.1, 1.25), Action::scaleTo(0.1, 1.2)}));
  }));
  flyAway(node(), std::move(comet), banner + aside,
          {Action::sequence({Action::moveTo(seconds, banner + way - aside), arrive}), wait});
}

/// It rises from the mail button, where the report lies.
void HudEffects::showNextMailTip() {
  if (mailTipQueue_.empty()) return;
  const bool won = mailTipQueue_.front();
  mailTipQueue_.pop_front();
  widget<Image>("mailTipsIcon").setPicture(won ? "zhanbao_icon_shengli.png" : "zhanbao_icon_shibai.png");
  setText("mailTipsIcon_txt", won ? "victory"_text : "defeat"_text);
  widget("mailTipsIcon_txt").setColor(won ? Color{200, 175, 114} : Color{173, 173, 173});

  constexpr double rise = 0.5, height = 236;  // above the offers
  Node &tip = widget("mailTips"), &button = widget("mailBtn");
  const double x = button.position().x;
  // The last tip left the widget raised and faded out, so place, scale and opacity are set back
  // before it shows again.
  tip.setPosition({x, 0});
  tip.setScale(0);
  tip.setOpacity(255);
  tip.setVisible(true);
  // Hiding comes before the call: if the queue is empty the tip stays hidden, and the next notice
  // finds it so and starts anew. One tip takes 3.2 seconds.
  tip.run(Action::sequence({Action::parallel({Action::moveTo(rise, {x, height}), Action::scaleTo(rise, 1)}),
                            Action::delay(2.5), Action::fadeTo(0.2, 0), Action::hide(),
                            Action::call(own([this] { showNextMailTip(); }))}));
}
