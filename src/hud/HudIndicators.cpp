#include "hud/HudIndicators.h"

#include "common/blocks/RedPoint.h"
#include "model/state/rallies.h"
#include "model/state/ranks.h"

void HudIndicators::init() {
  shows([this] {
    showRedPoints();
    showAlarm();
  });
  onEvent(News::warningsSeen, [this] { widget("ArmatureNode_Jishi").setVisible(false); });
}

void HudIndicators::onSecond() { forgetOldWarnings(); }

void HudIndicators::showRedPoints() {
  for (const auto& [name, points] : rankState().UI_REDPOINT)
    if (Node* button = optional(name)) RedPoint::set(*button, hasRedPoint(name));
}

/// The light goes on with each that is new, in the scene that the player sees.
void HudIndicators::showAlarm() {
  const auto count = int64_t(rallyState().warningList.size());
  widget("Button_warning").setVisible(count > 0);
  if (count > rallyState().warningListNum) widget("ArmatureNode_Jishi").setVisible(true);
  noticeWarnings();
}
