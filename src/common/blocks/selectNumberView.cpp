/*
 * Runs a window in which a count is picked and confirmed. It starts with a maximum of 0 and a
 * disabled button, so the owner has to call setMax with a positive number, and setCallback, before
 * anything can be confirmed.
 */
#include "common/blocks/selectNumberView.h"

#include <fmt/format.h>

#include "common/me.h"
#include "engine/core/report.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Text.h"

void selectNumberView::init() {
  logLine("selectNumberView init");
  onClick("fixLayout", [this] { close(); });
  onClick("btn_ok", [this] {
    // Without a callback the button does nothing and the window stays open.
    if (!chosen_) return;
    // The callback may itself close the window, so close() is called only if the window is still
    // there.
    Weak<selectNumberView> self = this;
    chosen_(amount_.count());
    if (self) close();
  });
  setMax(0);
}

void selectNumberView::setMax(double n) {
  // A negative maximum counts as 0.
  const int64_t max = std::max<int64_t>(0, Value(n).toInt());
  amount_.setRange(1, max);
  amount_.set(1);
  setText("max_label", max > 0 ? fmt::format("/{}", max) : "0");
  me::setBtnEnabled(widget("btn_ok"), max > 0);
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
