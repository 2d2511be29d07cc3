/*
 * The altar page with the runes of the bag beside the slots of the plan in use. The rune chosen in
 * the browser is what everything acts on: choosing one shows the order buttons, an order opens the
 * window for it, and a tap on a slot offers to wear it there. refresh fills the browser by the
 * quality filter and redraws slots and total strength.
 */
#include <fmt/format.h>

#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "rules/icons.h"
#include "rune/AltarPage.h"
#include "rune/RuneBrowser.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// The runes of the bag, and all that can be done with one.
class runeWarehousePage final : public AltarPage {
 public:
  using AltarPage::AltarPage;

 private:
  void init() override;
  void refresh() override;
  void showOrders();
  void tapSlot(int slot);
  /// Does something with the chosen rune. Universal runes can only be broken.
  void onOrder(const char* button, void (*order)(const Rune&), bool forAll = false);

  RuneBrowser& browser_ = viewOn<RuneBrowser>(widget("browser"));
  RuneSlots slots_{*this, [this](int slot) { tapSlot(slot); }};
};

void runeWarehousePage::init() {
  onOrder("btn_fengjie", openRuneBreaking, true);
  onOrder("btn_qianghua", [](const Rune& rune) { openRuneStrengthening(rune); });
  onOrder("btn_xl", openRuneRefining);
  onOrder("btn_awaken", openRuneAwakening);
  // Below this level the button is gone for good, which is why showOrders looks it up with
  // `optional`.
  if (getCenterLevel() < AWAKENS_FROM) widget("btn_awaken").remove();
  onClick("btn_fengjie_batch", openRuneBreakingOfMany);
  onClick("allAttrBtn", [] { openPlanBonuses(runeState().runeEquipIndex); });
  browser_.onClick("runeInfo", [this] {
    // Runes without a skill have the id 0 and open nothing.
    if (const Rune rune = browser_.chosen(); rune && rune->runeSkillId) openRuneSkill(rune);
  });
  browser_.onChosen(own([this] { showOrders(); }));
  tellRemains(*this);
}

// The rune is looked up at the click, not when the handler is set, so the order goes to the one
// chosen at that moment.
void runeWarehousePage::onOrder(const char* button, void (*order)(const Rune&), bool forAll) {
  onClick(button, [this, order, forAll] {
    if (const Rune rune = browser_.chosen(); rune && (forAll || isWearable(*rune))) order(rune);
  });
}

void runeWarehousePage::refresh() {
  // A filter of 0 lets every quality through.
  browser_.show(
      runesInBag([this](const runeData& rune) { return filter_ == 0 || runeQuality(rune) == filter_; }));
  slots_.show(runeState().runeEquipIndex);
  for (int slot = 1; slot <= RUNE_SLOTS; ++slot)
    widgetBelow(widget(fmt::format("equip_{}", slot)), "nameBox").setVisible(false);
  setText("fightTotal", me::formatThousands(planFight(runeState().runeEquipIndex)));
}

// Only sets how the buttons look; onOrder checks again whether the rune is wearable. One with too
// few stars still gets to openRuneAwakening, which says what is missing.
void runeWarehousePage::showOrders() {
  const Rune rune = browser_.chosen();
  widget("orders").setVisible(rune != nullptr);
  if (!rune) return;
  const bool isUsable = isWearable(*rune);
  for (const char* button : {"btn_qianghua", "btn_xl"}) widget<Button>(button).setBright(isUsable);
  if (auto* awaken = optional<Button>("btn_awaken"))
    awaken->setBright(isUsable && rune->star >= AWAKENING_STARS);
}

void runeWarehousePage::tapSlot(int slot) {
  // Nothing is worn yet: wearRune first opens the comparison. Without a chosen rune a tap does
  // nothing.
  if (const Rune rune = browser_.chosen()) wearRune(runeState().runeEquipIndex, slot, rune);
}

}  // namespace

AltarPage& addRunesPage(Node& place) { return addAltarPage<runeWarehousePage>(place); }
