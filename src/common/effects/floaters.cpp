/*
 * Shows gains as labels that rise and fade, and announces grown fight power. The three public
 * float functions work out text and place, and floatFrom gives the label its motion and hands it
 * to flyAway. Power takes a path of its own: showFightPower posts the event and calls showPower,
 * which chooses between a tip, a wait for its turn and a banner. A deferred call starts at
 * showPower, so the event is not posted twice.
 */
#include "common/effects/floaters.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/effects/flyAway.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

void floatFrom(Node& parent, Vec2 at, const std::string& text, double size, int64_t z = 0) {
  auto label = std::make_unique<Text>(text, TextStyle{.size = size, .outline = 1.5, .shadow = {2, -2}});
  label->setColor({251, 229, 110});
  const Action way =
      Action::sequence({Action::moveBy(0.8, {0, 53}, Ease::out),
                        Action::parallel({Action::moveBy(0.4, {0, 27}), Action::fadeTo(0.4, 0)})});
  // floatText recognises labels that are still in the scene by this name.
  label->setName("gain");
  flyAway(parent, std::move(label), at, {.way = way, .z = z});
}

constexpr double line = 28;

/// The number as it is written, with each of its digits so many further on.
std::string rolled(std::string number, int by) {
  // Separators stay where they are: "1,250" rolled by 3 is "4,583".
  for (char& sign : number)
    if (sign >= '0' && sign <= '9') sign = char('0' + (sign - '0' + by) % 10);
  return number;
}

class fightPowerBanner final : public View {
 public:
  using View::View;

  void setData(int64_t from, int64_t to) {
    setText("text_add", "+" + me::formatThousands(double(to) - double(from)));
    setText("text_fap", me::formatThousands(to));
    Node& panel = widget("panel");
    panel.setScale(2.5);
    panel.setVisible(false);
    panel.run(Action::sequence(
        {Action::delay(1), Action::show(), Action::scaleTo(0.1, 1), Action::call([this, to] { roll(to); })}));
  }

 private:
  void roll(int64_t to) {
    // A multiple of ten: the last step shifts the digits by 40, which leaves the true number
    // standing.
    constexpr int steps = 40;
    every(
        0,
        [this, to, step = 0](double, bool last) mutable {
          setText("text_fap", rolled(me::formatThousands(to), ++step));
          if (last) after(1, [this] { close(); });
        },
        steps);
  }
};

}  // namespace

void floatText(const std::string& text) {
  const Size screen = me::screenSize();
  double y = screen.height / 2 - 2 * line;              // below what a tile in the middle says
  // A label that has risen by a whole line no longer pushes the new one down. If the start is y =
  // 264 and a label has got to 270, the new one begins at 242.
  for (const auto& node : engine().scene().children())  // under those that have not risen yet
    if (node->name() == "gain") y = std::min(y, node->position().y - line);
  floatFrom(engine().scene(), {screen.width / 2, y}, text, 26, me::Z_EFFECT);
}

void floatItemGains(Node& parent, Vec2 at, const Value& items) {
  // The first item is on top and the last one 30 below `at`: three items at y = 100 start at 126,
  // 98 and 70.
  double y = at.y - 30 + line * (double(items.size()) - 1);
  for (const Value& item : items.items()) {
    const std::string name = textOrTid(cfgStore().row(CfgType::ETC, item[0])["name"]);
    floatFrom(parent, {at.x, y}, fmt::format("{} +{}", name, item[1].toInt()), 20);
    y -= line;
  }
}

void floatScoreGain(Node& parent, Vec2 at, int64_t score) {
  floatFrom(parent, at + Vec2{35, -2}, formatText("morePoints"_text, score), 20);
}

static void showPower(int64_t from, int64_t to) {
  if (winMgr::isAnyOpen())  // what the player reads there stays in sight
    return showTip(formatText("morePower"_text, me::formatThousands(double(to) - double(from))));
  Node& scene = engine().scene();
  // Before the wait, so an outdated banner goes even if the new one has to queue.
  if (Node* older = scene.find(powerBanner)) older->remove();
  if (waitsForTurn("power", ownerless([=] { showPower(from, to); }))) return;
  auto banner = makeView<fightPowerBanner>();
  banner->setData(from, to);
  banner->node().setName(std::string(powerBanner));
  makeWay(banner->node());
  scene.add(banner.release(), me::Z_POPUP - 1);
}

void showFightPower(int64_t from, int64_t to) {
  client().events.post(News::powerChanged, from, to);
  showPower(from, to);
}
