/*
 * Checks the lines of a formation, which share one stock of soldiers. Server answers are taken in
 * as JSON, lines are filled, exchanged or saved, and the edited and outdated marks are compared
 * after each step. `fill` takes the path an edit takes: fetch a line's army, choose in it, put it
 * back.
 */
#include "rules/Formation.h"

#include <fmt/format.h>

#include "tests/model/ModelTest.h"

class FormationTest : public ModelTest {
 protected:
  FormationTest() {
    rows("cfg_soldier", R"([
        {"id": 1, "bigType": 1, "speed": 9, "carry": 1, "fight": 3, "traintime": 30},
        {"id": 2, "bigType": 2, "speed": 5, "carry": 9, "fight": 2, "traintime": 20},
        {"id": 3, "bigType": 3, "speed": 1, "carry": 5, "fight": 1, "traintime": 10}])");
  }
  /// So many of each kind, and what the lines have saved.
  void take(std::initializer_list<int64_t> owned, std::string_view lines = "") {
    std::string soldiers;
    int64_t kind = 0;
    for (const int64_t count : owned)
      soldiers += fmt::format(R"({}{{"id": {}, "num": {}}})", kind ? "," : "", kind + 1, count), ++kind;
    formation.take(parseJson(fmt::format(R"({{"mySoldiers": [{}], "armys": [{}]}})", soldiers, lines)));
  }
  void fill(int line, int64_t mode, int64_t limit) {
    // The army is a separate object, so choices in it reach the line only through `setArmy`.
    ArmyChoice army = formation.army(line);
    army.fill(mode, limit, true);
    formation.setArmy(line, army);
  }
  using Counts = std::map<int64_t, int64_t>;

  Formation formation;
};

TEST_F(FormationTest, linesAreFilledFromWhatTheOthersLeave) {
  struct Case {
    std::initializer_list<int64_t> owned;
    int64_t mode, limit;
    Counts expected;
  };
  // Even shares of 500 from 333, 333 and 334 are 166.5, 166.5 and 167; the odd soldier goes to
  // kind 1. FILL_ARCHERS empties kind 3 first, then takes 700 of kind 1 and the last 100 from kind
  // 2.
  const Case cases[] = {
      {{1500, 500}, FILL_EVEN, 1000, {{1, 750}, {2, 250}}},
      {{333, 333, 334}, FILL_EVEN, 500, {{1, 167}, {2, 166}, {3, 167}}},
      {{700, 500}, FILL_COSTLY, 1000, {{1, 700}, {2, 300}}},
      {{700, 500}, FILL_CARRY, 1000, {{1, 500}, {2, 500}}},
      {{700, 500, 200}, FILL_ARCHERS, 1000, {{1, 700}, {2, 100}, {3, 200}}},
      {{0, 0}, FILL_EVEN, 1000, {}},
      {{700, 500}, FILL_NONE, 1000, {}},
  };
  for (const Case& c : cases) {
    take(c.owned);
    fill(0, c.mode, c.limit);
    EXPECT_EQ(formation.lines[0].soldiers, c.expected) << c.mode << " " << c.limit;
  }
  take({1000}, R"({"id": 1, "army": [[1, 900]]}, {"id": 2, "army": [[1, 300]]})");
  fill(0, FILL_COSTLY, 1000);
  EXPECT_EQ(formation.lines[0].soldiers, Counts{});  // the others have more than there is
  EXPECT_EQ(formation.lacking(1), 1);
  EXPECT_EQ(formation.lacking(0), 0);
}

TEST_F(FormationTest, knowsWhatHasChanged) {
  take({1000, 500},
       R"({"id": 0, "ship": 2, "army": [[1, 10]], "heros": {"77": 3}, "runes": [{"id": 5, "index": 4}]})");
  EXPECT_EQ(
      toJson(formation.toValue(0)),
      R"({"id":0,"ship":2,"army":[{"id":1,"num":10}],"hero":[{"id":77,"loc":3}],"rune":[{"id":5,"loc":4}]})");
  EXPECT_FALSE(formation.isEdited(0));
  EXPECT_EQ(formation.lineOf(2), 0);
  EXPECT_EQ(formation.lineOf(1), -1);

  // Places count from 1 in the messages and from 0 here, so this removes hero 77 from place 3.
  formation.lines[0].heroes[2] = 0;
  fill(1, FILL_COSTLY, 100);
  EXPECT_TRUE(formation.isEdited(0));
  // Only the line named by `updateId` loses its mark. The empty `armys` does not clear it: ship 2
  // is still found there afterwards.
  formation.takeSaved(parseJson(R"({"updateId": 0, "mySoldiers": [], "armys": []})"));
  EXPECT_FALSE(formation.isEdited(0));
  EXPECT_TRUE(formation.isEdited(1));  // goes on being edited

  formation.exchange(0, 2);
  EXPECT_EQ(formation.lineOf(2), 2);
  EXPECT_FALSE(formation.isEdited(2));
  formation.discard();
  EXPECT_EQ(formation.lineOf(2), 2);  // the server has exchanged them as well
  EXPECT_EQ(formation.lines[1].soldiers, Counts{});
  formation.exchange(7, -1);
}

TEST_F(FormationTest, aRuneThatHasGrownOutdatesItsLine) {
  rows("rune_data", R"([{"id": 20, "type": 1}, {"id": 21, "type": 99}])");
  receive(MsgType::RUNE_BACKPACK, R"({"list": [{"id": 5, "defId": 20, "glv": 3}, {"id": 6, "defId": 20},
                                              {"id": 7, "defId": 21}]})");
  take({}, R"({"id": 0, "runes": [{"id": 5, "defId": 20, "glv": 2, "index": 1}]})");
  EXPECT_TRUE(formation.isOutdated(0));
  EXPECT_FALSE(formation.isEdited(0));
  EXPECT_EQ(formation.rune(5)->glv, 2);  // as it fights
  formation.setRune(0, 0, 5);
  EXPECT_EQ(formation.rune(5)->glv, 3);  // as it would be saved
  // Rune 5 is in the line and rune 7, of type 99, is not offered, which leaves 6.
  ASSERT_EQ(formation.freeRunes().size(), 1u);
  EXPECT_EQ(formation.freeRunes()[0]->id, 6);
  formation.takeSaved(parseJson(
      R"({"updateId": 0, "armys": [{"id": 0, "runes": [{"id": 5, "defId": 20, "glv": 3, "index": 1}]}]})"));
  EXPECT_FALSE(formation.isOutdated(0));
}
