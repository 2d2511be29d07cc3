// What is done brings what its window shows.
#include "activity/activity.h"
#include "model/constants.h"
#include "rank/rank.h"
#include "task/task.h"
#include "tests/shell/promises/PromiseTest.h"

namespace {

class Rewards : public PromiseTest {
 protected:
  /// Goods side by side, of which the player reads the numbers.
  Deal shown(const std::string& row, const Value& pairs) {
    Deal goods;
    for (int at = 0; const Value& pair : pairs.items())
      goods.goods[pair[0].toInt()] += number(fmt::format("{}/ItemCell[{}]/label_num", row, at++));
    return goods;
  }
  static const Value& named(std::string_view kind, const std::string& name) {
    for (const Value& one : ::rows(kind).items())
      if (one["name"].toText() == name) return one;
    static const Value none;
    return none;
  }
};

}  // namespace

TEST_F(Rewards, ofTasks) {
  lord.did({Deed::helped, 0, 5});
  lord.did({Deed::beaten, 1});
  openTasks();
  play();
  tap("Button_tab_daily");
  for (int i = 0; i < 2; ++i) {
    const std::string task = text("task_Title_label");
    expect(task, shown("Node_Goods", named("task_list", task)["awardProps"]),
           [&] { tap("Button_get_goods"); });
  }
}

TEST_F(Rewards, ofAchievements) {
  sendCommand({MsgType::MSG_ACHIEVENMENT_INIT, Value::table()});
  openAchievements();
  play();
  for (int i = 0; i < 3; ++i) {
    const std::string achievement = text("achievement[0]/Text_title");
    expect(achievement,
           shown("achievement[0]/Node_rewards",
                 parsePairs(named("achievement", achievement)["awards"].toText())),
           [&] { tap("achievement[0]/Button_get"); });
    Stage::tap(Vec2{640, 40});  // what he has got is shown
    play();
  }
}
