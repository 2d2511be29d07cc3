/*
 * Gives a lord his past in two ways: as a fixed record of deeds, or by rewriting a stored lord who
 * was kept as a list of messages into one with plain fields. The two functions do not depend on
 * each other.
 */
#include "practice/past.h"

#include "tables/goods.h"

#include <initializer_list>

Deeds pastDeeds() {
  struct Past {
    Deed::Kind kind;
    // How often it was done and what it came to in all: 101 was trained 60 times, 14'000 together.
    int64_t what, times, count;
  };
  Deeds deeds;
  // Each row is written to deeds[kind][what], so of two rows with the same pair the later one
  // would replace the earlier.
  for (const auto& [kind, what, times, count] : std::initializer_list<Past>{
           {Deed::signedIn, 0, 41, 41},
           {Deed::raised, 0, 520, 520},
           {Deed::researched, 150106, 6, 6},  // and so on, with what he knows
           {Deed::researched, 150205, 5, 5},
           {Deed::researched, 150305, 5, 5},
           {Deed::researched, 160104, 4, 4},
           {Deed::researched, 160203, 3, 3},
           {Deed::trained, 101, 60, 14'000},
           {Deed::trained, 201, 48, 11'000},
           {Deed::trained, 301, 44, 10'500},
           {Deed::trained, 401, 30, 8'000},
           {Deed::promoted, 104, 20, 4'000},
           {Deed::healed, 101, 25, 6'100},
           {Deed::harvested, FOOD, 900, 1'800'000},
           {Deed::harvested, WOOD, 700, 1'300'000},
           {Deed::harvested, STONE, 300, 400'000},
           {Deed::taxed, 0, 160, 160},
           {Deed::moved, 0, 12, 12},
           {Deed::marched, 0, 210, 60'000},
           {Deed::settled, 0, 2, 2},
           {Deed::beaten, 2, 64, 64},
           {Deed::found, 1, 30, 30},
           {Deed::won, 0, 84, 84},
           {Deed::lost, 0, 11, 11},
           {Deed::wonAttack, 0, 9, 9},
           {Deed::wonDefence, 0, 2, 2},
           {Deed::killed, 0, 11, 5'200},
           {Deed::bled, 0, 60, 6'400},
           {Deed::plundered, FOOD, 9, 84'000},
           {Deed::plundered, WOOD, 9, 61'000},
           {Deed::scouted, 0, 26, 26},
           {Deed::dug, 0, 14, 38},
           {Deed::helped, 0, 70, 74},
           {Deed::composed, 0, 4, 4},
           {Deed::drew, Deed::runes, 30, 48},
           {Deed::strengthened, 0, 22, 22},
           {Deed::sailed, 0, 6, 6},
           {Deed::spent, GEMS, 40, 3'400},
       })
    deeds[kind][what] = {times, count};
  return deeds;
}

Value renewed(const Value& lord) {
  Value own = lord.copy(), role = Value::table();
  for (const Value& one : lord["changed"].items()) {  // what he was had been kept as messages
    const std::string_view name = one[0].text();
    if (name == "journey") own.set("noted", one[1]);
    // Fields are merged in the order of the messages, so where two have the same field the later
    // value stays.
    if (name == "ROLE_INFO")
      for (const auto& [field, value] : one[1].fields()) role.set(field, value);
    if (name != "looks") continue;
    // A table from skin to look turns into a list of [skin, look] pairs.
    Value looks = Value::list();
    for (const auto& [skin, look] : one[1].fields()) looks.push(Value::list({skin, look}));
    role.set("looks", looks);
  }
  // Without "changed" there was nothing to gather, and setting the still empty role would replace
  // the one that the lord may have.
  if (lord.has("changed")) own.set("role", role);
  return own;
}
