/*
 * Fills the menu of one army and passes its buttons on as orders. setData() derives the texts and
 * buttons from the march's kind, and a touch outside the circle closes the menu.
 */
#include "world/march/MarchOperationNode.h"

#include "common/me.h"
#include "common/request.h"
#include "model/formatText.h"
#include "model/records/map.h"
#include "rules/march/marchKinds.h"
#include "world/march/marchOrders.h"
#include "world/rally/rally.h"

void MarchOperationNode::init() {
  Node& circle = widget("img_circle");
  circle.onTouchOutside(own([this] { close(); }));
  circle.setScale(0);
  circle.run(Action::sequence({Action::scaleTo(0.1, 1.1), Action::scaleTo(0.1, 1)}));
}

void MarchOperationNode::setData(std::shared_ptr<const worldTroopData> march) {
  const MarchKind& kind = marchKind(march->m_Status);
  const bool returns = kind.order == MarchKind::speedUp;
  // A staying army shows the tile where it is, others the tile they march to.
  const Tile place = kind.way == MarchKind::stays ? placeOf(*march) : march->m_TagPoint;
  widget("alliance").setVisible(!march->shorName.empty());
  setText("alliance", "[" + march->shorName + "]");
  setText("node_rich", march->name);
  setText("text_point", formatText(returns ? "backTo"_text : "marchTo"_text, place.x, place.y));
  widget("btn_speed").setVisible(returns);
  widget("btn_back").setVisible(!returns);
  // The button stays visible but disabled where the player may not give the order.
  me::setBtnEnabled(widget("btn_back"), kind.order != MarchKind::viewTeam && mayOrder(*march));
  onClick("btn_army", [this, march] {
    widget("btn_army").lockClicks(0.5);
    openMarchDetails(*march);
  });
  // Both buttons send the same call, as orderMarch() gets only the march; which one is visible
  // depends on returns.
  for (const char* name : {"btn_speed", "btn_back"}) onClick(name, [march] { orderMarch(*march); });
}
