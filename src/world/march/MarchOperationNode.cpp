/*
 * Shows whose march was tapped, where it goes and what can be done with it. setData fills in the
 * texts and binds the buttons, showMarchOpt lets the circle pop up, and a touch outside hides it
 * again.
 */
#include "world/march/MarchOperationNode.h"

#include "common/me.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "engine/ui/Button.h"
#include "model/UserDataModel.h"
#include "model/records/map.h"
#include "world/march/marchKinds.h"
#include "world/march/marchOrders.h"

void MarchOperationNode::init() {
  circle_.onTouchOutside(own([this] { hide(); }));
}

void MarchOperationNode::setData(std::shared_ptr<worldTroopData> march) {
  const MarchKind& kind = marchKind(march->m_Status);
  const bool returns = kind.order == MarchKind::speedUp;
  const std::string alliance = march->shorName.empty() ? "" : "[" + march->shorName + "] ";
  setText("node_rich", alliance + march->name);
  setText("text_point",
          formatText(returns ? "tid91940" : "tid91939", march->m_TagPoint.x, march->m_TagPoint.y));
  widget("btn_speed").setVisible(returns);
  widget("btn_back").setVisible(!returns);
  me::setBtnEnabled(widget("btn_back"), kind.order != MarchKind::viewTeam && mayOrder(*march));
  // The handlers hold the shared march, so it outlives this call and is read as it is at the
  // click.
  onClick("btn_army", [this, march] {
    widget("btn_army").lockClicks(0.5);
    sendCommand(armyDetails(*march));
  });
  // Just one of the two is visible; orderMarch itself picks the order by the march's kind.
  for (const char* name : {"btn_speed", "btn_back"}) onClick(name, [march] { orderMarch(*march); });
}

void MarchOperationNode::showMarchOpt() {
  // Without this a second call would shrink the open circle to 0 and play the growth again.
  if (circle_.visible()) return;
  circle_.setVisible(true);
  circle_.setScale(0);
  circle_.run(Action::sequence({Action::scaleTo(0.1, 1.1), Action::scaleTo(0.1, 1)}));
}

void MarchOperationNode::hide() { circle_.setVisible(false); }
