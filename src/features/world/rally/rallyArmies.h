// An ally's army in a list: its row unfolds and shows who marches in it.
#pragma once

#include "common/View.h"

class Deadline;
class Text;
struct rallyArmyData;

int64_t soldiersIn(const rallyArmyData& army);
/// How long an army still marches, or that it is there.
void showArrival(Text& text, const Deadline& arrival);
/// The room that they take, so many kinds side by side.
double heightOfTroops(const rallyArmyData& army, int columns);
/// Shows the ship and each kind of soldiers from the upper left corner on; the layout includes "rallyTroop".
void showTroops(View& row, std::string_view panel, const rallyArmyData& army, int columns);
