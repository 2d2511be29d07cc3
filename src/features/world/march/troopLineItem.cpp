/*
 * Fills one line of the march list from a march record: picture, queue number, place, remaining
 * time and one button. The march's status picks a MarchKind, and that decides the place, whether
 * the bar runs and what the button says. setData() can be called again with a newer record, which
 * replaces the button's handler too.
 */
#include "world/march/troopLineItem.h"

#include "common/blocks/countdown.h"
#include "common/me.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/records/map.h"
#include "rules/march/marchKinds.h"
#include "world/march/marchOrders.h"

static std::string placeText(const worldTroopData& march, MarchKind::Place place) {
  // A throne target goes before both points. A march at 120, 45 reads "X:120 Y:45".
  const Tile at =
      march.throneTarget.value_or(place == MarchKind::origin ? march.m_OriPoint : march.m_TagPoint);
  switch (place) {
    case MarchKind::rally:
      return "rally"_text;
    case MarchKind::defence:
      return "onGuard"_text;
    default:
      return "X:" + std::to_string(at.x) + " Y:" + std::to_string(at.y);
  }
}

void troopLineItem::setData(std::shared_ptr<const worldTroopData> march) {
  const MarchKind& kind = marchKind(march->m_Status);
  widget<Image>("troopline_icon").setPicture(kind.picture());
  // A negative tag means no queue number: the text is still set below, but its background is
  // hidden.
  widget("Image_Qubg").setVisible(march->queueTag >= 0);
  setText("Queuetag", std::to_string(march->queueTag));
  // A layout without this text is allowed, hence the optional lookup.
  if (auto* place = optional<Text>("place")) place->setText(placeText(*march, kind.place));

  Text& time = widget<Text>("troopline_time");
  Bar& bar = widget<Bar>("LoadingBar_Time");
  time.setVisible(march->time > 0);  // others stay until they are called back
  // The bar runs just for a march that moves and has a duration; otherwise it is shown full.
  const bool moves = kind.way != MarchKind::stays && march->time > 0;
  countDown(time, march->countdown, {.bar = moves ? &bar : nullptr, .wholeSeconds = march->time});
  if (!moves) bar.setFraction(1);

  const bool hurries = kind.order == MarchKind::speedUp, shows = kind.order == MarchKind::viewTeam;
  Button& button = widget<Button>("Button_Farter");
  button.setPicture(hurries ? "xingjunduilie_22.png" : "xingjunduilie_23.png");
  button.setTitle(formatText(hurries ? "speedUp"_text : shows ? "view"_text : "callBack"_text));
  me::setBtnEnabled(button, mayOrder(*march));
  // The handler shares the record and so keeps it alive until the tap. The lock of half a second
  // keeps a double tap from giving the order twice.
  onClick("Button_Farter", [&button, march] {
    button.lockClicks(0.5);
    orderMarch(*march);
  });
}
