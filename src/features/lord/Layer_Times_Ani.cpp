/*
 * Plays the animation for a new age in a popup, once its turn has come. The animation's "arrival"
 * event runs the caller's callback; one second later the next waiting message is let through and
 * the window closes.
 */
#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/me.h"
#include "common/sound/soundFiles.h"
#include "engine/anim/AnimNode.h"
#include "lord/lord.h"
#include "model/UserDataModel.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "rules/icons.h"

namespace {

/// The city has entered another age: its new town centre in splendour. It closes by itself.
class Layer_Times_Ani final : public View {
 public:
  using View::View;
  /// `onArrival` is called at the height of it.
  void playEraUp(int64_t era, Owned<void()> onArrival);

 private:
  void onEnter() override { client().sounds.playEffect(soundFiles::MUSIC_EFFECT_AGE_LEVEL_UP); }
};

void Layer_Times_Ani::playEraUp(int64_t era, Owned<void()> onArrival) {
  auto& splendour = widget<AnimNode>("era");
  // Without a town centre the layout's own picture stays.
  if (buildingState().centerBuild)
    splendour.setPicture("city", getEraIcon(buildingState().centerBuild->getDef()));
  // Hooked up before play(), so the event can't come too early.
  splendour.onEvent("arrival", own([this, onArrival] {
                      onArrival();
                      after(1, [this] {
                        client().model.playNextMsg();
                        close();
                      });
                    }));
  splendour.play("era", false);

  Node& name = widget("name");
  setText("name", eraName(era));
  // Invisible for 0.9 seconds, then faded in over 0.4, so it is full at 1.3.
  name.setOpacity(0);
  name.run(Action::sequence({Action::delay(0.9), Action::fadeTo(0.4, 255)}));
}

}  // namespace

void openNewEra(int64_t era, Owned<void()> onArrival) {
  // If it has to wait, the lambda keeps copies of both arguments and makes the same call again
  // later.
  if (waitsForTurn("age", ownerless([=] { openNewEra(era, onArrival); }))) return;
  auto window = makeView<Layer_Times_Ani>();
  window->playEraUp(era, std::move(onArrival));
  me::showPopup(std::move(window));
}
