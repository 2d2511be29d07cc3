// An ally's army in a list: its row unfolds and shows who marches in it.
#pragma once

#include "common/View.h"

class Deadline;
class Text;
struct rallyArmyData;

int64_t soldiersIn(const rallyArmyData& army);
/// How long an army still marches, or that it is there.
void showArrival(Text& text, const Deadline& arrival);

/// How a list's rows unfold. The layout includes "rallyTroop".
struct ArmyRow {
  std::string_view arrow;  // turns as the row does
  int columns;             // kinds of soldiers side by side
  Size folded;
  double below;  // the button under the soldiers

  Size unfolded(const rallyArmyData& army) const;
  /// Shows the ship and each kind of soldiers, if it is open.
  void show(View& row, const rallyArmyData& army, bool open) const;
};
