// The last eight of a division in their bracket, up to the champion.
#include <map>

#include "arena/panels.h"
#include "arena/windows.h"
#include "common/notices/feedback.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "rules/tournament.h"

namespace {

// Draws a fixed bracket of places. Each show() fills them all from the reports first and then
// writes the winners of the current stage into the places of the next match. That order matters:
// filling the reports last would empty those places again.
class PvpResultNode final : public DivisionPanel {
 public:
  using DivisionPanel::DivisionPanel;
  void show(const Tournament& tournament) override;

 private:
  // Matches 1 to 4 belong to MATCH_8_4, 5 and 6 to MATCH_4_2, and 7 is the final. The number after
  // the last stands for the champion's place.
  static constexpr int matches = 7;
  /// The place of a player, "attacker_1" to "defender_7" and "winner".
  View& box(int match, bool attacker) { return *boxes_.at({match, attacker || match > matches}); }
  void init() override {
    for (int match = 1; match <= matches; ++match)
      for (const bool attacker : {true, false})
        boxes_[{match, attacker}] =
            &viewOn<View>(widget((attacker ? "attacker_" : "defender_") + std::to_string(match)));
    // Stored under the attacker's side only. box() turns either side of this number into that key,
    // otherwise at() would throw for the defender.
    boxes_[{matches + 1, true}] = &viewOn<View>(widget("winner"));
  }
  void showPairing(const Tournament& tournament);
  // `isCarried` marks a winner who is shown in his next place ahead of the server's report; his
  // odds, bets and result are then hidden, as they belong to the match he has won.
  void fill(View& box, const PvpSlotInfo& player, const Value& match, bool isCarried);

  std::map<std::pair<int, bool>, View*> boxes_;
  // Kept beyond show(), because the bet buttons hand it to openBets() when they are tapped.
  Value versus_;
};

void PvpResultNode::show(const Tournament& tournament) {
  const int64_t stage = tournament.status();
  versus_ = tournament.c["vs"];
  setText("text_title", tournament.isPast()      ? "lastTournament"_text
                        : stage == STAGE_SHOWING ? "finalStandings"_text
                                                 : stageName(stage));
  showDivision(tournament);
  showStatus(tournament);
  showPairing(tournament);

  const Value& reports = versus_["reports"];
  for (int match = 1; match <= matches; ++match)
    for (const bool attacker : {true, false})
      fill(box(match, attacker), PvpSlotInfo(reports[match - 1], attacker), reports[match - 1], false);
  // Emptied each time; the champion appears only through the loop below, once the final is over.
  fill(box(matches + 1, true), PvpSlotInfo({}, true), {}, false);

  // Winners go on at once; the server tells the later matches only with their stage.
  const auto [first, last] = stage == MATCH_8_4   ? std::pair(1, 4)
                             : stage == MATCH_4_2 ? std::pair(5, 6)
                                                  : std::pair(matches, matches);
  // Example: at MATCH_4_2 the loop takes matches 5 and 6 and puts their winners into the final. In
  // the other stages it takes match 7 alone, whose winner goes to the champion's place.
  for (int match = first; match <= last; ++match) {
    const Value& report = reports[match - 1];
    // A "start" of 1 means the match is over, the same test as in fill(); without a result there
    // is no winner to carry.
    if (report["start"].toInt() != 1) continue;
    const auto [next, attacks] = nextMatch(match);
    fill(box(next, attacks), winnerOf(report), report, true);
  }
  widget("img_winner").setVisible(last == matches && reports[matches - 1]["start"].toInt() == 1);
}

/// Who fights at this moment.
void PvpResultNode::showPairing(const Tournament& tournament) {
  std::string pairing;
  const bool isRunning = tournament.c["stp"].toInt() == 1;
  // Takes the first match whose stage and session are the ones being fought. If nothing is
  // running, the text stays empty and clears an earlier pairing.
  for (const Value& match : versus_["reports"].items())
    if (isRunning && pairing.empty() && match["nid"] == tournament.c["status"] &&
        match["session"] == versus_["curRound"])
      pairing =
          PvpSlotInfo(match, true).nameWithServer() + "  VS  " + PvpSlotInfo(match, false).nameWithServer();
  setText("text_vs", pairing);
}

void PvpResultNode::fill(View& box, const PvpSlotInfo& player, const Value& match, bool isCarried) {
  const bool isTaken = player.playerId != 0, isOver = match["start"].toInt() == 1;
  box.widget("img_empty").setVisible(!isTaken);
  box.widget("layout_info").setVisible(isTaken);
  // Both branches set the tap, since a place found empty in the first pass may be filled with a
  // carried winner in the same show().
  if (!isTaken) return box.node().onClick([] { showTip("nobodyCameThisFar"_text); });
  box.widget<Image>("img_skin").setPicture(player.cityPicture());
  box.setText("text_server", player.serverName);
  box.setText("text_name", player.playerName);
  box.setText("text_odds", formatPercent("multipliedBy"_text, player.odds));
  box.widget("text_odds").setVisible(!isCarried);
  box.setText("text_bets",
              player.betNum > 0 && !isCarried ? formatPercent("yourBets"_text, player.betNum) : "");
  box.widget("img_result").setVisible(isOver && !isCarried);
  box.setText("img_result", player.hasWon ? "wonMatches"_text : "lostMatches"_text);
  box.widget("img_result").setColor(player.hasWon ? Color{103, 255, 2} : Color{255, 112, 96});
  box.widget("lost").setVisible(isOver && !isCarried && !player.hasWon);
  // The match is captured by value because the tap comes later. For a carried winner it is the
  // match he has already won, so the button stays hidden for him.
  box.onClick("btn_bet", [this, match] { openBets(group(), match, versus_); })
      .setVisible(!isOver && match["canBet"].toBool());
  box.node().onClick([player] { openPlayerDetail(player); });
}

}  // namespace

PvpPanel& addBracket(Node& place) { return addPanelOf<PvpResultNode>(place); }
