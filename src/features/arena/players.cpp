// The players of the last matches: who they are, and bets on them.
#include <array>

#include "arena/windows.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/tournament.h"

namespace {

std::string number(double value) { return me::formatThousands(value); }

// Takes bets on one match and follows it while open. The bet button sends a request, and the
// figures change only when the server's message comes back, through PVP_BET for the bets alone or
// PVP_INFO for the whole match.
class PvpBetsView final : public View {
 public:
  using View::View;
  void setData(int64_t group, const Value& match, const Value& versus);

 private:
  void init() override;
  void refresh();

  int64_t group_ = 0;
  Value match_, versus_;
  std::array<View*, 2> sides_{};
};

void PvpBetsView::init() {
  closeOn({"btn_close", "fixLayout"});
  explain(*this, "btn_rule", "rulesOfBets"_text);
  // The index is also the place in `sides_`, which refresh() relies on: 0 for the attacker, 1 for
  // the defender.
  for (const int side : {0, 1}) {  // the attacker, the defender
    sides_[size_t(side)] = &viewOn<View>(widget(side == 0 ? "img_attacker" : "img_defender"));
    sides_[size_t(side)]->onClick("btn_bets", [this, side] {
      // Each tap places a single bet. The server counts the sides from 1, so the attacker is sent
      // as 1 and the defender as 2. Group and match are read at the tap, so they are those last
      // set.
      constexpr int one = 1;
      request(build::PVP_BET(group_, match_["id"], side + 1, one), {},
              {.button = sides_[size_t(side)]->widget("btn_bets")});
    });
  }
  onMessage(MsgType::PVP_BET, [this](const Value& c) {
    // Messages about other divisions or matches would otherwise change the figures shown here.
    if (c["group"].toInt() != group_ || c["id"] != match_["id"]) return;
    takeBets(match_, c);
    // The number of bets left is kept with the division's data and not with the match, so it is
    // updated apart from takeBets().
    versus_.set("betTimes", c["betTimes"]);
    refresh();
  });
  // A fresh answer for the same division replaces the whole match. Answers about the past are
  // skipped, and if this match is not among the reports, the window stays as it is.
  onMessage(MsgType::PVP_INFO, [this](const Value& c) {
    if (c["group"].toInt() != group_ || c["history"].toBool()) return;
    for (const Value& match : c["vs"]["reports"].items())
      if (match["id"] == match_["id"]) return setData(group_, match, c["vs"]);
  });
}

// Called on opening and again for each fitting PVP_INFO, so all it does has to bear repeating.
void PvpBetsView::setData(int64_t group, const Value& match, const Value& versus) {
  group_ = group;
  // Own copies, since the PVP_BET handler writes into both of them.
  match_ = match.copy();
  versus_ = versus.copy();
  setText("text_turn", formatPercent("divisionGroupRound"_text, groupName(group),
                                     stageName(match["nid"].toInt()), match["session"]));
  // The text becomes empty once the start has passed.
  countDown(widget<Text>("text_time"), Deadline::at(match["time"].toNumber()), {.text = [](double left) {
              return left > 0 ? formatPercent("beginsInTime"_text, me::formatActTimeLeft(left)) : "";
            }});
  widget<Image>("img_res").setPicture(itemIcon(versus["betNeedId"].toInt()));
  setText("text_num_single", number(versus["betPrice"].toNumber()));
  // Names the question this window's data belongs to; it is given as known, because the opener has
  // already handed the data in.
  shows(build::PVP_INFO(group, false), {}, {.isKnown = true});
  refresh();
}

void PvpBetsView::refresh() {
  for (const bool attacker : {true, false}) {
    View& side = *sides_[attacker ? 0 : 1];
    const PvpSlotInfo player(match_, attacker);
    side.widget("img_empty").setVisible(player.playerId == 0);
    side.widget("img_skin").setVisible(player.playerId != 0);
    // Only a taken place has a city to draw; an empty one shows "img_empty" instead.
    if (player.playerId) side.widget<Image>("img_skin").setPicture(player.cityPicture());
    side.setText("text_name", player.playerName);
    side.setText("text_server", player.serverName);
    side.setText("text_fap", formatPercent("powerShort"_text, number(player.fightPower)));
    side.setText("text_value", formatPercent("allBets"_text, number(player.value)));
    side.setText("text_odds", formatPercent("odds"_text, player.odds));
    side.setText("text_bets", formatPercent("yourBets"_text, player.betNum));
  }
  setText("text_num_left", formatPercent("betsLeft"_text, versus_["betTimes"]));
}

class PvpPlayerDetailView final : public View {
 public:
  using View::View;
  // Fills the window once from the player it is given; it listens to no messages, so odds and bets
  // stay as they were on opening.
  void setData(const PvpSlotInfo& player) {
    widget<Image>("img_image").setPicture(cfgRowIcon(cfgStore().row(CfgType::ROLE_IMAGE, player.image)));
    setText("text_name", player.nameWithServer());
    setText("text_fap", formatPercent("powerOfPlayer"_text, number(player.fightPower)));
    // A player without an alliance has an empty family name and gets the text for none.
    setText("text_guild", formatPercent("allianceOfPlayer"_text,
                                        player.familyName.empty() ? "none"_text : player.familyName));
    setText("text_value", formatPercent("betsOnPlayer"_text, number(player.value)));
    setText("text_odds", formatPercent("odds"_text, player.odds));
  }

 private:
  void init() override { closeOn({"btn_close", "fixLayout"}); }
};

}  // namespace

void openBets(int64_t group, const Value& match, const Value& versus) {
  winMgr::openOnce<PvpBetsView>([&](PvpBetsView& window) { window.setData(group, match, versus); });
}
void openPlayerDetail(const PvpSlotInfo& player) {
  winMgr::openOnce<PvpPlayerDetailView>([&](PvpPlayerDetailView& window) { window.setData(player); });
}
