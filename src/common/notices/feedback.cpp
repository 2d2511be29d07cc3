#include "common/notices/feedback.h"

#include "common/text/richTextLabel.h"
#include "engine/anim/AnimNode.h"
#include "engine/core/Engine.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// ---------------------------------------------------------------- tips

void showTip(const std::string& text, std::string_view colour) {
  constexpr double gap = 8, seconds = 1.6, fade = 0.4;
  constexpr size_t most = 6;  // fill the screen above the first one
  Node& overlay = engine().overlay();
  std::vector<Node*> shown;
  for (auto& other : overlay.children())
    if (other->name() == "tip") shown.push_back(other.get());
  if (shown.size() >= most) {
    shown.front()->remove();
    shown.erase(shown.begin());
  }
  auto tip = std::make_unique<Image>("tip.png");
  tip->setName("tip");
  auto& label =
      tip->make<Text>(text, TextStyle{.size = 24, .wrapWidth = 800, .align = HAlign::centre, .outline = 1.5});
  label.setColor(Color::hex(colour));
  tip->setSize({std::max(420.0, label.size().width + 160), label.size().height + 24});
  label.setPins({});
  Vec2 place = {overlay.size().width / 2, overlay.size().height * 0.62};
  double height = tip->size().height + gap;
  for (Node* other : shown) other->run(Action::moveBy(0.15, {0, height}, Ease::out));
  tip->setPosition(place - Vec2{0, 30});
  tip->setOpacity(0);
  tip->run(Action::sequence(
      {Action::parallel({Action::moveBy(0.2, {0, 30}, Ease::out), Action::fadeTo(0.15, 255)}),
       Action::delay(seconds), Action::fadeTo(fade, 0), Action::removeSelf()}));
  overlay.add(std::move(tip), 10);
}

// ---------------------------------------------------------------- the wait mask

static Node* maskNamed(std::string_view name) {
  for (auto& child : engine().overlay().children())
    if (child->name() == name) return child.get();
  return nullptr;
}

static std::string_view maskName(bool own) { return own ? "waitMaskOwn" : "waitMask"; }

void showWaitMask(bool own) {
  constexpr double patience = 30, quiet = 0.4;  // short waits pass without a flicker
  hideWaitMask(own);
  auto mask = std::make_unique<Image>();
  mask->setName(std::string(maskName(own)));
  mask->setPins({.widthPart = 1, .heightPart = 1});
  mask->setTouchable(true);
  auto& shade = mask->make<Image>();
  shade.setFill({8, 10, 20, 140});
  shade.setPins({.widthPart = 1, .heightPart = 1});
  shade.setOpacity(0);
  shade.run(Action::sequence({Action::delay(quiet), Action::fadeTo(0.3, 255)}));
  auto& spinner = shade.make<AnimNode>("wait");
  spinner.play();
  spinner.setPins({});
  mask->run(Action::sequence({Action::delay(patience), Action::removeSelf()}));
  engine().overlay().add(std::move(mask), 5);
}

void hideWaitMask(bool own) {
  if (Node* mask = maskNamed(maskName(own))) mask->remove();
}
