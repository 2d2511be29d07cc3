/*
 * Shows progress towards a goal as text and as a bar, both from the same capped number.
 */
#include "common/blocks/HaveNeedBar.h"

#include <fmt/format.h>

#include "engine/ui/Bar.h"
#include "engine/ui/Text.h"
#include "model/text.h"

void HaveNeedBar::show(int64_t have, int64_t need, bool claimed) {
  const bool reached = have >= need;
  // 700 of 500 becomes 500 of 500, and so does 0 of 500 once it is claimed.
  if (reached || claimed) have = need;
  if (!names_.text.empty()) {
    auto& text = window_.widget<Text>(names_.text);
    text.setText(fmt::format("{}/{}", me::formatThousands(have), me::formatThousands(need)));
    text.setColor(Color::hex(reached && !claimed ? "67ff02" : "d4cdb9"));
  }
  if (!names_.bar.empty()) window_.widget<Bar>(names_.bar).setFraction(double(have), double(need));
}
