/*
 * Draws one place of the lord, filled or empty, and gathers the five places of a tab.
 */
#include "lord/page/LordPlace.h"

#include "common/blocks/RedPoint.h"
#include "common/blocks/Stars.h"
#include "engine/ui/Image.h"
#include "model/records/items.h"

void LordPlace::show(const LordSlot& slot, bool canFill) {
  const bool isEmpty = !slot.worn;
  widget("img_kind").setVisible(isEmpty);
  widget<Image>("img_kind").setPicture("relic_kind_" + std::to_string(slot.useType) + ".png");
  isEmpty ? item_.clear() : item_.setItem(slot.worn->defId, 1);
  showStars(widget("panel_star"), isEmpty ? 0 : slot.worn->level, 22);

  Node& add = widget("img_add");
  const bool invites = isEmpty && canFill;
  add.setVisible(invites);
  // An add sign that is hidden stops pulsing. One that pulses already is left alone, so repeated
  // calls don't stack the action.
  if (!invites) add.stopActions();
  if (invites && !add.acting()) add.run(Action::pulse(1.2, 1));
  RedPoint::set(node(), invites);
  // The slot is copied into the handler, so the tap doesn't depend on the caller's object.
  node().onClick([slot] { openLordSlot(slot); });
}

LordPlaces::LordPlaces(View& tab) {
  for (int i = 1; i <= 5; i++) places_.push_back(&viewOn<LordPlace>(tab.widget("img_" + std::to_string(i))));
}
