// Places in a ranking, and what they earn.
#pragma once

#include <string>
#include <vector>

#include "common/blocks/TableList.h"

/// A medal for the first three or four, a number for others: on the widgets "Image_rank" and "Text_rank".
void showPlace(View& row, int64_t place, int64_t medals = 3);
/// "Your place: 12"; 0 if the player has none.
std::string ownPlaceText(int64_t place);
/// Scrolls to a row, which flashes. Nothing for -1.
void leadToRow(TableView& table, int row);

/// What is won, and for what.
struct Prize {
  std::string title;
  Value items;  // [[9001, 500], [9008, 10]]
};
/// By the range of places: [{"bg": 2, "ed": 3, "rw": [[9008, 50]]}].
std::vector<Prize> rankPrizes(const Value& award);

/// A table of prizes, with "Text_rank" and the list "Panel_items" in each row.
///
///   PrizeList prizes_{*this, "Panel_table", "Panel_cell"};
///   ...
///   prizes_.setRecords(rankPrizes(c["award"]));
class PrizeList : public TableList<Prize> {
 public:
  PrizeList(View& window, std::string_view table, std::string_view rowTemplate);
};
