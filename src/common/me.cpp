/*
 * Gives windows and widgets their common behaviour: opening and closing pop-ups, effects, placing,
 * and besides these random numbers and the language. showPopup adds a window and lets
 * playPopupAnim grow it; closePopup shrinks it and removes it at the end. Both animations choose
 * the part that moves through moving, so they need the same popIn to act on the same part.
 */
#include "common/me.h"

#include "common/Client.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace me {

static constexpr double popSeconds = 0.22;

// Each of these begins and ends with the node's own look, so it is not begun again while it runs.
enum { popInTag = 'i', clickTag = 'c', highlightTag = 'h', flashTag = 'f' };

// ---------------------------------------------------------------- pop-ups

Node& showPopup(std::unique_ptr<Node> window, std::string_view popIn) {
  window->setTouchable(true);
  Node& shown = engine().scene().add(std::move(window), Z_POPUP);
  playPopupAnim(shown, popIn);
  return shown;
}

// The part named popIn, or without a name the first child whose pins shrink. If neither is found,
// the window itself moves.
static Node& moving(Node& window, std::string_view popIn) {
  Node* child = popIn.empty() ? nullptr : window.find(popIn);
  if (popIn.empty())
    for (auto& part : window.children())
      if (!child && part->pins() && part->pins()->shrinks) child = part.get();
  return child ? *child : window;
}

void playPopupAnim(Node& window, std::string_view popIn) {
  Node& node = moving(window, popIn);
  if (node.acting(popInTag)) return;
  constexpr double smallest = 0.7;
  const double x = node.scaleX(), y = node.scaleY(), opacity = node.opacity();
  const auto grow = [x, y](Node&) -> Action::Tween {
    return [x, y](Node& node, double progress) {
      // Back to full scale first, so that arrange does not work on a shrunken node. The factor
      // then applies to whatever scale arrange has left: progress 0.5 gives 0.85 of it.
      node.setScale(x, y);
      // What has filled the window meanwhile may have changed its size.
      if (node.pins() && node.pins()->shrinks) node.parent()->arrange();
      const double part = smallest + (1 - smallest) * progress;
      node.setScale(node.scaleX() * part, node.scaleY() * part);
    };
  };
  // Set at once, so the window is not seen at full size before the tween's first step.
  node.setScale(x * smallest, y * smallest);
  node.setOpacity(opacity * 0.3);
  node.run(Action::sequence({Action::parallel({Action::tween(popSeconds, grow, Ease::backOut),
                                               Action::fadeTo(popSeconds / 2, opacity)}),
                             Action::call([window = Weak<Node>(window)] {
                               if (window) window->announceShown();
                             })}),
           popInTag);
}

void closePopup(Node& window, std::string_view popIn) {
  // Clicks must not reach a window that is already on its way out.
  window.setEnabled(false);
  Node& node = moving(window, popIn);
  node.run(Action::sequence(
      {Action::parallel({Action::scaleTo(popSeconds / 2, node.scaleX() * 0.8, node.scaleY() * 0.8, Ease::in),
                         Action::fadeTo(popSeconds / 2, 0)}),
       Action::call([window = Weak<Node>(window)] {
         if (window) window->remove();
       })}));
}

// ---------------------------------------------------------------- widgets

void setBtnEnabled(Node& button, bool on) {
  if (auto* real = dynamic_cast<Button*>(&button))
    real->setBright(on);
  else
    button.setGrey(!on);
  button.setEnabled(on);
}

void clickFeedback(Node& widget) {
  if (widget.acting(clickTag)) return;
  double x = widget.scaleX(), y = widget.scaleY();
  widget.run(Action::sequence({Action::scaleTo(0.06, x * 1.08, y * 1.08), Action::scaleTo(0.08, x, y)}),
             clickTag);
}

void fitImage(Node& image, double width, double height) {
  Size own = image.size();
  // The smaller factor keeps the proportions: 200 x 100 fitted into 100 x 100 is scaled by 0.5. An
  // image without a size keeps its scale, which avoids dividing by zero.
  if (own.width > 0 && own.height > 0) image.setScale(std::min(width / own.width, height / own.height));
}

void placeAfter(const Node& a, Node& b, double gap, Vec2 offset) {
  Rect left = a.box(), right = b.box();
  // Moves b by the distance between the boxes, so its anchor does not matter: if a ends at 120,
  // the gap is 10 and b begins at 50, b moves 80 to the right.
  b.setPosition(b.position() + Vec2{left.right() + gap - right.x, left.centre().y - right.centre().y} +
                offset);
}

void styleBtnCaption(Text& label) {
  TextStyle style = label.style();
  style.bold = true;
  style.outline = 1.5;
  label.setStyle(std::move(style));
}

void swapPanels(Node& hide, Node& show) {
  hide.setVisible(false);
  show.setVisible(true);
}

void highlightNode(Node& node) {
  if (node.acting(highlightTag)) return;
  // Read before the tint starts, as each round returns to it. The action has no end of its own.
  Color color = node.color();
  node.run(Action::forever(
               Action::sequence({Action::tintTo(0.4, Color{255, 226, 140}), Action::tintTo(0.4, color)})),
           highlightTag);
}

void flashNode(Node& node) {
  if (node.acting(flashTag)) return;
  double opacity = node.opacity();
  std::vector<Action> steps;
  for (int i = 0; i < 3; i++) {
    steps.push_back(Action::fadeTo(0.12, opacity * 0.35));
    steps.push_back(Action::fadeTo(0.12, opacity));
  }
  node.run(Action::sequence(std::move(steps)), flashTag);
}

// ---------------------------------------------------------------- and the rest

int64_t randomInt(int64_t n) {
  // From 1 to n, both included. An n below 1 counts as 1, since the distribution needs an upper
  // bound no lower than its lower one.
  return std::uniform_int_distribution<int64_t>(1, std::max<int64_t>(1, n))(engine().random);
}

void setLanguage(std::string code) {
  client().store.set("gameLanguage", code);
  client().store.flush();
  // Last, because the code is moved away here and the store needs it before.
  engine().texts.setLanguage(std::move(code));
}

}  // namespace me
