/*
 * Keeps one count in step across a slider, buttons and a number field. The player's input goes
 * through `choose`, which reports a changed count; `set`, `suggest` and `setRange` come from the
 * owner and report nothing. Both ways end in `show`, which clamps the count and updates the
 * widgets.
 */
#include "common/blocks/AmountPicker.h"

#include "common/me.h"
#include "common/notices/feedback.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"

AmountPicker::AmountPicker(View& window, const Widgets& widgets, Callback<void(int64_t)> onChanged)
    : slider_(window.widget<Slider>(widgets.slider)),
      rounding_(widgets.rounding),
      changed_(std::move(onChanged)) {
  slider_.onChanged(window.own([this](double percent) {
    // The slider isn't moved to the rounded count here, as the player is dragging it.
    if (any()) return choose(countAt(percent, most_, rounding_), false);
    // Dragging sends many changes, so `told_` lets the notice through once until the slider is
    // released.
    if (!std::exchange(told_, true)) nothing_();
  }));
  slider_.onReleased(window.own([this] {
    told_ = false;
    if (!any()) slider_.setPercent(0);
  }));
  if (!widgets.plus.empty()) plus_ = &window.onClick(widgets.plus, [this] { step(1); });
  if (!widgets.minus.empty()) minus_ = &window.onClick(widgets.minus, [this] { step(-1); });
  if (!widgets.all.empty()) window.onClick(widgets.all, [this] { choose(most_); });
  if (!widgets.field.empty()) {
    field_ = &window.widget<TextField>(widgets.field);
    field_->setNumeric(true);
    field_->onEvent(window.own([this](TextField::Event event) {
      if (event != TextField::Event::returned) return;
      const int64_t typed = Value(field_->text()).toInt();
      if (typed > most_) showTip("moreThanThereAre"_text);
      // A number out of range keeps the old count: with 1 to 50 allowed and 20 set, typing 80 or 0
      // leaves 20.
      choose(typed >= least_ && typed <= most_ ? typed : count_);
    }));
  }
  // Comes last because it updates the buttons and the field bound above.
  setRange(0, 0);
}

// May lower or raise the count silently: 30 becomes 20 when the range shrinks to 0 to 20. The
// owner has to read the count again if it matters.
void AmountPicker::setRange(int64_t least, int64_t most) {
  least_ = least;
  most_ = most;
  slider_.setEnabled(any() || nothing_);
  if (field_) field_->setEnabled(any());
  show(count_, true);
}

void AmountPicker::set(int64_t count) {
  isChosen_ = false;
  show(count, true);
}

// Gives way to the player: after `choose` it does nothing until `set` clears the mark.
void AmountPicker::suggest(int64_t count) {
  if (!isChosen_) show(count, true);
}

void AmountPicker::onNothing(Callback<void()> tell) {
  nothing_ = std::move(tell);
  // The same range again, because the slider and the plus button are also enabled by having
  // `nothing_`.
  setRange(least_, most_);
}

int64_t AmountPicker::countAt(double percent, int64_t most, Rounding rounding) {
  const double exact = double(most) * percent / 100, nearest = std::round(exact);
  // The place of a count leads back to it, though neither percentages nor fingers are exact.
  if (std::abs(exact - nearest) <= double(most) * 1e-11) return Value(nearest).toInt();
  return Value(rounding == Rounding::up ? std::ceil(exact) : std::floor(exact)).toInt();
}

void AmountPicker::choose(int64_t count, bool moveSlider) {
  const int64_t before = count_;
  isChosen_ = true;
  show(count, moveSlider);
  // Compares after clamping, so asking for more at the upper end isn't reported.
  if (count_ != before) changed_(count_);
}

void AmountPicker::show(int64_t count, bool moveSlider) {
  count_ = any() ? std::clamp(count, least_, most_) : 0;
  if (plus_) me::setBtnEnabled(*plus_, any() ? count_ < most_ : bool(nothing_));
  if (minus_) me::setBtnEnabled(*minus_, any() && count_ > least_);
  if (field_ && !field_->focused()) field_->setText(std::to_string(count_));  // not while he types
  if (moveSlider) slider_.setPercent(most_ > 0 ? 100 * double(count_) / double(most_) : 0);
}

void AmountPicker::step(int by) {
  if (!any()) return nothing_();
  choose(count_ + by);
  if (by < 0 && count_ == 1) slider_.setPercent(0);  // the way down ends at the slider's end
}
