/*
 * Shows one tournament in a window with a row for each stage and a panel for the stage it stands
 * at. A single Tournament holds the state: takeInfo() replaces it with a full answer, the smaller
 * messages are merged in by update(), and both paths end in refresh(), which redraws the rows and
 * hands the tournament to the panel. The panel is built anew only when the stage changes. A timer
 * compares the timetable with the stage noted at the last answer and marks the shown data as
 * outdated when the two differ. The buttons pass the history flag on, so the other windows open
 * for the same tournament.
 */
#include "arena/panels.h"
#include "arena/windows.h"
#include "common/Client.h"
#include "common/Shown.h"
#include "common/blocks/rulesView.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/tournament.h"

namespace {

class PvpMainView final : public View {
 public:
  using View::View;
  // The flag is set before asking, because the PVP_INFO handler reads it to tell answers about the
  // past from news of the present.
  void setHistory(bool history) {
    tournament_.history = history;
    shows(build::PVP_INFO(0, history));
  }

 private:
  void init() override;
  void takeInfo(const Value& c);
  void tellSignUp();
  void refresh();
  void showStages();
  void openReports();
  void openOwnFormation();

  Tournament tournament_;
  // What stageAt() gave when the last answer was taken; the timer compares against it.
  std::pair<int64_t, bool> shownStage_;  // by the timetable
  // Points to the view under "node_content", so it has to be replaced in the same step that clears
  // that node.
  PvpPanel* panel_ = nullptr;
  // Zero is below SIGN_UP, so the first refresh() that gets past its range check builds a panel.
  int64_t panelStage_ = 0;
  std::vector<View*> stages_;
};

void PvpMainView::init() {
  closeOn({"btn_close"});
  onClick("btn_rule", openArenaRules);
  onClick("btn_race", [this] { openSchedule(tournament_.history); });
  onClick("btn_reward", openArenaPrizes);
  onClick("btn_report", [this] { openReports(); });
  onClick("btn_formation", [this] { openOwnFormation(); });
  // Pushed in the order of the stage numbers, since showStages() finds the row of a stage at its
  // number minus one.
  for (int64_t number = SIGN_UP; number <= MATCH_2_1; ++number)
    stages_.push_back(&viewOn<View>(widget("node_stage" + std::to_string(number))));
  onMessage(MsgType::PVP_INFO, [this](const Value& c) {
    // News of the present one, while the player reads about the past, or of his own division.
    const bool isOther = (tournament_.isPast() && tournament_.history && !c["history"].toBool()) ||
                         (panel_ && c["status"].toInt() == panelStage_ && !panel_->isOf(c["group"].toInt()));
    // A message about another division is dropped only while the stage is the one the panel was
    // built for. With a new status it is taken whatever its group, as the panel has to be replaced
    // anyway. Before the first panel exists, the division is not checked.
    if (!isOther) takeInfo(c);
  });
  for (const MsgType type : {MsgType::PVP_SIGN_UP, MsgType::PVP_PRESELECTION_DATA_UPDATE,
                             MsgType::PVP_MATCH_DATA_UPDATE, MsgType::PVP_BET})
    onMessage(type, [this, type](const Value& c) {
      // update() returns false when the message changes nothing here, and then neither the tip nor
      // the redraw follows.
      if (!tournament_.update(type, c)) return;
      if (type == MsgType::PVP_SIGN_UP) tellSignUp();
      refresh();
    });
  onMessage(MsgType::PVP_FORMATION_SET, [this](const Value& c) {
    // Counts only during the sign-up and with at least three armies. The "line" flag set below
    // hides the hint and lets openOwnFormation() pass without asking maySignUp().
    if (tournament_.status() != SIGN_UP || c["armys"].size() < 3) return;
    tournament_.c.set("line", true);
    refresh();
  });
  // The server tells of a new stage only who asks.
  every(1, [this](double, bool) {
    // A past tournament and the final showing have no later stage to wait for, so the timer leaves
    // them alone.
    const bool isOver = tournament_.isPast() || tournament_.status() == STAGE_SHOWING;
    if (tournament_.c && !isOver && tournament_.stageAt(me::nowMs()) != shownStage_)
      client().shown->outdate();
  });
}

void PvpMainView::takeInfo(const Value& c) {
  tournament_.take(c);
  // Has to be noted with each answer, or the timer would go on finding a difference every second.
  shownStage_ = tournament_.stageAt(me::nowMs());
  refresh();
}

void PvpMainView::tellSignUp() {
  // Runs after update(), so this is already the new state. The red point goes out once the player
  // has signed up and comes back when he withdraws.
  const bool signedUp = tournament_.isSignedUp();
  showTip(signedUp ? "signUpDone"_text : "noLongerSignedUp"_text);
  setRedPoint("act_btn_65", "65", !signedUp);
}

void PvpMainView::refresh() {
  const int64_t stage = tournament_.status();
  // With a status outside the known stages the window stays as it was; no panel could be chosen
  // for it.
  if (stage < SIGN_UP || stage > STAGE_SHOWING) return;
  showStages();
  widget("btn_race").setVisible(stage >= MATCH_32_16);
  widget("btn_reward").setVisible(true);
  widget("btn_report").setVisible(stage >= PRESELECTION);
  widget<Button>("btn_report").setTitle(stage == PRESELECTION ? "myRounds"_text : "reports"_text);
  // Within a stage the panel stays, and with it the division tab the player has chosen; show()
  // below only brings it the new data.
  if (stage != panelStage_) {
    widget("node_content").removeChildren();
    panel_ = &addPanel(widget("node_content"), stage);
    panelStage_ = stage;
  }
  panel_->show(tournament_);
}

void PvpMainView::showStages() {
  const bool isPast = tournament_.isPast();
  for (const char* part : {"stages", "btn_formation"}) widget(part).setVisible(!isPast);
  widget("past").setVisible(isPast);
  // Both are needed: the running stage sorts the rows into before and after, and the clock decides
  // only within the running one.
  const int64_t now = me::nowMs(), running = tournament_.status();
  constexpr std::pair<TextId, Color> ended{"ended"_text, {136, 134, 134}},
      waits{"notBegun"_text, {87, 208, 59}}, runs{"running"_text, {255, 226, 160}},
      later{"notItsTurnYet"_text, {255, 112, 96}};
  for (int64_t number = SIGN_UP; number <= MATCH_2_1; ++number) {
    const Value& stage = tournament_.stage(number);
    // Stages count from 1, the vector from 0.
    View& row = *stages_[size_t(number - 1)];
    row.setText("text_name", stageName(number));
    // The timetable is in milliseconds, as the comparison with nowMs() below shows, while the
    // formatter is given seconds.
    row.setText("text_time", weekdayTime(stage["date"], stage["start"]) + "~" +
                                 me::formatScheduleTime(stage["close"].toNumber() / 1000));
    // Example: with stage 3 running, rows 1 and 2 have ended and row 4 is not yet in turn. If
    // stage 3 starts at 1000 and closes at 2000, it waits at 999, runs from 1000 through 2000 and
    // has ended at 2001, even though the status still names it.
    const auto& [text, color] = number < running                ? ended
                                : number > running              ? later
                                : now < stage["start"].toInt()  ? waits
                                : now <= stage["close"].toInt() ? runs
                                                                : ended;
    row.setText("text_status", text);
    row.widget("text_status").setColor(color);
    row.widget("now").setVisible(number == running);
  }
  // Reminds those who may sign up but have not set a formation yet.
  widget("hint").setVisible(running == SIGN_UP && !tournament_.c["line"].toBool() && tournament_.maySignUp());
}

// After the preselection there are fight reports to list. Up to then the button leads to the
// player's own rounds, which exist only if he joined.
void PvpMainView::openReports() {
  if (tournament_.status() > PRESELECTION) return openOwnReports(tournament_.history);
  tournament_.c["election"]["join"].toBool() ? openRecords(tournament_.history)
                                             : showTip("dontTakePart"_text);
}

/// Before the tournament begins it can be changed, then only be seen by those who are still in.
void PvpMainView::openOwnFormation() {
  const Value& c = tournament_.c;
  const int64_t stage = tournament_.status();
  const auto refuse = [](TextId text) { showTip(text); };
  if (!c) return;
  if (stage == SIGN_UP) {
    // A formation that is already set can be opened even if maySignUp() does not hold.
    if (!c["line"].toBool() && !tournament_.maySignUp()) return refuse("townCentreTooSmallForDivision"_text);
    return openFormation({.isOpen = true, .isSignedUp = c["inReg"].toBool()});
  }
  if (stage == STAGE_SHOWING) return refuse("tournamentIsOver"_text);
  if (!c["inReg"].toBool()) return refuse("notSignedUp"_text);
  if (c["faild"].toBool()) return refuse("outOfTournament"_text);
  openFormation({.isSignedUp = true});
  // The tip follows half a second after the formation is opened. The lambda is captured by copy,
  // because this method has returned by then.
  after(0.5, [refuse] { refuse("formationsAreFixed"_text); });
}

}  // namespace

void openArena(bool history) {
  winMgr::openOnce<PvpMainView>([=](PvpMainView& window) { window.setHistory(history); });
}
void openArenaRules() { showRules("rulesOfTournament"_text); }
