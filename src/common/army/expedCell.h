#pragma once

#include "common/blocks/AmountPicker.h"
#include "common/blocks/TableList.h"
#include "rules/ArmyChoice.h"

/// A kind of soldiers of whom some go along: "expedItem" of "zzv.csb".
class expedCell final : public View {
 public:
  struct Army {
    ArmyChoice& choice;
    Callback<int64_t()> limit;  // of all rows together
    Callback<void()> changed;
    Callback<void()> overLimit = {};   // the player wanted more
    Callback<bool()> fixed = {};       // nobody can be chosen now
    Callback<void()> nobodyLeft = {};  // the player wanted some of a kind that has none
  };
  /// By their kind: the army may be another one by the time that the player taps.
  expedCell(Node& node, int64_t kind, const Army& army);

 private:
  void init() override;
  void choose(int64_t count);
  ArmyChoice::Row* soldiers() const;

  const int64_t kind_;
  const Army& army_;
  AmountPicker picker_;
};

/// A list of them, the best of an army first.
class SoldierList {
 public:
  /// `nobody`: what is said where there are none.
  SoldierList(View& window, std::string_view table, expedCell::Army army,
              const std::string& nobody = "noSoldiersAtHome"_text);
  /// Who is there has changed, or who goes.
  void show(bool fromTop);

 private:
  const expedCell::Army army_;
  TableList<int64_t> list_;
};

/// "1,200/" in "text_limit1" and "9,200" in "text_limit2": who goes, and how many may. That is green while
/// something allows more.
void showSoldierLimit(View& window, const ArmyChoice& army);
