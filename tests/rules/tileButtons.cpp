// What every kind of tile offers, as one table.
#include "rules/tileButtons.h"

#include <gtest/gtest.h>

namespace {

using enum TileOption;
using Buttons = std::vector<TileButton>;

// Spelled once because the tests use these two again and again. Each names an option only, so the
// other members keep the defaults of TileButton. The last test compares unmarkIt with an unmark
// button whose third member is false.
constexpr TileButton markIt{mark}, unmarkIt{unmark};

// One row of the table. The text goes into the message of a failed check and is the only hint at
// which row it was, so it has to say what the facts describe.
struct Case {
  const char* what;
  TileFacts facts;
  // The order counts as well, because vectors compare element by element: {attack, spy} and {spy,
  // attack} would differ.
  Buttons expected;  // without those that tell others and mark
};

// Members that a row leaves out keep the defaults of TileFacts, so {} is plain free land. C++
// wants designated initialisers in the order of declaration, hence point before owner and owner
// before the rest. Some texts, such as "while they heal" or "after a try", continue the row above
// them, so a row that moves may lose its meaning. The number in boss selects the button: 1, 4 and
// any facts around them give attackBoss, 2 attackElite, 7 invasion and 9 rally.
const Case cases[] = {
    {"a road", {.usable = false}, {}},
    {"free land", {}, {{attack, conquerCaption}, {spy}}},
    {"free land where nobody holds any", {.landless = true}, {}},
    {"free land with an event", {.event = true}, {{attack, conquerCaption}, {spy}}},
    {"own land", {.owner = OCC_STATE_OWN}, {{ownLand}, {giveUp}}},
    {"own land of a grown lord",
     {.owner = OCC_STATE_OWN, .maySettle = true, .mayDig = true, .maySummon = true},
     {{ownLand}, {dig}, {station}, {summon}, {giveUp}}},
    {"own land that he leaves", {.owner = OCC_STATE_OWN, .givenUp = true}, {{ownLand}, {keep}}},
    {"own land at peace", {.owner = OCC_STATE_OWN, .warFree = true}, {{ownLand}}},
    {"own land with an event", {.owner = OCC_STATE_OWN, .event = true}, {{explore}, {ownLand}, {giveUp}}},
    {"land of an ally", {.owner = OCC_STATE_ALLIED, .maySettle = true}, {{station}}},
    {"the same for a captive", {.owner = OCC_STATE_ALLIED, .captive = true, .maySettle = true}, {}},
    {"hostile land", {.owner = OCC_STATE_HOSTILE}, {{attack, attackCaption}, {spy}}},
    {"hostile land next to the own",
     {.owner = OCC_STATE_HOSTILE, .near = true},
     {{attack, conquerCaption}, {spy}}},
    {"a hostile event", {.owner = OCC_STATE_HOSTILE, .event = true}, {{plunder}, {spy}}},
    {"the own city", {.point = POINT_CITY, .owner = OCC_STATE_OWN}, {{home}}},
    {"with wounded", {.point = POINT_CITY, .owner = OCC_STATE_OWN, .wounded = true}, {{home}, {treat}}},
    {"while they heal",
     {.point = POINT_CITY, .owner = OCC_STATE_OWN, .wounded = true, .healing = true},
     {{home}, {fastTreat}}},
    {"an ally's city", {.point = POINT_CITY, .owner = OCC_STATE_ALLIED}, {{station}, {reinforce}}},
    {"with own help in it",
     {.point = POINT_CITY_PART, .owner = OCC_STATE_ALLIED, .ownHelp = true},
     {{station}, {reinforce}, {ownHelp}}},
    {"a hostile city",
     {.point = POINT_CITY, .owner = OCC_STATE_HOSTILE},
     {{attack, attackCaption}, {rally}, {spy}}},
    {"at the border",
     {.point = POINT_CITY, .owner = OCC_STATE_HOSTILE, .border = true},
     {{attack, conquerCaption}, {rally}, {spy}}},
    {"another alliance's fort", {.point = POINT_FORT, .owner = OCC_STATE_HOSTILE}, {{attackFort}, {spy}}},
    {"a fort of the alliance",
     {.point = POINT_FORT_PART, .owner = OCC_STATE_ALLIED, .maySettle = true},
     {{general}, {giveUpFort}, {station}}},
    {"while its trial runs",
     {.point = POINT_FORT, .owner = OCC_STATE_ALLIED, .trial = TileFacts::trialRuns},
     {{trial}, {general}, {giveUpFort}}},
    {"after a try",
     {.point = POINT_FORT, .owner = OCC_STATE_ALLIED, .trial = TileFacts::trialRests},
     {{clearTrial}, {general}, {giveUpFort}}},
    {"the own city", {.point = POINT_CITY, .owner = OCC_STATE_OWN, .wounded = true}, {{home}, {treat}}},
    {"a monster", {.boss = 1}, {{attackBoss}}},
    {"a dragon", {.boss = 2}, {{attackElite}}},
    {"a rune guard on own land", {.owner = OCC_STATE_OWN, .boss = 4}, {{attackBoss}, {spy}}},
    {"invaders on own land", {.owner = OCC_STATE_OWN, .boss = 7}, {{invasion}}},
    {"invaders on own land that he leaves",
     {.owner = OCC_STATE_OWN, .givenUp = true, .boss = 7},
     {{invasion}, {keep}}},
    {"a monster for many", {.boss = 9}, {{rally}}},
    {"a stronghold",
     {.point = POINT_STRONGHOLD,
      .owner = OCC_STATE_OWN,
      .hold = TileFacts::heldWithSoldiers,
      .maySettle = true},
     {{holdInfo}, {mobilize}, {recall}, {station}, {giveUp}}},
    {"an empty one",
     {.point = POINT_STRONGHOLD, .owner = OCC_STATE_OWN, .hold = TileFacts::heldEmpty},
     {{holdInfo}, {mobilize}, {giveUp}}},
    {"one that is being built",
     {.point = POINT_STRONGHOLD, .owner = OCC_STATE_OWN, .maySettle = true},
     {{station}, {giveUp}}},
    {"a hostile one far away", {.point = POINT_STRONGHOLD, .owner = OCC_STATE_HOSTILE}, {}},
};

// Compares whole lists, so a surplus button fails a row just as a lacking one does. EXPECT_EQ lets
// the loop go on after a failure, and one run reports every row that is wrong.
TEST(tileButtons, offerWhatIsPossible) {
  for (const Case& c : cases) {
    // A copy, since the table is const and the common buttons are still to be added.
    Buttons expected = c.expected;
    // These two close the list of a usable tile, which keeps them out of the table. For the road,
    // usable is false, nothing is appended and the list has to be empty.
    if (c.facts.usable) expected.insert(expected.end(), {{share}, markIt});
    EXPECT_EQ(tileButtons(c.facts), expected) << c.what;
  }
}

// These lists cannot stand in the table: its loop puts share and markIt at the very end, while
// here kingMark follows them or they do not appear.
TEST(tileButtons, ofTheThroneDependOnTheServer) {
  EXPECT_EQ(tileButtons({.point = POINT_THRONE}), Buttons());
  // Although this is a city and no throne, cross adds two buttons: leaveCross behind home, and the
  // landmark at the end.
  EXPECT_EQ(tileButtons({.point = POINT_CITY, .owner = OCC_STATE_OWN, .cross = true}),
            (Buttons{{home}, {leaveCross}, {share}, markIt, {kingMark, "landmark"_text}}));
  // With throne set and no cross there is neither share nor a mark.
  EXPECT_EQ(tileButtons({.point = POINT_THRONE, .throne = 1}),
            (Buttons{{occupyThrone}, {strategy}, {throneRecords}, {kingdom}}));
  // Kept in a variable because the second half changes one fact, captive, and expects one more
  // button for it.
  TileFacts away{.point = POINT_THRONE, .owner = OCC_STATE_HOSTILE, .cross = true};
  Buttons there{{occupyThrone}, {rallyThrone}, {share}, markIt, {kingMark, "landmark"_text}};
  EXPECT_EQ(tileButtons(away), there);
  away.captive = true;
  // Position 2 lies behind occupyThrone and rallyThrone and before share, so the list becomes
  // occupyThrone, rallyThrone, leaveCross, share, markIt, kingMark.
  there.insert(there.begin() + 2, {leaveCross});
  EXPECT_EQ(tileButtons(away), there);
}

// Three cases for one button: a mark of the alliance alone gives unmark with false as its third
// member, leading gives the plain one, and so does an own mark beside it, even without leading.
TEST(tileButtons, onlyLeadersTakeAMarkOfTheAllianceAway) {
  // Looks at the last button alone, so the rest of the list may change freely. back() needs a list
  // that is not empty, so the facts must yield at least one button.
  const auto last = [](TileFacts facts) { return tileButtons(facts).back(); };
  EXPECT_EQ(last({.allianceMark = true}), (TileButton{unmark, "", false}));
  EXPECT_EQ(last({.allianceMark = true, .leads = true}), unmarkIt);
  EXPECT_EQ(last({.ownMark = true, .allianceMark = true}), unmarkIt);
}

}  // namespace
