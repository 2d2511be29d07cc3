/*
 * Lets an alliance call a dragon, go to where it is, and collect rewards for damage and attacks.
 * While the event is closed, refresh() shows a preview; otherwise it fills both tabs through
 * showRewards() and showCall(). The join button sends the call as a claim, and update() looks
 * through incoming data for a call that failed. All of them read the same content, so what is
 * shown follows the last state from the server.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/RewardLadder.h"
#include "activity/contests/rankings.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "engine/ui/Button.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "tables/gameConstants.h"

namespace {

/// The alliance calls a dragon and fights it; what each has done there is rewarded.
class killDragonCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  enum Tab { rewards, calling };
  void init() override;
  void refresh() override;
  void update(const Value& c) override;
  void showRewards();
  void showCall();

  RewardLadder ladder_{*this};
  TabBar tabs_{*this,
               {"Button_kill_dragon", "Button_call_dragon"},
               [](int) {},
               {.pages = {"killDragonPanel", "callDragonPanel"}}};
};

void killDragonCell::init() {
  tabs_.select(rewards);
  // A claim without an index is the call; those of the ladder carry the index of their row.
  onClick("joinBtn", [this] { send(claim(), "joinBtn"); });
  onClick("gotoFightBtn", [this] {
    // Copied before anything is closed, so that the way there no longer depends on this panel's
    // content.
    const Tile tile{content()["x"].toInt(), content()["y"].toInt()};
    // Asked before closing, so the player keeps the panel if he can't go to the map.
    if (!canEnterWorldMap()) return;
    closeActivities();
    gotoTile(tile);
  });
}

void killDragonCell::update(const Value& c) {
  constexpr int64_t call = 0, failed = 0;
  // The fallback of -1 matters: 0 is a real value in both fields, and data without them must not
  // be taken for a failed call.
  if (c["defid"].toInt(-1) == call && c["rst"].toInt(-1) == failed) showTip("dragonDidNotHear"_text);
}

void killDragonCell::refresh() {
  const bool isOpen = content()["open"].toInt() == 1;
  showTimeLeft(until("countdown"), isOpen ? "endsIn"_text : "beginsIn"_text);
  widget("tabs").setVisible(isOpen);
  widget("gift").setVisible(!isOpen);
  widget("steps").setVisible(isOpen);
  if (!isOpen) {
    tabs_.select(rewards);  // nobody calls it now
    return showPreview(*this, "coming", content()["view"]);
  }
  showRewards();
  showCall();
}

void killDragonCell::showRewards() {
  std::vector<RewardStep> steps;
  for (const Value& row : sortedBy("index", content()["list"])) {
    // Rows of type 2 count attacks and compare with score2; the others count damage and compare
    // with score.
    const bool isSecond = row["type"].toInt() == 2;
    steps.push_back({.title = isSecond ? "timesAttacked"_text : "damageDone"_text,
                     .state = claimState(row["status"]),
                     .items = row["item"],
                     .claim = claim(row["index"]),
                     .have = content()[isSecond ? "score2" : "score"].toInt(),
                     .need = row["need"].toInt()});
  }
  ladder_.show(std::move(steps));
}

void killDragonCell::showCall() {
  const Value& c = content();
  // Two limits apply at once: what the alliance has left of its fixed number, and what the player
  // has left of his own. With 5 allowed and 3 called, the alliance has 2 left; if the player has
  // used up his own calls, he still can't call.
  const int64_t left = cfgStore().constant(DRAGON_CALLS).toInt() - c["familyBossNum"].toInt(),
                ownLeft = c["max"].toInt() - c["curNum"].toInt();
  const int64_t alive = c["alive"].toInt();
  const bool mayCall = ownLeft > 0 && left > 0;
  setText("Node_CallMax", mayCall ? formatText("callsAndDragons"_text, ownLeft, alive)
                                  : formatText("noCallsLeft"_text, alive));
  setText("Node_CallAlliance", formatText("callsOfAlliance"_text, left));
  // Without calls left the button stays in use under another title, and its press sends the same
  // claim.
  widget<Button>("joinBtn").setTitle(mayCall ? "callDragon"_text : "callForHelp"_text);
  showPreview(*this, "ListView_1", c["view"]);

  auto& state = widget<Text>("tipsTxt");
  const std::string level = formatText("dragonOfLevel"_text, c["lv"]);
  const Deadline called = until("callTime");
  // The dragon is still on its way: the text counts down and then changes to its level without a
  // refresh. The level is captured by value, as the local string is gone by then.
  if (c["call"].toInt() == 0 && called.left() > 0) {
    countDown(
        state, called,
        {.text = [](double seconds) { return formatText("itArrivesIn"_text, me::formatTimeLeft(seconds)); },
         .onEnd = own([&state, level] { state.setText(level); })});
  } else {
    // A countdown started by an earlier refresh would otherwise go on writing over the level.
    stopCountdown(state);
    state.setText(level);
  }
  // One coordinate above 0 is enough, since a tile on the edge may have a 0; both at 0 or absent
  // mean that there is no dragon to go to.
  const bool isThere = c["x"].toInt() > 0 || c["y"].toInt() > 0;
  widget("gotoFightBtn").setVisible(isThere);
  widget("dragon").setGrey(!isThere);
  widget("powerTxt").setVisible(!isThere);
  setText("powerTxt", formatText("calledSoFar"_text, c["zhbl"].toText("0")));
}

const Activities<killDragonCell> killDragon{ACTIVITY_ID_KILL_DRAGON, ACTIVITY_ID_KILL_DRAGON_2};

}  // namespace
