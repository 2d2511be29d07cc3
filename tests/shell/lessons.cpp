// Whoever does as the hand says comes to the end of each lesson, whatever happens to him at its steps.
#include "common/AtStart.h"
#include "common/notices/guideView.h"
#include "model/PlayerData.h"
#include "model/guide.h"
#include "shell/sceneChanges.h"
#include "shell/shell.h"
#include "tests/shell/Player.h"

namespace {

using namespace guideHelper;

enum Mishap { nothing, tapsTwice, linkBreaks, answerIsLost };
// Indexed by Mishap, so both lists must keep the same order.
constexpr const char* names[] = {"nothing", "tapsTwice", "linkBreaks", "answerIsLost"};

class Lessons : public testing::TestWithParam<Mishap> {
 protected:
  Lessons() {
    setServerNow(1'700'000'000'000);
    lord.hear({MsgType::AUTH_SELECT_COUNTRY, Value::table({{"id", 1}})});
    lord.signIn();
  }
  void signIn() {
    player_.reset();
    player_.emplace(lord);
    AtStart::run();
    answerSceneChanges();
    openLoading();
    // Gives the city 30 seconds to appear. It goes on even if the city doesn't, and the test then
    // fails at its own checks.
    for (int i = 0; i < 300 && !player_->shows("mainCity"); ++i) wait(0.1);
    wait(2);
  }
  /// The server's time passes, too.
  void wait(double seconds) {
    for (int i = 0; i < int(seconds * 10); ++i) {
      // The server's clock follows the client's but never runs backwards. The world acts before
      // the player looks, so he sees its answers in the same step.
      setServerNow(std::max(serverNow(), me::nowMs()));
      world.poll();
      player_->look(0.1);
    }
  }
  /// Where he stands still; nothing if he came to the end.
  std::string follow() {
    constexpr int patience = 100;
    std::set<int64_t> known;
    // Only a step he has not seen before renews his patience, so going round between known steps
    // ends as standing still, too. Each step has its mishap once, before he obeys; after that he
    // may try again once a second.
    for (int tries = 0; runs(); ++tries) {
      const bool isNew = known.insert(getGuideIndex()).second;
      if (isNew) tries = 0;
      if (tries > patience) return "he stands still at " + std::to_string(getGuideIndex());
      wait(1);
      if (isNew) suffer();
      doAsShown();
    }
    return "";
  }

  void doAsShown() {
    // What he does by himself.
    for (const char* known : {"battleTipsLayer/close", "mailFightInfor/Button_cancel", "onceADayBox/btn_ok",
                              "expedLayer/Button_Battle"})
      if (Hand().whyNot(known).empty()) return player_->tap(known);
    const guideView* view = guideView::current();
    if (!view) return;
    // Without a target any place will do, so he taps a fixed point of the screen.
    const Node* target = view->target();
    player_->EngineStage::tap(target ? target->toScreen({target->size().width / 2, target->size().height / 2})
                                     : Vec2{640, 300});
  }
  World world{1};
  Lord lord{world, "newcomer", 7};
  std::optional<Player> player_;

 private:
  void suffer() {
    switch (GetParam()) {
      case nothing:
        return;
      case tapsTwice:
        doAsShown();
        return wait(0.1);
      case linkBreaks:
        return player_->loseLink();
      // The tap goes out, but the link is gone before its answer can arrive. With linkBreaks
      // nothing was under way.
      case answerIsLost:
        doAsShown();
        return player_->loseLink();
    }
  }
};

TEST_P(Lessons, endForWhoeverFollowsTheHand) {
  signIn();
  ASSERT_TRUE(runs());
  EXPECT_EQ(follow(), "");
  EXPECT_EQ(lord.townCentre()["level"].toInt(), 2) << "he has been left alone too early";

  constexpr int64_t militia = 101, workers = 20, conquest = 3, reports = 19;
  lord.addSoldiers(militia, 200);
  for (const int64_t function : {workers, conquest, reports}) {
    wait(1);
    gameConn().receive({MsgType::OPEN_FUNTION, Value::table({{"id", function}})});
    wait(0.2);
    EXPECT_EQ(follow(), "") << "function " << function;
    // The lesson is over, but windows may still come up that he has to close.
    for (int i = 0; i < 5; ++i) wait(1), doAsShown();
    wait(200);  // his army has come home
    winMgr::removeAllWindows();
  }
  // follow() also returns nothing if a lesson stops halfway, so only the deed proves that he was
  // led to the end.
  EXPECT_TRUE(lord.deeds.contains(Deed::conquered)) << "a lesson has given up";
}

INSTANTIATE_TEST_SUITE_P(Mishaps, Lessons, testing::Values(nothing, tapsTwice, linkBreaks, answerIsLost),
                         [](const auto& info) { return std::string(names[info.param]); });

}  // namespace
