/*
 * Shows places in a ranking and the prizes for them. rankPrizes() turns the award data into titled
 * records, which a PrizeList then displays; the other functions draw a single place or lead the
 * player to a row.
 */
#include "common/blocks/ranking.h"

#include <algorithm>

#include "common/blocks/RewardRow.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "model/formatText.h"

// Either the medal or the number is shown, and neither for a place of 0 or less. `medals` may be 4
// at the most, as there are four pictures: place 2 takes pictures[1].
void showPlace(View& row, int64_t place, int64_t medals) {
  constexpr std::string_view pictures[] = {"paihang_diyiming.png", "paihang_dierming.png",
                                           "paihang_disanming.png", "paihang_disiming.png"};
  const bool hasMedal = place >= 1 && place <= medals;
  row.widget("Image_rank").setVisible(hasMedal);
  if (hasMedal) row.widget<Image>("Image_rank").setPicture(pictures[place - 1]);
  row.setText("Text_rank", hasMedal || place <= 0 ? "" : std::to_string(place));
}

std::string ownPlaceText(int64_t place) {
  return place > 0 ? formatText("yourPlaceIs"_text, place) : "notRanked"_text;
}

void leadToRow(TableView& table, int row) {
  if (row < 0) return;
  constexpr int after = 3;  // who follows is of interest too
  // Scrolls past the row first and then back to it, so that those who follow come into view: for
  // row 10 of 12 it goes to row 11, the last one, and then to 10.
  table.scrollToRow(std::min(row + after, table.count() - 1));
  table.scrollToRow(row);
  // The table may have no node for the row, and then nothing flashes.
  if (Node* shown = table.row(row)) me::flashNode(*shown);
}

std::vector<Prize> rankPrizes(const Value& award) {
  std::vector<Prize> prizes;
  for (const Value& range : award.items()) {
    // A range from 1 to 1 is titled as a single place, one from 2 to 3 with both ends.
    const bool isOnePlace = range["bg"] == range["ed"];
    prizes.push_back({isOnePlace ? formatText("placeNumber"_text, range["bg"])
                                 : formatText("placesFromTo"_text, range["bg"], range["ed"]),
                      range["rw"]});
  }
  return prizes;
}

// Hands the table its way to fill a row, so that a window only has to set the records.
PrizeList::PrizeList(View& window, std::string_view table, std::string_view rowTemplate)
    : TableList(window, table, rowTemplate,
                [](Row& row, const Prize& prize) {
                  row.setText("Text_rank", prize.title);
                  RewardRow(row, "Panel_items", {.scale = 0.62}).show(prize.items);
                },
                {.empty = "nothingHereYet"_text}) {}
