/*
 * Feeds the panel of each running activity with content made by a signed-in Lord: intact, damaged,
 * overfull or empty. The first test damages views and taps at random, the second compares all
 * visible texts before and after an update without news, and the third takes pictures in two
 * languages and two heights. Each view comes from running.make and needs its activityId set before
 * it is sent.
 */
#include <fmt/format.h>

#include <set>

#include "activity/ActivityPanel.h"
#include "practice/Activity.h"
#include "tests/activity/ActivityTest.h"
#include "tests/broken.h"
#include "tests/otherAnswers.h"

TEST_F(ActivityTest, panelsBearWhateverIsSent) {
  // The fixed seed repeats the same damage and the same taps in every run, so a failure can be
  // reproduced.
  std::mt19937 random(3);
  World world(1);
  Lord lord(world, "tester", 1);
  lord.signIn();
  openActivities(1);
  for (const RunningActivity& running : runningActivities()) {
    SCOPED_TRACE(running.id);
    const Value view = running.make(lord, running)->view();
    stage.skip(31);  // nobody answers what the last taps have asked for
    // Drops what the previous activity left behind, so that the check in round 0 concerns this one
    // alone.
    stage.takeProblems();
    for (int i = 0; i < 12; ++i)
      for (const MsgType type : {MsgType::ACTIVITY_INIT_VIEW, MsgType::ACTIVITY_UPDATE_DETAIL}) {
        // Round 0 sends the view intact under both message types; the eleven later rounds send
        // damaged ones.
        Value content = i ? broken(view, random) : view.copy();
        // Damage can replace the outermost table itself, and then there is nothing to put an
        // activityId into.
        if (content.kind() != Value::Kind::table) continue;
        content.set("activityId", running.id);
        gameConn().receive({type, content});
        stage.wait(0.05);
        // Hits x from 420 to 1219 and y from 60 to 639. Braces evaluate from left to right, so x
        // takes its random number before y.
        stage.tap({double(420 + random() % 800), double(60 + random() % 580)});
        // The tap may have closed the window, and the next message needs it open.
        if (!stage.shows("promotionView")) openActivities(1);
        const auto problems = stage.takeProblems();  // broken ones may ask for pictures that nobody has
        if (i == 0) {
          EXPECT_EQ(problems, std::vector<std::string>());
        }
      }
  }
}

/// All that can be read there, with the widgets that are hidden or grey.
static void read(const Node& node, std::multiset<std::string>& all) {
  // A hidden node is left out with all its children, so a widget that appears or vanishes changes
  // the set.
  if (!node.visible()) return;
  all.insert(node.name() + (node.enabled() ? " " : " off ") + node.shownText());
  for (const auto& child : node.children()) read(*child, all);
}

TEST_F(ActivityTest, anUpdateThatTellsNothingChangesNothing) {
  World world(1);
  Lord lord(world, "tester", 1);
  lord.signIn();
  openActivities(1);
  for (const RunningActivity& running : runningActivities()) {
    SCOPED_TRACE(running.id);
    Value view = running.make(lord, running)->view();
    view.set("activityId", running.id);
    gameConn().receive({MsgType::ACTIVITY_INIT_VIEW, view});
    stage.wait(0.5);
    std::multiset<std::string> before, after;
    // Both looks report the same error first, so whatever that changes on screen is in both sets
    // and cannot pass for an effect of the update.
    const auto look = [this](std::multiset<std::string>& all) {
      gameConn().report(NET_EVT_ERROR);  // nobody answers what the panel asks for
      read(*stage.find("Panel_right"), all);
    };
    look(before);
    update(running.id);
    look(after);
    EXPECT_EQ(before, after);
  }
}

TEST(activityPanels, haveRoomForWhateverIsWon) {
  for (const double height : {590, 960})
    for (const std::string language : {"en", "cn"}) {
      // Language and height are given when a Stage is built, so each combination gets its own,
      // with a new world and lord.
      Stage stage({.language = language}, height);
      answerWithPayments();
      World world(1);
      Lord lord(world, "tester", 1);
      lord.signIn();
      openActivities(1);
      for (const RunningActivity& running : runningActivities()) {
        const Value view = running.make(lord, running)->view();
        for (const auto& [what, content] : {std::pair{"full", overfull(view)}, {"empty", Value::table()}}) {
          Value sent = content.kind() == Value::Kind::table ? content : Value::table();
          sent.set("activityId", running.id);
          gameConn().receive({MsgType::ACTIVITY_INIT_VIEW, sent});
          stage.wait(0.5);
          gameConn().report(NET_EVT_ERROR);  // nobody answers what the panel has asked for
          // The name holds every loop variable, as in "activity 34 full en 590", so no picture
          // overwrites another.
          stage.shot(fmt::format("activity {} {} {} {:.0f}", running.id, what, language, height));
        }
      }
    }
}
