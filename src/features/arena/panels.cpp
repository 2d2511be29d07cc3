// Before the bracket: the sign-up, the preselection, and lists of matches.
#include "arena/panels.h"

#include <fmt/format.h>

#include "arena/windows.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/tournament.h"

// The tournament is captured by copy, because the countdown asks for its text again later, when
// the caller's object may have changed.
void PvpPanel::showStatus(const Tournament& tournament) {
  countDown(widget<Text>("node_rich"), tournament.countdown,
            {.text = [tournament](double left) { return tournament.statusLine(left); }});
}

// The tab callback reads `history_` when it is tapped, so it asks about the tournament that was
// last shown. The answer must be of the division asked for; it reaches the panel through the main
// window's PVP_INFO handler, which checks isOf().
DivisionPanel::DivisionPanel(Node& node)
    : PvpPanel(node), divisions_(*this, divisionTabs, [this](int tab) {
        // After the window, which asks for his own one.
        shows(build::PVP_INFO(TIAN + tab, history_), {}, {.fits = where("group", TIAN + tab)});
      }) {}

// As long as no tab is selected, every division is accepted; otherwise the first answer could not
// get in.
bool DivisionPanel::isOf(int64_t group) const {
  return divisions_.selected() < 0 || group == TIAN + divisions_.selected();
}

// The return value tells a caller whether its list now belongs to another division. `group_`
// starts at 0, so the first call counts as a change and marks the tab.
bool DivisionPanel::showDivision(const Tournament& tournament) {
  history_ = tournament.history;
  // Stores the new division and yields the old one. Comparing them keeps an update of the same
  // division from moving the tab; a new one selects its distance from TIAN, so TIAN itself gives
  // tab 0.
  const auto before = std::exchange(group_, tournament.group());
  // The player may have turned to another one, whose matches are still on their way.
  if (before != group_) divisions_.select(int(group_ - TIAN));
  return before != group_;
}

namespace {

// ---------------------------------------------------------------- sign-up

class PvpSignUpNode final : public PvpPanel {
 public:
  using PvpPanel::PvpPanel;
  // Cards and the server's list are both ordered by division and count from 0, hence the group
  // minus one for each.
  void show(const Tournament& tournament) override {
    for (int64_t group = TIAN; group <= DI; ++group)
      fill(*cards_[size_t(group - 1)], group, tournament.c["list"][group - 1]);
  }

 private:
  void init() override {
    // The order has to follow the division numbers, as show() finds a card by its place in this
    // list.
    for (const char* card : {"img_tianjie", "img_renjie", "img_dijie"})
      cards_.push_back(&viewOn<View>(widget(card)));
  }
  static void fill(View& card, int64_t group, const Value& division) {
    const Value &least = division["level"], &most = division["maxLv"];
    card.setText("text_title", groupName(group));
    card.widget<Image>("emblem").setPicture(fmt::format("arena_division_{}.png", group));
    // A "maxLv" of 0 means there is no upper limit. Example: 10 and 15 give the text with both
    // bounds, 10 and 0 the one with the lower bound alone.
    card.setText("text_centerLv", most.toInt() > 0 ? formatPercent("townCentreFromTo"_text, least, most)
                                                   : formatPercent("townCentreFrom"_text, least));
    card.setText("text_person_num", me::formatThousands(division["size"].toNumber()));
    card.setText("text_fap", me::formatThousands(division["fightPower"].toNumber()));
    // "inReg" says that the player is in this division, "levelAchieve" that he meets its level;
    // the second alone enables the button.
    const bool isIn = division["inReg"].toBool(), may = division["levelAchieve"].toBool();
    card.widget("text_sign").setVisible(isIn);
    auto& button = card.widget<Button>("btn_sign");
    button.setTitle(isIn && may ? "withdraw"_text : "signUp"_text);
    me::setBtnEnabled(button, may);
    // Withdrawing sends 0 in place of a division and does so at once, while signing up asks for
    // confirmation first. Both values are captured by copy for the later tap.
    card.onClick("btn_sign", [isIn, id = division["id"]] {
      if (isIn) return sendCommand(build::PVP_SIGN_UP(0));
      confirmThenSend("askSignUpForDivision"_text, build::PVP_SIGN_UP(id));
    });
  }

  std::vector<View*> cards_;
};

// ---------------------------------------------------------------- preselection

class PvpPreselectionNode final : public PvpPanel {
 public:
  using PvpPanel::PvpPanel;
  void show(const Tournament& tournament) override {
    showStatus(tournament);
    const Value& c = tournament.c;
    const Value& election = c["election"];
    const bool joins = election["join"].toBool(), isOut = election["faild"].toBool();
    const int64_t wins = election["winTimes"].toInt();
    // The order of the tests matters: someone who did not join has no standing at all, and before
    // the stage has started nobody can be called in or out.
    TextId standing = !joins                  ? "dontTakePart"_text
                      : c["stp"].toInt() == 0 ? "noneYet"_text
                      : isOut                 ? "knockedOut"_text
                                              : "stillIn"_text;
    setText("text_group", joins ? textOrTid(c["name"]) : "noGroup"_text);
    setText("text_total_num", me::formatThousands(election["totalUser"].toNumber()));
    setText("text_left_num", me::formatThousands(election["curUser"].toNumber()));
    setText("text_status", standing);
    // Someone still in with 0 wins reads "noneYet", but someone knocked out with 0 wins gets the
    // text for those who are out, with the 0 in it.
    setText("text_result", joins && (isOut || wins > 0)
                               ? formatText(isOut ? "outAfterWins"_text : "wonSoMany"_text, wins)
                               : "noneYet"_text);
  }
};

// ---------------------------------------------------------------- matches

class PvpMatchNode final : public DivisionPanel {
 public:
  using DivisionPanel::DivisionPanel;
  void show(const Tournament& tournament) override {
    const Value& versus = tournament.c["vs"];
    // Has to be set before setRecords(), because the row callback reads it. Zero means that no
    // round is being fought.
    round_ = tournament.c["stp"].toInt() == 1 ? versus["curRound"].toInt() : 0;
    setText("text_title", stageName(tournament.status()));
    showStatus(tournament);
    const bool isAnother = showDivision(tournament);
    // A position is passed only for another division, which starts at its first row; an update of
    // the same one passes none.
    matches_.setRecords(versus["reports"].toVector(), isAnother ? std::optional(0) : std::nullopt);
  }

 private:
  int64_t round_ = 0;  // that is fought at this moment
  TableList<Value> matches_{*this,
                            "layout_table",
                            "matchRow",
                            [this](Row& row, const Value& match) {
                              const bool isFought = round_ > 0 && match["session"].toInt() == round_;
                              fillMatch(row, match, isFought, true);
                            },
                            {.empty = "noMatchesYet"_text}};
};

}  // namespace

// Expects a stage that refresh() has let through. The stages between the preselection and
// MATCH_8_4 share the list of matches; from MATCH_8_4 on, the final showing included, the bracket
// is used.
PvpPanel& addPanel(Node& place, int64_t stage) {
  if (stage == SIGN_UP) return addPanelOf<PvpSignUpNode>(place);
  if (stage == PRESELECTION) return addPanelOf<PvpPreselectionNode>(place);
  return stage < MATCH_8_4 ? addPanelOf<PvpMatchNode>(place) : addBracket(place);
}

// Shared by the match panel and the schedule. `isFought` overrides what the match says of itself,
// and `canOpen` decides whether a finished one leads to its reports.
void fillMatch(Row& row, const Value& match, bool isFought, bool canOpen) {
  row.widget("img_mask").setVisible(row.index % 2 == 1);
  row.setText("text_turn",
              formatPercent("divisionRound"_text, stageName(match["nid"].toInt()), match["session"]));
  row.setText("text_time", weekdayTime(match["date"], match["time"]));
  // A match in the current round does not count as over, even if its "start" is already set.
  const bool isOver = !isFought && match["start"].toInt() != 0;
  const bool attackerWins = match["atkWin"].toInt() > match["defendWin"].toInt();
  for (const bool attacker : {true, false}) {
    const PvpSlotInfo player(match, attacker);
    const std::string side = attacker ? "attacker" : "defender";
    row.setText("text_" + side, player.nameWithServer());
    // The player's own name wins over the mark, so he finds himself in his colour even if he is
    // marked too.
    row.widget("text_" + side)
        .setColor(player.playerId == user().uid ? Color{103, 255, 2}
                  : player.isMarked             ? Color{94, 173, 182}
                                                : Color{201, 191, 168});
    const std::string badge = "img_result_" + side;
    row.widget(badge).setVisible(isOver);
    // Example: at 1 to 2 `attackerWins` is false, so the attacker's side differs and has lost,
    // while the defender's side equals it and has won. The text is set in any case, but the badge
    // shows only when the match is over.
    row.setText(badge + "_txt", attacker == attackerWins ? "wonMatches"_text : "lostMatches"_text);
  }
  const bool opens = isOver && canOpen;
  // The cases go from the running match over the one to come to the finished one; the last two
  // both show the score, but only the first of them invites a tap.
  row.setText("text_score",
              isFought  ? "inBattle"_text
              : !isOver ? "notBegun"_text
              : opens   ? formatPercent("scoreToLookAt"_text, match["atkWin"], match["defendWin"])
                        : fmt::format("{}:{}", match["atkWin"].toText(), match["defendWin"].toText()));
  // The handler is set for every row and setEnabled() decides whether it can be tapped. The match
  // is captured by value, as the row outlives this call.
  Node& score = row.onClick("text_score", [match] { openReportsOf(match); });
  score.setEnabled(opens);
  score.setColor(isFought ? Color{103, 255, 2} : opens ? Color::hex("8fd0ff") : Color{201, 191, 168});
}
