/*
 * Lets clickable packets fall through a panel, one every half second, until it is told to stop.
 * showHongBaoRain keeps one action on the sky node, either the endless dropping or the clearing
 * up. drop builds a packet that removes itself after its fall or when tapped.
 */
#include "common/effects/hongBaoRain.h"

#include "common/me.h"
#include "engine/core/Engine.h"
#include "engine/ui/Image.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/state/payments.h"
#include "protocol/build.h"

namespace {

double between(double least, double most) {
  return std::uniform_real_distribution(least, most)(engine().random);
}

void drop(Node& sky) {
  auto packet = std::make_unique<Image>("beibao_hongbao_xinnian.png");
  const Size screen = me::screenSize();
  const double width = between(40, 100), margin = 50;
  packet->setScale(width / packet->size().width);
  packet->setRotation(between(0, 360));
  packet->setPosition(sky.fromScreen({between(margin, screen.width - margin), screen.height + width}));
  packet->setTouchable(true);
  packet->onClick([](Node& tapped) {
    sendCommand(build::REDBAO_CLICK(paymentState().hongBao_ID));
    tapped.remove();
  });
  const double seconds = between(3.5, 5.5);
  packet->run(Action::rotateBy(seconds, 270));
  // From one width above the screen to one width below it: at height 640 and width 60 it starts at
  // 700 and falls 760, to -60.
  packet->run(
      Action::sequence({Action::moveBy(seconds, {0, -screen.height - 2 * width}), Action::removeSelf()}));
  sky.add(std::move(packet));
}

}  // namespace

void showHongBaoRain(Node& panel, bool show, bool letFall) {
  Node* sky = panel.find("Panel_anim");
  if (!sky) return;
  // Ends an earlier rain or a clearing up that still waits, which would otherwise wipe out the new
  // rain.
  sky->stopActions();
  if (show) {
    host().ask(Ask::hideMenu);
    panel.setVisible(true);
    sky->run(Action::forever(Action::sequence({Action::call([sky] { drop(*sky); }), Action::delay(0.5)})));
  } else {
    sky->run(Action::sequence({Action::delay(letFall ? 5 : 0), Action::call([&panel, sky] {
                                 sky->removeChildren();
                                 panel.setVisible(false);
                               })}));
  }
}
