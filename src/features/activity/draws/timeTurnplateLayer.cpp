/*
 * Runs a lottery on a moving strip: `Strip` does the arithmetic, and this panel puts its cells on
 * the screen. `takePrizes` shuffles the prizes and builds the cells, `play` starts the strip
 * towards the drawn prize, and the repeated `step` moves it until it stands and then calls
 * `finish`. Prize numbers in the strip are positions in `prizes_`, so the two must change
 * together.
 */
#include "activity/draws/DrawPanel.h"
#include "activity/draws/DrawRecords.h"
#include "activity/draws/Strip.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/state/activities.h"
#include "model/text.h"

namespace {

/// A lottery whose prizes run past on a strip.
class timeTurnplateLayer final : public DrawPanel {
 public:
  using DrawPanel::DrawPanel;

 private:
  void init() override;
  void refresh() override;
  void takePrizes();
  void play(int64_t prizeId) override;
  void step();
  void showPrize(size_t cell);
  void showTime();

  Value items_;                // as they were told
  std::vector<Value> prizes_;  // the same, shuffled
  Strip strip_{0};
  // Entry i shows cell i of the strip. It stays empty when there are no prizes.
  std::vector<ItemCell*> cells_;
  DrawRecords records_{*this, true};
};

void timeTurnplateLayer::init() {
  DrawPanel::init();
  every(0, [this](double, bool) { step(); });
  widget("skip").setVisible(false);
  // All remaining steps are run at once. The last of them hides this button and finishes the draw,
  // just as without skipping.
  onClick("skip", [this] {
    while (strip_.runs()) step();
  });

  widget("scoreShop").setVisible(activityId == ACTIVITY_ID_TIME_TURNPLATE);
  onClick("Button_Shop", [] { openScoreShop(SHOP_TURNPLATE); });
}

/// Others once another lottery has begun.
void timeTurnplateLayer::takePrizes() {
  prizes_ = content()["items"].toVector();
  std::ranges::shuffle(prizes_, engine().random);
  strip_ = Strip(int(prizes_.size()));
  cells_.clear();
  widget("giftmark").removeChildren();
  for (size_t i = 0; i < strip_.cells().size() && !prizes_.empty(); ++i) {
    Node& node = widget("giftmark").add(cloneOf("Button_item"));
    cells_.push_back(&viewOn<ItemCell>(node));
    node.setPosition({strip_.cells()[i].x, Strip::cellWidth / 2});
    showPrize(i);
  }
  Value others = Value::list();
  for (const Value& id : content()["itemsView"].items()) others.push(Value::list({id, 1}));
  RewardRow(*this, "giftList", {.scale = 0.5}).show(others);
}

void timeTurnplateLayer::refresh() {
  DrawPanel::refresh();
  // The order of the tests matters: while the strip runs, `items_` keeps its old value, so a later
  // refresh still notices the change. Taking new prizes during a run would shift the positions
  // that the strip is heading for.
  if (!strip_.runs() && std::exchange(items_, content()["items"]) != content()["items"]) takePrizes();
  records_.show(content()["history"]);
  setText("Text_Score", me::formatThousands(activityState().turnplateScore));
  showTime();
}

/// The paid ones tell how long they are cheaper.
void timeTurnplateLayer::showTime() {
  const bool isAll = activityId == ACTIVITY_ID_TIME_TURNPLATE;
  if (!isAll && !content()["discount"].toBool()) return;
  showTimeLeft(until("countdown", 1), isAll ? "timeLeftIs"_text : "cheaperBy"_text);
}

void timeTurnplateLayer::showPrize(size_t cell) {
  const Value& item = prizes_[size_t(strip_.cells()[cell].prize)]["item"];
  cells_[cell]->setItem(item[0].toInt(), item[1].toInt());
}

void timeTurnplateLayer::play(int64_t prizeId) {
  const auto drawn =
      std::ranges::find(prizes_, prizeId, [](const Value& prize) { return prize["id"].toInt(); });
  // A prize that is not on the strip ends the draw at once, without a run.
  if (drawn == prizes_.end()) return finish();
  strip_.start(int(drawn - prizes_.begin()));
  widget("skip").setVisible(true);
}

void timeTurnplateLayer::step() {
  if (!strip_.runs()) return;
  // Just the cell that jumped from the left end to the right one has a new prize; the others
  // merely move.
  if (const auto changed = strip_.step()) showPrize(size_t(*changed));
  for (size_t i = 0; i < cells_.size(); ++i) cells_[i]->node().setX(strip_.cells()[i].x);
  // The strip ran when this step began, so this point is passed once a draw, in the step that
  // brings it to rest.
  if (strip_.runs()) return;
  widget("skip").setVisible(false);
  finish();
}

const Activities<timeTurnplateLayer> timeTurnplate{ACTIVITY_ID_TIME_TURNPLATE, ACTIVITY_ID_TIME_TURNPLATE_YB,
                                                   ACTIVITY_ID_TIME_TURNPLATE_ZS};

}  // namespace
