/*
 * Shows one rune with its lines and its skill. The window serves three uses: the owner gets
 * buttons to change the rune, others can just look at it, and a formation supplies its own two
 * orders for the rune. The functions at the end of the file choose the use first and then call
 * setRune, which registers refresh to draw everything.
 */
#include "common/Client.h"
#include "common/blocks/descTips.h"
#include "common/blocks/fillScroll.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rune/RuneLineList.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// A rune with all that it gives. Its owner can do with it what the buttons say.
class runeDetailView final : public View {
 public:
  using View::View;
  // Comes after setReadOnly or setFormation, because refresh replaces the rune by its current
  // state unless isReadOnly_ is set.
  void setRune(const Rune& rune) {
    rune_ = rune;
    shows([this] { refresh(); });
  }
  void setReadOnly();
  void setFormation(FormationRune formation);

 private:
  void init() override;
  void refresh();
  void showSkill();
  void openSkill();

  Rune rune_;
  bool isReadOnly_ = false;
  runeIconCell& card_ = viewOn<runeIconCell>(widget("runeIcon"));
  RuneLineList lines_{*this, "list_property"};
};

void runeDetailView::init() {
  closeOn({"close", "fixLayout"});
  onClick("btn_puton", [this] {
    request(build::RUNE_EQUIP(rune_->index, 0, rune_->plan), {}, {.answer = MsgType::RUNE_INFO});
    close();
  });
  // Picks another rune for the same slot of the same plan. The window closes afterwards, since the
  // rune it shows is then no longer the one in that slot.
  onClick("btn_takeoff", [this] { chooseRuneFor(rune_->plan, rune_->index, own([this] { close(); })); });
  onClick("btn_strength", [this] { openRuneStrengthening(rune_); });
  onClick("btn_XL", [this] { openRuneRefining(rune_); });
  onClick("btnAwaken", [this] { openRuneAwakening(rune_); });
  // These buttons are removed, not hidden, so later code must not expect them to exist.
  if (getCenterLevel() < REFINES_FROM) widget("btn_XL").remove();
  if (getCenterLevel() < AWAKENS_FROM) widget("btnAwaken").remove();
  for (const char* name : {"skill", "resetskilBtn"}) onClick(name, [this] { openSkill(); });
}

void runeDetailView::refresh() {
  if (!isReadOnly_) rune_ = currentRune(rune_);  // others see it as it was
  card_.setData(rune_);
  card_.widget("skillPanel").setVisible(false);  // the window shows it
  lines_.show(allLines(*rune_));
  showSkill();
  if (isReadOnly_) return;
  // The button is looked up as optional because init removes it below the level for awakening.
  // With too few stars it is dimmed.
  if (auto* awaken = optional<Button>("btnAwaken")) awaken->setBright(rune_->star >= AWAKENING_STARS);
}

void runeDetailView::showSkill() {
  const Value& skill = cfgStore().row(CfgType::RUNE_SKILL, rune_->runeSkillId);
  // For a viewer it is enough that the rune has a skill, whatever the viewer's own level. For the
  // owner level and stars decide, so the panel can appear before there is a skill, and the text
  // then tells how to get one.
  const bool isShown =
      isReadOnly_ ? bool(skill) : getCenterLevel() >= AWAKENS_FROM && rune_->star >= AWAKENING_STARS;
  for (const char* part : {"skill", "skillDescPanel"}) widget(part).setVisible(isShown);
  widget("resetskilBtn").setVisible(isShown && !isReadOnly_);
  showRuneSkill(*this, "skill", skill);
  const std::string text =
      skill ? skill["name"].toText() + "\n" + skill["desc"].toText() : "awakeningGivesSkill"_text;
  fillScrollText(widget<ScrollView>("ScrollView_Text"), text);
}

void runeDetailView::openSkill() {
  // An id of 0 means that the rune has no skill yet, so there is nothing to open and a tip is
  // shown.
  if (!rune_->runeSkillId) return showTip("awakenRuneFirst"_text);
  openRuneSkill(rune_, own([this] { close(); }));
}

void runeDetailView::setReadOnly() {
  isReadOnly_ = true;
  for (const char* part : {"orders", "btn_puton", "btn_takeoff"}) widget(part).setVisible(false);
  // Undoes the click that init has bound, so that the skill is shown but cannot be changed.
  widget("skill").onClick(nullptr);
}

void runeDetailView::setFormation(FormationRune formation) {
  // Has to come before the loop below, because it hides the same two buttons that the loop may
  // show again.
  setReadOnly();
  // The buttons do not do what their names say: btn_puton removes the rune and btn_takeoff
  // replaces it, as in init.
  const std::pair<const char*, Callback<void()>> orders[] = {{"btn_puton", formation.remove},
                                                             {"btn_takeoff", formation.replace}};
  // The order is copied into the callback, because this array is gone when the method returns.
  for (const auto& [button, order] : orders)
    onClick(button, [this, order = order] {
      close();
      order();
    }).setVisible(formation.open);
}

}  // namespace

void openRuneDetail(const Rune& rune) {
  winMgr::openOnce<runeDetailView>([&](runeDetailView& window) { window.setRune(rune); });
}
void showRune(Rune rune) {
  winMgr::openOnce<runeDetailView>([&](runeDetailView& window) {
    window.setReadOnly();
    window.setRune(rune);
  });
}
void showFormationRune(Rune rune, FormationRune formation) {
  winMgr::openOnce<runeDetailView>([&](runeDetailView& window) {
    window.setFormation(formation);
    window.setRune(rune);
  });
}
