/*
 * Shortens a running job with speed-up items, either a number of one kind or a ready set. refresh
 * reads the job anew, fills the list and picks a row; select and suggestAmount then set the
 * amount, and showAmount writes what it saves. The ready set comes from chosen(), which is worked
 * out afresh for both the label of the quick button and the quick-use dialog. The window closes
 * itself once nothing is missing any more.
 */
#include "common/MessageBox.h"
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "items/quickUseDialog.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/plotWork.h"
#include "protocol/build.h"
#include "tables/goods.h"

namespace {

constexpr double wasteAllowed = 300;  // seconds

/// Items that shorten a job: so many of one kind, or what ends it with little waste.
class useToolsView final : public View {
 public:
  using View::View;
  void setPlot(int64_t plot);

 private:
  void init() override;
  /// The job may have changed, or ended.
  void refresh();
  void select(int index);
  /// The strongest that wastes nothing.
  int fitting() const;
  /// As many as the job takes, or one less where that leaves some time to wait rather than to waste.
  void suggestAmount();
  void showAmount();
  void showQuickUse();
  void useSelected();
  QuickUse quickUse() const;
  UsedItems chosen() const;
  /// Until the rest costs nothing.
  double missing() const { return std::floor(work_.left() - work_.free); }

  int64_t plot_ = 0;
  PlotWork work_;
  AmountPicker amount_{
      *this,
      {.slider = "Slider_worker", .field = "Text_workNum", .rounding = AmountPicker::Rounding::down},
      [this](int64_t) { showAmount(); }};
  TableList<std::shared_ptr<const itemData>> items_{
      *this,
      "ScrollView_conent",
      "Panel_cell",
      [](Row& cell, const std::shared_ptr<const itemData>& item) {
        viewOn<ItemCell>(cell.widget("item")).setItem(item->defId, item->count);
        cell.setText("Text_itemName", item->getDef()["name"].toText());
        cell.widget("Image_light").setVisible(cell.selected);
      },
      {.tap = [this](Row& cell, const auto&) { select(cell.index); },
       .empty = "noSpeedUpsForThis"_text,
       .key = [](const auto& item) { return Value(item->uid); }}};
};

void useToolsView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_use", [this] { useSelected(); });
  // The dialog gets a function instead of a finished result, so it can ask again as the time runs
  // down.
  onClick("fastTimeBtn", [this] { askQuickUse(own([this] { return quickUse(); })); });
  me::highlightNode(widget("fastTimeBtn"));
  // select() clamps the index, so the arrows stop at the first and last rows.
  for (const auto& [button, by] : {std::pair{"Button_leftGo", -1}, {"Button_rightGo", 1}})
    onClick(button, [this, by = by] { select(items_.selected() + by); });
  every(60, [this](double, bool) { showQuickUse(); });  // the rest takes fewer of them
  // Time runs down by itself, so the end has to be looked for here as well as in refresh().
  every(1, [this](double, bool) {
    if (missing() <= 0) close();
  });
}

void useToolsView::setPlot(int64_t plot) {
  plot_ = plot;
  shows([this] { refresh(); });
}

void useToolsView::refresh() {
  work_ = workOn(plot_);
  // With 400 seconds left and 300 free, 100 are missing and the window stays; with 300 left
  // nothing is missing and it closes.
  if (missing() <= 0) return close();
  // The whole is raised to what is left if need be, so the rest never exceeds the length that the
  // bar is measured by.
  countDown(widget<Text>("Text_process"), work_.until,
            {.bar = widget<Bar>("LoadingBar_process"), .wholeSeconds = std::max(work_.whole, work_.left())});
  // Read before the records change. Below 0 means the first fill, when an empty list stays open
  // and shows its text; later an empty list closes the window.
  const int before = items_.selected();
  items_.setRecords(getSpeedUpItems(work_.state));
  if (before >= 0 && items_.records().empty()) return close();  // all are used
  if (items_.selected() < 0) {
    // When a stack is used up, its old index now belongs to the row that moved into its place;
    // select() clamps it if it was the last.
    select(before < 0 ? fitting() : before);
  } else {
    suggestAmount();
    showAmount();
  }
  showQuickUse();
}

void useToolsView::showQuickUse() {
  setText("fastTimeTxt", formatText("saves"_text, me::formatTimeLeft(effectOf(chosen()))));
}

int useToolsView::fitting() const {
  int best = 0;
  double least = INFINITY;
  for (int index = 0; const auto& item : items_.records()) {
    const double each = item->getDef()["seeEffect"].toNumber(), waste = std::max(each - work_.left(), 0.0);
    // Strictly less keeps the first of equals, so the order of the records decides among items
    // without waste. With 500 left and effects of 600, 300 and 60 the wastes are 100, 0 and 0, and
    // the 300 at index 1 is taken.
    if (waste < least) best = index, least = waste;
    index++;
  }
  return best;
}

void useToolsView::select(int index) {
  const auto& items = items_.records();
  // Without a selected item showAmount() clears the text and disables both buttons.
  if (items.empty()) {
    amount_.setRange(0, 0);
    return showAmount();
  }
  const auto& item = items[size_t(std::clamp(index, 0, int(items.size()) - 1))];
  items_.select(item->uid);
  items_.table().scrollToRow(items_.selected(), 0.2);
  amount_.set(1);  // what was chosen of another one says nothing of this one
  suggestAmount();
  showAmount();
}

// The selection is read without a check, so a row must be selected: select() returns early on an
// empty list, and refresh() comes here only when selected() is 0 or more.
void useToolsView::suggestAmount() {
  const auto item = items_.selection();
  // At least 1, because the next line divides by it.
  const double each = std::max(1.0, item->getDef()["seeEffect"].toNumber());
  const int64_t enough = std::max<int64_t>(1, Value(std::ceil(work_.left() / each)).toInt());
  const int64_t most = std::min(enough, item->count);
  // With 1000 left and 300 each, 4 are enough. Whoever owns 10 gets a maximum of 4 but 3
  // suggested, as 4 would take 1200. Whoever owns 3 gets all 3 suggested, as 900 doesn't cover the
  // time.
  const int64_t fitting = most > 1 && work_.left() < double(most) * each ? most - 1 : most;
  // Compared before setRange, so that it speaks of the amount set so far and not of one fitted to
  // the new range.
  const bool isTooMuch = amount_.count() > most;
  amount_.setRange(1, most);
  isTooMuch ? amount_.set(fitting) : amount_.suggest(fitting);
}

void useToolsView::showAmount() {
  const auto item = items_.selection();
  const double each = item ? item->getDef()["seeEffect"].toNumber() : 0;
  setText("Text_time_decr",
          item ? formatText("fasterBy"_text, me::formatTimeLeft(each * double(amount_.count()))) : "");
  for (const char* button : {"Button_use", "fastTimeBtn"}) me::setBtnEnabled(widget(button), bool(item));
}

// ---------------------------------------------------------------- using items

void useToolsView::useSelected() {
  const auto item = items_.selection();
  const int64_t count = amount_.count();
  const double waste = item->getDef()["seeEffect"].toNumber() * double(count) - work_.left();
  const Message order = build::CITY_QUICK_ITEM(plot_, item->defId, count, {});
  // A waste of exactly the limit already asks. With 900 left, four items of 300 waste 300 and
  // bring the question; three waste nothing and go out at once.
  if (waste >= wasteAllowed)
    confirmThenSend("askWasteTime"_text, order);
  else
    request(order);
}

UsedItems useToolsView::chosen() const {
  UsedItems owned;
  for (const auto& item : items_.records())
    owned.push_back({.uid = item->uid,
                     .defId = item->defId,
                     .effect = item->getDef()["useEffect"].toNumber(),
                     .count = item->count,
                     .isUniversal = item->getDef()["useType"].toInt() == USE_SPEED_UP});
  // The aim is missing() and not the whole time left, since the free part needs no items.
  return spareUniversalItems(chooseItems(owned, missing(), 60), owned);
}

QuickUse useToolsView::quickUse() const {
  const UsedItems items = chosen();
  // `rest` goes below 0 when the items cover more than is missing: 500 missing and 560 saved give
  // -60, which counts as enough and is shown as 0.
  const double saved = effectOf(items), rest = missing() - saved;
  const bool isFree = work_.free > 0, isEnough = rest <= 0;
  TextId verdict = isFree     ? (isEnough ? "restIsFree"_text : "soonFree"_text)
                   : isEnough ? "finishesWork"_text
                              : "willBeLeft"_text;
  // The order takes a copy of the plot instead of `this`, so it doesn't need the window when it
  // runs.
  return {.items = items,
          .sum = formatText("timeSaved"_text, me::formatTimeLeft(saved)),
          .verdict = formatText(verdict, me::formatTimeLeft(std::max(rest, 0.0))),
          .isEnough = isEnough,
          .order = ownerless([plot = plot_](const Value& items, Owned<void()> done) {
            // For a set the single item and its count are 0 and the list is filled; useSelected()
            // does the reverse.
            request(build::CITY_QUICK_ITEM(plot, 0, 0, items), ownerless([done](const Value&) { done(); }));
          })};
}

}  // namespace

void openSpeedUp(int64_t plot) {
  winMgr::openOnce<useToolsView>([plot](useToolsView& window) { window.setPlot(plot); });
}
