/*
 * Adds the lord's parts to the HUD: the buttons that open his windows, a red mark for gear to put
 * on, and up to three buttons for running buffs. The buff buttons are refreshed on state changes
 * and also each second, as a buff ends by time alone.
 */
#include <fmt/format.h>

#include <map>

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "hud/Hud.h"
#include "lord/lord.h"
#include "model/records/items.h"
#include "model/records/looks.h"
#include "model/state/items.h"
#include "model/state/looks.h"
#include "model/state/ranks.h"
#include "tables/goods.h"

namespace {

/// A button for each kind of what strengthens the city for a while.
class BuffButtons final : public ScenePart {
 public:
  using ScenePart::ScenePart;

 private:
  void init() override {
    shows([this] { refresh(); });
  }
  void onSecond() override { refresh(); }  // one may have ended
  void refresh();
};

/// One of each type.
std::map<int64_t, int64_t> runningBuffs() {
  constexpr int64_t lastType = 5;
  std::map<int64_t, int64_t> running;
  for (const auto& [property, group] : looksState().Role_Buff)
    for (const auto& [key, buff] : *group) {
      const int64_t type = buff->getDef()["type"].toInt();
      if (buff->countDown.left() > 0 && type >= 1 && type <= lastType) running.emplace(type, buff->defId);
    }
  return running;
}

void BuffButtons::refresh() {
  const auto running = runningBuffs();
  // Buttons and buffs advance together. With types 1, 2, 4 and 5 running, the buttons show 1, 2
  // and 4, and the third also has the mark for more. With none, only the first stays, with its
  // idle picture.
  auto buff = running.begin();
  for (int i = 1; i <= 3; i++) {
    auto& button = widget<Button>(fmt::format("btn_buff_{}", i));
    const bool used = buff != running.end();
    button.setVisible(used || i == 1);
    button.setPictures(used ? "xingjunduilie_4.png" : "xingjunduilie_3.png");
    auto& icon = widgetBelow<Image>(button, "img_icon");
    icon.setVisible(used);
    widgetBelow(button, "img_more").setVisible(i == 3 && running.size() > 3);
    if (used) icon.setPicture(fmt::format("city_buff_type_{}.png", buff->first));
    // The id is taken now, not at the tap, and this also moves on to the next buff. It must
    // therefore come after the last use of buff->first. An unused button passes 0.
    button.onClick([id = used ? (buff++)->second : 0] { openBuffs(id); });
  }
}

/// The bag has a book for a place that is empty.
bool canEquipBook() {
  auto isOfKind = [](int64_t kind) {
    return [kind](const auto& book) { return book.second->getDef()["useType"].toInt() == kind; };
  };
  for (const int64_t kind : {USE_CROWN, USE_RING, USE_BREASTPLATE, USE_HELMET, USE_BOOTS, USE_HERO_CARD}) {
    const auto worn = std::ranges::count_if(itemState().bookEquip, isOfKind(kind));
    // Hero cards have five places, the other kinds one. With four cards worn, a card in the bag
    // still counts; with five it doesn't.
    if (worn < (kind == USE_HERO_CARD ? 5 : 1) && std::ranges::any_of(itemState().bookPkg, isOfKind(kind)))
      return true;
  }
  return false;
}

constexpr HudButton buttons[] = {{"uname", openLord},
                                 {"userInfoBtn", openLord},
                                 {"allotBtn_gem", openGemExchange, true},
                                 {"rechargeBtn_0", openGemExchange, true},
                                 {"btn_google_bind", openAccountBinding}};

const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  // Handed over as a function, so the mark can be worked out anew from the state.
  hud.mark("img_red_dot_equip", [] { return !rankState().Achievenment_Redpoint.empty() || canEquipBook(); });
  hud.scene().add<BuffButtons>();
});

}  // namespace
