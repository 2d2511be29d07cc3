/*
 * Building blocks for the steps: they speak, point at a control or wait, and goOn() passes to the
 * main guide or the later ones. A control that can't be found ends the guide through mustUse().
 */
#include "task/guideSteps.h"

#include "city/city.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "protocol/codes.h"
#include "task/guideView.h"
#include "task/task.h"

namespace guideHelper {

void goOn() {
  setGuideIndex(getGuideIndex() + 1);
  isMainGuideDone() ? nextTaskStep() : nextMainStep();
}

Callback<void()> ifStillHere(Callback<void()> f) {
  // The index is captured now and compared at the call, so a late timer or scroll can't act on
  // another step.
  return [f, index = getGuideIndex()] {
    if (getGuideIndex() == index) f();
  };
}

void later(Callback<void()> f, double seconds) {
  engine().timers.after(seconds, ifStillHere(std::move(f)), &engine().scene());
}

void say(int64_t dialog) { guideView::showDialog(dialog, goOn); }

void mustUse(Node* control, Callback<void()> onTap) {
  control ? void(guideView::showGuideView(*control, true, std::move(onTap))) : endGuide();
}

void mustUseAt(Node& building, std::string_view control, Callback<void()> onTap) {
  // Held weakly, since the control may vanish during the scroll; mustUse() then gets null.
  scrollCityTo(building, ifStillHere([found = Weak<Node>(building.find(control)), onTap] {
                 mustUse(found.get(), onTap);
               }));
}

Node* hudButton(std::string_view name) {
  const Node* hud = engine().scene().find(user().curSceneId == SCENE_CITY ? "mainCity" : "pWorldMap");
  return hud ? hud->find(name) : nullptr;
}

Node* optionButton(std::string_view option) {
  const Node* menu = winMgr::getWindow("buildingOptMenuLayer");
  return menu ? menu->find(option) : nullptr;
}

}  // namespace guideHelper
