/*
 * Sets what two levels grant side by side in a window, and widens that window when another rise
 * comes. showLordLevelUp looks for an open window, then asks whether it must wait, and then makes
 * a new one; a deferred call goes through the same checks again. The window's init starts the
 * entrance, while showLevelUp fills in the texts and may be called repeatedly.
 */
#include "common/effects/lordLevelUp.h"

#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/sound/soundFiles.h"
#include "common/winMgr.h"
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/text.h"

namespace {

/// The tutorial finds it by its name.
class Layer_RoleUpgrade final : public View {
 public:
  using View::View;
  /// Another rise while it is open is told together with the first, whichever comes earlier.
  void showLevelUp(int64_t from, int64_t to);

 private:
  void init() override;
  void onEnter() override { client().sounds.playEffect(soundFiles::MUSIC_EFFECT_ROLE_LEVEL_UP); }
  void appear(Node& node, double when, double rise = 0);

  int64_t from_ = 0, to_ = 0;
};

// The move is relative, so the node comes to rest `rise` above its place in the layout.
void Layer_RoleUpgrade::appear(Node& node, double when, double rise) {
  constexpr double fade = 0.5;
  node.setOpacity(0);
  node.run(Action::sequence(
      {Action::delay(when), Action::parallel({Action::fadeTo(fade, 255), Action::moveBy(fade, {0, rise})})}));
}

void Layer_RoleUpgrade::showLevelUp(int64_t from, int64_t to) {
  // 0 means that no level has been set yet, and must not win the minimum. A rise from 5 to 6
  // followed by one from 6 to 8 is shown as 5 to 8.
  from_ = from_ ? std::min(from_, from) : from;
  to_ = std::max(to_, to);
  for (auto [level, widgets] :
       {std::pair{from_, std::array{"lvTxt1", "landNums1", "soliderNums1", "soliderNums4"}},
        {to_, std::array{"lvTxt2", "landNums2", "soliderNums2", "soliderNums5"}}}) {
    // Named grants in a fixed order: land, soldiers, and as the ninth the soldiers of a rally.
    const Value grants = parsePairs(cfgStore().row(CfgType::LEVEL, level)["ext"].text());
    setText(widgets[0], std::to_string(level));
    setText(widgets[1], "+" + grants[0][1].toText("0"));
    setText(widgets[2], "+" + me::formatThousands(grants[1][1].toNumber()));
    setText(widgets[3], "+" + me::formatThousands(grants[8][1].toNumber()));
  }
  setText("text_new_lv", std::to_string(to_));
}

void Layer_RoleUpgrade::init() {
  onClick("okBtn", [this] { close(); });
  appear(widget("text_new_lv"), 0.5, 40);
  // The rows start at 0.25, 0.5, 0.75 and 1 second; the button follows one beat later, at 1.25.
  for (int row = 1; row <= 4; row++) appear(widget("Node_" + std::to_string(row)), 0.25 * row);
  for (auto [name, when] : {std::pair{"bg", 0.5}, {"okBtn", 1.25}}) {
    widget(name).setVisible(false);
    widget(name).run(Action::sequence({Action::delay(when), Action::show()}));
  }
}

}  // namespace

void showLordLevelUp(int64_t from, int64_t to) {
  // Before the wait, or a second rise would queue behind the window that it should join.
  if (auto* open = winMgr::getWindow<Layer_RoleUpgrade>()) return open->showLevelUp(from, to);
  if (waitsForTurn("level", ownerless([=] { showLordLevelUp(from, to); }))) return;
  auto window = makeView<Layer_RoleUpgrade>();
  window->showLevelUp(from, to);
  winMgr::addWindow(std::move(window));
}

void answerWithLordLevelUp(Client& client) { client.answer(Ask::Layer_RoleUpgrade, showLordLevelUp); }
