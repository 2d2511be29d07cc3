#include "common/functionUnlock.h"

#include "common/View.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/records/tasks.h"

void playUnlockAnim(int64_t buttonId, Node& hud, Node* button, Callback<void()> onDone) {
  auto cover = engine().layouts.load("functionUnlock");
  cover->setName("functionUnlock");
  auto& icon = dynamic_cast<Image&>(*cover->find("icon"));
  Node& word = *cover->find("word");
  icon.setPicture(cfgStore().row(CfgType::BUTTONSTATUS, buttonId)["icon"].toText() + ".png");
  word.run(Action::sequence({Action::delay(0.5), Action::fadeTo(1, 255), Action::fadeTo(0.2, 0)}));

  Node& shown = hud.add(std::move(cover), me::Z_TOPMOST);
  std::vector<Action> steps{Action::delay(0.5), Action::fadeTo(1, 255)};
  const Weak<Node> target = button;
  if (button) {
    const Vec2 middle{button->size().width / 2, button->size().height / 2};
    steps.push_back(Action::moveTo(0.5, shown.fromScreen(button->toScreen(middle)), Ease::inOut));
  }
  steps.push_back(Action::call([&shown, target, buttonId, onDone = std::move(onDone)] {
    shown.remove();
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
