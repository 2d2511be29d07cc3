// A restless player, and a server whose answers are broken now and then.
#include "kingdom/cross/cross.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/state/alliance.h"
#include "practice/Lord.h"
#include "practice/World.h"
#include "protocol/codes.h"
#include "tests/Stage.h"
#include "tests/broken.h"

// The test has no expectation of its own: it passes when 12,000 steps go by without a crash. The
// fixed seed draws the same numbers in each run, so a failure can be repeated.
TEST(kingdomWindows, surviveWhateverIsTappedAndSaid) {
  Stage stage;
  std::mt19937 random(7);
  // Gives 0 to n - 1, so n must not be 0.
  const auto upTo = [&](size_t n) { return size_t(random() % n); };
  World world(1);
  Lord lord(world, "tester", 42);
  std::vector<Message> answers;
  lord.link = [&](const Message& message) { answers.push_back(message); };
  change(user()).uid = 42;
  change(allianceState()).familyUid = 9;
  change(user()).officeDegree = true;

  constexpr void (*doors[])() = {openCrossBattle,
                                 openCrossContests,
                                 openFlagRewards,
                                 openQuickTreatment,
                                 openFightRecords,
                                 openCrossScores,
                                 [] {
                                   openKingMark({48, 41});
                                 },
                                 [] { openFlagGroups(4); },
                                 [] { openCrossRewards(ofCountries, 1); }};
  for (int step = 0; step < 12'000; ++step) {
    if (upTo(200) == 0) winMgr::removeAllWindows();
    // About one step in 40 opens a window: half of these times the kingdom, otherwise one of the
    // nine doors.
    if (upTo(40) == 0) upTo(2) ? openKingdom() : doors[upTo(std::size(doors))]();
    stage.tap(Vec2{double(60 + upTo(1140)), double(50 + upTo(590))});
    // The exchange empties the list first, so orders that come up during the loop wait for the
    // next step. An order that the lord does not know gets an empty answer of its own type.
    for (const Message& order : std::exchange(stage.sent, {}))
      if (!lord.hear(order) && order.t != MsgType::ACTIVITY_CROSS_APPLY_AUTH) answers.push_back({order.t});
    // About one answer in three arrives broken.
    for (const Message& answer : std::exchange(answers, {}))
      gameConn().receive({answer.t, upTo(3) == 0 ? broken(answer.c, random) : answer.c});
    stage.wait(upTo(10) == 0 ? 1 : 0.05);
  }
  stage.takeProblems();  // pictures and texts that nobody has
}
