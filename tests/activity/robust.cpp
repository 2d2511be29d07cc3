#include <random>

#include "activity/ActivityPanel.h"
#include "practice/Activity.h"
#include "tests/activity/ActivityTest.h"

namespace {

/// A copy in which some things are missing or of the wrong kind.
Value broken(const Value& value, std::mt19937& random) {
  static const Value wrong[] = {{},          true,        -1, INT64_MAX,     INT64_MIN,     -1e300,
                                "tid90001@", "9001:5,:,", "", Value::list(), Value::table()};
  if (random() % 12 == 0) return wrong[random() % std::size(wrong)];
  Value copy = value.copy();
  if (value.kind() == Value::Kind::table)
    for (const auto& [key, field] : value.fields()) copy.set(key, broken(field, random));
  if (value.kind() == Value::Kind::list)
    for (size_t i = 0; i < value.size(); ++i) copy.set(i, broken(value[i], random));
  return copy;
}

}  // namespace

TEST_F(ActivityTest, panelsBearWhateverIsSent) {
  std::mt19937 random(3);
  Lord lord("tester", 1, 1);
  openActivities(1);
  for (const RunningActivity& running : runningActivities()) {
    SCOPED_TRACE(running.id);
    const Value view = running.make(lord, running.id)->view();
    for (int i = 0; i < 12; ++i)
      for (const MsgType type : {MsgType::ACTIVITY_INIT_VIEW, MsgType::ACTIVITY_UPDATE_DETAIL}) {
        Value content = i ? broken(view, random) : view.copy();
        if (content.kind() != Value::Kind::table) continue;
        content.set("activityId", running.id);
        gameConn.receive({type, content});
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
