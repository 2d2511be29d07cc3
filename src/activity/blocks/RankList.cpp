/*
 * Shows a ranking and the player's own place in it. show selects his row, and the button "myRank"
 * later scrolls to that selection and flashes it.
 */
#include "activity/blocks/RankList.h"

#include "common/blocks/ranking.h"
#include "common/me.h"
#include "common/text/formatText.h"
#include "engine/ui/TableView.h"

static void fill(Row& row, const RankList::Entry& entry) {
  showPlace(row, row.index + 1);
  row.setText("Text_name", entry.name);
  row.setText("Text_detail", entry.detail);
  row.setText("Text_value", entry.value);
  row.widget("Image_own").setVisible(row.selected);
}

RankList::RankList(View& panel) : panel_(panel), ranks_(panel, "ranks", "rank", fill, {.empty = "tid42010"}) {
  panel.onClick("myRank", [this] {
    if (ranks_.selected() < 0) return;
    ranks_.table().scrollToRow(ranks_.selected());
    if (Node* row = ranks_.table().row(ranks_.selected())) me::flashNode(*row);
  });
}

void RankList::show(std::vector<Entry> entries, int64_t own) {
  ranks_.setRecords(std::move(entries));
  // Places count from 1, rows from 0: place 3 selects row 2, and 0 becomes -1, which the button
  // takes as no row.
  ranks_.select(own - 1);
  panel_.setText("Text_ownRank", own > 0 ? formatText("tid42011", own) : engine().texts.get("tid91122"));
}
