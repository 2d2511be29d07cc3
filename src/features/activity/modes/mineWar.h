// The mine war: players of several servers dig the same mines and fight over them.
#pragma once

#include <cstdint>
#include <string>

class Value;
class View;

/// Mines are counted from 0, five to a page; players count the places there from 1.
int placeOfMine(const Value& index);

/// The mines of a category, 1 to 3.
void openMines(int64_t category);
std::string mineCategoryName(int64_t category);
/// Percent of a mine, by its ORE_RES row, that are still to be dug.
int mineShareLeft(const Value& mineRow, int64_t dug);
/// The buttons that both its windows have: ranking, reports, prizes, shop and rules.
void bindMineButtons(View& window);
