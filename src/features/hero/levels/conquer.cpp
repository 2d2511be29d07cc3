/*
 * Draws the board of the trials and plays each fight out before its result counts. A result enters
 * through march, which keeps it in result_ while the lord walks; fight then shows smoke and a
 * word, and finishFight moves the result into run_ and redraws. As long as result_ is filled, new
 * runs, taps on the next level and sweeps are held back, so the stages do not give the outcome
 * away. The rows follow from run_ and the stage table, and are moved rather than rebuilt when the
 * view shifts by one level.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/blocks/rewards.h"
#include "common/effects/effectAni.h"
#include "common/effects/mAnimation.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "hero/levels/windows.h"
#include "items/items.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/effects.h"
#include "model/records/buildings.h"
#include "model/records/mail.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// Where a stage stands: levels go up to the right, the three stages of one down to the right.
constexpr int64_t shown = 5;  // levels
constexpr Vec2 nextLevel{120, 64}, nextStage{120, -64}, firstStage{214, 262};

/// The board of the trials. The player's lord walks from stage to stage, and the levels come down to him.
class conquer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  static void dropPrepared();
  void setRun(const Value& c);

  // ---- the levels in view
  void showLevels();
  void fillLevel(Node& row, int64_t level);
  void fillStage(Node& place, int64_t level, int64_t position);
  void tapStage(int64_t level, int64_t position);
  /// Beside the board for what is not on it.
  Vec2 placeOf(int64_t level, int64_t position) const {
    // With first_ at 3, position 2 of level 4 lies one step along each way: x is 214 + 120 + 120 =
    // 454 and y is 262 + 64 - 64 = 262. The clamp lets a level out of view stand at most one step
    // before the first row or after the last.
    return firstStage + nextLevel * double(std::clamp<int64_t>(level - first_, -1, shown)) +
           nextStage * double(std::clamp<int64_t>(position, 1, TrialStages::perLevel) - 1);
  }

  // ---- a fight
  void march(const Value& result);
  void fight(Vec2 place);
  void showOutcome(Vec2 place, bool won);
  void finishFight();

  void showValues();
  void sweep();

  TrialStages stages_;
  TrialRun run_;
  // Zero until the first showLevels, which therefore places its rows without a glide.
  int64_t first_ = 0;  // of the levels in view
  // The board owns the rows. An entry here may be dropped while its row is still fading out.
  std::map<int64_t, Weak<Node>> levels_;
  Value result_;  // until it has been played out
  // The stage tapped last. A lost fight sends the lord there.
  int64_t chosen_ = 1;
  Node &board_ = widget("board"), &path_ = widget("nodePathUI"), &home_ = widget("soldierAniNode");
  // Initialised from board_, so it has to be declared after it. Its order of 5000 lies above the
  // rows, at 1000 less their level, and below the smoke at 6000 and the word at 7000.
  mAnimation& lord_ = board_.add(std::make_unique<mAnimation>("lord"), 5000);
};

void conquer::init() {
  lord_.setVisible(false);
  closeOn({"close"});
  onClick("saodangBtn", [this] { sweep(); });
  onClick("reportBtn", [] { openMailOf(MAILHEROLEVEL); });
  onClick("vipBtn", [] { showAlert("vipSweepsWonLevels"_text); });
  onClick("powerBtn", openStaminaItems);
  if (buildingState().centerBuild)
    widget<Image>("icon").setPicture(getEraIcon(buildingState().centerBuild->getDef()));

  using enum MsgType;
  onMessage(MSG_HEROLEVEL_CONQUER_RESULT, [this](const Value& c) { march(c); });
  onMessage(MSG_HEROLEVEL_RESET, [this] {
    dropPrepared();
    showOkBox("newHeroQuestBegan"_text, own([this](bool) { close(); }));
  });
  shows(build::MSG_HEROLEVEL_CONQUER(), [this](const Value& c) { setRun(c); });
  shows([this] { showValues(); });
}

/// The next fight was meant for the run as it was: it may have another price now.
void conquer::dropPrepared() {
  for (std::string_view window : {"conquerConfirm", "expedLayer"}) winMgr::removeWindowByName(window);
}

void conquer::setRun(const Value& c) {
  // What a run brings during a fight is dropped here; finishFight takes run_ forward from the
  // result instead.
  if (result_) return;  // it is shown at the end of the battle
  run_ = TrialRun(c);
  showValues();
  showLevels();
}

void conquer::showValues() {
  constexpr int64_t sweepsFrom = 5;
  // Both are needed: a high enough level and time left on it. Otherwise the button that explains
  // this takes the place of the sweep.
  const bool sweeps = user().vip >= sweepsFrom && user().vipTime.left() > 0;
  widget("saodangBtn").setVisible(sweeps);
  widget("vipBtn").setVisible(!sweeps);
  setText("maxLevel", std::to_string(run_.highest));
  // During a fight the count from the pending result is shown already; without one, or if it has
  // no such field, the run's own count is.
  setText("reliveTimes", std::to_string(result_["revert"].toInt(run_.revives)));
  setText("powerTxt",
          fmt::format("{}/{}", me::formatThousands(user().currentPower), me::formatThousands(getMaxPower())));
}

// ---------------------------------------------------------------- the levels in view

/// Those that leave glide down and out, new ones come in at the top.
void conquer::showLevels() {
  constexpr double glide = 0.5;
  // From here on placeOf reckons with the new first level, while `before` keeps the old one for
  // the direction of the glide.
  const int64_t before = std::exchange(first_, run_.firstShown(stages_.levels()));
  const bool glides = before && std::abs(first_ - before) == 1;
  // If first_ goes from 3 to 4, this is (120, 64). The rows move by (-120, -64), and the new level
  // 8 starts at (814, 582) and glides to its place at (694, 518). For a step back the signs turn
  // round.
  const Vec2 way = nextLevel * double(glides ? first_ - before : 0);
  for (auto it = levels_.begin(); it != levels_.end();) {
    Weak<Node>& row = it->second;
    const bool stays = it->first >= first_ && it->first < first_ + shown;
    if (row && glides) row->run(Action::moveBy(glide, way * -1.0));
    // A row that glides out removes itself after the fade, since its entry in levels_ is erased
    // right below.
    if (row && !stays)
      glides ? row->run(Action::sequence({Action::fadeTo(glide, 0), Action::removeSelf()})) : row->remove();
    it = stays ? std::next(it) : levels_.erase(it);
  }
  for (int64_t level = first_; level < first_ + shown; level++) {
    // Creates an empty entry for a level that has just come into view, which the test below then
    // fills.
    Weak<Node>& row = levels_[level];
    if (!row) {
      row = board_.add(cloneOf("tile_panel"), 1000 - level);  // nearer ones cover those behind
      row->tag = level;
      row->setPosition(placeOf(level, 1) + way);
      if (glides) {
        row->setOpacity(0);
        row->run(Action::fadeTo(glide, 255));
        row->run(Action::moveBy(glide, way * -1.0));
      }
    }
    // Rows that stay are filled again too, because flags, camp and battle signs depend on run_.
    fillLevel(*row, level);
  }
}

void conquer::fillLevel(Node& row, int64_t level) {
  widgetBelow<Text>(row, "levelTxt").setText(double(level));
  for (int64_t position = 1; position <= TrialStages::perLevel; position++) {
    Node& place = widgetBelow<Node>(row, fmt::format("stage{}", position));
    // Relative to the row, whose own position is that of its first stage. This has to agree with
    // placeOf, or the lord would walk past the stages.
    place.setPosition(nextStage * double(position - 1));
    fillStage(place, level, position);
  }
}

void conquer::fillStage(Node& place, int64_t level, int64_t position) {
  const Value& stage = stages_.at(level, position);
  const bool isNext = level == run_.level + 1;
  auto& slab = widgetBelow<Image>(place, fmt::format("tile{}", position));
  // A place without a stage gets tile3. A stage gets tile1 if its level has been passed and its
  // mark is 2, and tile2 in all other cases.
  slab.setPicture(!stage                                                    ? "herolevel_conquer_tile3.png"
                  : level <= run_.level && run_.marks(level, position) == 2 ? "herolevel_conquer_tile1.png"
                                                                            : "herolevel_conquer_tile2.png");
  const auto show = [&](const char* part, bool on) {
    // A place without a stage hides all these parts, whatever the condition says.
    widgetBelow<Node>(place, part).setVisible(stage && on);
  };
  show("battle", isNext);
  show("yingdi", level == run_.level && position == run_.position);
  show("flag", run_.marks(level, position) > 0);
  show("panel_box", stage["box"].toInt() == 1);

  Node& guards = widgetBelow<Node>(place, "soldierAni");
  // The same place is filled many times; without this the guards would pile up.
  guards.removeChildren();
  slab.setTouchable(bool(stage));
  if (!stage) return;
  slab.onClick(own([this, level, position] { tapStage(level, position); }));
  const std::string npc = stage["npc"].toText();
  // The part before the colon is the soldier's id: "107:2500" gives "107". Without a colon the
  // whole text is taken.
  const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, npc.substr(0, npc.find(':')));
  if (!soldier) return;
  auto& guard = guards.make<mAnimation>("bing_" + soldier["icon"].toText());
  guard.setSpeed(0.4);
  guard.playAction(ACTION_IDLE, DIR_DOWN_LEFT);
}

void conquer::tapStage(int64_t level, int64_t position) {
  // With run_.level at 4, taps on levels up to 4 do nothing, level 5 can be opened, and level 6
  // gives the hint to win the one before.
  if (level <= run_.level) return;
  if (level > run_.level + 1) return showTip("winLevelBeforeFirst"_text);
  if (result_) return showTip("lastBattleStillFought"_text);
  chosen_ = position;
  openTrialStage(stages_.at(level, position), run_);
}

// ---------------------------------------------------------------- a fight

/// The lord walks from his camp, or from home, to where he has fought.
void conquer::march(const Value& result) {
  dropPrepared();
  // Applied before `from` and `to` are reckoned, as both depend on the level that run_ has
  // reached.
  finishFight();  // of the one before
  // Also drops the call at the end of an unfinished walk, which would otherwise start a fight at
  // the old goal.
  lord_.stopActions();
  path_.removeChildren();
  result_ = result;
  const bool won = result["isWin"].toBool(true);
  constexpr double seconds = 2.5, step = 50;
  // At level 0 there is no camp yet, so the walk starts at home. The goal is on the next level:
  // after a win at the position that the result names, or 1 if it names none, and after a loss at
  // the stage tapped last.
  const Vec2 from = run_.level == 0 ? home_.position() : placeOf(run_.level, run_.position) + Vec2{-40, 5},
             to = placeOf(run_.level + 1, won ? result["currentPosi"].toInt(1) : chosen_), way = to - from;
  const double length = std::hypot(way.x, way.y);
  // Marks are set backwards from the goal: a way of 120 gets them at 70 and 20. A way of 50 or
  // less gets none, so there is no division by a length of zero.
  for (double at = length - step; at > 0; at -= step) {
    auto& mark = path_.make<Image>("waicheng_tubiao_xingjun.png");
    mark.setScale(0.5);
    mark.setPosition(from + way * (at / length));
  }
  lord_.setVisible(true);
  lord_.setPosition(from);
  lord_.playAction(ACTION_MOVE, mAnimation::calcDirection(from, to));
  lord_.run(Action::sequence({Action::moveTo(seconds, to), Action::call(own([this, to] {
                                lord_.setVisible(false);
                                path_.removeChildren();
                                fight(to);
                              }))}));
}

void conquer::fight(Vec2 place) {
  auto& smoke = board_.add(std::make_unique<AnimNode>("ui_anim_zhandouyanwu"), 6000);
  smoke.setPosition(place + Vec2{0, 20});
  smoke.play(0, false);
  smoke.onEnd(own([this, &smoke] {
    smoke.remove();
    finishFight();
  }));
  // `won` is read now and carried along, because result_ is empty once the smoke has ended, which
  // may be before the word appears.
  after(0.6, [this, place, won = result_["isWin"].toBool(true)] { showOutcome(place, won); });
}

/// A word rises or falls over the place.
void conquer::showOutcome(Vec2 place, bool won) {
  auto& word =
      board_.add(std::make_unique<Image>(won ? "texiao_zhi_shengli.png" : "texiao_zhi_shibai.png"), 7000);
  word.setScale(0.6);
  word.setPosition(place);
  // `first` and `last` are both heights relative to the place. A win rises to 50 in 0.3 s, rests
  // for 1.1 s and fades on its way to 80, 1.9 s in all; a loss sinks to -20 and then -25 within 1
  // s.
  const auto part = [&](double seconds, double rest, double first, double last) {
    return Action::sequence(
        {Action::moveTo(seconds, place + Vec2{0, first}), Action::delay(rest),
         Action::parallel({Action::moveTo(0.5, place + Vec2{0, last}), Action::fadeTo(0.5, 0)}),
         Action::removeSelf()});
  };
  word.run(won ? part(0.3, 1.1, 50, 80) : part(0.3, 0.2, -20, -25));
}

void conquer::finishFight() {
  // Lets march call this whether or not a fight is pending.
  if (!result_) return;
  // Emptied first, so that showValues reads the revives from run_ again and setRun accepts new
  // runs.
  const Value result = std::exchange(result_, {});
  const int64_t before = run_.level;
  run_.apply(result);
  showValues();
  // Without a change of level there are no rows to redraw and no rewards to show.
  if (run_.level == before) return;
  showLevels();
  if (run_.level == stages_.levels()) showOkBox("highestLevelWon"_text);
  // Whether this was the first level ever won is settled here, when the callback is made. With no
  // items it runs at once; otherwise it is handed to the popup.
  const Owned<void()> tell = own([isFirst = run_.highest == 1] {
    if (isFirst) client().events.post(News::firstTrialWon);
  });
  result["ItemList"].size() > 0 ? showRewardPopup(rewardList({result["ItemList"]}), tell) : tell();
}

void conquer::sweep() {
  const auto tell = [](TextId text) { showTip(text); };
  if (result_) return tell("waitUntilBattleIsOver"_text);
  // The run says whether a sweep is possible. The player's stamina merely chooses which reason is
  // given.
  if (!run_.canSweep) return tell(user().currentPower == 0 ? "noStaminaLeft"_text : "nothingToSweepNow"_text);
  confirmThenSend("askSweepAllWonLevels"_text, build::MSG_HEROLEVEL_SAODANG_RESULT(), "",
                  own([this](const Value& c) {
                    wordEffect("EFFECT_WORD_SWEEP");
                    openSweepResult(c);
                    // The answer describes the new run as well as the gains, so the board is
                    // brought up to date from the same content.
                    setRun(c);
                  }));
}

}  // namespace

void openTrialBoard() { winMgr::openOnce<conquer>(); }
