/*
 * Plays the opening of a function on a cover above the HUD. The icon's sequence leads: it fades
 * in, flies to the button if there is one, and its last step removes the cover, enables the button
 * and reports to onDone. The word fades by itself and is gone after 1.7 seconds, while the icon is
 * on its way.
 */
#include "common/functionUnlock.h"

#include "common/View.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/records/tasks.h"

void playUnlockAnim(int64_t buttonId, Node& hud, Node* button, Callback<void()> onDone) {
  auto view = makeView<View>("functionUnlock");
  auto& icon = view->widget<Image>("icon");
  icon.setPicture(cfgStore().row(CfgType::BUTTONSTATUS, buttonId)["icon"].toText() + ".png");
  view->widget("word").run(
      Action::sequence({Action::delay(0.5), Action::fadeTo(1, 255), Action::fadeTo(0.2, 0)}));
  view->node().setName("functionUnlock");
  Node& cover = hud.add(view.release(), me::Z_TOPMOST);

  std::vector<Action> steps{Action::delay(0.5), Action::fadeTo(1, 255)};
  // The button may be destroyed during the two seconds of the animation.
  const Weak<Node> target = button;
  if (button) {
    const Vec2 middle{button->size().width / 2, button->size().height / 2};
    steps.push_back(Action::moveTo(0.5, cover.fromScreen(button->toScreen(middle)), Ease::inOut));
  }
  steps.push_back(Action::call([&cover, target, buttonId, onDone = std::move(onDone)] {
    cover.remove();
    if (target) {
      target->setVisible(true);
      target->setEnabled(true);
      const char* light = buttonId == BTN_ID_TASK ? "ArmatureNode_task" : "ArmatureNode_Panel";
      if (Node* found = target->find(light)) found->setVisible(true);
    }
    onDone();
  }));
  icon.run(Action::sequence(std::move(steps)));
}
