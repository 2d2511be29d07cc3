/*
 * Lists the entries of a contest by place and marks the player's own row. show sets the entries
 * before showOwn selects among them; showOwn can also be called alone when just the place has
 * changed.
 */
#include "activity/blocks/RankList.h"

#include "common/blocks/ranking.h"
#include "engine/ui/TableView.h"

static void showEntry(Row& row, const RankList::Entry& entry) {
  showPlace(row, row.index + 1);
  row.setText("Text_name", entry.name);
  row.setText("Text_detail", entry.detail);
  row.setText("Text_value", entry.value);
  row.widget("Image_own").setVisible(row.selected);
}

RankList::RankList(View& panel)
    : panel_(panel), ranks_(panel, "ranks", "rank", showEntry, {.empty = "nothingHereYet"_text}) {}

void RankList::show(std::vector<Entry> entries, int64_t own) {
  ranks_.setRecords(std::move(entries));
  showOwn(own);
}

void RankList::showOwn(int64_t own) {
  // Places count from 1 and rows from 0, so place 3 selects row 2, and 0 becomes -1, which is no
  // row.
  ranks_.select(own - 1);
  panel_.setText("Text_ownRank", ownPlaceText(own));
  panel_.onClick("myRank", [this, own] {
    TableView& table = ranks_.table();
    // The list may end before the player's place: with 100 entries and place 120 there is no row
    // to lead to, so it scrolls to the end.
    own > table.count() ? table.scrollToPercent(100, 0.3) : leadToRow(table, ranks_.selected());
  });
}
