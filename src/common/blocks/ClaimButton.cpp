/*
 * Draws a reward's claim button, or the claimed mark in its place, from its state. The overload
 * that takes a message only wraps the sending in a callback and leaves the drawing to the other
 * one. Whoever wants leadTo calls it after show, which sets title, enabling and click handler
 * itself.
 */
#include "common/blocks/ClaimButton.h"

#include "common/me.h"
#include "common/request.h"
#include "engine/ui/Button.h"

void ClaimButton::show(ClaimState state, Callback<void()> claim) {
  auto& button = row_.widget<Button>(names_.button);
  button.setVisible(state != ClaimState::claimed);
  button.setTitle(state == ClaimState::ready ? "claim"_text : "notYet"_text);
  me::setBtnEnabled(button, state == ClaimState::ready);
  row_.onClick(names_.button, std::move(claim));
  row_.widget(names_.claimed).setVisible(state == ClaimState::claimed);
}

void ClaimButton::show(ClaimState state, const Message& claim) {
  // The callback is kept for a tap that may come much later, so it refers to the button weakly.
  Weak<Node> button = row_.widget(names_.button);
  show(state, [claim, button] { request(claim, {}, {.button = button}); });
}

void ClaimButton::leadTo(TextId caption, Callback<void()> go) {
  auto& button = row_.widget<Button>(names_.button);
  button.setPictures("button_blue.png", "button_blue_pressed.png");
  button.setTitle(caption);
  me::setBtnEnabled(button, true);
  row_.onClick(names_.button, std::move(go));
}
