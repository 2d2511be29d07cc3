/*
 * Lists the runes that can be composed, one type at a time, with a tab for each of five types.
 * Both a change of tab and the callback given to shows lead to refresh, which rebuilds the list.
 */
#include "common/blocks/TabBar.h"
#include "common/winMgr.h"
#include "rune/ComposeItem.h"
#include "rune/windows.h"

namespace {

/// All runes of a type that can be made anywhere, the plainest first.
class runeComposeView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();

  TabBar types_{*this,
                {"Button_rune_type1", "Button_rune_type2", "Button_rune_type3", "Button_rune_type4",
                 "Button_rune_type5"},
                [this](int) { refresh(); }};
  GridList<ComposeItem> items_{*this, "next_bg", "hecengItem", fillComposeItem};
};

void runeComposeView::init() {
  closeOn({"Button_cancel", "fixLayout"});
  types_.select(0);
  shows([this] { refresh(); });
}

void runeComposeView::refresh() {
  // Tabs count from 0 and types from 1, so the third tab, index 2, asks for type 3.
  std::vector<ComposeItem> items = composeItemsOf(types_.selected() + 1);
  std::ranges::stable_sort(items, {}, [](const ComposeItem& item) { return item.row["level"].toInt(); });
  items_.setRecords(std::move(items), 0);
}

}  // namespace

void openComposeEntry() { winMgr::openOnce<runeComposeView>(); }
