#pragma once

#include <vector>

#include "model/records/soldiers.h"

/// How an army is filled, as the player picks it.
enum FillMode : int64_t {
  FILL_COSTLY = 1,  // what takes longest to train
  FILL_FAST = 2,
  FILL_CARRY = 3,
  FILL_EVEN = 4,  // of every kind in proportion
  FILL_INFANTRY = 11,
  FILL_CAVALRY = 21,
  FILL_ARCHERS = 31,
  FILL_NONE = 41,
  FILL_FORT = 101,  // what takes a fort best
};

/// Which soldiers go along, and how many of each kind.
class ArmyChoice {
 public:
  struct Row : soldierNumData {
    int64_t chosen = 0;
  };

  /// Nobody goes yet. Traps are no soldiers.
  explicit ArmyChoice(const ById<soldierNumData>& soldiers = {});

  /// The best for the last way of filling come first.
  std::vector<Row> rows;

  /// Chooses anew, at most `limit` in all. What an even choice leaves over goes to the cheapest, or to the
  /// best.
  void fill(int64_t mode, int64_t limit, bool restToBest = false);
  /// Chooses those who carry most until they carry so much. `spare` go along for safety.
  void fillToCarry(double goal, int64_t limit, int64_t spare = 0);
  /// Chooses an army as the player has saved it, smaller if it must be. Returns the kinds of which too few
  /// are there.
  std::vector<int64_t> fillFrom(const std::map<int64_t, int64_t>& team, int64_t limit);
  /// Others are there now. Who was chosen still goes, as far as he is there, and the order stays.
  void update(const ById<soldierNumData>& soldiers);
  void clear();
  /// Sets a row's count, as far as there are soldiers. What exceeds the limit stays at home again; false
  /// then.
  bool choose(Row& row, int64_t count, int64_t limit);

  int64_t total() const;
  double carry() const;  // without bonuses
  double power() const;
  double slowest() const;  // nobody is very fast
  /// What the server is told: a list of {id, num}.
  Value toValue() const;

 private:
  void sortFor(int64_t mode);
  double sumOf(const char* column) const;
};

/// All soldiers in the city, without traps.
int64_t countArmySoldiers();
