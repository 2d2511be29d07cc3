/*
 * Shows what a sweep has brought: a line with the stamina, battles and level from the answer, and
 * below it the items, sorted by their first value.
 */
#include "common/blocks/RewardRow.h"
#include "common/text/richTextLabel.h"
#include "common/winMgr.h"
#include "hero/levels/windows.h"
#include "model/formatText.h"

namespace {

/// What a sweep of the levels has brought.
class saodangResult final : public View {
 public:
  using View::View;
  void setResult(const Value& c) {
    // An answer without a list leaves the window without its text as well.
    if (!c["itemList"]) return;
    widget("node_rich")
        .make<richTextLabel>(formatPercent("sweepResult"_text, c["power"], c["battleNum"], c["currentLv"]),
                             700);
    std::vector<Value> items = c["itemList"].toVector();
    // Highest first: 3, 9, 5 becomes 9, 5, 3. Items with equal values may come in either order.
    std::ranges::sort(items, std::greater(), [](const Value& item) { return item[0].toInt(); });
    Value sorted = Value::list();
    for (const Value& item : items) sorted.push(item);
    RewardRow(*this, "ListView", {.scale = 0.8, .perRow = 5}).show(sorted);
  }

 private:
  void init() override { closeOn({"close", "btn_ok", "fixLayout"}); }
};

}  // namespace

void openSweepResult(const Value& c) {
  winMgr::openOnce<saodangResult>([&](saodangResult& window) { window.setResult(c); });
}
