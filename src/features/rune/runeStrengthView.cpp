/*
 * Raises a rune level by level and compares its bonuses before and after. refresh does the
 * reading: it finds the strength rows of this level and the next, fills both sides and notes in
 * `lacking_` what stands in the way. strengthen relies on that note, showing it as a tip or
 * sending the request if it is empty.
 */
#include "common/blocks/runeIconCell.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/records/buildings.h"
#include "protocol/build.h"
#include "rune/RuneLineList.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// A rune goes up a level with each press, as long as the player can pay and the altar is better than it.
class runeStrengthView final : public View {
 public:
  using View::View;
  void setRune(const Rune& rune) {
    rune_ = rune;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void strengthen();

  Rune rune_;
  std::string lacking_;  // why the rune can't be strengthened
  runeIconCell& card_ = viewOn<runeIconCell>(widget("runeIcon"));
  RuneLineList now_{*this, "list_property_prev"}, next_{*this, "list_property_next"};
};

void runeStrengthView::init() {
  closeOn({"close", "fixLayout"});
  onClick("btn_strength", [this] { strengthen(); });
}

void runeStrengthView::refresh() {
  if (!isOwned(*rune_)) return close();  // broken while the player looked for stones
  rune_ = currentRune(rune_);
  card_.setData(rune_);
  const Value& now = runeStrength(*rune_);
  // The rows are chained by "nextId". If there is no next row, the rune is at its highest level:
  // the right side and the costs disappear and the button is disabled.
  const Value& next = cfgStore().row(CfgType::RUNE_STRENGTH, now["nextId"]);
  const std::string name = rune_->getDef()["name"].toText();
  setText("prevName", name);
  setText("prevLevel", "+" + now["level"].toText());
  setText("nextName", next ? name : "");
  setText("nextLevel", next ? "+" + next["level"].toText() : "");
  widget("resNode").setVisible(bool(next));
  widget("tipsTxt").setVisible(!next);
  me::setBtnEnabled(widget("btn_strength"), bool(next));
  if (!next) {
    now_.show({});
    return next_.show({});
  }
  // Both sides get the same `apt`, so the differences come from the strength rows alone.
  auto [left, right] = comparedLines({now, rune_->apt}, {next, rune_->apt}, false);
  now_.show(std::move(left));
  next_.show(std::move(right));
  // The price of a step is kept in the row it leads to, not in the present one.
  lacking_ = showRuneCosts(*this, next["upNeed"]);
  // A missing payment is named before the altar. For a rune at +5 the altar must be above level 5.
  if (lacking_.empty() && !hasBuildingAboveLevel(BUILDING_TYPE_ALTAR, now["level"].toInt()))
    lacking_ = "altarMustBeBetterThanRune"_text;
}

void runeStrengthView::strengthen() {
  if (!lacking_.empty()) return showTip(lacking_);
  request(build::RUNE_STRENGTH(rune_->id), [](const Value&) { wordEffect("EFFECT_WORD_STRENGTHEN"); });
}

}  // namespace

void openRuneStrengthening(const Rune& rune) {
  winMgr::openOnce<runeStrengthView>([&](runeStrengthView& window) { window.setRune(rune); });
}
