// Runes and materials in lists, and the slots of a plan.
#pragma once

#include "common/blocks/TableList.h"
#include "common/blocks/runeIconCell.h"
#include "rules/runes.h"

inline Value runeKey(const Rune& rune) { return rune ? Value(rune->id) : Value(); }
/// The card "Panel" of a row; nothing in a free place.
void fillRuneCell(Row& row, const Rune& rune);
/// A kind of rune on the card of that name, once: in grey if it is out of reach.
void showRuneKind(View& window, std::string_view card, const Value& defId, int64_t stars = 0,
                  bool grey = false);

/// The four slots of a plan: "equip_1" and so on.
class RuneSlots {
 public:
  RuneSlots(View& page, Callback<void(int slot)> tapped);
  void show(int64_t plan);

 private:
  View& page_;
  std::array<runeIconCell*, RUNE_SLOTS> cards_;
};

/// A place for a rune that is given up: a card, or a plus sign.
class RunePlace {
 public:
  struct Widgets {
    std::string_view card, empty, tap;
  };
  /// `pick` when the player taps it, `clear` when he takes the rune out.
  RunePlace(View& place, Widgets names, Callback<void()> pick, Callback<void()> clear);
  void show(const Rune& rune, bool invites);

 private:
  View& place_;
  Widgets names_;
  runeIconCell& card_;
};

/// The skill of an awakened rune on the layout "runeSkill": RUNE_SKILL row, or nothing for a lock.
void showRuneSkill(View& window, std::string_view badge, const Value& skill);

/// What a step of a rune costs, on "runeCosts". Says why it can't be paid; empty if it can.
std::string showRuneCosts(View& window, const Value& cost);
