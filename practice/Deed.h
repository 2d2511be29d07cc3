// What lords do. Whoever carries an order out tells it once, when it is done:
//
//   lord.did({Deed::trained, 101, 20});
//
// Whatever counts deeds (tasks, achievements, contests) overrides Feature::hearOf. Nothing else is ever told
// of what a lord has done, so that all counts agree.
#pragma once

#include <cstdint>

struct Deed {
  enum Kind {
    // ---- the city: `what` is the row of its table that stands now
    built,   // the first level of a building
    raised,  // a building to that row, the first level too
    researched,
    trained,  // `count` of a soldier or trap
    promoted,
    healed,
    harvested,  // `count` of a resource from the fields; `what`: which
    taxed,
    gathered,  // a place in the city where workers gather is exhausted
    moved,     // workers to another place
    // ---- the map
    marched,    // an army of `count` soldiers has set out; `what`: its status
    conquered,  // land; `what`: its row
    settled,    // a stronghold
    beaten,     // a monster; `what`: its row
    found,      // what lay on the land; `what`: its row
    wonAttack,  // against a city; `what`: the other lord
    wonDefence,
    lost,       // a battle of whatever kind
    killed,     // `count` soldiers of other lords
    plundered,  // `count` goods
    scouted,
    dug,  // `count` finds
    rallied,
    tookFort,
    // ---- with others
    joined,  // an alliance
    helped,  // `count` allies
    donated,
    wrote,  // a letter
    read,   // a report
    // ---- things and people
    used,      // `count` of an item
    composed,  // a relic book; `what`: its row
    drew,      // `count` times; `what`: 1 runes, 2 heroes, 3 a wheel
    refined,   // a rune
    sailed,    // a voyage to its end
    duelled,   // with ships
    fought,    // in the arena
    bought,    // `count` gems for money
    spent,     // `count` gems
    signedIn,  // on a new day
    levelled,  // the lord himself; `what`: his level
  };
  Kind kind;
  int64_t what = 0;
  int64_t count = 1;
  double seconds = 0;  // that the tables give for it
};
