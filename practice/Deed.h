// What lords do. Whoever carries an order out tells it once, when it is done:
//
//   lord.did({Deed::trained, 101, 20});
//
// Whatever counts deeds (tasks, achievements, contests) overrides Feature::hearOf. Nothing else is ever told
// of what a lord has done, so that all counts agree. What tables ask for is reckoned from them in Count.h.
#pragma once

#include <cstdint>
#include <map>

struct Deed {
  enum Kind {  // new ones follow the last: what lords have done is remembered by number
    // ---- the city: `what` is the row of its table that stands now
    built,   // the first level of a building
    raised,  // a building to that row, the first level too
    researched,
    trained,  // `count` of a soldier or trap
    promoted,
    healed,
    harvested,  // `count` of a resource from the fields; `what`: which
    taxed,
    gathered,  // the harvest of an orchard or a vein of gold has been fetched
    moved,     // workers to another place
    // ---- the map
    marched,    // an army of `count` soldiers has set out; `what`: its status
    conquered,  // land; `what`: its row
    settled,    // a stronghold
    beaten,     // a monster; `what`: its row
    struck,     // a monster, which lost `count` of its health
    found,      // what lay on the land; `what`: its row
    wonAttack,  // against a city; `what`: the other lord
    wonDefence,
    won,
    lost,       // a battle of whatever kind
    killed,     // `count` soldiers of other lords
    bled,       // `count` of his own were wounded or died
    plundered,  // `count` of a resource; `what`: which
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
    used,          // `count` of an item
    composed,      // a relic book; `what`: its row
    drew,          // `count` times; `what`: of which luck
    strengthened,  // a rune
    refined,       // a rune
    sailed,        // a voyage to its end
    duelled,       // with ships
    fought,        // in the arena
    bought,        // `count` gems for money
    spent,         // `count` gems; `what`: GEMS or PAID_GEMS
    signedIn,      // on a new day
    levelled,      // the lord himself; `what`: his level
    finished,      // a task; `what`: its row
    achieved,      // and claimed; `what`: its row
    mourned,       // `count` soldiers who have died; `what`: their kind
    enthroned,     // his army has taken the throne
    triumphed,     // his alliance has come first among all
  };
  enum Luck : int64_t { runes = 1, heroes, wheel };

  Kind kind;
  int64_t what = 0;
  int64_t count = 1;
  double seconds = 0;  // that the tables give for it
};

/// All that a lord has done so far, by kind and by `what`.
struct DeedSum {
  int64_t times = 0, count = 0;
  double seconds = 0;
  void keep(auto& memory) { memory("times", times)("count", count)("seconds", seconds); }
};
using Deeds = std::map<Deed::Kind, std::map<int64_t, DeedSum>>;
