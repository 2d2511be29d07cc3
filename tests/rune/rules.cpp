/*
 * Checks the rules behind the rune windows without tapping anything: sorting, sums and their
 * wording, what breaking yields, material chains, filling of places, and what can be made or
 * awakened. Most tests put small tables or runes into the fixture, call one rule and flatten its
 * result into a single text, so that content and order are compared together. Numbers in the
 * expected texts follow from the rows given in the test or from the fixture's own tables and bag.
 */
#include "model/state/runes.h"
#include "rules/runeBonuses.h"
#include "rules/runes.h"
#include "rune/ComposeItem.h"
#include "tests/rune/RuneTest.h"

namespace {

std::string idsOf(const Runes& runes) {
  // An empty place becomes "-", so that its position counts in the comparison as well.
  std::string ids;
  for (const Rune& rune : runes) ids += (ids.empty() ? "" : " ") + (rune ? std::to_string(rune->id) : "-");
  return ids;
}
std::string textOf(const RuneLines& lines) {
  // A blank line after others still gets its separator and shows up as a gap; blank lines at the
  // very beginning would vanish.
  std::string text;
  for (const RuneLine& line : lines) text += (text.empty() ? "" : " | ") + line.text;
  return text;
}

TEST_F(RuneTest, listsCanBeSortedInSixWays) {
  own({entry(1, 105, 3, 2), entry(2, 104, 9, 6), entry(3, 205, 1, 4), entry(4, 301, 9, 6)});
  // Orders come in pairs, best first and then worst first: by kind, by level, by stars. Ties don't
  // turn round with them: 2 and 4 share level 9 and 6 stars, yet 2 comes first in all four of
  // those lists. An order added to runeOrders needs its text here too, since the loop runs over
  // runeOrders.
  const std::string expected[] = {"3 1 2 4", "4 2 3 1", "2 4 1 3", "3 1 2 4", "2 4 3 1", "1 3 2 4"};
  for (size_t i = 0; i < runeOrders.size(); i++) {
    // Fetched anew for each order, so that no result depends on how the one before left the list.
    Runes runes = wearableRunes();
    sortRunes(runes, runeOrders[i]);
    EXPECT_EQ(idsOf(runes), expected[i]) << runeOrders[i].button;
  }
}

TEST_F(RuneTest, aPlanGivesTheSumOfItsRunes) {
  // Attack stands first but has the higher id; the sum below lists Soldiers first, so the id
  // decides and not the place in the table.
  stage.rows("lord_info",
             R"([{"id": 2, "key": "Atk", "name": "Attack"}, {"id": 1, "key": "Men", "name": "Soldiers"}])");
  stage.rows("rune_strength", R"([{"id": 1, "level": 1, "property": "Atk:0.145,Men:1"},
                                  {"id": 30, "level": 30, "property": "Men:1200"}])");
  stage.rows(
      "rune_property",
      R"([{"id": 7, "type": 1, "property": "Atk:0.0845|0.5"}, {"id": 8, "type": 2, "property": "Men:1|40"}])");
  wear({R"({"id": 1, "index": 1, "glv": 1, "apt": [7], "fight": 5})",
        R"({"id": 2, "index": 4, "glv": 1, "fight": 1000})",
        R"({"id": 3, "index": 2, "glv": 30, "apt": [8], "fight": 70})"});
  std::string text;
  for (const PlanBonus& bonus : planBonuses(1)) text += bonus.name + " " + bonus.value + ", ";
  // Soldiers: 1 + 1 from the two runes of level 1, 1,200 from level 30 and 40 from property 8. Of
  // the two numbers of a property, type 1 takes the first (0.0845) and type 2 the second (40).
  EXPECT_EQ(text, "Soldiers + 1,242, Attack + 37.45%, ");  // 14.5 + 14.5 + 8.45
  EXPECT_EQ(planFight(1), 1075);
  EXPECT_TRUE(planBonuses(2).empty());
}

TEST_F(RuneTest, numbersAreTheSameEverywhere) {
  stage.rows("lord_info",
             R"([{"id": 1, "key": "Atk", "name": "Attack"}, {"id": 2, "key": "Men", "name": "Soldiers"},
                              {"id": 3, "key": "Def", "name": "Defence"}])");
  stage.rows(
      "rune_property",
      R"([{"id": 7, "type": 1, "property": "Def:0.1234|0.5"}, {"id": 8, "type": 1, "property": "Atk:0|0"}])");
  // Values below 1 are shares and shown in percent, from 1 on they are amounts: 0.07 is +7%, 1 is
  // +1. Zero counts as a share, hence +0%.
  const Value now = parseJson(R"({"level": 1, "property": "Atk:0.07,Men:1500,Def:1"})"),
              other = parseJson(R"({"level": 1, "property": "Def:2,Men:3"})");
  const Value apt = Value::list({7, 8});
  EXPECT_EQ(textOf(baseLines(now)), "Attack: +7% | Soldiers: +1,500 | Defence: +1");
  // Lines keep the order of the list apt here, while comparedLines() below puts them in the order
  // of lord_info.
  EXPECT_EQ(textOf(appendedLines(now, apt)), "Defence: +12.34% | Attack: +0%");

  // Both sides get equally many lines in each section: the right one lacks Attack above and
  // Defence below, so a blank line ends each of its sections and the headings stay level.
  const auto [left, right] = comparedLines({now, apt}, {other, Value::list({8})}, true);
  EXPECT_EQ(textOf(left),
            "From its level | Attack: +7% | Soldiers: +1,500 | Defence: +1 | Of its own | "
            "Attack: +0% | Defence: +12.34%");
  EXPECT_EQ(textOf(right), "From its level | Soldiers: +3 | Defence: +2 |  | Of its own | Attack: +0% | ");
}

TEST_F(RuneTest, breakingGivesMoreForStarsAndAwakenings) {
  stage.rows("rune_strength", R"([{"id": 1, "level": 1, "decomGet": "2100:7", "decomGet2": "2511:10"}])");
  const auto remains = [](int star, const char* more = "") {
    std::string text;
    // Doubled braces are fmt's way to write one; `more` is put behind the star, which is why it
    // begins with a comma.
    const runeData rune{parseJson(fmt::format(R"({{"glv": 1, "star": {}{}}})", star, more))};
    for (const Need& need : remainsOf(rune)) text += fmt::format("{}x{} ", need.id, need.count);
    return text;
  };
  // The second yield starts from 10 in the table and grows by 5 with each star, 10 + 3 * 5 = 25,
  // while the first stays 7. Two awakenings add two of 885.
  EXPECT_EQ(remains(3), "2100x7 2511x25 ");
  EXPECT_EQ(remains(4), "2100x7 2511x30 ");
  EXPECT_EQ(remains(5, R"(, "runeSkillId": 11, "awakeTimes": 2)"), "2100x7 2511x35 885x2 ");
}

TEST_F(RuneTest, materialsArePutTogetherStepByStep) {
  const auto steps = [](int64_t id, int64_t count) {
    std::string text;
    for (const MaterialStep& step : materialSteps(id, count))
      text += fmt::format("{}x{} ", step.id, step.count);
    return text;
  };
  // Four make one: 20 / 4 = 5, then (5 + 41) / 4 = 11, then 11 / 4 = 2, and 2 are too few to go
  // on. Remainders are dropped at each step.
  EXPECT_EQ(steps(2511, 20), "2512x5 2513x11 2514x2 ");  // 41 of the second are there already
  EXPECT_EQ(steps(2511, 3), "");
  EXPECT_EQ(steps(2516, 100), "") << "at the top";
  receive(MsgType::ROLE_BACKPACK_ITEM_ADD, R"({"iteminfo": {"uid": 9, "defId": 2511, "count": 2}})");
  EXPECT_EQ(ownedMaterial(2511), 22) << "in two places of the bag";
}

TEST_F(RuneTest, placesAreFilledWithWhatIsGivenUpMostEasily) {
  own({entry(1, 101, 10, 5), entry(2, 101, 1, 4), entry(3, 101, 3, 4),
       entry(4, 101, 1, 6, R"(, "lock": true)")});
  const auto fill = [](size_t places, Runes runes, const char* expected) {
    // Places start out empty, and those that can't be filled stay so: too few runes still fill
    // what they can.
    std::vector<Rune> chosen(places);
    const Filling filling = fillPlaces(chosen, std::move(runes));
    EXPECT_EQ(idsOf(chosen), expected);
    return filling;
  };
  const Runes all = wearableRunes();
  EXPECT_EQ(fill(2, all, "1 2"), Filling::complete);
  EXPECT_EQ(fill(4, all, "1 2 3 -"), Filling::tooFew) << "the last one is locked";
  EXPECT_EQ(fill(1, {all[3]}, "-"), Filling::allLocked);
  // No runes at all and only locked ones are told apart, because the player gets a different hint;
  // no places at all count as filled.
  EXPECT_EQ(fill(1, {}, "-"), Filling::nothingFits);
  EXPECT_EQ(fill(0, all, ""), Filling::complete);
}

TEST_F(RuneTest, theAltarDecidesWhatCanBeMade) {
  const auto items = composeItemsOf(1);
  std::string text;
  for (const ComposeItem& item : items)
    text += fmt::format("{}:{} ", item.row["id"].toInt(), item.altarLevel);
  // What needs no higher altar comes first, better runes before plainer ones; the rest follows by
  // rising altar level.
  EXPECT_EQ(text, "103:0 113:0 102:0 112:0 101:0 111:0 104:15 114:15 105:20 115:20 106:25 116:25 ");
  for (const ComposeItem& item : composeItemsOf(UNIVERSAL_RUNE)) EXPECT_EQ(item.altarLevel, 0);
  EXPECT_EQ(altarLevelFor(77), 100) << "no altar makes it";

  const auto kind = [](int64_t id) { return cfgStore().row(CfgType::RUNE_DATA, id); };
  EXPECT_TRUE(canCompose(kind(101)));
  EXPECT_FALSE(canCompose(kind(104))) << "materials are missing";
  EXPECT_TRUE(canCompose(kind(102))) << "runes are chosen later";
  EXPECT_FALSE(canCompose(kind(9901))) << "but not for a spirit";
  // Has to come after the check that 9901 can't be made, which relies on there being no runes. The
  // two differ in type and share only their quality.
  own({entry(1, 101), entry(2, 211)});
  EXPECT_TRUE(canCompose(kind(9901))) << "of any two of its quality";
  EXPECT_FALSE(canCompose(kind(9905))) << "which can't be made at all";
}

TEST_F(RuneTest, awakeningTakesARuneOfTheSameKind) {
  own({entry(1, 104, 20, 4, R"(, "runeSkillId": 12, "awakeTimes": 2)"), entry(2, 104, 1, 4),
       entry(3, 104, 1, 3), entry(4, 114, 1, 5), entry(5, 9904, 1, 5), entry(6, 9903, 1, 5),
       entry(7, 204, 1, 4)});
  const Rune rune = runeState().runeBackpack[1];
  // Rune 5 is a universal one of the same quality and may stand in. Rune 3 has too few stars, 4
  // and 7 are of other kinds, and 6 is of a lower quality.
  EXPECT_EQ(idsOf(awakeningParts(*rune)), "2 5");
  // Exchange asks for the same quality and stars but allows another type, so 7 joins and the
  // universal 5 drops out.
  EXPECT_EQ(idsOf(exchangePartners(*rune)), "2 7");
  // Two awakenings are done, so the need is that of the third.
  EXPECT_EQ(awakeningNeed(*rune)["time"].toInt(), 3);
  EXPECT_EQ(nextSkillLevel(cfgStore().row(CfgType::RUNE_SKILL, 12))["id"].toInt(), 13);
  EXPECT_TRUE(nextSkillLevel(cfgStore().row(CfgType::RUNE_SKILL, 15))) << "a level for each star";
  EXPECT_FALSE(nextSkillLevel(cfgStore().row(CfgType::RUNE_SKILL, 16)));
  // `rune` points to the same entry of the backpack, so the change is seen through it. Four
  // awakenings are all that four stars allow.
  change(runeState()).runeBackpack[1]->awakeTimes = 4;
  EXPECT_FALSE(awakeningNeed(*rune)) << "once for each star";
}

}  // namespace
