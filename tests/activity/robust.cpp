#include "activity/ActivityPanel.h"
#include "practice/Activity.h"
#include "tests/activity/ActivityTest.h"
#include "tests/broken.h"

TEST_F(ActivityTest, panelsBearWhateverIsSent) {
  std::mt19937 random(3);
  World world(1);
  Lord lord(world, "tester", 1);
  lord.signIn();
  openActivities(1);
  for (const RunningActivity& running : runningActivities()) {
    SCOPED_TRACE(running.id);
    const Value view = running.make(lord, running)->view();
    for (int i = 0; i < 12; ++i)
      for (const MsgType type : {MsgType::ACTIVITY_INIT_VIEW, MsgType::ACTIVITY_UPDATE_DETAIL}) {
        Value content = i ? broken(view, random) : view.copy();
        if (content.kind() != Value::Kind::table) continue;
        content.set("activityId", running.id);
        gameConn().receive({type, content});
        stage.wait(0.05);
        stage.tap({double(420 + random() % 800), double(60 + random() % 580)});
        if (!stage.shows("promotionView")) openActivities(1);
        const auto problems = stage.takeProblems();  // broken ones may ask for pictures that nobody has
        if (i == 0) {
          EXPECT_EQ(problems, std::vector<std::string>());
        }
      }
  }
}
