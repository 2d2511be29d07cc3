// The player's formation in the arena: three lines that share his soldiers, ships, heroes and runes. No
// widgets.
#pragma once

#include <array>
#include <map>
#include <set>

#include "model/records/items.h"
#include "model/records/runes.h"
#include "rules/ArmyChoice.h"

inline constexpr int FORMATION_LINES = 3;

struct FormationLine {
  int64_t ship = 0;                     // its type; 0: none
  std::map<int64_t, int64_t> soldiers;  // how many of each kind that goes
  std::array<int64_t, 5> heroes{};      // uids of cards; 0: nobody
  std::array<int64_t, 4> runes{};       // their ids

  bool operator==(const FormationLine&) const = default;
};

class Formation {
 public:
  std::array<FormationLine, FORMATION_LINES> lines;

  /// The content of PVP_FORMATION_INFO; what was not saved is gone.
  void take(const Value& content);
  /// That of PVP_FORMATION_SET: one line is saved now.
  void takeSaved(const Value& content);
  void exchange(int64_t a, int64_t b);
  void discard();

  /// The player has changed it since it was saved.
  bool isEdited(int line) const { return lines[size_t(line)] != saved_[size_t(line)]; }
  /// One of its runes has: the server keeps runes as they were when it was saved.
  bool isOutdated(int line) const;

  /// The soldiers of a line, among those that the others leave; the strongest first.
  ArmyChoice army(int line) const;
  void setArmy(int line, const ArmyChoice& army);
  /// A kind of which the line has more than the others leave; 0: none.
  int64_t lacking(int line) const;

  /// The line that has the ship; -1: none.
  int lineOf(int64_t ship) const;
  /// Uids of cards that stand somewhere.
  std::set<int64_t> heroesInUse() const;
  /// The player's runes that stand nowhere.
  std::vector<std::shared_ptr<const runeData>> freeRunes() const;
  /// 0: none.
  void setRune(int line, size_t slot, int64_t id);
  /// As it was saved; one that has been chosen since as it is now.
  std::shared_ptr<const runeData> rune(int64_t id) const;

  /// What PVP_FORMATION_SET tells of a line.
  Value toValue(int line) const;

 private:
  int64_t leftFor(int line, int64_t kind) const;
  void keepRunes(const Value& content);

  std::array<FormationLine, FORMATION_LINES> saved_;
  std::map<int64_t, int64_t> owned_;  // soldiers of each kind
  std::map<int64_t, std::shared_ptr<const runeData>> savedRunes_, ownRunes_;
  std::set<int64_t> chosenRunes_;  // since they were saved
};
