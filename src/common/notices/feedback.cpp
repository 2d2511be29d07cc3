/*
 * Puts signs over the game: tips that stack at the upper edge of the overlay and fade by
 * themselves, and waiting signs that last as long as somebody holds their token. Tips and mask are
 * found again by their node names. The tokens are shared pointers used for their deleters:
 * dropping the last copy removes the sign.
 */
#include "common/notices/feedback.h"

#include "common/text/richTextLabel.h"
#include "common/winMgr.h"
#include "engine/anim/AnimNode.h"
#include "engine/core/Engine.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// ---------------------------------------------------------------- tips

/// Colours like pure red are too dark for a dark ground: white lightens them.
static Color readable(Color color) {
  constexpr double enough = 150;
  const double light = 0.3 * color.r + 0.59 * color.g + 0.11 * color.b;
  // Mixes in just enough white to reach the brightness 150. Pure red has 76.5, so white is 73.5 /
  // 178.5 = 0.41, and green and blue rise to about 105.
  const double white = std::max(0.0, (enough - light) / (255 - light));
  const auto mixed = [white](uint8_t part) { return uint8_t(part + (255 - part) * white); };
  return {mixed(color.r), mixed(color.g), mixed(color.b)};
}

void showTip(const std::string& text, std::string_view colour) {
  constexpr double margin = 8, gap = 4, fade = 0.4;
  constexpr size_t most = 4;
  Node& overlay = engine().overlay();
  std::vector<Node*> shown;
  for (auto& other : overlay.children())
    if (other->name() == "tip") shown.push_back(other.get());
  if (shown.size() >= most) {
    shown.front()->remove();
    shown.erase(shown.begin());
  }
  const bool refuses = colour == "ff0000", besideTitle = winMgr::isAnyOpen(me::Z_POPUP);
  auto tip = std::make_unique<Image>("bubble.png");
  tip->setName("tip");
  auto& label = tip->make<Text>(
      text, TextStyle{.size = 20, .wrapWidth = besideTitle ? 440.0 : 800.0, .align = HAlign::centre});
  label.setColor(readable(Color::hex(colour)));
  label.setPins({});
  const Size size{label.size().width + 44, label.size().height + 16};
  tip->setSize(size);
  const double height = size.height + gap;
  for (Node* other : shown) other->run(Action::moveBy(0.15, {0, -height}, Ease::out));
  // At the upper edge it covers no field or button that it may be about, and left of the middle no title.
  constexpr double left = 74;
  // Starts one step too high and slides down by it, as the older ones do: a tip 40 high has its
  // centre 16 above the edge, moves by 44 and ends with 8 points free above it.
  tip->setPosition({besideTitle ? left + size.width / 2 : overlay.size().width / 2,
                    overlay.size().height - margin - size.height / 2 + height});
  const double bump = refuses ? 1.15 : 1;  // which nobody overlooks
  tip->run(Action::sequence({Action::moveBy(0.2, {0, -height}, Ease::out), Action::scaleTo(0.1, bump),
                             Action::scaleTo(0.2, 1), Action::delay(refuses ? 2 : 1.3),
                             Action::fadeTo(fade, 0), Action::removeSelf()}));
  overlay.add(std::move(tip), 10);
}

// ---------------------------------------------------------------- the wait mask

/// Short waits pass without a flicker.
static void comeLater(Node& sign) {
  sign.setOpacity(0);
  sign.run(Action::sequence({Action::delay(0.4), Action::fadeTo(0.3, 255)}));
}

static AnimNode& addSpinner(Node& place) {
  auto& spinner = place.make<AnimNode>("wait");
  spinner.play();
  spinner.setPins({});
  return spinner;
}

static std::unique_ptr<Node> makeMask() {
  auto mask = std::make_unique<Image>();
  mask->setName("waitMask");
  mask->setPins({.widthPart = 1, .heightPart = 1});
  // The mask takes touches from the first moment; just the shade with the spinner comes later.
  mask->setTouchable(true);
  auto& shade = mask->make<Image>();
  shade.setFill({8, 10, 20, 140});
  shade.setPins({.widthPart = 1, .heightPart = 1});
  comeLater(shade);
  addSpinner(shade);
  return mask;
}

WaitToken showWaitMask() {
  constexpr double patience = 30;
  constexpr int givingUp = 1;
  Node* mask = engine().overlay().find("waitMask");
  if (!mask) mask = &engine().overlay().add(makeMask(), 5);
  mask->run(Action::sequence({Action::delay(patience), Action::removeSelf()}), givingUp);

  // The mask knows its tokens; the last one takes it away.
  if (const auto* tokens = std::any_cast<std::weak_ptr<void>>(&mask->data))
    if (WaitToken token = tokens->lock()) return token;
  // The weak pointer in the deleter allows for a mask that the half minute has already removed.
  const WaitToken first(mask, [shown = Weak<Node>(mask)](void*) {
    if (shown) shown->remove();
  });
  // Weak, because a full token kept here would hold the mask up by itself, and the last holder
  // could not end it.
  mask->data = std::weak_ptr<void>(first);
  return first;
}

WaitToken letRest(Node& button) {
  button.rest();
  auto& sign = button.make<Node>();
  sign.setPins({.widthPart = 1, .heightPart = 1});
  if (const auto* image = dynamic_cast<Image*>(&button)) {
    auto& shade = sign.make<Image>(image->picture());  // in the button's shape
    shade.setColor({0, 0, 0, 140});
    shade.setPins({.widthPart = 1, .heightPart = 1});
  }
  AnimNode& spinner = addSpinner(sign);
  // A spinner 100 high on a button 50 high gets the scale 0.6; a small one is not enlarged.
  spinner.setScale(std::min(1.0, 1.2 * button.size().height / spinner.size().height));
  comeLater(sign);
  // The deleter runs even though the pointer is null, but the token tests as false, so a holder
  // can't ask it whether the wait goes on.
  return {nullptr, [button = Weak<Node>(button), sign = Weak<Node>(sign)](void*) {
            if (button) button->wake();
            if (sign) sign->remove();
          }};
}
