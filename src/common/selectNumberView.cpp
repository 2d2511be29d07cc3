/*
 * Keeps one count in step across a text field, a slider, the plus and minus buttons and the OK
 * button. Each way of changing it ends in choose, which brings the count into range and then
 * updates the controls. setMax fixes the range and starts the choice afresh, and OK hands the
 * count to the callback before the window closes.
 */
#include "common/selectNumberView.h"

#include <fmt/format.h>

#include "common/me.h"
#include "engine/core/report.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "protocol/Value.h"

void selectNumberView::init() {
  logLine("selectNumberView init");
  box_ = &widget("editBoxNum").make<TextField>("gongyong_beijing_shuzi_9png.png");
  box_->setSize({70, 40});
  box_->setPins({});
  box_->setNumeric(true);
  box_->setStyle({.size = 24, .align = HAlign::centre});
  box_->onEvent(own([this](TextField::Event event) {
    if (event != TextField::Event::returned) return;
    int64_t typed = Value(box_->text()).toInt();
    // A number outside the range is dropped, not clamped: with max_ 100 and 30 chosen, typing 250
    // brings back 30.
    choose(typed > 0 && typed <= max_ ? typed : current_);
  }));
  slider_.onChanged(own([this](double percent) {
    // Rounds up, so 25 percent of 10 gives 3. The tiny subtraction keeps rounding noise just above
    // a whole number from adding one. The false leaves the slider where the player has dragged it.
    choose(std::max<int64_t>(1, std::ceil(double(max_) * percent / 100 - 1e-9)), false);
  }));
  onClick("btn_add", [this] { choose(current_ + 1); });
  onClick("btn_reduce", [this] {
    choose(current_ - 1);
    // For a count of 1, choose has put the slider at 100 / max_ percent; this takes it right down
    // to its start.
    if (current_ == 1) slider_.setPercent(0);
  });
  onClick("fixLayout", [this] { close(); });
  onClick("btn_ok", [this] {
    if (!chosen_) return;
    // The callback may destroy this window, so close is called only if it still exists.
    Weak<selectNumberView> self = this;
    chosen_(current_);
    if (self) close();
  });
  // Needs box_, which choose writes to; until a real maximum comes, the buttons for OK, plus and
  // minus stay disabled.
  setMax(0);
}

void selectNumberView::setMax(double n) {
  max_ = std::max<int64_t>(0, Value(n).toInt());
  setText("max_label", max_ > 0 ? fmt::format("/{}", max_) : "0");
  me::setBtnEnabled(widget("btn_ok"), max_ > 0);
  choose(max_ > 0 ? 1 : 0);
}

/// Shows a count everywhere, after bringing it into range.
void selectNumberView::choose(int64_t count, bool moveSlider) {
  // The lower bound is 1, but 0 when max_ is 0, so the bounds never cross and an empty range gives
  // 0.
  current_ = std::clamp(count, std::min<int64_t>(1, max_), max_);
  box_->setText(std::to_string(current_));
  me::setBtnEnabled(widget("btn_reduce"), current_ > 1);
  me::setBtnEnabled(widget("btn_add"), current_ < max_);
  if (moveSlider) slider_.setPercent(max_ > 0 ? 100.0 * double(current_) / double(max_) : 0);
}

void selectNumberView::setTitles(const std::vector<Title>& lines, std::optional<double> margin) {
  auto& list = widget<ListView>("list_title");
  list.removeChildren();
  if (margin) list.setGap(*margin);
  for (const Title& line : lines) {
    auto& label = list.make<Text>(line.strTitle, TextStyle{.font = line.font,
                                                           .size = line.fontSize,
                                                           .wrapWidth = list.size().width,
                                                           .align = line.hAlignment});
    label.setColor(line.textColor);
  }
}

void selectNumberView::setOkText(const std::string& text) { widget<Button>("btn_ok").setTitle(text); }
