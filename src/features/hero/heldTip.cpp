/*
 * Attaches a controller to a widget that puts up a bubble when a touch begins and takes it down
 * when the touch ends or is cancelled, or when the widget leaves the scene. The scene owns the
 * bubble; the controller keeps a weak handle, so it can tell when the bubble has already gone.
 */
#include "hero/heldTip.h"

#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace {

class heldTip final : public View {
 public:
  using View::View;
};

/// It goes with the widget too, which may be filled anew under the finger.
class tipHolder final : public Controller {
 public:
  tipHolder(Node& node, HeldTip tip) : Controller(node), tip_(std::move(tip)) {
    node.setTouchable(true);
    node.onTouch(own([this](const TouchEvent& touch) {
      if (touch.phase == TouchPhase::began) show();
      if (touch.phase == TouchPhase::ended || touch.phase == TouchPhase::cancelled) hide();
    }));
  }
  void onExit() override { hide(); }

 private:
  void show() {
    // Without this a second touch would overwrite the handle and leave the first bubble on the
    // screen.
    hide();
    auto bubble = makeView<heldTip>();
    bubble->widget<Image>("icon").setPicture(tip_.icon);
    bubble->setText("name", tip_.name);
    bubble->setText("desc", tip_.text);
    shown_ = engine().scene().add(bubble.release(), me::Z_TOPMOST);
  }
  void hide() {
    if (shown_) shown_->remove();
  }

  HeldTip tip_;
  Weak<Node> shown_;
};

}  // namespace

void explainWhileHeld(Node& widget, HeldTip tip) {
  widget.attach(std::make_unique<tipHolder>(widget, std::move(tip)));
}
