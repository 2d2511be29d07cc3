/*
 * Shows the slots, power and buttons of one rune plan, and beside them a grid of the runes that
 * can be made. The plan on view is kept in the page, apart from the active plan in the rune state:
 * looking at another plan is a local matter, while activating one goes through the server.
 * Redrawing reads the state anew, and taps on slots or items lead on to other windows.
 */
#include <fmt/format.h>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/blocks/RedPoint.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"
#include "model/records/buildings.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/runes.h"
#include "rune/AltarPage.h"
#include "rune/ComposeItem.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// The runes of each plan, and beside them what can be made.
class runeAltarPage final : public AltarPage {
 public:
  using AltarPage::AltarPage;
  // Only stores the kind. The list uses it when it is next filled, so this has to come before
  // that.
  void startAt(int64_t kind) { kind_ = kind; }

 private:
  void init() override;
  void refresh() override;
  void showPlan();
  void showPlanButtons();
  void showItems();
  void showPage(bool second);
  void turnPage();
  void activate();
  void tapSlot(int slot);
  void openItem(const ComposeItem& item);
  std::string planName(int64_t plan) const { return formatText("plan"_text, plan); }

  // The active plan is shown first; max() turns an index of 0 into plan 1, as plans count from 1.
  int64_t plan_ = std::max<int64_t>(runeState().runeEquipIndex, 1);  // the one that is shown
  int64_t kind_ = 0;  // the rune with which the list of what can be made begins
  RuneSlots slots_{*this, [this](int slot) { tapSlot(slot); }};
  GridList<ComposeItem> items_{*this,
                               "tbl_node",
                               "hecengItem",
                               [](Row& cell, const ComposeItem& item) {
                                 // An item without a row is the dividing line, which has its own
                                 // kind of cell and no content.
                                 if (item.row) fillComposeItem(cell, item);
                               },
                               {.tap = [this](Row&, const ComposeItem& item) { openItem(item); },
                                .kind = [](const ComposeItem& item) -> std::string {
                                  return item.row ? "hecengItem" : "hecengLine";
                                }}};
};

void runeAltarPage::init() {
  onClick("allAttrBtn", [this] { openPlanBonuses(plan_); });
  onClick("texinBtn", [this] { openPlanFeatures(plan_, planName(plan_)); });
  onClick("searchBtn", openRuneSearch);
  onClick("handbookBtn", openRuneHandbook);
  onClick("pageBtn", [this] { turnPage(); });
  onClick("activeBtn", [this] { activate(); });
  for (int64_t plan = 1; plan <= RUNE_PLANS; ++plan) {
    const std::string button = fmt::format("equipCase{}", plan);
    widgetBelow<Text>(widget(button), "nameTxt").setText(planName(plan));
    onClick(button, [this, plan] {
      // Changes the view alone; the active plan stays what it was until activate() is confirmed.
      plan_ = plan;
      showPlan();
    });
  }

  RedPoint(*this, "searchBtn", isRuneFreeSearchReady);
  RedPoint(*this, "handbookBtn", [] { return runeState().rune_handbook_new == 1; });
  // The first half of the plans is on page one, the rest on page two. With six plans, 3 > 3 is
  // false and opens page one, while plan 4 opens page two.
  showPage(plan_ > RUNE_PLANS / 2);
}

void runeAltarPage::refresh() {
  showPlan();
  showItems();
}

// ---------------------------------------------------------------- plans

void runeAltarPage::showPlan() {
  slots_.show(plan_);
  for (int slot = 1; slot <= RUNE_SLOTS; ++slot) {
    const Rune rune = wornRune(plan_, slot);
    Node& mark = widget(fmt::format("higher_{}", slot));
    // An empty slot gets no mark, because there is no rune to compare with others.
    mark.setVisible(rune && hasBetterRune(*rune));
    me::highlightNode(mark);
  }
  setText("fightTotal", "power"_text + " " + me::formatThousands(planFight(plan_)));
  RedPoint::set(widget("texinBtn"), runeState().runeEquipedRedpoint.contains(plan_));
  showPlanButtons();
}

void runeAltarPage::showPlanButtons() {
  constexpr Color active{120, 255, 110}, other{237, 213, 137};
  for (int64_t plan = 1; plan <= RUNE_PLANS; ++plan) {
    Node& button = widget(fmt::format("equipCase{}", plan));
    const bool isActive = plan == runeState().runeEquipIndex, isShown = plan == plan_;
    const auto worn = runeState().runeEquiped.find(plan);
    // A plan may be absent or present without runes, and both count as empty. find() is used so
    // that drawing adds no entry to the state.
    const bool isEmpty = worn == runeState().runeEquiped.end() || worn->second.empty();
    // The picture tells the shown plan from the others, and selectImg marks the active plan while
    // another is shown. With plan 2 active and 3 shown, button 2 gets btn2 and selectImg, and
    // button 3 gets btn3.
    widgetBelow<Image>(button, "plan")
        .setPicture(!isShown   ? "rune_heceng_btn2.png"
                    : isActive ? "rune_heceng_btn9.png"
                               : "rune_heceng_btn3.png");
    widgetBelow(button, "selectImg").setVisible(isActive && !isShown);
    // The plus sign and the name share the button, so exactly one of them is visible.
    widgetBelow(button, "jiaImg").setVisible(isEmpty);
    widgetBelow(button, "nameTxt").setVisible(!isEmpty);
  }
  const bool isActive = plan_ == runeState().runeEquipIndex;
  auto& button = widget<Button>("activeBtn");
  button.setPictures(isActive ? "rune_heceng_btn7.png" : "rune_heceng_btn6.png");
  button.setTitle(isActive ? "active"_text : "activate"_text);
  button.titleText().setColor(isActive ? active : other);
}

void runeAltarPage::showPage(bool second) {
  widget("casePage1").setVisible(!second);
  widget("casePage2").setVisible(second);
  widget("pageBtn").setRotation(second ? 180 : 0);
}

void runeAltarPage::turnPage() {
  constexpr int64_t needed = 25;
  // Asked on turning in either direction; without an altar of level 25 the page stays and a tip
  // says why.
  if (!hasBuildingLevel(std::string(BUILDING_TYPE_ALTAR), needed)) return showTip("altarGivesMorePlans"_text);
  // No field holds the page number: the visibility of casePage2 tells which page is open.
  showPage(!widget("casePage2").visible());
}

void runeAltarPage::activate() {
  if (plan_ == runeState().runeEquipIndex) return showTip("active"_text);
  // Nothing in the local state is changed here. The reply just plays the effect, and the buttons
  // go on following runeEquipIndex.
  confirmThenSend("askActivatePlan"_text, build::RUNE_CASE_ACTIVE(plan_), "",
                  [](const Value&) { wordEffect("EFFECT_WORD_RUNE_CASE_ACTIVE"); });
}

void runeAltarPage::tapSlot(int slot) {
  // A filled slot opens its rune, an empty one lets the player choose a rune for it.
  if (const Rune rune = wornRune(plan_, slot)) return openRuneDetail(rune);
  chooseRuneFor(plan_, slot);
}

// ---------------------------------------------------------------- what can be made

void runeAltarPage::showItems() {
  std::vector<ComposeItem> items = composeItemsOf(filter_);
  const auto locked =
      std::ranges::find_if(items, [](const ComposeItem& item) { return item.altarLevel != 0; });
  // Relies on the items that can be made coming before the locked ones. With altar levels 0, 0,
  // 20, 25 the line goes to index 2 and the locked items begin at 3. If nothing is locked there is
  // no line.
  if (locked != items.end()) items.insert(locked, ComposeItem());  // the line between them
  // Must come after the insert, which moves the items behind the line and can invalidate
  // iterators.
  const auto wanted = std::ranges::find_if(
      items, [this](const ComposeItem& item) { return item.row && item.row["id"].toInt() == kind_; });
  // A kind that the filter has left out is not found, and the list then starts at the top.
  const int first = wanted == items.end() ? 0 : int(wanted - items.begin());
  items_.setRecords(std::move(items), first);
}

void runeAltarPage::openItem(const ComposeItem& item) {
  // The dividing line has no row and a locked item has an altar level; neither reacts to a tap.
  if (!item.row || item.altarLevel) return;
  // A universal rune that needs no runes has no recipe to open, so the player gets a tip instead.
  if (item.row["type"].toInt() == UNIVERSAL_RUNE && item.row["needRunNum"].toInt() == 0)
    return showTip("runeCantBeMade"_text);
  openRuneComposing(item.row);
}

}  // namespace

AltarPage& addPlansPage(Node& place, int64_t kind) {
  auto& page = addAltarPage<runeAltarPage>(place);
  page.startAt(kind);
  return page;
}
