/*
 * Keeps a grid of runes in the order the player picks, with a pane for the chosen one. show stores
 * the runes as they came and sort works on a copy, so each new order starts from the same list. A
 * tap and a sort both end in showDetails, which fills the pane and then calls told_.
 */
#include "rune/RuneBrowser.h"

#include "common/Shown.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "protocol/build.h"
#include "rune/cells.h"

static std::vector<SortMenu::Choice> orderChoices() {
  std::vector<SortMenu::Choice> choices;
  for (const RuneOrder& order : runeOrders) choices.push_back({order.button, order.label});
  return choices;
}

RuneBrowser::RuneBrowser(Node& node)
    : View(node),
      order_(*this, orderChoices(), 0, own([this] { sort(); })),
      cells_(*this, "tbl_node", "RuneItem", fillRuneCell,
             {.tap =
                  [this](Row&, const Rune& rune) {
                    // A free place holds an empty rune, which has no id to select.
                    if (!rune) return;
                    cells_.select(rune->id);
                    showDetails();
                  },
              .key = runeKey,
              .kind = [](const Rune& rune) { return std::string(rune ? "RuneItem" : "RuneGray"); }}) {}

void RuneBrowser::init() {
  onClick("lockBtn", [this] {
    if (const Rune rune = chosen()) request(build::RUNE_LOCK(rune->id), {}, {.answer = MsgType::RUNE_UPDATE});
  });
  me::highlightNode(widget("arrow"));
  lines_.table().onScroll(own([this] { widget("arrow").setVisible(!lines_.table().atEnd()); }));
}

void RuneBrowser::show(Runes runes) {
  runes_ = std::move(runes);
  sort();
}

void RuneBrowser::sort() {
  constexpr size_t columns = 4, least = 12;
  Runes sorted = runes_;
  sortRunes(sorted, runeOrders[size_t(order_.chosen())]);
  // Filled up to whole rows of four, and three rows at least: 13 runes give 16 cells, 5 give 12.
  // The empty runes are added after the sorting, so that it never meets them.
  sorted.resize(std::max(least, (sorted.size() + columns - 1) / columns * columns));  // free places
  // A new order drops the choice, while a refill keeps it for the new records.
  if (!Shown::isRefilling()) cells_.select({});
  cells_.setRecords(std::move(sorted), 0);
  cells_.keepSelected();
  showDetails();
}

void RuneBrowser::showDetails() {
  const Rune rune = chosen();
  widget("details").setVisible(rune != nullptr);
  widget("infoGray").setVisible(!rune);
  if (rune) {
    card_.setData(rune);
    lines_.show(allLines(*rune));
    // Set here too, since other lines can change whether there is more below without a scroll.
    widget("arrow").setVisible(!lines_.table().atEnd());
    const bool isLocked = rune->lock.toBool();
    for (const char* part : {"lockBtn", "lockBtn_txt"}) widget(part).setVisible(hasLock_);
    widget<Button>("lockBtn").setPictures(isLocked ? "rune_unlocked.png" : "rune_locked.png");
    setText("lockBtn_txt", isLocked ? "unlock"_text : "lock"_text);
  }
  told_();
}
