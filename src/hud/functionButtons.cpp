/*
 * Finds the button of an unlocked function on the HUD of the current scene and shows it, either at
 * once or with an animation. Both ways go through getFunctionButton, which looks the id up in a
 * table of widget names and scenes. News of an unlock comes in through the answers registered at
 * start and plays the animation, while refreshUnlockedButtons works through taskState().newBtnIDs
 * without one. Activity buttons are separate: their visibility follows the activity's countdown.
 */
#include "hud/functionButtons.h"

#include "common/AtStart.h"
#include "common/Client.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/records/activities.h"
#include "model/records/tasks.h"
#include "model/state/activities.h"
#include "model/state/tasks.h"
#include "protocol/codes.h"

namespace {

enum Where { city = 1, world = 2 };
struct ButtonPlace {
  int64_t id;
  std::string_view widget;
  int where;
};
// `where` is a bit mask, so `city | world` matches in both scenes. On the world map two ids,
// BTN_ID_WORLD_TASK and BTN_ID_TASK, lead to the same "taskBtn".
constexpr ButtonPlace buttons[] = {
    {BTN_ID_MONTH, "monthBtn", city},
    {BTN_ID_PROMOTION, "promotionBtn", city},
    {BTN_ID_BATTLE, "battleBtn", city},
    {BTN_ID_ARCH, "Button_Arch", city | world},
    {BTN_ID_RANK, "rank_Btn", city},
    {BTN_ID_ELEVEN, "elevenBtn", city},
    {BTN_ID_RELIC, "relicBtn", city | world},
    {BTN_ID_WORLD_TASK, "taskBtn", world},
    {BTN_ID_SERVER_TASK, "serverTaskBtn", city},
    {BTN_ID_TASK, "taskBtn", city | world},
};

bool inCity() { return user().curSceneId == SCENE_CITY; }
Node* currentHud() { return engine().scene().find(inCity() ? "mainCity" : "pWorldMap"); }

/// The buttons of digging and of runes share a row; the second takes the place of the first until that opens.
void makeRoom(Node& hud, int64_t id, Node& button) {
  constexpr double apart = 120;
  if (id == BTN_ID_RELIC)
    if (const Node* digging = hud.find("Button_Arch"); digging && !digging->visible())
      button.setPosition(digging->position());
  // Digging has opened after runes had taken its place, so runes move left: with digging at x =
  // 500 they go to 380.
  if (id == BTN_ID_ARCH)
    if (Node* runes = hud.find("relicBtn"); runes && runes->visible())
      runes->setX(button.position().x - apart);
}

void onFunctionUnlocked(int64_t id) {
  client().events.post(News::closeChat);
  Node* hud = currentHud();
  if (!hud) return;
  if (Node* button = getFunctionButton(id)) return playUnlockAnim(id, *hud, button);
  // Taxes have no row in the table, so there is nothing to fly to. The animation plays without a
  // target and then opens the menu, unless the function was already among the open ones.
  if (id == BTN_ID_TAX && inCity() && !taskState().newBtnIDs.contains(id))
    playUnlockAnim(id, *hud, nullptr, [] { host().ask(Ask::openTaxMenu); });
}

}  // namespace

Node* getFunctionButton(int64_t id) {
  const Node* hud = currentHud();
  for (const ButtonPlace& button : buttons)
    if (hud && button.id == id && button.where & (inCity() ? city : world)) return hud->find(button.widget);
  return nullptr;
}

void refreshUnlockedButtons() {
  // Only turns buttons on and hides none. Ids without a button in this scene are passed over.
  for (const int64_t id : taskState().newBtnIDs) {
    if (id == BTN_ID_ELEVEN) continue;  // comes with its shop
    if (Node* button = getFunctionButton(id)) {
      button->setVisible(true);
      button->setEnabled(true);
      if (id == BTN_ID_RELIC) makeRoom(*currentHud(), id, *button);
    }
  }
}

void playUnlockAnim(int64_t buttonId, Node& hud, Node* button, Callback<void()> onDone) {
  if (inCity()) winMgr::removeWindowByName("TaskView");
  // Has to come before the flight, which aims at wherever the button stands by then.
  if (button) makeRoom(hud, buttonId, *button);
  auto view = makeView<View>("functionUnlock");
  auto& icon = view->widget<Image>("icon");
  icon.setPicture(cfgStore().row(CfgType::BUTTONSTATUS, buttonId)["icon"].toText() + ".png");
  view->widget("word").run(
      Action::sequence({Action::delay(0.5), Action::fadeTo(1, 255), Action::fadeTo(0.2, 0)}));
  view->node().setName("functionUnlock");
  Node& cover = hud.add(view.release(), me::Z_TOPMOST);

  // With a button the sign waits 0.5 s, fades in for 1 s and flies for 0.5 s, which adds up to the
  // 2 s of `arrives`. Change these together, or the button appears before or after the sign
  // reaches it.
  std::vector<Action> steps{Action::delay(0.5), Action::fadeTo(1, 255)};
  // The button may be gone before the animation ends, so the later steps check this weak reference
  // first.
  const Weak<Node> target = button;
  if (button) {
    constexpr double arrives = 2;  // until then nobody sees it, though the HUD has put it in its place
    button->setOpacity(0);
    button->run(Action::sequence({Action::delay(arrives), Action::fadeTo(0, 255)}));
    steps.push_back(Action::call([&cover, &icon, target] {
      if (!target) return;
      const Vec2 middle{target->size().width / 2, target->size().height / 2};
      // Button and cover have different parents, so the button's middle goes through screen
      // coordinates into those of the cover.
      icon.run(Action::moveTo(0.5, cover.fromScreen(target->toScreen(middle)), Ease::inOut));
    }));
    steps.push_back(Action::delay(0.5));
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

void activityButtonCountdown(Node& button, int64_t activityId, Callback<void()> onEnd) {
  const auto activity = activityState().activity_buttons_show[activityId];
  const bool counts = activity && activity->hasEnd;
  // An activity without an end is shown with no countdown; one with an end only while time is
  // left; an unknown one not at all.
  button.setVisible(activity && (!counts || activity->countdown.left() > 0));
  auto* text = dynamic_cast<Text*>(button.find("Text_btn_Name"));
  if (!text) return;
  // Stops a countdown that an earlier call may have left on this text. `onEnd` is not called on
  // this path.
  if (!counts || !button.visible()) return stopCountdown(*text);
  countDown(*text, activity->countdown,
            {.text = me::formatActTimeLeft, .onEnd = [button = Weak<Node>(button), onEnd = std::move(onEnd)] {
               if (button) button->setVisible(false);
               onEnd();
             }});
}

void answerWithFunctionButtons() {
  client().answer(Ask::onFunctionUnlocked, onFunctionUnlocked);
  client().answer(Ask::refreshUnlockedButtons, refreshUnlockedButtons);
}

static const AtStart functions(answerWithFunctionButtons);
