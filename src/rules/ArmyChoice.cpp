/*
 * Decides how many soldiers of each kind march. The rows are copies of the owned soldiers, and
 * their order is the priority: the filling methods first sort them for their purpose, reset every
 * count, then hand out places from the top until the limit or the goal is reached. update carries
 * counts and order over to a new stock, and the sums and the list for the server are worked out
 * from the rows on each call.
 */
#include "rules/ArmyChoice.h"

#include "model/state/soldiers.h"
#include "rules/soldierNames.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

// The records are copied, so a row's num stays as it is now until update is called. Kinds with
// nobody left get no row.
ArmyChoice::ArmyChoice(const ById<soldierNumData>& soldiers) {
  constexpr int64_t traps = 99;
  for (const auto& [id, known] : soldiers)
    if (known->num > 0 && known->getDef()["bigType"].toInt() != traps) rows.push_back({*known});
}

// Sorts in descending order by three keys: the wanted kind first, then the column, then the
// negated id, so that of equals the lower id leads. From 11 to 31 the tens of the mode are the
// bigType: 21 / 10 = 2.
void ArmyChoice::sortFor(int64_t mode) {
  const char* column = "fight";
  if (mode == FILL_COSTLY || mode == FILL_EVEN || mode == FILL_FORT) column = "traintime";
  if (mode == FILL_FAST) column = "speed";
  if (mode == FILL_CARRY) column = "carry";
  std::ranges::sort(rows, std::greater(), [=](const Row& row) {
    const Value& def = row.getDef();
    const bool wanted =
        mode == FILL_FORT ? def["soldierType"].toInt() == 1 : def["bigType"].toInt() == mode / 10;
    return std::tuple(wanted, def[column].toNumber(), -row.defId);
  });
}

// Sorting and clearing come before the test for FILL_NONE, so that mode still empties the choice.
void ArmyChoice::fill(int64_t mode, int64_t limit, bool restToBest) {
  sortFor(mode);
  clear();
  if (mode == FILL_NONE) return;
  int64_t left = std::max<int64_t>(limit, 0);
  // Takes no more than the row still has and the places still open. Since left is shared between
  // calls, a row can be added to twice without passing either bound.
  const auto add = [&left](Row& row, int64_t count) {
    count = std::min({count, row.num - row.chosen, left});
    row.chosen += count;
    left -= count;
  };
  // Shares are rounded down and a second pass hands out the rest. With 300 and 100 owned and a
  // limit of 101, they get 75 and 25, and the one left over goes to the last row, or to the first
  // with restToBest.
  if (mode == FILL_EVEN) {
    double owned = 0;
    for (const Row& row : rows) owned += double(row.num);
    const double places = std::min(double(left), owned);
    if (owned <= 0) return;
    for (Row& row : rows) add(row, int64_t(double(row.num) * places / owned));
    for (size_t i = 0; i < rows.size(); ++i) add(rows[restToBest ? i : rows.size() - 1 - i], left);
  } else {
    for (Row& row : rows) add(row, left);
  }
}

// Each row either finishes the goal or goes whole and lowers it. For a goal of 1000 at 30 each, 34
// are wanted; if only 20 are there, they carry 600 and the next row has 400 to cover. The spare
// ones come from the row that finishes the goal, as far as it and the limit allow.
void ArmyChoice::fillToCarry(double goal, int64_t limit, int64_t spare) {
  sortFor(FILL_CARRY);
  clear();
  for (Row& row : rows) {
    const double each = row.getDef()["carry"].toNumber();
    if (goal <= 0 || each <= 0) return;
    const double wanted = std::ceil(goal / each);
    const bool enough = wanted <= double(row.num);
    row.chosen = std::min({enough ? int64_t(wanted) + spare : row.num, row.num, limit});
    limit -= row.chosen;
    if (enough) return;
    goal -= double(row.num) * each;
  }
}

std::vector<int64_t> ArmyChoice::fillFrom(const std::map<int64_t, int64_t>& team, int64_t limit) {
  sortFor(FILL_COSTLY);
  // Moves the team's kinds to the front, each group still in costly order.
  std::ranges::stable_partition(rows, [&](const Row& row) { return team.contains(row.defId); });
  clear();
  double wanted = 0;
  for (const auto& [id, count] : team) wanted += double(count);
  const bool fits = wanted <= double(limit);
  std::vector<int64_t> tooFew;
  for (const auto& [id, count] : team) {
    // Too large a team shrinks in proportion: 2 and 1 under a limit of 2 become 1 and 0, and the
    // place lost to rounding is filled below from the team's own kinds. Kinds are reported as too
    // few against this reduced share, not against the saved count.
    const int64_t share = fits ? count : int64_t(double(count) * double(limit) / wanted);
    const auto row = std::ranges::find(rows, id, &Row::defId);
    if (row != rows.end()) row->chosen = std::clamp<int64_t>(share, 0, row->num);
    if (row == rows.end() || row->chosen < share) tooFew.push_back(id);
  }
  // A smaller one is full all the same.
  if (!fits)
    for (Row& row : rows)
      if (team.contains(row.defId))
        row.chosen += std::clamp<int64_t>(limit - total(), 0, row.num - row.chosen);
  return tooFew;
}

void ArmyChoice::update(const ById<soldierNumData>& soldiers) {
  const std::vector<Row> before = std::exchange(rows, ArmyChoice(soldiers).rows);
  // For a kind that was not there before, this is the end of the old rows, so the stable sort
  // below puts new kinds last, in the order the constructor gave them.
  const auto place = [&](const Row& row) { return std::ranges::find(before, row.defId, &Row::defId); };
  for (Row& row : rows)
    if (const auto old = place(row); old != before.end()) row.chosen = std::min(old->chosen, row.num);
  std::ranges::stable_sort(rows, {}, place);
}

void ArmyChoice::clear() {
  for (Row& row : rows) row.chosen = 0;
}

bool ArmyChoice::choose(Row& row, int64_t count, int64_t limit) {
  row.chosen = std::clamp<int64_t>(count, 0, row.num);
  // The excess is taken from this row alone. With a limit of 100, 80 in other rows and 50 asked
  // for, 30 are over and 20 remain. If the others already exceed the limit, the row drops to 0.
  const int64_t over = total() - limit;
  if (over <= 0) return true;
  row.chosen = std::max<int64_t>(row.chosen - over, 0);
  return false;
}

int64_t ArmyChoice::total() const {
  int64_t total = 0;
  for (const Row& row : rows) total += row.chosen;
  return total;
}

double ArmyChoice::sumOf(const char* column) const {
  double sum = 0;
  for (const Row& row : rows) sum += double(row.chosen) * row.getDef()[column].toNumber();
  return sum;
}
double ArmyChoice::carry() const { return sumOf("carry"); }
double ArmyChoice::power() const { return sumOf("fight"); }

double ArmyChoice::slowest() const {
  double speed = 999'999;
  for (const Row& row : rows)
    if (row.chosen > 0) speed = std::min(speed, row.getDef()["speed"].toNumber());
  return speed;
}

Value ArmyChoice::toValue() const {
  Value army = Value::list();
  for (const Row& row : rows)
    if (row.chosen > 0) army.push(Value::table({{"id", row.defId}, {"num", row.chosen}}));
  return army;
}

// Counts from the current soldier state, whatever any ArmyChoice has chosen.
int64_t countArmySoldiers() {
  int64_t count = 0;
  for (const auto& [id, soldier] : soldierState().soldierData)
    if (soldier->getDef()["bigType"].toInt() != SOLDIER_TRAP) count += soldier->num;
  return count;
}
