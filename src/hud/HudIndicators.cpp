#include "hud/HudIndicators.h"

#include "common/blocks/RedPoint.h"
#include "hud/ActivityButtons.h"
#include "model/state/rallies.h"
#include "model/state/ranks.h"

void HudIndicators::init() {
  onScene({MsgType::ROLE_BE_ATTACK_ALERT, MsgType::ROLE_BE_ATTACK_ALERT_REMOVE},
          [this] { refreshWarning(); });
  onRedPoints(*this, [this] { refreshRedPoints(); });
  onEvent(News::warningsGone, [this] { refreshWarning(); });
  onEvent(News::warningsSeen, [this] { widget("ArmatureNode_Jishi").setVisible(false); });
  onBuild(hudStep, "refreshHudHints", [this] { refresh(); });
}

void HudIndicators::onSecond() {
  if (forgetOldWarnings()) refreshWarning();
}

void HudIndicators::refresh() {
  refreshRedPoints();
  refreshWarning();
}

void HudIndicators::refreshRedPoints() {
  for (const auto& [name, points] : rankState().UI_REDPOINT)
    if (Node* button = optional(name)) RedPoint::set(*button, hasRedPoint(name));
}

void HudIndicators::refreshWarning() {
  const auto count = int64_t(rallyState().warningList.size());
  widget("Button_warning").setVisible(count > 0);
  if (count > rallyState().warningListNum) widget("ArmatureNode_Jishi").setVisible(true);
  noticeWarnings();
  scene().part<ActivityButtons>().lineUp();
}
