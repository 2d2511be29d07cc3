/*
 * Keeps one number of workers in step between a slider, optional plus and minus buttons and a text
 * or input field. While the slider is dragged a count may break the limits and is shown in red;
 * letting go moves it to the nearest allowed one. Steps and typed numbers are checked before they
 * are taken. The window hears of the player's changes only, not of counts it sets itself.
 */
#include "city/workers/WorkerPicker.h"

#include <fmt/format.h>

#include "common/notices/feedback.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"

WorkerPicker::WorkerPicker(View& window, const Widgets& widgets, Callback<void()> onChanged)
    : slider_(window.widget<Slider>(widgets.slider)),
      mostText_(window.widget<Text>(widgets.most)),
      field_(window.optional<TextField>(widgets.count)),
      changed_(std::move(onChanged)) {
  slider_.onChanged(window.own([this, rounding = widgets.rounding](double percent) {
    slideTo(AmountPicker::countAt(percent, limits_.most, rounding));
  }));
  slider_.onReleased(window.own([this] { letGo(); }));
  if (!widgets.plus.empty()) window.onClick(widgets.plus, [this] { step(1); });
  if (!widgets.minus.empty()) window.onClick(widgets.minus, [this] { step(-1); });
  if (field_) {
    field_->setNumeric(true);
    field_->onEvent(window.own([this](TextField::Event event) {
      if (event == TextField::Event::returned) typed();
    }));
  } else {
    // Set only when there is no input field; show() relies on one of the two being there.
    text_ = &window.widget<Text>(widgets.count);
  }
}

void WorkerPicker::set(const WorkerLimits& limits, int64_t count) {
  limits_ = limits;
  // The given count is also what later corrections fall back on when no allowed one is found.
  count_ = given_ = count;
  refusal_ = WorkerLimits::none;
  isChosen_ = false;
  mostText_.setText(fmt::format("/{}", limits.most));
  show();
  showSlider();
}

void WorkerPicker::suggestMost(const WorkerLimits& limits) {
  const bool isChosen = isChosen_;
  set(limits, limits.nearest(isChosen ? count_ : limits.most, user().idlefarmer).value_or(limits.least));
  // set() has just cleared the mark. Restoring it lets the player's own count survive further
  // refreshes, where an untouched picker follows the new maximum.
  isChosen_ = isChosen;
}

// ---------------------------------------------------------------- what the player does

void WorkerPicker::slideTo(int64_t count) {
  if (count == count_) return;
  const auto refusal = limits_.refusal(count, user().idlefarmer);
  if (refusal != refusal_) explain(refusal);  // once, however far the finger goes on
  // A refused count is taken too, and the slider is not moved, so it stays under the finger until
  // letGo corrects it.
  choose(count, refusal);
}

void WorkerPicker::letGo() {
  if (canBeHad()) return;
  choose(limits_.nearest(count_, user().idlefarmer).value_or(given_));
  showSlider();
}

void WorkerPicker::step(int by) {
  const auto refusal = limits_.refusal(count_ + by, user().idlefarmer);
  if (refusal != WorkerLimits::none) return explain(refusal);
  choose(count_ + by);
  showSlider();
}

void WorkerPicker::typed() {
  // The current count is the fallback for text that gives no number; show() below then puts the
  // old count back.
  const int64_t count = Value(field_->text()).toInt(count_);
  if (count != count_) {
    const auto refusal = limits_.refusal(count, user().idlefarmer);
    explain(refusal);
    choose(refusal == WorkerLimits::none ? count
                                         : limits_.nearest(count, user().idlefarmer).value_or(given_));
  }
  show();
  showSlider();
}

void WorkerPicker::choose(int64_t count, WorkerLimits::Refusal refusal) {
  count_ = count;
  refusal_ = refusal;
  isChosen_ = true;
  show();
  // Comes after the fields are set, because the window reads the count back from here.
  changed_();
}

// ---------------------------------------------------------------- what he sees

void WorkerPicker::show() {
  // Worked out afresh instead of taken from refusal_, which set() clears without checking the new
  // count.
  const bool areThere = limits_.refusal(count_, user().idlefarmer) == WorkerLimits::none;
  const Color colour = areThere ? COLOR_BEIGE : COLOR_RED;
  if (field_) {
    if (!field_->focused()) field_->setText(std::to_string(count_));  // not while he types
    field_->setTextColor(colour);
  } else {
    text_->setText(double(count_));
    text_->setColor(colour);
  }
}

void WorkerPicker::showSlider() {
  // 15 of at most 60 workers puts the slider at 25. A maximum of zero would divide by zero, so it
  // gives 0.
  slider_.setPercent(limits_.most > 0 ? 100 * double(count_) / double(limits_.most) : 0);
}

void WorkerPicker::explain(WorkerLimits::Refusal refusal) const {
  switch (refusal) {
    case WorkerLimits::none:
      return;
    case WorkerLimits::tooMany:
      return showTip(formatText("roomForWorkers"_text, limits_.most));
    case WorkerLimits::notIdle:
      return showTip("notEnoughIdleWorkers"_text);
    case WorkerLimits::tooFew:
      return showTip(formatText("fewestWorkersNeeded"_text, limits_.least));
  }
}
