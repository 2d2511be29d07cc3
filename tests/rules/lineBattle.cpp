// The rules of the line battle, on small maps.
#include <fmt/format.h>

#include "rules/lineBattle/GameMgr.h"
#include "tests/EngineStage.h"

namespace LineGame {
namespace {

/// Levels begin at 0, 10 and 20 soldiers, with as many lines as the level says. Every building sends or gains
/// one soldier a second.
std::shared_ptr<const Tables> tables(std::string_view positions, std::string_view map = R"("id": 1)") {
  const Value rows = parseJson(positions);
  std::string all;
  // All the given positions go into the map's `pointlist`, so a test describes its buildings once.
  for (const Value& row : rows.items()) all += (all.empty() ? "" : "|") + row["id"].toText();
  // The template is a format string, hence the doubled braces. `map` is pasted into the map's
  // record as it stands, so that a test can give the map another id.
  return std::make_shared<const Tables>(parseJson(fmt::format(
      R"({{"MAP": [{{{}, "pointlist": "{}", "enemylv": 5}}], "POS": {},
          "BUILDING_TYPE": [{{"type": 1, "speed": "1:1:1:1", "num": "1:1:1:1", "update": 1, "maxsoldiernum": 3, "soldiertype": 1}},
                            {{"type": 2, "speed": "1:1:1:1", "num": "2:2:2:2", "update": 1, "maxsoldiernum": 3, "soldiertype": 1}},
                            {{"type": 3}}],
          "UPGRADE": [{{"level": 1, "hp": 0, "num": 1}}, {{"level": 2, "hp": 10, "num": 2}}, {{"level": 3, "hp": 20, "num": 3}}],
          "SOLDIER": [{{"id": 1, "type": 1, "centerlevel": 1, "hp": 2, "atk": 3, "def": 1, "speed": 100}},
                      {{"id": 2, "type": 1, "centerlevel": 5, "hp": 3, "atk": 3, "def": 1, "speed": 100}},
                      {{"id": 3, "type": 2, "centerlevel": 1, "hp": 9, "atk": 2, "def": 1, "speed": 100}}],
          "TOWER": [{{"centerlevel": 1, "speed": 1, "num": 2, "damagesoilder": 9, "atk": 1, "bulletspeed": 400,
                      "area1": 200, "area2": 200, "area3": 200, "area4": 200}}],
          "SKILL": [{{"id": 7, "skilltype": 2, "powermax": 3, "chargetime": 1, "num": 4}},
                    {{"id": 8, "skilltype": 4, "powermax": 3, "chargetime": 1, "num": 2}}]}})",
      map, all, positions)));
}

/// Three of them in a row, 186 points apart: the player's, nobody's and the enemy's.
constexpr std::string_view row = R"([
    {"id": 11, "pos": "10,13", "road": "12", "type": 1, "belong": 1, "def": 5},
    {"id": 12, "pos": "13,13", "road": "11|13", "type": 2, "belong": 4, "def": 4},
    {"id": 13, "pos": "16,13", "road": "12", "type": 1, "belong": 2, "def": 5}])";

class Rules : public testing::Test {
 protected:
  // A second call replaces the game, and references to its buildings or skill are then dead.
  // `events` is not emptied, so counts run on across battles of one test.
  void begin(std::string_view positions = row, GameMgr::Start start = {.map_id = 1}) {
    game = std::make_unique<GameMgr>(tables(positions), start);
    game->onEvent = [this](const Event& event) { events.push_back(event.kind); };
    game->startGame();
  }
  // The id must exist on the map, as the pointer is followed unchecked. In the first lesson some
  // buildings appear only later.
  BuildingCtrl& at(int64_t id) { return *game->getBuildingById(id); }
  void wait(double seconds) {
    // Time passes in steps of a sixtieth of a second, as in a running game: 5.1 seconds are 306
    // updates. Waits a little above a whole second keep rounding from deciding whether the last
    // soldier has come.
    for (int i = 0; i < std::lround(seconds * 60); ++i) game->update(1.0 / 60);
  }
  bool link(int64_t from, int64_t to) { return game->makeLine(at(from), &at(to)); }
  size_t soldiers() const {
    // Counts those on the road only, not those inside buildings.
    size_t all = 0;
    for (const auto& troop : game->getTroops()) all += troop->units().size();
    return all;
  }

  std::unique_ptr<GameMgr> game;
  std::vector<Event::Kind> events;
};

TEST_F(Rules, buildingsGrowUntilTheySendTheirSoldiersAway) {
  begin();
  // Five soldiers and five seconds of growth make ten, the threshold of level 2.
  wait(5.1);
  EXPECT_EQ(at(11).getUnitCount(), 10);
  EXPECT_EQ(at(11).getLevel(), 2);
  EXPECT_EQ(at(12).getUnitCount(), 4);  // nobody's
  ASSERT_TRUE(link(11, 12));
  // With a line the soldier of each second is sent instead of kept, so the count stays at 10.
  wait(1);
  EXPECT_EQ(at(11).getUnitCount(), 10);
  EXPECT_EQ(soldiers(), 1);
  wait(3);  // the first two take the barracks of four, and are stronger by two
  EXPECT_EQ(at(12).getCamp(), CAMP_PLAYER);
  EXPECT_EQ(std::ranges::count(events, Event::captured), 1);
  at(12).onUnitsArrive(at(11), &at(11).getSoldier(), 100);
  // The hundred are cut to 20, where the last level begins.
  EXPECT_EQ(at(12).getUnitCount(), 20);
  EXPECT_TRUE(at(12).isMaxLevel());
}

TEST_F(Rules, linesFollowRoadsAndTheirNumberIsLimited) {
  begin(R"([{"id": 1, "pos": "10,10", "road": "2|3|4", "type": 1, "belong": 1, "def": 10},
            {"id": 2, "pos": "10,14", "road": "1", "type": 1, "belong": 1, "def": 5},
            {"id": 3, "pos": "14,10", "road": "", "type": 1, "belong": 4, "def": 5},
            {"id": 4, "pos": "14,14", "road": "1", "type": 1, "belong": 2, "def": 5}])");
  EXPECT_FALSE(link(2, 3));
  // Building 1 has ten soldiers, so it is at level 2 and may hold two lines. Its third line below
  // therefore pushes out the oldest, the one to 3.
  EXPECT_TRUE(link(1, 3));
  EXPECT_FALSE(link(1, 3));                       // there is one
  EXPECT_FALSE(GameMgr::canLink(at(3), &at(1)));  // the road leads one way
  EXPECT_FALSE(game->makeLine(at(1), nullptr));
  EXPECT_TRUE(link(1, 4));
  EXPECT_TRUE(link(4, 1));  // enemies may both attack
  // Of two opposed lines one carries the style for both and the other has none, so that the pair
  // is not drawn twice.
  EXPECT_EQ(at(1).getLineTo(at(4))->style(), DRAG_LINE_STYLE::BLUE_RED);
  EXPECT_EQ(at(4).getLineTo(at(1))->style(), std::nullopt);
  EXPECT_TRUE(link(1, 2));  // the third one takes the place of the first
  EXPECT_FALSE(at(1).hasLineTo(at(3)));
  EXPECT_TRUE(link(2, 1));  // friends turn their line round
  EXPECT_FALSE(at(1).hasLineTo(at(2)));
  // Ten less three are seven, below the ten that level 2 needs, so one line is allowed from here
  // on.
  at(1).onUnitsArrive(at(4), nullptr, 3, true);  // a level lost
  EXPECT_EQ(at(1).getLineLimit(), 1);
  // The cut crosses three lines: 1 to 4, 2 to 1 and the enemy's 4 to 1. Only the player's two
  // count and go.
  EXPECT_EQ(game->cutLines(at(1).getPosition() + Vec2{-300, -40}, at(1).getPosition() + Vec2{300, -40}), 2);
  EXPECT_TRUE(at(4).hasLineTo(at(1)));
}

TEST_F(Rules, aFullBuildingPassesOnWhatItCannotHold) {
  begin(R"([{"id": 1, "pos": "10,10", "road": "2", "type": 1, "belong": 1, "def": 20},
            {"id": 2, "pos": "10,20", "road": "1", "type": 1, "belong": 2, "def": 20}])");
  link(1, 2);
  // Building 1 is full already, so the eight can only be passed on along its line. Nobody reaches
  // building 2 during the test, which is why `soldiers` gives everyone sent so far.
  at(1).onUnitsArrive(at(1), &at(1).getSoldier(), 8);
  wait(1.5);
  EXPECT_EQ(soldiers(), 3);  // its own and two of the eight; the others are lost
  wait(1);
  EXPECT_EQ(soldiers(), 4);
}

TEST_F(Rules, soldiersWhoMeetFight) {
  begin(R"([{"id": 1, "pos": "10,13", "road": "2", "type": 1, "belong": 1, "def": 5},
            {"id": 2, "pos": "16,13", "road": "1", "type": 1, "belong": 2, "def": 5}])");
  link(1, 2), link(2, 1);
  // The buildings are 372 points apart and soldiers go 100 a second. The first pair leaves after
  // one second and meets 1.86 seconds later, at 2.86; the second pair would meet at 3.86.
  wait(3.2);  // one of strength 2 and one of 3 have met in the middle
  EXPECT_EQ(std::ranges::count(events, Event::fight), 1);
  EXPECT_EQ(std::ranges::count(events, Event::fell), 1);
  std::vector<int64_t> left;
  for (const auto& troop : game->getTroops())
    if (troop->camp == CAMP_ENEMY)
      for (const UnitCtrl& unit : troop->units()) left.push_back(unit.hp);
  // The first enemy had 3 and lost 2 in the fight; the two sent after it are unhurt.
  EXPECT_EQ(left, (std::vector<int64_t>{1, 3, 3}));
  EXPECT_EQ(at(1).getUnitCount(), 5);
}

TEST_F(Rules, aStrikeNeverCaptures) {
  begin();
  // The last argument marks a strike: it empties the building at most and leaves its camp alone. A
  // single soldier without that mark then captures the empty building.
  at(12).onUnitsArrive(at(11), nullptr, 50, true);
  EXPECT_EQ(at(12).getUnitCount(), 0);
  EXPECT_EQ(at(12).getCamp(), CAMP_NEUTRAL);
  at(12).onUnitsArrive(at(11), nullptr, 1);
  EXPECT_EQ(at(12).getCamp(), CAMP_PLAYER);
}

TEST_F(Rules, towersShootSoldiersFirstAndThenTheNearestBuilding) {
  begin(R"([{"id": 1, "pos": "10,13", "road": "2", "type": 1, "belong": 1, "def": 5},
            {"id": 2, "pos": "16,13", "road": "1", "type": 1, "belong": 4, "def": 9},
            {"id": 3, "pos": "14,14", "road": "", "type": 3, "belong": 2, "def": 5},
            {"id": 4, "pos": "20,20", "road": "", "type": 1, "belong": 2, "def": 5}])");
  wait(1.9);
  // Nobody's building does not grow, so the one soldier missing from nine was shot by the tower.
  EXPECT_EQ(at(2).getUnitCount(), 8);
  link(1, 2);
  wait(6);
  EXPECT_GT(std::ranges::count(events, Event::fell), 2);
  // Soldiers sent in the meantime fall on the way, so the building is still not taken after six
  // seconds.
  EXPECT_EQ(at(2).getCamp(), CAMP_NEUTRAL);
  EXPECT_EQ(at(3).getArrowCtrl()->range(), 200);
}

TEST_F(Rules, theLastBuildingDecides) {
  begin();
  // The enemy has no other building, so the battle is decided within this call, without an update.
  at(13).onUnitsArrive(at(11), nullptr, 50);
  EXPECT_EQ(game->getState(), GAME_STATE::VICTORY);
  at(11).onUnitsArrive(at(12), nullptr, 50);  // too late to change it
  at(13).onUnitsArrive(at(12), nullptr, 50);
  EXPECT_EQ(game->getState(), GAME_STATE::VICTORY);

  begin();
  wait(2);
  game->setState(GAME_STATE::PAUSE);
  wait(5);
  game->setState(GAME_STATE::PLAY);
  at(11).onUnitsArrive(at(13), nullptr, 50);
  EXPECT_EQ(game->getState(), GAME_STATE::FAIL);
  // The five seconds of the pause do not count, only the two played before it.
  EXPECT_NEAR(game->getGameTime(), 2, 0.1);
}

TEST_F(Rules, theRecordMakesOpponentsQuickerOrSlower) {
  Record record;
  std::vector<Record> all;
  // The first win leaves the difficulty at 0, each further one in a row adds 1, and it stops at 4.
  // A defeat ends the row and takes 1 off, down to -15.
  for (int i = 0; i < 6; ++i) all.push_back(record = recordAfter(record, true));
  EXPECT_EQ(all, (std::vector<Record>{{1, 0}, {2, 1}, {3, 2}, {4, 3}, {5, 4}, {6, 4}}));
  EXPECT_EQ(recordAfter(record, false), (Record{0, 3}));
  EXPECT_EQ(recordAfter({0, -15}, false), (Record{0, -15}));

  for (const auto& [difficulty, first] : {std::pair{4, 9}, {0, 11}, {-15, 18}}) {
    begin(row, {.map_id = 1, .difficulty = difficulty});
    // The first line must come within 0.6 seconds of the given time: for difficulty 4 there is
    // none at 8.4 seconds and one at 9.6.
    wait(first - 0.6);
    EXPECT_TRUE(at(13).getLines().empty()) << difficulty;
    wait(1.2);
    EXPECT_TRUE(at(13).hasLineTo(at(12))) << difficulty;
  }
}

TEST_F(Rules, opponentsHelpTheWeakThenAttackThenPassOn) {
  // 1 - 2 - 3 - 4 in a row, and the player behind 4.
  const auto positions = [](int64_t two, int64_t three) {
    return fmt::format(R"([{{"id": 1, "pos": "8,13", "road": "2", "type": 1, "belong": 2, "def": 20}},
        {{"id": 2, "pos": "11,13", "road": "1|3", "type": 1, "belong": 2, "def": {}}},
        {{"id": 3, "pos": "14,13", "road": "2|4", "type": 1, "belong": 2, "def": {}}},
        {{"id": 4, "pos": "17,13", "road": "3", "type": 1, "belong": 1, "def": 5}}])",
                       two, three);
  };
  // Lets one building decide at once, without waiting for the opponent's turn to come round in the
  // game.
  const auto think = [this](int64_t id) { AIMgr(*game, 0).think(at(id)); };
  begin(positions(20, 20));
  think(1);
  EXPECT_TRUE(at(1).hasLineTo(at(2)));  // on its way to the front
  think(3);
  EXPECT_TRUE(at(3).hasLineTo(at(4)));

  begin(positions(20, 5));
  think(2);
  EXPECT_TRUE(at(2).hasLineTo(at(3)));
  // Help sent back to 2 would turn the friendly line round and undo what 2 has just decided. A
  // second thought must not do so either.
  think(3), think(3);
  EXPECT_FALSE(at(3).hasLineTo(at(2)));  // whoever sends help gets none back

  begin(R"([{"id": 1, "pos": "8,13", "road": "2", "type": 1, "belong": 2, "def": 5},
            {"id": 2, "pos": "11,13", "road": "1", "type": 1, "belong": 2, "def": 20},
            {"id": 3, "pos": "17,13", "road": "", "type": 1, "belong": 1, "def": 5}])");
  think(1);
  EXPECT_TRUE(at(1).getLines().empty());  // 2 is full, and leads nowhere
}

TEST_F(Rules, skillsMarchAlongOwnRoads) {
  begin(row, {.map_id = 1, .skill_id = 7});
  SkillCtrl& skill = game->getSkillCtrl();
  EXPECT_EQ(skill.beginAim(), "skillWithoutPower"_text);
  // The skill gains one power a second up to its maximum of 3. `beginAim` answers with the text id
  // of a refusal, or with an empty one when aiming has begun.
  wait(3.1);
  EXPECT_EQ(skill.getPower(), 3);
  EXPECT_EQ(skill.beginAim(), "");
  EXPECT_EQ(game->getState(), GAME_STATE::SKILL);
  EXPECT_EQ(skill.getSkillTargets(), (std::vector{&at(12)}));  // the way to 13 leads through nobody's land
  const int64_t before = at(11).getUnitCount();
  wait(5);
  EXPECT_EQ(at(11).getUnitCount(), before);  // the battle stands still
  EXPECT_EQ(skill.endAim(&at(12)), "");
  EXPECT_EQ(skill.getPower(), 0);
  wait(0.5);
  // The skill's `num` of 4 puts 12 soldiers on the road here; in the next test a `num` of 2 gives
  // 6 arrows.
  EXPECT_EQ(soldiers(), 12);
  EXPECT_TRUE(at(11).getLineTo(at(12))->isSkillLine);
  wait(2.5);
  EXPECT_EQ(at(12).getCamp(), CAMP_PLAYER);
  EXPECT_GE(at(12).getUnitCount(), 10);  // two soldiers took it, ten keep it
  EXPECT_TRUE(at(11).getLines().empty());
  // The player still owns 12, so the battle goes on, but the skill starts from 11 and is refused
  // once that is lost.
  at(11).onUnitsArrive(at(13), nullptr, 99);
  EXPECT_EQ(skill.beginAim(), "mainBuildingLost"_text);
}

TEST_F(Rules, arrowsRainAnywhereButTakeNothing) {
  begin(row, {.map_id = 1, .skill_id = 8});
  wait(3.1);
  SkillCtrl& skill = game->getSkillCtrl();
  skill.beginAim();
  // Both foreign buildings can be aimed at, 13 too, which the marching skill cannot reach.
  EXPECT_EQ(skill.getSkillTargets().size(), 2);
  skill.endAim(&at(13));
  EXPECT_EQ(game->getBullets().size(), 6);
  const int64_t before = at(13).getUnitCount();
  // The pause also keeps building 13 from growing, so the difference of 6 is the arrows' work
  // alone, one soldier each.
  game->setState(GAME_STATE::PAUSE);  // they fly on
  wait(2);
  EXPECT_EQ(at(13).getUnitCount(), before - 6);
}

TEST_F(Rules, theSkillLessonComesOnlyWhereItCanBeDone) {
  for (const bool reaches : {true, false}) {
    const std::string positions = fmt::format(
        R"([{{"id": 301, "pos": "8,13", "road": "{}", "type": 1, "belong": 1, "def": 9}},
            {{"id": 302, "pos": "8,18", "road": "305", "type": 2, "belong": 1, "def": 9}},
            {{"id": 305, "pos": "13,13", "road": "301", "type": 1, "belong": 2, "def": 9}}])",
        reaches ? "305" : "");
    // Made without `begin`, because the lesson needs a map with the id 3.
    game = std::make_unique<GameMgr>(tables(positions, R"("id": 3)"),
                                     GameMgr::Start{.map_id = 3, .skill_id = 7});
    game->startGame();
    SkillCtrl& skill = game->getSkillCtrl();
    EXPECT_TRUE(skill.isSkillGuide());
    // This link sets off the lesson, but only if building 301, from which the skill starts, has a
    // road to 305. No time passes before aiming, so the lesson does not wait for power to gather.
    link(302, 305);
    EXPECT_EQ(skill.isSkillGuideShown(), reaches);
    EXPECT_EQ(game->getState(), reaches ? GAME_STATE::SKILL : GAME_STATE::PLAY);
    if (!reaches) continue;
    skill.beginAim();
    skill.endAim(nullptr);  // missed: the lesson waits
    EXPECT_EQ(game->getState(), GAME_STATE::SKILL);
    skill.beginAim();
    skill.endAim(skill.getSkillTargets().front());
    EXPECT_EQ(game->getState(), GAME_STATE::PLAY);
    EXPECT_FALSE(skill.isSkillGuide());
  }
}

TEST_F(Rules, theFirstLessonFollowsThePlayer) {
  EngineStage stage;
  // The tables loaded here are the game's own, not the small ones above, so the building ids and
  // waiting times depend on that data.
  game = std::make_unique<GameMgr>(std::make_shared<const Tables>(Tables::load()),
                                   GameMgr::Start{.map_id = guide_map_id});
  game->startGame();
  const GuideMgr& guide = *game->getGuideMgr();
  EXPECT_EQ(game->getBuildings().size(), 2u);
  link(1, 3);
  EXPECT_EQ(guide.getStep(), GuideMgr::STEP2);
  EXPECT_FALSE(guide.getFinger());
  wait(4.5);  // three are on the road
  // Cutting the line takes the lesson a step back, but soldiers already sent march on. Their
  // capture has to move it forward from STEP1 without a new link.
  at(1).removeLine(*at(1).getLineTo(at(3)));
  EXPECT_EQ(guide.getStep(), GuideMgr::STEP1);
  wait(8);  // they take it all the same: there is nothing left to cut
  EXPECT_EQ(guide.getStep(), GuideMgr::STEP5);
  EXPECT_TRUE(at(2).hasLineTo(at(4)));
  EXPECT_TRUE(at(4).hasLineTo(at(2)));
  link(2, 1);
  EXPECT_FALSE(at(4).hasLineTo(at(2)));  // the enemy's line goes with the player's
  wait(12);
  EXPECT_EQ(guide.getStep(), GuideMgr::STEP8);
  link(2, 4);
  wait(30);
  EXPECT_TRUE(guide.getFinger()) << "the two are equally strong";
  // One building's soldiers are only balanced by the enemy's, so the finger stays until this
  // second line joins the attack.
  link(1, 4);
  EXPECT_EQ(guide.getStep(), GuideMgr::STEP9);
  wait(30);
  EXPECT_EQ(game->getState(), GAME_STATE::VICTORY);
  EXPECT_EQ(guide.getText(), "");
}

TEST(lines, meetWhereTheyTouch) {
  const auto meet = [](Vec2 a, Vec2 b, Vec2 c, Vec2 d) { return segmentsIntersect(a, b, c, d); };
  EXPECT_TRUE(meet({0, 0}, {10, 10}, {0, 10}, {10, 0}));
  // A shared end point counts as meeting.
  EXPECT_TRUE(meet({0, 0}, {10, 0}, {10, 0}, {20, 5}));
  EXPECT_FALSE(meet({0, 0}, {10, 0}, {0, 1}, {10, 1}));
  // These two are parallel although the boxes around them overlap, so comparing the boxes alone
  // would give the wrong answer.
  EXPECT_FALSE(meet({0, 0}, {10, 10}, {6, 0}, {10, 4}));
}

TEST(tables, sayWhatIsWrongBeforeTheBattle) {
  struct Case {
    const char *positions, *message;
  };
  for (const Case& c :
       {Case{R"([{"id": 1, "pos": "1,1", "road": "9", "type": 1}])", "Unknown linegame_pos, id = `9`"},
        Case{R"([{"id": 1, "pos": "1,1", "road": "1", "type": 1}])", "conflict building road, pos: (1,1)"},
        Case{R"([{"id": 1, "pos": "1,1", "type": 6}])", "unknown cfg for id `6`"}})
    try {
      // The constructor has to refuse the data, before `startGame` is called. The cases are a road
      // to an unknown building, a road to the building itself and an unknown building type.
      GameMgr(tables(c.positions), {.map_id = 1});
      ADD_FAILURE() << c.message;
    } catch (const std::runtime_error& problem) {
      EXPECT_STREQ(problem.what(), c.message);
    }
  // The tables hold only map 1.
  EXPECT_THROW(GameMgr(tables(row), {.map_id = 2}), std::runtime_error);
  EXPECT_THROW(GameMgr(tables(row, R"("id": 10000)"), {.map_id = guide_map_id}), std::runtime_error);
  EXPECT_THROW(Tables{Value()}, std::runtime_error);
}

}  // namespace
}  // namespace LineGame
