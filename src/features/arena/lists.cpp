// All matches of a division, what its places win, and what the player has fought.
#include <fmt/format.h>

#include <set>

#include "arena/windows.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "mail/mail.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/tournament.h"
#include "tables/rankings.h"

namespace {

// ---------------------------------------------------------------- schedule

class PvpDetailScheduleView final : public View {
 public:
  using View::View;
  // The flag is stored first, since ask() and later tab changes read it. The first division is
  // marked and then asked for in a separate call.
  void setHistory(bool history) {
    history_ = history;
    divisions_.select(0);
    ask(0);
  }

 private:
  void init() override { closeOn({"btn_close", "fixLayout"}); }
  // Tabs count from 0 and divisions from TIAN, so tab 0 asks for TIAN and tab 2 for TIAN + 2.
  void ask(int tab) {
    shows(build::PVP_DETAIL_SCHEDULE(TIAN + tab, history_),
          [this](const Value& c) { matches_.setRecords(c["list"].toVector(), 0); });
  }

  bool history_ = false;
  TabBar divisions_{*this, divisionTabs, [this](int tab) { ask(tab); }};
  // No row is marked as being fought here, and a finished match opens its reports only if the
  // server sets "showMails" for it.
  TableList<Value> matches_{
      *this,
      "layout_table",
      "matchRow",
      [](Row& row, const Value& match) { fillMatch(row, match, false, match["showMails"].toBool()); },
      {.empty = "noMatchesYet"_text}};
};

// ---------------------------------------------------------------- prizes

class PvpRewardView final : public View {
 public:
  using View::View;

 private:
  // The prizes do not depend on which tournament is shown, so the window needs nothing from its
  // opener and asks for the first division itself.
  void init() override {
    closeOn({"btn_close", "fixLayout"});
    divisions_.select(0);
    ask(0);
  }
  void ask(int tab) {
    // The divisions have prize types in a row, beginning at ARENA for the first tab.
    const int64_t type = PrizeType::ARENA + tab;
    const auto take = [this](const Value& c) {
      // May be empty, so this is checked before the last entry is touched to get its title.
      std::vector<Prize> prizes = rankPrizes(c["award"]);
      if (!prizes.empty()) prizes.back().title = "allOthers"_text;  // all who are left
      prizes_.setRecords(std::move(prizes), 0);
    };
    // The answer has to carry the type that was asked for, so one for another tab is not taken for
    // this one.
    shows(build::ACTIVITY_LIMIT_REWARDS(type), take, {.fits = where("type", type)});
  }

  TabBar divisions_{*this, divisionTabs, [this](int tab) { ask(tab); }};
  PrizeList prizes_{*this, "layout_table", "item_cell"};
};

// ---------------------------------------------------------------- the player's preselection

/// Each round of it; a tap unfolds what happened on the three lines.
class PvpRecordView final : public View {
 public:
  using View::View;
  // The rounds are kept in a member, so that folding and unfolding can rebuild the list without
  // asking the server again.
  void setHistory(bool history) {
    shows(build::PVP_PRESELECTION_RECORD(history), [this](const Value& c) {
      rounds_ = c["record"];
      refresh();
    });
  }

 private:
  // One row of the table. A round yields its summary and, while unfolded, a second line with the
  // same data for the details.
  struct Line {
    Value round;
    bool isDetail;
  };
  void init() override { closeOn({"btn_close", "fixLayout"}); }
  void refresh();
  void fill(Row& row, const Line& line);
  static void fillDetail(Row& row, const Value& round);
  static std::string resultOf(const Value& round);

  Value rounds_;
  std::set<int64_t> unfolded_;  // by their numbers
  // The `kind` function gives the detail lines a layout of their own within the same table.
  TableList<Line> lines_{*this,
                         "layout_table",
                         "layout_item",
                         [this](Row& row, const Line& line) { fill(row, line); },
                         {.empty = "noRoundFought"_text, .kind = [](const Line& line) {
                            return line.isDetail ? "layout_item_detail" : "";
                          }}};
};

// Rebuilds the whole list from the rounds and the set of unfolded numbers. Example: rounds 1, 2
// and 3 with 2 unfolded give four lines, the details of 2 standing between its summary and round
// 3.
void PvpRecordView::refresh() {
  std::vector<Line> lines;
  for (const Value& round : rounds_.items()) {
    lines.push_back({round, false});
    if (unfolded_.contains(round["round"].toInt())) lines.push_back({round, true});
  }
  lines_.setRecords(std::move(lines));
}

/// The texts are put into each other: the round, who stood against him, how it ended.
std::string PvpRecordView::resultOf(const Value& round) {
  std::string text = formatPercent("divisionAndRound"_text,
                                   textOrTid(cfgStore().row(CfgType::COMPETITION_GROUP, round["id"])["name"]),
                                   round["round"]);
  // A nonzero "empty" means that nobody stood against the player, so there is no enemy name to put
  // in.
  text = round["empty"].toInt() == 0 ? formatPercent("againstOpponent"_text, text, round["enemyName"])
                                     : formatPercent("noOpponent"_text, text);
  // A round is fought on three lines, so the lost ones follow from the won ones: 2 won gives 2 to
  // 1.
  const int64_t won = round["winTimes"].toInt(), lost = 3 - won, kind = round["st"].toInt();
  // Comes before the check of the kind, so a lost round shows its score whatever its kind is.
  if (!round["winRst"].toBool()) return formatPercent("lostMatchTo"_text, text, won, lost);
  // For other kinds of a won round the text ends without a score.
  if (kind != 0 && kind != 1) return text;
  return formatPercent(kind == 0 ? "wonMatchTo"_text : "wonMatchAndThrough"_text, text, won, lost);
}

void PvpRecordView::fill(Row& row, const Line& line) {
  const Value& round = line.round;
  if (line.isDetail) return fillDetail(row, round);
  row.setText("text_time", timeAgoText(round["time"].toNumber()));
  row.setText("panel_rich", resultOf(round));
  // A round without an opponent has no fights to show, so it gets neither the arrow nor a tap.
  const bool unfolds = round["empty"].toInt() == 0;
  const int64_t number = round["round"].toInt();
  row.widget("btn_arrow").setVisible(unfolds);
  row.widget("btn_arrow").setRotation(unfolded_.contains(number) ? 90 : 0);
  // The tap holds the round's number and not the line, since refresh() replaces the lines.
  if (unfolds)
    row.node().onClick(row.own([this, number] {
      // erase() returns 0 if the round was folded, so one call both tests and folds; only then is
      // the number inserted.
      if (!unfolded_.erase(number)) unfolded_.insert(number);
      refresh();
    }));
}

void PvpRecordView::fillDetail(Row& row, const Value& round) {
  row.setText("text_attacker_name", round["myName"].toText());
  row.setText("text_defender_name", round["enemyName"].toText());
  for (int line = 0; line < 3; ++line) {
    View& part = viewOn<View>(row.widget("line_" + std::to_string(line)));
    // One array for each line: entry 0 is the result, 1 to 3 are the player's figures and 4 to 6
    // the enemy's.
    const Value& figures = round["data"][line];
    part.setText("text_line", lineName(line));
    for (const bool own : {true, false}) {
      const std::string side = own ? "text_attacker_" : "text_defender_";
      // Example: for i = 2 the player's side reads entry 2 and the enemy's entry 5.
      for (int i = 1; i <= 3; ++i)
        part.setText(side + std::to_string(i), me::formatThousands(figures[own ? i : i + 3].toNumber()));
      // Entry 0 is 1 when the player won the line. Then `own` matches for his side and not for the
      // enemy's; with another value it is the other way round, so exactly one side is shown as the
      // winner.
      const bool won = own == (figures[0].toInt() == 1);
      part.setText(side + "4", won ? "wonMatches"_text : "lostMatches"_text);
      part.widget(side + "4").setColor(won ? Color{103, 255, 2} : Color{255, 112, 96});
    }
  }
}

// ---------------------------------------------------------------- reports

/// A report for each line of each fight.
class PvpFightReportView final : public View {
 public:
  using View::View;
  // Serves both the player's own reports and those of a single match. Without `toRecords` the link
  // to the preselection is hidden. Its presence has to be read before the callback is moved away.
  void setQuestion(const Inquiry& question, Callback<void()> toRecords = {}) {
    widget("text_preSelect").setVisible(bool(toRecords));
    onClick("text_preSelect", std::move(toRecords));
    shows(question, [this](const Value& c) {
      reports_.setRecords(c["list"].toVector());
      // The background is fitted to the rows, so this comes after they are set.
      fitToRows(widget("img_bg"), reports_.table(), {1040, 690}, 1040);
    });
  }

 private:
  void init() override { closeOn({"btn_close", "fixLayout"}); }
  static void fill(Row& row, const Value& report);

  TableList<Value> reports_{*this, "layout_table", "layout_item", fill, {.empty = "noReportsYet"_text}};
};

// The group's name is looked up as a text id only if "language" is 1; otherwise it is shown as it
// came.
void PvpFightReportView::fill(Row& row, const Value& report) {
  const std::string group =
                        report["language"].toInt() == 1 ? textOrTid(report["name"]) : report["name"].toText(),
                    stage = stageName(report["nid"].toInt()), line = lineName(report["road"].toInt());
  // The final goes without a session number; the titles of the other stages include it.
  row.setText("text_titile",
              report["nid"].toInt() == MATCH_2_1
                  ? fmt::format("{} {} {}", group, stage, line)
                  : formatPercent("divisionGroupRoundLine"_text, group, stage, report["session"], line));
  row.setText("text_time", timeAgoText(report["time"].toNumber()));
  // "win" names the winning side by number: with 2 the defender gets the victory text and the
  // attacker the defeat.
  for (const auto& [side, winner] : {std::pair{"attacker", 1}, {"defender", 2}}) {
    const bool won = report["win"].toInt() == winner;
    const std::string badge = fmt::format("img_result_{}_txt", side);
    row.setText(fmt::format("text_name_{}", side), report[fmt::format("{}Name", side)].toText());
    row.setText(badge, won ? "victory"_text : "defeat"_text);
    row.widget(badge).setColor(won ? Color{103, 255, 2} : Color{255, 112, 96});
  }
  row.node().onClick(row.own([report] { openArenaReport(report); }));
}

}  // namespace

void openSchedule(bool history) {
  winMgr::openOnce<PvpDetailScheduleView>([=](PvpDetailScheduleView& window) { window.setHistory(history); });
}
void openArenaPrizes() { winMgr::openOnce<PvpRewardView>(); }
void openRecords(bool history) {
  winMgr::openOnce<PvpRecordView>([=](PvpRecordView& window) { window.setHistory(history); });
}
// The link leads to the rounds of the same tournament. The flag is captured by value, as the tap
// comes after this function has returned.
void openOwnReports(bool history) {
  winMgr::openOnce<PvpFightReportView>([=](PvpFightReportView& window) {
    window.setQuestion(build::PVP_PERSONAL_WAR_REPORT(history), [=] { openRecords(history); });
  });
}
// Passes no callback, so the link to the player's preselection stays hidden.
void openReportsOf(const Value& match) {
  winMgr::openOnce<PvpFightReportView>(
      [&](PvpFightReportView& window) { window.setQuestion(build::PVP_TWO_PLAYER_WAR_REPORT(match["id"])); });
}
